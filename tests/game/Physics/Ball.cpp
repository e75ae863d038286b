/*
 * Rides a ball through its whole life: he mounts it, rolls it to a place, leaves it, and it bursts
 * and returns to where it was put. Most tests start from a course with a lawn and one ball, and
 * let the pilot play it through MountBall, RollTo and LeaveBall. They then read his state, the
 * ball's place and its speed. The speed can be asked for only while he rides, since it is taken
 * from the ball under him.
 */
#include "Creatures/Creatures_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_BallWalkMove_G.h"
#include "Objects/IT_BallWalk_G.h"
#include "Pieces/Bodies.h"
#include "Pieces/Enemies.h"
#include "Pieces/Springs.h"
#include "Scene/ObjectDatas_K.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Climbing.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Riding.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

// Where the ball is put, and where the tests expect it again after it has burst.
constexpr Vec3f Start{ 0, 0, 1 };

struct BallCourse : Course {
    BallCourse()
    {
        PutLawn(*this, 20);
        PutFleeceBall(*this, Start);
    }
};

// He has to be riding: the ridden ball is used without a check for null. Up and down is left out,
// so a bump doesn't count as pace.
float GetSpeed(const Pilot& pilot)
{
    return pilot.GetMover().GetRiddenBall()->GetVelocity().GetNormXZ();
}

bool IsDrawn(const Pilot& pilot, const std::string& name)
{
    return pilot.Find(name)->Flags.Has(NodeFlag::Drawn);
}

// Looks at the alpha of the ball's colour and not at the flag that IsDrawn reads. A burst ball
// stays findable by name, with an alpha of 0.
bool IsShown(const Pilot& pilot)
{
    return pilot.Find("IT_FLEECE")->ObjectDatas->Color.w > 0;
}

TEST(RidingBall, IsRolledAroundBurstsAndComesBack)
{
    BallCourse course;
    Pilot      pilot(course);
    MountBall(pilot);
    pilot.Wait(0.5f);
    pilot.TakePicture("on_ball");
    EXPECT_TRUE(IsDrawn(pilot, "IT_FLEECE"));  // though no query finds it now
    EXPECT_TRUE(IsOnScreen(pilot, pilot.Locate("IT_FLEECE"))) << "he sees where it rolls";

    for (const Vec3f& corner : { Vec3f{ 0, 0, 3 }, { 2, 0, 3 }, { 2, 0, 0 } }) {
        RollTo(pilot, corner);
        // He has to stand on top, one ball's height above its origin, at each corner. A gap of
        // more than 0.04 would mean that he and the ball have drifted apart.
        EXPECT_LT(Vec3f::Distance(pilot.GetPosition(), pilot.Locate("IT_FLEECE") + K_UpAxis * IT_BallWalkMove_G::Height), 0.04f);
    }
    pilot.TakePicture("rolling");
    LeaveBall(pilot, { 1, 0, 0 });
    EXPECT_FALSE(IsShown(pilot));
    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::LandBall, State::LandBallEnd, State::BallWalking, State::Jump, State::Wait));

    pilot.Until(
        "see it come back", [&] { return IsShown(pilot); }, 2);
    EXPECT_LT(Vec3f::Distance(pilot.Locate("IT_FLEECE"), Start), 0.01f);
    MountBall(pilot);
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST(RidingBall, WaitsWhileHeStandsOnItsPlaceButNotForAReset)
{
    BallCourse course;
    Pilot      pilot(course);
    MountBall(pilot);
    // No direction is given, so he comes down where the ball was. The wait of 3 is longer than the
    // 2 in which the ball came back in the test before, so it is he who keeps it away.
    LeaveBall(pilot, {});
    pilot.Wait(3);
    EXPECT_FALSE(IsShown(pilot));

    pilot.Command("ResetGame 1");
    WaitForPlay(pilot);
    EXPECT_TRUE(IsShown(pilot));
    MountBall(pilot);
}

TEST(RidingBall, MayBePutUnderHimAndNeverOneThatIsRidden)
{
    {
        // Without any ball the answer is null and he is left on his feet.
        Course lawn;
        PutLawn(lawn);
        EXPECT_EQ(Pilot(lawn).GetMover().PlaceOnNearestBall(), nullptr);
    }
    BallCourse course;
    PutFleeceBall(course, { 4, 0, 4 });
    Pilot pilot(course);
    // In the second round he still rides the first ball, which is the nearest by far. The call has
    // to pass it over and give the one at 4, 4.
    for (const Vec3f& place : { Start, Vec3f{ 4, 0, 4 } }) {
        const IT_BallWalk_G* const ball = pilot.GetMover().PlaceOnNearestBall();
        ASSERT_TRUE(ball);
        EXPECT_LT(Vec3f::Distance(ball->GetNode()->GetWorldPosition(), place), 0.3f);
        pilot.WaitFor(State::BallWalking);
        pilot.Wait(0.5f);
        EXPECT_EQ(pilot.GetMover().GetRiddenBall(), ball->GetMover().Get());
    }
}

TEST(RidingBall, LetsHimSlitherOffWhenHeIsThrownOntoIt)
{
    constexpr Vec3f spoon{ 0, 0, -0.4f };
    BallCourse      course;
    // The catapult aims at the top of the ball. He has to slide off and end on the lawn at y 0,
    // without the landing that would make him a rider.
    PutCatapult(course, spoon, Start + K_UpAxis * IT_BallWalkMove_G::Height, 0.5f);
    Pilot pilot(course);

    SpringTo(pilot, spoon, Start);
    pilot.WaitFor(State::GlisMoveOnObject, 1);
    pilot.WaitFor(State::Wait, 3);

    EXPECT_NEAR(pilot.GetPosition().y, 0, 0.01f);
    EXPECT_FALSE(pilot.WasIn(State::LandBall));
}

