/*
 * Takes the application clock through start, stop, stepping by hand and reset, and compares it
 * with the absolute time.
 */
#include "Kernel/Timer_K.h"

#include "platform/Clock.h"

#include <gtest/gtest.h>

TEST(Timer, StandsStillWhileStopped)
{
    const double before = K_Timer(TimerCommand::Absolute);
    platform::SleepMilliseconds(5);
    K_TimerStart();
    const double running = K_GetAppTime();
    EXPECT_LE(running, K_Timer(TimerCommand::Absolute) - before - 0.005);  // what went by before doesn't count

    K_Timer(TimerCommand::Stop);
    const double stopped = K_GetAppTime();
    platform::SleepMilliseconds(5);
    EXPECT_EQ(K_GetAppTime(), stopped);
    K_Timer(TimerCommand::Advance);
    K_Timer(TimerCommand::Advance);
    // A step adds 0.1 seconds, also while the clock stands.
    EXPECT_NEAR(K_GetAppTime(), stopped + 0.2, 1e-9);
    EXPECT_GT(K_Timer(TimerCommand::Absolute), stopped);

    K_Timer(TimerCommand::Reset);
    platform::SleepMilliseconds(5);
    const double first = K_Timer(TimerCommand::Elapsed), second = K_Timer(TimerCommand::Elapsed);
    EXPECT_GE(first, 0.005);
    // Elapsed counts from the previous question, so both spans together fit into the time since
    // the reset.
    EXPECT_LE(first + second, K_GetAppTime());
}
