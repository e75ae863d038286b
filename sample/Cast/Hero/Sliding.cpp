// Where the ground has its own way with him: on his belly down a slide, sprawling on oil, wading in treacle.

#include "Cast/Hero/Hero.h"

#include "Craft/Synth.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"
#include "Vocabulary/Sounds.h"

namespace {

/// Lean: 1 towards x. Rush: 1 with arms and ears laid back, -1 with everything dug in.
Pose OnBelly(float phase, float lean = 0, float rush = 0)
{
    // Rush is split into two parts of which at least one is 0: -1 gives brake 1 and fast 0, 0.6
    // gives brake 0 and fast 0.6. So the terms for braking and dashing below never mix.
    const float brake = std::max(-rush, 0.0f), fast = std::max(rush, 0.0f);
    Pose        pose;
    pose.InAir     = 1;
    pose.Hips      = { 0, -0.025f + 0.001f * Wave(2 * phase), -0.025f };
    pose.Body      = { 1.4f - 0.3f * brake, 0.2f * lean, -0.4f * lean + 0.03f * Wave(phase) };
    pose.Chest     = { -0.35f + 0.2f * fast, 0, 0 };
    pose.Head      = { -0.9f, 0, -0.25f * lean };
    // Plain gliding holds the arm at 1.3 forward and 1.1 out. A full dash lays it back to -0.7 and
    // 0.3, a full brake pushes it to 1.7 and 0.3.
    pose.RightArm  = { 1.3f - 2 * fast + 0.4f * brake, 1.1f - 0.8f * fast - 0.8f * brake + 0.3f * lean, -0.3f };
    // Taken from the right arm, which must be set first. Taking off 0.6 of the lean turns its +0.3
    // into -0.3, so a lean spreads one arm as far as it draws in the other.
    pose.LeftArm   = { pose.RightArm.Forward, pose.RightArm.Out - 0.6f * lean, -0.3f };
    pose.RightFoot = { { -0.004f, -0.012f, -0.02f + 0.005f * Wave(phase) }, 1.3f, -0.2f };
    pose.LeftFoot  = { { 0.004f, -0.012f, -0.02f - 0.005f * Wave(phase) }, 1.3f, -0.2f };
    pose.Ears      = 0.6f + 0.5f * rush + 0.08f * Wave(2 * phase);
    pose.Tail      = -0.7f + 0.5f * brake;
    pose.TailSide  = 0.6f * lean + 0.15f * Wave(phase);
    return pose;
}

// The belly pose with the body raised from 1.4 to 1.15 and the arms spread. It serves as a passing
// key in GlideStart and as the whole loop of GlideJump.
Pose Soaring(float phase)
{
    Pose pose = OnBelly(phase);
    pose.Body.x -= 0.25f;
    pose.Hips.y += 0.015f;
    pose.RightArm = pose.LeftArm = { 0.2f + 0.3f * Wave(phase), 1.3f, -0.3f };
    pose.Ears                    = -0.1f;
    return pose;
}

void TeachGlide(Repertoire& hero)
{
    constexpr struct {
        Anim::Id Number;
        float    Lean, Rush;
    } glides[] = {
        { Anim::Glide, 0, 0 },     { Anim::GlideRight, 1, 0 },     { Anim::GlideLeft, -1, 0 },     { Anim::GlideBrake, 0, -1 },
        { Anim::GlideDash, 0, 1 }, { Anim::GlideDashRight, 1, 1 }, { Anim::GlideDashLeft, -1, 1 }, { Anim::GlideDashSlow, 0, 0.6f },
    };
    // The function holds `glide` by reference into this local table, so it may be called only
    // while TeachGlide is running.
    for (const auto& glide : glides)
        hero.Loop(glide.Number, 0.4f, [&](float phase) { return OnBelly(phase, glide.Lean, glide.Rush); });
    hero.Once(Anim::GlideStart, PoseTrack().At(0, Squatting()).At(0.15f, Soaring(0)).At(0.3f, OnBelly(0)));
    hero.Loop(Anim::GlideJump, 0.5f, Soaring);
    hero.Reuse(Anim::GlideJump, { Anim::GlideFall, Anim::GlideFallDash, Anim::GlideFallBraking });
    hero.Loop(Anim::GlideBeforeLand, 0.4f, [](float phase) { return OnBelly(phase, 0, -1); });
    // Starts on the braced pose with which the GlideBeforeLand loop starts, dips by 0.004 and ends
    // on phase 0 of the plain glide.
    hero.Once(Anim::GlideLand, PoseTrack().At(0, OnBelly(0, 0, -1)).At(0.1f, Shifted(OnBelly(0), { 0, -0.004f, 0 })).At(0.25f, OnBelly(0)));

    // Braking gives a pitch of 1.1, and 0.7 more makes 1.8, from which the tumble counts down.
    Pose crumpled = OnBelly(0, 0, -1);
    crumpled.Body.x += 0.7f;
    crumpled.Hips.y += 0.03f;
    crumpled.Blink = 1;
    // Head over heels, backwards.
    const auto tumbling = [&](float turns) {
        Pose pose     = crumpled;
        // A quarter turn takes the pitch from 1.8 to 0.23. Turns of 0.25, 0.5 and 0.75 make the
        // angle fall in even steps, and the hips are highest halfway.
        pose.Body.x   = crumpled.Body.x - turns * Tau;
        pose.Hips     = { 0, 0.09f * Bump(0.5f, 0.5f, turns), -0.02f };
        pose.RightArm = pose.LeftArm = { 0.8f, 1.4f, -0.3f };
        return pose;
    };
    // He sees stars, and that costs him the time that he has lost.
    Pose landed = OnBelly(0), dazed = crumpled;
    // After a whole turn backwards the angles stay one Tau lower. Without this the pitch would go
    // from -2.91 at three quarters back up to 1.8, undoing the tumble, instead of on to -4.48.
    landed.Body.x -= Tau;
    dazed.Body.x -= Tau;
    dazed.Head.z += 0.5f;
    dazed.Ears   = -0.4f;
    Pose shaking = dazed;
    // The head rolls from 0.5 to -0.5, and the second dazed key brings it back.
    shaking.Head.z -= 1;
    hero.Once(Anim::GlideBump, PoseTrack()
                                   .At(0, OnBelly(0))
                                   .At(0.1f, crumpled)
                                   .At(0.2f, tumbling(0.25f))
                                   .At(0.3f, tumbling(0.5f))
                                   .At(0.4f, tumbling(0.75f))
                                   .At(0.5f, dazed)
                                   .At(0.65f, shaking)
                                   .At(0.8f, dazed)
                                   .At(1, landed));

    // Two equal whooshes of one second start half a second apart, so the second is still sounding
    // when the one-second round closes.
    const auto rush = [](float pitch, float loudness) {
        return Synth().Whoosh(1, pitch, pitch, loudness).At(0.5f).Whoosh(1, pitch, pitch, loudness).Loop(1);
    };
    hero.Sounds[Sound::Glide]      = rush(700, 0.16f);
    hero.Sounds[Sound::GlideBrake] = rush(2200, 0.12f);
    hero.Sounds[Sound::GlideDash]  = rush(1400, 0.12f);
}

Pose SprawlAt(float phase)
{
    Pose pose;
    pose.Hips           = { 0.004f * Wave(phase), -0.014f, -0.004f };
    pose.Body           = { 0.25f + 0.1f * Wave(2 * phase), 0, 0.12f * Swell(phase) };
    pose.Head           = { 0.1f, 0, -0.15f * Swell(phase) };
    pose.RightArm       = { 0.4f * Wave(2 * phase), 1.1f, 0.1f };
    pose.LeftArm        = { -0.4f * Wave(2 * phase), 1.1f, 0.1f };
    // Both feet drift the same way in x, which keeps them 0.024 apart, while in z they slide
    // against each other.
    pose.RightFoot.Ball = { -0.012f - 0.004f * Wave(phase), 0, 0.006f * Swell(phase) };
    pose.LeftFoot.Ball  = { 0.012f - 0.004f * Wave(phase), 0, -0.006f * Swell(phase) };
    pose.Ears           = -0.3f;
    pose.Tail           = 0.5f;
    pose.TailSide       = 0.5f * Swell(phase);
    return pose;
}

// The legs are those of RunAt. The arms are replaced: forward and outward swings are out of step
// with each other and opposite for the two arms, so he flails in circles.
Pose ScrabbleAt(float phase)
{
    Pose pose     = RunAt(phase);
    pose.Body.x   = 0.6f;
    pose.RightArm = { 0.4f + 1.1f * Wave(phase), 0.9f + 0.4f * Swell(phase), 0.1f };
    pose.LeftArm  = { 0.4f - 1.1f * Wave(phase), 0.9f - 0.4f * Swell(phase), 0.1f };
    pose.Ears     = -0.2f;
    return pose;
}

void TeachSkid(Repertoire& hero)
{
    hero.Loop(Anim::SkidWait, 0.9f, SprawlAt);
    AddKey(hero.Loop(Anim::SkidMove, 0.24f, ScrabbleAt), { 0.02f, MsgFootstep }, "LEFTFOOT");
    hero.Loop(Anim::SkidJump, 0.5f, FallAt);
    // Ends on phase 0 of SprawlAt, where the SkidWait loop starts.
    hero.Once(Anim::SkidJumpLand, PoseTrack().At(0, Reaching()).At(0.1f, Squatting()).At(0.25f, SprawlAt(0)));
    hero.Reuse(Anim::SkidJumpLand, { Anim::SkidDoubleJumpLand });
    hero.Reuse(Anim::DoubleJump, { Anim::SkidDoubleJump });
    hero.Sounds[Sound::StepOnSkid] = Synth().Tone(0.07f, 1500, 2100, 0.12f, 0.3f).Once();
}

/// Each foot has to be pulled out.
Pose WadeAt(float phase)
{
    Pose pose = WalkAt(phase);
    pose.Body.x += 0.35f;
    pose.Head.x -= 0.3f;
    pose.Pelvis.z *= 2.5f;
    // Scaling instead of adding leaves a foot at height 0 on the ground and exaggerates just the
    // raised one.
    for (Pose::Foot* foot : { &pose.RightFoot, &pose.LeftFoot })
        foot->Ball.y *= 1.8f;
    pose.RightArm.Out = pose.LeftArm.Out = 0.7f;
    return pose;
}

Pose StuckAt(float phase)
{
    // The two tugs cover phases 0.1 to 0.4 and 0.6 to 0.9, so they never overlap. Both are 0 at
    // phase 0, which lets StickyJumpTry end there with both feet flat. The difference left - right
    // turns head and pelvis to one side and then the other.
    const float right = Bump(0.25f, 0.15f, phase), left = Bump(0.75f, 0.15f, phase);
    Pose        pose  = Standing();
    pose.Head         = { 0.45f, 0.4f * (left - right), 0 };
    pose.Pelvis.z     = 0.15f * (left - right);
    pose.RightArm.Out = pose.LeftArm.Out = 0.6f;
    pose.RightFoot.Heel = pose.RightFoot.Toes = 0.7f * right;
    pose.LeftFoot.Heel = pose.LeftFoot.Toes = 0.7f * left;
    return pose;
}

void TeachSticky(Repertoire& hero)
{
    Pose straining;
    straining.Hips     = { 0, 0.02f, 0.008f };
    straining.Head.x   = -0.5f;
    straining.RightArm = straining.LeftArm = { 2, 0.5f, 0 };
    // The empty first value leaves the feet where they are: he stretches up on his toes but does
    // not leave the ground, and InAir stays unset.
    straining.RightFoot = straining.LeftFoot = { {}, 1.1f, 1.1f };
    straining.Ears                           = 0.8f;
    straining.Blink                          = 1;

    hero.Loop(Anim::StickyWait, 2, StuckAt);
    AddKey(hero.Loop(Anim::StickyRun, 0.42f, WadeAt), { 0.02f, MsgFootstep }, "LEFTFOOT");
    // The same key at 0.08 and 0.15 holds the strain before he sinks back.
    hero.Once(Anim::StickyJumpTry,
              PoseTrack().At(0, Squatting()).At(0.08f, straining).At(0.15f, straining).At(0.2f, Squatting()).At(0.25f, StuckAt(0)));
    hero.Sounds[Sound::StepOnSticky] = Synth().Tone(0.12f, 180, 520, 0.25f, 0.4f).Hiss(0.1f, 500, 1200, 0.15f).Once();
}

}  // namespace

void TeachSliding(Repertoire& hero)
{
    TeachGlide(hero);
    TeachSkid(hero);
    TeachSticky(hero);
}
