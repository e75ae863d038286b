// Each kind of thing has its grip. All else follows from that: he stoops, lifts it into the grip, walks, and puts it down.

#include "Animation/KeyMessages.h"
#include "Cast/Hero/Hero.h"

#include "Craft/Synth.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"
#include "Vocabulary/Sounds.h"

namespace {

struct Grip {
    Pose::Arm RightArm, LeftArm;
    Vec3f     Place;  ///< of the thing's foot
    Vec3f     Turn{};
    float     Ears  = 0;      ///< out of its way
    float     Lies  = 0.12f;  ///< so far in front of him, when it is put down
    float     Curls = 0;      ///< his tail, around him
    float     Fist  = 0;      ///< his right one holds it there above its foot, wherever it is; 0: it has a place of its own

    /// The pose, upright and with its hands full.
    Pose Holding(Pose pose) const
    {
        pose.Body.x *= 0.25f;
        pose.Chest    = { pose.Chest.x - 0.1f, pose.Chest.y * 0.3f, pose.Chest.z };
        pose.Head.x   = pose.Head.x * 0.25f + 0.05f;
        pose.RightArm = RightArm;
        pose.LeftArm  = LeftArm;
        pose.Ears     = std::max(pose.Ears * 0.5f, Ears);
        if (Curls > 0) {
            pose.Tail     = 0.1f;
            pose.TailSide = Curls;
        }
        pose.Load = { Place + pose.Hips, Turn + Vec3f{ 0, pose.Chest.y, 0 }, 1, Fist > 0 ? 1.0f : 0.0f, Fist };
        return pose;
    }

    Pose Stooping() const
    {
        Pose pose;
        pose.Hips     = { 0, -0.016f, 0 };
        pose.Body     = { 0.55f, 0, 0 };
        pose.Chest    = { 0.3f, 0, 0 };
        pose.Head     = { -0.4f, 0, 0 };
        pose.RightArm = pose.LeftArm = { 1.3f, 0.3f, 0.1f };
        pose.Tail                    = 0.3f;
        pose.Load                    = { { 0, 0.012f, Lies }, {}, 1 };
        return pose;
    }
};

constexpr Pose::Arm Raised{ 2.2f, 0.7f, 0 };

/// Before him he would hide it from who looks over his shoulder.
constexpr Grip OnHead{ Raised, Raised, { 0, 0.165f, 0.005f }, {}, 0.6f };
constexpr Grip OverHead{ Raised, Raised, { 0, 0.17f, 0.01f }, {}, 1.2f };
/// Beside his head, like a torch: before him, or across his chest, it would reach into the wall that he runs along.
constexpr Grip InRaisedFist{ { 2, -0.9f, 0 }, { 0.4f, 0.1f, 0.4f }, { -0.052f, 0.075f, 0.02f }, { 0, 0, 0.15f }, 0.8f, 0.12f, 0, 0.03f };
constexpr Grip Aloft{ { 1.3f, 0, 0.3f }, { 1.1f, 0, 0.4f }, { 0, 0.07f, 0.058f } };
constexpr Grip AsCover{ Raised, Raised, { 0, 0.05f, -0.01f }, {}, 1.3f, 0.19f, 1.7f };

void TeachGrip(Repertoire& hero, const Grip& grip, std::array<uint32_t, 7> numbers)
{
    const auto [start, pickUp, walk, wait, end, endBack, endDrop] = numbers;
    const Pose holds = grip.Holding(Standing()), stoops = grip.Stooping();
    Pose       heaves = holds;  // over the top
    heaves.Load.Place = { holds.Load.Place.x, holds.Load.Place.y + (&grip == &AsCover ? 0.14f : 0.01f),
                          (holds.Load.Place.z + grip.Lies) / 2 };

    // Whoever presses the button has it in his paws at once, and may run on a moment later.
    hero.Once(start, PoseTrack().At(0, Standing()).At(0.07f, stoops));
    hero.Once(pickUp, PoseTrack().At(0, stoops).At(0.12f, heaves).At(0.2f, holds));
    hero.Once(end, PoseTrack().At(0, holds).At(0.12f, heaves).At(0.26f, stoops));
    hero.Once(endDrop, PoseTrack().At(0, stoops).At(0.18f, Standing()));
    hero.Once(endBack, 0.42f, [&](float time) { return grip.Holding(WalkAt(1 - time / 0.42f)); });
    hero.Loop(wait, 2, [&](float phase) {
        Pose pose = Standing();
        pose.Hips.y += 0.004f * (Wave(phase) - 1);
        pose.Chest.x += 0.07f * Wave(phase);
        pose.Head.y   = 0.3f * Wave(phase + 0.2f);
        pose.TailSide = 0.5f * Wave(phase);
        return grip.Holding(pose);
    });
    AddFootfalls(hero.Loop(walk, 0.36f, [&](float phase) { return grip.Holding(RunAt(phase)); }));
}

/// Flat on the ground, with nothing to be seen of him.
Pose Covered()
{
    Pose pose         = Standing();
    pose.Hips.y       = -0.024f;
    pose              = AsCover.Holding(pose);
    pose.Load.Place.y = 0;
    return pose;
}

constexpr float SwingTime = 0.42f;

/// From his right around to his left.
Pose Swinging(Pose pose, float time)
{
    const float held = Ease(0, 0.08f, time) - Ease(0.3f, SwingTime, time), around = std::lerp(-1.3f, 1.3f, Ease(0.08f, 0.28f, time));
    pose           = InRaisedFist.Holding(pose);
    pose.Chest.y   = 0.7f * around * held;
    pose.RightArm  = { 0.9f + 0.5f * held, 0.3f, 0.3f - 0.3f * held };
    pose.Load.Turn = Vec3f::Lerp(pose.Load.Turn, { 1.45f, around, 0 }, held);
    return pose;
}

/// Lean: 1 towards x.
Pose Dangling(float phase, float lean, bool rises)
{
    Pose pose      = Aloft.Holding(Reaching());
    pose.Body      = { (rises ? -0.05f : 0.12f) + 0.05f * Wave(phase), 0, -0.25f * lean };
    pose.RightFoot = { { 0, -0.006f, 0.012f * Wave(phase) }, 0.6f, 0 };
    pose.LeftFoot  = { { 0, -0.006f, -0.012f * Wave(phase) }, 0.6f, 0 };
    pose.Ears      = rises ? 0.8f : -0.2f;
    pose.Tail      = (rises ? -0.4f : 0.4f) + 0.15f * Swell(phase);
    pose.Load.Turn = { -0.15f, 0, pose.Body.z };
    return pose;
}

}  // namespace

