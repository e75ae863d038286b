#pragma once

#include "Kernel/Memory_K.h"

/// Ready nodes and object data for short-lived things, so that throwing a handful of stones allocates nothing.
class ObjectBankManager_K : public EngineAllocated {
public:
    void MarkUsed() {}  ///< the handle manager's mark pass
    void Minimize() {}
};
