#include "LIBPC_Common/WinWindow.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "Run/Program_K.h"
#include "Services/InputPlatForm_K.h"
#include "Services/Movie_K.h"
#include "platform/Clock.h"

#include <cstdlib>

using platform::WindowEvent;

namespace {

constexpr int ExitNoWindow = 40;

/// The game goes on or stands still, and with it what is heard and played.
void Activate(bool active)
{
    gData.WindowActive = active;
    if (!active && gWin.MainWindow)
        gWin.MainWindow->HoldMouse(false);
    if (gData.MovieMgr)
        gData.MovieMgr->Pause(!active);
    if (gWin.Sound)
        gWin.Sound->SetPaused(!active);
}

void Answer(WindowEvent event)
{
    switch (event) {
    case WindowEvent::Closed:
        Activate(true);  // the frame that ends the game, or asks about it, must run
        if (!gData.Program || gData.Program->MayClose())
            gData.Cons->Execute("eXit");
        break;
    case WindowEvent::Restored:
        Console_K::Print("WindowProc SIZE_RESTORED");
        if (gWin.Minimized)  // a minimised window may come back behind another one
            Activate(gWin.MainWindow->IsInFront());
        gWin.Minimized = false;
        break;
    case WindowEvent::Minimised:
        Console_K::Print("WindowProc SIZE_MINIMIZED");
        Activate(false);
        gWin.Minimized = true;
        break;
    case WindowEvent::Maximised:
        Console_K::Print("WindowProc SIZE_MAXIMIZED");
        if (gWin.Minimized)
            Activate(true);
        gWin.Minimized = false;
        break;
    case WindowEvent::FocusGained: Activate(true); break;
    case WindowEvent::FocusLost: Activate(false); break;
    case WindowEvent::FullScreenKeys: gData.Cons->Execute("SwitchFUllScreen"); break;
    case WindowEvent::Exposed:
    case WindowEvent::DisplayChanged: break;
    }
}

/// Between two frames. Where the screen holds them back too little, this does: the game would run too fast with frames
/// shorter than the clock's shortest step. A load goes as fast as it can.
void Nap()
{
    constexpr double shortestFrame = 1000 / 240.0;  // milliseconds
    constexpr int    shortestNap   = 1;

    const bool   isLoading = gData.ClassMgr && gData.ClassMgr->IsBigFileOpened();
    const double left      = isLoading ? 0 : shortestFrame - 1000 * (platform::ApplicationTime() - gWin.FrameEnd);
    platform::SleepMilliseconds(std::max(static_cast<int>(std::ceil(left)), shortestNap));
    gWin.FrameEnd = platform::ApplicationTime();
}

}  // namespace

void WinCreateMainWindow()
{
    gWin.MainWindow = platform::Window::Create(WinGetProductName(), gWin.WindowIcon);
    if (!gWin.MainWindow) {
        K_MessageBox("Fatal error", "Failed to create the window");
        std::exit(ExitNoWindow);
    }
    gWin.Minimized = false;
}

bool WinHandleEvents()
{
    while (!gData.MustQuit) {
        const std::optional<WindowEvent> event = gWin.MainWindow ? gWin.MainWindow->NextEvent() : std::nullopt;
        if (!event)
            break;
        Answer(*event);
    }
    return gData.MustQuit;
}

bool WinPumpMessages()
{
    constexpr int lostDevicePauseMs = 100;
    Nap();
    if (!gWin.MainWindow)
        return gData.MustQuit;

    gWin.MainWindow->ShowPointer(gData.InputMgr && gData.InputMgr->ShowsPointer && !gData.EngineFlags.Has(EngineFlag::FullScreen));
    while (!WinHandleEvents()) {
        if (gData.WindowActive) {
            if (gData.DeviceLost)
                platform::SleepMilliseconds(lostDevicePauseMs);
            return false;
        }
        const std::optional<WindowEvent> event = gWin.MainWindow->NextEvent(true);
        if (!event)  // the system has no more events for us, ever
            return true;
        Answer(*event);
    }
    return true;
}
