#pragma once

#include <chrono>

namespace platform {

/// Monotonic time in seconds since the first call. A double: a float would step by milliseconds after hours.
double ApplicationTime();

void SleepMilliseconds(int milliseconds);

} // namespace platform
