#pragma once

#include "Scene/Object_K.h"

/// An invisible part of a level: a sector of a disc around the node's y axis, as high as it says, opening along z.
/// Its middle may be drawn apart along x. It emits nothing: it answers whether a point lies in it.
class Emiter_K : public Object_K {
public:
    Emiter_K() : Object_K(GeometryType::Emitter) {}

    void Load(ReadCursor_K& cursor) override;

    /// Also tells how far out the point is, as a share of the radius.
    bool ContainsPoint(Node_K& node, const Vec3f& point, float* distance) const;

    float Width  = 0;
    float Height = 1;
    float Radius = 1;
    float Angle  = 40;  ///< radians
};
