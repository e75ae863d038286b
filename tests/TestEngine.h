#pragma once

#include "Base/Hi_MemoryManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Run/Program_K.h"

#include <memory>
#include <string>
#include <string_view>

/// A whole engine without a platform behind it, started for one test and ended with it.
/// Its end looks for leaks. Frames have a fixed step, so that every run is the same.
class TestEngine {
public:
    TestEngine();
    explicit TestEngine(Program_K& program);  ///< with a program of the test's own
    ~TestEngine();
    TestEngine(const TestEngine&)            = delete;
    TestEngine& operator=(const TestEngine&) = delete;

    void RunFrames(int count);
    void RunSeconds(float seconds) { RunFrames(static_cast<int>(seconds * 60 + 0.5f)); }

    /// Runs a console line at once.
    bool Execute(std::string_view line) { return gData.Cons->ExecuteLine(line); }
    /// True when a printed line holds the text.
    bool Printed(std::string_view text) const { return gData.Cons->GetPrintedText().find(text) != std::string::npos; }

private:
    void Start(Program_K& program);

    Hi_MemoryManager_K         Heap;
    std::unique_ptr<Program_K> Own;  ///< unless the test brought one
};
