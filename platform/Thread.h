#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

/// Threads and what they wait for. A recursive lock is `std::recursive_mutex`.
namespace platform {

/// One thread of our own. Ends only by itself: whoever destroys this waits for it.
class Thread {
public:
    Thread() = default;
    ~Thread() { Join(); }
    Thread(const Thread&)            = delete;
    Thread& operator=(const Thread&) = delete;

    bool Start(std::function<void()> work);  ///< false while one runs, or when the system has no more
    void Join();                             ///< waits for the end; at once when none runs
    bool IsStarted() const { return System.joinable(); }

private:
    std::thread System;
};

/// Wakes one waiting thread for each time that it is set, and starts unset.
/// Setting it while nobody waits lets the next one pass; more than once counts as once.
class Event {
public:
    void Set();
    bool Wait(int milliseconds = -1);  ///< false when the time ran out; below 0: no limit

private:
    std::mutex              Lock;
    std::condition_variable Changed;
    bool                    IsSet = false;
};

}  // namespace platform
