#pragma once

#include "Base/Memory_K.h"

/// The game's stage between the input devices and the agents. Called each frame after the input was read.
class ScriptInputManager_K : public EngineAllocated {
public:
    virtual ~ScriptInputManager_K() = default;
    virtual void Update(float dt) {}
    virtual void Minimize() {}
};
