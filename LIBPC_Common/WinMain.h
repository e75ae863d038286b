#pragma once

#include "Base/Assert_K.h"
#include "LIBPC_Common/MemoryManager_K.h"
#include "LIBPC_Common/WinConsole_K.h"
#include "Run/Program_K.h"

#include <memory>
#include <string>

/// The program around the engine on a PC. The game derives its own from it.
class WinProgram_K : public Program_K {
public:
    /// Sets the game's flags, names the product (WinSetProductNames) and gives the game its id.
    /// The first thing that is asked: no memory, folder or window is there yet.
    virtual void SetProductInfo() {}

    Console_K* GetConsole() override { return Console.get(); }
    bool       CreateManagers() override;
    void       RegisterPcClasses() override;
    void       ShutdownPlatform() override;  ///< the console goes: the last lines are printed without it
    bool       PumpMessages() override;
    int        GetUserLanguage() override;
    void       UpdateRenderCaches(float dt) override;

private:
    friend class WinPlatform;

    std::unique_ptr<WinConsole_K> Console;
};

/// What the engine runs on, for as long as this lives: folders, memory, the window and the console.
class WinPlatform {
public:
    WinPlatform(WinProgram_K& program, const std::string& commandLine);
    WinPlatform(const WinPlatform&) = delete;
    ~WinPlatform();

private:
    WinProgram_K&   Program;
    FatalTextHook   HookBefore;
    MemoryManager_K Memory;
};

/// The whole run, from the command line to the exit code. The program may be refused on the way.
int WinMain(WinProgram_K& program, const std::string& commandLine);

/// Creates the managers of the PC in gData, where none is yet. Ends the program when one of them can't start.
void WinCreateManagers();

/// The classes of resources that are drawn or heard.
void WinRegisterPcClasses();
