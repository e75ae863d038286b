#pragma once

#include "Base/EnumTable.h"
#include "Movement/CreaturesMove_G.h"
#include "Vocabulary/Reachable.h"

/// How near a thing must come to the hero for him to catch it, and how high above his feet it may be then.
struct Grip {
    float Reach     = 0;
    float MostAbove = 1000;  ///< body heights
    bool  ByButton  = true;
};

constexpr EnumTable<Reachable, Grip> Grips{
    { Reachable::None, {} },
    { Reachable::Load, {} },
    { Reachable::Event, {} },
    { Reachable::Rope, { .Reach = 0.38f, .MostAbove = 0.1f } },
    { Reachable::Perch, { .Reach = 0.23f } },
    { Reachable::Pole, { .Reach = 0.2f } },
    { Reachable::Wall, {} },
    { Reachable::Bumper, { .Reach = 0.25f } },
    { Reachable::Ball, { .Reach = 0.2f, .ByButton = false } },
};

/// While he moves on he doesn't reach back for a pole.
inline bool IsLeavingBehind(CreaturesMove_G& mover, const Vec3f& pole)
{
    constexpr float still = 0.05f;

    return (pole - mover.GetPosition()).DotProduct(mover.GetForward()) < 0 && mover.GetVelocity().GetNorm() > still;
}
