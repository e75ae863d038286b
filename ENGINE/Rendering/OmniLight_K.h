#pragma once

#include "Base/Maths_K.h"

#include <cstdint>

class DrawContext_K;
class Node_K;
class Omni_K;
struct ColBox_K;
struct LightReach;

/// A point or spot light that was gathered for a view or for a place.
struct OmniLightRecord {
    Vec4f         Sphere;            ///< reach of the light, as it was passed: in view space while a view is gathered
    Vec3f         SpotVector;        ///< against the way a spot shines, in the sphere's space; zero for a point light
    float         SpotInvSine  = 0;  ///< of half the cone's angle; 0 for a point light
    float         SpotSineSq   = 0;
    float         SpotCosineSq = 0;
    Vec4f         Position;     ///< always in the world
    Vec3f         Direction;    ///< against the way a spot shines, in the world
    float         StartSq = 0;  ///< squared distance from which the light begins to fade
    Node_K*       Node    = nullptr;
    const Omni_K* Omni    = nullptr;
    int           Index   = 0;

    LightReach GetReach() const;
};

/// A lamp, seen from the object that it lights.
struct ObjectLightRecord {
    Vec3f                  Position;
    float                  Radius = 0;
    Vec3f                  Direction;  ///< against the way a spot shines
    float                  SpotInvSine  = 0;
    float                  SpotSineSq   = 0;
    float                  SpotCosineSq = 0;
    float                  StartSq      = 0;
    float                  Attenuation  = 0;  ///< 1 / (squared radius - StartSq)
    float                  SpotScale    = 0;  ///< light of a spot at an angle: its cosine * SpotScale + SpotOffset, from 0 to 1
    float                  SpotOffset   = 0;
    uint32_t               Flags        = 0;  ///< of the light's object
    const OmniLightRecord* Light        = nullptr;
};

/// Which lights an object takes: one with a bit of Include and none of Exclude.
struct LightMask {
    uint32_t Include = 0;
    uint32_t Exclude = 0;

    static const LightMask Objects, Shadows;
};

inline constexpr LightMask LightMask::Objects{ 0x1F00000 };
inline constexpr LightMask LightMask::Shadows{ 0x400000 };  ///< those that cast one

/// The sphere is the light's reach. With a view it is in view space, without one in the world.
OmniLightRecord K_FillOmniLightRecord(const DrawContext_K* view, const Vec4f& sphere, Node_K& node, int index);

/// Brings the context's lights into the drawn node's space, and chooses the three that matter most to the box.
/// With keepAll nothing is chosen yet: patches choose for themselves. The number of lights.
int K_GatherObjectLights(const ColBox_K& box, DrawContext_K& context, bool keepAll, LightMask mask);
/// The choice for one patch of a surface, after K_GatherObjectLights with keepAll.
int K_SelectPatchLights(const Vec4f& sphere, const ColBox_K& box, DrawContext_K& context, LightMask mask);

/// The chosen lights as one direction, in the node's space. w is 1 when there was none and the default was taken.
Vec4f K_SumLightDirections(const DrawContext_K& context);
