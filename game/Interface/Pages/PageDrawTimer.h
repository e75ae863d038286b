#pragma once

#include "Interface/InterfacePage.h"

/// The time that is left.
class PageDrawTimer : public InterfacePage {
public:
    enum class Mode { Off, Running };

    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

    Mode  TimerMode = Mode::Off;
    float TimeLeft  = 0;  ///< seconds
};
