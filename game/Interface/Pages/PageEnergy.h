#pragma once

#include "Interface/InterfacePage.h"

class Canvas;

/// A heart for each life point.
class PageEnergy : public InterfacePage {
public:
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

    static Rect2D GetRow(const Canvas& canvas);  ///< the place that it takes

    /// Life was lost: the hearts blink for a moment.
    void Restart();

private:
    float BlinkTime = 0;  ///< seconds left
};
