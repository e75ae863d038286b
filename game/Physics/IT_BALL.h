// STAND-IN
#pragma once

#include "Creatures/BaseAgent_G.h"

class IT_BALL : public BaseAgent_G {
public:
    void ReturnToStart() {}

    Vec3f RestartPosition;
};
