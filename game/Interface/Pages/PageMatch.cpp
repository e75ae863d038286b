#include "Interface/Pages/PageMatch.h"

#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Missions/MissionManager_G.h"
#include "Progress/MultiGameToBePlayed.h"

bool PageMatch::IsToBeDrawn() const
{
    return !IsOnePlayerGame() && MultiGameToBePlayed::GetCurrent() && MissionManager_G::Get().FindCountedMission();
}

void PageMatch::Draw(Viewport_K& viewport)
{
    const MultiGameToBePlayed* const match   = MultiGameToBePlayed::GetCurrent();
    const MissionTemplate_G* const   mission = MissionManager_G::Get().FindCountedMission();
    if (!match || !mission)
        return;

    int row = 0;
    for (const int points : match->Scores) {
        DrawRow(row, match->GetNames()[static_cast<size_t>(row)], points, row == Owner->PlayerIndex ? Colors::Gold : Colors::White);
        ++row;
    }
    const MissionTally tally = *mission->GetTally();
    DrawRow(row, GetWords(TextId::Left), tally.Total - tally.Done, Colors::White);
}

void PageMatch::DrawRow(int row, std::string_view label, int number, const Color4f& color) const
{
    constexpr Rect2D first{ 0.4f, 0.03f, 0.58f, 0.13f }, words{ 0.07f, 0, 0.86f, 1 };
    constexpr float  textScale = 1.5f;  // a split screen is small

    const Canvas canvas = Owner->GetCanvas();
    const Rect2D place  = VirtualScreen.Part({ first.X, first.Y + static_cast<float>(row) * first.Height, first.Width, first.Height });
    Rect2D       panel  = canvas.KeepShape(place);
    panel.X             = place.GetRight() - panel.Width;

    Owner->DrawPanel(canvas, panel, PanelOpacity);
    const Rect2D box = panel.Part(words);
    canvas.DrawText({ .Text = label, .Box = box, .Align = TextAlign::Left, .Color = color, .Scale = textScale });
    canvas.DrawText({ .Text = std::to_string(number), .Box = box, .Align = TextAlign::Right, .Color = color, .Scale = textScale });
}
