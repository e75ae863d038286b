/*
 * Counts down the subtitle and the skip hint on separate clocks, and draws whichever has time
 * left.
 */
#include "Interface/Pages/PageCutScene.h"

#include "Flow/GameInput.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Canvas.h"
#include "Interface/SkipHint.h"

void PageCutScene::Update(float dt)
{
    Subtitle.TimeLeft -= dt;
    if (Subtitle.TimeLeft <= 0)
        ClearSubtitle();
}

void PageCutScene::ShowSkipHint()
{
    constexpr float seconds = 3;

    SkipHintTime = seconds;
}

void PageCutScene::UpdateSkipHint(float dt)
{
    // Outside a cut-scene the hint is dropped at once, so no rest of its three seconds carries
    // over into the next one.
    SkipHintTime = ScriptMgr().IsCutSceneRunning ? SkipHintTime - dt : 0;
}

void PageCutScene::Draw(const Canvas& canvas) const
{
    constexpr Rect2D box{ 32, 424, 576, 50 };

    if (Subtitle.Shown)
        canvas.DrawText({ .Text = NameButtons(Subtitle.Text), .Box = box, .Color = Colors::White });
    if (IsSkipHintShown())
        DrawSkipHint(canvas);
}
