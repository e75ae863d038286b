/*
 * Drives the nose in small built courses: which target it picks, how its trail runs there along
 * the ways laid out, how the view turns to it and what the stick means meanwhile. Ways, obstacles
 * and marks go into a Course first; a Pilot is then made from it, waits for play and works keys
 * and stick. Results are read from the hero, the camera and the nose object behind Smells().
 * Height is y, and a hero who starts unturned has +z ahead of him, so goals with a negative z lie
 * at his back.
 */
#include "Guidance/Smell_G.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Pieces/Bodies.h"
#include "Pieces/Carriables.h"
#include "Pieces/Climbing.h"
#include "Pieces/Enemies.h"
#include "Pieces/Flocks.h"
#include "Pieces/Missions.h"
#include "Pieces/Springs.h"
#include "Pieces/Trails.h"
#include "Pieces/Waypoints.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Climbing.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/Riding.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

// Looked up anew at each call, so no test carries a reference over from one Pilot to the next.
Smell_G& Smells()
{
    return *ScriptMgr().Smells.Get();
}

// Asks the renderer, not the nose: the tint can still be near its height when the picture is no
// longer blue, so the two are checked apart.
bool IsViewBlue()
{
    return gData.MainRdr->Flags.Has(RenderFlag::Sonar);
}

// Leaves the key down, so the caller has to release it before the next sniff. The seconds count
// from the moment he is in SmelloSearch, not from the press. On a perch or a ball he keeps his own
// state while he smells, so this wait would not be met there and those tests hold the key
// themselves.
void Sniff(Pilot& pilot, float seconds)
{
    pilot.Hold(Key::Search);
    pilot.WaitFor(State::SmelloSearch, 1);
    pilot.Wait(seconds);
}

}  // namespace

// The way by x = 1.6 is 1.89 + 1 + 1.89 = 4.77 long, the one by x = -3.5 is 3.64 + 1 + 3.64 =
// 8.28. A length within 0.4 of 4.8 thus tells which of them was taken.
TEST(Nose, LeadsAroundAWallByTheShorterWayAndTurnsTheCameraThere)
{
    Course course;
    PutLawn(course);
    PutBlock(course, { -3, 0, 1.2f }, { 1, 0.5f, 1.4f }, "BRICKS");
    PutErrand(course, { 0, 0, 3 }, Errand::Reach, { 0, 0, 5 });
    AddWays(course, { { {}, { 1.6f, 0, 1 }, { 1.6f, 0, 2 }, { 0, 0, 3 } }, { {}, { -3.5f, 0, 1 }, { -3.5f, 0, 2 }, { 0, 0, 3 } } });
    Pilot pilot(course);
    WaitForPlay(pilot);
    // Asked before the first sniff, so the answer cannot lean on a trail that has been shown
    // already.
    EXPECT_GT(Smells().FindNextBend().value_or(Vec3f()).x, 1.3f) << "the radar leads round it, too";

    Sniff(pilot, 2);
    pilot.TakePicture("nose");

    const SmellTrail& trail = Smells().GetTrail();
    ASSERT_NEAR(trail.GetLength(), 4.8f, 0.4f);
    // Points go by their share of the length. Half of 4.77 is 2.39, which is half a unit into the
    // middle leg, near (1.6, 0, 1.5).
    EXPECT_GT(trail.GetPoint(0.5f).x, 1.4f);
    EXPECT_LT(Vec3f::Distance(trail.GetPoint(1), { 0, 0, 3 }), 0.01f);
    // The first leg points along (1.6, 0, 1), which makes 0.85 in x at length 1. The eye has to
    // move the other way, to negative x, to look along that leg from behind him.
    EXPECT_GT(pilot.GetHero().GetSmellDirection().value_or(Vec3f()).x, 0.7f);
    EXPECT_LT(pilot.GetEye().x, -0.2f);

    pilot.Release(Key::Search);
    pilot.WaitFor(State::Wait, 0.1f);
    pilot.Wait(0.1f);
    // The direction belongs to the search: once that ends it is empty, not left at its last value.
    EXPECT_FALSE(pilot.GetHero().GetSmellDirection());
}

