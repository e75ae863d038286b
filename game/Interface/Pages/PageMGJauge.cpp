#include "Interface/Pages/PageMGJauge.h"

#include "Interface/InGamePlayer_G.h"
#include "Missions/MiniGames/Mission_CookingPlate.h"
#include "Missions/MiniGames/Mission_CookingSoup.h"
#include "Missions/MissionManager_G.h"
#include "Missions/Mission_MorventiMaking.h"

#include <algorithm>
#include <utility>

namespace {

constexpr Rect2D AtTheBottom{ 0.3f, 0.95f, 0.4f, 0.02f }, AtTheTop{ 0.3f, 0.06f, 0.4f, 0.02f };
constexpr Rect2D AboveIt{ 0, -1.5f, 1, 1 };

/// Where animals cook, what is wanted is shown below them.
bool IsBubbleAtTheBottom()
{
    const auto* const soup   = MissionManager_G::Get().FindRunning<Mission_CookingSoup>();
    const auto* const plates = MissionManager_G::Get().FindRunning<Mission_CookingPlate>();
    return (soup && soup->HasAnimals()) || (plates && plates->HasAnimals());
}

bool HasSoupGauge()
{
    const auto* const soup = MissionManager_G::Get().FindRunning<Mission_CookingSoup>();
    return soup && soup->GetIcon(soup->GetPageIcons().FirstSegment).IsValid();
}

}  // namespace

bool PageMGJauge::IsToBeDrawn() const
{
    using enum MissionType;
    constexpr MissionType timed[] = { CookingCake, CookingSoup, CuttingPotatoes, CookingPlate, Raft, Chase };
    const auto* const     game    = FindMiniGame();
    const auto* const     trial   = MissionManager_G::Get().FindRunning<Mission_MorventiMaking>();
    return !(game && game->IsSettled()) && ((trial && trial->CanBeLeft()) || std::ranges::any_of(timed, IsRunning));
}

float PageMGJauge::GetHeight() const
{
    const Rect2D timeBar = VirtualScreen.Part(AtTheBottom);
    return IsToBeDrawn() && !IsBubbleAtTheBottom() ? VirtualScreen.Height - timeBar.Part(AboveIt).Y : 0;
}

void PageMGJauge::Draw(Viewport_K& viewport)
{
    constexpr float nearlyOver = 0.8f;

    const Rect2D timeBar   = VirtualScreen.Part(IsBubbleAtTheBottom() ? AtTheTop : AtTheBottom);
    const Canvas canvas    = Owner->GetCanvas();
    const bool   isFilling = Value < std::exchange(LastValue, Value);
    Owner->DrawBar(canvas, timeBar, 1 - Value, isFilling ? Colors::Green : Value > nearlyOver ? Colors::Red : Colors::Gold);
    if (SecondValue > 0 && !HasSoupGauge())
        Owner->DrawBar(canvas, timeBar.Part(AboveIt), SecondValue, Colors::Green);
}
