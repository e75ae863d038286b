#pragma once

#include "Kernel/BaseObject_K.h"

#include <string>

/// A character that can be played.
class CharsData_G : public BaseObject_K {
public:
    std::string CharacterName;     ///< also of its bigfile, its object library, its object and its agent class
    bool        IsWanted = false;  ///< the last line that was queued for its library loads it
};