TEST(Nose, OnePressTurnsTheViewAllTheWayAlsoInACorner)
{
    constexpr Vec3f goal{ 0, 0, 4 }, corner{ -0.25f, 0, 0.25f };

    Course course;
    PutLawn(course);
    PutErrand(course, goal, Errand::Reach, { 0, 0, 5 });
    PutBlock(course, { -0.6f, 0, 0 }, { 0.3f, 0.5f, 1.2f }, "BRICKS");
    PutBlock(course, { 0, 0, 0.6f }, { 1.2f, 0.5f, 0.3f }, "BRICKS");
    AddWays(course, { { {}, { 1.4f, 0, 0 }, { 1.4f, 0, 2 }, goal } });
    Pilot pilot(course);
    WaitForPlay(pilot);

    for (const float heading : { 0.0f, K_Pi / 2, K_Pi, -K_Pi / 2 }) {
        // Put back with a fresh camera for each heading, so the four quarter turns give the view a
        // different angle to cover each time.
        pilot.GetMover().TeleportOriented(corner, Quat::SetAxisAngle(heading, K_UpAxis));
        pilot.GetHero().ResetCamera();
        pilot.Wait(0.5f);
        pilot.Press(Key::Search, 0.1f);
        // Read right after the press, so the view is held against the way he smelled then. The two
        // seconds that follow pass without the key.
        const Vec3f way = Smells().GetTrail().PointAhead(corner) - corner;
        pilot.Wait(2);
        pilot.TakePicture("corner");
        const Vec3f view = gData.MainRdr->GetViewport(0).GetCamera()->GetDirection();
        // A cosine of 0.97 allows about 14 degrees. Both directions are flattened, as the camera's
        // tilt has no part in this.
        EXPECT_GT(FlatDirection(way).DotProduct(FlatDirection(view)), 0.97f) << "from " << heading;
        EXPECT_FALSE(pilot.GetHero().GetSmellDirection());
    }
}

// Makes 18 courses: three goals, three frame rates, standing and running. The last goal is almost
// straight behind him and asks for the longest turn. A turn reckoned per frame instead of per
// second would come out slower at 30 than at 144.
TEST(Nose, ShowsTheTrailAtOnceAlsoToWhoRuns)
{
    constexpr float atOnce = 0.5f, sees = 0.9f;  // seconds, a cosine

    for (const Vec3f& goal : { Vec3f{ 4, 0, 0 }, { -3, 0, -4 }, { 0.3f, 0, -5 } })
        for (const float rate : { 30.0f, 60.0f, 144.0f })
            for (const float runs : { 0.0f, 1.0f }) {
                SCOPED_TRACE(testing::Message() << goal.x << " at " << rate << (runs > 0 ? ", running" : ""));
                Course course;
                PutLawn(course, 12);
                PutErrand(course, goal, Errand::Reach, goal * 1.2f);
                AddWays(course, { { {}, goal / 2, goal } });
                Pilot pilot(course, { .FramesPerSecond = rate });
                WaitForPlay(pilot);
                pilot.GetPad().SetStick(0, runs);
                pilot.Wait(0.4f);
                // The clock starts before the key goes down, so the time the nose takes to react
                // is part of the half second.
                const float asked = pilot.GetTime();
                pilot.Hold(Key::Search);
                // The last argument works the key during the wait and lets it go after 0.15 s, so
                // this is a short press. The wait may last 3 s, far more than is allowed, so a
                // view that comes late fails on its measured time below.
                pilot.Until(
                    "see it",
                    [&] {
                        // The bearing is taken from where he is now, since he may be running; 0.9
                        // lets the view be about 26 degrees off.
                        const Vec3f view = gData.MainRdr->GetViewport(0).GetCamera()->GetDirection();
                        return FlatDirection(view).DotProduct(FlatDirection(goal - pilot.GetPosition())) > sees;
                    },
                    3, [&] { pilot.GetPad().Hold(Key::Search, pilot.GetTime() < asked + 0.15f); });
                EXPECT_LT(pilot.GetTime() - asked, atOnce);
            }
}

