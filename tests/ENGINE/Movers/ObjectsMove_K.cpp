/*
 * Checks groups of thrown items that share one object: how they are spawned, fly, hit, come to
 * rest and give their places back. The fixture supplies a playing world, a bank of objects and an
 * owner, and its factory sets up and activates the group under test. Items are known by their
 * index in the group, and a spawn that finds no room answers -1. The group has to be released
 * while the bank is still reachable, and the fixture sees to that order.
 */
#include "Games/ObjectBankManager_K.h"
#include "Movers/BodySweep.h"
#include "Movers/ObjectsBounce_K.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "TestGame.h"

#include <gtest/gtest.h>

namespace {

class Groups : public testing::Test {
protected:
    Groups()
    {
        World.AddToLibrary("STONE");
        World.Play();
        gData.ObjectBankMgr = &Bank.emplace();
        Owner               = &World.AddMoving({ 0, 50, 0 });
    }
    // The group goes first, and the global pointer is cleared before the members are destroyed, so
    // it doesn't outlive the bank it points to. Group is null when a test has given it up itself.
    ~Groups() override
    {
        if (Group)
            Group->Release();
        gData.ObjectBankMgr = nullptr;
    }

    // T has to derive from ObjectsMove_K and className has to name the same class. The handle in
    // Roots keeps the group alive through handle checks. Game and owner are filled in before
    // Setup, and count is the number of items the group has room for.
    template <class T>
    T& Make(const char* className, int count)
    {
        T& group = *World.New<T>(className).Get();
        World.Roots.push_back(group.GetHandle());
        group.Game  = World.Game;
        group.Owner = Owner;
        EXPECT_TRUE(group.Setup(K_NameCrc("STONE"), count, true));
        group.Activate();
        Group = &group;
        return group;
    }
    Vec3f PlaceOf(int item) const { return Group->GetPosition(item); }

