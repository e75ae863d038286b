/*
 * Checks the rules that show, hide or move objects according to missions, other objects, the
 * player and unlocked abilities. Objects receive their rules as defines when the course is built,
 * and the pilot then plays it. Most tests look at the objects, let the hero walk into the volume
 * that wins MISSION_CHECK1, give the conditions time to act and look again. Some also reset the
 * game or take an exit that leads back into the same level, to see what outlasts that.
 */
#include "Flow/ScriptManager_G.h"
#include "Objects/IT_Condition.h"
#include "Pieces/Hazards.h"
#include "Pieces/Pickups.h"
#include "Pieces/Waypoints.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

using testing::Contains;
using testing::HasSubstr;

namespace {

/// Won by walking into it.
void PutCheckAhead(Course& course)
{
    course.PutVolume("MissionVolumeAgent_G", { 0, 0, 0.7f }, { 1, 1, 0.1f }).Named("MISSION_CHECK1");
}

// Puts an empty marker at x = 2 with its rules behind CONDITION_OBJECT. Tests of teleporting rely
// on that x to tell whether the object has moved.
Spot PutRuled(Course& course, const std::string& name, const std::string& rules)
{
    return course.Mark(name, { 2, 0, 0 }).Define("CONDITION_OBJECT;" + rules);
}

}  // namespace

TEST(Conditions, AGateBarsTheWayUntilItsMissionIsWon)
{
    Course course;
    PutLawn(course);
    PutCheckAhead(course);
    PutGate(course, { 0, 0, -0.5f }, 0, "M_WON #COURSE#MISSION_CHECK1", 2);
    Pilot pilot(course);
    WaitForPlay(pilot);

    // He first runs against the gate and then tries to jump over it. Both attempts must leave him
    // on the near side of z = -0.5.
    pilot.Steer({ 0, 0, -1 });
    pilot.Wait(0.8f);
    pilot.DoubleJumpTo({ 0, 0, -1 });
    pilot.Wait(1);
    pilot.TakePicture("gate");
    EXPECT_GT(pilot.GetPosition().z, -0.5f);

    pilot.WalkTo("MISSION_CHECK1");
    pilot.Until("see it gone", [&] { return !IsThere(pilot, "GATE"); });
    pilot.WalkTo({ 0, 0, -1 });
}

TEST(Conditions, AGateSwingsOpenOnceAndStandsOpenFromThenOn)
{
    Course course;
    PutLawn(course);
    PutCheckAhead(course);
    PutExit(course, { 0, 0, 1.5f }, 0, "COURSE");
    PutSwingingGate(course, { 0, 0, -0.8f }, 0, "M_WON #COURSE#MISSION_CHECK1", 0.7f);
    Pilot pilot(course);
    WaitForPlay(pilot);
    // Compares the leaf's own x axis with that of the world. Below -0.9 it has turned by more than
    // about 154 degrees, so a leaf that is still swinging does not count as open.
    const auto isOpen = [&] { return IsThere(pilot, "OPEN_GATE") && pilot.Find("OPEN_GATE")->WorldRot.RotateVec3({ 1, 0, 0 }).x < -0.9f; };

    pilot.WalkTo("MISSION_CHECK1");
    pilot.Until("see the leaf", [&] { return IsThere(pilot, "OPEN_GATE"); });
    // The leaf has to appear shut, or the swing would be skipped when the mission is won.
    EXPECT_FALSE(isOpen());
    pilot.Until("see it swing open", isOpen, 4);

    // After the reset, and again after the level has been entered anew, the gate is found open
    // without the mission being won a second time.
    pilot.Command("ResetGame 1");
    pilot.Wait(0.2f);
    EXPECT_TRUE(isOpen());
    TakeExit(pilot, "COURSE");
    EXPECT_TRUE(isOpen());
}

TEST(Conditions, WhatIsBrokenStaysSo)
{
    Course course;
    PutLawn(course);
    // Without any rule, nothing tells the conditions to hide the crate. They must still not bring
    // it back once it is broken.
    PutCrate(course, { 0, 0, 0.4f }).Named("CRATE").Define("CONDITION_OBJECT");
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.WalkTo({ 0, 0, 0.15f });
    pilot.Press(Key::Context);
    pilot.Until("break it", [&] { return !IsThere(pilot, "CRATE"); });
    pilot.Wait(0.5f);
    EXPECT_FALSE(IsThere(pilot, "CRATE"));
}

