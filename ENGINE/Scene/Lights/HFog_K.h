#pragma once

#include "Base/DynArray_K.h"
#include "Scene/Object_K.h"

class HFogData_K;

/// Fog that gets thicker downwards. Its nodes all show its present colour and place.
class HFog_K : public Object_K {
public:
    HFog_K();

    void Load(ReadCursor_K& cursor) override;
    void ReleaseData() override { Nodes.Clear(true); }
    /// Places the fog around the node, and around those that had it before.
    void ComputeBounds(Node_K& node, ObjectDatas_K* datas) override;

    void UpdateMatrix() { Matrix = Mat4x4::FromTRS(Position, Rotation, Scale); }

    Mat4x4 Matrix;  ///< of the three below, in the node's space
    Quat   Rotation;
    Vec3f  Color{ 1, 1, 1 };
    Vec3f  Position;
    Vec3f  Scale{ 1, 1, 1 };
    bool   Enabled = false;

private:
    void ApplyTo(const Node_K& node, HFogData_K& datas) const;

    DynArray_K<HandleTo<Node_K>> Nodes;
};
