// STAND-IN
#pragma once

#include "Movers/LodMove_K.h"

class PhysicObj_G : public LodMove_K {
public:
    void LeaveRest() {}
    void Disable() {}

    float StillTime = 0;
};
