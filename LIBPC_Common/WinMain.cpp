/*
 * Brings up what the game runs on, turns away a second copy, runs the engine and takes everything
 * down again. WinMain builds a WinPlatform, whose constructor fills gData and opens the window and
 * the console; its destructor undoes this. During the run, WinProgram_K hands its calls on to the
 * PC functions and the caches in gWin.
 */
#include "LIBPC_Common/WinMain.h"

#include "Base/Assert_K.h"
#include "Base/Random_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/MemoryManager_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "LIBPC_Common/Renderer/HFieldCache_K.h"
#include "LIBPC_Common/Renderer/SurfacePc_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "LIBPC_Common/WinWindow.h"
#include "Rendering/Renderer_K.h"
#include "Run/Main_K.h"
#include "platform/MessageBox.h"
#include "platform/Process.h"

#include <cstdlib>
#include <ctime>

namespace {

constexpr int ExitNoConsole = 20;

// The text goes in as an argument, so a percent sign in it isn't read as a format.
void ShowFatalText(const char* text)
{
    K_MessageBox("Fatal error", "%s", text);
}

void WinPlatformInit(WinProgram_K& program, MemoryManager_K& memory, const std::string& commandLine)
{
    gData.Program      = &program;
    gData.WindowActive = true;
    gData.MustQuit     = false;
    gData.RestartFrameClock();
    // Cleared before SetProductInfo, which sets the game's flags: the other way round they would
    // be lost.
    gData.GameFlag = {};
    program.SetProductInfo();
    WinInitPaths();
    memory.Init();
    gData.K_ParseCommandLine(commandLine);
    gData.NoPcManagers = gData.FindArgument("-I");
    WinCreateMainWindow();

    // Borrowed: the program's unique_ptr owns the console, so ShutdownPlatform clears this pointer
    // before it frees the object.
    gData.Cons = program.GetConsole();
    if (!gData.Cons->Open())
        std::exit(ExitNoConsole);
    gData.Cons->SetDefine("_PC");
    Console_K::PrintError("AliasPath : %s", gData.AliasPath.c_str());
    Console_K::PrintError("UserApplPath : %s", gData.UserApplPath.c_str());
    Console_K::PrintError("SavegamePath : %s", gData.SavegamePath.c_str());
}

}  // namespace

bool WinProgram_K::CreateManagers()
{
    WinCreateManagers();
    if (!platform::IsUnattended())
        K_InitRandomSeed(static_cast<int32_t>(std::time(nullptr)));  // no two evenings are alike
    return true;
}

void WinProgram_K::RegisterPcClasses()
{
    WinRegisterPcClasses();
}

// Can run twice, or before the caches exist: deleting null does nothing, and a freed cache leaves
// null behind.
void WinProgram_K::ShutdownPlatform()
{
    delete gWin.SurfaceCache;
    gWin.SurfaceCache = nullptr;
    delete gWin.HFieldCache;
    gWin.HFieldCache = nullptr;
    gData.Cons       = nullptr;
    Console          = nullptr;
}

bool WinProgram_K::PumpMessages()
{
    return WinPumpMessages();
}

void WinProgram_K::UpdateRenderCaches(float)
{
    if (gWin.HFieldCache)
        gWin.HFieldCache->Update();
    if (!gWin.SurfaceCache)
        return;
    // MainRdr is written without a test, so the renderer must exist whenever the surface cache
    // does; WinCreateManagers makes it first.
    gWin.SurfaceCache->Update();
    const auto use            = gWin.SurfaceCache->GetStatistics();
    gData.MainRdr->PatchCache = { use.Capacity, use.Used, use.HighWater };
}

int WinProgram_K::GetUserLanguage()
{
    return WinGetUserLanguage();
}

WinPlatform::WinPlatform(WinProgram_K& program, const std::string& commandLine)
    : Program(program), HookBefore(K_SetFatalTextHook(&ShowFatalText))
{
    // Started by a media centre, the program takes no arguments at all.
    const bool fromMediaCentre = commandLine.find("-mce") != std::string::npos;

    program.Console = std::make_unique<WinConsole_K>();
    WinPlatformInit(program, Memory, fromMediaCentre ? std::string() : commandLine);
}

WinPlatform::~WinPlatform()
{
    Program.ShutdownPlatform();  // also after a refusal, when no engine ran
    // Only after ShutdownPlatform, which needs the cache pointers in gWin to delete them.
    gWin = {};
    Memory.Shutdown();
    gData.Program = nullptr;
    K_SetFatalTextHook(HookBefore);
}

int WinMain(WinProgram_K& program, const std::string& commandLine)
{
    // The lock needs the product name, which SetProductInfo gives while the surroundings are
    // built. On return the lock goes first, being the later local.
    const WinPlatform            surroundings(program, commandLine);
    const platform::InstanceLock lock(WinGetProductName());
    if (lock.IsHeldByOther()) {
        platform::ShowMessage("Error", "The game is already running!", platform::MessageIcon::Error);
        return EXIT_FAILURE;
    }
    // The renderer is looked up when the command is given, as none need exist yet here; without
    // one the command just returns true.
    gData.Cons->AddCommand(
        "SwitchFUllScreen",
        [] {
            D3D_Renderer_K* const renderer = D3D_Renderer_K::Get();
            return !renderer || renderer->ToggleFullScreen();
        },
        "No Comment");
    return K_EngineRun() ? EXIT_SUCCESS : EXIT_FAILURE;
}
