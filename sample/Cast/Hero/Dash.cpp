// At full speed the hero is a jumper again: both feet at once, nose down, ears flat.

#include "Cast/Hero/Hero.h"

#include "Craft/Gait.h"
#include "Craft/Synth.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"
#include "Vocabulary/Sounds.h"

namespace {

/// The game plays it as if it were made for twice his speed on foot.
constexpr Gait  Bound{ .Speed = 2, .Round = 0.27f, .Standing = 0.12f, .Lift = 0.012f, .PushOff = 1, .Ahead = -0.008f };
constexpr float LegReach = 0.055f;

/// Lean: 1 into a turn to the right.
Pose BoundAt(float phase, float lean = 0)
{
    constexpr float height = 0.026f, secondFoot = 0.06f;  // it comes down so much of a round later

    const float flight  = K_MaxFloat((Fraction(phase) - Bound.Standing - secondFoot) / (1 - Bound.Standing - secondFoot), 0);
    const float air     = 4 * flight * (1 - flight);
    const float stretch = Wave(phase - 0.15f);
    Pose        pose;
    pose.Hips     = { 0, height * air - 0.012f, 0 };
    pose.Body     = { 0.85f - 0.12f * stretch, 0, 0.35f * lean };
    pose.Chest    = { 0.15f - 0.35f * stretch, -0.2f * lean, 0 };
    pose.Head     = { -0.85f + 0.35f * stretch, -0.25f * lean, -0.2f * lean };
    pose.RightArm = pose.LeftArm = { 0.7f + 0.7f * stretch, 0.25f, 0.6f - 0.4f * stretch };
    pose.LeftFoot                = Bound.FootAt(phase);
    pose.RightFoot               = Bound.FootAt(phase - secondFoot);
    for (Pose::Foot* foot : { &pose.RightFoot, &pose.LeftFoot }) {
        foot->Ball.y += height * air;
        foot->Ball.z = K_Clamp(foot->Ball.z, -LegReach, LegReach);
    }
    pose.Ears     = 1.0f + 0.12f * Swell(phase - 0.3f);
    pose.Tail     = -0.35f + 0.25f * Swell(phase - 0.3f);
    pose.TailSide = -0.5f * lean;
    return pose;
}

Pose Crouched()
{
    Pose pose;
    pose.Hips     = { 0, -0.02f, -0.006f };
    pose.Body     = { 0.7f, 0, 0 };
    pose.Head     = { -0.65f, 0, 0 };
    pose.RightArm = pose.LeftArm = { -0.4f, 0.3f, 0.8f };
    pose.Ears                    = 0.7f;
    return pose;
}

/// Stretched from nose to toes, off the ground.
Pose Lunging()
{
    Pose pose;
    pose.InAir    = 1;
    pose.Hips     = { 0, 0.02f, 0.02f };
    pose.Body     = { 1.15f, 0, 0 };
    pose.Chest    = { -0.3f, 0, 0 };
    pose.Head     = { -0.75f, 0, 0 };
    pose.RightArm = pose.LeftArm = { 2.6f, 0.15f, 0 };
    pose.RightFoot = pose.LeftFoot = { { 0, 0.01f, -0.05f }, 1.2f, 0 };
    pose.Ears                      = 1.4f;
    pose.Tail                      = -0.2f;
    return pose;
}

/// Thrown back on his tail, and up again. Short: until its end he obeys no stick.
PoseTrack Bounced()
{
    Pose hit       = Reaching();
    hit.Body.x     = -0.5f;
    hit.Ears       = -0.7f;
    hit.Blink      = 1;
    Pose seated    = hit;
    seated.Hips    = { 0, -0.026f, -0.02f };
    seated.Body.x  = -0.9f;
    seated.Chest.x = 0.6f;
    Pose dizzy     = seated;
    dizzy.Head     = { 0.2f, 0.5f, 0.3f };
    return PoseTrack().At(0, hit).At(0.1f, seated).At(0.2f, dizzy).At(0.3f, Crouched()).At(0.4f, Standing());
}

/// Slides on his heels, turning to one side.
Pose Skidding(float side, float turned)
{
    Pose pose     = Crouched();
    pose.Hips.z   = 0;
    pose.Body     = { 0, side * turned, 0 };
    pose.Pelvis   = { -0.15f, 0, side * 0.3f };
    pose.Head     = { 0.1f, side * 0.6f, 0 };
    pose.RightArm = pose.LeftArm = { 0.5f, 0.9f, 0.3f };
    pose.RightFoot = pose.LeftFoot = { { 0, 0.02f, 0.012f }, -0.3f, 0 };
    pose.InAir                     = 1;  // the feet turn with him
    pose.Tail                      = 0.5f;
    pose.Ears                      = -0.4f;
    pose.TailSide                  = -0.7f * side;
    return pose;
}

}  // namespace

