#pragma once

#include "Base/Memory_K.h"

/// Called once a frame between the manipulators and the sound. No effect needs it yet.
class EffectManager_K : public EngineAllocated {
public:
    virtual ~EffectManager_K() = default;
    virtual void Update(float dt) {}
};
