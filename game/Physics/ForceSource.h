#pragma once

#include "Base/FlagSet.h"
#include "Base/Maths_K.h"
#include "Kernel/Handle_K.h"

class Node_K;

enum class ForceFlag : uint32_t {
    Directional  = 0x1,  ///< follows from its force vector
    Explosion    = 0x2,  ///< drains the life of what it reaches
    Magnet       = 0x4,  ///< the stronger the heavier the body is
    OfTheGame    = 0x8,
    ThrowsUp     = 0x40,
    SparesThrown = 0x80,

    Blast = Explosion | OfTheGame | ThrowsUp,
};

/// What a source does to a body.
struct SourceForce {
    Vec3f              Force;
    Vec3f              Point;  ///< where it takes hold
    float              Magnitude = 0;
    FlagSet<ForceFlag> Flags;
};

/// A short-lived sphere of push, pull or explosion.
struct ForceSource {
    Vec4f GetSphere() const { return { Position.x, Position.y, Position.z, Radius }; }
    /// On a body with that sphere and mass, which it is known to reach.
    SourceForce GetForceOn(const Vec4f& body, float mass) const;

    Vec3f              Position;
    Vec3f              Force;         ///< of a directional one, for each unit of its strength
    float              Power    = 0;  ///< newtons; below 0 it pulls
    float              Radius   = 0;
    float              Lifetime = 0;  ///< seconds left; at 0 it acts once more
    HandleTo<Node_K>   Owner;
    FlagSet<ForceFlag> Flags;
};
