/*
 * Builds four grown badgers, each with clothes, a tool for the left paw and the animations of its
 * trade. Pose functions turn a phase or a time into a Pose; the Teach functions sample them into a
 * Repertoire as loops or single moves, and add cries and keys for the game. The Make functions
 * start from MakeBadgerRepertoire, call the Teach functions they need, model the tool and hand
 * both to Dress. All teaching has to be done by then, for Dress takes the animations as they are.
 */
#include "Cast/Badgers/Guards.h"

#include "Cast/Cries.h"
#include "Craft/Grip.h"
#include "Craft/Rig.h"
#include "Craft/Scenery.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"

// The right paw grabs and throws; the left one holds the tool of the trade.

namespace {

using Hat = BadgerLook::Headgear;

constexpr Vec3f Wood{ 0.55f, 0.37f, 0.20f }, Iron{ 0.22f, 0.22f, 0.25f }, Pewter{ 0.62f, 0.64f, 0.66f }, Soil{ 0.25f, 0.16f, 0.09f };
// The tools are modelled around this point before Dress binds them to the left hand, so moving it
// shifts shovel, lantern, basket and tankard together.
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
    // The shares 0.3, 0.35 and 0.35 add up to 1, so the head, carried by body and chest, ends at
    // the full angle: -1.6 is split into -0.48, -0.56 and -0.56. Turns already in the pose are
    // kept.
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
    pose.RightArm = { 2.0f, 0.75f, 0.85f };
    return pose;
}

Pose Startled()
{
    Pose pose      = BadgerStanding();
    pose.Hips      = { 0, 0.03f, -0.03f };
    pose.Chest.x   = -0.3f;
    pose.RightArm  = { 0.9f, 1.2f, 0.9f };
    pose.LeftArm   = { -0.1f, 0.7f, 0.2f };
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
    // Rises over the first 15% and falls over the last 15%, so the paw is down at both ends. The
    // scratching is scaled by it and fades along.
    const float share = Ease(0, 0.15f, phase) - Ease(0.85f, 1, phase);
    Pose        pose  = Turned(BadgerStanding(), 0.8f * Wave(phase));
    pose.Head.x       = 0.2f * share;
    pose.RightArm     = { 2.2f * share, 0.6f * share, 0.25f + share * (1.0f + 0.15f * Wave(7 * phase)) };  // he scratches his head
    return pose;
}

/// One of the game's four pairs of a start and a look around, for one who is turned so far to his left.
void TeachReacting(Repertoire& badger, uint32_t variant = 0, float bearing = 0)
{
    constexpr float lookTime = 2;

    // Reaches Looming(0) at 0.9 s, the pose in which GuardCatch begins, and from there only leans
    // in slowly.
    const PoseTrack start =
        PoseTrack().At(0, BadgerStanding()).At(0.15f, Startled()).At(0.4f, Startled()).At(0.9f, Looming(0)).At(3.5f, Looming(0.3f));
    // The variant is added to the first number, so the numbers of a set must follow one another.
    // `start` is captured by reference: Once has to sample it before this function returns.
    AddCry(badger.Once(Anim::GuardReact0 + variant, start.GetEnd(), [&](float time) { return Turned(start.Evaluate(time), bearing); }),
           Cry::Oi);
    AddCry(badger.Once(Anim::GuardLook0 + variant, lookTime, [=](float time) { return Turned(LookAroundAt(time / lookTime), bearing); }),
           Cry::Hmm);
}

void TeachCatching(Repertoire& badger)
{
    AddCry(badger.Once(Anim::GuardCatch, PoseTrack().At(0, Looming(0)).At(0.45f, Looming(1)).At(1.3f, Looming(1))), Cry::Gotcha);
    SteadyGrip(AddCry(badger.Loop(Anim::Hold, 1.6f, HoldAt), Cry::Chuckle, 0.5f), MakeBadgerSkeleton());
    const PoseTrack letGo = PoseTrack().At(0, HoldAt(0)).At(0.2f, Startled()).At(0.6f, Startled()).At(1.1f, BadgerStanding());
    AddCry(badger.Once(Anim::GuardRelease, letGo), Cry::Ouch);
}

// ---- The maltster ------------------------------------------------------------------------------------------------------

constexpr float MaltsterRound = 9, DigTime = MaltsterRound / 7;

/// Radians to his left: he faces his heap, and then sweeps the floor with his eyes.
float GetBearingAt(float time)
{
    constexpr float toHeap = -1.9f, sweep = 1.1f;
    // At the heap until 4 s, over to 1.1 by 7 s, and back between 7.2 and 9 s. The difference is 0
    // at both ends, so the round closes.
    return std::lerp(toHeap, sweep, Ease(4, 7, time) - Ease(7.2f, 9, time));
}