// Forward is meant as the view has it, and the view is turning round, so he has to end up running
// back to the goal. Had forward kept its first meaning, he would run off to +z and the product
// would be negative.
TEST(Nose, TurnsTheViewOnWhileHeRunsAhead)
{
    const Vec3f goal{ 1, 0, -4 };

    Course course;
    PutLawn(course);
    PutErrand(course, goal, Errand::Reach, goal * 1.5f);
    AddWays(course, { { {}, goal / 2, goal } });
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.Press(Key::Search, 0.1f);
    pilot.GetPad().SetStick(0, 1);
    pilot.Wait(2);

    EXPECT_GT(FlatDirection(pilot.GetMover().GetVelocity()).DotProduct(FlatDirection(goal - pilot.GetPosition())), 0.8f);
}

// A stick pushed forward while the view still turns means the end of that turn, not the direction
// the view happens to have in that frame.
TEST(Nose, WhoSetsOffAheadMeansTheTrailThatTheViewIsTurningTo)
{
    constexpr float nearlyThere = 0.9f;  // cosine

    for (const Vec3f& goal : { Vec3f{ 8, 0, 0 }, { -3, 0, -8 } }) {
        for (const float rate : { 30.0f, 144.0f }) {
            SCOPED_TRACE(testing::Message() << goal.x << " at " << rate);
            Course course;
            PutLawn(course, 12);
            PutErrand(course, goal, Errand::Reach, goal * 1.2f);
            AddWays(course, { { {}, goal / 2, goal } });
            Pilot pilot(course, { .FramesPerSecond = rate });
            WaitForPlay(pilot);

            pilot.Press(Key::Search, 0.1f);
            pilot.GetPad().SetStick(0, 1);
            pilot.Wait(0.4f);
            // After 0.4 s he has hardly left the start, so the bearing from there will do. After
            // two seconds it has to be taken from where he is.
            EXPECT_GT(FlatDirection(pilot.GetMover().GetVelocity()).DotProduct(FlatDirection(goal)), nearlyThere);
            pilot.Wait(1.6f);
            EXPECT_GT(FlatDirection(pilot.GetMover().GetVelocity()).DotProduct(FlatDirection(goal - pilot.GetPosition())), nearlyThere);
            // The camera's direction is not flattened here, so turn and tilt together have to stay
            // within about 26 degrees.
            EXPECT_GT(gData.MainRdr->GetViewport(0).GetCamera()->GetDirection().DotProduct(FlatDirection(goal - pilot.GetPosition())),
                      nearlyThere);
        }
    }
}

// A log leaves him two ways to go, so his choice can be read off z. The same push forward that
// first takes him out beyond z = 2 has to bring him back after the press, towards the scent at z =
// -2.
TEST(Nose, WhoSetsOffAheadOnALogMeansTheTrailThatTheViewIsTurningTo)
{
    for (const float setsOff : { 0.0f, 0.15f, 0.3f }) {
        SCOPED_TRACE(setsOff);
        Course course;
        PutLawn(course);
        PutBeam(course, { 0, 0.2f, 0.4f }, { 0, 0.2f, 4 }).Named("Log");
        course.Mark("SMELLO", { 0, 0, -2 }).Define("CONDITION_OBJECT");
        // The way on the ground and the one over the log meet at the origin; that joint is what
        // connects him to the scent.
        AddWays(course, { { { 0, 0, -2 }, {} } }, {}, { { {}, { 0, 0.2f, 0.4f }, { 0, 0.2f, 4 } } });
        Pilot pilot(course);
        WaitForPlay(pilot);
        JumpOnto(pilot, "Log");
        pilot.GetPad().SetStick(0, 1);
        pilot.Until("be on its way", [&] { return pilot.GetPosition().z > 2; });
        // The stick is let go first, so the push after the press is a new one and not the old one
        // going on.
        pilot.GetPad().Rest();
        pilot.Wait(0.5f);

        const float from = pilot.GetPosition().z;
        pilot.Press(Key::Search, 0.1f);
        pilot.Wait(setsOff);
        pilot.GetPad().SetStick(0, 1);
        pilot.Wait(1);
        EXPECT_LT(pilot.GetPosition().z, from - 0.3f);
    }
}

