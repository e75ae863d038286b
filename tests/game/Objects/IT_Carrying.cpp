/*
 * Checks everything the hero can do with a carried thing: lift it, walk, stop, put it down, use
 * it, fly with it or lose it. A test puts things on a course, builds a pilot from it, and then
 * steers the hero while watching his states and the thing's position and opacity. What sinks,
 * falls away, bursts or lands badly must fade out and appear again where it first lay, ready to be
 * lifted once more. The course has to be complete before the pilot is built, because the pilot
 * plays what was put there.
 */
#include "Objects/IT_Carrying.h"

#include "Creatures/Player_G.h"
#include "Games/Game_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_Break.h"
#include "Pieces/Carriables.h"
#include "Pieces/Ground.h"
#include "Pieces/Hazards.h"
#include "Pieces/Pickups.h"
#include "Pieces/Slides.h"
#include "Pieces/Springs.h"
#include "Scene/ObjectDatas_K.h"
#include "Scene/World_K.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

// Where Offer puts a thing unless told otherwise. Lost things return to their first place, so many
// tests measure their distance from here.
constexpr Vec3f Ahead{ 0, 0, 0.6f };

struct Carrying : testing::Test {
    Carrying() { PutLawn(Meadow); }
    // The thing is always called "Thing", the name that IsSeen looks up.
    void Offer(Carriable thing, const Vec3f& place = Ahead) { PutCarriable(Meadow, thing, place).Named("Thing"); }

    Course Meadow;
};

// Judges by the alpha of the colour: a half faded thing already counts as gone, and one coming
// back counts only when it is fully opaque.
bool IsSeen(Pilot& pilot)
{
    return pilot.Find("Thing")->ObjectDatas->Color.w >= 1;
}

/// Lets what he carries drop there, from just above.
void DropOnto(Pilot& pilot, const Vec3f& place)
{
    // Must be fetched before LetGo, after which the mover no longer knows what he carried.
    ObjectThrow_K& load = *pilot.GetMover().GetCarried();
    pilot.GetMover().LetGo();
    load.SetPosition(place + K_UpAxis * 0.1f);
    // Without this the load would keep the speed it got when he let go and land somewhere else.
    load.GetVelocity() = {};
    // He is put back to the origin, out of the way of the falling load, so that spot must be free
    // on the course.
    pilot.GetMover().ForceState(State::Wait);
    pilot.GetMover().TeleportAndHold({ 0, 0, 0 });
    pilot.Wait(0.8f);
}

}  // namespace

TEST_F(Carrying, EveryThingIsLiftedCarriedAndPutDown)
{
    const Carriable things[] = { Carriable::Sack, Carriable::Wick,  Carriable::Flask,   Carriable::Rush,
                                 Carriable::Pail, Carriable::Flail, Carriable::Puffball };
    // The number of the kind serves as x, which gives each thing a lane of its own from z = 2,
    // where it lies, to z = 0, where it is put down.
    const auto      placeOf  = [](Carriable thing, float z) { return Vec3f{ static_cast<float>(thing), 0, z }; };
    const auto      nameOf   = [](Carriable thing) { return "Thing" + std::to_string(static_cast<int>(thing)); };
    for (const Carriable thing : things)
        PutCarriable(Meadow, thing, placeOf(thing, 2)).Named(nameOf(thing));
    Pilot pilot(Meadow);

    for (const Carriable thing : things) {
        // Clears the recorded states, so that the sequence checked below belongs to this thing
        // alone.
        pilot.Forget();
        PickUp(pilot, nameOf(thing));
        pilot.RunThrough(placeOf(thing, 1.2f));
        pilot.TakePicture("carry-" + nameOf(thing));
        CarryTo(pilot, placeOf(thing, 0));
        pilot.Wait(0.6f);

        EXPECT_THAT(pilot.GetStates(), PassesThrough(State::CarryStart, State::CarryPickUp, State::CarryWalk, State::CarryEnd,
                                                     State::CarryEndDrop, State::Wait));
        EXPECT_LT(Vec3f::Distance(pilot.Locate(nameOf(thing)), placeOf(thing, 0)), 0.25f) << nameOf(thing);
        EXPECT_NEAR(pilot.Locate(nameOf(thing)).y, 0, 0.02f);
    }
}

