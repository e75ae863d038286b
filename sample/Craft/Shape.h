#pragma once

#include "Writer/Mesh.h"

#include <functional>
#include <string>

/// Builds a mesh out of simple solids. Pictures lie on them as if projected along the nearest axis, so that
/// neighbouring solids of one material join without a seam.
class Shape {
public:
    /// What follows is made of it. Repeat: units that one picture covers.
    Shape& Use(std::string material, float repeat = 1);
    /// What follows is tinted, as far as strength says.
    Shape& Tint(const Vec3f& color, float strength);
    /// What follows stands there.
    Shape& At(const Vec3f& place, float heading = 0);

    /// (b - a) x (c - a) points to its front.
    Shape& Quad(const Vec3f& a, const Vec3f& b, const Vec3f& c, const Vec3f& d);
    Shape& Box(const Vec3f& min, const Vec3f& max);
    /// Rigid bodies pass through triangles. They meet this box, which isn't seen and can't be turned. It lies a hair inside
    /// the corners, so that everybody else meets the triangles there first.
    Shape& Core(const Vec3f& min, const Vec3f& max);
    /// A box with its core.
    Shape& Block(const Vec3f& min, const Vec3f& max) { return Box(min, max).Core(min, max); }
    /// Square, from one point to another.
    Shape& Beam(const Vec3f& from, const Vec3f& to, float halfWidth);
    /// Standing; a top radius of 0 makes it a cone.
    Shape& Cylinder(float bottomRadius, float topRadius, float height, int sides = 12);
    /// Standing and closed, with a radius for each share of its height. Its staves run through from end to end.
    Shape& Barrel(float height, const std::function<float(float share)>& radius, int sides = 16);
    Shape& Ball(const Vec3f& centre, const Vec3f& radii, int sides = 10);

    using Height = std::function<float(float x, float z)>;
    using Paint  = std::function<Vec4f(float x, float z)>;  ///< a tint, its strength in w
    /// Ground over a square around the origin, with so many cells along each side.
    Shape& Ground(float halfSize, int cells, const Height& height, const Paint& paint);

    using Place2 = std::function<Vec3f(float u, float v)>;  ///< 0 to 1
    /// A bent sheet that the picture covers so many times in each direction. Its front is where v runs to the left of u.
    Shape& Sheet(int columns, int rows, const Vec2f& pictures, const Place2& place);

    writer::Mesh Mesh;

private:
    uint32_t AddVertex(const Vec3f& position, const Vec3f& normal, const Vec2f* uv = nullptr);
    void     AddTriangle(uint32_t a, uint32_t b, uint32_t c);
    void     AddLid(float radius, float y, const Vec3f& normal, int sides);

    size_t Part   = 0;
    float  Repeat = 1;
    Vec4f  Color{ 1, 1, 1, 0 };
    Vec3f  Place;
    Quat   Turn;
};
