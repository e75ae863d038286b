// STAND-IN
#pragma once

#include "Movers/LodMove_K.h"

class DorvauxMove : public LodMove_K {
public:
    void Show(bool visible) {}
    void ShowFor(float seconds) {}
    bool IsTimed() const { return false; }  ///< it stays for as long as it speaks
};
