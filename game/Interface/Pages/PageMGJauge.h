#pragma once

#include "Interface/InterfacePage.h"

/// A mini-game's time, running out, and above it how far the player has come, unless that is seen on a gauge of its own.
/// On a raft, how near its guide still is.
class PageMGJauge : public InterfacePage {
public:
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;
    /// Of the virtual screen's bottom: what is written there stands above it.
    float GetHeight() const;

    // Both from 0 to 1. Value is the share of the time, or of the guide's lead, that is used.
    float SecondValue = 0;

private:
    float LastValue = 0;  ///< that was drawn
};
