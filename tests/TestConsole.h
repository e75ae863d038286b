#pragma once

#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"

#include <string>
#include <string_view>
#include <utility>

/// A console standing alone, for tests that need no engine.
class TestConsole : public Console_K {
public:
    TestConsole()
    {
        gData.Cons = this;
        Init();
        TakeOutput();
    }
    ~TestConsole() override { gData.Cons = nullptr; }

    /// What was printed since the last call, one '|' behind each line.
    std::string TakeOutput() { return std::exchange(Printed, {}); }

protected:
    void Output(std::string_view line) override { Printed += std::string(line.substr(0, line.size() - 2)) + "|"; }

private:
    std::string Printed;
};
