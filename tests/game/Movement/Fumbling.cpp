// Whatever is done with the pad, and whatever the data lack, the hero stays in the world.

#include "Cast/Hero/Hero.h"
#include "Collision/ContactList_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Scene/World_K.h"
#include "game/Playing.h"

#include <bit>

namespace {

// Half the inner width of the room. PutJunkRoom sets the walls by it and IsInTheOpen takes it as
// the limit for x and z, so the two have to agree.
constexpr float RoomSize = 1.6f;

/// Small, so that he meets something all the time.
void PutJunkRoom(Course& course)
{
    PutLawn(course);
    for (const float side : { -1.0f, 1.0f }) {
        // The middle of a wall 0.1 thick. For side 1 it is 1.6 + 0.05 = 1.65, so the block runs
        // from 1.6 to 1.7 and its inner face lies exactly at RoomSize. The walls reach out to 2
        // lengthwise, so they overlap at the corners and leave no gap.
        const float wall = side * (RoomSize + 0.05f);
        PutBlock(course, { wall - 0.05f, 0, -2 }, { wall + 0.05f, 3, 2 });
        PutBlock(course, { -2, 0, wall - 0.05f }, { 2, 3, wall + 0.05f });
    }
    PutBlock(course, { 0.4f, 0, 0.4f }, { 1, 0.25f, 1 });
    // The block before ends at x = 1 and this one begins at 1.1, which makes the crack 0.1 wide.
    PutBlock(course, { 1.1f, 0, 0.9f }, { RoomSize, 0.5f, RoomSize });  // with a crack too narrow for him
    // A shelf rather than a block: there is a hollow 0.3 high beneath it.
    PutBlock(course, { -RoomSize, 0.3f, 0.6f }, { -0.6f, 0.4f, RoomSize });
    PutBlock(course, { -0.2f, 0, -1 }, { -0.16f, 0.6f, -0.4f });
    PutRamp(course, { -0.8f, 0, -0.2f }, { -0.8f, 0.6f, -RoomSize }, 0.6f);
    course.Build(Shape().Use("STONE").Cylinder(0.3f, 0, 0.7f), { 0.9f, 0, -0.8f });
}

/// Above the lawn, within the walls, and with the core of his body in the open.
testing::AssertionResult IsInTheOpen(const Pilot& pilot)
{
    const Vec3f      at    = pilot.GetPosition();
    CreaturesMove_G& mover = pilot.GetMover();
    ContactList_K    contacts;
    // His own body must not be among the contacts, so it is hidden for the query. It is shown
    // again before the answer is given, so that both ways out leave him as he was.
    mover.HideFromQueries();
    // The ball is 0.03 thick about a point 0.1 above his feet. Feet that touch the ground and
    // sides that brush a wall do not count, only something solid in the middle of him.
    mover.GetNode()->GetWorld()->QuerySphere({ at.x, at.y + 0.1f, at.z, 0.03f }, contacts, { SurfaceFlag::Solid, HitKind::Solids }, {});
    mover.ShowToQueries();
    if (at.y > -0.005f && std::abs(at.x) < RoomSize && std::abs(at.z) < RoomSize && contacts.IsEmpty())
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "at " << at.x << ", " << at.y << ", " << at.z << " in " << GetStateInfo(pilot.GetState()).Name
                                       << " after " << pilot.GetTime() << " s";
}

/// Answers the bits of the place where he ends.
std::array<uint32_t, 3> Fumble(Pilot& pilot, float seconds, unsigned seed)
{
    // The standard fixes the numbers that this generator gives for a seed, so a seed stands for
    // one certain way of fumbling.
    std::mt19937 dice(seed);
    pilot.Fumble(seconds, dice, [&] {
        if (const auto result = IsInTheOpen(pilot); !result)
            pilot.GiveUp(std::string("keep him in the open: ") + result.message());
    });
    // Bits are stricter than a comparison of floats: 0 and -0 differ here.
    return std::bit_cast<std::array<uint32_t, 3>>(pilot.GetPosition());
}

class Fumbling : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(FramesPerSecond, Fumbling, testing::Values(30, 60, 144), testing::PrintToStringParamName());

}  // namespace

