#pragma once

#include "Collision/ShapeHit_K.h"

struct ColBox_K;
struct ColCylinder_K;

// A sphere meets one shape. All answer whether they wrote the hit.
// A sphere is a Vec4f with the radius in w; a moving one is a Segment with a radius.

// At rest. The hit holds the nearest point of the shape, and the way from there to the centre. In a box, that
// is the way out through the nearest face, and the distance is how far the sphere must go.

bool K_SphereSphereHit(const Vec4f& sphere, const Vec4f& other, ShapeHit_K& hit);
bool K_SphereBoxHit(const Vec4f& sphere, const ColBox_K& box, ShapeHit_K& hit);
bool K_SphereCylinderHit(const Vec4f& sphere, const ColCylinder_K& cylinder, ShapeHit_K& hit);
/// The wall stands on the line from a to b. This one doesn't ask what the record holds.
bool K_SphereWallHit(const Vec4f& sphere, const Vec3f& a, const Vec3f& b, ShapeHit_K& hit);

// Moving. The hit holds the travel and the centre at the first touch; what already touches is hit at once,
// unless the sphere leaves it.

bool K_CastSphereSphere(const Segment& cast, const Vec4f& sphere, ShapeHit_K& hit);
bool K_CastSpherePoint(const Segment& cast, const Vec3f& point, ShapeHit_K& hit);
// Between its ends only: the ends themselves are points.
bool K_CastSphereSegment(const Segment& cast, const Vec3f& a, const Vec3f& b, ShapeHit_K& hit);
bool K_CastSphereEdge(const Segment& cast, const Segment& edge, ShapeHit_K& hit);      ///< refuses far edges early
bool K_CastSphereHalfLine(const Segment& cast, const Segment& edge, ShapeHit_K& hit);  ///< endless; its length only refuses far ones
// Faces are met from their front only, inside their outline.
bool K_CastSphereTriangle(const Segment& cast, const Vec3f& v0, const Vec3f& v1, const Vec3f& v2, ShapeHit_K& hit);
bool K_CastSphereQuad(const Segment& cast, const Vec3f& v0, const Vec3f& v1, const Vec3f& v2, const Vec3f& v3, ShapeHit_K& hit);
/// A strip that stands on the line from a to b and is endless upwards; met from both sides.
bool K_CastSphereWall(const Segment& cast, const Vec3f& a, const Vec3f& b, const Vec3f& up, ShapeHit_K& hit);
