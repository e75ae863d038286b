#pragma once

#include "Base/Maths_K.h"

#include <optional>

/// Mass and inertia of solids of even density, summed up about one origin.
struct MassProps {
    void Clear() { *this = {}; }

    // Around the origin.
    void SetSphereMass(float mass, float radius);
    void SetSphere(float density, float radius);
    void SetBoxMass(float mass, const Vec3f& edges);
    void SetBox(float density, const Vec3f& edges);

    /// The inertia grows along. Nothing is made of no mass.
    void SetMass(float mass);
    void Translate(const Vec3f& offset);
    void Rotate(const Mat3x3& rotation);
    void Add(const MassProps& other);

    float  Mass = 0;
    Vec3f  Centre;
    Mat3x3 Inertia{ {} };
};

/// What turns the three axes of space onto these.
Mat3x3 RotationOntoAxes(const Vec3f& x, const Vec3f& y, const Vec3f& z);
Mat3x3 RotateInertia(const Mat3x3& inertia, const Mat3x3& rotation);
/// None for that of a point or a line.
std::optional<Mat3x3> InvertInertia(const Mat3x3& inertia);
