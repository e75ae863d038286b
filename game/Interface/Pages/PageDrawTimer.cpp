/*
 * Shows the clock of a slide or a dream as text near the top of the screen. What TimerMode and
 * TimeLeft hold decides whether it appears, in which colour, and whether a dream's time to beat
 * stands under it; this page only reads them.
 */
#include "Interface/Pages/PageDrawTimer.h"

#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Progress/MissionRecord.h"
#include "Vocabulary/Texts.h"

bool PageDrawTimer::IsToBeDrawn() const
{
    // A clock that counts up makes way for the stopwatch, or two would be seen.
    const bool isSecondClock = TimerMode == Mode::CountsUp && Owner->Stopwatch.IsToBeDrawn();
    return TimerMode != Mode::Off && !isSecondClock && (IsRunning(MissionType::Glissade) || IsRunning(MissionType::Dream));
}

void PageDrawTimer::Draw(Viewport_K& viewport)
{
    constexpr float shortTime = 10, scale = 1.2f;

    const MissionTemplate_G* const dream = MissionManager_G::Get().FindRunning(MissionType::Dream);
    // Above all texts; in a dream below the sheep that are counted, where it leaves the moon free.
    const Rect2D place = dream ? Rect2D{ 0.807f, 0.11f, 0.2f, 0.075f } : Rect2D{ 0.4f, 0.015f, 0.2f, 0.075f };
    const Rect2D below{ place.X, place.Y + place.Height, place.Width, 0.05f };
    DrawLabel(place, FormatTime(TimeLeft), TimerMode == Mode::Running && TimeLeft < shortTime ? Colors::Red : Colors::White, scale);

    // Stays 0 outside a dream or without a record, so a TimeLeft of 0 or more then leaves the line
    // out.
    const float toBeat = dream && dream->GetRecord() ? GetTimeToBeat(*dream->GetRecord()) : 0;
    if (TimeLeft < toBeat)  // he still can
        DrawLabel(below, std::string(GetWords(TextId::TimeToBeat)) + ": " + FormatBestTime(toBeat), Colors::Gold);
}
