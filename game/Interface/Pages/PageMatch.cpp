#include "Interface/Pages/PageMatch.h"

#include "Creatures/Enemies_G.h"
#include "Creatures/Player_G.h"
#include "Creatures/Sight.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Missions/MissionManager_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Rendering/Viewport_K.h"
#include "Scene/Node_K.h"

bool PageMatch::IsToBeDrawn() const
{
    return !IsOnePlayerGame() && MultiGameToBePlayed::GetCurrent() && MissionManager_G::Get().FindCountedMission();
}

Rect2D PageMatch::GetPanel(const Canvas& canvas)
{
    constexpr Rect2D corner{ 0.08f, 0.03f, 0.9f, 0.13f };  // a split screen is small

    const Rect2D place = VirtualScreen.Part(corner);
    Rect2D       panel = canvas.KeepShape(place);
    panel.X            = place.GetRight() - panel.Width;
    panel.Y            = place.Y;
    return panel;
}

void PageMatch::Draw(Viewport_K& viewport)
{
    constexpr Rect2D own{ 0.05f, 0, 0.3f, 1 }, others{ 0.36f, 0, 0.3f, 1 }, left{ 0.67f, 0, 0.28f, 1 };
    constexpr float  textScale = 1.7f;

    const MultiGameToBePlayed* const match   = MultiGameToBePlayed::GetCurrent();
    const MissionTemplate_G* const   mission = MissionManager_G::Get().FindCountedMission();
    const int                        player  = Owner->PlayerIndex;
    if (!match || !mission || player >= std::ssize(match->Scores))
        return;
    const int          rival     = match->FindRival(player);
    const MissionTally tally     = *mission->GetTally();
    const int          countLeft = tally.Total - std::min(tally.Done, match->CountPoints());  // what nobody took counts to the end

    const Canvas canvas = Owner->GetCanvas();
    const Rect2D panel  = GetPanel(canvas);
    Owner->DrawPanel(canvas, panel, PanelOpacity);
    const auto drawText = [&](const std::string& text, const Rect2D& part, TextAlign align, const Color4f& color) {
        canvas.DrawText({ .Text = text, .Box = panel.Part(part), .Align = align, .Color = color, .Scale = textScale });
    };
    const auto drawCount = [&](std::string_view name, int count, const Rect2D& part, TextAlign align, const Color4f& color) {
        drawText(std::string(name) + ": " + std::to_string(count), part, align, color);
    };
    const auto drawScore = [&](int index, const Rect2D& part, const Color4f& color) {
        drawCount(match->GetNames()[static_cast<size_t>(index)], match->GetRoundEntry(index), part, TextAlign::Left, color);
    };
    drawScore(player, own, Colors::Gold);
    if (rival >= 0)
        drawScore(rival, others, match->WinsNext(rival, countLeft) ? Colors::Red : Colors::White);
    if (match->WinsNext(player, countLeft))
        drawText(std::string(GetWords(TextId::MatchPoint)), left, TextAlign::Right, Colors::Green);
    else
        drawCount(GetWords(TextId::Left), countLeft, left, TextAlign::Right, Colors::White);
    DrawArrowsToOthers(viewport);
}

/// There is no room for a radar.
void PageMatch::DrawArrowsToOthers(const Viewport_K& viewport) const
{
    constexpr float size = 0.2f, comesAtHim = 0.9f;  // the second a cosine
    constexpr float lost = 4;                        // who is further off is easily overlooked

    const Camera_K* const camera = viewport.GetCamera();
    const Player_G* const player = Owner->Owner.Get();
    if (!camera || !player)
        return;
    const Vec3f own = player->GetNode()->GetWorldPosition();
    for (const Creatures_G* const creature : Creatures_G::GetCreatures()) {
        const bool isRival    = creature->IsPlayer() && creature != player;
        const bool isAttacker = creature->IsEnemy() && static_cast<const Enemies_G*>(creature)->IsAttacking();
        if (!isRival && !isAttacker)
            continue;
        const Vec3f place    = creature->GetNode()->GetWorldPosition();
        const bool  isInView = IsBallInView(*camera, place + K_UpAxis * size, size);
        if (isRival && (!isInView || Vec3f::Distance(place, own) > lost))
            DrawArrowTo(place, viewport, Colors::White);
        else if (isAttacker && !isInView
                 && creature->GetCreatureMover()->GetForwardXZ().DotProduct(FlatDirection(own - place)) > comesAtHim)
            DrawArrowTo(place, viewport, Colors::Red);
    }
}
