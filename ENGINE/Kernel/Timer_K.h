#pragma once

enum class TimerCommand {
    Reset,  ///< starts again at 0
    Start,  ///< goes on where it was stopped
    Stop,
    Advance,      ///< of a stopped timer: 0.1 s pass
    Absolute,     ///< answers the clock itself, which no other command moves
    Application,  ///< answers the running time
    Elapsed,      ///< answers the time since this was last asked
};

/// The one timer from which the engine takes its time: starts stopped. Main thread only.
/// Seconds; a double, since a float steps by milliseconds after some hours. Commands that answer nothing give 0.
double K_Timer(TimerCommand command);

inline void K_TimerStart()
{
    K_Timer(TimerCommand::Start);
}
inline double K_GetAppTime()
{
    return K_Timer(TimerCommand::Application);
}
