#pragma once

#include "Base/Maths_K.h"

#include <array>
#include <span>

/// What can be seen of the ground plan (x, z) from one point: a fan between two side rays.
struct OcclusionPolygon {
    static constexpr int MaxPoints = 96;

    /// The viewer first, then the outer border from one side ray to the other. False, and empty, when the view isn't
    /// narrower than half a turn, or turns the other way round.
    bool Set(std::span<const Vec2f> points);

    bool ContainsPoint(const Vec2f& point) const;
    bool CrossesBorder(const Vec2f& a, const Vec2f& b) const;
    bool IsRectHidden(const Vec2f& min, const Vec2f& max) const;
    bool IsCircleHidden(const Vec2f& centre, float radius) const;

    /// Where the ray through a point leaves the view: 0 at the first side, 1 at the second. NaN behind the viewer.
    float GetBearing(const Vec2f& point) const;
    /// The ray with that bearing, of any length.
    Vec2f GetRay(float bearing) const { return LineStart + LineVector * bearing; }

    std::array<Vec2f, MaxPoints> Points;
    std::array<float, MaxPoints> Bearings{};
    int                          Count     = 0;
    bool                         IsApplied = false;  ///< walls may have cut it; else it is the whole view
    Vec2f                        LineStart;          ///< from the viewer, along the first side
    Vec2f                        LineVector;         ///< from the end of LineStart to the second side
};
