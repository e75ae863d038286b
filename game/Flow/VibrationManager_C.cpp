/*
 * Plays vibration patterns on the pads, with a list of running slots that holds at most one per
 * pad. A start passes several checks and then replaces the pad's slot; each update moves the slots
 * on, reads the motor values for that moment from key tables and sends them to the pad. Slots that
 * have run out are dropped, and dropping one also switches its motors off. A suspension keeps the
 * slots but freezes them until a start or a reset lifts it.
 */
#include "Flow/VibrationManager_C.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Progress/GameMgr_G.h"
#include "Services/InputPlatForm_K.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float CooldownTime      = 1;     // seconds
constexpr float IgnoredCooldown   = 0.1f;  // ... of which the last ones don't count
constexpr float LeastUnfadedSound = 0.95f;

struct Key {
    float Time;
    float Value;
};

/// A pad has two motors: one that is on or off, and one with an intensity from 0 to 255.
struct VibrationPattern {
    // The longer of the two tables counts: the rumble's switches end at 1 s and its intensities at
    // 1.2 s, so it lasts 1.2 s. Switches may be empty, but there must be an intensity.
    float GetDuration() const { return std::max(Switches.empty() ? 0 : Switches.back().Time, Intensities.back().Time); }

    bool IsOn(float time) const
    {
        // The last key at or before the time holds until the next one. At 0.5 s the rumble's last
        // key is the one at 0.4 s, so it is off. Before the first key, or without keys, the motor
        // is off.
        const auto next = std::ranges::upper_bound(Switches, time, {}, &Key::Time);
        return next != Switches.begin() && next[-1].Value != 0;
    }

    float GetIntensity(float time) const
    {
        // Runs in a straight line between two keys: the hum at 0.5 s lies halfway from 10 to 2,
        // which is 6. After the last key its value stays. Stepping back to the key before is
        // allowed only because the tables start at 0 and the time is never negative.
        const auto next = std::ranges::upper_bound(Intensities, time, {}, &Key::Time);
        if (next == Intensities.end())
            return Intensities.back().Value;
        const Key& last = next[-1];
        return std::lerp(last.Value, next->Value, (time - last.Time) / (next->Time - last.Time));
    }

    bool                 Loops;
    std::span<const Key> Switches;
    std::span<const Key> Intensities;  ///< from time 0
};

constexpr float On = 1, Off = 0;

// Ends on the value it starts with, so the loop has no jump.
constexpr Key HumIntensities[]    = { { 0, 10 }, { 1, 2 }, { 2, 10 } };
constexpr Key TapSwitches[]       = { { 0, On }, { 0.2f, Off } };
constexpr Key TapIntensities[]    = { { 0, 0 }, { 0.2f, 32 } };
constexpr Key HitSwitches[]       = { { 0, On }, { 0.4f, Off } };
constexpr Key HitIntensities[]    = { { 0, 200 }, { 0.25f, 200 }, { 0.3f, 0 } };
constexpr Key RumbleSwitches[]    = { { 0, On }, { 0.4f, Off }, { 0.6f, On }, { 0.8f, Off }, { 1, On } };
constexpr Key RumbleIntensities[] = { { 0, 255 }, { 0.3f, 255 }, { 0.5f, 0 }, { 0.6f, 32 }, { 0.8f, 255 }, { 1.2f, 255 } };

// Must stay in the order of the Vibration enum, whose values are used as indices here.
constexpr VibrationPattern Patterns[] = {
    { true, {}, HumIntensities },
    { false, TapSwitches, TapIntensities },
    { false, HitSwitches, HitIntensities },
    { false, RumbleSwitches, RumbleIntensities },
};

int GetPadOf(const Agent_K* agent)
{
    // Null and agents that aren't players give -1. No slot has that pad, so starting is refused
    // and stopping finds nothing.
    const auto* player = dynamic_cast<const Player_G*>(agent);
    return player ? player->GetPadIndex() : -1;
}

void StopMotors(int pad)
{
    gData.InputMgr->SetVibration(pad, 0, false);
}

}  // namespace

void VibrationManager_C::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::Menus);
    Activate();
}

void VibrationManager_C::Reset()
{
    StopAllPads();
    Cooldown    = 0;
    IsSuspended = false;
}

void VibrationManager_C::OnDeactivate()
{
    StopAllPads();
}

void VibrationManager_C::Update(float dt)
{
    // Counts down even during a suspension, since it comes before the return.
    Cooldown = std::max(Cooldown - dt, 0.0f);
    if (IsSuspended)
        return;

    // Goes backwards because StopPad erases from the list. With one slot per pad, only the current
    // one goes, and those still to come keep their places.
    for (size_t index = Running.size(); index-- > 0;) {
        VibrationSlot&          slot    = Running[index];
        const VibrationPattern& pattern = Patterns[static_cast<size_t>(slot.Pattern)];
        slot.Elapsed += dt;
        // The remainder is always less than the duration, so a looping pattern never reaches the
        // stop below: 2.1 s of a 2 s loop become 0.1 s.
        if (pattern.Loops)
            slot.Elapsed = std::fmod(slot.Elapsed, pattern.GetDuration());
        if (slot.Elapsed >= pattern.GetDuration())
            StopPad(slot.Pad);
        else
            gData.InputMgr->SetVibration(slot.Pad, static_cast<int>(pattern.GetIntensity(slot.Elapsed)), pattern.IsOn(slot.Elapsed));
    }
}

bool VibrationManager_C::StartVibration(HandleTo<Agent_K> player, Vibration pattern, int priority)
{
    return StartVibrationOfPad(GetPadOf(player.Get()), pattern, priority);
}

bool VibrationManager_C::StartVibrationOfPad(int pad, Vibration pattern, int priority)
{
    if (Cooldown > IgnoredCooldown || !Enabled || ScriptMgr().GameMgr->GetFadeVolume() < LeastUnfadedSound)
        return false;
    // Stands before the checks of the pad, so a request that is refused below still ends a
    // suspension.
    IsSuspended = false;
    if (pad < 0 || pad >= gData.InputMgr->GetDeviceCount() || gData.InputMgr->GetPadStatus(pad) != 0)
        return false;
    // Only a strictly higher priority holds its place; an equal one is replaced.
    if (const auto slot = std::ranges::find(Running, pad, &VibrationSlot::Pad); slot != Running.end() && slot->Priority > priority)
        return false;
    StopPad(pad);
    Running.push_back({ pad, pattern, priority });
    return true;
}

bool VibrationManager_C::StopVibrationOfPlayer(HandleTo<Agent_K> player)
{
    return StopPad(GetPadOf(player.Get()));
}

void VibrationManager_C::StopAllVibrations()
{
    Cooldown = CooldownTime;
    StopAllPads();
}

void VibrationManager_C::SuspendVibrations(const Game_K& game)
{
    for (int player = 0; player < game.GetPlayerSlotCount(); ++player) {
        // Silences the motors without touching the slots, so each pattern later goes on from where
        // it stood.
        if (const int pad = GetPadOf(game.GetCharacter(player)); pad >= 0)
            StopMotors(pad);
    }
    IsSuspended = true;
}

bool VibrationManager_C::StopPad(int pad)
{
    if (std::erase_if(Running, [&](const VibrationSlot& slot) { return slot.Pad == pad; }) == 0)
        return false;
    StopMotors(pad);
    return true;
}

void VibrationManager_C::StopAllPads()
{
    // Ends because each round removes at least the last slot.
    while (!Running.empty())
        StopPad(Running.back().Pad);
}
