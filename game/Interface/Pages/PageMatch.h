#pragma once

#include "Interface/InterfacePage.h"

class Canvas;

/// For several players who gather the same things: how many its player has, how many the best of the others, and how many
/// are left. Arrows show where the others are, and who comes at him from behind.
class PageMatch : public InterfacePage {
public:
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

    static Rect2D GetPanel(const Canvas& canvas);  ///< the place that it takes

private:
    /// No find lies behind the panel.
    bool IsClear(const Canvas& canvas, const Rect2D& panel) const;
    void DrawArrowsToOthers(const Viewport_K& viewport) const;
};
