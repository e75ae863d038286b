#pragma once

#include "Kernel/ClassNameResManager_K.h"

/// Animations of all models by name, the names of bones and animated parts, and the messages that animations send.
class AnimationManager_K : public ClassNameResManager_K {
public:
    /// Once a frame: what was collected since the last call can be read until the next one.
    void SwapMessages() {}
};
