#include "Interface/Pages/PageDrawTimer.h"

#include "Interface/InGamePlayer_G.h"
#include "Vocabulary/MissionType.h"

bool PageDrawTimer::IsToBeDrawn() const
{
    const bool isSecondClock = TimerMode == Mode::CountsUp && Owner->Stopwatch.IsToBeDrawn();
    return TimerMode != Mode::Off && !isSecondClock && IsRunning(MissionType::Glissade);
}

void PageDrawTimer::Draw(Viewport_K& viewport)
{
    constexpr Rect2D place{ 0.4f, 0.03f, 0.2f, 0.08f };
    constexpr float  shortTime = 10, scale = 1.2f;

    DrawLabel(place, FormatTime(TimeLeft), TimerMode == Mode::Running && TimeLeft < shortTime ? Colors::Red : Colors::White, scale);
}
