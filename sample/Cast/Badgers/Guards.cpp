#include "Cast/Badgers/Guards.h"

#include "Craft/Grip.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"

// The right paw grabs and throws; the left one holds the tool of the trade.

namespace {

using Hat = BadgerLook::Headgear;

constexpr Vec3f Wood{ 0.55f, 0.37f, 0.20f }, Iron{ 0.22f, 0.22f, 0.25f }, Pewter{ 0.62f, 0.64f, 0.66f }, Soil{ 0.25f, 0.16f, 0.09f };
constexpr Vec3f LeftPaw{ 0.32f, 0.41f, 0.10f };

Figure Dress(const BadgerLook& look, const Shape& tool, const Repertoire& repertoire)
{
    Figure figure = MakeBadger(look);
    figure.AddRigid(tool, "LEFTHAND");
    figure.Animations = repertoire.Animations;
    return figure;
}

/// From the feet up, each part a little more. Radians to his left.
Pose Turned(Pose pose, float angle)
{
    pose.Body.y += 0.3f * angle;
    pose.Chest.y += 0.35f * angle;
    pose.Head.y += 0.35f * angle;
    return pose;
}

// ---- Seeing and catching ---------------------------------------------------------------------------------------------

/// Bent forward, with a paw over his eyes.
Pose Peering()
{
    Pose pose     = BadgerStanding();
    pose.Hips     = { 0, -0.03f, -0.03f };
    pose.Chest.x  = 0.3f;
    pose.Head.x   = -0.05f;
    pose.RightArm = { 1.9f, 0.1f, 1.0f };
    return pose;
}

Pose Startled()
{
    Pose pose      = BadgerStanding();
    pose.Hips      = { 0, 0.03f, -0.03f };
    pose.Chest.x   = -0.3f;
    pose.RightArm  = { 0.9f, 1.2f, 0.9f };
    pose.LeftArm   = { 0.3f, 0.6f, 0.4f };
    pose.RightFoot = pose.LeftFoot = { {}, 0.5f, 0.5f };
    pose.Ears                      = -0.5f;
    return pose;
}

/// Low, with the paw raised to grab; `reach` brings it down on the hero.
Pose Looming(float reach)
{
    Pose pose             = BadgerStanding();
    pose.Hips             = { 0, -0.07f - 0.04f * reach, -0.05f };
    pose.Body.x           = 0.2f + 0.25f * reach;
    pose.Chest.x          = 0.2f;
    pose.Head.x           = -0.1f - 0.25f * reach;
    pose.RightArm         = { 2.4f - 0.6f * reach, -0.3f + 0.3f * reach, 0.7f - 0.6f * reach };
    pose.LeftArm          = { 0.2f, 0.4f, 0.4f };
    pose.RightFoot.Ball.z = 0.08f;
    pose.Ears             = 0.7f;
    return pose;
}

/// Before his nose, to see what he has got.
Pose HoldAt(float phase)
{
    Pose pose     = BadgerStanding();
    pose.Chest    = { -0.08f, 0.35f, 0 };
    pose.Head     = { 0.1f, -0.5f, 0.15f * Wave(phase) };
    pose.RightArm = { 1.55f + 0.04f * Wave(2 * phase), -0.1f, 0.35f };
    return pose;
}

/// Where has it gone?
Pose LookAroundAt(float phase)
{
    const float share = Ease(0, 0.15f, phase) - Ease(0.85f, 1, phase);
    Pose        pose  = Turned(BadgerStanding(), 0.8f * Wave(phase));
    pose.Head.x       = 0.2f * share;
    pose.RightArm     = { 2.2f * share, 0.6f * share, 0.25f + share * (1.0f + 0.15f * Wave(7 * phase)) };  // he scratches his head
    return pose;
}

void TeachCatching(Repertoire& badger)
{
    constexpr float lookTime = 2;

    badger.Once(
        Anim::GuardReact0,
        PoseTrack().At(0, BadgerStanding()).At(0.15f, Startled()).At(0.4f, Startled()).At(0.9f, Looming(0)).At(3.5f, Looming(0.3f)));
    badger.Once(Anim::GuardLook0, lookTime, [](float time) { return LookAroundAt(time / lookTime); });
    badger.Once(Anim::GuardCatch, PoseTrack().At(0, Looming(0)).At(0.45f, Looming(1)).At(1.3f, Looming(1)));
    SteadyGrip(badger.Loop(Anim::Hold, 1.6f, HoldAt), MakeBadgerSkeleton());
    badger.Once(Anim::GuardRelease, PoseTrack().At(0, HoldAt(0)).At(0.2f, Startled()).At(0.6f, Startled()).At(1.1f, BadgerStanding()));
}

// ---- The maltster ------------------------------------------------------------------------------------------------------

constexpr float MaltsterRound = 9;

Pose TurnMaltAt(float time)
{
    constexpr float toHeap = -1.9f, sweep = 1.1f;

    const float works = 1 - Ease(3.6f, 4.2f, time) + Ease(8.4f, 9, time);
    const float dig   = Wave(time * 7 / MaltsterRound);
    Pose        work  = BadgerStanding();
    work.Hips.y       = -0.05f;
    work.Chest.x      = 0.4f + 0.15f * dig;
    work.Head.x       = 0.1f;
    work.LeftArm      = { 0.5f + 0.35f * dig, -0.2f, 0.3f };
    work.RightArm     = { 0.7f + 0.35f * dig, -0.7f, 0.7f };

    const float angle = toHeap + (sweep - toHeap) * (Ease(4, 7, time) - Ease(7.2f, 9, time));
    return Turned(PoseTrack().At(0, Peering()).At(1, work).Evaluate(works), angle);
}

// ---- The watchman ------------------------------------------------------------------------------------------------------

Pose WithLantern(Pose pose)
{
    pose.LeftArm = { 0.35f + 0.15f * pose.LeftArm.Forward, 0.15f, 0.3f };
    return pose;
}

void TeachPatrolling(Repertoire& badger)
{
    constexpr float stepRound = 0.8f, searchTime = 2.5f;

    badger.Loop(Anim::Walk, stepRound, [](float phase) { return WithLantern(BadgerWalkAt(phase)); });
    badger.Reuse(Anim::Walk, { Anim::Run });
    badger.Reuse(Anim::Wait, { Anim::StaticWait });
    badger.Once(Anim::StaticAction0, searchTime, [](float time) {
        const float phase = time / searchTime;
        return Turned(PoseTrack().At(0, BadgerStanding()).At(0.2f, Peering()).At(0.8f, Peering()).At(1, BadgerStanding()).Evaluate(phase),
                      0.7f * Wave(phase));
    });
    badger.Once(Anim::TurnToPlusX, stepRound, [](float time) {
        Pose pose             = WithLantern(BadgerWalkAt(time / stepRound));
        pose.RightFoot.Ball.z = pose.LeftFoot.Ball.z = 0;
        return pose;
    });
    badger.Reuse(Anim::TurnToPlusX, { Anim::TurnToMinusX });
    badger.Once(Anim::SurpriseTurnPlusX, PoseTrack().At(0, Looming(0)).At(0.15f, Startled()).At(0.35f, Looming(0)));
    badger.Reuse(Anim::SurpriseTurnPlusX, { Anim::SurpriseTurnMinusX });
}

// ---- The thrower -------------------------------------------------------------------------------------------------------

Pose WindUpAt(float phase)
{
    Pose pose            = BadgerStanding();
    pose.Hips            = { 0, -0.03f, -0.04f };
    pose.Chest           = { -0.2f, -0.25f, 0 };
    pose.Head            = { 0.3f, 0.25f, 0 };
    pose.RightArm        = { 2.6f + 0.25f * Wave(phase), -0.3f, 0.5f + 0.2f * Swell(phase) };
    pose.LeftFoot.Ball.z = 0.1f;
    return pose;
}

/// He shakes his fist.
Pose JeerAt(float phase)
{
    Pose pose     = BadgerStanding();
    pose.Hips.y   = -0.03f + 0.015f * Wave(phase);
    pose.Chest.x  = -0.2f;
    pose.Head.x   = -0.2f + 0.1f * Wave(phase);
    pose.RightArm = { 2.1f + 0.3f * Wave(phase), 0.3f, 0.8f };
    return pose;
}

void TeachThrowing(Repertoire& badger)
{
    constexpr float letsGo = 0.2f;

    badger.Once(Anim::Notice, PoseTrack().At(0, BadgerStanding()).At(0.15f, Startled()).At(0.5f, Startled()));
    badger.Loop(Anim::Alarm, 0.5f, WindUpAt);
    const PoseTrack hurl = PoseTrack().At(0, WindUpAt(0)).At(letsGo + 0.05f, Looming(1)).At(0.7f, BadgerStanding());
    AddKey(badger.Once(Anim::AttackThrow, hurl), { letsGo, MsgActionTouches }, "LINK");
    badger.Once(Anim::Taunt, 1.2f, [](float time) { return JeerAt(3 * time); });
}

// ---- The drovers -------------------------------------------------------------------------------------------------------

/// Standing, but for the middle of the round.
Pose InBetween(const Pose& pose, float phase)
{
    return PoseTrack().At(0, BadgerStanding()).At(0.25f, pose).At(0.75f, pose).At(1, BadgerStanding()).Evaluate(phase);
}

Pose DrinkAt(float phase)
{
    Pose pose    = BadgerStanding();
    pose.Chest.x = -0.2f;
    pose.Head    = { -0.3f + 0.04f * Wave(8 * phase), 0.35f, 0 };
    pose.LeftArm = { 1.4f, -0.6f, 0.9f };
    pose.Blink   = 1;
    return InBetween(pose, phase);
}

Pose NodOffAt(float phase)
{
    Pose pose    = BadgerStanding();
    pose.Chest.x = 0.2f;
    pose.Head    = { 0.5f + 0.06f * Wave(3 * phase), 0, 0.2f };
    pose.Blink   = 1;
    return InBetween(pose, phase);
}

Pose CheerAt(float phase)
{
    Pose pose    = JeerAt(2 * phase);
    pose.Body.z  = 0.1f * Wave(phase);
    pose.LeftArm = { 2.0f - 0.3f * Wave(2 * phase), 0.3f, 0.3f };
    return pose;
}

Pose StampAt(float phase)
{
    Pose pose             = Looming(0.5f + 0.3f * Wave(2 * phase));
    pose.RightFoot.Ball.y = 0.08f * Bump(0.25f, 0.25f, phase);
    pose.LeftFoot.Ball.y  = 0.08f * Bump(0.75f, 0.25f, phase);
    return pose;
}

}  // namespace