TEST_F(Carrying, WhoStopsWhileHeTurnsOrRunsAgainstAWallStandsStillWithIt)
{
    constexpr float hardly = 0.3f, settles = 0.5f, watched = 1;
    constexpr Vec3f wall{ 0, 0, 2.5f };

    Offer(Carriable::Rush);
    PutBlock(Meadow, wall - Vec3f{ 2, 0, 0 }, wall + Vec3f{ 2, 1, 0.2f });
    Pilot pilot(Meadow);
    PickUp(pilot, "Thing");
    // After half a second to settle, he must not walk in a single frame of the next second.
    // Looking at the state just once would miss a hero who flickers between standing and walking.
    const auto expectRest = [&](const char* how) {
        pilot.Wait(settles);
        pilot.Forget();
        pilot.Wait(watched);
        EXPECT_FALSE(pilot.WasIn(State::CarryWalk)) << how;
    };
    // He first walks backwards, so the stick goes aside or to rest while he is in motion. A tilt
    // of 0.3 must count as standing, too.
    for (const float aside : { hardly, 0.0f }) {
        pilot.GetPad().SetStick(0, -1);
        pilot.Wait(0.4f);
        pilot.GetPad().SetStick(aside, 0);
        expectRest(aside > 0 ? "with the stick hardly tilted" : "with the stick let go");
    }
    pilot.RunThrough(wall - K_ForwardAxis);
    // The end time is fixed when the lambda is created, so this simply steers against the wall for
    // one second; the limit of twice that is not reached.
    pilot.Until(
        "come to the wall", [&, end = pilot.GetTime() + watched] { return pilot.GetTime() > end; }, 2 * watched,
        [&] { pilot.Steer(K_ForwardAxis); });
    expectRest("against a wall");
}

TEST_F(Carrying, OfSeveralThingsHeTakesTheOneHeFaces)
{
    constexpr float lifted = 0.1f;

    const Vec3f ahead{ 0, 0, 0.3f };
    // One thing behind him is put down before the faced one and another after it, so taking simply
    // the first or the last in the list would fail.
    Offer(Carriable::Puffball, -ahead);
    PutCarriable(Meadow, Carriable::Puffball, ahead).Named("Faced");
    Offer(Carriable::Puffball, -ahead);
    Pilot pilot(Meadow);
    pilot.Press(Key::Context);
    pilot.Wait(1);
    EXPECT_GT(pilot.Locate("Faced").y, lifted);
}

TEST_F(Carrying, WhoTeetersOnAnEdgeTakesWhatLiesThereAndDoesNotStrike)
{
    constexpr float edge = 1, height = 1;

    PutBlock(Meadow, { -1, 0, -1 }, { 1, height, edge });
    Meadow.StartAt({ 0, height, 0 });
    // The sack lies a tenth short of the edge and slightly aside, within reach of a hero who
    // teeters there.
    Offer(Carriable::Sack, { 0.2f, height, edge - 0.1f });
    Pilot pilot(Meadow);
    pilot.Until(
        "come to the edge", [&] { return pilot.GetState() == State::NearFall; }, 4, [&] { pilot.Steer(K_ForwardAxis * 0.5f); });
    pilot.Steer({});
    pilot.Press(Key::Context);
    pilot.WaitFor(State::CarryPickUp, 1);
    EXPECT_FALSE(pilot.WasIn(State::Punch));
}

