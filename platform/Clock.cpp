/*
 * Tells the time since the first call, or the held time of a thread that holds its clock, sleeps,
 * and splits system time into dates.
 */
#include "platform/Clock.h"

#include "platform/HeldClock.h"

#include <chrono>
#include <ctime>
#include <optional>
#include <thread>

namespace platform {

namespace {

// One for each thread: holding the clock in one leaves it running in the others. Empty means that
// it runs.
thread_local std::optional<double> HeldTime;

Date DateFrom(const std::tm& time)
{
    // tm counts years from 1900 and months from 0, so 107 and 0 become January 2007.
    return { static_cast<uint16_t>(time.tm_year + 1900), static_cast<uint8_t>(time.tm_mon + 1), static_cast<uint8_t>(time.tm_mday),
             static_cast<uint8_t>(time.tm_hour),         static_cast<uint8_t>(time.tm_min),     static_cast<uint8_t>(time.tm_sec) };
}

}  // namespace

double ApplicationTime()
{
    using Clock                          = std::chrono::steady_clock;
    // Set by the first call, even one made while the clock is held.
    static const Clock::time_point start = Clock::now();
    return HeldTime ? *HeldTime : std::chrono::duration<double>(Clock::now() - start).count();
}

void HoldClock(double time)
{
    HeldTime = time;
}

void ReleaseClock()
{
    HeldTime.reset();
}

void SleepMilliseconds(int milliseconds)
{
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

Date UtcDateNow()
{
    const std::time_t now = std::time(nullptr);
    std::tm           parts{};
    // Fills the caller's own buffer; plain gmtime would share one between threads.
    gmtime_r(&now, &parts);
    return DateFrom(parts);
}

Date LocalDate(int64_t time)
{
    const std::time_t seconds = time;
    std::tm           parts{};
    localtime_r(&seconds, &parts);
    return DateFrom(parts);
}

}  // namespace platform