    TestGame                           World;
    std::optional<ObjectBankManager_K> Bank;
    TestAgent*                         Owner;
    ObjectsMove_K*                     Group = nullptr;
};

TEST_F(Groups, ItemsFlyByTheirOwnSpeedAndGoWhenTheirTimeIsUp)
{
    auto&       group = Make<ObjectsMove_K>("ObjectsMove_K", 2);
    ThrowParams params;
    params.Gravity    = 0;
    params.Speed      = 2;
    params.Pitch      = 0;
    params.FlightTime = 1.5f;
    EXPECT_EQ(group.SpawnAimed(params), 0);
    // A quarter turn sends the second item along x instead of z, and a flight time of -1 sets no
    // limit.
    params.Yaw        = K_Pi / 2;
    params.FlightTime = -1;
    EXPECT_EQ(group.SpawnAimed(params), 1);
    EXPECT_EQ(group.SpawnAimed(params), -1);  // no room

    World.RunSeconds(1);
    EXPECT_NEAR(PlaceOf(0).z, 2, 0.05f);
    EXPECT_NEAR(PlaceOf(1).x, 2, 0.05f);
    World.RunSeconds(1);
    // Two seconds have passed, more than the 1.5 of item 0 alone. Its index is free again, and the
    // next spawn gets it.
    EXPECT_EQ(group.CountItems(), 1);
    EXPECT_EQ(group.SpawnAimed(params), 0);

    group.Reset();
    EXPECT_EQ(group.CountItems(), 0);
}

TEST_F(Groups, TakeNodesThatAreThereAndKnowWhetherOneWasSeen)
{
    auto&         group = Make<ObjectsMove_K>("ObjectsMove_K", 1);
    Node_K* const stone = World.AddBall({ 3, 0, 0 });
    EXPECT_EQ(group.AddItemForNode({}), -1);
    EXPECT_EQ(group.AddItemForNode(stone), 0);
    EXPECT_EQ(group.AddItemForNode(World.AddBall({})), -1) << "no room";
    EXPECT_EQ(group.GetNode(0), stone);

    EXPECT_FALSE(group.AnyItemDrawn());
    stone->Flags.Set(NodeFlag::Drawn);
    // Asking also clears the mark, so the second question answers false until the node is drawn
    // again.
    EXPECT_TRUE(group.AnyItemDrawn());
    EXPECT_FALSE(group.AnyItemDrawn());
}

TEST_F(Groups, PlainItemsVanishWithTheirFirstHit)
{
    enum : int { MsgHit = 200 };
    World.AddFloor();
    auto& group = Make<ObjectsMove_K>("ObjectsMove_K", 2);
    group.SetHitMessages(MsgHit, 0);
    ThrowParams params;
    params.Position = { 5, 3, 0 };
    params.Speed    = 0;
    group.SpawnAimed(params);
    int hits = 0;
    for (int i = 0; i < 60; ++i) {
        World.RunFrame();
        hits += Owner->Count(MsgHit);
    }
    EXPECT_EQ(group.CountItems(), 0);
    EXPECT_EQ(hits, 1);
}

TEST_F(Groups, BouncingItemsComeToRest)
{
    Node_K* const floor = World.AddFloor();
    auto&         group = Make<ObjectsBounce_K>("ObjectsBounce_K", 1);
    ThrowParams   params;
    params.Position     = { 5, 4, 0 };
    params.Speed        = 0;
    params.GroundBounce = 0.5f;
    // Falling 3 units gives about 7.7 units a second. Half is left after each bounce, 3.8 and then
    // 1.9, which is below this limit, so the item settles.
    params.StopSpeed    = 2;
    group.SpawnAimed(params);
    bool bounced = false;
    for (int i = 0; i < 300; ++i) {
        World.RunFrame();
        bounced = bounced || group.GetVelocity(0).y > 1;
    }
    EXPECT_TRUE(bounced);
    EXPECT_EQ(group.GetVelocity(0).GetNorm(), 0);
    EXPECT_NEAR(PlaceOf(0).y, 1, 0.03f);
    EXPECT_EQ(group.GetNode(0)->Father, floor);
}

TEST_F(Groups, LookForAFreePlaceOnlySoLong)
{
    auto&         group  = Make<ObjectsMove_K>("ObjectsMove_K", 1);
    Node_K* const node   = World.AddNode({ 20, 5, 0 });
    auto* const   volume = World.New<CollisionVol_K>("CollisionVol_K").Get();
    Mat4x4        size;
    size.m[0][0] = size.m[1][1] = size.m[2][2] = 12;
    volume->AddBox(size);
    node->Object = volume;
    // The node was just added, so its transform has to be brought up to date before the volume is
    // used.
    World.World->GetRoot()->UpdateTransform();
    ThrowParams params;
    params.Position = { 20, 5, 0 };
    group.SpawnFromBank(params);
    EXPECT_FALSE(group.PlaceInVolume(0, *node));  // nothing to stand on
    EXPECT_TRUE(PlaceOf(0).IsEqual({ 20, 5, 0 }));
}

TEST_F(Groups, AnItemThatVanishesLeavesItsThrowerAsHeWas)
{
    World.AddFloor();
    auto& group = Make<ObjectsMove_K>("ObjectsMove_K", 1);
    World.Game->RemoveObjectFromGames(Owner->GetMover());  // asleep
    ThrowParams params;
    params.Position = { 5, 3, 0 };
    params.Speed    = 0;
    params.Thrower  = Owner->GetMover();
    group.SpawnAimed(params);

    World.RunSeconds(1);
    // Without this the flag below would prove nothing, since the item might still be flying.
    ASSERT_EQ(group.CountItems(), 0);
    EXPECT_TRUE(Owner->GetNode()->Flags.Has(NodeFlag::InQueries));
}

TEST_F(Groups, TakeTheirItemsOutOfTheWorldWhenTheyEnd)
{
    auto&                  group = Make<ObjectsMove_K>("ObjectsMove_K", 1);
    const HandleTo<Node_K> stone = group.GetNodeHandle(group.SpawnFromBank({}));
    // The fixture must not release a group that is gone. Make pushed the group's handle last, so
    // pop_back drops that root; the stone takes its place, to survive the check and still be
    // readable.
    Group                        = nullptr;
    World.Roots.pop_back();
    World.Roots.push_back(stone);

    World.CheckHandles();
    EXPECT_EQ(stone->Father, nullptr);
}

}  // namespace