TEST_P(Fumbling, NeverTakesHimIntoTheGroundOrAWall)
{
    // A count of frames, not of seconds: at 30 frames a second this makes 100 seconds, at 60 it
    // makes 50.
    constexpr float frames = 3000;
    Course          course;
    PutJunkRoom(course);
    Pilot      pilot(course, { .FramesPerSecond = static_cast<float>(GetParam()) });
    // Complaints from loading the course are not counted against the fumbling.
    const auto errorsAtStart = pilot.GetErrors();

    Fumble(pilot, frames * pilot.GetStep(), static_cast<unsigned>(GetParam()));

    // Without this the test would also pass with a hero who hardly moves.
    for (const State state : { State::Walk, State::Run, State::Jump, State::Dash })
        EXPECT_TRUE(pilot.WasIn(state)) << GetStateInfo(state).Name;
    EXPECT_EQ(pilot.GetErrors(), errorsAtStart);
}

TEST(Fumble, TheSameHandsEndAtTheSameBits)
{
    // Each play gets a course and a pilot of its own, so nothing but the seed can make a
    // difference.
    const auto play = [](unsigned seed) {
        Course course;
        PutJunkRoom(course);
        Pilot pilot(course);
        return Fumble(pilot, 12, seed);
    };
    const auto first = play(1);
    EXPECT_EQ(play(1), first);
    // Another seed has to end elsewhere, otherwise the equality above would say nothing.
    EXPECT_NE(play(2), first);
}

TEST(Fumble, WithoutTuningHeStaysWhereHeIs)
{
    Course course;
    PutJunkRoom(course);
    Pilot pilot(course);
    pilot.Command("ReadParameters 99");

    Fumble(pilot, 15, 1);

    EXPECT_LT(pilot.GetDistanceTo({ 0, 0, 0 }), 0.01f);
}

TEST(Fumble, WithoutAnimationsAndBonesHeStillGetsAround)
{
    Figure stump = MakeHeroBody({});
    // A bone and the references to it as a parent get the same ending, so the tree stays whole and
    // only a search for the usual names fails. An empty name stays empty, or it would become a
    // reference to a bone that does not exist.
    for (writer::Skeleton::Bone& bone : stump.Skeleton.Bones)
        for (std::string* name : { &bone.Name, &bone.Parent })
            if (!name->empty())
                *name += "_UNKNOWN";
    for (writer::Skeleton::Sphere& sphere : stump.Skeleton.Spheres)
        sphere.Bone += "_UNKNOWN";
    stump.Skeleton.Points.clear();

    Course course;
    PutJunkRoom(course);
    Bundle& file = course.AddFile("DATAS/P_BORIN.DPC");
    file.AddFigure("P_BORIN", stump, { .Spheres = { { "DURL", { 0, 0.1f, 0, 0.08f } } } });
    file.Offer("P_BORIN");
    file.AddLibraries("P_BORIN");
    Pilot pilot(course, { .Play = "PlayLevel COURSE P_BORIN", .Lines = "AddCharacter P_BORIN" });

    pilot.RunThrough({ -0.8f, 0, 0 });
    // The ramp climbs 0.6 between z = -0.2 and z = -1.6. At z = -0.9 he is halfway, hence the
    // height of 0.3.
    pilot.WalkTo({ -0.8f, 0.3f, -0.9f });
    EXPECT_NEAR(pilot.GetPosition().y, 0.3f, 0.04f);
    Fumble(pilot, 15, 1);
    // He has to come to rest by himself, so no state may have kept him for want of an animation.
    pilot.WaitFor(State::Wait, 3);
}

TEST(Fumble, FarAboveAnyGroundHeWaitsForSome)
{
    Course course;
    PutLawn(course);
    Pilot pilot(course);

    pilot.GetMover().TeleportAndHold({ 0, 60, 0 });
    pilot.Wait(0.2f);
    const Vec3f high = pilot.GetPosition();
    pilot.Steer(K_ForwardAxis);
    pilot.Wait(1);
    EXPECT_NEAR(high.y, 60, 0.01f);
    // Neither falling nor the stick may move him as long as there is no ground below.
    EXPECT_TRUE(pilot.GetPosition().IsEqual(high));

    pilot.GetMover().TeleportAndHold({ 0, 0.5f, 0 });
    // The stick is still pushed forward from before, so he runs as soon as he has ground under his
    // feet.
    pilot.WaitFor(State::Run, 2);
}
