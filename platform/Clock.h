#pragma once

#include <compare>
#include <cstdint>

namespace platform {

/// Monotonic time in seconds since the first call. A double: a float would step by milliseconds after hours.
double ApplicationTime();

void SleepMilliseconds(int milliseconds);

struct Date {
    uint16_t Year;        ///< 2007, not 107
    uint8_t  Month, Day;  ///< from 1
    uint8_t  Hour, Minute, Second;

    auto operator<=>(const Date&) const = default;  // the earlier one first
};

Date UtcDateNow();

/// A time in seconds since 1970, as a clock on the wall shows it.
Date LocalDate(int64_t time);

}  // namespace platform
