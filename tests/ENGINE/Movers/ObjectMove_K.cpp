/*
 * Moves agents through a small test world and checks where they end up and which messages their
 * agents receive. Velocities are set again before each frame, while paths are started once and
 * then run by the frames alone. Further tests cover distances, volumes, floors and the change of a
 * node's father. A message count covers the last frame, so tests that run for longer add the
 * counts up frame by frame.
 */
#include "Movers/ObjectMove_K.h"

#include "Agents/Messages.h"
#include "Agents/VolumeAgent_K.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "TestGame.h"

#include <gtest/gtest.h>

namespace {

class Movers : public testing::Test {
protected:
    Movers() { World.Play(); }

    // The cast isn't checked: it holds for the movers that AddMoving gives to its agents.
    LodMove_K& MoverOf(TestAgent& agent) { return static_cast<LodMove_K&>(*agent.GetMover().Get()); }

    TestGame World;
};

/// Speaks for its owner.
class Herald : public ObjectMove_K {
public:
    using ObjectMove_K::SendToSubtreeAgents;
};

/// Sends away whoever leaves it.
class Trapdoor : public VolumeAgent_K {
public:
    void OnLeave(HandleTo<Agent_K> agent) override
    {
        // Moves the agent from within the notice that it left, so its list of volumes may change
        // while the mover is still going through it.
        static_cast<MovingAgent_K*>(agent.Get())->GetMover()->PlaceOnGround(*GetNode()->GetWorld(), { 50, 0, 0 }, {}, 1, 2);
    }
};

TEST_F(Movers, WalkOnTheFloor)
{
    World.AddFloor();
    TestAgent& agent = World.AddMoving({ 0, 1, 0 }, true);
    LodMove_K& mover = MoverOf(agent);
    // Lets him keep to the floor once he has come down; the fall from 1 at a speed of 5 takes 12
    // frames.
    mover.SetFlag(MoverFlag::StepsDown);
    for (int i = 0; i < 60; ++i) {
        mover.GetVelocity() = { 3, -5, 0 };
        World.RunFrame();
    }
    EXPECT_NEAR(mover.GetPosition().x, 3, 0.05f);
    EXPECT_NEAR(mover.GetPosition().y, 0, 0.01f);
    EXPECT_TRUE(mover.HasFlag(MoverFlag::OnGround));
    // He turned to the way he goes, without being told to.
    EXPECT_TRUE(mover.GetRotation().RotateVec3(K_ForwardAxis).IsEqual({ 1, 0, 0 }));
}

TEST_F(Movers, AreStoppedByWhatStandsInTheirWay)
{
    World.AddBall({ 5, 0, 0 });
    TestAgent& agent = World.AddMoving({});
    LodMove_K& mover = MoverOf(agent);
    for (int i = 0; i < 120; ++i) {
        mover.GetVelocity() = { 4, 0, 0 };
        World.RunFrame();
    }
    // Unhindered he would reach 8 in two seconds. The lower bound makes sure that he got near the
    // ball and wasn't held at the start.
    EXPECT_GT(mover.GetPosition().x, 2.5f);
    EXPECT_LT(mover.GetPosition().x, 3.2f);
}

TEST_F(Movers, FollowACurveInTime)
{
    TestAgent& agent = World.AddMoving({});
    LodMove_K& mover = MoverOf(agent);
    mover.SetFlag(MoverFlag::SweepsWorld, false);
    // Both tangents equal the way itself, so the curve is a straight line at an even pace: 10
    // long, one second at a speed of 10.
    EXPECT_NEAR(mover.StartCurvePath({ 10, 0, 0 }, { 10, 0, 0 }, { 10, 0, 0 }, mover.GetRotation(), 10), 10, 1e-3f);
    EXPECT_EQ(agent.Count(MsgPathStarted), 1);
    World.RunSeconds(0.5f);
    EXPECT_NEAR(mover.GetPosition().x, 5, 0.3f);
    // 1.1 seconds in all, a little more than the path needs.
    World.RunSeconds(0.6f);
    EXPECT_FALSE(mover.IsOnPath());
    EXPECT_NEAR(mover.GetPosition().x, 10, 0.01f);

    // A path to where it stands takes no time, and ends all the same.
    mover.StartCurvePath(mover.GetPosition(), {}, {}, mover.GetRotation(), 10);
    // With a length of zero there is no duration to divide by, yet the path has to finish and
    // leave him in place.
    World.RunSeconds(0.1f);
    EXPECT_FALSE(mover.IsOnPath());
    EXPECT_NEAR(mover.GetPosition().x, 10, 0.01f);
}

TEST_F(Movers, KnowHowFarABoneIs)
{
    LodMove_K&    mover = MoverOf(World.AddMoving({}));
    Node_K* const other = World.AddNode({ 4, 0, 0 });
    World.AddBones(*other, { 6, 0, 0 });
    // The bone's place in the world, 4 + 6 = 10, is right only after this.
    World.World->GetRoot()->UpdateTransform();

    EXPECT_NEAR(mover.CurveToBoneLength(*other, 3, { 10, 0, 0 }, { 10, 0, 0 }), 10, 1e-3f);
    // The tangents lead up and back from below, so the curve swings out and is longer than the
    // straight 10.
    EXPECT_GT(mover.CurveToBoneLength(*other, 3, { 0, 30, 0 }, { 0, -30, 0 }), 12);
    // Measuring must not start anything.
    EXPECT_FALSE(mover.IsOnPath());
}

TEST_F(Movers, SpeakForTheirOwnersToAllThatHangsOnANode)
{
    enum : int { MsgHop = 200 };
    TestAgent &speaker = World.AddMoving({}), &cart = World.AddMoving({ 5, 0, 0 }), &load = World.AddMoving({ 5, 2, 0 });
    // The load has to leave its first father before it can hang on the cart.
    load.GetNode()->Remove(true, false);
    cart.GetNode()->AddSon(*load.GetNode().Get(), true, true);

    World.RegisterClass<Herald>("Herald", "ObjectMove_K");
    Herald& herald = *World.New<Herald>("Herald").Get();
    // Must do nothing: had it sent anything, the counts below would be 2.
    herald.SendToSubtreeAgents(*cart.GetNode().Get(), MsgHop);  // he has no owner yet
    herald.Owner = &speaker;
    herald.SendToSubtreeAgents(*cart.GetNode().Get(), MsgHop);
    // The speaker isn't part of the cart's tree and so doesn't hear himself. The cart and what
    // hangs on it hear it once each.
    EXPECT_EQ((std::array{ speaker.Count(MsgHop), cart.Count(MsgHop), load.Count(MsgHop) }), (std::array{ 0, 1, 1 }));
}

TEST_F(Movers, ProbeTheFloorOfAnyWorld)
{
    World.AddFloor(-2);
    LodMove_K& mover = MoverOf(World.AddMoving({}));
    mover.SetFlag(MoverFlag::ProbesFloor);
    mover.ProbeFloorInWorld(*World.World, 0);
    // The floor is 2 below him and the probe starts 0.1 higher.
    EXPECT_NEAR(mover.GetBody().FloorDistance, 2.1f, 1e-3f) << "from a little above its middle";
}

TEST_F(Movers, FollowASplineFromWhereTheyStand)
{
    Node_K* const rail   = World.AddNode({ 0, 0, 5 });
    auto* const   spline = World.New<Spline_K>("Spline_K").Get();
    // Ten units along x; the node puts it at z = 5.
    spline->Build(std::array<Vec3f, 3>{ Vec3f{ 0, 0, 0 }, Vec3f{ 5, 0, 0 }, Vec3f{ 10, 0, 0 } });
    rail->Object = spline;
    World.World->GetRoot()->UpdateTransform();

    TestAgent& agent = World.AddMoving({});
    LodMove_K& mover = MoverOf(agent);
    mover.SetFlag(MoverFlag::SweepsWorld, false);
    EXPECT_NEAR(mover.StartSplinePath(rail, 5), 10, 0.1f);
    // He starts beside the rail, so he has to approach it while he already moves along it.
    mover.SetFlag(MoverFlag::JoinsPath);
    int        ended = 0, parts = 0;
    const auto run = [&](float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 60); ++i) {
            World.RunFrame();
            // Added up after each frame, as the next one starts a new count.
            ended += agent.Count(MsgPathEnded);
            parts += agent.Count(MsgFirstPartDone);
        }
    };
    run(0.5f);
    // After half a second at 5 he is 2.5 along the rail. Half of the gap of 5 is closed, so
    // joining takes a second.
    EXPECT_NEAR(mover.GetPosition().z, 2.5f, 0.2f);  // half way to the rail
    EXPECT_NEAR(mover.GetPosition().x, 2.5f, 0.2f);
    // 2.5 seconds by now, more than the two that ten units need.
    run(2);
    EXPECT_LT(Vec3f::Distance(mover.GetPosition(), { 10, 0, 5 }), 1e-3f);
    EXPECT_EQ((std::array{ parts, ended }), (std::array{ 1, 1 }));

    // The rail goes: so does the path.
    mover.StartSplinePath(rail, 5);
    run(0.5f);
    const Vec3f last = mover.GetPosition();
    // Taken away in the middle of the path. It must end with its message, as a finished one does,
    // and leave him where he was.
    rail->Object     = nullptr;
    run(0.1f);
    EXPECT_EQ(ended, 2);
    EXPECT_FALSE(mover.IsOnPath());
    EXPECT_TRUE(mover.GetPosition().IsEqual(last));
}

