#pragma once

#include "Kernel/Memory_K.h"
#include "Resources/Handle_K.h"

class LightData_K;

/// What the engine needs before and beside any level: default materials, textures and lights, and the libraries
/// through which objects, materials, fonts and cut-scenes are found by name.
class SystemDatas_K : public EngineAllocated {
public:
    void MarkUsed() {}  ///< the handle manager's mark pass
    void Compact() {}

    HandleTo<LightData_K> DefaultLight;  ///< of whatever no light of its world lights
};