Pose TurnMaltAt(float time)
{
    // 1 while he digs, 0 while he peers. It starts to drop at 3.6 s, so he straightens up before
    // he turns at 4 s.
    const float works = 1 - Ease(3.6f, 4.2f, time) + Ease(8.4f, 9, time);
    // Seven strokes of 9 / 7 = 1.29 s fill the round; with a broken number the loop would jump
    // where it closes.
    const float dig   = Wave(time / DigTime);
    Pose        work  = BadgerStanding();
    work.Hips.y       = -0.05f;
    work.Chest.x      = 0.4f + 0.15f * dig;
    work.Head.x       = 0.1f;
    work.LeftArm      = { 0.5f + 0.35f * dig, -0.2f, 0.3f };
    work.RightArm     = { 0.7f + 0.35f * dig, -0.7f, 0.7f };

    // The track serves as a blend, with `works` in place of the time: 0 is peering, 1 is digging.
    // The turn comes last, so it applies to both.
    return Turned(PoseTrack().At(0, Peering()).At(1, work).Evaluate(works), GetBearingAt(time));
}

/// Keys of his round tell the game which way he faces, so that he starts at the hero without swinging away from him.
void TeachMalting(Repertoire& badger)
{
    // The index is the variant: entry i goes with MsgGuardVariant0 + i, GuardReact0 + i and
    // GuardLook0 + i. Reordering the list changes the keys and the taught pairs together, but 0
    // must stay first to agree with the defaults of TeachReacting.
    constexpr float bearings[] = { 0, -0.8f, 0.8f, -1.6f };
    constexpr float keyStep    = 0.1f;

    // Default, which MakeBadgerRepertoire lets reuse Wait, gets its own loop here. Loops are
    // sampled by phase, so it is turned back into seconds.
    writer::Animation& round = badger.Loop(Anim::Default, MaltsterRound, [](float phase) { return TurnMaltAt(phase * MaltsterRound); });
    for (const float digs : { 0.0f, 1.0f, 2.0f })
        AddCry(round, Cry::Scrape, (digs + 0.05f) * DigTime);
    AddCry(round, Cry::Hmm, 3.7f);  // before he looks up

    const float* told = nullptr;
    for (float time = 0; time < MaltsterRound; time += keyStep) {
        const float* const nearest =
            std::ranges::min_element(bearings, {}, [&](float bearing) { return std::abs(bearing - GetBearingAt(time)); });
        // A key is written only when the nearest bearing changes. `told` starts as null, so there
        // is one at time 0: -1.9 is nearest to -1.6, which is variant 3. On the way to 1.1 he
        // passes variants 1, 0 and 2, and then returns through them.
        if (std::exchange(told, nearest) != nearest)
            AddKey(round, { time, MsgGuardVariant0 + static_cast<int>(nearest - bearings) });
    }
    for (uint32_t variant = 0; variant < std::size(bearings); ++variant)
        TeachReacting(badger, variant, bearings[variant]);
}

// ---- The watchman ------------------------------------------------------------------------------------------------------

Pose WithLantern(Pose pose)
{
    // Only 15% of the swing is left, to keep the lantern steady: 0.4 forward becomes 0.41, and
    // -0.3 becomes 0.305.
    pose.LeftArm = { 0.35f + 0.15f * pose.LeftArm.Forward, 0.15f, 0.3f };
    return pose;
}

void TeachPatrolling(Repertoire& badger)
{
    // `stepRound` equals Trudge.Round in OnFoot.cpp, which shapes these steps. Change both
    // together, or the feet no longer fit BadgerPace.
    constexpr float stepRound = 0.8f, searchTime = 2.5f;

    writer::Animation& walk = badger.Loop(Anim::Walk, stepRound, [](float phase) { return WithLantern(BadgerWalkAt(phase)); });
    for (const float footfall : { 0.03f, 0.53f })
        AddCry(walk, Cry::Boot, footfall * stepRound);
    // Run was tied to the basic Walk; tying it again, after the new Walk is taught, gives it the
    // lantern too.
    badger.Reuse(Anim::Walk, { Anim::Run });
    badger.Reuse(Anim::Wait, { Anim::StaticWait });
    badger.Once(Anim::StaticAction0, searchTime, [](float time) {
        const float phase = time / searchTime;
        return Turned(PoseTrack().At(0, BadgerStanding()).At(0.2f, Peering()).At(0.8f, Peering()).At(1, BadgerStanding()).Evaluate(phase),
                      0.7f * Wave(phase));
    });
    AddCry(badger.Animations[Anim::StaticAction0], Cry::Hmm, 0.3f);
    badger.Once(Anim::TurnToPlusX, stepRound, [](float time) {
        Pose pose             = WithLantern(BadgerWalkAt(time / stepRound));
        // With no way forward or back, the feet just lift and come down in place.
        pose.RightFoot.Ball.z = pose.LeftFoot.Ball.z = 0;
        return pose;
    });
    badger.Reuse(Anim::TurnToPlusX, { Anim::TurnToMinusX });
    badger.Once(Anim::SurpriseTurnPlusX, PoseTrack().At(0, Looming(0)).At(0.15f, Startled()).At(0.35f, Looming(0)));
    badger.Reuse(Anim::SurpriseTurnPlusX, { Anim::SurpriseTurnMinusX });
}

