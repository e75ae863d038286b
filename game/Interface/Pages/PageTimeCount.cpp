#include "Interface/Pages/PageTimeCount.h"

#include "Vocabulary/MissionType.h"

bool PageTimeCount::IsToBeDrawn() const
{
    return IsRunning(MissionType::TimeCount);
}

void PageTimeCount::SetValues(float seconds, float kilometresAnHour)
{
    constexpr float fastest = 999;

    Text = FormatTime(seconds, true) + "   " + std::to_string(static_cast<int>(K_Clamp(kilometresAnHour, 0, fastest))) + " km/h";
}

void PageTimeCount::Draw(Viewport_K& viewport)
{
    constexpr Rect2D place{ 0.33f, 0.87f, 0.34f, 0.09f };  // clear of the radar

    if (!Text.empty())
        DrawLabel(place, Text);
}