// The counterpart to setting off at once: half a second after the press he has had a look, and
// forward now means what he saw.
TEST(Nose, WhoLooksRoundFirstRunsWhereHeSees)
{
    constexpr float sees = 0.9f;  // cosine

    Course course;
    PutLawn(course, 12);
    PutErrand(course, { 0.5f, 0, -8 }, Errand::Reach, { 0.7f, 0, -11 });
    AddWays(course, { { {}, { 0.25f, 0, -4 }, { 0.5f, 0, -8 } } });
    for (const float rate : { 30.0f, 144.0f }) {
        SCOPED_TRACE(rate);
        Pilot pilot(course, { .FramesPerSecond = rate });
        WaitForPlay(pilot);
        pilot.Press(Key::Search, 0.1f);
        pilot.Wait(0.5f);
        // Taken before the stick moves. His run and the view are both held against this one
        // direction a second later, so neither may drift from it by more than about 26 degrees.
        const Vec3f ahead = FlatDirection(gData.MainRdr->GetViewport(0).GetCamera()->GetDirection());
        pilot.GetPad().SetStick(0, 1);
        pilot.Wait(1);
        EXPECT_GT(FlatDirection(pilot.GetMover().GetVelocity()).DotProduct(ahead), sees);
        EXPECT_GT(gData.MainRdr->GetViewport(0).GetCamera()->GetDirection().DotProduct(ahead), sees);
    }
}

TEST(Nose, LetsGoOfWhoSteersThoughHeHoldsTheKey)
{
    constexpr float atOnce = 0.15f, glance = 0.6f;  // seconds

    Course course;
    PutLawn(course);
    PutErrand(course, { 0, 0, 4 }, Errand::Reach, { 0, 0, 5 });
    AddWays(course, { { {}, { 0, 0, 4 } } });
    Pilot      pilot(course);
    const auto runs = [&] { return pilot.GetMover().GetVelocity().GetNorm() > 0.5f; };
    WaitForPlay(pilot);
    pilot.Hold(Key::Search);
    pilot.Wait(1);
    EXPECT_EQ(pilot.GetState(), State::SmelloSearch);
    // The key is still down, so the stick alone has to get him running, within 0.15 s.
    pilot.GetPad().SetStick(0, 1);
    pilot.Until("run", runs, atOnce);
    pilot.Release(Key::Search);
    pilot.Wait(0.3f);
    pilot.Hold(Key::Search);  // while he runs
    // From here on neither key nor stick changes. The new press has to stop him within 0.6 s
    // though the stick is forward, and then the sniff has to end within another 0.6 s though the
    // key is down.
    pilot.Until(
        "stop for a sniff", [&] { return pilot.GetState() == State::SmelloSearch; }, glance);
    pilot.Until("run on", runs, glance);
}

TEST(Nose, WhoRunsAsideGoesWhereThePictureShowed)
{
    constexpr float aside = 25 * K_Pi / 180;  // as far as his own run turns the view meanwhile

    Course course;
    PutLawn(course);
    PutErrand(course, { 8, 0, 0 }, Errand::Reach, { 12, 0, 0 });
    AddWays(course, { { {}, { 4, 0, 0 }, { 8, 0, 0 } } });
    Pilot pilot(course);
    WaitForPlay(pilot);

    // The stick is kept as a vector, with x for sideways and z for forward.
    for (const Vec3f& stick : { Vec3f{ -1, 0, 0 }, { -0.7f, 0, 0.7f }, { 1, 0, 0 } }) {
        pilot.GetMover().TeleportOriented({}, {});
        pilot.GetHero().ResetCamera();
        pilot.Wait(2);
        pilot.Press(Key::Search, 0.15f);
        pilot.Wait(0.3f);
        const Vec3f ahead = FlatDirection(gData.MainRdr->GetViewport(0).GetCamera()->GetDirection());
        // Looking along +z, ahead.Cross(K_UpAxis) is -x, his right-hand side. With the trail going
        // to +x the view looks there, and right becomes +z: a stick of x = 1 should send him to
        // +z, one of x = -1 to -z.
        const Vec3f shown = ahead * stick.z + ahead.Cross(K_UpAxis) * stick.x;
        pilot.GetPad().SetStick(stick.x, stick.z);
        pilot.Wait(0.4f);
        EXPECT_LT(std::abs(YawBetween(shown, FlatDirection(pilot.GetMover().GetVelocity()))), aside) << stick.x << " " << stick.z;
        pilot.GetPad().Rest();
    }
}

