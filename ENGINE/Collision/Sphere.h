#pragma once

#include "Base/Maths_K.h"

#include <span>

struct ColBox_K;
struct ShapeHit_K;

/// Operations on spheres. A sphere is a Vec4f: the centre, and the radius in w.
namespace Sphere {

bool Intersects(const Vec4f& a, const Vec4f& b);  ///< touching doesn't count
bool IntersectsBox(const Vec4f& sphere, const ColBox_K& box);
bool IntersectsSegment(const Segment& segment, const Vec4f& sphere);
/// Where a ray enters. One that starts inside hits nothing.
bool IntersectRay(const Segment& ray, const Vec4f& sphere, ShapeHit_K& hit);

/// The matrix has one scale for all axes.
Vec4f Transform(const Mat4x4& matrix, const Vec4f& sphere);

/// The smallest sphere around both.
Vec4f Merge(const Vec4f& a, const Vec4f& b);
Vec4f AddPoint(const Vec4f& sphere, const Vec3f& point);

// Around many points. The first is quick: the middle of their bounds. The last looks for a small one.
Vec4f FromPoints(std::span<const Vec3f> points);
Vec4f FromSegments(std::span<const Segment> segments);
Vec4f FitToPoints(std::span<const Vec3f> points);

}  // namespace Sphere
