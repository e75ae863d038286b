#pragma once

#include "Interface/InterfacePage.h"

/// Tells a caught player how to get free.
class PageShakePad : public InterfacePage {
public:
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;
};
