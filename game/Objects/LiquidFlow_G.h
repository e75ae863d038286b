// STAND-IN
#pragma once

#include "Kernel/Manipulator_K.h"

class Game_K;

class LiquidFlow_G : public ManipulatorSceneDraw_K {
public:
    void Start() { Activate(); }
    void OnGameStart(HandleTo<Game_K> game) {}
    void Clear() {}
};
