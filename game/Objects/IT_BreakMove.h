#pragma once

#include "Kernel/Manipulator_K.h"

class IT_Break;

/// Lets a breakable pulse between half and full brightness, each in a time of its own.
class IT_BreakMove : public Manipulator_K {
public:
    void Init() override;
    void Update(float dt) override;

    void SetBrightness(float brightness);

    HandleTo<IT_Break> Owner;

private:
    float Phase = 0;
    float Speed = 0;  ///< radians a second
};
