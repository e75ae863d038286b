#pragma once

#include "Collision/CollisionHit_K.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"

/// A body sphere on its way through the world, from one hit to the next.
struct BodySweep {
    Vec3f Offset;  ///< of the sphere from the mover's position
    float Radius = 0;
    Vec3f Start;  ///< of this leg; positions of the mover
    Vec3f End;
    Vec3f Direction;  ///< unit
    float Left = 0;   ///< metres that remain after this leg

    /// Flies on until the way is used up. respond(hit, sweep) moves the end of the leg to where the mover was hit,
    /// and says with true that it stays there, or turns it into another direction.
    template <class Response>
    void Run(SeadZone_K& zone, CollisionMask include, CollisionMask exclude, Response&& respond)
    {
        constexpr int maxHits = 6;  // caught in a corner: better to stand still than to be pushed through
        for (int hits = 0;; ++hits) {
            CollisionHit_K hit;
            if (!zone.GetWorld().QuerySphereCastInZone(zone, { Start + Offset, Left, Direction, Radius }, hit, include, exclude))
                return;
            if (hits == maxHits) {
                End = Start;
                return;
            }
            if (respond(hit, *this) || !(Left > 0))
                return;
            Start = End;
            End   = Start + Direction * Left;
        }
    }
};
