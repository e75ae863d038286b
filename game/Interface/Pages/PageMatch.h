#pragma once

#include "Interface/InterfacePage.h"

/// For several players who gather the same things: how many its player has, how many the best of the others, and how many
/// are left.
class PageMatch : public InterfacePage {
public:
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;
};