Figure MakeMaltster()
{
    Repertoire badger = MakeBadgerRepertoire();
    badger.Loop(Anim::Default, MaltsterRound, [](float phase) { return TurnMaltAt(phase * MaltsterRound); });
    TeachCatching(badger);

    Shape shovel;
    shovel.Use("PAINT").Tint(Wood, 1).At(LeftPaw).Beam({ 0, 0.1f, -0.25f }, { 0, -0.18f, 0.4f }, 0.014f);
    shovel.Tint(Wood * 1.4f, 1).Ball({ 0, -0.2f, 0.5f }, { 0.1f, 0.018f, 0.14f });
    return Dress({ .Shirt = { 0.78f, 0.30f, 0.16f }, .Apron = Vec3f{ 0.86f, 0.76f, 0.52f }, .Hat = Hat::FlatCap, .HatColor = Soil }, shovel,
                 badger);
}

Figure MakeWatchman()
{
    constexpr Vec3f coat{ 0.14f, 0.22f, 0.50f };

    Repertoire badger = MakeBadgerRepertoire();
    TeachCatching(badger);
    TeachPatrolling(badger);

    Shape lantern;
    lantern.Use("GLOW").At(LeftPaw - K_UpAxis * 0.2f).Cylinder(0.045f, 0.05f, 0.11f, 6);
    lantern.Use("PAINT").Tint(Iron, 1).Cylinder(0.058f, 0.058f, 0.015f, 6).At(LeftPaw - K_UpAxis * 0.09f).Cylinder(0.065f, 0, 0.07f, 6);
    return Dress({ .Shirt = coat, .Trousers = coat * 0.5f, .Hat = Hat::TallHat, .HatColor = coat * 0.6f }, lantern, badger);
}

