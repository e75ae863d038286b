#pragma once

#include "Kernel/Memory_K.h"

/// Animations of all models by name, the names of bones and animated parts, and the messages that animations send.
class AnimationManager_K : public EngineAllocated {
public:
    virtual ~AnimationManager_K() = default;

    // The handle manager's mark pass, and its call for spare memory.
    virtual bool MarkAllUsed() { return true; }
    virtual bool Compact() { return true; }

    /// Once a frame: what was collected since the last call can be read until the next one.
    void SwapMessages() {}
};