// ---- The thrower -------------------------------------------------------------------------------------------------------

constexpr const char* HeldClod = "CLOD";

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

    AddCry(badger.Once(Anim::Notice, PoseTrack().At(0, BadgerStanding()).At(0.15f, Startled()).At(0.5f, Startled())), Cry::Oi);
    badger.Loop(Anim::Alarm, 0.5f, WindUpAt);
    // Starts from the first pose of the Alarm loop, so the throw follows the wind-up. The clod
    // leaves at 0.2 s, just before the arm is fully down at 0.25 s.
    const PoseTrack hurl = PoseTrack().At(0, WindUpAt(0)).At(letsGo + 0.05f, Looming(1)).At(0.7f, BadgerStanding());
    AddKey(AddCry(badger.Once(Anim::AttackThrow, hurl), Cry::Heave), { letsGo, MsgActionTouches }, "LINK");
    AddCry(badger.Once(Anim::Taunt, 1.2f, [](float time) { return JeerAt(3 * time); }), Cry::Chuckle, 0.3f);

    // The clod is in his paw from the wind-up until the game's own flies.
    for (auto& [number, animation] : badger.Animations)
        animation.Parts = { { HeldClod, { { 0, number == Anim::Alarm ? 1.0f : 0 } } } };
    // Must follow the loop, which sets a single key on this animation too. The clod stays until
    // 0.18 s and is gone at 0.2 s, when the key tells the game. An animation taught after this
    // would have no track for it.
    badger.Animations[Anim::AttackThrow].Parts = { { HeldClod, { { 0, 1 }, { letsGo - 0.02f, 1 }, { letsGo, 0 } } } };
}

// ---- The drovers -------------------------------------------------------------------------------------------------------

/// Standing, but for the middle of the round.
Pose InBetween(const Pose& pose, float phase)
{
    // Begins and ends standing, so the loop closes. The track is built anew for each phase, so
    // `pose` may itself move, as the nodding head does.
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
    // The reach swings between 0.2 and 0.8, within Looming's 0 to 1, while the feet lift in turn,
    // half a round apart.
    Pose pose             = Looming(0.5f + 0.3f * Wave(2 * phase));
    pose.RightFoot.Ball.y = 0.08f * Bump(0.25f, 0.25f, phase);
    pose.LeftFoot.Ball.y  = 0.08f * Bump(0.75f, 0.25f, phase);
    return pose;
}

/// With whatever he holds.
void TeachMoods(Repertoire& badger)
{
    AddCry(badger.Loop(Anim::GangAgitated0, 1.2f, CheerAt), Cry::Cheer);
    AddCry(badger.Loop(Anim::GangAgitated1, 0.9f, StampAt), Cry::Boot, 0.42f);
}

/// Who is that, down there? For each side where he may be.
void TeachStarting(Repertoire& badger)
{
    constexpr uint32_t sides       = 4;
    constexpr float    overHisBack = 2.4f;

    Pose lookingDown    = BadgerStanding();
    lookingDown.Hips    = { 0, -0.02f, -0.04f };
    lookingDown.Chest.x = 0.3f;
    lookingDown.Head.x  = 0.4f;
    lookingDown.Ears    = -0.3f;

    PoseTrack start;
    start.At(0, BadgerStanding()).At(0.15f, Startled()).At(0.45f, Startled());
    start.At(0.9f, lookingDown).At(2.2f, lookingDown).At(2.8f, BadgerStanding());
    for (uint32_t side = 0; side < sides; ++side) {
        // remainder folds the share of a circle into -0.5 to 0.5, so he turns the shorter way: the
        // sides give 0, 1.57, 3.14 and -1.57. The clamp then cuts 3.14 to 2.4.
        const float way     = 2 * K_Pi * std::remainder(static_cast<float>(side) / sides, 1.0f);
        const float bearing = K_Clamp(way, -overHisBack, overHisBack);
        // Unlike in TeachReacting, the turn is undone by 2.8 s, when the track is back at
        // standing. `bearing` is captured by reference, so Once must sample the poses within this
        // pass of the loop.
        AddCry(badger.Once(
                   Anim::GuardReact0 + side, start.GetEnd(),
                   [&](float time) { return Turned(start.Evaluate(time), bearing * (Ease(0.1f, 0.6f, time) - Ease(2.2f, 2.8f, time))); }),
               Cry::Oi);
    }
}

}  // namespace

