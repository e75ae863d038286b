/*
 * Builds the keyframes for what moves in the yard: the raft, the swing and the gate. Raft and wind
 * swing are made to repeat, while the pushed swing and the gate don't start by themselves and play
 * once. Creaks are attached as timed messages, so a change of timing has to move them as well.
 */
#include "Levels/Yard/YardParts.h"

#include "Animation/KeyMessages.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Levels/Yard/YardPlan.h"

#include <cmath>

/// To and fro beside the lily pads, a little askew with each wave.
writer::AnimFrame FloatOnPond()
{
    constexpr int     keys = 17;
    constexpr float   turn = 24;                                  // seconds
    constexpr float   wide = 0.55f, deep = 0.02f, south = 0.56f;  // near enough to the shore for a jump
    writer::AnimFrame raft{ .Duration = turn };
    // Seventeen keys make sixteen steps of 22.5 degrees, and the last pose equals the first, so
    // the loop closes without a jump. The bob runs four times as fast and moves 90 degrees per
    // key, which just catches its crests and troughs; fewer keys would flatten it.
    for (int i = 0; i < keys; ++i) {
        const float share = static_cast<float>(i) / (keys - 1), angle = 2 * K_Pi * share, time = turn * share;
        const Vec3f place{ PondPlace.x + wide * std::sin(angle), WaterLevel + 0.008f * std::sin(angle * 4),
                           PondPlace.z - south + deep * std::cos(angle) };
        raft.Position.push_back({ time, place });
        const Quat heading = Quat::SetAxisAngle(0.2f * std::sin(angle), K_UpAxis);
        raft.Rotation.push_back({ time, heading * Quat::SetAxisAngle(0.05f * std::sin(angle * 4 + 1), K_ForwardAxis) });
    }
    return raft;
}

writer::AnimFrame SwingInTheWind()
{
    constexpr float   period = 2.3f, reach = 0.22f;
    writer::AnimFrame swing = Sway({ 1, 0, 0 }, reach, period);
    swing.Messages          = { SoundKey(period * 0.25f, "YARD_CREAK", 0.35f) };
    return swing;
}

writer::AnimFrame SwingWhenPushed()
{
    constexpr int   swings = 5, keys = 10;  // the second for each
    constexpr float period = 1.7f, reach = 0.65f, fades = 2.6f;

    writer::AnimFrame swing{ .Duration = swings * period, .AutoStart = false, .PlaysOnce = true };
    for (int key = 0; key <= swings * keys; ++key) {
        // Runs from 1 to 0, so the last key is exactly at rest. At 1.25 turns 0.75 is left, and
        // the swing reaches 0.65 * 0.47 = 0.31.
        const float turns = static_cast<float>(key) / keys, left = 1 - turns / swings;
        swing.Rotation.push_back(
            { period * turns, Quat::SetAxisAngle(reach * std::pow(left, fades) * std::sin(2 * K_Pi * turns), { 1, 0, 0 }) });
    }
    for (const float time : { 0.1f, 0.9f, 1.8f, 2.7f })
        swing.Messages.push_back(SoundKey(time, "YARD_CREAK", 1 - 0.25f * time));
    return swing;
}

/// Opens outwards and comes to rest there.
writer::AnimFrame OpenGate(float closed, float open)
{
    writer::AnimFrame wing{ .Duration = 2.2f, .AutoStart = false, .PlaysOnce = true, .NeverAgain = true };
    // The wing goes 3 percent past its goal at 1.7 seconds and settles back by 2.2, which has to
    // stay equal to the duration.
    for (const auto& [time, share] : { std::pair{ 0.0f, 0.0f }, { 0.5f, 0.15f }, { 1.4f, 0.9f }, { 1.7f, 1.03f }, { 2.2f, 1.0f } })
        wing.Rotation.push_back({ time, Quat::SetAxisAngle(std::lerp(closed, open, share), K_UpAxis) });
    wing.Messages = { SoundKey(0.05f, "YARD_CREAK", 1) };
    return wing;
}
