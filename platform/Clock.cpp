#include "platform/Clock.h"

#include <chrono>
#include <ctime>
#include <thread>

namespace platform {

namespace {

Date DateFrom(const std::tm& time)
{
    return { static_cast<uint8_t>(time.tm_hour), static_cast<uint8_t>(time.tm_min),     static_cast<uint8_t>(time.tm_sec),
             static_cast<uint8_t>(time.tm_mday), static_cast<uint8_t>(time.tm_mon + 1), static_cast<uint16_t>(time.tm_year + 1900) };
}

}  // namespace

double ApplicationTime()
{
    using Clock                          = std::chrono::steady_clock;
    static const Clock::time_point start = Clock::now();
    return std::chrono::duration<double>(Clock::now() - start).count();
}

void SleepMilliseconds(int milliseconds)
{
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

Date UtcDateNow()
{
    const std::time_t now = std::time(nullptr);
    std::tm           parts{};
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