TEST(Nose, HearsWhoAsksForItWhileHeStillRuns)
{
    Course course;
    PutLawn(course);
    PutErrand(course, { -3, 0, 1 }, Errand::Reach, { 0, 0, 5 });
    AddWays(course, { { {}, { -3, 0, 1 } } });
    Pilot pilot(course);
    WaitForPlay(pilot);

    for (const float pause : { 0.0f, 0.1f, 0.2f, 0.3f }) {
        pilot.GetMover().TeleportOriented({}, {});
        pilot.Wait(0.5f);
        pilot.RunThrough({ 0, 0, 1 });
        // Drops the states noted so far, else the count below would find the searches of earlier
        // passes, too.
        pilot.Forget();
        pilot.Press(Key::Search);  // the first time before he lets the stick go
        pilot.Wait(pause / 2);
        pilot.Steer({});
        pilot.Wait(1);
        EXPECT_THAT(pilot.GetStates(), PassesThrough(State::SmelloSearch, State::Wait)) << "after " << pause;
        // A press during the run must neither get lost nor be answered twice, once while he slows
        // down and again when he stands.
        EXPECT_EQ(std::ranges::count(pilot.GetStates(), State::SmelloSearch), 1);
        EXPECT_GT(Smells().GetTint(), 0);
    }
}

TEST(Nose, CrossesAnOpenFieldWithoutADetour)
{
    constexpr Vec3f goal{ 2.7f, 0, 4.5f }, pond{ -1, 0, 2 };

    Course course;
    PutLawn(course);
    PutErrand(course, goal, Errand::Reach, { 0, 0, 5 });
    // The field comes from a function that returns the place for a point he can walk on and
    // nothing for one in the pond, here within 1 of its middle.
    AddWays(course, {}, { { { -5, -5 }, { 5, 5 }, [&](float x, float z) {
                               const Vec3f place{ x, 0, z };
                               return Vec3f::Distance(place, pond) > 1 ? std::optional(place) : std::nullopt;
                           } } });
    Pilot pilot(course);
    WaitForPlay(pilot);

    Sniff(pilot, 0.3f);
    // The straight line is 5.25 long and passes the pond's middle at 1.9, so nothing is in its way
    // and the limit is 5.77. A trail in steps along the axes would take 2.7 + 4.5 = 7.2.
    EXPECT_LT(Smells().GetTrail().GetLength(), 1.1f * goal.GetNorm());

    pilot.Release(Key::Search);
    pilot.WaitFor(State::Wait);
    // From here the straight line would pass the pond's middle at 0.53, so now the trail has to
    // bend. The check asks for 0.9 and not 1, as it may cut a little between the field's points.
    pilot.GetMover().TeleportOriented({ -2.5f, 0, 0 }, {});
    Sniff(pilot, 0.3f);
    for (const float share : { 0.25f, 0.5f, 0.75f })
        EXPECT_GT(Vec3f::Distance(Smells().GetTrail().GetPoint(share), pond), 0.9f) << "round the pond";
}

