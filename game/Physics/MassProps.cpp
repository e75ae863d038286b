/*
 * Builds mass, centre and inertia for spheres and boxes, and moves, turns, rescales and sums them.
 * Shapes start around the origin, are placed with Rotate and Translate, and are then joined by
 * Add. Inertia is kept about the common origin, not about Centre, which lets Add sum the matrices
 * directly.
 */
#include "Physics/MassProps.h"

namespace {

Mat3x3 FromRows(const Vec3f& a, const Vec3f& b, const Vec3f& c)
{
    return { { { a.x, a.y, a.z, 0 }, { b.x, b.y, b.z, 0 }, { c.x, c.y, c.z, 0 } } };
}

Mat3x3 Diagonal(const Vec3f& moments)
{
    return FromRows({ moments.x, 0, 0 }, { 0, moments.y, 0 }, { 0, 0, moments.z });
}

Mat3x3 Scaled(const Mat3x3& matrix, float factor)
{
    return FromRows(matrix.GetRow(0) * factor, matrix.GetRow(1) * factor, matrix.GetRow(2) * factor);
}

Mat3x3 Sum(const Mat3x3& a, const Mat3x3& b)
{
    return FromRows(a.GetRow(0) + b.GetRow(0), a.GetRow(1) + b.GetRow(1), a.GetRow(2) + b.GetRow(2));
}

/// Of a mass that lies all in one point.
Mat3x3 InertiaOfPoint(float mass, const Vec3f& point)
{
    // The squared distance on the diagonal, less the products of the coordinates: mass 2 at (1, 0,
    // 0) gives moments 0, 2, 2.
    const float square = point.GetNorm2();
    return Scaled(Sum(Diagonal({ square, square, square }), FromRows(point * -point.x, point * -point.y, point * -point.z)), mass);
}

}  // namespace

void MassProps::SetSphereMass(float mass, float radius)
{
    const float moment = 0.4f * mass * radius * radius;
    *this              = { mass, {}, Diagonal({ moment, moment, moment }) };
}

void MassProps::SetSphere(float density, float radius)
{
    SetSphereMass(density * (4 * K_Pi / 3) * radius * radius * radius, radius);
}

void MassProps::SetBoxMass(float mass, const Vec3f& edges)
{
    const float x = edges.x * edges.x, y = edges.y * edges.y, z = edges.z * edges.z;
    *this = { mass, {}, Diagonal(Vec3f{ y + z, z + x, x + y } * (mass / 12)) };
}

void MassProps::SetBox(float density, const Vec3f& edges)
{
    SetBoxMass(density * edges.x * edges.y * edges.z, edges);
}

void MassProps::SetMass(float mass)
{
    // Needs the old Mass, so it comes before the overwrite: going from 4 to 6 scales by 1.5.
    Inertia = Scaled(Inertia, mass * K_InverseOrZero(Mass));
    Mass    = mass;
}

void MassProps::Translate(const Vec3f& offset)
{
    // Parallel axes: taking the mass away as a point at the old centre leaves the inertia about
    // the centre; adding it at the new one refers it to the origin again. Mass 2 moved from the
    // origin to (3, 0, 0) gains 18 about y and z.
    Inertia = Sum(Inertia, Sum(InertiaOfPoint(-Mass, Centre), InertiaOfPoint(Mass, Centre + offset)));
    Centre += offset;
}

void MassProps::Rotate(const Mat3x3& rotation)
{
    Inertia = RotateInertia(Inertia, rotation);
    Centre  = rotation.Transform(Centre);
}

void MassProps::Add(const MassProps& other)
{
    Centre = (Centre * Mass + other.Centre * other.Mass) * K_InverseOrZero(Mass + other.Mass);
    Mass += other.Mass;
    Inertia = Sum(Inertia, other.Inertia);
}

Mat3x3 RotationOntoAxes(const Vec3f& x, const Vec3f& y, const Vec3f& z)
{
    return FromRows({ x.x, y.x, z.x }, { x.y, y.y, z.y }, { x.z, y.z, z.z });
}

Mat3x3 RotateInertia(const Mat3x3& inertia, const Mat3x3& rotation)
{
    return Mat3x3::MultiplyTransposed(Mat3x3::Multiply(rotation, inertia), rotation);
}

std::optional<Mat3x3> InvertInertia(const Mat3x3& inertia)
{
    constexpr float leastSize = 1e-20f, leastDeterminant = 1e-9f;

    // Brought to size 1 first: the determinant of a pebble's inertia is too small to judge it by.
    const float size = inertia.m[0][0] + inertia.m[1][1] + inertia.m[2][2];
    if (!(size > leastSize))
        return {};
    const Vec3f a = inertia.GetRow(0) / size, b = inertia.GetRow(1) / size, c = inertia.GetRow(2) / size;
    const float determinant = a.DotProduct(b.Cross(c));
    if (!(determinant > leastDeterminant))
        return {};
    // These cross products may serve as rows only because inertia is symmetric. For the diagonal
    // 2, 2, 2 the size is 6 and the determinant 1/27, so 1/9 times 4.5 gives 0.5.
    return Scaled(FromRows(b.Cross(c), c.Cross(a), a.Cross(b)), 1 / (determinant * size));
}