Figure MakeMaltster()
{
    Repertoire badger = MakeBadgerRepertoire();
    TeachMoods(badger);
    TeachMalting(badger);
    TeachCatching(badger);

    Shape shovel;
    shovel.Use("PAINT").Tint(Wood, 1).At(LeftPaw).Beam({ 0, 0.1f, -0.25f }, { 0, -0.18f, 0.4f }, 0.014f);
    shovel.Tint(Wood * 1.4f, 1).Box({ -0.1f, -0.2f, 0.38f }, { 0.1f, -0.18f, 0.62f });
    for (const float side : BothSides)
        shovel.Beam({ side * 0.1f, -0.175f, 0.38f }, { side * 0.1f, -0.19f, 0.62f }, 0.014f);
    return Dress({ .Shirt = { 0.78f, 0.30f, 0.16f }, .Apron = Vec3f{ 0.86f, 0.76f, 0.52f }, .Hat = Hat::FlatCap, .HatColor = Soil }, shovel,
                 badger);
}

Figure MakeWatchman()
{
    constexpr Vec3f coat{ 0.14f, 0.22f, 0.50f };

    Repertoire badger = MakeBadgerRepertoire();
    TeachMoods(badger);
    TeachReacting(badger);
    TeachCatching(badger);
    TeachPatrolling(badger);

    Shape lantern;
    // The glass starts 0.2 below the paw and is 0.11 high, so it ends 0.09 below, where the roof
    // is set.
    AddLampGlass(lantern.Use("GLOW").At(LeftPaw - K_UpAxis * 0.2f), 0.045f, 0.05f, 0.11f);
    lantern.Use("PAINT").Tint(Iron, 1).Cylinder(0.058f, 0.058f, 0.015f, 6).At(LeftPaw - K_UpAxis * 0.09f).Cylinder(0.065f, 0, 0.07f, 6);
    return Dress({ .Shirt = coat, .Trousers = coat * 0.5f, .Hat = Hat::TallHat, .HatColor = coat * 0.6f }, lantern, badger);
}

Figure MakeClodThrower()
{
    constexpr Vec3f straw{ 0.88f, 0.72f, 0.30f };

    Repertoire badger = MakeBadgerRepertoire();
    TeachMoods(badger);
    TeachThrowing(badger);

    Shape basket;
    basket.Use("PAINT").Tint(straw * 0.8f, 1).At(LeftPaw + Vec3f{ 0.04f, -0.2f, 0 }).Cylinder(0.08f, 0.12f, 0.12f).Tint(Soil, 1);
    for (const Vec3f& clod : { Vec3f{ 0.05f, 0.13f, 0.02f }, { -0.04f, 0.13f, 0.04f }, { 0, 0.14f, -0.05f } })
        AddSlime(basket, clod, 0.05f);
    Figure thrower = Dress({ .Shirt = { 0.25f, 0.48f, 0.20f }, .Hat = Hat::BroadHat, .HatColor = straw }, basket, badger);
    Shape  held;
    AddSlime(held, { -0.3f, 0.34f, 0.12f }, 0.06f);
    thrower.AddRigid(held, "RIGHTHAND");
    // The part just added is the last one, so name it before adding another. The tracks from
    // TeachThrowing refer to the clod by this name.
    thrower.Skin.Parts.back().Name = HeldClod;
    return thrower;
}

Figure MakeDrover(int outfit)
{
    // `outfit` is used as the index as it is, so it must be from 0 to DroverOutfits - 1. Raising
    // that constant without a new entry here leaves a default look at the end.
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
    // The gulp falls at 1.2 / 3.5 = 0.34 of the round and the snore below at 2 / 6 = 0.33, both in
    // the stretch from 0.25 to 0.75 where InBetween holds the full pose.
    AddCry(badger.Loop(Anim::GangIdle1, 3.5f, DrinkAt), Cry::Gulp, 1.2f);
    AddCry(badger.Loop(Anim::GangIdle2, 6, NodOffAt), Cry::Snore, 2);
    TeachMoods(badger);
    TeachStarting(badger);

    Shape tankard;
    tankard.Use("PAINT").Tint(Pewter, 1).At(LeftPaw + Vec3f{ -0.02f, -0.06f, 0.09f }).Cylinder(0.055f, 0.048f, 0.13f);
    tankard.Tint({ 1, 0.97f, 0.88f }, 1).Ball({ 0, 0.13f, 0 }, { 0.052f, 0.025f, 0.052f });
    return Dress(outfits[outfit], tankard, badger);
}
