// Parts of a level that come while it is played, and go: what they bring is as good as what was there from the start.

#include "Creatures/EnemyGenerator_G.h"
#include "Creatures/WanderingPath_G.h"
#include "Flow/ScriptManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/IT_Condition.h"
#include "Objects/LiquidFlow_G.h"
#include "Objects/PointJump_G.h"
#include "Objects/Ropes_G.h"
#include "Pieces/Carriables.h"
#include "Pieces/Climbing.h"
#include "Pieces/Enemies.h"
#include "Pieces/Missions.h"
#include "Pieces/Pickups.h"
#include "Pieces/Waypoints.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/SubLevels.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

// Numbers under which the tests add their sub-levels to a course and later load and remove them.
constexpr int Garden = 1, Shed = 2;

/// Its node is named like it.
struct Kind {
    const char* Name;
    // Takes the name from outside, so that one kind can stand both in the level itself and in the
    // part without the two being confused.
    void (*Put)(Spot in, const std::string& name);
    // Asks the manager in charge whether it has the node. Jets and perches are known by their
    // first son, a hidden thing shows it by its flag, and a lane must be listed exactly once, so
    // one entered twice fails too.
    bool (*IsKnown)(Node_K& node);
};

// clang-format off
constexpr Kind Kinds[] = {
    { "ROPE",
      [](Spot in, const std::string& name) { PutRope(in, { 2, 0, 0 }, { 2, 0, 1 }).Named(name); },
      [](Node_K& node) { return ScriptMgr().Ropes->FindRope(&node) != nullptr; } },
    { "JET",
      [](Spot in, const std::string& name) { in.Mark(name, { 2, 1, 2 }).Mark("LIQUID_FLOW", {}); },
      [](Node_K& node) { return ScriptMgr().Liquids->FindJet(node.FirstSon) != nullptr; } },
    { "PERCH",
      [](Spot in, const std::string& name) { in.Mark(name, { -2, 0, 0 }).Mark("POINT_JUMP", {}); },
      [](Node_K& node) { return ScriptMgr().JumpPoints->FindJump({}, std::array{ node.GetWorldPosition() }, 0.1f).Node.Get() == node.FirstSon; } },
    { "HIDDEN",
      [](Spot in, const std::string& name) { in.Mark(name, { -2, 0, 1 }).Define("CONDITION_OBJECT;DEFAULTHIDE"); },
      [](Node_K& node) { return node.Flags.Has(NodeFlag::OutOfWorld); } },
    { "LANE",
      [](Spot in, const std::string& name) { in.PutSpline({ { -2, 0, 2 }, { -2, 0, 3 } }).Named(name).Define("WANDERING"); },
      [](Node_K& node) { return std::ranges::count(ScriptMgr().WanderingPaths->GetSteps(), HandleTo<Node_K>(&node), &WanderingStep::Spline) == 1; } },
    { "NEST",
      [](Spot in, const std::string& name) { PutFrog(in, { 2, 0, 3 }).Named(name); },
      [](Node_K& node) { return ScriptMgr().Enemies->FindGeneratorById(&node) != nullptr; } },
};
// clang-format on

}  // namespace