TEST(Nose, LeadsRoundASundewAndRoundAnts)
{
    // Static, because the lambdas that put the danger become plain function pointers and cannot
    // capture anything.
    static constexpr Vec3f goal{ 0, 0, 3 }, danger{ 0.1f, 0, 1 };

    // Two lambdas have two types. The plus turns both into the same pointer type, without which
    // the braces would not form one list.
    for (void (*const put)(Course&) : { +[](Course& course) { PutSundew(course, danger); },
                                        +[](Course& course) {
                                            PutAnts(course, danger, { 0.5f, 0.3f, 0.5f }, 4);
                                        } }) {
        Course course;
        PutLawn(course);
        PutErrand(course, goal, Errand::Reach, { 0, 0, 5 });
        put(course);
        // The straight way would pass the danger at 0.1; the field has a hole of 0.45 round it.
        // Asking for 0.35 below leaves the trail 0.1 to cut corners.
        AddWays(course, {}, { { { -3, -1 }, { 3, 4 }, [&](float x, float z) {
                                   const Vec3f place{ x, 0, z };
                                   return Vec3f::Distance(place, danger) > 0.45f ? std::optional(place) : std::nullopt;
                               } } });
        Pilot pilot(course);
        WaitForPlay(pilot);

        Sniff(pilot, 0.3f);
        // Stops here if there is no trail, for the distances along an empty one would tell
        // nothing.
        ASSERT_GT(Smells().GetTrail().GetLength(), 2);
        for (float share = 0; share < 1; share += 0.05f)
            EXPECT_GT(Vec3f::Distance(Smells().GetTrail().GetPoint(share), danger), 0.35f);
    }
}

TEST(Nose, TintsTheViewWithoutATargetOnlyForAsLongAsHeSniffedAndEndsWithAPause)
{
    Course course;
    PutLawn(course);
    Pilot pilot(course);
    WaitForPlay(pilot);

    // A sniff of 0.625 s gives a quarter of the tint, and the light is then down by half as much,
    // an eighth.
    Sniff(pilot, 0.625f);
    EXPECT_NEAR(Smells().GetTint(), 0.25f, 0.03f);
    EXPECT_NEAR(gData.MainRdr->GetLightScale(), 0.875f, 0.02f);
    EXPECT_EQ(Smells().GetTrail().GetLength(), 0);
    pilot.Release(Key::Search);
    // The tint goes on rising without the key. Counted from the release, it is near 1 at 0.625 s,
    // the picture is no longer blue at 0.825 s, the tint is still near 1 at 1.825 s, above 0 at
    // 3.025 s and exactly 0 at 3.225 s.
    pilot.Wait(0.625f);
    EXPECT_NEAR(Smells().GetTint(), 1, 0.1f) << "a trail would be seen";
    pilot.Wait(0.2f);
    EXPECT_FALSE(IsViewBlue()) << "who runs on sees where he goes";
    pilot.Wait(1);
    EXPECT_NEAR(Smells().GetTint(), 1, 0.1f) << "nor is it gone at once";
    pilot.Wait(1.2f);
    EXPECT_GT(Smells().GetTint(), 0);
    pilot.Wait(0.2f);
    EXPECT_EQ(Smells().GetTint(), 0);

    Sniff(pilot, 2);
    // The key is still down, so it is the pause itself that has to bring back plain colours and
    // full light.
    PauseGame(pilot);
    EXPECT_FALSE(IsViewBlue());
    EXPECT_EQ(gData.MainRdr->GetLightScale(), 1);
}

TEST(Nose, PrefersAScentToAMissionAndThatToAnExit)
{
    Course course;
    PutLawn(course);
    PutExit(course, { -2, 0, 0 }, 0, "COURSE");
    PutErrand(course, { 0, 0, 1 }, Errand::Reach, { 0, 0, 2 });
    PutErrand(course, { 1, 0, 2 }, Errand::Reach, { 2, 0, 2 }, { .Number = 2, .After = "MISSION_SWITCH1" });
    PutScent(course, { 3, 0, 0 }, "M_RUNNING MISSION_SWITCH2");
    Pilot pilot(course);
    WaitForPlay(pilot);
    // Compares places without their height. If there is no target the origin stands in, which is
    // at least 1 away from each place asked for below.
    const auto leadsTo = [](const Vec3f& place) { return Vec3f::GetDist2XZ(Smell_G::FindTarget().value_or(Vec3f()), place) < 0.01f; };

    // The targets in turn: the start of the first mission, though there is an exit; its goal once
    // it runs; the scent while the second mission runs, though that has a goal at (2, 0, 2); and
    // the exit when both are won and the scent's condition no longer holds.
    EXPECT_TRUE(leadsTo({ 0, 0, 1 }));
    BeginMission(pilot, "MISSION_SWITCH1");
    EXPECT_TRUE(leadsTo({ 0, 0, 2 }));
    WinMission(pilot, "MISSION_SWITCH1", { { 0, 0, 2 } });
    WaitForControl(pilot);
    BeginMission(pilot, "MISSION_SWITCH2");
    EXPECT_TRUE(leadsTo({ 3, 0, 0 }));
    WinMission(pilot, "MISSION_SWITCH2", { { 2, 0, 2 } });
    WaitForControl(pilot);
    EXPECT_TRUE(leadsTo({ -2, 0, 0 }));
}

