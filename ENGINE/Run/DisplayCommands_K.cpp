/*
 * Handles the console commands for debug displays, engine switches and picture settings, and
 * registers them from one table. Handlers that differ only in their flag or setter are made from
 * templates, so each table row gets a plain function of its own. They read their arguments from
 * gData.Cons and change the flags in gData or in the renderer, or call the renderer, the input
 * manager or the file functions directly. Wrong arguments are mostly turned away through Refuse,
 * which prints the reason and gives the false that the handler returns.
 */
#include "Base/Hi_MemoryManager_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/CommandRow.h"
#include "Kernel/Timer_K.h"
#include "Rendering/Renderer_K.h"
#include "Run/CoreCommands_K.h"
#include "Services/InputPlatForm_K.h"
#include "platform/Files.h"

#include <cmath>
#include <cstdio>
#include <string>

namespace {

// The console's count includes the command word: "DisplayFPS 1" counts 2 and gives 1 here.
int GetArgumentCount()
{
    return gData.Cons->GetCount() - 1;
}

// Answers false itself, so that a handler can print and leave in one return statement.
bool Refuse(const char* message)
{
    Console_K::PrintError("%s", message);
    return false;
}

// ---- Switches. Each handler is the command of one flag. ------------------------------------------

template <EngineFlag Flag>
bool Toggle()
{
    // Arguments aren't looked at: "DisplayFrameBar 0" flips the flag just as "DisplayFrameBar"
    // does.
    gData.EngineFlags.Toggle(Flag);
    return true;
}

/// Toggles without an argument, sets and clears with a number, and leaves the flag alone for any other word.
template <class Flag>
void SwitchByArgument(FlagSet<Flag>& flags, Flag flag)
{
    // Two or more arguments toggle as well, since only a single one is read. Handlers that don't
    // want this check the count before they come here.
    if (GetArgumentCount() != 1)
        flags.Toggle(flag);
    else if (gData.Cons->IsNumber(1))
        flags.Put(flag, gData.Cons->GetValue(1) != 0);
}

template <EngineFlag Flag>
bool Switch()
{
    SwitchByArgument(gData.EngineFlags, Flag);
    return true;
}

template <RenderFlag Flag>
bool SwitchRenderer()
{
    SwitchByArgument(gData.MainRdr->Flags, Flag);
    return true;
}

/// Toggles without an argument; "ON" sets and any other word clears.
template <EngineFlag Flag>
bool SwitchByWord()
{
    // Only the word decides, so "1" clears the flag just as "OFF" does. With two or more words the
    // flag is toggled, as with none.
    if (GetArgumentCount() == 1)
        gData.EngineFlags.Put(Flag, K_StrICmp(gData.Cons->GetText(1), "ON") == 0);
    else
        gData.EngineFlags.Toggle(Flag);
    return true;
}

/// Needs its argument.
template <EngineFlag Flag>
bool SetByNumber()
{
    // No argument is refused just as two are. A single word that is no number gets through,
    // changes nothing and is still answered with true.
    if (GetArgumentCount() != 1)
        return Refuse(Flag == EngineFlag::DmaProfiler ? "Too much parameters (EnableDmaProfiler on|off)" : "Too much parameters");
    if (gData.Cons->IsNumber(1))
        gData.EngineFlags.Put(Flag, gData.Cons->GetValue(1) != 0);
    return true;
}

// The flag has the opposite sense of the command: 0 sets DebugMouseOff, any other number clears
// it.
bool EnableDebugMouse()
{
    if (GetArgumentCount() != 1)
        return Refuse("Too much parameters (EnableDebugMOuse on|off)");
    if (gData.Cons->IsNumber(1))  // "on" and "off" are numbers as well
        gData.EngineFlags.Put(EngineFlag::DebugMouseOff, gData.Cons->GetValue(1) == 0);
    return true;
}

// The count is checked first because Switch would toggle on two or more arguments. With none it
// still toggles, and with one number it sets or clears.
bool EnablePopupMenu()
{
    return GetArgumentCount() > 1 ? Refuse("Too much parameters") : Switch<EngineFlag::PopupMenu>();
}

bool EnableBloomEffect()
{
    return GetArgumentCount() > 1 ? Refuse("Too much parameters") : SwitchRenderer<RenderFlag::Glow>();
}

bool BoxPatchClip()
{
    gData.PatchBoxClip = !gData.PatchBoxClip;
    Console_K::Print("BoxPatchClip %s", gData.PatchBoxClip ? "ON" : "OFF");
    return true;
}

// ---- Picture -------------------------------------------------------------------------------------

constexpr const char* TempFolder = "C:\\TEMP\\";

bool ScreenShot()
{
    if (GetArgumentCount() == 1) {
        const std::string& name = gData.Cons->GetText(1);
        // A name without a backslash lands in the temp folder, one with a backslash is used as it
        // is. No extension is added in either case.
        gData.MainRdr->SaveScreenshot(name.find('\\') == std::string::npos ? TempFolder + name : name);
        return true;
    }
    char name[64];
    // The number is padded to three digits and counts up with each picture: 7 gives KUVON_007.TGA,
    // and 1000 simply gets a fourth digit. The longest int still fits into the 64 characters.
    std::snprintf(name, sizeof name, "%sKUVON_%03d.TGA", TempFolder, gData.ScreenShotNumber++);
    gData.MainRdr->SaveScreenshot(name);
    return true;
}

bool CleanTempPictures()
{
    const std::string folder = TempFolder;
    // The pattern covers the numbered pictures of ScreenShot, and also any picture in this folder
    // that was given a fitting name by hand. The counter isn't set back, so the next picture goes
    // on with the next number.
    for (const platform::FileEntry& picture : platform::ListFiles(folder + "KUVON*.TGA"))
        platform::DeleteFile(folder + picture.Name);
    return true;
}

bool SetGammaRamp()
{
    const Console_K& line = *gData.Cons;
    // No arguments bring back the neutral ramp 0, 1, 1. Otherwise all three must be numbers, or
    // nothing is changed.
    if (GetArgumentCount() == 0)
        gData.MainRdr->SetGammaRamp(0, 1, 1);
    else if (GetArgumentCount() == 3 && line.IsNumber(1) && line.IsNumber(2) && line.IsNumber(3))
        gData.MainRdr->SetGammaRamp(line.GetValue(1), line.GetValue(2), line.GetValue(3));
    else
        return Refuse("Too much or invalid parameters");
    return true;
}

template <void (Renderer_K::*Set)(float), int Default>
bool SetPictureValue()
{
    // Without an argument the setter gets Default: 0 for brightness, 1 for contrast and gamma. The
    // number itself is passed on without a range check here.
    const bool isReset = GetArgumentCount() == 0;
    if (!isReset && !(GetArgumentCount() == 1 && gData.Cons->IsNumber(1)))
        return Refuse("Too much or invalid parameters");
    (gData.MainRdr->*Set)(isReset ? Default : gData.Cons->GetValue(1));
    return true;
}

bool SwitchScreenMode()
{
    if (GetArgumentCount() != 1)
        return Refuse("Too much parameters");
    // 0 chooses 4:3, any other number 16:9. A word that is no number leaves the aspect alone.
    if (gData.Cons->IsNumber(1))
        gData.ScreenAspect = gData.Cons->GetValue(1) != 0 ? 16.0f / 9 : 4.0f / 3;
    return true;
}

// ---- Others ----------------------------------------------------------------------------------------

bool SwapStartButton()
{
    const int pad = gData.Cons->GetInt(1);
    // Pads count from 0: with two devices 0 and 1 are accepted, and 2 is refused.
    if (GetArgumentCount() != 1 || !gData.Cons->IsNumber(1) || pad < 0 || pad >= gData.InputMgr->GetDeviceCount())
        return Refuse("Invalid parameters");
    gData.InputMgr->SwapStartButton(pad);
    return true;
}

bool NbHandle()
{
    Console_K::Print("NbHandle: %d", gData.ClassMgr->GetHandleCount());
    return true;
}

/// A stopwatch: the time since it was last asked.
bool DeltaTime()
{
    const double now = K_GetAppTime();
    // A negative time means that the watch was never started, so the first call prints nothing and
    // only sets it.
    if (gData.StopwatchTime >= 0) {
        // Rounded once to whole milliseconds before it is split, so that the parts agree: 83.456
        // seconds become 83456 and print as 01:23:456, and 0.9996 seconds carry over to 00:01:000.
        const auto milliseconds = std::lround((now - gData.StopwatchTime) * 1000);
        Console_K::PrintError(">! Delta Time = %02ld:%02ld:%03ld", milliseconds / 60000, milliseconds / 1000 % 60, milliseconds % 1000);
    }
    // Set on each call, so the next one measures from here and not from the first.
    gData.StopwatchTime = now;
    return true;
}

bool DisplayMemStatus()
{
    // Without a current memory manager nothing is printed, and the command still counts as done.
    if (Hi_MemoryManager_K* memory = Hi_MemoryManager_K::GetCurrent())
        memory->PrintStatus();
    return true;
}

// The template in a row decides how the command reads its words: Toggle ignores them, Switch and
// SwitchRenderer take an optional number, SetByNumber insists on one argument, and SwitchByWord
// looks for ON.
constexpr CommandRow Commands[] = {
    { "BoxPatchClip", &BoxPatchClip },
    { "PosPersoDebug", &SetByNumber<EngineFlag::PlayerPosition> },
    { "ScreenShot", &ScreenShot },
    { "SetGammaRamp", &SetGammaRamp },
    { "SetBrightness", &SetPictureValue<&Renderer_K::SetBrightness, 0> },
    { "SetContrast", &SetPictureValue<&Renderer_K::SetContrast, 1> },
    { "SetGAmma", &SetPictureValue<&Renderer_K::SetGamma, 1> },
    { "SwapStartButton", &SwapStartButton },
    { "CleanTempPic", &CleanTempPictures },
    { "EnableProfiler", &SetByNumber<EngineFlag::Profiler> },
    { "EnableDmaProfiler", &SetByNumber<EngineFlag::DmaProfiler> },
    { "EnableDebugMOuse", &EnableDebugMouse },
    { "DisableMouseForCamera", &Toggle<EngineFlag::CameraMouseOff> },
    { "SwitchScreenMode", &SwitchScreenMode },
    { "DisplayFPS", &Switch<EngineFlag::DisplayFps> },
    { "DisplayFrameBar", &Toggle<EngineFlag::DisplayFrameBar> },
    { "DisableConsole", &SwitchByWord<EngineFlag::ConsoleOff> },
    { "DisableIngameConsole", &Toggle<EngineFlag::InGameConsoleOff> },
    { "DisableAssert", &Toggle<EngineFlag::AssertsOff> },
    { "DisableMUsic", &Toggle<EngineFlag::MusicOff> },
    { "DisableMOvie", &Toggle<EngineFlag::MoviesOff> },
    { "DisplaySTream", &Switch<EngineFlag::DisplayStream> },
    { "EnablePopupMenu", &EnablePopupMenu },
    { "EnableL2R2", &Toggle<EngineFlag::L2R2> },
    { "EnableVSYnc", &SwitchRenderer<RenderFlag::VSync> },
    { "CheckMemoryEveryFrame", &Toggle<EngineFlag::CheckHeapEveryFrame> },
    { "SkipMOvie", &Toggle<EngineFlag::SkipMovies> },
    { "NbHandle", &NbHandle },
    { "DoSkelDynamic", &SwitchByWord<EngineFlag::SkeletonDynamics> },
    { "DrawMEMInfos", &Switch<EngineFlag::DisplayMemory> },
    { "DeltaTime", &DeltaTime },
    { "EnableBloomEffect", &EnableBloomEffect },
    { "DisplayMemStatus", &DisplayMemStatus },
    { "DrawMemGraph", [] { return true; } },
};

}  // namespace

void K_RegisterDisplayCommands()
{
    // The table has static storage, so its rows and names outlive this call.
    K_RegisterCommands(Commands);
}
