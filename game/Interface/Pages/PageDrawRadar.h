#pragma once

#include "Interface/InterfacePage.h"

/// Where the missions around the player begin, seen from above with the view pointing up.
class PageDrawRadar : public InterfacePage {
public:
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;
};
