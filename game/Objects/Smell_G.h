// STAND-IN
#pragma once

#include "Kernel/Manipulator_K.h"

class Smell_G : public ManipulatorSceneDraw_K {
public:
    void Cancel() {}
};
