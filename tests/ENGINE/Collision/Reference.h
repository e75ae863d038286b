/*
 * Gives the tests something to measure the engine's collision code against, and random shapes to
 * do it with. The builders return functions that own copies of their arguments, and the Distance
 * functions and FirstTouch need nothing else, so a new body takes only its nearest-point rule.
 * That rule must return the point itself when it lies inside, which makes the distance 0 there.
 * The distance of two bodies relies on both being convex.
 */
#pragma once

#include "Collision/ColBox_K.h"
#include "Collision/ColCylinder_K.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <optional>
#include <random>

/// The same geometry once more, slow and obvious and in double precision: a shape is a function that gives the
/// nearest point of a solid body, and everything else follows from it.
namespace Reference {

struct Point {
    double x = 0, y = 0, z = 0;

    Point() = default;
    Point(double px, double py, double pz) : x(px), y(py), z(pz) {}
    // Left implicit, so that a Vec3f can be given wherever a Point is asked for.
    Point(const Vec3f& v) : x(v.x), y(v.y), z(v.z) {}
    Point  operator+(const Point& o) const { return { x + o.x, y + o.y, z + o.z }; }
    Point  operator-(const Point& o) const { return { x - o.x, y - o.y, z - o.z }; }
    Point  operator*(double s) const { return { x * s, y * s, z * s }; }
    double Dot(const Point& o) const { return x * o.x + y * o.y + z * o.z; }
    Point  Cross(const Point& o) const { return { y * o.z - z * o.y, z * o.x - x * o.z, x * o.y - y * o.x }; }
    double Length() const { return std::sqrt(Dot(*this)); }
};

using Shape = std::function<Point(const Point&)>;

inline Shape Ball(const Point& centre, double radius)
{
    return [=](const Point& p) {
        const double distance = (p - centre).Length();
        return distance <= radius ? p : centre + (p - centre) * (radius / distance);
    };
}

inline Shape Box(const Point (&axes)[3], const Point& centre, const Point& halves)
{
    // The axes must be unit vectors at right angles, as each dot product is taken as a coordinate
    // and clamped to the half size.
    return [=, a0 = axes[0], a1 = axes[1], a2 = axes[2]](const Point& p) {
        const Point offset = p - centre;
        return centre + a0 * std::clamp(a0.Dot(offset), -halves.x, halves.x) + a1 * std::clamp(a1.Dot(offset), -halves.y, halves.y)
             + a2 * std::clamp(a2.Dot(offset), -halves.z, halves.z);
    };
}

inline Shape Box(const ColBox_K& box)
{
    return Box({ box.GetAxis(0), box.GetAxis(1), box.GetAxis(2) }, box.GetCentre(), box.HalfExtents);
}

inline Shape Cylinder(const ColCylinder_K& cylinder)
{
    return [=](const Point& p) {
        const Point  axis = cylinder.Axis, base = cylinder.Base;
        const double height   = axis.Dot(p - base);
        const Point  sideways = p - base - axis * height;
        // Shortens the sideways part to the radius and leaves a shorter one alone. The floor of
        // 1e-30 avoids dividing by zero on the axis, where the share comes out as 1.
        const double share    = std::min(1.0, cylinder.Radius / std::max(sideways.Length(), 1e-30));
        return base + axis * std::clamp<double>(height, 0, cylinder.Length) + sideways * share;
    };
}

inline Shape Line(const Point& a, const Point& b)
{
    // The ends must differ, or zero is divided by zero.
    return [=](const Point& p) { return a + (b - a) * std::clamp((p - a).Dot(b - a) / (b - a).Dot(b - a), 0.0, 1.0); };
}

/// The point below, when it lies inside; else the nearest of the three edges.
inline Shape Triangle(const Point& a, const Point& b, const Point& c)
{
    return [=](const Point& p) {
        const Point normal = (b - a).Cross(c - a);
        const Point below  = p - normal * ((p - a).Dot(normal) / normal.Dot(normal));
        // The sign is taken against the triangle's own normal, so either winding works, and a
        // point on an edge counts as inside.
        const auto  inside = [&](const Point& from, const Point& to) { return (to - from).Cross(below - from).Dot(normal) >= 0; };
        if (inside(a, b) && inside(b, c) && inside(c, a))
            return below;
        const std::array nearest{ Line(a, b)(p), Line(b, c)(p), Line(c, a)(p) };
        return *std::ranges::min_element(nearest, {}, [&](const Point& q) { return (p - q).Length(); });
    };
}

inline double Distance(const Shape& shape, const Point& p)
{
    return (p - shape(p)).Length();
}

/// How far a sphere travels until it touches. It may always go on by its distance from the shape.
inline std::optional<double> FirstTouch(const Shape& shape, const Segment& cast)
{
    double travel = 0;
    for (int step = 0; step < 20000 && travel <= cast.Length; ++step) {
        // Needs a direction of length 1. With a ball of radius 1 whose centre is 5 ahead and a
        // cast radius of 0.5, the first gap is 3.5, one step covers it and 3.5 is returned.
        // Grazing casts take ever smaller steps, hence the limit on their number. A sphere that
        // touches at the start gets 0 even when it moves away.
        const double gap = Distance(shape, Point(cast.Origin) + Point(cast.Direction) * travel) - cast.Radius;
        if (gap < 1e-6)
            return travel;
        travel += gap;
    }
    return {};
}

/// Distance of two bodies: each answers the other's nearest point until nothing changes.
inline double Distance(const Shape& a, const Shape& b, Point p)
{
    // After the first step p lies in a, so running out of steps can make the distance too large
    // but not too small.
    for (int step = 0; step < 3000; ++step) {
        const Point next = a(b(p));
        if ((next - p).Length() < 1e-9)
            break;
        p = next;
    }
    return Distance(b, p);
}

/// Random places and shapes, the same in each run.
class Dice {
public:
    float Draw(float low, float high) { return std::uniform_real_distribution<float>(low, high)(Engine); }
    Vec3f DrawPoint(float size)
    {
        const float x = Draw(-size, size), y = Draw(-size, size), z = Draw(-size, size);
        return { x, y, z };
    }
    Vec3f DrawDirection()
    {
        // Anything shorter than 0.1 is drawn again, as a vector near zero has no dependable
        // direction.
        Vec3f direction;
        do
            direction = DrawPoint(1);
        while (direction.GetNorm2() < 0.01f);
        return direction.Normalize();
    }
    ColBox_K DrawBox(float placeSize)
    {
        // Drawn ahead of the calls below, because the order in which a call evaluates its
        // arguments is not fixed and would change which number goes where.
        const float  angle = Draw(-3, 3), x = Draw(0.1f, 2), y = Draw(0.1f, 2), z = Draw(0.1f, 2);
        const Mat4x4 turn = Quat::SetAxisAngle(angle, DrawDirection()).ToMat4x4();
        ColBox_K     box;
        box.Set(turn.GetRow(0), turn.GetRow(1), turn.GetRow(2), DrawPoint(placeSize), { x, y, z });
        return box;
    }
    ColCylinder_K DrawCylinder(float placeSize)
    {
        ColCylinder_K cylinder;
        cylinder.Base   = DrawPoint(placeSize);
        cylinder.Axis   = DrawDirection();
        cylinder.Length = Draw(0.1f, 3);
        cylinder.Radius = Draw(0.1f, 2);
        return cylinder;
    }
    /// A way that passes somewhere near the middle.
    Segment DrawCast(float radius)
    {
        Segment     cast;
        const Vec3f from = DrawDirection() * 8;
        cast.Set(from, DrawPoint(2));
        // Replaces the length from Set and keeps the direction. The start is 8 from the middle, so
        // some casts end early and others pass right through.
        cast.Length = Draw(5, 14);
        cast.Radius = radius;
        return cast;
    }

private:
    // Keeps its default seed. Each draw moves it on, so one draw more or less changes all the
    // shapes that follow in the same test.
    std::minstd_rand Engine;
};

}  // namespace Reference