TEST_F(Carrying, ConditionsWaitUntilItIsPutDown)
{
    PutCarriable(Meadow, Carriable::Sack, Ahead).Named("Thing").Define("CONDITION_OBJECT;HIDE_O_HIDDEN Sign");
    Meadow.Mark("Sign", { 2, 0, 0 });
    Pilot pilot(Meadow);

    PickUp(pilot, "Thing");
    // The rule would hide the thing as soon as the sign is gone. It must wait while he carries the
    // thing and take effect within half a second after he has put it down.
    pilot.Find("Sign")->RemoveFromWorld(false);
    pilot.Wait(0.5f);
    ASSERT_TRUE(IsThere(pilot, "Thing"));

    PutDown(pilot);
    pilot.Wait(0.5f);
    EXPECT_FALSE(IsThere(pilot, "Thing"));
}

TEST_F(Carrying, HeStepsBackFromAWallToPutItDown)
{
    Offer(Carriable::Sack);
    PutBlock(Meadow, { -1, 0, 1.5f }, { 1, 0.6f, 1.7f });
    Pilot pilot(Meadow);

    PickUp(pilot, "Thing");
    // The target lies behind the wall, so he ends up pressed against it with no room in front. He
    // has to step back before he can put the sack down on the near side.
    pilot.SteerTo({ 0, 0, 3 });
    pilot.Wait(2);
    PutDown(pilot);
    pilot.Wait(1);

    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::CarryEndBack, State::CarryEnd, State::CarryEndDrop));
    EXPECT_LT(pilot.Locate("Thing").z, 1.5f);
}

TEST_F(Carrying, WhatHeAsksForIsInHisPawsAtOnceAndHeSoonRunsOnWithIt)
{
    constexpr float atOnce = 0.15f, soon = 0.35f;  // seconds

    for (const Carriable kind : { Carriable::Sack, Carriable::Rush })
        Offer(kind, { kind == Carriable::Rush ? 2.0f : 0, 0, 0.25f });
    Pilot pilot(Meadow);
    for (const float x : { 0.0f, 2.0f }) {
        pilot.GetMover().TeleportAndHold({ x, 0, 0 });
        pilot.Wait(0.5f);
        const float asked = pilot.GetTime();
        pilot.GetPad().Hold(Key::Context, true);
        pilot.Until(
            "hold it", [&] { return pilot.GetMover().GetCarried() != nullptr; }, atOnce);
        pilot.GetPad().Rest();
        pilot.Steer(K_ForwardAxis);
        // The time counts from the button press: if he held the thing after 0.1 s, 0.25 s remain
        // for him to start walking.
        pilot.WaitFor(State::CarryWalk, asked + soon - pilot.GetTime());
        pilot.Steer({});
    }
}

TEST_F(Carrying, AFarDropAndNettlesCostTheLoad)
{
    // The platform is 0.9 high. Falling from it must already cost him the load, before he lands.
    PutBlock(Meadow, { -1, 0, -1 }, { 1, 0.9f, 1 });
    Meadow.StartAt({ 0, 0.9f, 0 });
    Offer(Carriable::Sack, { 0, 0.9f, 0.6f });
    PutNettles(Meadow, { 0, 0, 4 });
    Pilot pilot(Meadow);

    PickUp(pilot, "Thing");
    pilot.SteerTo({ 0, 0, 3 });
    pilot.WaitFor(State::Fall);
    pilot.Steer({});
    EXPECT_FALSE(pilot.GetMover().GetCarried());

    pilot.Wait(2);
    PickUp(pilot, "Thing");
    pilot.Until(
        "be stung", [&] { return pilot.GetState() == State::Impact; }, 8,
        [&] {
            pilot.SteerTo({ 0, 0, 4 });
        });
    // The sting takes one life and the load. Picking the sack up again afterwards must not sting
    // him a second time.
    EXPECT_FALSE(pilot.GetMover().GetCarried());
    EXPECT_EQ(pilot.GetLifeLost(), 1);
    pilot.Steer({});
    pilot.Wait(2);
    PickUp(pilot, "Thing");
    EXPECT_EQ(pilot.GetLifeLost(), 1) << "it lies beside them";
}

