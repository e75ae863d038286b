// What each dialog of a mission says, and that it has room for it.

#include "Flow/ScriptManager_G.h"
#include "Pieces/Missions.h"
#include "Pieces/Pickups.h"
#include "game/Pilot/Missions.h"
#include "game/Playing.h"

namespace {

/// Frames and buttons stand below each other, and all of them on the screen.
void ExpectTidy(const Dialog_G& dialog)
{
    // Frames go in before buttons, and the loop below relies on that order: a button that stood
    // above a frame would fail.
    std::vector<Rect2D> boxes;
    std::ranges::transform(dialog.GetFrames(), std::back_inserter(boxes), &Frame_G::Box);
    std::ranges::transform(dialog.GetButtons(), std::back_inserter(boxes), &Button_G::Box);

    float bottom = 0;
    // The exchange stores this box's lower edge and gives back the one before. After a box that
    // ends at 30, the next may begin at 30 or at 29.99, but not at 25. The first is compared with
    // 0, the top of the screen.
    for (const Rect2D& box : boxes)
        EXPECT_GE(box.Y + 0.01f, std::exchange(bottom, box.GetBottom()));
    EXPECT_LE(bottom, VirtualScreen.Height);
}

}  // namespace

TEST(ResultDialogs, TellWhatHasHappenedAndOfferTheWaysOn)
{
    // An empty Menu leaves it to the command which dialog opens. The words are regular
    // expressions, and ^ ties most of them to the very first words of the dialog.
    constexpr struct {
        const char *Command, *Menu, *Words;
    } cases[] = {
        { "AskMenuSave", "", "^Well done!\nGathering.*Time 00:0.*Save and continue.*Continue" },
        { "AskMenuSave", "MENU_LEVELSUCCESS", "^Level completed\nThe Yard \nSave and continue.*Continue" },
        { "AskMenuSave", "MENU_GAMEWON",
          "^You have finished the game\nThank you for playing![^\n]* \nTime 0:00\nSave, and back to the title.*Save and "
          "continue.*Continue" },
        { "AskMenuSave", "MENU_MINIGAMESUCCESS", "Best results.*1\\. .*2\\. .*3\\. .*Try again.*Quit" },
        { "AskMenuSave", "MENU_SAVE", "^Save the game\\?\nYes.*No" },
        { "AskFailureMenu", "", "^Not this time\nGathering.*Try again.*Leave it for now.*Quit" },
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.Words);
        Course course;
        PutLawn(course);
        PutSweep(course, { 0, 0, 1 }, Find::Apple, { { 0, 0, 3 } });
        Pilot pilot(course);
        BeginMission(pilot, "MISSION_COLLECTTRIGGER1");

        // The parentheses make a std::string first. Without them two plain character pointers
        // would be added, which does not compile.
        pilot.Command(row.Command + (" " + std::to_string(GetRecord("MISSION_COLLECTTRIGGER1").GetReference())) + " " + row.Menu);
        pilot.Wait(0.5f);

        // If no dialog has opened, the test ends here and the pointer below is not followed.
        ASSERT_THAT(ReadDialog(), testing::ContainsRegex(row.Words));
        pilot.TakePicture(std::string("dialog_") + row.Command + row.Menu);
        ExpectTidy(*GetDialog());
    }
}

TEST(ResultDialogs, LeaveTheHeroFreeHoweverMuchTheyTell)
{
    Course course;
    PutLawn(course);
    PutSweep(course, { 0, 0, 1 }, Find::Apple, { { 0, 0, 3 } });
    Pilot pilot(course);
    pilot.Command("AddBriefingINFOS NEXT 2401 ICON_FLAG");

    pilot.Command("AskMenuSave " + std::to_string(GetRecord("MISSION_COLLECTTRIGGER1").GetReference()) + " MENU_LEVELSUCCESS");
    pilot.Wait(0.5f);

    ASSERT_THAT(ReadDialog(), testing::HasSubstr("Malt Barn"));
    pilot.TakePicture("dialog_aside");
    ExpectTidy(*GetDialog());
    // The first button has to end in the left half of the screen, even with the briefing of the
    // next mission added to the text.
    EXPECT_LT(GetDialog()->GetButtons().front().Box.GetRight(), VirtualScreen.Width / 2);
}

TEST(ResultDialogs, CountTheStarsAtTheEndOfALevel)
{
    Course course;
    PutLawn(course);
    PutSweep(course, { 0, 0, 1 }, Find::Apple, { { 0, 0, 3 } });
    PutStarHunt(course, { { 1, 0, 0 }, { 0, 0, 4 } });
    PutGoldenPlum(course, { 1, 0, 1 });
    PutGoldenPlum(course, { 0, 0, 5 });
    Pilot pilot(course);
    // He takes one of the two stars and one of the two golden plums. The stars are told with their
    // total, 1/2, the plums by their number alone.
    pilot.WalkTo({ 1, 0, 0 });
    WaitForControl(pilot);
    pilot.WalkTo({ 1, 0, 1 });

    pilot.Command("AskMenuSave " + std::to_string(GetRecord("MISSION_COLLECTTRIGGER1").GetReference()) + " MENU_LEVELSUCCESS");
    pilot.Wait(0.5f);
    EXPECT_THAT(ReadDialog(), testing::AllOf(testing::HasSubstr("The hidden stars 1/2"), testing::HasSubstr("Golden plums 1")));
}

