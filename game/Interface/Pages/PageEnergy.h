#pragma once

#include "Interface/InterfacePage.h"

/// A heart for each life point.
class PageEnergy : public InterfacePage {
public:
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

    /// Life was lost: the hearts blink for a moment.
    void Restart();

private:
    float BlinkTime = 0;  ///< seconds left
};