TEST_F(Carrying, HeSkidsOverOilAndWadesThroughTreacleWithIt)
{
    Offer(Carriable::Sack);
    PutOil(Meadow, { 0, 0, 2.5f }, 1);
    PutTreacle(Meadow, { 0, 0, 5 }, 0.5f);
    Pilot                  pilot(Meadow);
    const CreaturesMove_G& hero = pilot.GetMover();
    PickUp(pilot, "Thing");

    pilot.RunThrough({ 0, 0, 2.2f });
    pilot.Steer({});
    pilot.Wait(0.5f);
    // Half a second after the stick was let go he still slides. On plain ground he would have come
    // to rest.
    EXPECT_GT(hero.Heading.z, 0.2f);

    pilot.RunThrough({ 0, 0, 5 });
    EXPECT_NEAR(hero.Heading.z, hero.GetParam(Tuning::StickySpeed), 0.02f);
    CarryTo(pilot, { 0, 0, 6.5f });
}

TEST_F(Carrying, WhatSinksComesBackOnceHeIsOutOfItsWay)
{
    Course shore;
    PutBlock(shore, { -3, -1.5f, -3 }, { 3, 0, 0.85f }, "GRASS");
    PutDeepWater(shore, { -3, -1.4f, 0.85f }, { 3, -0.1f, 4 });
    PutCarriable(shore, Carriable::Sack, Ahead).Named("Thing");
    Pilot pilot(shore);

    PickUp(pilot, "Thing");
    // The shore ends at z = 0.85, so the sack is let go about 0.12 beyond it, over the water.
    CarryTo(pilot, { 0, 0, 0.97f });
    const auto& thing    = GetAgent<IT_Carrying>(pilot, "Thing");
    float       knocking = 0;  // seconds
    // Adds up the length of all frames in which the landing sound plays. A sack that kept bouncing
    // on the water would start the sound again and again and exceed 0.3 s.
    pilot.Until(
        "see it go", [&] { return !IsSeen(pilot); }, 3, [&] { knocking += thing.IsSoundPlaying(Sound::DropOnSoft) ? pilot.GetStep() : 0; });
    EXPECT_GT(knocking, 0);
    EXPECT_LT(knocking, 0.3f) << "it falls into the water once";
    pilot.Wait(3);
    // He still stands close to where the sack first lay, so it must stay away until he has walked
    // back to the origin.
    EXPECT_FALSE(IsSeen(pilot));

    pilot.WalkTo({ 0, 0, 0 });
    pilot.Until(
        "see it again", [&] { return IsSeen(pilot); }, 2);
    EXPECT_LT(Vec3f::Distance(pilot.Locate("Thing"), Ahead), 0.02f);
}

TEST_F(Carrying, WhatLiesOnTheBottomOfAPondComesBack)
{
    // The frame rate varies along with the way the thing gets into the water, because sinking and
    // coming to rest are worked out frame by frame.
    struct {
        float Rate;
        bool  IsTossed;  // from the shore, or he falls in with it
    } constexpr cases[] = { { 30, true }, { 60, false }, { 144, true }, { 30, false }, { 144, false } };
    for (const auto& [rate, isTossed] : cases) {
        SCOPED_TRACE(testing::Message() << rate << (isTossed ? " tossed" : " with him"));
        Course shore;
        PutBlock(shore, { -3, -0.4f, -3 }, { 3, 0, 1.5f }, "GRASS");
        // From the surface at -0.06 to the bottom at -0.3 there is only 0.24 of water, so the
        // thing comes to lie on the ground.
        PutDeepWater(shore, { -3, -0.3f, 1.5f }, { 3, -0.06f, 4 });  // too shallow to sink far
        PutCarriable(shore, Carriable::Wick, Ahead).Named("Thing");
        Pilot pilot(shore, { .FramesPerSecond = rate });

        PickUp(pilot, "Thing");
        if (isTossed) {
            CarryTo(pilot, { 0, 0, 1.65f });
        } else {
            pilot.Until(
                "fall in", [&] { return pilot.GetState() == State::ImpactWater; }, 5,
                [&] {
                    pilot.SteerTo({ 0, 0, 3 });
                });
            pilot.Steer(-K_ForwardAxis);
        }
        EXPECT_FALSE(pilot.GetMover().GetCarried());
        pilot.Until(
            "see it go", [&] { return !IsSeen(pilot); }, 5);
        pilot.WalkTo({ 0, 0, -0.3f });
        pilot.Until(
            "see it again", [&] { return IsSeen(pilot); }, 5);
        EXPECT_LT(Vec3f::Distance(pilot.Locate("Thing"), Ahead), 0.02f);
        // Being visible is not enough: it must also let itself be lifted again.
        PickUp(pilot, "Thing");
    }
}