TEST(Conditions, RulesAreReadInTheirOrder)
{
    // Later rules override earlier ones: with CHECK2 open and CHECK1 won, HIDE_M_OPEN followed by
    // UNHIDE_M_WON leaves the object visible. A STOP rule that applies ends the reading, so with
    // one in between it stays hidden. Words in lower case or with something in front have no
    // effect. The position in the table matters, since the objects are named CASE0, CASE1 and so
    // on, and one rule refers to CASE1.
    const struct {
        const char* Rules;
        bool        Before, After;  ///< there, around the win of the first check
    } cases[] = {
        { "DEFAULTHIDE", false, false },
        { "DEFAULTHIDE;UNHIDE_M_WON MISSION_CHECK1", false, true },
        { "UNHIDE_M_WON MISSION_CHECK1", true, true },
        { "HIDE_M_WONCLOSED MISSION_CHECK1", true, false },
        { "HIDE_M_OPEN MISSION_CHECK2;UNHIDE_M_WON MISSION_CHECK1", false, true },
        { "HIDE_M_OPEN MISSION_CHECK2;STOP_M_OPEN MISSION_CHECK2;UNHIDE_M_WON MISSION_CHECK1", false, false },
        { "HIDE_M_CLOSED MISSION_CHECK2;HIDE_M_RUNNING MISSION_CHECK2", true, true },
        { "DONTHIDEUNHIDE;DEFAULTHIDE;HIDE_M_WON MISSION_CHECK1", true, true },
        { "HIDE_O_HIDDEN CASE1", false, true },
        { "HIDE_P_PLAYER P_PAKO", false, false },
        { "HIDE_P_PLAYER P_VESK_M;HIDE_G_DEMO;HIDE_PLATEFORM_WII;HIDE_LAUNCHED_FROM_MENU", true, true },
        { "HIDE_LAUNCHED_FROM_STORY", false, false },
        { "hide_m_won MISSION_CHECK1;X_HIDE_M_WON MISSION_CHECK1;HIDE_", true, true },
    };
    Course course;
    PutLawn(course);
    // No volume is put for MISSION_CHECK2, so it stays open throughout, neither closed nor
    // running.
    PutCheckAhead(course);
    for (size_t i = 0; i < std::size(cases); ++i)
        PutRuled(course, "CASE" + std::to_string(i), cases[i].Rules);
    PutRuled(course, "MOVED", "TELEP_M_END MISSION_CHECK1 THERE");
    PutExit(course, { 0, 0, 1.5f }, 0, "COURSE");
    PutRuled(course, "CARRIED", "HIDE_M_WON MISSION_CHECK1");
    course.Mark("THERE", { -2, 1, 0 });
    Pilot pilot(course);
    WaitForPlay(pilot);
    // While suspended, CARRIED ignores its rule even though the mission is won. One frame after
    // Resume the rule takes effect.
    ScriptMgr().Conditions->Suspend(pilot.Find("CARRIED"));

    for (size_t i = 0; i < std::size(cases); ++i)
        EXPECT_EQ(IsThere(pilot, "CASE" + std::to_string(i)), cases[i].Before) << cases[i].Rules;
    EXPECT_EQ(pilot.Locate("MOVED").x, 2);

    pilot.WalkTo("MISSION_CHECK1");
    pilot.Wait(2);

    for (size_t i = 0; i < std::size(cases); ++i)
        EXPECT_EQ(IsThere(pilot, "CASE" + std::to_string(i)), cases[i].After) << cases[i].Rules;
    EXPECT_TRUE(IsThere(pilot, "CARRIED"));
    ScriptMgr().Conditions->Resume(pilot.Find("CARRIED"));
    pilot.RunFrame();
    EXPECT_FALSE(IsThere(pilot, "CARRIED"));

    TakeExit(pilot, "COURSE");
    EXPECT_NEAR(pilot.Locate("MOVED").x, -2, 0.001f) << "a won mission ends anew with each start of its level";
}

