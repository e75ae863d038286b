#pragma once

#include "Scene/ObjectDatas_K.h"

/// A fog as it lies around one node: everything below that node in the tree is drawn in it.
class HFogData_K : public ObjectDatas_K {
public:
    void Load(ReadCursor_K& cursor) override;
    void CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object) override;
    bool IsFogEnabled() const override { return Enabled; }

    Mat4x4 WorldMatrix;  ///< of the fog: its ground is the origin, 1 upwards is its top
    Vec3f  FogColor{ 1, 1, 1 };
    bool   Enabled = false;
};

/// Times a point of the space that the matrix leads to: 0 on the ground of the fog, 1 at its top.
Vec4f K_FogPlane(const Mat4x4& fog);
/// The fog's plane for points in view space, times 256. Without a fog that is on, nothing is hidden.
Vec4f K_ComputeFogPlane(const Mat4x4& view, const HFogData_K* fog);
