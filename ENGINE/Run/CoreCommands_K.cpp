/*
 * Handles the basic console commands and registers them together with the engine's other command
 * lists. A handler finds its words in gData.Cons, the first argument at index 1, and either
 * changes state in gData or passes the request on to a manager. The time commands answer true even
 * when they turn a value down.
 */
#include "Run/CoreCommands_K.h"

#include "Base/Hi_MemoryManager_K.h"
#include "Base/Random_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/CommandRow.h"
#include "Kernel/DbPath_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Run/Program_K.h"
#include "Services/InputPlatForm_K.h"

namespace {

// Nothing ends here: the handler holds the console, raises MustQuit and returns as usual.
bool Exit()
{
    gData.Cons->Hold(ConsoleHold::Quit);
    gData.MustQuit = true;
    return true;
}

bool StartWholeScript()
{
    // The flag is up before the interpreter starts; that alone sets this command apart from
    // SouRCe.
    gData.Cons->Flags.Set(ConsoleFlag::RunWhole);
    return Console_K::StartInterp();
}

bool Help()
{
    Console_K::PrintError("? No Help Console in MASTER Mode");
    return true;
}

bool Pause()
{
    gData.Cons->Hold(ConsoleHold::Pause);
    return true;
}

// ---- Time --------------------------------------------------------------------------------------

/// True when the line has one number; else it says what is wrong.
bool HasOneNumber(const char* question)
{
    // The command word counts too, so a line with one argument has a count of 2.
    if (gData.Cons->GetCount() > 2)
        Console_K::PrintError("Too much parameters");
    else if (!gData.Cons->IsNumber(1))
        Console_K::PrintError("%s", question);
    else
        return true;
    return false;
}

bool SetFrame()
{
    // 0 is passed on; a negative number is dropped without a message.
    if (HasOneNumber("Nb Frames ??") && gData.Cons->GetValue(1) >= 0)
        gData.SetFixedFrame(gData.Cons->GetValue(1));
    return true;
}

bool SetBlockFrame()
{
    constexpr float longest = 2;

    gData.BlockFrame = gData.Cons->GetCount() > 1;
    if (gData.BlockFrame) {
        const float period   = gData.Cons->GetValue(1);
        // Any negative period becomes 2, so -1 gives 2, while 0.5 and 3 stay as they are. The
        // countdown then starts from the full period.
        gData.BlockPeriod    = period < 0 ? longest : period;
        gData.BlockCountdown = gData.BlockPeriod;
    }
    return true;
}

bool SetTimeFactor()
{
    if (HasOneNumber("Time Factor ??")) {
        const float factor = gData.Cons->GetValue(1);
        // Both limits lie outside: 0 and 5 leave the old factor in place, without a message.
        if (factor > 0 && factor < 5)
            gData.TimeFactor = factor;
    }
    return true;
}

// ---- Objects and memory --------------------------------------------------------------------------

bool CheckHandles()
{
    gData.ClassMgr->CheckHandles();
    return true;
}

bool AsynchCheckHandles()
{
    return gData.ClassMgr->StartAsynchCheck();
}

bool MemoryGraphColor()
{
    return gData.Cons->GetCount() > 1;
}

bool InitRandomSeed()
{
    // Without a number the seed stays as it was, and the answer is false.
    if (!gData.Cons->IsNumber(1))
        return false;
    K_InitRandomSeed(gData.Cons->GetInt(1));
    return true;
}

bool PrintFreeMem()
{
    K_PrintFreeMem();
    return true;
}

bool AddJoyStick()
{
    gData.InputMgr->AddDevice();
    return true;
}

constexpr CommandRow Commands[] = {
    { "eXit", &Exit },
    { "SouRCe", &Console_K::StartInterp },
    { "BSouRCe", &StartWholeScript },
    { "SetFrame", &SetFrame },
    { "Help", &Help },
    { "Pause", &Pause },
    { "CheckHandles", &CheckHandles },
    { "AsynchCheckHandles", &AsynchCheckHandles },
    { "MemoryGraphColor", &MemoryGraphColor },
    { "InitRandomSeed", &InitRandomSeed },
    { "SetBlockFrame", &SetBlockFrame },
    { "SetTimeFactor", &SetTimeFactor },
    { "PrintFreeMem", &PrintFreeMem },
    { "AddJoyStick", &AddJoyStick },
};

}  // namespace

void K_RegisterCoreCommands()
{
    K_RegisterCommands(Commands);
    K_RegisterPathCommands();
    SystemDatas_K::RegisterCommands();
    K_RegisterWorldCommands();
    K_RegisterDisplayCommands();
    // Without a program the engine's own lists are registered all the same.
    if (gData.Program)
        gData.Program->RegisterGameCommands();
}