TEST(Nose, StaysWithAFarScentUntilHeTurnsHisBackOnIt)
{
    constexpr Vec3f left{ 5, 0, 0 }, right{ -5, 0, 0 };

    Course course;
    PutLawn(course, 16);
    for (const Vec3f& scent : { left, right })
        course.Mark("SMELLO", scent).Define("CONDITION_OBJECT");
    course.StartAt({ 0.5f, 0, 0 });
    Pilot pilot(course);
    WaitForPlay(pilot);
    // The kept scent may be the farther one: at -0.7 the left is 5.7 away and the right 4.3, and
    // he stays with the left. At -2 it is 7 to 3 and he changes. At 0 both are 5 away, so the
    // answer depends on the one he had, and at 2 he changes back. The order of the stops therefore
    // matters.
    for (const auto& [x, target] : { std::pair{ 0.5f, left }, { -0.7f, left }, { -2.0f, right }, { 0.0f, right }, { 2.0f, left } }) {
        pilot.GetMover().TeleportAndHold({ x, 0, 0 });
        pilot.Wait(0.2f);
        EXPECT_TRUE(Smell_G::FindTarget()->IsEqual(target)) << "at " << x;
    }
}

TEST(Nose, FindsNothingWhereTheLevelForbidsIt)
{
    Course course;
    PutLawn(course);
    course.Mark("SMELLO", { 0, 0, 2 }).Define("CONDITION_OBJECT");
    // A scent and a way to it are there, so the missing trail can be put down to this mark alone.
    // The tint has to come all the same.
    course.Mark("NOSMELLO", {}).Define("CONDITION_OBJECT");
    AddWays(course, { { {}, { 0, 0, 2 } } });
    Pilot pilot(course);
    WaitForPlay(pilot);

    Sniff(pilot, 0.3f);

    EXPECT_TRUE(IsViewBlue());
    EXPECT_EQ(Smells().GetTrail().GetLength(), 0);
}

TEST(Nose, SaysWhatItNeedsWhereItCannotHelp)
{
    Course course;
    PutLawn(course);
    PutPole(course, { 0, 0.45f, 0.5f }, 0.45f).Named("Pole");
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.Press(Key::Search);
    EXPECT_EQ(ScriptMgr().Hud->GetInGameText(), "");
    // The same key that brings no text on the ground has to bring one on the pole.
    JumpOnto(pilot, "Pole");
    pilot.Press(Key::Search);
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::HasSubstr("The nose needs"));
}

TEST(Nose, LeadsFromPerchToPerchAndWorksUpThere)
{
    constexpr Vec3f foot{ 0, 0, 0.3f }, low{ 0, 0.3f, 0.5f }, high{ 0.3f, 0.45f, 1 };

    Course course;
    PutLawn(course);
    PutPerchPost(course, { low.x, 0, low.z }, low.y).Named("Low");
    PutPerchPost(course, { high.x, 0, high.z }, high.y).Named("High");
    course.Mark("SMELLO", high).Define("CONDITION_OBJECT");
    // The last list leads upwards from the foot to the perches, and shares its foot with the way
    // on the ground, so the two join there.
    AddWays(course, { { { 0, 0, -1 }, foot } }, {}, { { foot, low, high } });
    Pilot pilot(course);
    WaitForPlay(pilot);
    const auto findDot = [] { return Smells().FindNextBend().value_or(Vec3f()); };

    // The next bend moves on with him: from the ground it is the low perch, from the low perch the
    // high one.
    EXPECT_LT(Vec3f::Distance(findDot(), low), 0.2f);
    JumpOnto(pilot, "Low");
    pilot.WaitFor(State::WaitPointJump);
    EXPECT_LT(Vec3f::Distance(findDot(), high), 0.2f);

    pilot.Hold(Key::Search);
    pilot.Wait(1.5f);
    pilot.TakePicture("nose on a perch");
    EXPECT_TRUE(IsViewBlue());
    EXPECT_EQ(pilot.GetState(), State::WaitPointJump);
    // From perch to perch it is 0.6, with the difference in height counted in.
    EXPECT_GT(Smells().GetTrail().GetLength(), 0.4f);
    pilot.Release(Key::Search);
    pilot.Wait(2);
    EXPECT_FALSE(IsViewBlue());

    // Jumps with the key still down: smelling must not keep him on the perch, nor bring up the
    // text that the pole does.
    pilot.Hold(Key::Search);
    pilot.Wait(0.3f);
    JumpOnto(pilot, "High");
    EXPECT_EQ(ScriptMgr().Hud->GetInGameText(), "");
}

