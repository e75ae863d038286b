#pragma once

#include "Kernel/Manipulator_K.h"

/// Lies over everything, movies too: tells how they are left. When files can't be read any more it says so, and after a
/// while has them tried again.
class PermanentDraw : public ManipulatorDraw_K {
public:
    void Init() override;
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;

private:
    float ErrorTime = 0;  ///< seconds for which the error has been shown
};
