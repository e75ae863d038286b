#pragma once

#include "Interface/InterfacePage.h"

/// Time and speed on a timed course.
class PageTimeCount : public InterfacePage {
public:
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

    void SetValues(float seconds, float kilometresAnHour);
    void ShowSplit(float seconds);

    std::string          Split;    ///< stands below the time, which runs on
    std::optional<Vec3f> WayBack;  ///< to flags that he has missed
};
