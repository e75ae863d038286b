#pragma once

#include "Interface/InterfacePage.h"

class Canvas;
class MultiGameToBePlayed;

/// For several players who gather the same things: how many its player has, how many the best of the others, and how many
/// are left. Arrows show where the others are, who comes at him from behind, and for a while where a dropped find flies.
class PageMatch : public InterfacePage {
public:
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

    static Rect2D GetPanel(const Canvas& canvas);  ///< the place that it takes

private:
    /// No find lies behind the panel.
    bool IsClear(const Canvas& canvas, const Rect2D& panel) const;
    void DrawArrowsToOthers(const Viewport_K& viewport) const;
    void DrawArrowToDropped(const MultiGameToBePlayed& match, float now, const Viewport_K& viewport) const;
    /// Above what is in view, and else at the edge of the view, on that side: never on what he looks at.
    void DrawMark(const Vec3f& place, bool isInView, const Viewport_K& viewport, const Color4f& color) const;
};
