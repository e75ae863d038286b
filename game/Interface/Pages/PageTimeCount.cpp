/*
 * Keeps the texts that SetValues and ShowSplit format until Draw puts them up, with an arrow as
 * long as WayBack holds a place.
 */
#include "Interface/Pages/PageTimeCount.h"

#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Vocabulary/MissionType.h"

bool PageTimeCount::IsToBeDrawn() const
{
    return IsRunning(MissionType::TimeCount);
}

void PageTimeCount::SetValues(float seconds, float kilometresAnHour)
{
    constexpr float fastest = 999;

    // Clamped before the cast, which then cuts off the fraction: 87.9 shows as 87, 1200 as 999,
    // and a negative speed as 0.
    Text = FormatTime(seconds, true) + "   " + std::to_string(static_cast<int>(K_Clamp(kilometresAnHour, 0, fastest))) + " km/h";
}

void PageTimeCount::ShowSplit(float seconds)
{
    Split = FormatTime(seconds, true);
}

void PageTimeCount::Draw(Viewport_K& viewport)
{
    constexpr Rect2D place{ 0.33f, 0.03f, 0.34f, 0.09f };  // between hearts and counters, clear of all texts
    constexpr Rect2D below{ 0.41f, 0.125f, 0.18f, 0.08f };

    if (!Text.empty())
        DrawLabel(place, Text);
    if (!Split.empty() && !ScriptMgr().Hud->Signal.IsRunning())  // its "GO" stands there
        DrawLabel(below, Split, Colors::Gold);
    if (WayBack)
        DrawArrowTo(*WayBack, viewport, Colors::Gold);
}
