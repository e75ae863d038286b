#pragma once

#include "Base/Memory_K.h"

/// A row of games that the front end has set up. The script manager holds one at a time.
class IsToBePlayed : public EngineAllocated {
public:
    virtual ~IsToBePlayed() = default;

    /// The game whose turn it is begins when the menu closes.
    virtual void Play() = 0;
};
