/*
 * Gives badgers their basic stance, idle and walk. The pose functions turn a phase into a Pose,
 * Resized fits its lengths to the badger's size, and MakeBadgerRepertoire samples both loops on a
 * skeleton of that same size. Further moves can be built on BadgerStanding and BadgerWalkAt or
 * taught over these loops.
 */
#include "Cast/Badgers/Badger.h"

#include "Craft/Gait.h"
#include "Vocabulary/Anims.h"

// A badger is heavy: it rolls from one foot to the other, and its arms hang wide of its belly.

namespace {

constexpr float IdleRound = 5;
// The feet are half a round apart, so a Standing of 0.6 leaves both on the ground for 2 * 0.6 - 1
// = 0.2 of the round.
constexpr Gait  Trudge{ .Speed = BadgerPace, .Round = 0.8f, .Standing = 0.6f, .Lift = 0.05f, .PushOff = 0.45f };

}  // namespace

Pose BadgerStanding()
{
    Pose pose;
    pose.Hips.y   = -0.01f;
    pose.RightArm = pose.LeftArm = { 0.05f, 0, 0.25f };
    return pose;
}

Pose BadgerIdleAt(float phase)
{
    // Two breaths to one sway: whole numbers, so the loop closes.
    const float breath = Wave(2 * phase), lean = Wave(phase);
    Pose        pose = BadgerStanding();
    pose.Hips += { 0.012f * lean, 0.003f * breath, 0 };
    pose.Chest    = { -0.04f * breath, 0, 0.04f * lean };
    pose.Head     = { 0.03f * Wave(2 * phase - 0.1f), 0.10f * Wave(phase + 0.2f), 0 };
    pose.RightArm = pose.LeftArm = { 0.05f, 0.04f * breath, 0.25f + 0.04f * breath };
    pose.Ears                    = 0.5f * Bump(0.45f, 0.03f, phase);
    pose.Blink                   = Bump(0.2f, 0.025f, phase) + Bump(0.75f, 0.025f, phase);
    return pose;
}

Pose BadgerWalkAt(float phase)
{
    Pose pose;
    pose.RightFoot = Trudge.FootAt(phase);
    pose.LeftFoot  = Trudge.FootAt(phase + 0.5f);
    pose.Hips      = { -0.025f * Wave(phase), -0.03f - 0.012f * Swell(2 * phase - 0.1f), 0 };
    pose.Body      = { 0.06f, 0, 0.05f * Wave(phase) };
    pose.Pelvis    = { 0, 0.12f * Swell(phase), 0 };
    pose.Chest     = { 0.03f * Swell(2 * phase - 0.2f), -0.22f * Swell(phase - 0.05f), 0 };
    pose.Head      = { -0.05f, 0.10f * Swell(phase - 0.05f), -0.04f * Wave(phase) };
    // Both arms share one swing with opposite signs, slightly behind the hips.
    pose.RightArm  = { 0.05f - 0.35f * Swell(phase - 0.06f), 0.05f, 0.35f };
    pose.LeftArm   = { 0.05f + 0.35f * Swell(phase - 0.06f), 0.05f, 0.35f };
    pose.TailSide  = 0.3f * Wave(phase - 0.1f);
    return pose;
}

Pose Resized(Pose pose, float size)
{
    // Only lengths are scaled; the angles suit any size.
    pose.Hips *= size;
    pose.RightFoot.Ball *= size;
    pose.LeftFoot.Ball *= size;
    return pose;
}

Repertoire MakeBadgerRepertoire(float size)
{
    Repertoire badger(MakeBadgerSkeleton(size));
    badger.Loop(Anim::Wait, IdleRound, [size](float phase) { return Resized(BadgerIdleAt(phase), size); });
    badger.Reuse(Anim::Wait, { Anim::Default });
    badger.Loop(Anim::Walk, Trudge.Round, [size](float phase) { return Resized(BadgerWalkAt(phase), size); });
    badger.Reuse(Anim::Walk, { Anim::Run });
    return badger;
}
