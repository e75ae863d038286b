/*
 * Mirrors the running pot game on the screen. Update copies its icons and state into the page's
 * items and lets the gauge follow its completion; Draw adds the button prompts, the glow of the
 * last answer and the gauge. Both look the game up anew through FindGame and stop if there is
 * none. SetOwner must come first, as it adds the items they use.
 */
#include "Interface/Pages/PotGamePage.h"

#include "Interface/InGamePlayer_G.h"
#include "Missions/MiniGames/PotGame.h"
#include "Missions/MissionManager_G.h"
#include "Vocabulary/Texts.h"

const PotGame* PotGamePage::FindGame() const
{
    // The cast is unchecked, so Type must name a mission that is a PotGame; null passes through to
    // the callers.
    return static_cast<const PotGame*>(MissionManager_G::Get().FindRunning(Type));
}

void PotGamePage::SetOwner(InGamePlayer_G& owner)
{
    MiniGamePage::SetOwner(owner);
    OpenTime = CloseTime = FadeTime;
    for (const Id id : { Frame, Wanted })
        AddItem(id);
    AddLabel(GaugeLabel, { 0.85f, 0.164f, 0.075f, 0.431f }, TextId::GaugeLabel);
    AddItem(GaugeTop);
}

void PotGamePage::Update(float dt)
{
    MiniGamePage::Update(dt);
    const PotGame* const game = FindGame();
    if (!game)
        return;
    Item(Frame).Hidden  = game->IsOver();
    Item(Wanted).Hidden = game->IsOver() || game->IsDrawingLots();  // what goes by meanwhile isn't asked for

    Item(Frame).Icon    = game->GetIcon(game->GetPageIcons().Frame);
    Item(Wanted).Icon   = game->GetWantedIcon();
    Item(GaugeTop).Icon = game->GetIcon(game->GetPageIcons().GaugeTop);
    FollowCompletion(*game, game->GetCompletion(), GaugeSpeed, dt);
}

void PotGamePage::Draw(Viewport_K& viewport)
{
    const PotGame* const game = FindGame();
    if (!game)
        return;
    MiniGamePage::Draw(viewport);
    if (game->IsWaitingForButton() && !game->IsOver()) {
        for (const PotGame::Prompt& prompt : game->GetPrompts()) {
            // A prompt whose anchor yields no place on the canvas is skipped.
            if (const std::optional<Vec2f> place = Owner->GetCanvas().Project(prompt.Anchor))
                DrawButton(prompt.Button, *place);
        }
    }
    DrawAnswer(*game);
    DrawGauge(*game, game->GetPageIcons().FirstSegment, { 0.862f, 0.174f, 0.05f, 0.4f }, Item(GaugeTop));
}

void PotGamePage::DrawAnswer(const PotGame& game) const
{
    constexpr float   width = 60, growth = 24;
    constexpr Color4f right{ 0, 1, 0, 1 }, wrong{ 1, 0, 0, 1 };

    const PotGame::Answer&     answer = game.GetLastAnswer();
    const std::optional<Vec2f> place  = Owner->GetCanvas().Project(answer.Given.Anchor);
    if (answer.Glow <= 0 || !place)
        return;
    // As Glow falls from 1 to 0 the halo widens from 60 to 84 and fades with it: at 0.5 it is 72
    // wide.
    const float size = width + growth * (1 - answer.Glow);
    DrawButton(answer.Given.Button, *place);
    Owner->DrawSprite({ .Icon  = game.GetIcon(game.GetPageIcons().Halo),
                        .Box   = Owner->GetCanvas().KeepShape(Rect2D::Around(*place, size, size)),
                        .Color = Faded(answer.IsRight ? right : wrong, answer.Glow) });
}
