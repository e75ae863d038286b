#pragma once

#include "Interface/InterfacePage.h"

/// Who is about to notice the player.
class PageHumanDanger : public InterfacePage {
public:
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

    Handle_K Icon;
};
