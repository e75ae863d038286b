#pragma once

#include "Interface/InterfacePage.h"

/// Who sees the player, and how soon he will be caught. Guards act on the level that is shown here.
class PageHumanSight : public InterfacePage {
public:
    static constexpr Rect2D IconPlace{ 0.45f, 0.05f, 0.1f, 0.13f };

    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

    /// While it is, the gauge doesn't fill.
    bool IsBusy() const { return false; }

    Handle_K Icon;             ///< of the watcher
    float    ShownLevel  = 0;  ///< 0 to 1
    float    SecondValue = 0;
};
