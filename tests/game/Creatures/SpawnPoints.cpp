/*
 * Plays through the life of enemy spawn points: when they bring a creature, take it away, give it
 * another life, or are finished for good. Most tests lay out a Meadow with spawn points set by
 * text defines, build a Pilot from it, and then fight, walk or restart the level. FindCreature
 * tells whether a creature is there now and gives null if not, while GetSpawnPoint reads what the
 * spawn point itself remembers. The last test checks how the define lines are turned into an
 * enemy's settings.
 */
#include "Creatures/Enemies_G.h"
#include "Creatures/EnemyGenerator_G.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Globals_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Enemies.h"
#include "Pieces/Missions.h"
#include "Pieces/Pickups.h"
#include "Progress/LevelAdvancement_G.h"
#include "Rendering/SystemDatas_K.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Mishaps.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

using testing::HasSubstr;

namespace {

struct Meadow : Course {
    Meadow() { PutLawn(*this); }
};

/// Stands still, and falls to one punch.
Spot PutWeakling(Spot in, const Vec3f& place, const std::string& defines = "")
{
    // The caller's defines come last. Lines are read in order, so they can override the ones set
    // here.
    return PutFrog(in, place).Define("DONOTHING;PUNCH_IMPACT 1").Define(defines);
}

// Goes through the generators by index until GetGenerator gives null, and counts those whose
// creature is out at this moment.
int CountCreatures()
{
    int count = 0;
    for (int i = 0; const DummyGen* spawnPoint = ScriptMgr().Enemies->GetGenerator(i); ++i)
        count += spawnPoint->GetState() == SpawnState::Spawned;
    return count;
}

// Starts the same level again within the same game, so progress is kept. Tests look their spawn
// points up by name afterwards, since the level has been set up anew.
void PlayAgain(Pilot& pilot)
{
    pilot.Command("PlayLevel COURSE P_PAKO");
    pilot.Wait(1);
    pilot.WaitForHero();
    WaitForPlay(pilot);
}

}  // namespace

TEST(SpawnPoint, GivesItsLivesWithAPauseBetweenThemAndAsGoodAsNew)
{
    Meadow course;
    PutWeakling(course, { 0, 0, 1 }, "NB 2;RESPAWNTIME 2");
    Pilot pilot(course);

    Beat(pilot, "FROG");
    // The pause is 2 seconds: after 1.8 nobody may be there, and after 0.4 more, at 2.2, the
    // second life must be.
    pilot.Wait(1.8f);
    EXPECT_EQ(FindCreature(pilot, "FROG"), nullptr);
    pilot.Wait(0.4f);
    const CreaturesMove_G* const again = FindCreature(pilot, "FROG");
    ASSERT_NE(again, nullptr);
    EXPECT_LT(Vec3f::Distance(again->GetPosition(), pilot.Locate("FROG")), 0.02f);
    // Nothing of the first death may cling to the new life: it has full size and full life, and
    // stands at its spawn point.
    EXPECT_FLOAT_EQ(again->GetNode()->WorldScale, 1);
    EXPECT_EQ(again->GetCreature()->LifeFactor, 1);

    Beat(pilot, "FROG");
    // Longer than the pause of 2 seconds, so a third life would have shown itself by now.
    pilot.Wait(3);
    EXPECT_EQ(FindCreature(pilot, "FROG"), nullptr);
    EXPECT_TRUE(GetSpawnPoint(pilot, "FROG").IsFinished());
}

TEST(SpawnPoint, HasALifeForEachRewardOrNoEndOfThem)
{
    Meadow     course;
    const Spot rich = PutWeakling(course, { 1, 0, 2 }).Named("RICH");
    // The stars are put into the spawn point itself. With no NB given, their number sets its
    // lives, so GetCount is 3.
    for (int i = 0; i < 3; ++i)
        PutStar(rich, {});
    // NB 255 stands for no end of lives. A kill is then not even counted, so GetKilled stays 0.
    PutWeakling(course, { 0, 0, 1 }, "NB 255;RESPAWNTIME 0.2");
    Pilot pilot(course);

    EXPECT_EQ(GetSpawnPoint(pilot, "RICH").GetCount(), 3);
    Beat(pilot, "FROG");
    AwaitCreature(pilot, "FROG");
    EXPECT_EQ(GetSpawnPoint(pilot, "FROG").GetKilled(), 0);
}

