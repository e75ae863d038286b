#pragma once

#include "Interface/Pages/PotGamePage.h"

/// The soup at leisure. What is wanted stands beside the cook's head.
class PageCookingSoupYesNo : public PotGamePage {
public:
    PageCookingSoupYesNo();

    void SetOwner(InGamePlayer_G& owner) override;
};
