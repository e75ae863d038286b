/*
 * Wraps one standard thread, which counts as started until it is joined even when its work is
 * done, and an event flag guarded by a mutex.
 */
#include "platform/Thread.h"

#include <system_error>

namespace platform {

bool Thread::Start(std::function<void()> work)
{
    if (IsStarted())
        return false;
    try {
        System = std::thread(std::move(work));
    } catch (const std::system_error&) {
        return false;
    }
    return true;
}

void Thread::Join()
{
    if (IsStarted())
        System.join();
}

void Event::Set()
{
    const std::lock_guard guard(Lock);
    IsSet = true;
    Changed.notify_one();
}

bool Event::Wait(int milliseconds)
{
    std::unique_lock guard(Lock);
    // Checked again after each wake-up, since a condition variable may wake without a
    // notification.
    const auto       isSet = [this] { return IsSet; };
    if (milliseconds < 0)
        Changed.wait(guard, isSet);
    else if (!Changed.wait_for(guard, std::chrono::milliseconds(milliseconds), isSet))
        return false;
    IsSet = false;
    return true;
}

}  // namespace platform
