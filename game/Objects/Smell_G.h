// STAND-IN
#pragma once

#include "Kernel/Manipulator_K.h"

class Game_K;

class Smell_G : public ManipulatorSceneDraw_K {
public:
    void OnGameStart(HandleTo<Game_K> game) {}
    void Clear() {}
    void Cancel() {}
};
