#pragma once

#include "Base/DynArray_K.h"
#include "Base/FlagSet.h"
#include "Scene/Geometry/PointsDatas_K.h"

enum class ShapeFlag : uint16_t { Hidden = 0x8, HasSpot = 0x20 };

/// Which of the turning shapes are seen at one node, and the dark spots below them.
class RotShapeData_K : public PointsDatas_K {
public:
    /// A square on the ground, drawn while the node knows its ground.
    struct Spot {
        Vec3f Point;
        Vec3f Normal;
        float HalfSize = 0;
    };

    void Load(ReadCursor_K& cursor) override;
    void CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object) override;

    // One shape; all of them for a number below 0.
    void HideShape(int shape) { SetHidden(shape, true); }
    void ShowShape(int shape) { SetHidden(shape, false); }
    bool IsHidden(int shape) const { return shape < ShapeFlags.GetCount() && ShapeFlags[shape].Has(ShapeFlag::Hidden); }

    DynArray_K<FlagSet<ShapeFlag>> ShapeFlags;
    DynArray_K<Spot>               Spots;

private:
    void SetHidden(int shape, bool isHidden);
};
