/*
 * Derives the presses, releases and times of a button from the frame before.
 */
#include "Movement/CreatureInput.h"

void CreatureAction::Follow(const CreatureAction& previous, float dt)
{
    // Comes first, because Pressed below asks for it.
    Blocked           = Down && (Blocked || previous.Blocked);
    Released          = Released || (previous.Down && !Down);
    Pressed           = Pressed || (Down && !previous.Down && !Blocked);
    HeldTime          = Down ? previous.HeldTime + dt : 0;
    TimeSincePressed  = Pressed ? 0 : previous.TimeSincePressed + dt;
    TimeSinceReleased = Released ? 0 : previous.TimeSinceReleased + dt;
}

bool CreatureAction::IsMeant() const
{
    constexpr float early = 0.25f;  // seconds

    // Pressed 0.2 seconds ago and let go 0.1 ago still counts.
    return Down || (TimeSincePressed < early && TimeSinceReleased < TimeSincePressed);
}
