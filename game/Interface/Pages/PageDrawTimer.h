#pragma once

#include "Interface/InterfacePage.h"

/// The time that is left, or that a run has taken so far.
class PageDrawTimer : public InterfacePage {
public:
    enum class Mode { Off, Running, CountsUp };

    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

    Mode  TimerMode = Mode::Off;
    float TimeLeft  = 0;  ///< seconds; or taken
};
