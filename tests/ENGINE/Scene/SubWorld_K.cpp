/*
 * Brings parts of a level into a world that is being played and takes them out again. TestLevel
 * builds the world with two records, and LoadYard adds the sub-world that a load command looks for
 * by name; without it the command changes nothing. The tests act through console commands or the
 * game's own methods and read the outcome from the State of the records. Removal is only queued at
 * first, so frames have to run before a record is empty again.
 */
#include "Scene/SubWorld_K.h"

#include "Base/ReadCursor_K.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Scene/Node_K.h"
#include "Scene/World_K.h"
#include "TestEngine.h"

#include <gtest/gtest.h>

namespace {

using Type = SubLevelRecord::Type;

/// A world "LEVEL" that is being played, and a sub-world "YARD" with one tree, "GATE", which belongs below "PLACE".
struct TestLevel : TestEngine {
    // The root and PLACE are joined before PostLoad3, which enters the world and its nodes with
    // the world manager. The game comes after that, as it is given the finished world.
    TestLevel()
    {
        World = Make<World_K>("World_K", "LEVEL");
        World->CollisionGrid.Init(8, 8, { -64, -64 }, { 64, 64 });
        World->DisplayGrid.Init(8, 8, { -64, -64 }, { 64, 64 });
        World->Root = Make<Node_K>("Node_K", "ROOT");
        Place       = Make<Node_K>("Node_K", "PLACE");
        World->GetRoot()->AddSon(*Place, false, true);
        World->PostLoad3();
        Game = gData.GameMgr->GetGame(gData.GameMgr->AddGame(HandleTo<World_K>(World), "LEVEL", 0, false, K_NameCrc("CameraAgent_K")));

        // Both records have the id 7 and are told apart by Kind. Includer is an index into this
        // same array, so the 0 makes SHOP depend on YARD.
        World->SubLevels.SetSize(2);
        World->SubLevels[0].Kind     = Type::SubLevel;
        World->SubLevels[0].Id       = 7;
        World->SubLevels[0].Name     = "YARD";
        World->SubLevels[1].Kind     = Type::SubData;
        World->SubLevels[1].Id       = 7;
        World->SubLevels[1].Name     = "SHOP";
        World->SubLevels[1].Includer = 0;
    }

    template <class T>
    T* Make(const char* className, const char* name)
    {
        // The cast is unchecked: className has to name T or a class derived from it.
        return static_cast<T*>(gData.ClassMgr->NewResourceObject(K_NameCrc(className), K_NameCrc(name)).GetObject());
    }
    /// As its bigfile would bring it.
    SubWorld_K* LoadYard()
    {
        // Made before the sub-world, so that the name in the stored words leads to an existing
        // node when PostLoad1 and PostLoad2 run.
        Gate = Make<Node_K>("Node_K", "GATE");
        Gate->Flags.Set({ NodeFlag::OutOfWorld, NodeFlag::NoAgent });
        // Twenty words: a count of 1 with the pair PLACE and GATE, then a count of 1 with GATE
        // alone, and zeros for everything that is empty. Load has to use up exactly these, so a
        // change to the stored layout must be made here as well.
        const uint32_t    stored[] = { 0, 0, 0, 0, 0, 1, K_NameCrc("PLACE"), K_NameCrc("GATE"), 1, K_NameCrc("GATE"), 0, 0, 0, 0,
                                       0, 0, 0, 0, 0, 0 };
        ReadCursor_K      cursor(std::as_bytes(std::span(stored)));
        SubWorld_K* const yard = Make<SubWorld_K>("SubWorld_K", "YARD");
        yard->Load(cursor);
        EXPECT_FALSE(cursor.Failed());
        EXPECT_EQ(cursor.Left(), 0u);
        yard->PostLoad1();
        yard->PostLoad2();
        return yard;
    }
    FlagSet<SubLevelState> StateOf(int record) const { return World->SubLevels[record].State; }

    World_K* World = nullptr;
    Node_K*  Place = nullptr;
    Node_K*  Gate  = nullptr;
    Game_K*  Game  = nullptr;
};

}  // namespace