TEST(Conditions, AFallPutsThingsBack)
{
    Course course;
    PutLawn(course, 1);
    PutPit(course, { 0, -3, 0 }, { 8, 2, 8 });
    // The dash fills the place where other rules name a mission; the target of the move follows
    // it.
    PutRuled(course, "MOVED", "TELEP_P_DIED - THERE");
    course.Mark("THERE", { -2, 1, 0 });
    Pilot pilot(course);
    WaitForPlay(pilot);

    RunInto(pilot, { 0, 0, 1 }, State::TeleportFall);
    // Falling alone does not move the object yet. That is done by the time the hero is back.
    EXPECT_EQ(pilot.Locate("MOVED").x, 2);
    pilot.WaitForHero();

    EXPECT_NEAR(pilot.Locate("MOVED").x, -2, 0.001f);
}

TEST(Conditions, BadRulesAreReportedAndLeftOut)
{
    // Fills the object up to its limit with harmless rules. The one added after them would hide
    // it, as CHECK1 is open, so its being visible shows that the surplus rule was dropped.
    std::string tooMany;
    for (int i = 0; i < ConditionObject::MaxRules; ++i)
        tooMany += "UNHIDE_M_OPEN MISSION_CHECK1;";
    Course course;
    PutLawn(course);
    PutRuled(course, "UNKNOWN",
             "HIDE_M_CLOSED MISSION_NONE;HIDE_M_WON;HIDE_M_WON #;HIDE_L_OPEN NOWHERE;HIDE_O_HIDDEN NOBODY;TELEP_M_OPEN MISSION_CHECK1");
    PutRuled(course, "CROWDED", tooMany + "HIDE_M_OPEN MISSION_CHECK1");
    Pilot pilot(course);

    EXPECT_TRUE(IsThere(pilot, "UNKNOWN"));
    EXPECT_TRUE(IsThere(pilot, "CROWDED"));
    // Each complaint must appear exactly once, not again whenever the rules are evaluated.
    for (const char* line :
         { "Mission inconnue dans un IT_Condition : MISSION_NONE", "Node inconnu dans un IT_Condition : NOBODY", "more than 32 rules" })
        EXPECT_THAT(pilot.GetErrors(), Contains(HasSubstr(line)).Times(1));
}

TEST(Conditions, AVolumeShowsWhatIsUnlocked)
{
    Course course;
    PutLawn(course);
    PutCheckAhead(course);
    ShowWhenUnlocked(PutBlock(course, { 1, 0, 0 }, { 2, 1, 1 }).Named("STEP"), "ABILITY LONGJUMP");
    // The door rises from 0 to 1 within a second, once, and does not start by itself. The volume's
    // child NOTOK_START holds that animation, which must not run before LONGJUMP is unlocked.
    const Spot        door = course.Mark("DOOR", { -2, 0, 0 });
    const std::string opens =
        door.Animate({ .Position = { { 0, { -2, 0, 0 } }, { 1, { -2, 1, 0 } } }, .AutoStart = false, .PlaysOnce = true });
    course.PutVolume("ConditionVolumeAgent_G", {}, { 1, 1, 1 })
        .Define("OK ALWAYS;NOTOK ABILITY LONGJUMP")
        .PutVolume({ .Anims = { opens } }, {})
        .Named("NOTOK_START");
    Pilot pilot(course, { .Lines = "UnlockNeed ABILITY LONGJUMP MISSION COURSE MISSION_CHECK1" });
    WaitForPlay(pilot);
    pilot.WalkTo("MISSION_CHECK1");
    pilot.Wait(1);
    EXPECT_FALSE(IsThere(pilot, "STEP"));
    EXPECT_NEAR(pilot.Locate("DOOR").y, 0, 0.01f);

    // Winning the mission meets the need but unlocks nothing yet: a second later the step is still
    // missing. This call is what applies it.
    ScriptMgr().UpdateUnlocks();
    pilot.Wait(1.2f);

    EXPECT_TRUE(IsThere(pilot, "STEP"));
    EXPECT_NEAR(pilot.Locate("DOOR").y, 1, 0.01f);
}
