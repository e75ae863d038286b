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

    /// Life was lost: the heart that has just gone swells and fades.
    void Restart();

private:
    float FadeTime = 0;  ///< seconds left
};
