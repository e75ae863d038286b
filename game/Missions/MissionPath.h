#pragma once

#include "Base/Maths_K.h"
#include "Kernel/Handle_K.h"

class Node_K;
class Spline_K;

/// A spline below a mission volume that somebody follows. Places on it are shares of its length, points are in the world.
struct MissionPath {
    /// Null when the node has gone or shows no spline.
    Spline_K* GetSpline() const;
    /// It is there and has a length. Everything below asks for that.
    bool IsUsable() const;

    float GetLength() const;
    Vec3f GetPointAt(float share) const;
    Vec3f GetDirectionAt(float share) const;
    float FindNearest(const Vec3f& point) const;

    /// How much the way bends to a side just ahead: the sine of the angle.
    float GetBendAt(float share) const;
    /// Of who travels along it and leans into such a bend.
    Quat GetRotationAt(float share, float bend) const;

    static constexpr float LastTurn = 0.995f;  ///< from here on there is no way ahead to look along

    HandleTo<Node_K> Node;
};