TEST_F(Carrying, OddThingsAndDefinesLeaveNumbers)
{
    // Numbers at the limit of a float, negative sizes, an unknown word and kinds that do not go
    // together, one set for each object.
    const char* const defines[] = { "FLY;FLYCOEFGRAVITY 3e38", "FLY;FLYCOEFGRAVITY -3e38", "BATON -1e30;COEFRAYON 1e30;WHAT",
                                    "BATON;HIDE;FLY;CHILI;SMALL;TT", "CHILI -1 1e30;ANYDIRECTION" };
    ::Setup           setup;
    for (size_t i = 0; i < std::size(defines); ++i) {
        const std::string object = "ODD" + std::to_string(i);  // without any sphere
        const float       x      = 2.0f * static_cast<float>(i);
        Meadow.AddProp(object, Shape().Use("STONE").Box({ -0.05f, 0, -0.05f }, { 0.05f, 0.15f, 0.05f }), { .Defines = defines[i] });
        Meadow.Put(object, { x, 0, 1 });
        // Rising air over each thing brings those defined to fly into play.
        PutUpdraft(Meadow, { x, 0, 1 }, { 1, 1, 1 }, 7);
        setup.Lines += "CloneClass " + object + " IT_Carrying\n";
    }
    Pilot        pilot(Meadow, setup);
    std::mt19937 dice(1);

    for (size_t i = 0; i < std::size(defines); ++i) {
        SCOPED_TRACE(defines[i]);
        const std::string object = "ODD" + std::to_string(i);
        pilot.Wait(1);  // he may still tumble from the last one
        pilot.GetMover().ForceState(State::Wait);
        pilot.GetMover().TeleportAndHold(pilot.Locate(object) - K_ForwardAxis * 0.1f);
        pilot.Wait(0.1f);
        pilot.Forget();
        pilot.Press(Key::Context);
        pilot.WaitFor(State::CarryPickUp, 1);
        pilot.Steer(K_ForwardAxis);
        pilot.Wait(1.5f);
        // A NaN compares false with everything, so this check fails for lost numbers as well as
        // for a hero or thing flung far away. ASSERT_LT leaves just the lambda, not the test.
        pilot.Fumble(3, dice, [&] { ASSERT_LT(pilot.GetPosition().GetNorm() + pilot.Locate(object).GetNorm(), 200); });
    }
}

TEST_F(Carrying, NoRayMeetsAStickInHisHand)
{
    Offer(Carriable::Flail);
    Pilot      pilot(Meadow);
    // Sends 64 rays through the thing, 0.1 radians apart, which makes 6.4 and so a little more
    // than a full circle. Each starts 0.3 before the centre and ends 0.3 behind it. A ray counts
    // only if the thing itself is what it meets.
    const auto isMet = [&] {
        const Vec3f centre = pilot.Locate("Thing") + K_UpAxis * 0.02f;
        for (int i = 0; i < 64; ++i) {
            const Vec3f    way = Quat::SetAxisAngle(0.1f * static_cast<float>(i), K_UpAxis).RotateVec3(K_ForwardAxis);
            CollisionHit_K hit;
            if (pilot.GetMover().GetNode()->GetWorld()->QueryRay({ centre - way * 0.3f, 0.6f, way }, hit,
                                                                 { SurfaceFlag::Solid, HitKind::Solids }, {})
                && hit.Node == pilot.Find("Thing"))
                return true;
        }
        return false;
    };
    EXPECT_TRUE(isMet());
    PickUp(pilot, "Thing");
    EXPECT_FALSE(isMet());
    PutDown(pilot);
    pilot.Wait(1);
    EXPECT_TRUE(isMet());

    PickUp(pilot, "Thing");
    // Resetting while he holds the stick must both bring it back to its place and make it solid
    // again.
    pilot.GetHero().GetGame()->Reset();
    pilot.Wait(0.5f);
    EXPECT_LT(Vec3f::Distance(pilot.Locate("Thing"), Ahead), 0.02f);
    EXPECT_TRUE(isMet());
}

