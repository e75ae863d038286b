/*
 * Starts the engine over a program, either the caller's or a plain one of its own, and takes it
 * down in the reverse order.
 */
#include "TestEngine.h"

#include "Base/Hi_MemoryManager_K.h"
#include "Run/Main_K.h"
#include "TestConsole.h"

namespace {

/// The least program: a console that keeps its text, and the engine's own script manager.
class PlainProgram : public Program_K {
public:
    Console_K* GetConsole() override { return &Cons; }

private:
    TestConsole Cons;
};

}  // namespace

TestEngine::TestEngine() : Own(std::make_unique<PlainProgram>())
{
    Start(*Own);
}

TestEngine::TestEngine(Program_K& program)
{
    Start(program);
}

void TestEngine::Start(Program_K& program)
{
    Heap.Init();
    gData              = Globals();
    gData.Program      = &program;
    // Set again because the new Globals wiped what the console's constructor had entered.
    gData.Cons         = program.GetConsole();
    gData.NoPcManagers = true;
    K_EngineInit();
    gData.SetFixedFrame(1);
}

TestEngine::~TestEngine()
{
    K_EngineShutdown();
    gData = Globals();
    // Done by hand, since members are destroyed only after this body, when the heap is already
    // shut down.
    Own.reset();
    Heap.Shutdown();
}

void TestEngine::RunFrames(int count)
{
    for (int i = 0; i < count; ++i)
        CoreMainLoop();
}
