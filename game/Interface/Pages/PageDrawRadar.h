#pragma once

#include "Interface/InterfacePage.h"

class Canvas;

/// Seen from above, with the view pointing up: where the nose leads the player, or where the way there bends or climbs first,
/// with a sign when that is a floor above or below him; where missions around him begin; and, in red, who is after him.
class PageDrawRadar : public InterfacePage {
public:
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

    static Rect2D GetDisc(const Canvas& canvas);  ///< the place that it takes
};
