#pragma once

#include "Scene/Object_K.h"

class MaterialAnim_K;

/// A light that shines from its node to all sides, or in a cone along the node's backward axis, as far as its range.
/// A cone may project a texture.
class Omni_K : public Object_K {
public:
    Omni_K();

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void PostLoad2() override;
    bool MarkUsed() override;
    void ComputeBounds(Node_K& node, ObjectDatas_K* datas) override;

    void SetColor(const Vec3f& rgb);
    void SetIntensity(float intensity);
    void UpdateColor() { LitColor = Color * Intensity; }
    void SetRange(float range);

    /// Makes a cone of two half angles in degrees: full light inside the first one, none outside the second.
    /// Nothing happens when one of them is 0 or above 180.
    void SetSpot(float innerDegrees, float outerDegrees);
    void ClearSpot();
    bool IsSpot() const { return Flags.Has(ObjectFlag::SpotLight); }

    /// What a spot projects; the default when it is null or has no material.
    void SetMaterialAnim(MaterialAnim_K* anim);

    Mat4x4                 Projector;  ///< from the world to the projected texture; transposed, of a spot only
    Vec3f                  Color{ 1, 1, 1 };
    float                  Intensity = 1;
    Vec3f                  LitColor{ 1, 1, 1 };
    float                  InnerAngle = 0;  ///< half the cone, in radians
    float                  OuterAngle = 0;
    float                  SpotScale  = 0;  ///< light at an angle: its cosine * SpotScale + SpotOffset, from 0 to 1
    float                  SpotOffset = 0;
    float                  FadeStart  = 0;  ///< distance from which the light gets weaker
    float                  Range      = 1;  ///< distance at which the light ends
    LinkTo<MaterialAnim_K> MaterialAnim;

private:
    void UpdateSpot();
};
