#pragma once

#include "Interface/Pages/MiniGamePage.h"

/// What the hands are to do with the potato, and two racks that fill with those that are done.
class PageCuttingPotatoes : public MiniGamePage {
public:
    void SetOwner(InGamePlayer_G& owner) override;
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;
};
