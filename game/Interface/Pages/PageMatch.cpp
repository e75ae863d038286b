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
    constexpr Rect2D place{ 0.4f, 0.03f, 0.58f, 0.1f }, words{ 0.06f, 0, 0.88f, 1 };
    constexpr float  textScale = 1.3f;  // a split screen is small

    const MultiGameToBePlayed* const match   = MultiGameToBePlayed::GetCurrent();
    const MissionTemplate_G* const   mission = MissionManager_G::Get().FindCountedMission();
    const auto                       player  = static_cast<size_t>(Owner->PlayerIndex);
    if (!match || !mission || player >= match->Scores.size())
        return;
    const MissionTally tally = *mission->GetTally();
    const std::string  own   = match->GetNames()[player] + ": " + std::to_string(match->Scores[player]);
    const std::string  left  = std::string(GetWords(TextId::Left)) + ": " + std::to_string(tally.Total - tally.Done);

    const Canvas canvas = Owner->GetCanvas();
    Rect2D       panel  = canvas.KeepShape(VirtualScreen.Part(place));
    panel.X             = VirtualScreen.Part(place).GetRight() - panel.Width;
    Owner->DrawPanel(canvas, panel, PanelOpacity);
    canvas.DrawText({ .Text = own, .Box = panel.Part(words), .Align = TextAlign::Left, .Color = Colors::Gold, .Scale = textScale });
    canvas.DrawText({ .Text = left, .Box = panel.Part(words), .Align = TextAlign::Right, .Color = Colors::White, .Scale = textScale });
}