Figure MakeClodThrower()
{
    constexpr Vec3f straw{ 0.88f, 0.72f, 0.30f };

    Repertoire badger = MakeBadgerRepertoire();
    TeachThrowing(badger);

    Shape basket;
    basket.Use("PAINT").Tint(straw * 0.8f, 1).At(LeftPaw + Vec3f{ 0.04f, -0.2f, 0 }).Cylinder(0.08f, 0.12f, 0.12f).Tint(Soil, 1);
    for (const Vec3f& clod : { Vec3f{ 0.05f, 0.13f, 0.02f }, { -0.04f, 0.13f, 0.04f }, { 0, 0.14f, -0.05f } })
        basket.Ball(clod, { 0.05f, 0.045f, 0.05f }, 6);
    return Dress({ .Shirt = { 0.25f, 0.48f, 0.20f }, .Hat = Hat::BroadHat, .HatColor = straw }, basket, badger);
}

Figure MakeDrover(int outfit)
{
    constexpr BadgerLook outfits[DroverOutfits] = {
        { .Shirt = { 0.50f, 0.42f, 0.30f }, .Scarf = Vec3f{ 0.75f, 0.15f, 0.12f }, .Hat = Hat::BroadHat, .HatColor = Soil },
        { .Shirt = { 0.45f, 0.25f, 0.40f }, .Scarf = Vec3f{ 0.90f, 0.75f, 0.25f } },
        { .Shirt    = { 0.30f, 0.45f, 0.48f },
          .Scarf    = Vec3f{ 0.90f, 0.88f, 0.80f },
          .Hat      = Hat::Nightcap,
          .HatColor = { 0.6f, 0.2f, 0.15f } },
    };
    Repertoire badger = MakeBadgerRepertoire();
    badger.Reuse(Anim::Wait, { Anim::GangIdle0 });
    badger.Loop(Anim::GangIdle1, 3.5f, DrinkAt);
    badger.Loop(Anim::GangIdle2, 6, NodOffAt);
    badger.Loop(Anim::GangAgitated0, 1.2f, CheerAt);
    badger.Loop(Anim::GangAgitated1, 0.9f, StampAt);

    Shape tankard;
    tankard.Use("PAINT").Tint(Pewter, 1).At(LeftPaw + Vec3f{ -0.02f, -0.06f, 0.09f }).Cylinder(0.055f, 0.048f, 0.13f);
    tankard.Tint({ 1, 0.97f, 0.88f }, 1).Ball({ 0, 0.13f, 0 }, { 0.052f, 0.025f, 0.052f });
    return Dress(outfits[outfit], tankard, badger);
}
