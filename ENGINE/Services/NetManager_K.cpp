/*
 * Answers the session's clock with the time of the application.
 */
#include "Services/NetManager_K.h"

#include "platform/Clock.h"

double NetManager_Virtual_K::SampleClock()
{
    return platform::ApplicationTime();
}