TEST(Parts, WhatTheyBringIsKnownEachTimeAndWhatTheLevelHasStaysSo)
{
    Course course;
    Level  part("PART");
    PutLawn(course);
    for (const Kind& kind : Kinds) {
        // The level's own things stand 6 behind those of the part, well beyond the 0.1 within
        // which a perch is searched for, so neither can be taken for the other.
        kind.Put(course.Mark("ELSEWHERE", { 0, 0, -6 }), std::string("OWN_") + kind.Name);
        kind.Put(part, kind.Name);
    }
    course.AddSubLevel(part, Garden);
    Pilot pilot(course);
    WaitForPlay(pilot);

    const auto expect = [&](const std::string& prefix) {
        pilot.Wait(0.1f);
        for (const Kind& kind : Kinds) {
            Node_K* const node = pilot.Find(prefix + kind.Name);
            // The node is tested first because IsKnown takes a reference, and a thing that never
            // came has to fail here and not crash.
            EXPECT_TRUE(node && kind.IsKnown(*node)) << prefix << kind.Name;
        }
    };
    // The second visit shows what the first removal left behind: an entry that stayed would be
    // doubled, and one wrongly kept as known would stop the new one from being added.
    for (int visit = 0; visit < 2; ++visit) {
        LoadSubLevel(pilot, Garden);
        expect("");
        expect("OWN_");
        RemoveSubLevel(pilot, Garden);
        pilot.Command("CheckHandles");
        // Removing the part must take out its own entries only, so the level's things are asked
        // for once more without it.
        expect("OWN_");
    }
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST(Parts, WhatWasTakenBrokenAndBeatenInThemStaysSoInWhateverOrderTheyCome)
{
    Course course;
    Level  garden("GARDEN"), shed("SHED");
    PutLawn(course);
    PutFrog(course, { 0, 0, -7 });  // brings their library
    PutStar(garden, { 0, 0, 0.6f }).Named("TAKEN");
    PutCrate(garden, { 0, 0, 1.5f }).Named("BROKEN");
    PutFrog(garden, { 1, 0, 1.5f }).Named("BEATEN").Define("DONOTHING;PUNCH_IMPACT 1");
    // The star is a son of the crate and comes out when the crate breaks, which the last step of
    // the test uses.
    PutStar(PutCrate(shed, { -1, 0, 1.5f }).Named("WHOLE"), { 0, 0, -0.2f }).Named("HIDDEN_STAR");
    PutStar(shed, { -3, 0, 0 }).Named("LEFT");
    PutFrog(shed, { -2, 0, 3 }).Named("ALIVE").Define("DONOTHING;PUNCH_IMPACT 1");
    course.AddSubLevel(garden, Garden);
    course.AddSubLevel(shed, Shed);
    {
        Pilot pilot(course);
        WaitForPlay(pilot);
        LoadSubLevel(pilot, Garden);
        pilot.WalkTo("TAKEN");
        Punch(pilot, "BROKEN");
        Beat(pilot, "BEATEN");
        RemoveSubLevel(pilot, Garden);
        pilot.Command("CheckHandles");

        // The garden was loaded first before and now comes second. Marks kept by order of loading
        // would fall on the shed, and LEFT, WHOLE and ALIVE would be gone in place of TAKEN,
        // BROKEN and BEATEN.
        for (const int part : { Shed, Garden })
            LoadSubLevel(pilot, part);
        pilot.Wait(0.2f);
        EXPECT_FALSE(IsThere(pilot, "TAKEN") || IsThere(pilot, "BROKEN"));
        EXPECT_TRUE(GetSpawnPoint(pilot, "BEATEN").IsFinished());
        EXPECT_TRUE(IsThere(pilot, "LEFT") && IsThere(pilot, "WHOLE"));
        EXPECT_FALSE(GetSpawnPoint(pilot, "ALIVE").IsFinished());
        // Still one point: the star taken on the first visit is neither lost nor counted again
        // when its part returns.
        EXPECT_EQ(ScriptMgr().GameMgr->Shop.Points, 1u);

        // The shed's hidden star must not have inherited a mark from the garden, so breaking its
        // crate brings the second point.
        Punch(pilot, "WHOLE");
        pilot.Until(
            "get its star", [] { return ScriptMgr().GameMgr->Shop.Points == 2; }, 3);
    }
}

TEST(Parts, WhatAThiefKeepsLiesWhereItLayWhenHisPartGoes)
{
    constexpr Vec3f place{ 0, 0, 0.4f };

    Course course;
    Level  wood("WOOD");
    PutLawn(course);
    PutMole(course, { 0, 0, -9 });  // brings its library
    PutCarriable(course, Carriable::Sack, place);
    PutMole(wood, { 0, 0, 2 });
    course.AddSubLevel(wood, Garden);
    Pilot pilot(course);
    WaitForPlay(pilot);
    LoadSubLevel(pilot, Garden);

    PickUp(pilot, "IT_SACK");
    // He carries the sack towards the mole at z = 2 until his hands are empty, which means that it
    // has been taken from him.
    Follow(pilot, { { 0, 0, 1.8f } }, [&] { return pilot.GetMover().GetLoad() == nullptr; });
    pilot.Until("be told who has it", [] { return GetDialog(); });
    WaitForControl(pilot);
    // The sack has to be out of sight before the part is removed. Otherwise finding it afterwards
    // would prove nothing.
    pilot.Until("see the last of it", [&] { return !IsThere(pilot, "IT_SACK"); });

    RemoveSubLevel(pilot, Garden);
    pilot.Wait(0.1f);
    EXPECT_TRUE(IsThere(pilot, "IT_SACK"));
    // It must be back where it lay at the start, at z = 0.4, and not where the thief took it, near
    // z = 1.8.
    EXPECT_LT(Vec3f::Distance(pilot.Locate("IT_SACK"), place), 0.1f);
}

TEST(SavedThings, AHeartThatHeLeftBesideItsPotLiesThereAgain)
{
    Course course;
    PutLawn(course);
    // The heart is a son of the crate, 0.4 to the side and 0.2 behind it. When the level starts
    // again the broken crate has to stay away without taking its son along.
    PutLife(PutCrate(course, { 0, 0, 0.8f }).Named("CRATE"), { 0.4f, 0, 0.2f }).Named("HEART");
    Pilot pilot(course);
    WaitForPlay(pilot);
    Punch(pilot, "CRATE");

    pilot.Command("PlayLevel COURSE P_PAKO");
    pilot.WaitForHero();
    EXPECT_TRUE(IsThere(pilot, "HEART"));
    EXPECT_FALSE(IsThere(pilot, "CRATE"));
}

TEST(SavedThings, KeepTheirMarksWhenTheLevelHasNewOnesBeforeThem)
{
    // Lives outside the loop because it carries the save from the first round, whose course and
    // pilot are gone by then, into the second.
    SaveImage image;
    for (const bool hasMore : { false, true }) {
        Course course;
        PutLawn(course);
        // The new things are put first to shift the order. TAKEN was star 0 and is now star 1, so
        // a mark kept by number would remove NEW and bring TAKEN back.
        if (hasMore) {
            PutStar(course, { 3, 0, 1 }).Named("NEW");
            PutCrate(course, { 3, 0, 2 }).Named("NEW_CRATE");
        }
        PutStar(course, { 0, 0, 0.6f }).Named("TAKEN");
        PutStar(course, { 3, 0, 0 }).Named("LEFT");
        PutCrate(course, { 0, 0, 1.5f }).Named("BROKEN");
        PutCrate(course, { 3, 0, 3 }).Named("WHOLE");
        Pilot pilot(course);
        if (!hasMore) {
            WaitForPlay(pilot);
            pilot.WalkTo("TAKEN");
            Punch(pilot, "BROKEN");
            image = ScriptMgr().GameMgr->BuildSaveImage().value();
            continue;
        }
        // Has to come before PlayLevel, since the level looks up its marks as it starts.
        ASSERT_TRUE(ScriptMgr().GameMgr->RestoreImage(image));
        gData.Cons->Execute("PlayLevel COURSE P_PAKO");
        pilot.WaitForHero();
        for (const char* const name : { "TAKEN", "BROKEN" })
            EXPECT_FALSE(IsThere(pilot, name)) << name;
        for (const char* const name : { "NEW", "NEW_CRATE", "LEFT", "WHOLE" })
            EXPECT_TRUE(IsThere(pilot, name)) << name;
    }
}

TEST(SavedThings, FindsOfAMissionThatGoesOnStayFound)
{
    constexpr Vec3f found{ 0, 0, 1 }, left{ 3, 0, 1 };

    Course course;
    PutLawn(course);
    const Spot sweep = PutSweep(course, { 0, 0, -2 }, Find::Pane, {}, { .Defines = "AUTOSTARTIFNOTWON", .Text = -1 });
    // A find is placed relative to its mission, so the mission's position is subtracted: z = 1 in
    // the world becomes 1 - (-2) = 3 here.
    PutFind(sweep, found - sweep->Position, Find::Pane).Named("FOUND");
    PutFind(sweep, left - sweep->Position, Find::Pane).Named("LEFT");
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.WalkTo(found);
    // Taken between the two walks, so the image knows that FOUND is taken but nothing of what the
    // second walk does.
    const SaveImage image = ScriptMgr().GameMgr->BuildSaveImage().value();
    pilot.WalkTo(left + Vec3f{ -0.5f, 0, 0 });

    ASSERT_TRUE(ScriptMgr().GameMgr->RestoreImage(image));
    pilot.Command("PlayLevel COURSE P_PAKO");
    pilot.WaitForHero();
    WaitForPlay(pilot);
    pilot.Wait(0.5f);
    EXPECT_FALSE(IsThere(pilot, "FOUND"));
    ASSERT_TRUE(IsThere(pilot, "LEFT"));
    // Only LEFT can still be picked up, so the mission can be won only if FOUND counts from the
    // save.
    pilot.Until(
        "win", [] { return ScriptMgr().IsMissionConditionMet({}, "MISSION_COLLECTTRIGGER1")->IsWon(); }, 5, [&] { pilot.SteerTo(left); });
}

TEST(SavedThings, AMissionWhoseFindsAreAllTakenIsWonAsItBegins)
{
    Course course;
    PutLawn(course);
    PutSweep(course, { 0, 0, -2 }, Find::Pane, { { 3, 0, 1 } }, { .Defines = "AUTOSTARTIFNOTWON", .Text = -1 });
    Pilot pilot(course);
    WaitForPlay(pilot);
    // Marks the only find as collected without walking to it. After the restart nothing is left to
    // pick up that could trigger the win, so the mission has to notice by itself that it is
    // complete.
    IT_COLLECT_G::GetAll()[0].NoteCollected();
    pilot.Command("PlayLevel COURSE P_PAKO");
    pilot.Until("win", [] { return ScriptMgr().IsMissionConditionMet({}, "MISSION_COLLECTTRIGGER1")->IsWon(); });
}

TEST(SavedThings, OfAnOlderSaveAreFoundByTheirOrder)
{
    Course course;
    PutLawn(course);
    // The digit in the name also sets the place: STAR2 stands at z = 2. The order in which the
    // things are put is what the older marks refer to.
    for (const char* const name : { "STAR0", "STAR1", "STAR2" })
        PutStar(course, { 3, 0, static_cast<float>(name[4] - '0') }).Named(name);
    for (const char* const name : { "CRATE0", "CRATE1" })
        PutCrate(course, { -3, 0, static_cast<float>(name[5] - '0') }).Named(name);
    for (const char* const name : { "FROG0", "FROG1" })
        PutFrog(course, { static_cast<float>(name[4] - '0'), 0, 4 }).Named(name);
    Pilot pilot(course);

    // It ends where the place does, and a level has its marks as bits and bytes.
    LevelAdvancement_G& level = *ScriptMgr().GetCurrentLevelData();
    // Bit 1 stands for STAR1 and, below, bit 0 for CRATE0, while kills have an entry for each
    // frog, so entry 1 is FROG1.
    level.Older.Collected[0]  = 0b010;
    level.Older.Broken[0]     = 0b01;
    level.Older.Kills[1]      = 1;
    const SaveImage image     = ScriptMgr().GameMgr->BuildSaveImage().value();
    // These four sizes have to match the sections at the end of the image, in the order things,
    // texts, hunts, done. A change to what is saved there must be made here too, or the cut falls
    // inside a section. With 2 levels, things is 2 * 3 * 4 + 4 = 28 bytes and done is 3 * 4 = 12.
    const size_t    things    = ScriptMgr().Levels.size() * 3 * sizeof(uint32_t) + sizeof(uint32_t);
    const size_t    texts     = 2 * sizeof(uint32_t);
    const size_t    done      = (ScriptMgr().Levels.size() + 1) * sizeof(uint32_t);
    size_t          hunts     = sizeof(uint32_t);
    for (const HandleTo<LevelData_G>& other : ScriptMgr().Levels)
        hunts += 2 * other->GetAdvancement().Missions.size();
    const auto cutOff = [&](size_t size) {
        // The image starts with its own length, which counts these four bytes too. Cutting 12 from
        // an image of 200 copies the first 188 bytes and writes 188 in front, so the shorter image
        // agrees with itself. The size must be less than the length, or the subtraction wraps
        // round.
        const auto             length = static_cast<uint32_t>(ReadCursor_K(image.Bytes).Read<uint32_t>() - size);
        std::vector<std::byte> sections(image.Bytes.begin(), image.Bytes.begin() + length);
        std::memcpy(sections.data(), &length, sizeof length);
        return SaveImage(sections);
    };
    ASSERT_TRUE(ScriptMgr().GameMgr->RestoreImage(cutOff(done)));
    // Both cuts must be accepted, but this second one, without any of the four sections, replaces
    // the first and is what the visits below start from.
    ASSERT_TRUE(ScriptMgr().GameMgr->RestoreImage(cutOff(things + texts + hunts + done)));

    // The first start has to find the things by their order, and the second must come to the same
    // result from what the first one left.
    for (int visit = 0; visit < 2; ++visit) {
        pilot.Command("PlayLevel COURSE P_PAKO");
        pilot.WaitForHero();
        EXPECT_TRUE(IsThere(pilot, "STAR0") && !IsThere(pilot, "STAR1") && IsThere(pilot, "STAR2"));
        EXPECT_TRUE(!IsThere(pilot, "CRATE0") && IsThere(pilot, "CRATE1"));
        EXPECT_TRUE(!GetSpawnPoint(pilot, "FROG0").IsFinished() && GetSpawnPoint(pilot, "FROG1").IsFinished());
    }
}
