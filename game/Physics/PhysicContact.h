#pragma once

#include "Base/Maths_K.h"
#include "Collision/CollisionFace.h"

#include <array>

class PhysicObj_G;
struct OrientedBox;

/// How a shape answers a touch.
struct ContactMaterial {
    /// Between two bodies the lesser of each counts.
    static constexpr ContactMaterial Min(const ContactMaterial& a, const ContactMaterial& b)
    {
        return { K_MinFloat(a.Friction, b.Friction), K_MinFloat(a.Absorption, b.Absorption) };
    }

    float Friction   = 1;
    float Absorption = 1;  ///< 1: stops dead; 0: comes back as fast as it came; below 0: passes through
};

/// Where a body touches the world or another body. The normal points towards the body that holds the contact.
struct PhysicContact : ContactPoint {
    Vec3f           SurfaceTerm;  ///< velocity of a surface that runs or spins by itself
    ContactMaterial Material;
    PhysicObj_G*    Other = nullptr;  ///< null: the world

    /// What a push along the normal does to one of the two bodies. The same in all passes of a sub-step.
    struct Lever {
        Vec3f Arm;   ///< from its centre to the point
        Vec3f Turn;  ///< spin for each unit of impulse
    };
    Lever OwnLever, OtherLever;
    float EffectiveMass = 0;
};

/// Room for the contacts of one body in one sub-step.
using ContactBlock = std::array<PhysicContact, 64>;

// Spheres have their radius in w. The normal points towards the first shape, and the point lies in the middle of the overlap.

/// Spheres with the same centre make no contact.
bool CollideSphereSphere(const Vec4f& a, const Vec4f& b, ContactPoint& contact);
bool CollideSphereBox(const Vec4f& sphere, const OrientedBox& box, ContactPoint& contact);

bool OverlapSphereBox(const Vec4f& sphere, const OrientedBox& box);
/// Quick, and true for some boxes that miss each other.
bool OverlapBoxBox(const OrientedBox& a, const OrientedBox& b);
