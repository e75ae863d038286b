#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// The running program and the machine it runs on.
namespace platform {

/// True without a display, and when CI is set: nothing may wait for a person then.
bool IsUnattended();

/// The arguments as one line, without the program's name. Those with blanks are put in double quotes.
std::string CommandLine(int count, const char* const* arguments);

uint64_t AvailableMemory();  ///< bytes of memory that are free or can be freed

/// Held by the first program that asks for a name, until it ends or destroys this.
class InstanceLock {
public:
    explicit InstanceLock(std::string_view name);
    ~InstanceLock();
    InstanceLock(const InstanceLock&)            = delete;
    InstanceLock& operator=(const InstanceLock&) = delete;

    /// True when another program of this user holds the name. A lock that can't be made refuses nobody.
    bool IsHeldByOther() const { return HeldByOther; }

private:
    int  Descriptor  = -1;
    bool HeldByOther = false;
};

}  // namespace platform
