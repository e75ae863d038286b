#pragma once

#include <mutex>

/// Guards what two threads share. Whoever holds it may enter again.
class Mutex_K {
public:
    /// Holds a mutex for the length of a block.
    class Lock {
    public:
        explicit Lock(Mutex_K& mutex) : Guard(mutex.System) {}

    private:
        std::lock_guard<std::recursive_mutex> Guard;
    };

    // For std::unique_lock, where a block isn't the right length.
    void lock() { System.lock(); }
    void unlock() { System.unlock(); }

private:
    std::recursive_mutex System;
};
