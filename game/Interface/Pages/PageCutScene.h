#pragma once

class BaseInGameDatas_G;

/// The subtitle's clock. A cut-scene runs it, so that a line lasts as long as the scene says.
class PageCutScene {
public:
    explicit PageCutScene(BaseInGameDatas_G& hud) : Hud(hud) {}

    void Update(float dt);

private:
    BaseInGameDatas_G& Hud;
};
