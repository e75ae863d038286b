#include "Interface/Pages/PageDrawTimer.h"

#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Progress/MissionRecord.h"
#include "Vocabulary/Texts.h"

bool PageDrawTimer::IsToBeDrawn() const
{
    const bool isSecondClock = TimerMode == Mode::CountsUp && Owner->Stopwatch.IsToBeDrawn();
    return TimerMode != Mode::Off && !isSecondClock && (IsRunning(MissionType::Glissade) || IsRunning(MissionType::Dream));
}

void PageDrawTimer::Draw(Viewport_K& viewport)
{
    constexpr Rect2D place{ 0.4f, 0.015f, 0.2f, 0.075f };  // above all texts
    constexpr Rect2D below{ 0.4f, 0.09f, 0.2f, 0.05f };
    constexpr float  shortTime = 10, scale = 1.2f;

    DrawLabel(place, FormatTime(TimeLeft), TimerMode == Mode::Running && TimeLeft < shortTime ? Colors::Red : Colors::White, scale);

    const MissionTemplate_G* const dream  = MissionManager_G::Get().FindRunning(MissionType::Dream);
    const float                    toBeat = dream && dream->GetRecord() ? GetTimeToBeat(*dream->GetRecord()) : 0;
    if (TimeLeft < toBeat)  // he still can
        DrawLabel(below, std::string(GetWords(TextId::TimeToBeat)) + ": " + FormatBestTime(toBeat), Colors::Gold);
}
