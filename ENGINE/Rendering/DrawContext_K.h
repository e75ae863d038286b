#pragma once

#include "Base/FlagSet.h"
#include "Base/Maths_K.h"
#include "Rendering/OmniLight_K.h"

#include <array>
#include <cstdint>

class Camera_K;
class Node_K;
class ObjectDatas_K;
class Viewport_K;
class World_K;
struct FadeDistances;

/// What is being drawn.
enum class DrawPass : uint32_t {
    Scene     = 0x4,
    Opaque    = 0x8,   ///< opaque primitives are drawn at once
    OwnColour = 0x10,  ///< lighting takes the object's own colour
    Mirror    = 0x20,  ///< the object is drawn a second time, turned over
};

/// Which planes of the view the drawn object's sphere crosses. None: it lies wholly inside.
enum class ClipFlag : uint32_t { Near = 0x1, Sides = 0x2, Far = 0x4 };

/// Everything that drawing one viewport passes down: the view, the node whose turn it is, and its lights.
/// The renderer makes one for each viewport and frame; the world draw changes the node's part for each node.
class DrawContext_K {
public:
    /// No node and no lights; the view stays.
    void Clear();

    /// From the camera to the node.
    float GetDistance() const;
    /// How much of the node is seen from there, when its object fades at these distances. Without any, and for an opaque
    /// object, the alpha stays as it is.
    void Fade(const FadeDistances& distances, const ObjectDatas_K* datas);

    static constexpr float LeastAlpha = 0.01f;  ///< what is seen less isn't drawn

    // ---- Frame -------------------------------------------------------------------------------

    float FrameStep   = 0;
    float FarDistance = -1;  ///< 0 or less: the camera's own
    float FadeFactor  = 1;   ///< stretches the distances at which objects vanish
    float LodFactor   = 8;   ///< stretches the distances at which objects are drawn with less detail

    // ---- View --------------------------------------------------------------------------------

    int               ViewportIndex = 0;
    Viewport_K*       Viewport      = nullptr;
    Vec4f             Rect;  ///< x, y, width, height in pixels
    FlagSet<DrawPass> Pass;
    World_K*          World      = nullptr;
    int               GameLayer  = 0;  ///< of the world: 1 to 4, or 0
    Camera_K*         Camera     = nullptr;
    Node_K*           CameraNode = nullptr;
    Vec4f             CameraPosition{ 0, 0, 0, 1 };
    Vec4f             CameraDirection{ 0, 0, 1, 1 };
    Mat4x4            ViewMatrix;
    float             Tang     = 0;  ///< tangent of half the field of view
    float             InvDTang = 0;
    float             DFov     = 0;  ///< distance of the projection plane, in pixels
    float             Ratio    = 1;
    float             HRatio   = 0;  ///< tangents of half the view, across and upwards
    float             VRatio   = 0;

    // ---- The node being drawn ------------------------------------------------------------------

    Node_K*           Node     = nullptr;
    Node_K*           RefNode  = nullptr;
    ObjectDatas_K*    LightEnv = nullptr;
    ObjectDatas_K*    FogEnv   = nullptr;
    Mat4x4            ModelView;   ///< filled by objects that test their parts
    Vec4f             ViewSphere;  ///< its bounding sphere in view space
    FlagSet<ClipFlag> Clip;
    float             Alpha    = 1;  ///< how much of it is seen
    int               LodLevel = 0;

    // ---- Omni lights ---------------------------------------------------------------------------

    static constexpr int MaxLights      = 64;
    static constexpr int SelectedLights = 3;

    std::array<const OmniLightRecord*, MaxLights> Lights{};  ///< those that touch the node
    int                                           LightCount = 0;

    // The node's own choice, filled by K_GatherObjectLights.
    std::array<ObjectLightRecord, MaxLights>             ObjectLights{};
    int                                                  ObjectLightCount = 0;
    std::array<const ObjectLightRecord*, SelectedLights> Selected{};
    int                                                  SelectedCount = 0;
    uint32_t                                             LightFlags    = 0;  ///< flags of all object lights together
};