TEST(SpawnPoint, TakesBackWhatIsOutOfSightAndBringsItBackWhereItWas)
{
    Meadow course;
    // It waits 3 seconds and then walks to POND, so after 7 seconds it is well away from its spawn
    // point. Only then can its return tell the place where it was from the place where it began.
    PutDuck(course, { 0, 0, 4 }, 0, "WAITFOR 3;GOTONODE POND");
    course.Mark("POND", { 1.5f, 0, 5 });
    PutWeakling(course, { 0, 0, -5 }).Named("BEHIND");
    PutWeakling(course, { 0, 0, -1.5f }).Named("CLOSE_BEHIND");
    PutWeakling(course, { 1, 0, -5 }, "FORCED").Named("FORCED");
    // It stands in front of the hero, but about 5.1 away, beyond its own limit of 4. The other
    // three are behind him: 5 away is taken back, 1.5 away stays, and FORCED stays in spite of its
    // 5.
    PutWeakling(course, { -1, 0, 5 }, "DISTAPPEAR 4").Named("FAR");
    Pilot pilot(course);

    pilot.Wait(7);
    for (const auto& [name, isThere] : { std::pair{ "BEHIND", false }, { "CLOSE_BEHIND", true }, { "FORCED", true }, { "FAR", false } })
        EXPECT_EQ(FindCreature(pilot, name) != nullptr, isThere) << name;
    const Vec3f place = AwaitCreature(pilot, "DUCK").GetPosition();
    EXPECT_GT(place.x, 1);

    pilot.Until(
        "lose the duck from sight", [&] { return !FindCreature(pilot, "DUCK"); }, 10,
        [&] {
            pilot.Steer({ 0.3f, 0, -1 });
        });
    pilot.Until(
        "see it again", [&] { return FindCreature(pilot, "DUCK"); }, 15, [&] { pilot.SteerTo(place); });
    // Within 0.05 of where it was last seen, not back at x 0, where it was put.
    EXPECT_LT(Vec3f::Distance(FindCreature(pilot, "DUCK")->GetPosition(), place), 0.05f);

    // The switch removes even those with FORCED.
    pilot.Command("SWitchEnemies");
    pilot.Wait(0.1f);
    EXPECT_EQ(CountCreatures(), 0);
}

TEST(SpawnPoint, HasItsEnemyBackWhenTheHeroWakesAfterALostFight)
{
    constexpr Vec3f post{ 0, 0, 3.5f };

    Meadow course;
    PutTup(course, post, K_Pi);
    Pilot pilot(course);
    WaitForPlay(pilot);

    const CreaturesMove_G& tup = AwaitCreature(pilot, "TUP");
    pilot.Until(
        "be noticed", [&] { return tup.MoveFlags.Has(MoveFlag::Noticed); }, 10, [&] { pilot.SteerTo("TUP"); });
    // By then it is at least 2 from its post, so the check within 0.6 at the end can't pass by its
    // simply having stayed.
    pilot.Until(
        "lead it to where he wakes", [&] { return tup.GetPosition().z < 1.5f; }, 20,
        [&] {
            pilot.SteerTo({ 0, 0, 0 });
        });
    pilot.Steer({});
    StrikeDead(pilot);
    pilot.WaitForHero();
    // The creature is looked up afresh, as the one that was led away need not be the one that now
    // stands at the post.
    EXPECT_LT(Vec3f::Distance(AwaitCreature(pilot, "TUP").GetPosition(), post), 0.6f);
}

TEST(SpawnPoint, WaitsWhileSixteenOthersAreSeen)
{
    Meadow course;
    // Sixteen in a row behind the hero, from x -4 to 3.5. FORCED keeps them out though he never
    // looks at them.
    for (int i = 0; i < 16; ++i)
        PutWeakling(course, { 0.5f * static_cast<float>(i) - 4, 0, -2 }, "FORCED").Named("CROWD" + std::to_string(i));
    // At 4 from the start it is beyond its limit of 3, so it asks for a place only when the hero
    // comes closer, and by then the crowd has taken all sixteen.
    PutWeakling(course, { 0, 0, 4 }, "DISTAPPEAR 3");
    Pilot pilot(course);

    pilot.WalkTo({ 0, 0, 3 });
    EXPECT_EQ(FindCreature(pilot, "FROG"), nullptr);
    // Ending one of the crowd frees a place, and the waiting frog takes it.
    GetSpawnPoint(pilot, "CROWD0").End(SpawnState::Finished);
    AwaitCreature(pilot, "FROG");
}

