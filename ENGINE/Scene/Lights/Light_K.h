#pragma once

#include "Scene/Object_K.h"

class LightData_K;

/// A directional light with an ambient colour. It lights everything below its node.
/// The same light may hang on several nodes; each node's data keeps it as seen from there.
class Light_K : public Object_K {
public:
    Light_K();

    void Load(ReadCursor_K& cursor) override;
    void ReleaseData() override { LitNodes.Clear(); }
    /// Also refreshes the data of every node that carries the light.
    void ComputeBounds(Node_K& node, ObjectDatas_K* datas) override;

    void SetAmbient(const Vec3f& rgb) { Ambient = rgb; }

    Quat  Orientation;           ///< in the node's space, like the rest
    Vec3f Direction{ 0, 0, 1 };  ///< follows from the orientation
    Vec3f Color{ 1, 1, 1 };
    float Intensity = 1;
    Vec3f Ambient;
    Vec3f Position;

private:
    void RefreshData(Node_K& node) const;

    DynArray_K<HandleTo<Node_K>> LitNodes;
};
