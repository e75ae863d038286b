#pragma once

#include "Base/Hi_MemoryManager_K.h"

/// The program's memory manager: without memory there is no program.
class MemoryManager_K : public Hi_MemoryManager_K {
public:
    static constexpr int NoMemoryExitCode = 20;

    /// Tells the player and ends the program when the heap's region can't be had.
    bool Init() override;
};
