/*
 * Keeps one running time as the distance between the clock and a movable Base. While StopTime is
 * set it stands in for the clock, so the time and Elapsed stand still. Start pushes Base on by the
 * length of the pause, which the running time thus leaves out.
 */
#include "Kernel/Timer_K.h"

#include "platform/Clock.h"

#include <utility>

namespace {

struct Timer {
    double Base     = 0;
    double LastMark = 0;
    double StopTime = 0;  ///< not 0: what the stopped timer takes for the present
    bool   Stopped  = true;
};

Timer TheTimer;

}  // namespace

double K_Timer(TimerCommand command)
{
    constexpr double step  = 0.1;
    Timer&           timer = TheTimer;
    const double     clock = platform::ApplicationTime();
    const double     now   = timer.StopTime != 0 ? timer.StopTime : clock;

    switch (command) {
    case TimerCommand::Reset: timer = { .Base = clock, .LastMark = clock, .StopTime = 0, .Stopped = false }; return 0;
    case TimerCommand::Start:
        // Base 10, stopped at 15, started at 22: Base becomes 17 and the running time is 5 again.
        if (timer.Stopped)
            timer.Base += clock - timer.StopTime;
        timer.StopTime = 0;
        timer.Stopped  = false;
        // Keeps the pause out of the next Elapsed.
        timer.LastMark = clock;
        return 0;
    case TimerCommand::Stop:
        if (!timer.Stopped) {
            timer.StopTime = timer.LastMark = now;
            timer.Stopped                   = true;
        }
        return 0;
    case TimerCommand::Advance: timer.StopTime += step; return 0;
    case TimerCommand::Absolute: return clock;
    case TimerCommand::Application: return now - timer.Base;
    case TimerCommand::Elapsed: return now - std::exchange(timer.LastMark, now);
    }
    return -1;
}