TEST(ResultDialogs, CountTheStarsOfAllLevelsAtTheEndOfTheGame)
{
    Pilot pilot({ .Play = "PlayLevel YARD P_PAKO KN", .AwaitsHero = false });
    WaitForControl(pilot, 40);
    // IsMissionConditionMet is used here to fetch the record itself. The numbers are written
    // straight into it, 3 found of 20, and as the dialog says 3/40, the other 20 come from the
    // stars of another level.
    MissionRecord& hunt = *ScriptMgr().IsMissionConditionMet("KN", "MISSION_COLLECT1");
    hunt.Found          = 3;
    hunt.Hidden         = 20;

    const MissionRecord& last = *ScriptMgr().IsMissionConditionMet("KN", "MISSION_SWITCH1");
    pilot.Command("AskMenuSave " + std::to_string(last.GetReference()) + " MENU_GAMEWON");
    pilot.Wait(0.5f);
    EXPECT_THAT(ReadDialog(), testing::HasSubstr("The hidden stars 3/40"));
}

TEST(ResultDialogs, AreNotAnsweredByHandsThatStillSteer)
{
    // Strokes of 0.3 seconds with pauses of 0.1 go on for two seconds, then Up is held for four.
    // The choice must still be 0 after that, and 0.4 seconds of rest are enough for Down to move
    // it to 1.
    constexpr float stroke = 0.3f, pause = 0.1f, steering = 2, longRun = 4, calm = 0.4f;

    Course course;
    PutLawn(course);
    PutSweep(course, { 0, 0, 1 }, Find::Apple, { { 0, 0, 3 } });
    Pilot pilot(course);
    BeginMission(pilot, "MISSION_COLLECTTRIGGER1");

    pilot.Command("AskFailureMenu " + std::to_string(GetRecord("MISSION_COLLECTTRIGGER1").GetReference()));
    for (const float end = pilot.GetTime() + steering; pilot.GetTime() < end; pilot.Wait(pause))
        pilot.Press(Key::Up, stroke);
    pilot.Press(Key::Up, longRun);
    ASSERT_EQ(GetDialogName(), "MISSIONFAILED");
    EXPECT_EQ(GetDialog()->GetSelected(), 0);

    pilot.Wait(calm);
    pilot.Press(Key::Down);
    EXPECT_EQ(GetDialog()->GetSelected(), 1);
}

TEST(ResultDialogs, AreNotAnsweredByWhoStillPressesWhatHePlayedWith)
{
    // Three presses 0.8 seconds apart are ignored although 2.4 seconds go by, so it is the rest
    // since the last press that counts and not the age of the dialog. After a rest of 1.3 seconds
    // the press is heard.
    constexpr float beat = 0.8f, rest = 1.3f;

    Course course;
    PutLawn(course);
    PutSweep(course, { 0, 0, 1 }, Find::Apple, { { 0, 0, 3 } });
    Pilot pilot(course);
    BeginMission(pilot, "MISSION_COLLECTTRIGGER1");

    pilot.Press(Key::A);
    pilot.Command("AskMenuSave " + std::to_string(GetRecord("MISSION_COLLECTTRIGGER1").GetReference()) + " MENU_MINIGAMESUCCESS");
    for (int i = 0; i < 3; ++i) {
        pilot.Wait(beat);
        pilot.Press(Key::A);
        EXPECT_EQ(GetDialogName(), "MINIGAMESUCCESS");
    }
    pilot.Wait(rest);
    pilot.Press(Key::A);
    EXPECT_EQ(GetDialogName(), "");
}

TEST(Objective, IsToldWhenThePlayerAsks)
{
    Course course;
    PutLawn(course);
    PutSweep(course, { 0, 0, 1 }, Find::Apple, { { 0, 0, 3 } });
    course.Declare("AddLogicLevel STORY 1 %");  // a game that is finished tells none
    course.Declare("ADDLogicMission STORY TUTORIAL % MISSION_COLLECTTRIGGER1 0");
    Pilot      pilot(course);
    // Opens the dialog anew each time, since its words depend on whether the mission has begun:
    // the count after "So far" is told only once it runs.
    const auto ask = [&] {
        WaitForControl(pilot);
        pilot.Press(Key::Back);
        WaitForDialog(pilot, "INFOS");
        ExpectTidy(*GetDialog());
        return ReadDialog();
    };

    EXPECT_THAT(ask(), AllOf(testing::HasSubstr("scattered all around"), testing::Not(testing::HasSubstr("So far")))) << "it waits for him";
    BeginMission(pilot, "MISSION_COLLECTTRIGGER1");
    EXPECT_THAT(ask(), AllOf(testing::HasSubstr("scattered all around"), testing::HasSubstr("So far")));
    pilot.TakePicture("dialog_objective");
}
