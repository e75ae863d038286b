#pragma once

/// For a run that must come out the same however fast the machine is.
namespace platform {

/// Until it is released, `ApplicationTime` gives this thread that time.
void HoldClock(double time);
void ReleaseClock();

}  // namespace platform
