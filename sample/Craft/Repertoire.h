#pragma once

#include "Craft/Bundle.h"
#include "Craft/Puppet.h"

#include <initializer_list>

// What movements are made of. A phase runs from 0 to 1 in each round.

inline constexpr float Tau = 2 * K_Pi;

float Wave(float phase);   ///< begins in the middle and rises
float Swell(float phase);  ///< begins at the top
float Fraction(float value);
/// From 0 to 1 between two moments, softly.
float Ease(float from, float to, float at);
/// Up and down again around a moment.
float Bump(float middle, float halfWidth, float at);

/// Lets a bone of an animation tell something at a time.
void AddKey(writer::Animation& animation, const writer::Message& key, const std::string& bone = "HIPS");
/// Plays a sound, heard where it comes from.
writer::Message SoundKey(float time, std::string_view sound, float loudness = 1);
/// Each foot tells when it comes down: the right one at the beginning, the left one half way.
void AddFootfalls(writer::Animation& gait);

/// All that a figure on two legs can do and say, by the game's numbers.
class Repertoire {
public:
    explicit Repertoire(const writer::Skeleton& skeleton) : Player(skeleton) {}

    /// Rounds of so many seconds.
    writer::Animation& Loop(uint32_t number, float duration, const std::function<Pose(float phase)>& pose);
    writer::Animation& Once(uint32_t number, float duration, const std::function<Pose(float time)>& pose);
    writer::Animation& Once(uint32_t number, const PoseTrack& track);
    /// What is there already serves for other numbers, too.
    void Reuse(uint32_t number, std::initializer_list<uint32_t> others);

    AnimationSet Animations;
    SoundSet     Sounds;

private:
    Puppet Player;
};