TEST(SubWorld_K, ComesAndGoesWhileTheWorldIsPlayed)
{
    TestLevel level;
    EXPECT_FALSE(level.Execute("LoadSubLevel NOWHERE YARD 7"));
    // The command succeeds although nothing was loaded, so its result alone doesn't tell whether
    // the sub-level is there; the State does. An unknown world, as above, is a failure.
    EXPECT_TRUE(level.Execute("LoadSubLevel LEVEL YARD 7"));  // nothing of that name yet
    EXPECT_TRUE(level.StateOf(0).IsEmpty());

    level.LoadYard();
    EXPECT_TRUE(level.Execute("LoadSubLevel LEVEL YARD 7"));
    EXPECT_TRUE(level.StateOf(0).Has(SubLevelState::Loaded));
    EXPECT_EQ(level.Gate->Father, level.Place);
    EXPECT_EQ(level.Gate->GetWorld(), level.World);
    EXPECT_FALSE(level.Gate->Flags.Has(NodeFlag::OutOfWorld));

    // Announced, and gone a few frames later.
    level.Gate->Remove(true, false);  // the game hung it elsewhere
    // The first call marks the record as Removing, and the second finds nothing left to queue and
    // returns false.
    EXPECT_TRUE(level.Game->QueueRemoveLoaded(Type::SubLevel, false));
    EXPECT_FALSE(level.Game->QueueRemoveLoaded(Type::SubLevel, false));
    EXPECT_TRUE(level.StateOf(0).Has(SubLevelState::Removing));
    EXPECT_EQ(level.Gate->Father, nullptr);
    // The handle is taken while the node still exists. After the frames have run, level.Gate
    // points to a deleted node and only the handle may be asked.
    const Handle_K gate = level.Gate->GetHandle();
    level.RunFrames(5);
    EXPECT_TRUE(level.StateOf(0).IsEmpty());
    gData.ClassMgr->CheckHandles();
    EXPECT_FALSE(gate.IsValid());
}

TEST(SubWorld_K, SubDataWaitForTheirLevel)
{
    TestLevel level;
    EXPECT_FALSE(level.Game->RequestSubData(9));
    // Record 1 is included in record 0, which isn't loaded yet, so the request is refused with a
    // message. For 9 there is no record at all.
    EXPECT_FALSE(level.Game->RequestSubData(7));
    EXPECT_TRUE(level.Printed("> is include in SUBLEVEL_7"));

    level.World->SubLevels[0].State.Set(SubLevelState::Loaded);
    // The name becomes part of a console command, as the last check shows, so one with a semicolon
    // in it is refused.
    level.World->SubLevels[1].Name = "SHOP;eXit";
    EXPECT_FALSE(level.Game->RequestSubData(7));
    level.World->SubLevels[1].Name = "SHOP";
    EXPECT_TRUE(level.Game->RequestSubData(7));
    // A request that is still pending isn't made twice.
    EXPECT_FALSE(level.Game->RequestSubData(7));
    EXPECT_TRUE(gData.Cons->IsCommandPending("LoadSubData LEVEL SHOP 7"));
}

TEST(SubWorld_K, IsFiledWithTheCellsThatHideItWhereverItHangs)
{
    // GATE is loaded once while it hangs nowhere and once while it is already below PLACE. Both
    // ways have to end with the same filing.
    for (const bool hangsAlready : { false, true }) {
        TestLevel level;
        level.LoadYard();
        level.Gate->Object  = level.Make<Object_K>("CollisionVol_K", "BARS");
        level.Gate->BSphere = level.Gate->Object->BSphere = { 0, 0, 0, 1 };
        if (hangsAlready)
            level.Place->AddSon(*level.Gate, false, false);
        level.World->Update(0);
        // Set by hand after the update, to see that loading the sub-level keeps the index it
        // finds.
        level.Gate->VisibilityIndex = 5;

        level.Execute("LoadSubLevel LEVEL YARD 7");
        level.World->Update(0);
        EXPECT_TRUE(level.Gate->CollisionCells.IsFiled());
        EXPECT_EQ(level.Gate->VisibilityIndex, 5u);
    }
}

TEST(SubWorld_K, SubDataGoWhenTheyAreAskedToButNotWhileFilesAreWritten)
{
    TestLevel level;
    level.LoadYard();
    // The command says YARD while the sub-data record is called SHOP; the 7 is what connects them.
    ASSERT_TRUE(level.Execute("LoadSubData LEVEL YARD 7"));

    // The refusal must leave the record as it was, since the same call has to succeed once the
    // flag is cleared.
    gData.ClassMgr->IsBigFileWrite = true;
    EXPECT_FALSE(level.Game->QueueRemoveSubData(7, false));
    gData.ClassMgr->IsBigFileWrite = false;
    EXPECT_TRUE(level.Game->QueueRemoveSubData(7, false));
    level.RunFrames(5);
    EXPECT_TRUE(level.StateOf(1).IsEmpty());
}

TEST(SubWorld_K, UnknownOnesAreNotWaitedFor)
{
    TestLevel level;
    // No record has the id 3, so of the two ids only 7 is left to wait for. Waiting for 3 would
    // never end.
    level.Game->WaitForSubLevels(std::array{ 3, 7 }, {}, 0);
    EXPECT_EQ(level.Game->PendingSubLevels.GetCount(), 1);
    EXPECT_FALSE(level.Printed("Invalid SubData"));
}
