/*
 * Steps a small simulated world to see how a mover flies, lands, bounces and is carried. The
 * fixture sets the world playing before each test body. A test then adds agents, gives the mover
 * behind an agent its throw parameters, runs frames, and reads position, velocity and flags from
 * the mover while counting the messages that reach the agent. Values read before the next frame
 * are those the throw started with.
 */
#include "Movers/ObjectThrow_K.h"

#include "Agents/Messages.h"
#include "TestGame.h"

#include <gtest/gtest.h>

namespace {

class ThrownThings : public testing::Test {
protected:
    ThrownThings() { World.Play(); }

    // The cast is unchecked, so the agent's mover has to be a LodMove_K. The returned reference is
    // good only as long as the agent's mover lives.
    LodMove_K& Throw(TestAgent& agent, ThrowParams params)
    {
        auto& mover = static_cast<LodMove_K&>(*agent.GetMover().Get());
        mover.SetFlag(MoverFlag::Lod, false);  // a stone
        mover.TakeThrowParams(params);
        return mover;
    }

    TestGame World;
};

TEST_F(ThrownThings, StopWhereTheyLand)
{
    Node_K* const floor = World.AddFloor();
    TestAgent&    agent = World.AddMoving({ 0, 3, 0 });
    ThrowParams   params;
    // A ThrowParams left as built does bounce, as BounceUntilTheyAreSlow shows, so a dead stop has
    // to be asked for.
    params.GroundBounce = 0;
    params.Velocity     = { 2, 0, 0 };
    LodMove_K& stone    = Throw(agent, params);
    int        ended    = 0;
    for (int i = 0; i < 120; ++i) {
        World.RunFrame();
        // Added up frame by frame, so a stone that reported its landing again while lying there
        // would push the sum past 1.
        ended += agent.Count(MsgThrowEnded);
    }
    EXPECT_FALSE(stone.IsThrown());
    EXPECT_EQ(ended, 1);
    EXPECT_NEAR(stone.GetPosition().y, 1, 0.02f);
    // It drops 2 units, from 3 to its rest at 1, which takes sqrt(2 * 2 / 9.8) = 0.64 s; at 2
    // units a second that makes 1.28 along x.
    EXPECT_NEAR(stone.GetPosition().x, 2 * std::sqrt(2 * 2 / 9.8f), 0.1f);
    EXPECT_EQ(stone.GetNode()->Father, floor);  // it rides on what it landed on
}

TEST_F(ThrownThings, TakeSteepGroundForASlopeOfTwentyDegrees)
{
    LodMove_K& stone = Throw(World.AddMoving({}), {});
    // Angles are in radians: 0.5 is about 28.6 degrees and comes back as 0.349, which is 20
    // degrees, while 0.2 is below that limit and stays as it is.
    for (const auto& [steepness, slope] : { std::pair{ 0.5f, 0.34906587f }, { 0.2f, 0.2f } }) {
        CollisionHit_K hit;
        hit.Normal = Vec4f::FromVec3(Quat::SetAxisAngle(steepness, K_ForwardAxis).RotateVec3(K_UpAxis));
        stone.OnCollisionHit(hit, {});
        EXPECT_NEAR(std::acos(stone.GetSlopeNormal().y), slope, 1e-3f);
        EXPECT_GT(stone.GetSlopeNormal().x * hit.Normal.x, 0) << "to the same side";
        EXPECT_NEAR(stone.GetSlopeNormal().z, 0, 1e-6f);
    }
}

TEST_F(ThrownThings, BounceUntilTheyAreSlow)
{
    World.AddFloor();
    TestAgent& agent   = World.AddMoving({ 0, 5, 0 });
    LodMove_K& stone   = Throw(agent, {});
    float      highest = 0;
    bool       landed  = false;
    for (int i = 0; i < 600 && stone.IsThrown(); ++i) {
        World.RunFrame();
        // The stone starts by falling, so upward speed marks its first bounce. Without this the
        // starting height of 5 would count as the highest.
        landed = landed || stone.GetVelocity().y > 0;
        if (landed)
            highest = std::max(highest, stone.GetPosition().y);
    }
    EXPECT_FALSE(stone.IsThrown());
    // The drop from 5 to 1 is 4 units, and the rebound has to give back between 1.5 and 3.5 of
    // them.
    EXPECT_GT(highest, 2.5f);
    EXPECT_LT(highest, 4.5f);
    EXPECT_NEAR(stone.GetPosition().y, 1, 0.03f);
}

TEST_F(ThrownThings, AreNeverTooFast)
{
    TestAgent&  agent = World.AddMoving({});
    ThrowParams params;
    params.Velocity = { 500, 0, 0 };
    // Empties the console first, so that the text searched below can only come from this throw.
    World.Console.TakeOutput();
    EXPECT_FLOAT_EQ(Throw(agent, params).GetVelocity().x, 100);
    EXPECT_NE(World.Console.TakeOutput().find("TotalSpeed > 100 m/s"), std::string::npos);
}

TEST_F(ThrownThings, KeepTheirHeadingWhenTheTargetIsAbove)
{
    TestAgent& agent = World.AddMoving({});
    auto&      mover = static_cast<LodMove_K&>(*agent.GetMover().Get());
    // Straight above there is no horizontal direction to turn to, so the expected answer is 0. The
    // second target is a hundredth of a unit away, where rounding must not end in NaN.
    EXPECT_FLOAT_EQ(mover.AimHeading({ 0, 5, 0 }, { 1, 0, 0 }, { 0, 0, 1 }), 0);
    EXPECT_FALSE(std::isnan(mover.AimHeading({ 0, 0, 0.01f }, { 1, 0, 0 }, { 0, 0, 1 })));
}

TEST_F(ThrownThings, LieInTheHandAndLeaveItWhenTheyAreThrown)
{
    TestAgent& thrower = World.AddMoving({});
    TestAgent& stone   = World.AddMoving({ 3, 0, 0 });
    auto&      hero    = static_cast<LodMove_K&>(*thrower.GetMover().Get());
    auto&      mover   = static_cast<LodMove_K&>(*stone.GetMover().Get());
    World.AddBones(*hero.GetNode(), { 0, 4, 1 });

    hero.SetCarriedObject(&mover);
    int        taken = 0, reached = 0, held = 0;
    // The counters are captured by reference and run on over both calls, so the check for one
    // message of each kind covers all 26 frames.
    const auto run = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            World.RunFrame();
            taken += thrower.Count(MsgTaken);
            reached += stone.Count(MsgInReach);
            held += stone.Count(MsgHeld);
        }
    };
    run(6);
    EXPECT_GT(mover.GetPosition().x, 0.1f);  // on its way
    EXPECT_EQ(held, 0);
    run(20);
    EXPECT_TRUE(mover.GetPosition().IsEqual({ 0, 4, 1 }));
    EXPECT_EQ((std::array{ taken, reached, held }), (std::array{ 1, 1, 1 }));

    ThrowParams params;
    params.Pitch = 0;
    hero.ThrowCarried(params);
    EXPECT_EQ(hero.GetCarried(), nullptr);
    EXPECT_TRUE(mover.IsThrown());
    // Read before a frame has run, so gravity hasn't changed it yet: with no pitch the whole speed
    // points along z.
    EXPECT_TRUE(mover.GetVelocity().IsEqual({ 0, 0, params.Speed }));
    run(30);
    EXPECT_TRUE(stone.AgentFlags.Has(AgentFlag::Thrown));  // its agent knows
    EXPECT_GT(mover.GetPosition().z, 3);

    // Without a hand it lets go.
    hero.SetCarriedObject(&mover);
    // Takes the bones away, and with them the place of the hand; the next frame has to notice it.
    hero.GetNode()->ObjectDatas = nullptr;
    run(1);
    EXPECT_EQ(mover.GetCarrier(), nullptr);
}

