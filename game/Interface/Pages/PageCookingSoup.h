#pragma once

#include "Interface/Pages/PotGamePage.h"

/// The soup against the clock. What is wanted sways above the pot; where animals cook, below it.
class PageCookingSoup : public PotGamePage {
public:
    PageCookingSoup();

    void SetOwner(InGamePlayer_G& owner) override;
    void Update(float dt) override;

private:
    Wobble Swaying;
};
