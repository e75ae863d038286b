#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"

#include <span>

struct ColBox_K;
struct ShapeHit_K;

// Distances, overlaps and rays among points, lines, triangles and walls.
// A wall stands upright on the line from a to b and has no top.

// Nearest points

Vec3f K_ClosestPointOnTriangle(const Vec3f& point, const Vec3f& v0, const Vec3f& v1, const Vec3f& v2);
float K_ClosestPointOnSegment(const Segment& segment, const Vec3f& point, Vec3f* closest);  ///< answers the distance
float K_SegmentSegmentDistance(const Segment& a, const Segment& b, Vec3f* closestOnB);
/// Between two endless lines, with the sign of the way from a to b along b's direction x a's. Parallel lines: no sign.
float K_LineLineDistance(const Segment& a, const Segment& b);

// Flat figures

/// Even-odd: also right for outlines that cross themselves.
bool K_PointInPolygon2D(const Vec2f& point, std::span<const Vec2f> polygon);
/// From a to b, and from c to d. Ends that touch count; parallel ones never cross.
bool K_SegmentsCross2D(const Vec2f& a, const Vec2f& b, const Vec2f& c, const Vec2f& d);
/// Rectangles as low x, low z, high x, high z. False when the other's outline can't touch it: all of it lies
/// beyond one side, or it runs around the rectangle.
bool K_RectOutlineTouchesRect(const Vec4f& rect, const Vec4f& other);
/// Convex outline of boxes seen from above, counter-clockwise in x and z.
/// False, and nothing written, when they cover no ground.
bool K_BuildFootprintHull(std::span<const ColBox_K> boxes, DynArray_K<Vec2f>* outline);

// Quick tests before exact ones

/// The upright box isn't turned, but its rows may be scaled. May answer true for boxes that miss each other by an edge.
bool K_BoxOverlapsUprightBox(const ColBox_K& box, const ColBox_K& upright);
/// Does a sphere come within the segment's radius of the segment?
bool K_SphereTouchesCapsule(const Vec4f& sphere, const Segment& segment);
bool K_SphereTouchesCapsule2D(const Vec4f& sphere, const Segment& segment);  ///< seen from above
bool K_SphereTouchesSegment2D(const Vec4f& sphere, const Segment& segment);  ///< seen from above, without the segment's radius

/// How far a light shines. The cone opens against its direction.
struct LightReach {
    Vec4f Sphere;       ///< where the light is, and its range
    Vec3f Direction;    ///< unit; zero without a cone
    float InvSine = 0;  ///< 1 / sine of half the cone's angle; 0 without a cone
    float Sine2   = 0;
    float Cosine2 = 0;
};
bool K_SphereReachesLight(const Vec4f& sphere, const LightReach& light);

// Rays

bool K_RayTriangle(const Segment& ray, const Vec3f& v0, const Vec3f& v1, const Vec3f& v2, ShapeHit_K& hit);  ///< only from its front
/// For who has the triangle's unit normal at hand.
bool K_RayTriangle(const Segment& ray, const Vec3f& v0, const Vec3f& v1, const Vec3f& v2, const Vec3f& normal, ShapeHit_K& hit);
bool K_RayWall(const Segment& ray, const Vec3f& a, const Vec3f& b, ShapeHit_K& hit);  ///< from both sides
