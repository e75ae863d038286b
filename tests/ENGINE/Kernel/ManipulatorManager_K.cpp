/*
 * Runs small recording objects through one pass of the manager at a time and compares the string
 * of letters they leave, so that a wrong order, a gap and a repeat all show in one comparison. The
 * fixture makes the actors in a test kernel and gives them a group before it activates them. What
 * an actor carries as its action then changes groups, activity, lifetime or the pause from inside
 * the running pass.
 */
#include "Kernel/ManipulatorManager_K.h"

#include "TestObjects.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

/// Writes its letter each time that it runs, then does what it was told.
class Actor : public Manipulator_K {
public:
    void Update(float) override
    {
        // The letter goes first, so an actor that stops or moves itself still shows in this pass.
        Log += Letter;
        if (Act)
            Act();
    }

    // Shared by the actors, so it holds the order across groups; Frame empties it before a pass.
    static inline std::string Log;
    char                      Letter = '?';
    std::function<void()>     Act;
};

class ManipulatorManager : public testing::Test {
protected:
    ManipulatorManager() { Objects.RegisterClass<Actor>("Actor", "Manipulator_K"); }

    Actor& Add(char letter, UpdateGroup group, bool active = true)
    {
        const auto handle = Objects.New<Actor>("Actor");
        // An object that nothing holds goes at the next handle check, as the lonely one does
        // further down.
        Objects.Roots.push_back(handle);
        handle->Letter = letter;
        handle->SetGroup(group);
        if (active)
            handle->Activate();
        return *handle.Get();
    }

    std::string Frame()
    {
        Actor::Log.clear();
        Objects.Manipulators.Update(0.5f);
        return Actor::Log;
    }

    TestObjects Objects;
};

TEST_F(ManipulatorManager, RunsGroupsInOrder)
{
    Add('c', UpdateGroup::Cameras);
    Add('m', UpdateGroup::Menus);
    Add('x', UpdateGroup::Movers, false);
    Add('a', UpdateGroup::Animation);
    Add('d', UpdateGroup::Cameras);
    // Cameras was filled first and still runs last; within it c stays before d. The inactive x is
    // missing.
    EXPECT_EQ(Frame(), "macd");
}

TEST_F(ManipulatorManager, ChangesOfTheRunningGroupWaitForTheEndOfThePass)
{
    Actor& first  = Add('a', UpdateGroup::PlayerMoves);
    Actor& second = Add('b', UpdateGroup::PlayerMoves);
    Actor& early  = Add('e', UpdateGroup::Movers, false);
    Actor& same   = Add('s', UpdateGroup::PlayerMoves, false);

    first.Act = [&] {
        first.Deactivate();
        second.Deactivate();
        early.Activate();
        same.Activate();
    };
    EXPECT_EQ(Frame(), "a") << "who was stopped doesn't run any more";
    // Both were activated in the first frame, but the turn of Movers had passed and the running
    // group took nobody in.
    EXPECT_EQ(Frame(), "es");

    // The move waits too: s runs once more in its old place, and before e from the next frame on.
    same.Act = [&] { same.SetGroup(UpdateGroup::Menus); };
    EXPECT_EQ(Frame(), "es");
    EXPECT_EQ(Frame(), "se");

    same.Act = [&] {
        early.Activate();  // it is: nothing happens
        same.Deactivate();
        same.Activate();
    };
    // Off and on within one pass must leave one entry, neither none nor two.
    EXPECT_EQ(Frame(), "se");
    EXPECT_EQ(Frame(), "se");
}

TEST_F(ManipulatorManager, AManipulatorMayGoWhileItsGroupRuns)
{
    Actor& first = Add('a', UpdateGroup::Console);
    Actor& next  = Add('b', UpdateGroup::Console);
    Add('c', UpdateGroup::Console);
    first.Act = [&] {
        next.Deactivate();  // waits for the end of the pass, which it doesn't see
        Objects.DeleteHandle(next.GetHandle());
        // This comes last because it destroys the closure that is running. Without it the second
        // frame would use the deleted actor.
        first.Act = {};
    };
    EXPECT_EQ(Frame(), "ac");
    EXPECT_EQ(Frame(), "ac");
}

TEST_F(ManipulatorManager, ChecksRunInTheConsolesGroupAndAfterThePass)
{
    Actor&         asks   = Add('a', UpdateGroup::Menus);
    Actor&         then   = Add('b', UpdateGroup::Console);
    const Handle_K lonely = Objects.NewObjectByName("Actor");
    asks.Act              = [&] {
        Objects.CheckHandles();
        // The check was only asked for: the object lives until the Console group has its turn.
        EXPECT_TRUE(lonely.IsValid());
    };
    then.Act = [&] { EXPECT_FALSE(lonely.IsValid()); };
    EXPECT_EQ(Frame(), "ab");

    const Handle_K other = Objects.NewObjectByName("Actor");
    asks.SetGroup(UpdateGroup::Cameras);
    asks.Act = [&] {
        Objects.CheckHandles();
        EXPECT_TRUE(other.IsValid());
    };
    then.Act = {};
    Frame();
    // Nobody looks during this pass; the check has to be done by the time Frame returns.
    EXPECT_FALSE(other.IsValid());
}

TEST_F(ManipulatorManager, APauseStopsThePassAfterItsGroup)
{
    Actor& pauses = Add('p', UpdateGroup::GameManagers);
    Actor& moves  = Add('m', UpdateGroup::Movers);
    Add('q', UpdateGroup::GameManagers);
    Add('c', UpdateGroup::Cameras);
    Add('d', UpdateGroup::DrawnPages);
    Add('f', UpdateGroup::Movie);
    Add('i', UpdateGroup::InGamePages);
    pauses.Act = [&] { Objects.Manipulators.Paused = true; };

    // q still runs because its group had begun. The groups after it are left out.
    EXPECT_EQ(Frame(), "mpq");
    EXPECT_EQ(Frame(), "if");
    // Two frames went by, but Movers ran in the first one only.
    EXPECT_EQ(moves.GetRunningTime(), 0.5f);
}

}  // namespace
