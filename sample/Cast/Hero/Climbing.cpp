// By the hands: ledges, poles and walls. His arms are short and his head is large: he holds on below his chin.

#include "Cast/Hero/Hero.h"

#include "Craft/Synth.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"
#include "Vocabulary/Sounds.h"

// Moves the whole of him, his pose unchanged. Feet on the ground have places of their own and need
// the way added; with InAir at 1 they go with the hips, and adding it again would count it twice.
Pose Shifted(Pose pose, const Vec3f& way)
{
    pose.Hips += way;
    pose.RightFoot.Ball += way * (1 - pose.InAir);
    pose.LeftFoot.Ball += way * (1 - pose.InAir);
    return pose;
}

Pose HangingFrom(const Vec3f& bar, float turn, float swing)
{
    // Made at the first call and kept, as SwingAt comes here for each phase it is asked for.
    static const Puppet puppet(MakeHeroSkeleton());

    Pose pose;
    pose.Body     = { -0.45f - swing, turn, 0 };
    pose.Head     = { -0.25f, 0, 0 };
    pose.RightArm = pose.LeftArm = { 1.45f, 0.1f, -0.5f };
    pose.RightFoot               = { { 0, -0.008f, -0.006f }, 0.8f, -0.2f };
    pose.LeftFoot                = { { 0, -0.006f, -0.012f }, 0.9f, -0.2f };
    pose.Ears                    = 0.3f;
    pose.Tail                    = -0.3f;
    return puppet.HangFrom(pose, bar);
}

