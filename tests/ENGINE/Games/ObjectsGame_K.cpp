/*
 * Checks in which order a game moves its movers, what happens when they join or leave during that
 * pass, and when agents out of sight come to rest. TurnTaker stands in for a real mover and calls
 * a function when its turn comes, so a test can count turns or change the game from inside one.
 * The fixture's Add puts such a mover on a node, gives it a group, and then registers and
 * activates it.
 */
#include "Games/ObjectsGame_K.h"

#include "Scene/Cameras/Camera_K.h"
#include "TestGame.h"

#include <gtest/gtest.h>

namespace {

/// Tells when it is its turn.
class TurnTaker : public LodMove_K {
public:
    void MoveTo(const Vec3f&, const Vec3f&, const Vec3f&, float, int = 0) override
    {
        // Movers may be added without a function, as the animation in one of the tests is.
        if (OnTurn)
            OnTurn(*this);
    }
    std::function<void(TurnTaker&)> OnTurn;
};

class MoversOfAGame : public testing::Test {
protected:
    MoversOfAGame()
    {
        World.RegisterClass<TurnTaker>("TurnTaker", "LodMove_K");
        World.Play();
    }

    TurnTaker& Add(UpdateGroup group, std::function<void(TurnTaker&)> onTurn)
    {
        TurnTaker& mover = *World.New<TurnTaker>("TurnTaker").Get();
        World.Roots.push_back(mover.GetHandle());
        mover.SetNode(World.AddNode({}));
        // The group is set before the mover joins the game, since turns are taken by group.
        mover.SetGroup(group);
        mover.OnTurn = std::move(onTurn);
        World.Game->AddObjectToGames(&mover);
        mover.Activate();
        return mover;
    }

    TestGame World;
};

TEST_F(MoversOfAGame, TakeTurnsByTheirGroup)
{
    std::string turns;
    // The letter is copied into each function, because the loop's own binding is gone when the
    // turn comes.
    for (const auto& [name, group] : { std::pair{ 'c', UpdateGroup::CreatureMoves },
                                       { 'm', UpdateGroup::Movers },
                                       { 'p', UpdateGroup::PlayerMoves },
                                       { 'n', UpdateGroup::Movers } })
        Add(group, [&turns, name = name](TurnTaker&) { turns += name; });
    World.RunFrame();
    // Movers go first, then the player, then creatures. Within a group the last to join goes
    // first, so n comes before m.
    EXPECT_EQ(turns, "nmpc");
}

TEST_F(MoversOfAGame, MayComeWithTheirAnimation)
{
    int        turns = 0;
    TurnTaker &mover = Add(UpdateGroup::Movers, [&](TurnTaker&) { ++turns; }), &animation = Add(UpdateGroup::None, {});
    // Add registered both singly. They are taken out so that they can join again as a pair.
    World.Game->RemoveObjectFromGames(&mover);
    World.Game->RemoveObjectFromGames(&animation);

    World.Game->AddMoverAndAnimPlayer(&mover, &animation);
    mover.Activate();
    animation.Activate();
    World.RunFrame();
    EXPECT_EQ(turns, 1);
    gData.GameMgr->DeactivateGame(0);
    EXPECT_FALSE(mover.IsActive() || animation.IsActive());
}

TEST_F(MoversOfAGame, ComeAndGoWhileOthersMove)
{
    constexpr int           crowd = 200;
    int                     turns = 0, late = 0;
    std::vector<TurnTaker*> others;
    for (int i = 0; i < crowd; ++i)
        others.push_back(&Add(UpdateGroup::CreatureMoves, [&](TurnTaker&) { ++turns; }));
    // Movers have their turn before creatures, so the whole crowd is removed in the same frame
    // before any of it has moved. The flag keeps this from running again in the second frame.
    Add(UpdateGroup::Movers, [&, isDone = false](TurnTaker&) mutable {
        if (std::exchange(isDone, true))
            return;
        for (TurnTaker* other : others)
            World.Game->RemoveObjectFromGames(other);
        Add(UpdateGroup::Movers, [&](TurnTaker&) { ++late; });
    });
    World.RunFrame();
    // The mover added during the pass waits for the next frame, so late is still 0.
    EXPECT_EQ((std::array{ turns, late }), (std::array{ 0, 0 }));
    for (TurnTaker* other : others)
        other->Activate();  // it would move again, if it were still known
    World.RunFrame();
    EXPECT_EQ((std::array{ turns, late }), (std::array{ 0, 1 }));
}

TEST_F(MoversOfAGame, RestWhenNobodySeesThem)
{
    const Vec3f eye   = World.Renderer.GetViewport(0).Camera->GetWorldPosition();
    const Vec3f ahead = World.Renderer.GetViewport(0).Camera->WorldRot.RotateVec3(K_ForwardAxis);
    const struct {
        float Distance;
        bool  IsDrawn;
        float Keep, Wake;  // squared distances
        bool  Runs;
    } cases[] = {
        { 4, true, 25, -1, true },   { 6, true, 25, -1, false }, { 6, true, -1, -1, true },
        { 6, false, -1, -1, false }, { 6, false, -1, 49, true }, { 8, false, -1, 49, false },
    };
    for (const auto& row : cases) {
        TestAgent& agent = World.AddMoving(eye + ahead * row.Distance);
        // Either flag would settle the matter without regard to the distance.
        agent.AgentFlags.Clear({ AgentFlag::KeepsRunning, AgentFlag::StaysInactive });
        agent.ClipDistanceHidden = row.Keep;
        agent.ClipDistanceShown  = row.Wake;
        agent.GetMover()->SetFlag({ MoverFlag::SweepsWorld, MoverFlag::SweepsLodShapes }, false);
        World.RunFrame();  // the camera finds its view
        // Set by hand after the first frame, so that the second decides by the row's value.
        agent.GetNode()->Flags.Put(NodeFlag::Drawn, row.IsDrawn);
        World.RunFrame();
        EXPECT_EQ(agent.GetMover()->IsActive(), row.Runs) << row.Distance << ' ' << row.IsDrawn << ' ' << row.Keep << ' ' << row.Wake;
    }
}

}  // namespace