void TeachCarrying(Repertoire& hero)
{
    using namespace Anim;
    TeachGrip(hero, OnHead,
              { CarryPlainStart, CarryPlainPickUp, CarryPlainWalk, CarryPlainWait, CarryPlainEnd, CarryPlainEndBack, CarryPlainEndDrop });
    TeachGrip(hero, OnHead,
              { CarrySmallStart, CarrySmallPickUp, CarrySmallWalk, CarrySmallWait, CarrySmallEnd, CarrySmallEndBack, CarrySmallEndDrop });
    TeachGrip(hero, OverHead,
              { CarryChiliStart, CarryChiliPickUp, CarryChiliWalk, CarryChiliWait, CarryChiliEnd, CarryChiliEndBack, CarryChiliEndDrop });
    TeachGrip(hero, InRaisedFist,
              { CarryBatonStart, CarryBatonPickUp, CarryBatonWalk, CarryBatonWait, CarryBatonEnd, CarryBatonEndBack, CarryBatonEndDrop });
    TeachGrip(hero, AsCover,
              { CarryHideStart, CarryHidePickUp, CarryHideWalk, CarryHideWait, CarryHideEnd, CarryHideEndBack, CarryHideEndDrop });
    const writer::Animation stepsBack = hero.Animations[CarryPlainEndBack];  // he has none of his own for what flies
    TeachGrip(hero, Aloft, { CarryFlyStart, CarryFlyPickUp, CarryFlyWalk, CarryFlyWait, CarryFlyEnd, CarryPlainEndBack, CarryFlyEndDrop });
    hero.Animations[CarryPlainEndBack] = stepsBack;

    hero.Loop(CarryHideWait, 1, [](float) { return Covered(); });
    hero.Once(CarryHideEnter, PoseTrack().At(0, AsCover.Holding(Standing())).At(0.15f, Covered()));
    hero.Once(CarryHideMove, PoseTrack().At(0, Covered()).At(0.15f, AsCover.Holding(RunAt(0))));
    // Under the tub his tail lies still: it would swing out through the staves.
    for (const uint32_t number : { CarryHidePickUp, CarryHideWalk, CarryHideMove })
        AddKey(hero.Animations[number], { 0, MsgClearBoneTree }, "TAIL1");
    for (const uint32_t number : { Wait, Walk, Run })
        AddKey(hero.Animations[number], { 0, MsgSetBoneTree }, "TAIL1");
    // Until its end he can't set off.
    hero.Once(StickHit, SwingTime / 1.4f, [](float time) { return Swinging(Standing(), 1.4f * time); });
    hero.Once(StickHitMoving, SwingTime, [](float time) { return Swinging(RunAt(time / 0.36f), time); });

    for (const auto& [number, lean] : { std::pair{ FlyDown, 0.0f },
                                        { FlyDownPlus, 1.0f },
                                        { FlyDownMinus, -1.0f },
                                        { FlyUp, 0.0f },
                                        { FlyUpPlus, 1.0f },
                                        { FlyUpMinus, -1.0f } })
        hero.Loop(number, 1.2f, [lean = lean, rises = number >= FlyUp](float phase) { return Dangling(phase, lean, rises); });
    hero.Once(FlyStart, PoseTrack().At(0, Aloft.Holding(RunAt(0.2f))).At(0.3f, Dangling(0, 0, false)));
    hero.Once(FlyLand, PoseTrack().At(0, Dangling(0, 0, false)).At(0.25f, Aloft.Holding(Standing())));

    hero.Sounds[Sound::PickUp]     = Synth().Tone(0.12f, 300, 460, 0.25f, 0.4f).Hiss(0.1f, 900, 1400, 0.12f).Once();
    hero.Sounds[Sound::StickSwing] = Synth().Whoosh(0.25f, 500, 2200, 0.35f).Once();
    hero.Sounds[Sound::Fly]        = Synth().Whoosh(1.2f, 500, 800, 0.1f).At(0.6f).Whoosh(1.2f, 800, 450, 0.1f).Loop(1.2f);
}
