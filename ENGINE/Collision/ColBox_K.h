#pragma once

#include "Base/Maths_K.h"

#include <array>
#include <span>

struct OrientedBox;
struct ShapeHit_K;

/// Collision box of an object, a mesh or a bone, turned any way.
/// Each row holds a unit axis of the box, and in w one coordinate of its centre.
struct ColBox_K {
    Vec4f    Row0{ 1, 0, 0, 0 };
    Vec4f    Row1{ 0, 1, 0, 0 };
    Vec4f    Row2{ 0, 0, 1, 0 };
    Vec3f    HalfExtents;
    float    Radius = 0;  ///< of the sphere around the box
    uint32_t Flags  = 0;  ///< what it is for queries: see CollisionMask
    uint32_t Id     = 0;  ///< name of the primitive

    // Shape. Flags and id stay; boxes made from something else have none.

    void            Set(const Vec3f& axis0, const Vec3f& axis1, const Vec3f& axis2, const Vec3f& centre, const Vec3f& halfExtents);
    void            SetCentre(const Vec3f& centre);
    void            UpdateRadius() { Radius = HalfExtents.GetNorm(); }
    static ColBox_K FromOrientedBox(const OrientedBox& box);
    static ColBox_K FromQuat(const Quat& rotation, const Vec3f& position, const Vec3f& size);  ///< stands on the position
    static ColBox_K FromSphere(const Vec4f& sphere);
    /// The box about an axis with the smallest cross-section, among turns of 10 degrees.
    static ColBox_K FitAroundAxis(std::span<const Vec3f> points, const Vec3f& axis);
    ColBox_K        MergeBoxes(const ColBox_K& other) const;  ///< upright, around both

    // Through a matrix.

    ColBox_K Transform(const Mat4x4& matrix) const;        ///< one scale for all axes
    ColBox_K TransformScaled(const Mat4x4& matrix) const;  ///< a scale for each axis
    /// With given factors for the sizes and for the axes, which may stay scaled.
    ColBox_K TransformTo(const Mat4x4& matrix, float extentScale, float axisScale) const;

    // Its own axes.

    Vec3f GetCentre() const { return { Row0.w, Row1.w, Row2.w }; }
    Vec3f GetAxis(int axis) const { return (axis == 0 ? Row0 : axis == 1 ? Row1 : Row2).ToVec3(); }
    /// A direction of the surrounding space in the box's axes, and back.
    Vec3f RotateToBox(const Vec3f& v) const { return { GetAxis(0).DotProduct(v), GetAxis(1).DotProduct(v), GetAxis(2).DotProduct(v) }; }
    Vec3f RotateToWorld(const Vec3f& v) const { return v.x * GetAxis(0) + v.y * GetAxis(1) + v.z * GetAxis(2); }

    /// Corners by the signs along the axes: +++ ++- -+- -++ +-+ +-- --- --+
    std::array<Vec3f, 8> GetCorners() const;
    Vec3f                AxisAlignedExtents() const;  ///< half the size along the axes of the surrounding space
    /// How far another box reaches, in shares of this one: 0 and 1 are its opposite faces.
    void ExtentsIn(const ColBox_K& other, Vec3f* min, Vec3f* max) const;

    // Tests.

    bool MeetsSegment(const Segment& segment) const;  ///< without its radius
    bool ContainsPoint(const Vec3f& point) const;     ///< the faces belong to the box
    /// From the box to a point outside it, in the box's axes; zero for a point inside.
    Vec3f                  GetOutsideOffset(const Vec3f& point) const;
    static constexpr float NearlyInside2 = 0.00001f;  ///< squared offset up to which a sphere's centre counts as inside
    /// How deep a point inside lies under the nearest face, and the face's normal.
    float GetNearestFace(const Vec3f& point, Vec3f* normal) const;
    bool  SpheresOverlap(const ColBox_K& other) const;  ///< of the spheres around both
    bool  SphereOverlaps(const Vec4f& sphere) const;    ///< of the sphere around the box
    /// A ray that starts inside hits where it leaves. The normal always points against the ray.
    bool IntersectRay(const Segment& ray, ShapeHit_K& hit) const;
    bool CastSphere(const Segment& cast, ShapeHit_K& hit) const;
};
