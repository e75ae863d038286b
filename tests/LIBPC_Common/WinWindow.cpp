/*
 * Checks the window's message pump by pushing SDL events into the queue and reading the flags it
 * leaves in gData and gWin. The fixture sets up the console before it opens the window.
 */
#include "LIBPC_Common/WinWindow.h"

#include "Kernel/Globals_K.h"
#include "LIBPC_Common/WinConsole_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "platform/Clock.h"
#include "platform/Thread.h"

#include <gtest/gtest.h>

#include <SDL.h>

namespace {

class WinWindow : public testing::Test {
protected:
    WinWindow()
    {
        gData.MustQuit = false;
        gData.Cons     = &Console;
        Console.Open();
        // The assignment's value, true, is also the command's result.
        Console.AddCommand("eXit", [] { return gData.MustQuit = true; });
        WinSetProductNames("Kelvo Studio\\Brindlemoor", "Brindlemoor");
        WinCreateMainWindow();
        EXPECT_FALSE(WinPumpMessages());
    }
    ~WinWindow() override
    {
        gWin       = {};
        gData.Cons = nullptr;
    }

    static void Push(Uint8 windowEvent)
    {
        SDL_Event event{};
        event.type         = SDL_WINDOWEVENT;
        event.window.event = windowEvent;
        SDL_PushEvent(&event);
    }

    WinConsole_K Console;
};

}  // namespace

TEST_F(WinWindow, ClosingItEndsTheGame)
{
    Push(SDL_WINDOWEVENT_CLOSE);
    EXPECT_TRUE(WinPumpMessages());
    EXPECT_TRUE(gData.MustQuit);
}

TEST_F(WinWindow, NoMoreThan240FramesPassInASecond)
{
    // At 240 frames a second, 24 frames take 0.1 s; the bound of 0.099 leaves room for the clock.
    const double start = platform::ApplicationTime();
    for (int frame = 0; frame < 24; ++frame)
        EXPECT_FALSE(WinPumpMessages());
    EXPECT_GT(platform::ApplicationTime() - start, 0.099);
}

TEST_F(WinWindow, TheGameStandsStillWhileItIsMinimised)
{
    Push(SDL_WINDOWEVENT_MINIMIZED);
    EXPECT_FALSE(WinHandleEvents());
    EXPECT_FALSE(gData.WindowActive);

    platform::Thread user;
    // The pump is to wait while minimised, so the event that ends the wait must come from another
    // thread.
    user.Start([] {
        platform::SleepMilliseconds(20);
        Push(SDL_WINDOWEVENT_RESTORED);
    });
    EXPECT_FALSE(WinPumpMessages());
    EXPECT_TRUE(gData.WindowActive);
    EXPECT_FALSE(gWin.Minimized);
}
