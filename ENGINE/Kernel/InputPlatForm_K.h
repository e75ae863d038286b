#pragma once

#include "Kernel/DynArray_K.h"
#include "Kernel/Name_K.h"

#include <array>
#include <cstdint>

/// What one pad, or whatever stands for it, reports in this frame.
struct InputDevice {
    static constexpr int ActionCount  = 96;
    static constexpr int MenuKeyCount = 14;

    struct Action {
        float Value   = 0;
        bool  Damped  = false;  ///< readers move towards the value instead of taking it
    };

    std::array<Action, ActionCount>  Actions{};
    std::array<uint8_t, MenuKeyCount> MenuKeys{};
    uint32_t Activity = 0;     ///< all ones while anything of the device is down
    bool     Enabled  = true;

    void Reset() { *this = {}; }
};

/// The engine's input manager: turns devices into numbered game actions, a value from -1 to 1 for each device.
/// This one has no hardware behind it: its devices never report anything.
class InputPlatForm_K : public EngineAllocated {
public:
    /// Two controls of a pad that drive one action; -1: none.
    struct Binding {
        int  Primary   = -1;
        int  Secondary = -1;
        bool Digital   = false;
    };

    virtual ~InputPlatForm_K() = default;

    virtual bool Init();
    virtual void Close() {}
    virtual void UpdateInput(float dt) {}

    virtual void AddDevice() { Devices.Add({}); }
    virtual void ResetDevices();
    virtual void SetVibration(int pad, int intensity, bool on) {}

    /// True when a device whose activity shares a bit with the mask is being used.
    bool FindDevice(uint32_t mask) const;

    /// At a handle check: gives back spare memory, nothing else.
    virtual void Clear();

    bool Paused = false;

protected:
    DynArray_K<InputDevice, 8> Devices;
    DynArray_K<Binding>        Bindings;  ///< one for each action
};
