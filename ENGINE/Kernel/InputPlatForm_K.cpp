/*
 * The input manager without hardware: it makes one binding for each of the 96 actions and resets,
 * searches and compacts its devices.
 */
#include "Kernel/InputPlatForm_K.h"

#include <algorithm>

bool InputPlatForm_K::Init()
{
    Bindings.Clear();
    Bindings.SetSize(InputDevice::ActionCount);
    Paused = false;
    return true;
}

void InputPlatForm_K::ResetDevices()
{
    for (InputDevice& device : Devices)
        device.Reset();
}

bool InputPlatForm_K::FindDevice(uint32_t mask) const
{
    // A mask of 0 matches no device.
    return std::any_of(Devices.begin(), Devices.end(), [&](const InputDevice& device) { return (device.Activity & mask) != 0; });
}

void InputPlatForm_K::Clear()
{
    Devices.Compact();
    Bindings.Compact();
}
