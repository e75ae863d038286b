#pragma once

#include "Base/DynArray_K.h"

#include <cstdint>
#include <span>

/// What a device says about one action this frame.
struct ActionValue {
    float Value  = 0;      ///< 0 to 1, or -1 to 1 for an axis
    bool  Smooth = false;  ///< the state follows it slowly instead of taking it
};

/// One action as the game reads it: the raw value of a device made into a button with edges and times,
/// and into an axis with a dead zone.
struct InputState {
    /// Once a frame. Without a pad the state stays as it is, unless it's forced.
    void Update(float dt, const ActionValue& device);

    bool  Down        = false;
    bool  ForceRead   = false;  ///< the next update takes the forced value, once
    bool  Rescale     = true;   ///< the range between the low and the high threshold becomes 0 to 1
    float ForcedValue = 0;
    bool  Forced      = false;  ///< takes the forced value instead of the device's

    bool  Repeat           = false;  ///< holding it gives pulses in RawDown, and no edges
    bool  Repeating        = false;  ///< a pulse was given in this update
    float RepeatTimer      = 0;      ///< seconds to the next pulse
    float FirstRepeatDelay = 0.4f;
    float RepeatPeriod     = 0.08f;

    float   PressThreshold = 0.5f;  ///< above it, the action is down
    float   LowThreshold   = 0.2f;
    float   HighThreshold  = 0.9f;
    float   Damping        = 1.1f;  ///< for smooth and forced values; see DampFloat
    int32_t SquareOff      = -1;    ///< 0: the value is squared

    float Value        = 0;
    bool  RawDown      = false;
    bool  Pressed      = false;  ///< went down in this update
    bool  Released     = false;  ///< came up in this update
    float HeldTime     = 0;      ///< seconds
    float SincePress   = 0;      ///< seconds; with repeat, since the last pulse
    float SinceRelease = 0;      ///< seconds

    int32_t Pad    = -1;  ///< -1: none
    int32_t Action = -1;  ///< number of the action among the device's

private:
    void UpdateEdges(float dt);
    void UpdatePulses(float dt);
};

/// The actions of one context: a player, a menu.
struct InputStateSet {
    /// Handle of the new state: the set's identifier plus the state's index.
    int32_t           AddState(int32_t action);
    InputState&       GetState(int32_t handle) { return States[handle & 0xFFFF]; }
    const InputState& GetState(int32_t handle) const { return States[handle & 0xFFFF]; }

    /// Takes the values of the set's pad by action number. An action that isn't there reads as released.
    void Update(float dt, std::span<const ActionValue> device);

    int32_t                   Pad               = -1;
    bool                      UpdateDuringPause = false;
    bool                      Active            = false;  ///< an inactive set keeps its last states
    int32_t                   Id                = -1;     ///< number of the template that it was made from, shifted left by 16
    DynArray_K<InputState, 4> States;
};