TEST_F(Movers, TellVolumesThatTheyComeAndGo)
{
    Node_K* const node   = World.AddNode({ 5, 0, 0 });
    auto* const   volume = World.New<CollisionVol_K>("CollisionVol_K").Get();
    Mat4x4        size;
    size.m[0][0] = size.m[1][1] = size.m[2][2] = 4;
    volume->AddBox(size);
    volume->BSphere = { 0, 0, 0, 4 };
    node->Object    = volume;
    World.World->GetRoot()->UpdateTransform();
    // Makes the node known to the game, so that movers can meet its volume.
    World.Game->RegisterNodeTree(node, true, false);

    TestAgent& agent   = World.AddMoving({});
    LodMove_K& mover   = MoverOf(agent);
    int        entered = 0, left = 0;
    // Three seconds at 4 lead from 0 to 12, into the volume around 5 and out on its far side. The
    // sums show that neither message is repeated while he is inside.
    for (int i = 0; i < 180; ++i) {
        mover.GetVelocity() = { 4, 0, 0 };
        World.RunFrame();
        entered += agent.Count(MsgEntered);
        left += agent.Count(MsgLeft);
    }
    EXPECT_EQ(entered, 1);
    EXPECT_EQ(left, 1);
}

TEST_F(Movers, GoBackWhereTheyBelong)
{
    TestAgent&    agent = World.AddMoving({ 1, 2, 3 });
    ObjectMove_K& mover = MoverOf(agent);
    Node_K* const other = World.AddNode({ 9, 0, 0 });
    mover.ReparentNode(*mover.GetNode(), *other, true);
    // Changes the place as well, so that Reset has both a father and a position to restore.
    mover.PlaceAt({ 7, 7, 7 }, {});
    EXPECT_EQ(mover.GetNode()->Father, other);
    mover.Reset();
    EXPECT_EQ(mover.GetNode()->Father, World.World->GetRoot());
    EXPECT_TRUE(mover.GetPosition().IsEqual({ 1, 2, 3 }));

    mover.GetNode()->Flags.Set(NodeFlag::KeepFather);
    mover.ReparentNode(*mover.GetNode(), *other, true);
    // The flag turns the request down without an error; he stays where Reset put him.
    EXPECT_NE(mover.GetNode()->Father, other);
}

