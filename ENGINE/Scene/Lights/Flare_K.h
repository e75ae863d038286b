#pragma once

#include "Scene/Object_K.h"

#include <array>
#include <optional>

class MaterialAnim_K;
class Material_K;

/// A spot or a ring of a flare.
struct FlareElement {
    Vec4f                  Color;
    float                  HalfSize = 1;
    float                  Place    = 0.5f;  ///< on the line from the light (0) through the middle of the picture
    std::array<Vec2f, 4>   Uv;
    HandleTo<Material_K>   Material;  ///< of the animation
    LinkTo<MaterialAnim_K> MaterialAnim;
};

/// The glare of a lamp in the lens: seen when the lamp shines into the camera and nothing stands before it.
class Flare_K : public Object_K {
public:
    Flare_K();

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void PostLoad2() override;
    void ReleaseData() override;
    bool MarkUsed() override;

    /// The lamp as the camera sees it.
    struct View {
        Vec3f Position;    ///< in view space
        float Facing = 0;  ///< 0: shines past the camera; 1: into it
        float Scale  = 1;  ///< of the node
    };
    /// Nothing when the lamp lies behind the camera or shines away from it.
    std::optional<View> Project(const DrawContext_K& context) const;

    bool                     Enabled = true;
    DynArray_K<FlareElement> Elements;
};

/// A place in view space, drawn nearer along its line of sight until it is at most so deep.
Vec3f K_ClampToDepth(const Vec3f& place, float depth);