TEST_F(Carrying, WhatIsDisposedOfLeavesHisHands)
{
    Offer(Carriable::Sack);
    Pilot pilot(Meadow);
    PickUp(pilot, "Thing");
    pilot.WalkTo({ 0, 0, 2 });

    // The thing goes without him letting go, so his mover has to notice at once that its load is
    // gone and leave the carrying states.
    pilot.GetHero().SendMessage(MsgDisposeNow, *pilot.Find("Thing")->AgentHdl.Get());
    pilot.WaitFor(State::Wait, 0.1f);
    EXPECT_FALSE(pilot.GetMover().GetCarried());
    pilot.Until(
        "see it at its place", [&] { return IsSeen(pilot); }, 4);
    EXPECT_LT(Vec3f::Distance(pilot.Locate("Thing"), Ahead), 0.02f);
}

TEST_F(Carrying, WhatComesToRestOnAToadstoolComesBack)
{
    Offer(Carriable::Sack);
    PutToadstool(Meadow, { 0, 0, 2 });
    Pilot pilot(Meadow);

    PickUp(pilot, "Thing");
    // It lands on the cap and not on the ground. Such a thing must not stay there but fade and
    // return.
    DropOnto(pilot, { 0, 0.1f, 2 });
    pilot.Until(
        "see it go", [&] { return !IsSeen(pilot); }, 3);
    pilot.Until(
        "see it again", [&] { return IsSeen(pilot); }, 4);
    EXPECT_LT(Vec3f::Distance(pilot.Locate("Thing"), Ahead), 0.02f);
}

TEST_F(Carrying, WhatLiesOnAThingHopsOffWhenThatIsLifted)
{
    Offer(Carriable::Pail);
    PutCarriable(Meadow, Carriable::Sack, { 1, 0, 0.6f }).Named("Rider");
    Pilot pilot(Meadow);
    PickUp(pilot, "Rider");
    DropOnto(pilot, Ahead + K_UpAxis * 0.2f);
    // More than 0.03 above the ground shows that the sack really rests on the pail, without which
    // the rest of the test would prove nothing.
    const float stacked = pilot.Locate("Rider").y;
    ASSERT_GT(stacked, 0.03f);

    PickUp(pilot, "Thing");
    pilot.WalkTo({ 0, 0, 2 });
    EXPECT_LT(pilot.Locate("Rider").y, stacked - 0.02f);
    EXPECT_GT(pilot.GetDistanceTo("Rider"), 0.5f) << "it may have come down on him, and fallen off on the way";
}

