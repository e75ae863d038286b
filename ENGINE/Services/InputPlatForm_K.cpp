/*
 * Turns what the devices report into numbered actions and feeds these to contexts, the sets of
 * filtered states that the game reads. EvaluateActions sums the bound controls into a device's
 * actions, ShareActions can level them between devices, and UpdateInput hands them to the contexts
 * by pad number. Init has to run before actions are bound, because it gives the bindings their
 * size. Templates and contexts live in two banks of numbered slots, and a context starts as a copy
 * of its template.
 */
#include "Services/InputPlatForm_K.h"

#include "Base/EnumTable.h"

#include <algorithm>
#include <span>

namespace {

/// As scripts name them.
constexpr EnumTable<PadControl, Name_K> ControlNames{
    { PadControl::A, K_NameCrc("A") },
    { PadControl::B, K_NameCrc("B") },
    { PadControl::X, K_NameCrc("X") },
    { PadControl::Y, K_NameCrc("Y") },
    { PadControl::LB, K_NameCrc("LB") },
    { PadControl::RB, K_NameCrc("RB") },
    { PadControl::LT, K_NameCrc("LT") },
    { PadControl::RT, K_NameCrc("RT") },
    { PadControl::LStick, K_NameCrc("LSTICK") },
    { PadControl::RStick, K_NameCrc("RSTICK") },
    { PadControl::Back, K_NameCrc("BACK") },
    { PadControl::Start, K_NameCrc("START") },
    { PadControl::Left, K_NameCrc("LEFT") },
    { PadControl::Right, K_NameCrc("RIGHT") },
    { PadControl::Up, K_NameCrc("UP") },
    { PadControl::Down, K_NameCrc("DOWN") },
    { PadControl::LAnalogLeft, K_NameCrc("LANALOG_LEFT") },
    { PadControl::LAnalogRight, K_NameCrc("LANALOG_RIGHT") },
    { PadControl::LAnalogUp, K_NameCrc("LANALOG_UP") },
    { PadControl::LAnalogDown, K_NameCrc("LANALOG_DOWN") },
    { PadControl::RAnalogLeft, K_NameCrc("RANALOG_LEFT") },
    { PadControl::RAnalogRight, K_NameCrc("RANALOG_RIGHT") },
    { PadControl::RAnalogUp, K_NameCrc("RANALOG_UP") },
    { PadControl::RAnalogDown, K_NameCrc("RANALOG_DOWN") },
};

int FindControl(Name_K name)
{
    for (const auto& [control, each] : ControlNames) {
        if (each == name)
            return static_cast<int>(control);
    }
    return -1;
}

bool IsAction(int action)
{
    return action >= 0 && action < InputDevice::ActionCount;
}

}  // namespace

int InputStateBank::New()
{
    // A negative result means that no slot is free. Then the sets and the bits grow together,
    // since one index serves both.
    int slot = Used.FindNext(false, 0);
    if (slot < 0) {
        slot = Sets.Add({});
        Used.SetNbBits(Sets.GetCount());
    }
    Sets[slot] = {};
    Used.Set(slot);
    return slot;
}

bool InputStateBank::Delete(int slot)
{
    if (!IsUsed(slot))
        return false;
    Sets[slot] = {};
    Used.Clear(slot);
    return true;
}

bool InputPlatForm_K::Init()
{
    Bindings.Clear();
    Bindings.SetSize(InputDevice::ActionCount);
    Paused = false;
    return true;
}

void InputPlatForm_K::ShareActions()
{
    // The greatest value has to be known before any device is overwritten: 0.3 and 0.8 become 0.8
    // on both. Only the values are shared; each device keeps its own Smooth flags.
    for (size_t action = 0; action < InputDevice::ActionCount; ++action) {
        float most = 0;
        for (const InputDevice& device : Devices)
            most = std::max(most, device.Actions[action].Value);
        for (InputDevice& device : Devices)
            device.Actions[action].Value = most;
    }
}

void InputPlatForm_K::UpdateInput(float dt)
{
    for (int slot = Contexts.GetNext(0); slot >= 0; slot = Contexts.GetNext(slot + 1))
        if (!Paused || Contexts[slot].UpdateDuringPause)
            UpdateContext(slot, dt);
}