TEST_F(ThrownThings, AreNotCarriedInARing)
{
    std::array<LodMove_K*, 3> movers;
    for (LodMove_K*& mover : movers)
        mover = static_cast<LodMove_K*>(World.AddMoving({}).GetMover().Get());
    movers[0]->SetCarriedObject(movers[1]);
    movers[1]->SetCarriedObject(movers[2]);
    // This would close the ring 0, 1, 2, 0 and is refused, while the two earlier links stay.
    // Following carriers around a ring would never end.
    movers[2]->SetCarriedObject(movers[0]);
    EXPECT_EQ(movers[2]->GetCarried(), nullptr);
    EXPECT_EQ(movers[1]->GetCarrier(), movers[0]);

    movers[0]->SetCarriedObject(nullptr);
    EXPECT_EQ(movers[1]->GetCarrier(), nullptr);
    EXPECT_TRUE(movers[1]->HasFlag(MoverFlag::ProbesFloor));

    // Hosts obey the same rule: the first link stands, the one back is refused.
    movers[0]->SetHost(movers[1]);
    movers[1]->SetHost(movers[0]);
    EXPECT_EQ(movers[1]->GetHost(), nullptr);
}

TEST_F(ThrownThings, HaveTheirUsualMeasures)
{
    TestAgent&  agent  = World.AddMoving({});
    const auto& mover  = static_cast<const LodMove_K&>(*agent.GetMover().Get());
    // These come from the agent and differ from a ThrowParams left as built, which bounces.
    const auto  params = agent.GetThrowParams();
    const struct {
        const char* Name;
        float       Value, Expected;
    } cases[] = {
        { "gravity", params.Gravity, -9.8f },
        { "ground bounce", params.GroundBounce, 0 },
        { "flight time", params.FlightTime, -1 },
        { "speed", params.Speed, 12 },
        { "second speed", params.SecondSpeed, 12 },
        { "pitch", params.Pitch, 0 },
        { "second pitch", params.SecondPitch, 0 },
        { "ground", mover.GetGroundCosine(), 0.707f },
        { "slope", mover.GetSlopeCosine(), 0.173f },
        { "block", mover.GetBlockCosine(), 0.707f },
        { "wall", mover.GetWallCosine(), 1 },
        { "grip from the edge", mover.GetClingFactorA(), 0.2f },
        { "grip above the edge", mover.GetClingOffset(), -0.05f },
        { "reach", mover.GetClingFactorB(), 0.25f },
        { "clearance", mover.GetClingFactorC(), 0.2f },
        { "step onto the edge", mover.GetClingFactorD(), 0.2f },
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.Value, c.Expected) << c.Name;
}

}  // namespace