TEST_F(Movers, MayBePutElsewhereByAVolumeThatTheyLeave)
{
    World.RegisterClass<Trapdoor>("Trapdoor", "VolumeAgent_K");
    auto* const volume = World.New<CollisionVol_K>("CollisionVol_K").Get();
    volume->AddBox(Mat4x4());
    volume->BSphere = { 0, 0, 0, 1 };
    // Three in the same place, so that there are still others to be told when the first one sends
    // him away.
    for (int i = 0; i < 3; ++i)
        World.New<Trapdoor>("Trapdoor")->SetNode(&World.Place(*volume));
    LodMove_K& mover = MoverOf(World.AddMoving({}));
    mover.CheckVolumes(*World.World, false);
    ASSERT_EQ(mover.GetBody().Volumes.GetCount(), 3);

    // Out of all three at once, but the leaving is noticed by the check that follows.
    mover.PlaceAt({ 9, 0, 0 }, {});
    mover.CheckVolumes(*World.World, false);
    // The place chosen during the notice wins over the 9 from before.
    EXPECT_EQ(mover.GetPosition().x, 50);
    EXPECT_EQ(mover.GetBody().Volumes.GetCount(), 0);
    // An index past the end gives an empty box.
    EXPECT_EQ(volume->GetBox(*mover.GetNode(), 1).HalfExtents.GetNorm(), 0) << "it has one box only";
}

TEST_F(Movers, SnapDownAndTellWhenNothingTouchesThemAnyMore)
{
    World.AddFloor(-2);
    TestAgent& agent = World.AddMoving({});
    LodMove_K& mover = MoverOf(agent);

    // Claims a contact that doesn't exist, so the next frame finds it gone and has to tell.
    mover.SetFlag(MoverFlag::InContact);
    World.RunFrame();
    EXPECT_EQ(agent.Count(MsgContactLost), 1);

    mover.SetFlag(MoverFlag::SnapsDown);
    World.RunFrame();
    // The floor is at -2 and he comes to rest one unit above it, in a single frame and without any
    // velocity.
    EXPECT_NEAR(mover.GetPosition().y, -1, 1e-3f);
}

}  // namespace
