#pragma once

#include "Kernel/Memory_K.h"

/// The games that are being played, one for each loaded world, and what of them is on screen.
class GameManager_K : public EngineAllocated {
public:
    void Update(float dt) {}
    void MarkUsed() {}  ///< the handle manager's mark pass

    bool Paused = false;
};
