/*
 * Gives the hero his looks for being caught: he cowers, hangs by the scruff, and tumbles free onto
 * his feet. The first two are poses worked out from time or phase, the last is a track of keys.
 * TeachBeingCaught enters them in the repertoire, along with one sound.
 */
#include "Cast/Hero/Hero.h"

#include "Craft/Synth.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Sounds.h"

namespace {

constexpr float ScruffHeight = 0.11f;

/// Ducks with his paws before him, and trembles.
Pose CowerAt(float time)
{
    // Until 0.55 he only shivers, by 0.8 he is fully down, and he stays so for the rest of the 1.3
    // seconds.
    const float duck = Ease(0.55f, 0.8f, time), shiver = Wave(time * 12);
    Pose        pose = Standing();
    pose.Hips        = { 0.001f * shiver, -0.004f - 0.014f * duck, -0.008f * duck };
    pose.Body.x      = -0.25f * duck;
    pose.Head        = { -0.55f + 0.25f * duck, 0, 0.03f * shiver };
    pose.RightArm = pose.LeftArm = { 0.5f + 0.4f * duck, 0.7f - 0.6f * duck, 0.5f + 0.2f * duck };
    pose.Ears                    = -0.3f + 1.2f * duck;
    pose.Tail                    = 0.6f - duck;
    return pose;
}

/// By the scruff, which lies at the origin; he kicks, and swings from side to side.
Pose DangleAt(float phase)
{
    const float swing = 0.3f * Wave(phase);
    // Two rounds of kicking to one swing: phase 0.75 gives FallAt(0.5).
    Pose        pose  = FallAt(Fraction(2 * phase));
    pose.Body         = { 0.1f, 0.25f * Swell(phase), swing };
    pose.Hips         = { 0.05f * swing, -ScruffHeight, 0.035f };
    pose.Head         = { -0.15f, 0.3f * Wave(phase + 0.2f), 0 };
    pose.Ears         = 0.35f;
    pose.Tail         = -0.5f;
    return pose;
}

/// Head over heels, and onto his feet.
PoseTrack Tumble()
{
    // The turns count on to 1, not back to 0: after 0.9 the track would otherwise unwind nearly
    // the whole somersault.
    const auto turned = [](Pose pose, float turns) {
        pose.Body.x += Tau * turns;
        return pose;
    };
    return PoseTrack()
        .At(0, Reaching())
        .At(0.2f, turned(Tucked(), 0.35f))
        .At(0.45f, turned(Tucked(), 0.9f))
        .At(0.6f, turned(Squatting(), 1))
        .At(0.8f, turned(RunAt(0), 1));
}

}  // namespace

void TeachBeingCaught(Repertoire& hero)
{
    hero.Once(Anim::GuardCatch, 1.3f, CowerAt);
    hero.Loop(Anim::Hold, 0.9f, DangleAt);
    hero.Loop(Anim::HeldByDog, 0.6f, DangleAt);
    hero.Once(Anim::ReleasedByDog, Tumble());
    hero.Sounds[Sound::Seen] = Synth().Tone(0.12f, 900, 1700, 0.35f, 0.4f).At(0.12f).Tone(0.3f, 1700, 1300, 0.3f, 0.4f).Once();
}
