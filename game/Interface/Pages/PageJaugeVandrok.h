#pragma once

#include "Interface/InterfacePage.h"

/// What the judge thinks of the cake, where its mission brings no pictures for the cake's own gauge.
class PageJaugeVandrok : public InterfacePage {
public:
    void Reset() override;
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

    /// From 0 to 1. The bar takes the first value at once, and moves to later ones.
    void SetValue(float value);

private:
    bool  HasValue = false;
    float From = 0, To = 0;
    float MoveTime = 0;  ///< seconds since the last change
};