void InputPlatForm_K::UpdateContext(int slot, float dt)
{
    if (!Contexts.IsUsed(slot))
        return;
    InputStateSet& context   = Contexts[slot];
    const bool     hasDevice = context.Pad >= 0 && context.Pad < Devices.GetCount();
    // With an empty span each action gets a zero value, so a pad number beyond the devices reads
    // as released. States whose pad is below 0 don't look at the value at all.
    context.Update(dt, hasDevice ? std::span<const ActionValue>(Devices[context.Pad].Actions) : std::span<const ActionValue>());
}

void InputPlatForm_K::ResetDevices()
{
    for (InputDevice& device : Devices)
        device.Reset();
}

void InputPlatForm_K::SwapStartButton(int pad)
{
    int& button = Devices[pad].StartButton;
    if (button == 2 || button == 4)
        button = 6 - button;
}

void InputPlatForm_K::SetDeviceEnabled(int pad, bool enabled)
{
    for (int i = 0; i < Devices.GetCount(); ++i) {
        if (pad < 0 || i == pad)
            Devices[i].Enabled = enabled;
    }
}

bool InputPlatForm_K::FindDevice(uint32_t mask) const
{
    return std::any_of(Devices.begin(), Devices.end(), [&](const InputDevice& device) { return (device.Activity & mask) != 0; });
}

void InputPlatForm_K::BindAction(int action, Name_K primary, Name_K secondary)
{
    if (!IsAction(action))
        return;
    // An unknown name gives -1, which EvaluateActions passes over, so it also takes away what was
    // bound here before.
    Bindings[action].Primary   = FindControl(primary);
    Bindings[action].Secondary = FindControl(secondary);
}

void InputPlatForm_K::SetActionValue(int action, bool digital)
{
    if (IsAction(action))
        Bindings[action].Digital = digital;
}

int InputPlatForm_K::CreateTemplate()
{
    const int slot                    = Templates.New();
    // Contexts copied from this template go on in a pause unless the flag is cleared before they
    // are created.
    Templates[slot].UpdateDuringPause = true;
    // The slot fills the upper 16 bits and AddState adds the state's index: state 3 of template 2
    // gets the handle 131075. Lookups mask the upper bits off, so one handle serves all contexts
    // of the template. The identifier has to be set before states are added.
    Templates[slot].Id                = slot << 16;
    return slot;
}

int InputPlatForm_K::CreateContext(int templateSlot, int pad)
{
    if (!Templates.IsUsed(templateSlot))
        return -1;
    const int context = Contexts.New();
    Contexts[context] = Templates[templateSlot];
    // This writes the pad into the copied states but also makes the context active, so Active can
    // be cleared only afterwards.
    SetContextPad(context, -1, pad);
    Contexts[context].Active = false;
    return context;
}

bool InputPlatForm_K::DeleteContext(int context)
{
    return Contexts.Delete(context);
}

int InputPlatForm_K::SetContextPad(int context, int previous, int pad)
{
    if (Contexts.IsUsed(previous))
        Contexts[previous].Active = false;
    if (Contexts.IsUsed(context)) {
        Contexts[context].Pad    = pad;
        Contexts[context].Active = true;
        // InputState::Update checks the state's own pad, so it has to change along with that of
        // the set.
        for (InputState& state : Contexts[context].States)
            state.Pad = pad;
    }
    return context;
}

InputState& InputPlatForm_K::GetContextAction(int context, int stateHandle)
{
    if (Contexts.IsUsed(context) && (stateHandle & 0xFFFF) < Contexts[context].States.GetCount())
        return Contexts[context].GetState(stateHandle);
    // One object serves all failed lookups, and callers can write to it. Resetting it each time
    // keeps such writes from showing up in the next lookup.
    return Nothing = {};
}

void InputPlatForm_K::EvaluateActions(int pad, bool clamp)
{
    for (int action = 0; action < Bindings.GetCount(); ++action) {
        const Binding& binding = Bindings[action];
        float          sum     = 0;
        for (const int control : { binding.Primary, binding.Secondary }) {
            if (control >= 0)
                sum += GetControlValue(pad, static_cast<PadControl>(control), binding.Digital);
        }
        // Two controls add up: 0.7 and 0.6 give 1.3, which is stored as 1 when clamped. An action
        // without controls gets 0, so no value of an earlier frame stays behind.
        Devices[pad].Actions[static_cast<size_t>(action)].Value = clamp ? std::clamp(sum, -1.0f, 1.0f) : sum;
    }
}

void InputPlatForm_K::Clear()
{
    Devices.Compact();
    Bindings.Compact();
}