TEST(SpawnPoint, RemembersItsKillsUnlessItIsToldNotTo)
{
    Meadow course;
    PutWeakling(course, { 0, 0, 1 }).Named("SAVED");
    PutWeakling(course, { 1, 0, 1.5f }, "DONTSAVE").Named("UNSAVED");
    PutBeetle(course, { 2, 0, 4 });
    Pilot pilot(course);

    Beat(pilot, "SAVED");
    Beat(pilot, "UNSAVED");
    // The restart must also cope with an enemy that is cut off in its attack, which is why the
    // errors are checked at the end.
    AwaitState(pilot, "BEETLE", State::NearAttack, [&] { pilot.SteerTo("BEETLE", 0.5f); });  // the level ends in the middle of it
    pilot.Steer({});
    PlayAgain(pilot);

    EXPECT_TRUE(GetSpawnPoint(pilot, "SAVED").IsFinished());
    AwaitCreature(pilot, "UNSAVED");
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST(SpawnPoint, CanBeMadeAndRemovedDuringPlay)
{
    Meadow course;
    PutWeakling(course, { 0, 0, 2 });
    course.Mark("EXTRA", { 1, 0, 2 });
    Pilot             pilot(course);
    EnemyGenerator_G& enemies = *ScriptMgr().Enemies.Get();

    // The 7 is the caller's own number, by which the spawn point is removed later. The result is
    // its index: 1, after the frog at 0. Its creature is there at once, with no frame run in
    // between.
    EXPECT_EQ(enemies.CreateGenerator(7, pilot.Find("EXTRA"), K_NameCrc("E_FROG")), 1);
    const Node_K& body = *FindCreature(pilot, "EXTRA")->GetNode();
    enemies.RemoveGenerator(7);
    // Removing the spawn point takes its creature out of the world in the same call.
    EXPECT_TRUE(body.Flags.Has(NodeFlag::OutOfWorld));
    EXPECT_EQ(enemies.GetGeneratorCount(), 1);
}

TEST(SpawnPoint, OfAKindThatIsMissingOrNoCreatureIsToldOnce)
{
    Meadow course;
    // One kind is in no library at all, the other exists but is no creature. Each gives exactly
    // one error, however long the hero stands near.
    course.Mark("MISSING", { 0, 0, 1 }).Define("GEN_NMY E_UNICORN");
    course.Mark("SILLY", { 0, 0, 2 }).Define("GEN_NMY IT_SOUND");
    Pilot pilot(course);

    pilot.WalkTo({ 0, 0, 1 });
    EXPECT_THAT(pilot.GetErrors(),
                testing::ElementsAre(HasSubstr("E_UNICORN, which no library holds"), HasSubstr("IT_SOUND, which is no creature")));
    EXPECT_EQ(CountCreatures(), 0);
}

TEST(SpawnPoint, WaitsWhileItsKindIsInNoLibrary)
{
    constexpr Name_K frog = K_NameCrc("E_FROG");
    Meadow           course;
    // Far enough behind the hero not to have come out yet, so its kind can be taken away before
    // the first Spawn.
    PutWeakling(course, { 0, 0, -7 });
    Pilot          pilot(course);
    SystemDatas_K& datas      = *gData.SystemDatas;
    DummyGen&      spawnPoint = *ScriptMgr().Enemies->GetGenerator(0);

    // The library is found through the object, so it must go before the object does.
    datas.RemoveWorldLib(datas.FindGameObjLib(frog));
    datas.RemoveGameObj(frog);
    spawnPoint.Spawn();
    // Unlike a kind that was never there, one whose library has gone is no error: the spawn point
    // keeps waiting.
    EXPECT_EQ(spawnPoint.GetState(), SpawnState::Waiting);
    EXPECT_THAT(pilot.GetErrors(), testing::IsEmpty());
}

TEST(SpawnPoint, IsRememberedAmongAHundredOthersInOnePlace)
{
    Meadow course;
    // All share one name and one place, and lie out of sight so that none comes out. The kill of
    // the frog must be remembered for it alone and not for one of these.
    for (int i = 0; i < 100; ++i)
        PutWeakling(course, { 0, 0, -7 }).Named("UNSEEN");
    PutWeakling(course, { 0, 0, 1 });
    Pilot pilot(course);

    Beat(pilot, "FROG");
    EXPECT_TRUE(GetSpawnPoint(pilot, "FROG").IsFinished());
    PlayAgain(pilot);
    EXPECT_TRUE(GetSpawnPoint(pilot, "FROG").IsFinished());
    EXPECT_FALSE(GetSpawnPoint(pilot, "UNSEEN").IsFinished());
    EXPECT_THAT(pilot.GetErrors(), testing::IsEmpty());
}

TEST(SpawnPoint, WinsAnErrandWithItsLastKill)
{
    Meadow     course;
    const Spot errand = PutErrand(course, { 0, 0, 1 }, Errand::Defeat, { 0, 0, 1 }, { .Defines = "DONTASKFORSAVE" }).Mission;
    // Both are put into the mission's own spot, which makes them the enemies to defeat. The first
    // kill must not win yet.
    PutWeakling(errand, { 0, 0, 1 }, "DONTSAVE").Named("FIRST");
    PutWeakling(errand, { 1, 0, 1.5f }, "DONTSAVE").Named("SECOND");
    Pilot pilot(course);

    BeginMission(pilot, "MISSION_SWITCH1");
    Beat(pilot, "FIRST");
    EXPECT_FALSE(GetRecord("MISSION_SWITCH1").IsWon());
    Beat(pilot, "SECOND");
    pilot.Until("win", [] { return GetRecord("MISSION_SWITCH1").IsWon(); });
}

TEST(SpawnPoint, WinsAnErrandWhenItsEnemyIsLuredIntoTheGoalAndIsThenOver)
{
    Meadow            course;
    // The goal at z 2.5 lies between the tup at 3 and the hero, who waits at 2.1, so a charge at
    // him carries the tup into it.
    const ErrandSpots errand = PutErrand(course, { 0, 0, 1 }, Errand::Lure, { 0, 0, 2.5f }, { .Defines = "DONTASKFORSAVE;KILLENEMYIFWON" });
    PutTup(errand.Mission, { 0, 0, 3 }).Define("DONTMOVE;FORCED");
    Pilot pilot(course);

    BeginMission(pilot, "MISSION_SWITCH1");
    pilot.WalkTo({ 0, 0, 2.1f });
    DodgeCharge(pilot, "TUP");
    pilot.Until("win", [] { return GetRecord("MISSION_SWITCH1").IsWon(); });
    WaitForControl(pilot);
    PlayAgain(pilot);
    // KILLENEMYIFWON finishes the spawn point although the tup was never beaten, and that outlasts
    // the restart.
    EXPECT_TRUE(GetSpawnPoint(pilot, "TUP").IsFinished());
}

TEST(Enemies_G, ReadsItsKindsSettingsThenItsSpawnPointsLineByLine)
{
    Meadow course;
    // Later lines win over earlier ones, in either case of letters: stick_impact 3 undoes
    // NO_STICK_IMPACT, and NO_PUNCH_IMPACT undoes PUNCH_IMPACT 3, leaving -1. A bare SPEED leaves
    // the 2 before it, and a bare SEE_DIST gives 1000.
    PutBeetle(course, { 0, 0, 4 })
        .Define("SPEED 2;SPEED;NO_STICK_IMPACT;stick_impact 3;PUNCH_IMPACT 3;NO_PUNCH_IMPACT;HIDE 4 1.5;ROUND 5 3;THROW;NO_DECOR;"
                "SEE_VOL;SEE_DIST;GUARDVALUEMAX 2;NO_WRATH;MOO 7");
    Pilot            pilot(course);
    const Enemies_G& beetle = static_cast<Enemies_G&>(*AwaitCreature(pilot, "BEETLE").GetCreature());

    // No line above sets this one, so it shows that the settings of the beetle's kind were read
    // first.
    EXPECT_EQ(beetle.NearAttackDistance, 0.26f);
    EXPECT_EQ(beetle.GetMotionScale(), 2);
    EXPECT_EQ(beetle.Stick.Damage, 3);
    EXPECT_EQ(beetle.Punch.Damage, -1);
    EXPECT_EQ(beetle.AttackDistance, 1.5f);
    EXPECT_THAT(beetle.MoveOrder, testing::FieldsAre(OrderType::GoRound, 0, testing::_, 3, 0.2f, 5, testing::_));
    EXPECT_EQ(beetle.ThrowTime, 4);
    EXPECT_EQ(beetle.GetTuningValue(), 0);
    EXPECT_FALSE(beetle.SeesByVolume);
    EXPECT_EQ(beetle.SeeDistance, 1000);
    EXPECT_EQ(beetle.GetGaugeOverrides().FarTime, 2);
    EXPECT_FALSE(beetle.HasWrath());
}
