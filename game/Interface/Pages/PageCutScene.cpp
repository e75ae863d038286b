#include "Interface/Pages/PageCutScene.h"

#include "Interface/BaseInGameDatas_G.h"

void PageCutScene::Update(float dt)
{
    Hud.Subtitle.TimeLeft -= dt;
    if (Hud.Subtitle.TimeLeft <= 0)
        Hud.ClearSubtitle();
}
