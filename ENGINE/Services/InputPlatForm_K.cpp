#include "Services/InputPlatForm_K.h"

#include <algorithm>
#include <span>

namespace {

/// As scripts name the controls, in the order of PadControl.
constexpr Name_K ControlNames[] = {
    K_NameCrc("A"),
    K_NameCrc("B"),
    K_NameCrc("X"),
    K_NameCrc("Y"),
    K_NameCrc("LB"),
    K_NameCrc("RB"),
    K_NameCrc("LT"),
    K_NameCrc("RT"),
    K_NameCrc("LSTICK"),
    K_NameCrc("RSTICK"),
    K_NameCrc("BACK"),
    K_NameCrc("START"),
    K_NameCrc("LEFT"),
    K_NameCrc("RIGHT"),
    K_NameCrc("UP"),
    K_NameCrc("DOWN"),
    K_NameCrc("LANALOG_LEFT"),
    K_NameCrc("LANALOG_RIGHT"),
    K_NameCrc("LANALOG_UP"),
    K_NameCrc("LANALOG_DOWN"),
    K_NameCrc("RANALOG_LEFT"),
    K_NameCrc("RANALOG_RIGHT"),
    K_NameCrc("RANALOG_UP"),
    K_NameCrc("RANALOG_DOWN"),
};
static_assert(std::size(ControlNames) == static_cast<size_t>(PadControl::Count));

int FindControl(Name_K name)
{
    const auto found = std::find(std::begin(ControlNames), std::end(ControlNames), name);
    return found == std::end(ControlNames) ? -1 : static_cast<int>(found - std::begin(ControlNames));
}

bool IsAction(int action)
{
    return action >= 0 && action < InputDevice::ActionCount;
}

}  // namespace

int InputStateBank::New()
{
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

void InputPlatForm_K::UpdateInput(float dt)
{
    for (int slot = Contexts.GetNext(0); slot >= 0; slot = Contexts.GetNext(slot + 1)) {
        InputStateSet& context = Contexts[slot];
        if (Paused && !context.UpdateDuringPause)
            continue;
        const bool hasDevice = context.Pad >= 0 && context.Pad < Devices.GetCount();
        context.Update(dt, hasDevice ? std::span<const ActionValue>(Devices[context.Pad].Actions) : std::span<const ActionValue>());
    }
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
    Templates[slot].UpdateDuringPause = true;
    Templates[slot].Id                = slot << 16;
    return slot;
}

int InputPlatForm_K::CreateContext(int templateSlot, int pad)
{
    if (!Templates.IsUsed(templateSlot))
        return -1;
    const int context = Contexts.New();
    Contexts[context] = Templates[templateSlot];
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
        for (InputState& state : Contexts[context].States)
            state.Pad = pad;
    }
    return context;
}

InputState& InputPlatForm_K::GetContextAction(int context, int stateHandle)
{
    if (Contexts.IsUsed(context) && (stateHandle & 0xFFFF) < Contexts[context].States.GetCount())
        return Contexts[context].GetState(stateHandle);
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
        Devices[pad].Actions[static_cast<size_t>(action)].Value = clamp ? std::clamp(sum, -1.0f, 1.0f) : sum;
    }
}

void InputPlatForm_K::Clear()
{
    Devices.Compact();
    Bindings.Compact();
}