TEST(RidingBall, DashesAndBouncesOffAWall)
{
    BallCourse course;
    PutBlock(course, { -2, 0, 5 }, { 2, 1, 5.2f });
    Pilot pilot(course);
    MountBall(pilot);
    pilot.Press(Key::Dash);
    pilot.Wait(0.3f);
    EXPECT_GT(GetSpeed(pilot), 2);

    // The target is 0.1 before the wall at z 5, too close for the ball to fit. After the bounce he
    // has to be back behind z 4.6 and still on it.
    RollTo(pilot, { 0, 0, 4.9f });
    pilot.Wait(1.5f);
    EXPECT_LT(pilot.GetPosition().z, 4.6f);
    EXPECT_EQ(pilot.GetState(), State::BallWalking);
}

TEST(RidingBall, RollsWithoutBonesOrSounds)
{
    // Half the height as radius, with the centre raised by the same, makes a ball that rests on
    // the ground and is as tall as the usual one.
    constexpr float radius = IT_BallWalkMove_G::Height / 2;
    Course          course;
    PutLawn(course);
    course.AddProp("IT_FLEECE", Shape().Use("STONE").Ball(K_UpAxis * radius, { radius, radius, radius }),
                   { .Spheres = { { "DURL", { 0, radius, 0, radius }, SurfaceFlag::Solid } } });
    course.Put("IT_FLEECE", Start);
    Pilot pilot(course);

    // Nothing is compared at the end: the test passes if each of these steps can be completed with
    // such a plain ball.
    MountBall(pilot);
    RollTo(pilot, { 1, 0, 3 });
    LeaveBall(pilot, { 1, 0, 0 });
}

TEST(RidingBall, RunsOverAnEnemy)
{
    BallCourse course;
    PutToad(course, { 0, 0, 4 });
    Pilot pilot(course);
    MountBall(pilot);

    const Creatures_G& toad = *AwaitCreature(pilot, "TOAD").GetCreature();
    // He steers at the toad anew while waiting, so it is hit even if it walks.
    pilot.Until(
        "run it over", [&] { return toad.LifeFactor <= 0; }, 5, [&] { pilot.SteerTo("TOAD"); });
}

TEST(RidingBall, TwoRidersBounceOffEachOtherAndStayOn)
{
    BallCourse course;
    PutFleeceBall(course, { 2, 0, 1 }).Named("SECOND");
    Pilot pilot(course, { .Play = "PlayLevelMulti COURSE P_PAKO P_VESK_M" });
    // The second player has to sit on his ball before the first one mounts and rams him, and pad 0
    // stays in hand for the rest.
    pilot.TakePad(1);
    MountBall(pilot, "SECOND");
    pilot.TakePad(0);
    MountBall(pilot);

    pilot.Until(
        "ram him", [&] { return pilot.Locate("SECOND").x > 2.2f; }, 5, [&] { pilot.SteerTo("SECOND"); });
    // Both have to give way: the rammed ball goes beyond x 2.2, and the one that rammed it is back
    // below 1.95.
    EXPECT_LT(pilot.Locate("IT_FLEECE").x, 1.95f);
    pilot.Press(Key::Jump);
    EXPECT_EQ(pilot.GetState(), State::BallWalking);
}

TEST(RidingBall, BonusesLieThereForWhoeverRides)
{
    BallCourse course;
    PutBallBonus(course, { 0.6f, 0, 0 }, BallBonus::Slide);
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.WalkTo({ 0.6f, 0, 0 });
    pilot.Wait(0.5f);
    // He is on foot, so the bonus isn't used up by walking over it, and a text tells him whom it
    // is for.
    EXPECT_TRUE(IsThere(pilot, "BALL_GLISSE"));
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::HasSubstr("whoever rides"));
}

TEST(RidingBall, BonusesChangeItsPace)
{
    BallCourse course;
    PutBallBonus(course, { 0, 0, 4 }, BallBonus::Boost);
    PutBallBonus(course, { 0, 0, 13 }, BallBonus::Brake);
    PutBallBonus(course, { 0, 0, 17 }, BallBonus::Slide);
    Pilot pilot(course);
    MountBall(pilot);
    RollTo(pilot, "BALL_BOOST", 0.5f);
    pilot.TakePicture("bonus");
    // Measured before the first bonus is reached, as the yardstick for the ratios below.
    const float usual      = GetSpeed(pilot);
    const auto  speedAfter = [&](const char* bonus, float way) {
        // The place is read before he rolls there, since the bonus may be gone once he has taken
        // it. The calls have to follow the order of the bonuses along z: 4, 13 and 17.
        const Vec3f place = pilot.Locate(bonus);
        RollTo(pilot, place);
        RollTo(pilot, place + K_ForwardAxis * way);
        return GetSpeed(pilot) / usual;
    };

    EXPECT_GT(speedAfter("BALL_BOOST", 3), 1.3f);
    EXPECT_LT(speedAfter("BALL_FREINE", 1.2f), 0.6f);
    EXPECT_LT(speedAfter("BALL_GLISSE", 2), 0.7f);
}

}  // namespace
