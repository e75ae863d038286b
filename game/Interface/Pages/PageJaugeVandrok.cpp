/*
 * Draws a green bar for the cake's rating while the cake mission has no valid picture for its
 * first segment. SetValue sets a new target, Update moves Value there within half a second, and
 * Draw shows Value.
 */
#include "Interface/Pages/PageJaugeVandrok.h"

#include "Interface/InGamePlayer_G.h"
#include "Missions/MiniGames/Mission_CookingCake.h"
#include "Missions/MissionManager_G.h"

bool PageJaugeVandrok::IsToBeDrawn() const
{
    const auto* const cake = MissionManager_G::Get().FindRunning<Mission_CookingCake>();
    return cake && !cake->GetIcon(Mission_CookingCake::FirstSegment).IsValid();
}

void PageJaugeVandrok::Reset()
{
    InterfacePage::Reset();
    HasValue = false;
    From = To = 0;
}

void PageJaugeVandrok::SetValue(float value)
{
    // The same target again must not begin the half second anew.
    if (HasValue && value == To)
        return;
    // Starts from where the bar stands now, so it doesn't jump: halfway from 0.2 to 0.6, a new
    // move starts at 0.4.
    From = Value = HasValue ? Value : value;
    To           = value;
    MoveTime     = 0;
    HasValue     = true;
}

void PageJaugeVandrok::Update(float dt)
{
    constexpr float moveDuration = 0.5f;  // seconds

    InterfacePage::Update(dt);
    MoveTime = K_MinFloat(MoveTime + dt, moveDuration);
    Value    = From + (To - From) * MoveTime / moveDuration;
}

void PageJaugeVandrok::Draw(Viewport_K& viewport)
{
    constexpr Rect2D place{ 0.3f, 0.92f, 0.4f, 0.02f };

    Owner->DrawBar(Owner->GetCanvas(), VirtualScreen.Part(place), Value, Colors::Green);
}