TEST(Nose, WorksOnABall)
{
    Course course;
    PutLawn(course);
    PutFleeceBall(course, { 0, 0, 1 });
    course.Mark("SMELLO", { 2, 0, 1 }).Define("CONDITION_OBJECT");
    AddWays(course, { { {}, { 2, 0, 1 } } });
    Pilot pilot(course);
    WaitForPlay(pilot);
    MountBall(pilot);

    pilot.Hold(Key::Search);
    pilot.Wait(1.5f);
    EXPECT_TRUE(IsViewBlue());
    // He stays on the ball and in its state; the view turns blue without a search state of its
    // own.
    EXPECT_EQ(pilot.GetState(), State::BallWalking);
    EXPECT_GT(Smells().GetTrail().GetLength(), 1);
    pilot.Release(Key::Search);
    pilot.Wait(2);
    EXPECT_FALSE(IsViewBlue());
}

TEST(Nose, WorksForWhomAToadstoolThrowsUpAgainAndAgain)
{
    constexpr Vec3f toadstool{ 0, 0, 0.7f }, scent{ 3, 0, 0.7f };
    constexpr float thrown = 0.9f;

    Course course;
    PutLawn(course);
    PutToadstool(course, toadstool);
    course.Mark("SMELLO", scent).Define("CONDITION_OBJECT");
    AddWays(course, { { {}, scent } });
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.Hold(Key::Jump);
    pilot.Until(
        "be thrown up", [&] { return pilot.GetPosition().y > thrown; }, 3, [&] { pilot.SteerTo(toadstool); });
    pilot.GetPad().Rest();

    // Pressed in mid-air, where he cannot stop for a sniff.
    pilot.Press(Key::Search, 0.1f);
    pilot.Wait(1);
    // The scent has the same z as the toadstool, so it lies exactly along x from there, and x of
    // the flat view is the cosine of what is still to turn.
    EXPECT_GT(FlatDirection(gData.MainRdr->GetViewport(0).GetCamera()->GetDirection()).x, 0.95f);
    EXPECT_TRUE(pilot.GetMover().IsOnBumper());
}

TEST(Nose, WorksWithFullArmsUntilHeIsHurt)
{
    Course course;
    PutLawn(course);
    PutCarriable(course, Carriable::Sack, { 0, 0, 0.5f });
    Pilot pilot(course);
    WaitForPlay(pilot);
    PickUp(pilot, "IT_SACK");

    Sniff(pilot, 0.5f);
    pilot.TakePicture("nose_with_sack");
    pilot.Release(Key::Search);
    // Back to carrying, not to the plain Wait: the search has to remember that his arms are full.
    pilot.WaitFor(State::CarryWait, 0.1f);

    Sniff(pilot, 0.2f);
    // Sets the mover's hit flag directly, so no enemy is needed. The key is still down; the hit
    // has to break off the search and make him drop the sack.
    pilot.GetMover().MoveFlags.Set(MoveFlag::VolumeHit);
    pilot.WaitFor(State::Impact, 0.1f);
    EXPECT_FALSE(pilot.GetMover().GetLoad());
}
