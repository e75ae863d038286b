#pragma once

#include "Rendering/MaterialAnim_K.h"
#include "Scene/Geometry/Points_K.h"

/// Flat pictures that always turn to the camera, one at each point: leaves, signs, the halos of lamps.
class RotShape_K : public Points_K {
public:
    RotShape_K() : Points_K(GeometryType::RotShape) {}

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void PostLoad2() override;
    void ReleaseData() override;
    bool MarkUsed() override;
    /// How much of the shapes is seen from so far away: written to the context.
    void Prepare(DrawContext_K& context, ObjectDatas_K* datas) override;

    int         GetShapeCount() const { return ShapeCount; }
    Material_K* GetShapeMaterial(int shape) const;

    int FindMaterial(const MaterialAnim_K& anim) const;  ///< number of its material here; -1: none

    /// Two opposite corners, from the point of the shape.
    struct Corners {
        Vec3f First, Second;
    };

    DynArray_K<uint32_t>                MaterialIndices;  ///< of the shapes; with animated nodes the number of a node's name
    DynArray_K<Corners>                 ShapeCorners;
    DynArray_K<std::array<uint32_t, 2>> Pairs;               ///< stored, read by nothing
    LinkArray<MaterialAnim_K>           Anims;               ///< a material comes with each
    float                               NearFade   = 0;      ///< see FadeDistances
    bool                                IsOriented = false;  ///< they tilt with the camera; else they stay upright

private:
    int ShapeCount = 0;
};
