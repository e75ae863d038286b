#pragma once

#include "Kernel/Console_K.h"

/// The PC's console. It has no window: printed lines go to standard output.
class WinConsole_K : public Console_K {
public:
    bool Open() override;

protected:
    void Output(std::string_view line) override;
    void OutputCategory(uint32_t, int, std::string_view) override {}  ///< only of use in a console window
};