writer::Sound MakeLunge()
{
    return Synth().Whoosh(0.35f, 400, 2400, 0.6f).Tone(0.12f, 190, 90, 0.4f).Once();
}

void TeachDash(Repertoire& hero)
{
    const auto kickUp = [](writer::Animation& animation, const char* effect) {
        AddKey(animation, { 0.02f, MsgStartEffect, 0u, 0, 0, effect }, GroundBone);
    };
    for (const auto& [number, lean] : { std::pair{ Anim::Dash, 0.0f }, { Anim::DashRight, 1.0f }, { Anim::DashLeft, -1.0f } }) {
        writer::Animation& bounds = hero.Loop(number, Bound.Round, [lean = lean](float phase) { return BoundAt(phase, lean); });
        AddKey(bounds, { 0.02f, MsgFootstep }, "LEFTFOOT");
        kickUp(bounds, "FX_Bound");
    }
    writer::Animation& lunge =
        hero.Once(Anim::DashStart, PoseTrack().At(0, Crouched()).At(0.03f, Lunging()).At(0.1f, Lunging()).At(0.14f, BoundAt(0.4f)));
    AddKey(lunge, SoundKey(0.01f, LungeSound));
    kickUp(lunge, "FX_Lunge");
    hero.Once(Anim::DashJump, PoseTrack().At(0, BoundAt(0.2f)).At(0.15f, BoundAt(0.45f)).At(0.4f, BoundAt(0.6f)).At(0.6f, Reaching()));
    hero.Once(Anim::DashJumpLand, PoseTrack().At(0, BoundAt(0.95f)).At(0.16f, Crouched()).At(0.4f, Standing()));
    hero.Once(Anim::DashBump, Bounced());
    hero.Reuse(Anim::DashBump, { Anim::DashFall });

    // Half way the game turns him about at once. The second half begins with the same pose, seen from there.
    const auto turn = [&](uint32_t start, uint32_t end, float side) {
        hero.Once(start, PoseTrack().At(0, BoundAt(0)).At(0.08f, Skidding(side, 0.5f)).At(0.2f, Skidding(side, K_Pi / 2)));
        hero.Once(end, PoseTrack().At(0, Skidding(side, -K_Pi / 2)).At(0.12f, Crouched())).Blends = false;
    };
    turn(Anim::DashUTurnStartRight, Anim::DashUTurnEndRight, -1);
    turn(Anim::DashUTurnStartLeft, Anim::DashUTurnEndLeft, 1);
    turn(Anim::RunUTurnStart, Anim::RunUTurnEnd, 1);

    hero.Sounds[Sound::DashWhoosh] =
        Synth().Whoosh(0.6f, 900, 1100, 0.15f).At(0.3f).Whoosh(0.6f, 1100, 900, 0.15f).Loop(0.6f);  // for as long as he leans
    hero.Sounds[Sound::DashUTurn] = Synth().Hiss(0.35f, 2200, 700, 0.45f).Once();
}
