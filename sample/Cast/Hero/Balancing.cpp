// On ropes, beams, perches and springs: arms out, and the tail as a pole to balance with.

#include "Cast/Hero/Hero.h"

#include "Craft/Synth.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"
#include "Vocabulary/Sounds.h"

Pose Squatting()
{
    Pose pose;
    pose.Hips     = { 0, -0.022f, -0.005f };
    pose.Body     = { 0.45f, 0, 0 };
    pose.Chest    = { 0.25f, 0, 0 };
    pose.Head     = { -0.55f, 0, 0 };
    pose.RightArm = pose.LeftArm = { 0.4f, 0.5f, 0.4f };
    pose.Ears                    = 0.3f;
    pose.Tail                    = 0.3f;
    return pose;
}

namespace {

constexpr Vec3f RopeBelowFeet{ 0, -0.008f, 0 };
constexpr float FeetApart = 0.021f;  ///< of each from the middle, when he just stands

/// One foot before the other.
Pose InLine(Pose pose, float stride = 0.018f)
{
    pose.RightFoot.Ball += Vec3f{ FeetApart, 0, stride };
    pose.LeftFoot.Ball += Vec3f{ -FeetApart, 0, -stride };
    return pose;
}

Pose WithArmsOut(Pose pose, float tip)
{
    pose.RightArm = { 0.1f, 1.1f + tip, 0.05f };
    pose.LeftArm  = { 0.1f, 1.1f - tip, 0.05f };
    pose.Chest.z += 0.25f * tip;
    pose.Head.z -= 0.35f * tip;
    pose.TailSide = 1.2f * tip;
    return pose;
}

Pose SwayAt(float phase)
{
    Pose pose;
    pose.Hips = { 0.002f * Wave(phase), -0.008f + 0.001f * Wave(2 * phase), 0 };
    pose.Body = { 0.12f, 0, 0 };
    pose.Head = { 0.1f, 0, 0 };
    pose.Tail = 0.35f;
    return WithArmsOut(InLine(pose), 0.25f * Wave(phase - 0.1f));
}

Pose FlailAt(float phase)
{
    Pose pose     = SwayAt(0);
    pose.RightArm = { 0.9f * Wave(phase), 1.3f + 0.5f * Swell(phase), 0.2f };
    pose.LeftArm  = { -0.9f * Wave(phase), 1.3f - 0.5f * Swell(phase), 0.2f };
    pose.Chest    = { 0.1f, 0.2f * Wave(phase), 0.25f * Swell(phase) };
    pose.Ears     = -0.4f;
    pose.TailSide = 0.7f * Swell(phase);
    return pose;
}

Pose TiptoeAt(float phase)
{
    Pose pose = InLine(WalkAt(phase), 0);
    pose.Head.x += 0.2f;
    return WithArmsOut(pose, 0.3f * Wave(phase));
}

Pose ScurryAt(float phase)
{
    return WithArmsOut(InLine(RunAt(phase), 0), 0.2f * Wave(phase));
}

Pose PerchedAt(float phase)
{
    Pose pose = InLine(Squatting(), 0);
    pose.RightFoot.Ball.x -= 0.011f;
    pose.LeftFoot.Ball.x += 0.011f;
    pose.Hips.y += 0.0015f * Wave(2 * phase);
    pose.Head.y   = 0.5f * Wave(phase);
    pose.TailSide = -0.4f * Wave(phase - 0.1f);
    pose.Blink    = Bump(0.5f, 0.04f, phase);
    return pose;
}

/// He already faces the new way: a hop out of the old one.
PoseTrack AboutTurn()
{
    const auto turned = [](Pose pose, float angle, float height) {
        pose.InAir  = 1;
        pose.Body.y = angle;
        pose.Hips.y += height;
        return pose;
    };
    return PoseTrack().At(0, turned(SwayAt(0), K_Pi, 0.008f)).At(0.14f, turned(Tucked(), K_Pi / 2, 0.02f)).At(0.3f, SwayAt(0));
}

/// From his hands onto his feet. Side: 1 at +x of the rope.
PoseTrack& AddPullUp(PoseTrack& track, float start, float side)
{
    const float turn = -side * K_Pi / 2;
    Pose        over = Tucked();
    over.Body        = { 0.9f, turn * 0.7f, 0 };
    over.Hips        = { side * 0.015f, -0.02f, 0 };
    return track.At(start, HangingFrom(RopeBelowFeet, turn))
        .At(start + 0.15f, HangingFrom(RopeBelowFeet, turn, -1.2f))
        .At(start + 0.35f, over)
        .At(start + 0.55f, SwayAt(0));
}

PoseTrack Slip(float side)
{
    Pose tipping   = FallAt(0);
    tipping.Body.z = -side * 0.9f;
    tipping.Hips   = { side * 0.04f, -0.035f, 0 };
    PoseTrack track;
    track.At(0, FlailAt(0)).At(0.2f, tipping);
    track.At(0.4f, HangingFrom(RopeBelowFeet, -side * K_Pi / 2, 0.6f)).At(0.65f, HangingFrom(RopeBelowFeet, -side * K_Pi / 2, -0.35f));
    return AddPullUp(track, 0.9f, side);
}

void AddSteps(writer::Animation& gait)
{
    AddKey(gait, { 0.03f * gait.Duration, MsgFootstep }, "RIGHTFOOT");
    AddKey(gait, { 0.53f * gait.Duration, MsgFootstep }, "LEFTFOOT");
}

/// He flaps with ears and arms, and runs on in the air, as long as the longest flight lasts.
PoseTrack FlapThrough(PoseTrack flight)
{
    constexpr float begins = 0.85f, ends = 9, beat = 0.5f;  // seconds
    constexpr int   keys = 8;                               // in a beat

    for (int key = 0; begins + beat / keys * static_cast<float>(key) < ends; ++key) {
        const float phase     = static_cast<float>(key % keys) / keys;
        Pose        pose      = FallAt(phase);
        pose.Ears             = 0.75f * Wave(phase);
        pose.RightArm.Forward = pose.LeftArm.Forward = 0.3f;
        pose.RightArm.Out = pose.LeftArm.Out = 1.4f + 0.7f * Wave(phase + 0.1f);
        pose.RightFoot.Ball += Vec3f{ 0, 0.015f * Wave(phase), 0.035f * Swell(phase) };
        pose.LeftFoot.Ball -= Vec3f{ 0, 0.015f * Wave(phase), 0.035f * Swell(phase) };
        flight.At(begins + beat / keys * static_cast<float>(key), pose);
    }
    return flight;
}

PoseTrack Alight(const Pose& deep, const Pose& rest)
{
    return PoseTrack().At(0, Reaching()).At(0.12f, deep).At(0.35f, rest);
}

void TeachRopes(Repertoire& hero)
{
    hero.Once(Anim::RopeHop, PoseTrack().At(0, Tucked()).At(0.25f, WithArmsOut(Tucked(), 0)).At(0.6f, Reaching()).At(1.5f, Reaching()));
    hero.Reuse(Anim::RopeHop, { Anim::BeamHop, Anim::PointHop, Anim::BumperCancel });
    hero.Once(Anim::RopeHopEnd, Alight(WithArmsOut(InLine(Squatting()), 0), SwayAt(0)));
    hero.Reuse(Anim::RopeHopEnd, { Anim::RopeLand, Anim::BeamHopEnd, Anim::BeamLand });
    hero.Loop(Anim::RopeWait, 1.8f, SwayAt);
    hero.Reuse(Anim::RopeWait, { Anim::BeamWait });
    AddSteps(hero.Loop(Anim::RopeWalk, 0.24f, TiptoeAt));
    AddSteps(hero.Loop(Anim::BeamWalk, 0.36f, ScurryAt));
    hero.Once(Anim::RopeUTurn, AboutTurn()).Blends = false;
    hero.Reuse(Anim::RopeUTurn, { Anim::BeamUTurn });

    // On top of whatever his legs do.
    std::erase_if(hero.Loop(Anim::RopeWobble, 0.4f, FlailAt).Bones, [](const writer::Animation::Bone& bone) {
        return std::ranges::none_of(std::array{ "ARM", "SHOULDER", "SPINE", "EAR", "TAIL" },
                                    [&](const char* part) { return bone.Name.find(part) != std::string::npos; });
    });
    hero.Once(Anim::RopeFallPlus, Slip(1));
    hero.Once(Anim::RopeFallMinus, Slip(-1));
    const auto hanging = [](float swing) { return HangingFrom(RopeBelowFeet, -K_Pi / 2, swing); };
    hero.Once(Anim::RopeHang, PoseTrack().At(0, hanging(0.5f)).At(0.25f, hanging(-0.3f)).At(0.45f, hanging(0)));
    PoseTrack pullUp;
    hero.Once(Anim::RopeGetUp, AddPullUp(pullUp, 0, 1));

    hero.Sounds[Sound::Hop]        = Synth().Tone(0.14f, 700, 1300, 0.25f).Whoosh(0.2f, 1200, 2400, 0.1f).Once();
    hero.Sounds[Sound::RopeLand]   = Synth().Tone(0.45f, 150, 110, 0.35f, 0.6f).Once();
    hero.Sounds[Sound::StepOnRope] = Synth().Tone(0.08f, 210, 180, 0.12f, 0.7f).Once();
    hero.Sounds[Sound::StepOnBeam] = Synth().Tone(0.06f, 420, 360, 0.2f).Hiss(0.03f, 1100, 700, 0.15f).Once();
}

void TeachPerchesAndSprings(Repertoire& hero)
{
    hero.Loop(Anim::PointWait, 3, PerchedAt);
    hero.Once(Anim::PointHopEnd, Alight(Shifted(PerchedAt(0), { 0, -0.003f, 0 }), PerchedAt(0)));
    hero.Reuse(Anim::PointHopEnd, { Anim::PointLand });

    Pose arrow     = Reaching();
    arrow.RightArm = arrow.LeftArm = { 2.2f, 0.5f, 0 };
    arrow.RightFoot = arrow.LeftFoot = { { 0, -0.014f, -0.016f }, 1, -0.2f };
    arrow.Head.x                     = -0.45f;
    arrow.Ears                       = 0.9f;
    arrow.Tail                       = -0.5f;
    hero.Loop(Anim::BumperLoad, 0.12f, [](float phase) { return Shifted(Squatting(), { 0.0006f * Wave(phase), 0, 0 }); });
    hero.Once(Anim::BumperEject, PoseTrack().At(0, Squatting()).At(0.1f, arrow).At(0.4f, arrow));
    hero.Once(Anim::BumperFlight, FlapThrough(PoseTrack().At(0, Squatting()).At(0.2f, arrow).At(0.5f, WithArmsOut(Tucked(), 0))));
    hero.Once(Anim::BumperLand, Alight(Squatting(), Standing()));
    hero.Reuse(Anim::BumperLand, { Anim::BumperCancelLand });
}

}  // namespace

void TeachBalancing(Repertoire& hero)
{
    TeachRopes(hero);
    TeachPerchesAndSprings(hero);
}
