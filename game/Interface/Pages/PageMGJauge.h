#pragma once

#include "Interface/InterfacePage.h"

class Canvas;

/// A mini-game's time, running out, and above it how far the player has come, unless that is seen on a gauge of its own.
/// Where somebody is fled from or followed, the player's lead: it turns from green through gold to red, and flashes with a sound whenever
/// the colour changes. A mission's second and third picture stand at it: whom he flees from or follows, and himself, who moves along it.
class PageMGJauge : public InterfacePage {
public:
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;
    /// Of the virtual screen's bottom: what is written there stands above it.
    float GetHeight() const;

    // Both from 0 to 1. Value is the share of the time, or of the guide's lead, that is used.
    float SecondValue = 0;

private:
    void DrawLead(const Canvas& canvas, const Rect2D& bar);

    int   Danger = 0;  ///< of a lead: 0 is far ahead, 2 is as good as lost
    float Flash  = 0;  ///< seconds left
};
