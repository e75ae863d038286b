#pragma once

#include "Interface/Pages/PotGamePage.h"

/// The soup against the clock. What is wanted sways above the pot, in a ring that runs out; where animals cook, below it.
class PageCookingSoup : public PotGamePage {
public:
    PageCookingSoup();

    void SetOwner(InGamePlayer_G& owner) override;
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;

private:
    Wobble Swaying;
};
