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
    constexpr Rect2D place{ 0.3f, 0.03f, 0.68f, 0.1f };
    constexpr Rect2D own{ 0.05f, 0, 0.32f, 1 }, others{ 0.38f, 0, 0.32f, 1 }, left{ 0.72f, 0, 0.23f, 1 };
    constexpr float  textScale = 1.3f;  // a split screen is small

    const MultiGameToBePlayed* const match   = MultiGameToBePlayed::GetCurrent();
    const MissionTemplate_G* const   mission = MissionManager_G::Get().FindCountedMission();
    if (!match || !mission || Owner->PlayerIndex >= std::ssize(match->Scores))
        return;
    const int total = mission->GetTally()->Total;

    const Canvas canvas = Owner->GetCanvas();
    Rect2D       panel  = canvas.KeepShape(VirtualScreen.Part(place));
    panel.X             = VirtualScreen.Part(place).GetRight() - panel.Width;
    Owner->DrawPanel(canvas, panel, PanelOpacity);
    const auto drawCount = [&](std::string_view name, int count, const Rect2D& part, TextAlign align, const Color4f& color) {
        const std::string words = std::string(name) + ": " + std::to_string(count);
        canvas.DrawText({ .Text = words, .Box = panel.Part(part), .Align = align, .Color = color, .Scale = textScale });
    };
    const auto drawScore = [&](int player, const Rect2D& part, const Color4f& color) {
        const auto index = static_cast<size_t>(player);
        drawCount(match->GetNames()[index], match->Scores[index], part, TextAlign::Left, color);
    };
    drawScore(Owner->PlayerIndex, own, Colors::Gold);
    if (const int rival = match->FindRival(Owner->PlayerIndex); rival >= 0)
        drawScore(rival, others, Colors::White);
    drawCount(GetWords(TextId::Left), total - match->CountPoints(), left, TextAlign::Right, Colors::White);
}