namespace {

constexpr Vec3f PoleGrip{ 0, 0.2f, 0 };            ///< as far above his place as the tuning's PoleGripDrop
constexpr Vec3f BelowLedge{ 0, -0.114f, -0.14f };  ///< where he hung, from where he will stand
constexpr Vec3f BelowWallTop{ 0, -0.15f, -0.08f };
constexpr Vec3f AboveWallFoot{ 0, 0.04f, 0.07f };

/// Paws on the edge, feet looking for a hold. The shoulders stay where they are: he is held by them.
Pose ClingingAt(float time)
{
    // Five kicks a second make two whole ones in the 0.4 seconds of the grab, so his feet end
    // where they began.
    const float kick = Wave(time * 5);
    Pose        pose;
    pose.InAir    = 1;
    pose.Head     = { -0.3f, 0, 0 };
    pose.RightArm = pose.LeftArm = { 1.75f, 0.15f, -0.3f };
    pose.RightFoot               = { { 0, 0.008f + 0.012f * kick, 0.004f }, -0.9f, 0 };
    pose.LeftFoot                = { { 0, 0.008f - 0.012f * kick, 0.004f }, -0.9f, 0 };
    pose.Ears                    = -0.2f;
    pose.Tail                    = -0.4f;
    return pose;
}

/// Up over an edge, from a pose at a place behind and below.
PoseTrack Mount(const Pose& held, const Vec3f& from)
{
    Pose heave     = Tucked();
    heave.Body.x   = 0.9f;
    heave.Head.x   = -0.7f;
    heave.RightArm = heave.LeftArm = { 0.7f, 0.3f, -0.3f };
    // All keys are seen from where he will stand; the way given leads back to where he hung. He
    // rises first and goes forward after, to clear the edge: from the ledge, at 0.16 he is 0.02
    // too low but still 0.119 behind, at 0.28 he is above it and 0.042 behind.
    return PoseTrack()
        .At(0, Shifted(held, from))
        .At(0.16f, Shifted(heave, { 0, -0.02f, from.z * 0.85f }))
        .At(0.28f, Shifted(heave, { 0, 0.008f, from.z * 0.3f }))
        .At(0.36f, Squatting())
        .At(0.5f, Standing());
}

/// Once around, slowly over the top.
Pose SwingAt(float phase)
{
    // A whole Tau in each round closes the loop. The 0.55 must stay below 1: it lets his speed
    // range from 0.45 to 1.55 times the mean, and beyond 1 he would swing backwards for a while.
    return HangingFrom(PoleGrip, 0, Tau * phase + 0.55f * Wave(phase));
}

/// Paw over paw. The way is that of the stick.
Pose ScrambleAt(float phase, float right, float up)
{
    // At 0, as in the wait, hands, feet and body hold still and only the tail moves.
    const float pace = std::hypot(right, up);
    const auto  foot = [&](float at) {
        return Pose::Foot{ { -0.012f * right * Wave(at), 0.022f + 0.018f * up * Wave(at), 0.008f - 0.004f * pace * Swell(at) }, -1.1f, 0 };
    };
    Pose pose;
    pose.InAir     = 1;
    pose.Hips      = { 0.003f * pace * Wave(phase), 0, 0.012f };
    pose.Body      = { 0, 0, 0.3f * right + 0.08f * pace * Wave(phase) };
    // The second parts count only on the way down: with up at -1 his head goes to -0.25 and -0.8,
    // less tilted and turned aside.
    pose.Head      = { -0.75f + 0.5f * std::max(-up, 0.0f), -0.7f * right - 0.8f * std::max(-up, 0.0f), 0 };
    pose.RightArm  = { 1.35f + 0.6f * up * Wave(phase), 0.5f + 0.4f * right * Wave(phase), -0.1f };
    pose.LeftArm   = { 1.35f - 0.6f * up * Wave(phase), 0.5f + 0.4f * right * Wave(phase), -0.1f };
    pose.RightFoot = foot(phase + 0.5f);
    pose.LeftFoot  = foot(phase);
    pose.Ears      = 0.2f + 0.3f * up;
    pose.Tail      = -0.5f;
    pose.TailSide  = 0.4f * Wave(phase - 0.15f);
    return pose;
}

void TeachPoles(Repertoire& hero)
{
    // Neither blends: his node has just been put under the pole, or turned about.
    writer::Animation& loop = hero.Loop(Anim::PoleLoop, 1, SwingAt);
    loop.Blends             = false;
    // The loop lasts one second, so these times are phases too; if its length changes, they must
    // be scaled with it.
    AddKey(loop, { 0.06f, MsgStrikeBegins });
    AddKey(loop, { 0.2f, MsgStrikeEnds });

    hero.Once(Anim::PoleTurn, 0.4f,
              [](float time) { return HangingFrom(PoleGrip, K_Pi * Ease(0.05f, 0.35f, time), 0.5f * (1 - Ease(0, 0.3f, time))); });
    hero.Once(Anim::PoleJump,
              PoseTrack().At(0, SwingAt(0.12f)).At(0.25f, Shifted(Tucked(), { 0, 0.04f, 0 })).At(0.5f, Reaching()).At(2, FallAt(0)));
    hero.Sounds[Sound::PoleCatch] = Synth().Bell(0.25f, 520, 0.2f).Hiss(0.05f, 1400, 900, 0.2f).Once();
    hero.Sounds[Sound::PoleJump]  = Synth().Whoosh(0.35f, 600, 2000, 0.3f).Once();
}

void TeachWalls(Repertoire& hero)
{
    // Keeps slanting ways as lively as straight ones: the pace from 0.7 and 0.7 is 0.99, while 1
    // and 1 would give 1.41.
    constexpr float slant = 0.7f;
    constexpr struct {
        Anim::Id Number;
        float    Right, Up;
    } ways[] = {
        { Anim::WallMove0, 0, -1 },         { Anim::WallMove1, 0, 1 },           { Anim::WallMove2, -1, 0 },
        { Anim::WallMove3, 1, 0 },          { Anim::WallMove4, slant, slant },   { Anim::WallMove5, -slant, slant },
        { Anim::WallMove6, slant, -slant }, { Anim::WallMove7, -slant, -slant },
    };
    hero.Loop(Anim::WallWait, 2, [](float phase) { return ScrambleAt(phase, 0, 0); });
    for (const auto& way : ways) {
        writer::Animation& move = hero.Loop(way.Number, 0.22f, [&](float phase) { return ScrambleAt(phase, way.Right, way.Up); });
        AddKey(move, { 0.05f, MsgFootstep }, "LEFTFOOT");
    }
    const Pose held                                              = ScrambleAt(0, 0, 0);
    hero.Once(Anim::WallGetUp, Mount(held, BelowWallTop)).Blends = false;
    hero.Once(Anim::WallGetDown, PoseTrack().At(0, Shifted(held, AboveWallFoot)).At(0.14f, Squatting()).At(0.3f, Standing())).Blends =
        false;
    // Takes three sound numbers in a row from StepOnWall on, with hisses that start at 2600, 3000
    // and 3400.
    for (uint32_t i = 0; i < 3; ++i)
        hero.Sounds[Sound::StepOnWall + i] = Synth().Hiss(0.08f, 2600 + 400 * static_cast<float>(i), 1800, 0.2f).Once();
}

}  // namespace

void TeachClimbing(Repertoire& hero)
{
    constexpr float hangTime = 0.4f;
    hero.Once(Anim::Grab, hangTime, ClingingAt);
    // Begins with the pose in which the grab ends, hence the shared hangTime; only the place it is
    // seen from has changed, by BelowLedge.
    hero.Once(Anim::Climb, Mount(ClingingAt(hangTime), BelowLedge)).Blends = false;
    hero.Sounds[Sound::Grab]  = Synth().Hiss(0.07f, 1300, 600, 0.35f).Tone(0.06f, 240, 180, 0.2f).Once();
    hero.Sounds[Sound::Climb] = Synth().Tone(0.2f, 420, 640, 0.22f, 0.5f).Hiss(0.2f, 1500, 900, 0.15f).Once();

    TeachPoles(hero);
    TeachWalls(hero);
}
