/*
 * Filters the raw value of an action into an axis and a button. The set picks the value by action
 * number; the state shapes it and then derives either edges or repeat pulses from RawDown.
 */
#include "Services/InputState.h"

#include "Base/Maths_K.h"

void InputState::Update(float dt, const ActionValue& device)
{
    Pressed = Released = false;
    if (Pad < 0 && !Forced)
        return;

    const bool  forced = Forced || ForceRead;
    const float target = forced ? ForcedValue : device.Value;
    ForceRead          = false;
    RawDown            = PressThreshold < target;
    // With the default thresholds, a rescaled 0.55 becomes (0.55 - 0.2) / (0.9 - 0.2) = 0.5.
    if (forced || device.Smooth)
        Value = DampFloat(Value, target, Damping, dt);
    else if (!Rescale)
        Value = target;
    else if (target >= HighThreshold)
        Value = 1.0f;
    else
        Value = target < LowThreshold ? 0.0f : (target - LowThreshold) / (HighThreshold - LowThreshold);
    if (SquareOff == 0)
        Value *= Value;

    SincePress += dt;
    SinceRelease += dt;
    if (Repeat)
        UpdatePulses(dt);
    else
        UpdateEdges(dt);
}

void InputState::UpdateEdges(float dt)
{
    // Edges compare with Down of the last update, so they come before it is overwritten.
    Pressed  = RawDown && !Down;
    Released = Down && !RawDown;
    if (Pressed)
        SincePress = 0.0f;
    if (Released)
        SinceRelease = 0.0f;
    Down     = RawDown;
    HeldTime = Down ? HeldTime + dt : 0.0f;
}

void InputState::UpdatePulses(float dt)
{
    const bool first = !Down;
    Down             = RawDown;
    if (!RawDown) {
        Repeating   = false;
        RepeatTimer = 0.0f;
        SincePress  = 0.0f;
        return;
    }
    if (!first)
        RepeatTimer -= dt;
    // At 0.05 s a frame, a period of 0.08 s runs 0.08, 0.03, -0.02: a pulse every second frame.
    if (first || RepeatTimer < 0.0f) {
        Repeating   = true;
        RepeatTimer = first ? FirstRepeatDelay : RepeatPeriod;
        SincePress  = 0.0f;
        return;
    }
    RawDown = false;
    if (Repeating)
        SinceRelease = 0.0f;
    Repeating = false;
}

int32_t InputStateSet::AddState(int32_t action)
{
    InputState state;
    state.Pad    = Pad;
    state.Action = action;
    return Id + States.Add(state);
}

void InputStateSet::Update(float dt, std::span<const ActionValue> device)
{
    if (!Active)
        return;
    for (InputState& state : States) {
        // The cast makes -1 a huge number, so the size check catches it as well.
        const auto action = static_cast<size_t>(state.Action);
        state.Update(dt, action < device.size() ? device[action] : ActionValue{});
    }
}
