#pragma once

#include "Base/Maths_K.h"

/// A triangle of the ground or a wall, prepared once for many contact tests.
/// Its front is the side from which V0, V1, V2 run counter-clockwise.
struct CollisionFace {
    Vec3f V0, V1, V2;
    Vec3f Motion;  ///< velocity of the surface, units a second

    // The rest is made by Build.

    Vec3f Plane;       ///< unit normal
    float PlaneD = 0;  ///< the plane is Plane . p = PlaneD
    Vec3f Centroid;
    float BoundRadius = 0;  ///< from the centroid to the farthest vertex
    Vec3f E0, E1, E2;       ///< V1 - V0, V2 - V0, V2 - V1
    Vec3f N;                ///< E0 x E1
    float NLength = 0;
    float A00 = 0, A01 = 0, A11 = 0;  ///< E0 . E0, E0 . E1, E1 . E1
    float Det = 0;
    Vec4f ClipPlanes[4];      ///< below the face and inside each edge, seen from V0: inside where xyz . p + w >= 0
    bool  Degenerate = true;  ///< no area: never tested

    void Build();
    void Set(const Vec3f& v0, const Vec3f& v1, const Vec3f& v2);  ///< a face at rest
};

/// Deepest touch of a sphere so far.
struct ContactPoint {
    Vec3f Point;   ///< the sphere's deepest point
    Vec3f Normal;  ///< unit, towards the sphere's centre
    float Depth = 0;
};

/// Does the sphere touch the face? A contact is written only when it's deeper than the one held; null asks without one.
/// From behind, the face is taken as up to 0.2 thick, so that what sank in a little comes out on the right side.
bool CollideSphereFace(const Vec4f& sphere, const CollisionFace& face, ContactPoint* contact);
/// The exact test behind the quick ones, with the centre's distance from the plane.
bool K_SphereFaceContact(const Vec4f& sphere, const CollisionFace& face, float planeDistance, ContactPoint* contact);
