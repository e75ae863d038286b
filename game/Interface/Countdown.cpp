#include "Interface/Countdown.h"

#include "Flow/ScriptManager_G.h"
#include "Interface/Canvas.h"
#include "Interface/Words.h"
#include "Missions/MiniGames/MiniGame.h"
#include "Missions/MissionManager_G.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Rendering/Renderer_K.h"
#include "Vocabulary/HudSounds.h"

#include <algorithm>
#include <cmath>

void Countdown::Start(int from, bool holdsGame)
{
    if (!Running || Time >= Length)  // its last word is only read
        *this = Countdown(from, holdsGame);
}

void Countdown::Update(float dt)
{
    constexpr HudSound sounds[] = { HudSound::Go, HudSound::One, HudSound::Two, HudSound::Three };
    constexpr float    toRead   = 1;

    if (!Running)
        return;
    Time += dt;
    Running = Time < Length + toRead;

    const int number = static_cast<int>(std::ceil(std::max(Length - Time, 0.0f)));
    if (number != Number && number < std::ssize(sounds))
        ScriptMgr().PlayHudSound(sounds[number]);
    Number = number;
}

/// Once in each player's view: between two it would belong to nobody.
void Countdown::Draw(const Canvas& canvas) const
{
    constexpr float  scale = 3;
    constexpr Rect2D overHisHead{ 0.4f, 0.02f, 0.2f, 0.3f };  // and over the arrow to what he is to get
    constexpr Rect2D besideCook{ 0.25f, 0.02f, 0.2f, 0.3f };  // over her is what she thinks of
    constexpr Rect2D atHisFeet{ 0.4f, 0.72f, 0.2f, 0.28f };   // over him are the arrows of several, or the gates of a race

    if (!Running || Number < 0)
        return;
    const bool        isInKitchen = dynamic_cast<const MiniGame*>(MissionManager_G::Get().GetTopMission());
    const bool        isRace      = MissionManager_G::Get().IsMissionTypeRunning(MissionType::TimeCount);
    const Rect2D&     place       = isInKitchen ? besideCook : isRace || MultiGameToBePlayed::GetMatch() ? atHisFeet : overHisHead;
    const std::string text        = Number > 0 ? std::to_string(Number) : std::string(GetWords(TextId::Go));
    for (int player = 0; player < std::max(gData.MainRdr->GetSplitCount(), 1); ++player) {
        const Rect2D view = canvas.GetBoxOf(gData.MainRdr->GetViewport(player));
        canvas.DrawText({ .Text = text, .Box = view.Part(place), .Color = Colors::Gold, .Scale = scale });
    }
}
