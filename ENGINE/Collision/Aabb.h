#pragma once

#include "Base/Maths_K.h"

/// A box along the axes of its space.
struct Aabb {
    Vec3f Min, Max;

    bool IntersectsSegment(const Segment& segment) const
    {
        float enter = 0, leave = segment.Length;
        return ClipAxis(segment.Origin.x, segment.Direction.x, Min.x, Max.x, enter, leave)
            && ClipAxis(segment.Origin.y, segment.Direction.y, Min.y, Max.y, enter, leave)
            && ClipAxis(segment.Origin.z, segment.Direction.z, Min.z, Max.z, enter, leave);
    }
    /// For a moving sphere; true a little beyond its radius.
    bool IntersectsFatSegment(const Segment& segment) const { return Grown(segment.Radius * 1.41422f).IntersectsSegment(segment); }

    Aabb Grown(float margin) const { return { Min - Vec3f{ margin, margin, margin }, Max + Vec3f{ margin, margin, margin } }; }

    float DistanceSq(const Vec3f& point) const { return (point - Vec3f::Max(Min, Vec3f::Min(point, Max))).GetNorm2(); }
    bool  IntersectsSphere(const Vec4f& sphere) const { return DistanceSq(sphere.ToVec3()) <= sphere.w * sphere.w; }

private:
    /// Keeps the part of the way that lies between two planes. False when nothing is left.
    static bool ClipAxis(float origin, float direction, float min, float max, float& enter, float& leave)
    {
        if (direction == 0)
            return origin >= min && origin <= max;
        const float a = (min - origin) / direction, b = (max - origin) / direction;
        enter = K_MaxFloat(enter, K_MinFloat(a, b));
        leave = K_MinFloat(leave, K_MaxFloat(a, b));
        return enter <= leave;
    }
};
