#pragma once

#include "Interface/Pages/MiniGamePage.h"

/// How much of the cake is decorated. The game is won only when this shows all of it.
class PageCookingCakeJauge : public MiniGamePage {
public:
    void SetOwner(InGamePlayer_G& owner) override;
    void Reset() override {}
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;
};
