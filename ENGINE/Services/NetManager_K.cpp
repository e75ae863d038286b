#include "Services/NetManager_K.h"

#include "platform/Clock.h"

double NetManager_Virtual_K::SampleClock()
{
    Clock = platform::ApplicationTime();
    return Clock;
}