TEST_F(Carrying, WhatFallsIntoAPitComesBack)
{
    Course chasm;
    PutBlock(chasm, { -3, -0.8f, -3 }, { 3, 0, 1.5f }, "GRASS");
    PutPit(chasm, { 0, -3, 3 }, { 8, 2, 8 });
    PutCarriable(chasm, Carriable::Sack, Ahead).Named("Thing");
    Pilot pilot(chasm);

    PickUp(pilot, "Thing");
    // The ground ends at z = 1.5, so the sack drops past the edge while he stays on it. Its fall
    // into the pit must cost him no life.
    CarryTo(pilot, { 0, 0, 1.62f });
    pilot.Until(
        "see it go", [&] { return !IsSeen(pilot); }, 4);
    pilot.WalkTo({ 0, 0, 0 });
    pilot.Until(
        "see it again", [&] { return IsSeen(pilot); }, 4);
    EXPECT_LT(Vec3f::Distance(pilot.Locate("Thing"), Ahead), 0.02f);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST_F(Carrying, WhatFallsWhereThereIsNoGroundComesBack)
{
    Course island;
    PutBlock(island, { -2, -0.4f, -2 }, { 2, 0, 1.5f }, "GRASS");
    PutCarriable(island, Carriable::Sack, Ahead).Named("Thing");
    Pilot pilot(island);

    PickUp(pilot, "Thing");
    DropOnto(pilot, { 0, 0, 3 });
    // The distance is needed as well, since the thing stays visible at first while it falls, three
    // metres away from him. Opacity alone would end the wait at once.
    pilot.Until(
        "see it again", [&] { return IsSeen(pilot) && pilot.GetDistanceTo("Thing") < 1; }, 12);
    EXPECT_LT(Vec3f::Distance(pilot.Locate("Thing"), Ahead), 0.02f);
}

TEST_F(Carrying, WhatLiesOnACrateFallsWhenThatBreaks)
{
    constexpr Vec3f place{ 1, 0, 1 };
    Offer(Carriable::Sack);
    PutCrate(Meadow, place).Named("Crate");
    Pilot pilot(Meadow);

    PickUp(pilot, "Thing");
    DropOnto(pilot, place + K_UpAxis * 0.2f);
    ASSERT_GT(pilot.Locate("Thing").y, 0.15f);
    // Breaks the crate directly, with the hero at a distance, so nothing but the loss of its
    // support sets the sack in motion. The cast relies on crates being of the class IT_Break.
    static_cast<IT_Break&>(*pilot.Find("Crate")->AgentHdl.Get()).Break(false);
    pilot.Wait(1.5f);
    EXPECT_TRUE(IsThere(pilot, "Thing"));
    EXPECT_NEAR(pilot.Locate("Thing").y, 0, 0.03f);
    PickUp(pilot, "Thing");
}

TEST_F(Carrying, APailBreaksInHisPlaceAndComesBack)
{
    Offer(Carriable::Pail);
    Pilot pilot(Meadow);
    PickUp(pilot, "Thing");
    pilot.WalkTo({ 0, 0, 2 });
    // No button is pressed: standing still with the pail is enough to make him hide.
    pilot.WaitFor(State::CarryHide);
    pilot.Wait(0.5f);
    pilot.TakePicture("carry-hidden");

    pilot.GetMover().MoveFlags.Set(MoveFlag::EnemyHit);  // as a bite does
    // The pail takes the bite for him. He stands free within a tenth of a second, the pail is gone
    // and no life is lost.
    pilot.WaitFor(State::Wait, 0.1f);
    EXPECT_FALSE(IsSeen(pilot));
    pilot.Wait(2.5f);

    EXPECT_EQ(pilot.GetLifeLost(), 0);
    EXPECT_TRUE(IsSeen(pilot));
    EXPECT_LT(Vec3f::Distance(pilot.Locate("Thing"), Ahead), 0.02f);
    PickUp(pilot, "Thing");
}

TEST_F(Carrying, AShieldHoldsAgainstBitesButNotBlasts)
{
    Offer(Carriable::Cauldron);
    Pilot pilot(Meadow);
    PickUp(pilot, "Thing");

    pilot.GetMover().MoveFlags.Set(MoveFlag::EnemyHit);
    pilot.Wait(0.2f);
    // Unlike the pail, the cauldron survives the bite and he stays hidden under it. The blast
    // below gets through all the same.
    EXPECT_EQ(pilot.GetState(), State::CarryHide);
    pilot.GetMover().MoveFlags.Set(MoveFlag::BlastHit);
    pilot.WaitFor(State::Impact, 0.1f);
}

TEST_F(Carrying, TheFlailBreaksACrate)
{
    Offer(Carriable::Flail);
    PutCrate(Meadow, { 0, 0, 2 }).Named("Crate");
    Pilot pilot(Meadow);

    PickUp(pilot, "Thing");
    // Stops 0.4 short of the crate, close enough for the flail to reach it.
    pilot.WalkTo("Crate", 0.4f);
    pilot.Press(Key::Context, 0.17f);
    pilot.TakePicture("carry-strike");
    // Waits until the strike is over and he stands with the flail again, so it is still in his
    // hands after use.
    pilot.WaitFor(State::CarryWait);

    EXPECT_TRUE(pilot.WasIn(State::CarryUseStick));
    EXPECT_TRUE(pilot.Find("Crate")->Flags.Has(NodeFlag::OutOfWorld));
}

TEST_F(Carrying, APuffballKeepsItsFirstFuseAndHurtsWhoHoldsIt)
{
    Offer(Carriable::Puffball);
    Pilot pilot(Meadow);
    PickUp(pilot, "Thing");
    CarryTo(pilot, { 0, 0, 2 });
    // The fuse counts from the first time he puts it down. He lifts it, puts it down and lifts it
    // again, yet it must burst 4.8 s after this moment, give or take 0.2; a fuse lit anew would
    // burst later.
    const float lit = pilot.GetTime();
    pilot.Wait(0.5f);
    PickUp(pilot, "Thing");
    PutDown(pilot);
    pilot.Wait(0.5f);
    PickUp(pilot, "Thing");

    pilot.WaitFor(State::Impact);
    EXPECT_NEAR(pilot.GetTime() - lit, 4.8f, 0.2f);
    pilot.Wait(0.2f);
    pilot.TakePicture("carry-burst");
    EXPECT_EQ(pilot.GetLifeLost(), 1);
    pilot.Until(
        "see it again", [&] { return IsSeen(pilot); }, 4);
}

TEST_F(Carrying, ThistledownHoldsWhoRestsInRisingAir)
{
    PutBlock(Meadow, { -1, 0, -1 }, { 1, 1.2f, 1 });
    PutUpdraft(Meadow, { 0, 0, 2.1f }, { 2, 3.5f, 1.8f }, 7);
    Meadow.StartAt({ 0, 1.2f, 0 });
    Offer(Carriable::Thistledown, { 0, 1.2f, 0.6f });
    Pilot pilot(Meadow);

    PickUp(pilot, "Thing");
    pilot.RunThrough({ 0, 0, 1.8f });
    pilot.Steer({});
    // Eight seconds without steering must leave him in the air, and so must a press on Search with
    // three more seconds after it.
    pilot.Wait(8);
    EXPECT_EQ(pilot.GetState(), State::Fly);
    pilot.Press(Key::Search);
    pilot.Wait(3);
    EXPECT_EQ(pilot.GetState(), State::Fly);
    FlyTo(pilot, Vec3f{ 0, 0, 5 });
}

TEST_F(Carrying, ThistledownCarriesHimOverAGapAndUp)
{
    PutBlock(Meadow, { -1, 0, -1 }, { 1, 1.2f, 1 });
    // The far block is 0.2 higher than the one he starts from, with a gap of 2 between them, so he
    // needs the rising air to get onto it.
    PutBlock(Meadow, { -1, 0, 3 }, { 1, 1.4f, 5 }).Named("Far");
    PutUpdraft(Meadow, { 0, 0, 2.1f }, { 2, 3.5f, 1.8f }, 7);
    Meadow.StartAt({ 0, 1.2f, 0 });
    Offer(Carriable::Thistledown, { 0, 1.2f, 0.6f });
    Pilot pilot(Meadow);

    PickUp(pilot, "Thing");
    pilot.Press(Key::Context);  // once too often
    pilot.Wait(0.5f);
    pilot.RunThrough({ 0, 0, 1.8f });
    pilot.TakePicture("carry-fly");
    FlyTo(pilot, "Far");

    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::CarryWalk, State::Fly, State::FlyLand, State::Wait));
    EXPECT_NEAR(pilot.GetPosition().y, 1.4f, 0.03f);
    // Landing ends the flight and takes the thistledown from him, and it soon appears again for
    // another try.
    EXPECT_FALSE(pilot.GetMover().GetCarried());
    pilot.Until(
        "see it again", [&] { return IsSeen(pilot); }, 4);
}
