// What surrounds every mission: who may start it, its menus, where the game goes on, and levels that are badly made.

#include "Creatures/Player_G.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Missions/MissionManager_G.h"
#include "Objects/SceneSearch.h"
#include "Pieces/Hazards.h"
#include "Pieces/KitchenMissions.h"
#include "Pieces/Pickups.h"
#include "Pieces/Rides.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/SavedGame.h"
#include "Scene/World_K.h"
#include "Vocabulary/Sounds.h"
#include "Vocabulary/Texts.h"
#include "game/Missions/Staging.h"
#include "game/Pilot/Scenes.h"
#include "game/Pilot/Things.h"

namespace {

// Away lies off the way between the rings and their flags. Tests take a hero within 0.1 of it as
// proof that the game has put him there.
constexpr Vec3f   Flag    = First, OtherRing{ 1.5f, 0, 1 }, OtherFlag{ 1.5f, 0, 3 }, Away{ -2, 0, 4 };
const std::string Errand1 = "MISSION_SWITCH1", Errand2 = "MISSION_SWITCH2";

/// Two missions of going to a flag, with those defines.
struct TwoErrands : Course {
    // The terms of the second mission are taken by value, because its number and its missing text
    // are set here whatever the caller gives. The start called AWAY serves missions that end
    // elsewhere.
    explicit TwoErrands(const std::string& first = "", Terms second = {})
    {
        PutLawn(*this);
        StartAt({});
        StartAt(Away, 0, "AWAY");
        PutErrand(*this, Ring, Errand::Reach, Flag, { .Defines = first, .Text = -1 });
        second.Number = 2;
        second.Text   = -1;
        Other         = PutErrand(*this, OtherRing, Errand::Reach, OtherFlag, second).Mission;
    }

    // Stands for the course itself until the constructor puts the spot of the second mission in
    // its place. Tests hang further things on it.
    Spot Other = *this;
};

// Goes to a point 0.6 before the ring first, so that he enters it even if he stood in it already.
// True means that the mission is running afterwards. One that is won on entry, like a check,
// therefore gives false.
bool StartsByWalkingIn(Pilot& pilot, const std::string& mission)
{
    WaitForControl(pilot);
    Follow(pilot, { pilot.Locate(mission) + Vec3f{ 0, 0, -0.6f }, mission });
    WaitForControl(pilot);
    return FindMission(mission);
}

/// With a ring below it, which is there at no other time.
bool HasMarker(const Pilot& pilot, const std::string& mission)
{
    const Vec3f place   = pilot.Locate(mission);
    const bool  isShown = !pilot.Find(mission)->FirstSon->FindByName("IT_MARKER")->Flags.Has(NodeFlag::OutOfWorld);
    // Other missions have rings of the same name, so the one meant is found by its place, within
    // 0.1. It has to be in the world exactly when the marker is; if there is no ring at that
    // place, nothing is compared.
    for (const Node_K* const node : GetTree(*pilot.Find(mission)->GetWorld()->GetRoot()))
        if (node->GetNameId() == K_NameCrc("MISSION_RING") && Vec3f::Distance(node->GetWorldPosition(), place) < 0.1f) {
            EXPECT_NE(node->Flags.Has(NodeFlag::OutOfWorld), isShown) << "the ring of " << mission;
        }
    return isShown;
}

}  // namespace

TEST(MissionFlow, AWinOpensTheNextAndEarnsPoints)
{
    // After ties the second mission to the win of the first, so walking into its ring has to fail
    // now and succeed at the end.
    TwoErrands course("", { .After = Errand1 });
    Pilot      pilot(course);
    EXPECT_FALSE(StartsByWalkingIn(pilot, Errand2));
    EXPECT_TRUE(HasMarker(pilot, Errand1));
    EXPECT_FALSE(HasMarker(pilot, Errand2));

    BeginMission(pilot, Errand1);
    WinMission(pilot, Errand1, { Flag });
    AnswerDialog(pilot, TextId::MissionWon, TextId::Continue);

    EXPECT_FALSE(StartsByWalkingIn(pilot, Errand1));
    EXPECT_FALSE(HasMarker(pilot, Errand1));
    EXPECT_TRUE(HasMarker(pilot, Errand2));
    EXPECT_EQ(ScriptMgr().GameMgr->Shop.Points, PurchaseCatalogue::PointsForMission);
    EXPECT_TRUE(StartsByWalkingIn(pilot, Errand2));
}

TEST(MissionFlow, TheHeroCheersOnHisFeetBeforeHeReadsAnything)
{
    TwoErrands course("");
    Pilot      pilot(course);
    BeginMission(pilot, Errand1);
    EXPECT_TRUE(IsThere(pilot, "GOAL_FLAG"));
    pilot.RunThrough(Flag, 0.5f);
    // He jumps as he nears the flag, so the win can find him in the air. The cheer must wait until
    // he stands.
    pilot.Press(Key::Jump);
    WinMission(pilot, Errand1, { Flag });

    // Waiting ends with the cheer or with a dialog, whichever is first. The next line then tells
    // which of them it was.
    pilot.Until(
        "cheer", [&] { return pilot.GetState() == State::StaticAction || GetDialog(); }, 2);
    EXPECT_FALSE(GetDialog());
    pilot.Wait(0.1f);
    EXPECT_TRUE(pilot.GetHero().IsSoundPlaying(Sound::GameWon));
    EXPECT_TRUE(IsEffectOn(pilot.GetHero().GetNode().Get(), "FX_Cheer"));
    EXPECT_FALSE(IsThere(pilot, "GOAL_FLAG")) << "where he stands";
    pilot.Until("see the result", GetDialog, 2);
    EXPECT_EQ(pilot.GetState(), State::Wait);
}

TEST(MissionFlow, WhoWinsOverDeepWaterCheersAshore)
{
    // The ground ends at 1.5 and the flag stands at 2, over the water. He jumps off at 1.3, wins
    // in flight and falls in, so he has to be back behind the edge before he can cheer.
    constexpr float shore = 1.5f;

    Course course;
    PutBlock(course, { -3, -1, -3 }, { 3, 0, shore }, "GRASS");
    PutDeepWater(course, { -3, -0.7f, shore }, { 3, -0.1f, 5 });
    PutErrand(course, Ring, Errand::Reach, { 0, 0, shore + 0.5f }, { .Text = -1 });
    Pilot pilot(course);
    BeginMission(pilot, Errand1);
    pilot.RunThrough({ 0, 0, shore - 0.2f });
    pilot.Press(Key::Jump);
    WinMission(pilot, Errand1, { { 0, 0, shore + 0.5f } });
    pilot.Steer({});
    pilot.Until("see the result", GetDialog);
    EXPECT_TRUE(pilot.WasIn(State::ImpactWater));
    EXPECT_TRUE(pilot.WasIn(State::StaticAction));
    EXPECT_LT(pilot.GetPosition().z, shore);
}

TEST(MissionFlow, WhoWinsTwoAtOnceCheersOnceAndBothGoOn)
{
    Course course;
    PutLawn(course);
    PutErrand(course, Ring, Errand::Reach, Flag, { .Text = -1 });
    // Both missions end at the same flag. The second asks for no saving, so a single result is
    // answered although two missions are won.
    PutErrand(course, OtherRing, Errand::Reach, Flag, { .Number = 2, .Defines = "DONTASKFORSAVE", .Text = -1 });
    Pilot pilot(course);
    BeginMission(pilot, Errand1);
    BeginMission(pilot, Errand2);

    WinMission(pilot, Errand1, { Flag });
    AnswerDialog(pilot, TextId::MissionWon, TextId::Continue);
    WaitForControl(pilot);
    // The counts show that neither win was dropped for the other: two successes and two
    // continuations, though the dialog came once.
    EXPECT_EQ(CountPrinted("Mission Success"), 2);
    EXPECT_EQ(CountPrinted("ContinueAfterMission"), 2);
    EXPECT_EQ(MissionManager_G::Get().GetTopMission(), nullptr);
}

TEST(MissionFlow, AMissionThatItsConditionsHideHasNoMarker)
{
    TwoErrands course("", { .Defines = std::string("CONDITION_OBJECT;HIDE_M_WON ") + Errand1 });
    Pilot      pilot(course);
    for (const bool isHidden : { false, true }) {
        // The win is written straight into the record, without playing. The marker has to follow
        // within 0.2 seconds, shown while the first mission is not won and hidden once it is.
        GetRecord(Errand1).SetWon(isHidden);
        pilot.Wait(0.2f);
        EXPECT_NE(HasMarker(pilot, Errand2), isHidden);
    }
}

TEST(MissionFlow, AStartDependsOnTheOtherMission)
{
    // The three answers are for walking into the second ring before the first mission begins,
    // while it runs and after it is won. PREVENTSTART, for example, stands in the way only while
    // the other one runs.
    const struct {
        const char* Defines;
        bool        Before, While, After;
    } cases[] = {
        { "PREVENTSTART MISSION_SWITCH1;TTPREVENTED 1020", true, false, true },
        { "ONLYSTART MISSION_SWITCH1", false, true, false },
        { "CANSTARTIFWON COURSE MISSION_SWITCH1", false, false, true },
        { "STARTWHENNBTIME 2", false, false, true },
        { "POINTJUMP", false, false, false },
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.Defines);
        // Winning the first mission raises the count of the second by 2. That is what the row with
        // STARTWHENNBTIME 2 waits for; the other rows do not ask for it.
        TwoErrands course("IFWONINCREASEMISSIONNBTIME 2 COURSE MISSION_SWITCH2",
                          { .Defines = row.Defines + std::string(";DONTASKFORSAVE") });
        Pilot      pilot(course);
        // A mission that has started is taken away again at once, so that the next question begins
        // without it.
        const auto starts = [&] {
            const bool started = StartsByWalkingIn(pilot, Errand2);
            if (started)
                MissionManager_G::Get().RemoveMission(*FindMission(Errand2), false);
            return started;
        };

        EXPECT_EQ(starts(), row.Before);
        BeginMission(pilot, Errand1);
        EXPECT_EQ(starts(), row.While);
        WinMission(pilot, Errand1, { Flag });
        EXPECT_EQ(starts(), row.After);
    }
}

TEST(MissionFlow, ThePlayerIsAskedFirst)
{
    TwoErrands course("ASKBEFORELAUNCH 1020");
    Pilot      pilot(course);

    const auto isAsked = [] { return ScriptMgr().Paused; };
    // Isaak: he runs over the ring without stopping, and the walk would end early if he were
    // asked.
    Follow(pilot, { Flag, K_ZeroVector }, isAsked);
    EXPECT_FALSE(isAsked()) << "he only runs across";

    pilot.WalkTo(Ring);
    pilot.Until("be asked", isAsked);
    // WaitForControl gets rid of the question without a yes, as the missing mission on the next
    // line shows.
    WaitForControl(pilot);
    EXPECT_EQ(FindMission(Errand1), nullptr);

    // He leaves the ring and comes back, since standing in it does not bring the question again by
    // itself.
    Follow(pilot, { K_ZeroVector, Ring });
    pilot.Until("be asked", isAsked);
    pilot.Wait(0.7f);
    pilot.TakePicture("asked");
    pilot.Press(Key::A);
    WaitForControl(pilot);
    EXPECT_NE(FindMission(Errand1), nullptr);
}

TEST(MissionFlow, ThePlayerIsAskedOnlyInTheRingAndAgainWheneverHeWants)
{
    TwoErrands course("ASKBEFORELAUNCH 1020");
    Pilot      pilot(course);

    const auto  isAsked = [] { return ScriptMgr().Paused; };
    // Both places are about 0.31 from the middle: the slanting one is 0.22 to the side and 0.22
    // ahead, and the root of 0.0968 is 0.311. A square area reaching 0.3 to each side would
    // wrongly ask at the second.
    const Vec3f beside  = Ring + Vec3f{ 0.31f, 0, 0 };
    for (const Vec3f& outside : { beside, Ring + Vec3f{ 0.22f, 0, 0.22f } }) {
        pilot.WalkTo(outside, 0.02f);
        pilot.Wait(1);
        EXPECT_FALSE(isAsked()) << "he stands clear of the pebbles";
    }
    for (const float inRing : { 0.0f, 0.15f }) {
        pilot.WalkTo(beside, 0.02f);
        // The question has to come at the middle and also 0.15 beside it. He starts from outside
        // each time, so that he enters the ring anew.
        pilot.WalkTo(Ring + Vec3f{ inRing, 0, 0 }, 0.02f);
        pilot.Until("be asked", isAsked, 2);
        WaitForControl(pilot);
        pilot.Wait(1);
        EXPECT_FALSE(isAsked()) << "he has said no";

        EXPECT_TRUE(ScriptMgr().ActionHints->GetShownHint()) << "he reads which button asks again";
        // Context is also the key for a punch. Here it has to go to the question alone, within 0.1
        // seconds, and the last lines check that no punch came with it.
        pilot.Press(Key::Context);
        pilot.Until("be asked again", isAsked, 0.1f);
        WaitForControl(pilot);
    }
    EXPECT_FALSE(pilot.WasIn(State::Punch)) << "it does nothing else";
    EXPECT_EQ(FindMission(Errand1), nullptr);
}

TEST(MissionFlow, TheNextOneStartsByItself)
{
    // There are two ways to the same end: the first mission names its follower, or the second
    // starts by itself once the one before it is won.
    for (const auto& [first, second] : { std::pair("IFWONSTARTMISSION COURSE MISSION_SWITCH2", ""), { "", "AUTOSTARTIFNOTWON" } }) {
        TwoErrands course(first, { .After = Errand1, .Defines = second });
        Pilot      pilot(course);
        BeginMission(pilot, Errand1);
        EXPECT_EQ(FindMission(Errand2), nullptr);

        WinMission(pilot, Errand1, { Flag });
        WaitForControl(pilot);

        EXPECT_NE(FindMission(Errand2), nullptr) << first << second;
    }
}

TEST(MissionFlow, TheNextOneHasNothingToSayBeforeTheResult)
{
    for (const auto& [first, second] : { std::pair("IFWONSTARTMISSION COURSE MISSION_SWITCH2;", ""), { "", "AUTOSTARTIFNOTWON" } }) {
        SCOPED_TRACE(second);
        // The result is shown after the move to AWAY, which leaves time for the next mission to
        // start before it. Its first text must wait all the same.
        TwoErrands course(first + std::string("ASKFORSAVEAFTER;DESTINATIONLEVEL COURSE P_PAKO AWAY"),
                          { .After = Errand1, .Defines = second });
        course.Other.Define("TTAFTERSTART " + std::to_string(MissionText::Harvest));
        Pilot pilot(course);
        BeginMission(pilot, Errand1);
        WinMission(pilot, Errand1, { Flag });

        for (const char* const dialog : { "MISSIONSUCCESS", "TEXTBOX" }) {
            pilot.Until("read something", GetDialog);
            EXPECT_EQ(GetDialogName(), dialog);
            WaitForDialog(pilot, GetDialogName());
            Choose(pilot, "Continue");
            // The dialog that was just answered may still be there for a moment. Without this wait
            // the next round could take it for the new one.
            pilot.Until("have read it", [&] { return GetDialogName() != dialog; });
        }
    }
}

TEST(MissionFlow, OnlyAWinStartsTheFollowerAndTheMenuOfALossMayComeLast)
{
    // The second case puts the menu after the move. So while the menu is open he is at Away only
    // in that case, and in both he is there once it is closed.
    for (const char* defines : { "", ";FAILUREAFTERCONTINUE;ASKFORSAVEAFTER" }) {
        SCOPED_TRACE(defines);
        TwoErrands course("IFWONSTARTMISSION COURSE MISSION_SWITCH2;DONTASKFORSAVE;DUMMYEND Plot1_AWAY" + std::string(defines));
        Pilot      pilot(course);
        BeginMission(pilot, Errand1);

        pilot.Command("LoseCurrentMission");
        WaitForDialog(pilot, "MISSIONFAILED");
        EXPECT_EQ(pilot.GetDistanceTo(Away) < 0.1f, *defines != 0);
        WaitForControl(pilot);

        EXPECT_LT(pilot.GetDistanceTo(Away), 0.1f);
        // The follower is named by IFWONSTARTMISSION, so after a loss no mission may be running.
        EXPECT_EQ(MissionManager_G::Get().GetTopMission(), nullptr);
        EXPECT_EQ(CountPrinted("ContinueAfterMission"), 1);
    }
}

TEST(MissionFlow, ItsSonsShowWhatHasBecomeOfIt)
{
    TwoErrands course("", { .After = Errand1, .Defines = "RTCBEFORECLOSE CHEER" });
    AddShortScene(course, "CHEER");
    // A signal rises by one unit in 0.1 seconds, once, and only when something plays it. Having
    // risen it stays up, so it still tells later that it was played.
    const auto putSignal = [&](const std::string& name) {
        return course.Mark(name + "_SIGNAL", {})
            .Animate({ .Duration = 0.1f, .Position = { { 0, {} }, { 0.1f, K_UpAxis } }, .AutoStart = false, .PlaysOnce = true });
    };
    const auto putSon = [&](const char* name, std::vector<std::string> anims) {
        course.Other.PutVolume({ .Boxes = { { {}, { 0.01f, 0.01f, 0.01f } } }, .Anims = anims }, {}).Named(name);
    };
    // The sons START and ABANDON share this signal. START raises it too, and it is gone from the
    // list again when the mission ends in a win.
    const std::string passing = putSignal("ABANDON");
    for (const char* state : { "OPEN", "OPENNOTWON", "WIN" })
        putSon(state, { putSignal(state) });
    putSon("START", { putSignal("START"), passing });
    putSon("ABANDON", { passing });
    // These two stand at full height from the beginning. They are missing from the list only while
    // they are hidden.
    for (const std::string group : { "MISSIONHIDE", "HIDEBYRTC" })
        PutLinks(course.Other, group, { course.Mark(group + "_SIGNAL", K_UpAxis) });

    Pilot      pilot(course);
    // Names the signals that are in the world and higher than 0.5, in the fixed order of the loop,
    // so one string compares the whole state.
    const auto listRaised = [&] {
        std::string raised;
        for (const std::string name : { "OPEN", "OPENNOTWON", "START", "ABANDON", "WIN", "MISSIONHIDE", "HIDEBYRTC" })
            raised += IsThere(pilot, name + "_SIGNAL") && pilot.Locate(name + "_SIGNAL").y > 0.5f ? name + " " : "";
        return raised;
    };

    BeginMission(pilot, Errand1);
    // While the first mission runs, the second is not open yet: none of its signals has been
    // raised and both hidden groups can be seen.
    EXPECT_EQ(listRaised(), "MISSIONHIDE HIDEBYRTC ");
    WinMission(pilot, Errand1, { Flag });
    WaitForControl(pilot);
    EXPECT_EQ(listRaised(), "OPEN OPENNOTWON MISSIONHIDE HIDEBYRTC ");
    BeginMission(pilot, Errand2);
    EXPECT_EQ(listRaised(), "OPEN OPENNOTWON START ABANDON HIDEBYRTC ");
    WinMission(pilot, Errand2, { OtherFlag });
    WaitForScene(pilot, "CHEER");
    pilot.Wait(0.3f);
    // During the scene the group HIDEBYRTC is hidden, and MISSIONHIDE still is because the mission
    // has not closed. Both are back once he has control.
    EXPECT_EQ(listRaised(), "OPEN START WIN ");
    WaitForControl(pilot);
    EXPECT_EQ(listRaised(), "OPEN START WIN MISSIONHIDE HIDEBYRTC ");

    pilot.Command("PlayLevel COURSE P_PAKO");
    WaitForControl(pilot);
    // In the level loaded anew the record still knows of the win, so OPEN and WIN are raised.
    // START belonged to the run that is over.
    EXPECT_EQ(listRaised(), "OPEN WIN MISSIONHIDE HIDEBYRTC ");
}

TEST(MissionFlow, ItsCutScenesComeInTheirOrderUnlessTheyAreSwitchedOff)
{
    for (const bool areOff : { false, true }) {
        TwoErrands course(
            "AUTOSTART;FREEZEPLAYERWHENSTART;PRERTCSTART PROLOGUE;RTCSTART OPENING;RTCBEFORECLOSE CHEER;RTCAFTERCLOSE FAREWELL");
        for (const char* scene : { "PROLOGUE", "OPENING", "CHEER", "FAREWELL" })
            AddShortScene(course, scene);
        // The first scene plays before the hero can be steered, so the Pilot must not wait for him
        // here.
        Pilot      pilot(course, { .Lines = areOff ? "CheatNoRtc ON" : "", .AwaitsHero = false });
        // With the scenes switched off there is nothing to wait for. The mission then has to
        // begin, be won and close without them.
        const auto watch = [&](const char* scene) {
            if (!areOff)
                WaitForScene(pilot, scene, 5);
        };

        watch("PROLOGUE");
        watch("OPENING");
        WaitForControl(pilot);
        WinMission(pilot, Errand1, { Flag });
        watch("CHEER");
        AnswerDialog(pilot, TextId::MissionWon, TextId::Continue);
        watch("FAREWELL");

        EXPECT_TRUE(HasControl(pilot));
        // Each scene that has ended must have given its place back, so none of the slots may still
        // hold an agent.
        for (int slot = 0; slot < ScriptMgr().GetFirstGame()->GetRtcAgentCount(); ++slot)
            EXPECT_EQ(ScriptMgr().GetFirstGame()->GetRtcAgent(slot), nullptr);
    }
}

TEST(MissionFlow, AWinCountsOnlyWithTheOtherOne)
{
    TwoErrands course("RESETMISSIONNOTWON MISSION_SWITCH2");
    Pilot      pilot(course);

    // In the first round only one mission is won, and loading the level again takes that win back.
    // The first mission can therefore be begun again in the second round, where both wins stay.
    for (const bool winsBoth : { false, true }) {
        BeginMission(pilot, Errand1);
        WinMission(pilot, Errand1, { Flag });
        if (winsBoth) {
            BeginMission(pilot, Errand2);
            WinMission(pilot, Errand2, { OtherFlag });
        }
        WaitForControl(pilot);
        pilot.Command("PlayLevel COURSE P_PAKO");
        WaitForControl(pilot);
        EXPECT_EQ(GetRecord(Errand1).IsWon(), winsBoth);
    }
}

TEST(MissionFlow, AReplayHasItsOwnStartAndEndsInTheMenu)
{
    TwoErrands course("", { .Defines = "AUTOSTARTFORREPLAY;BACKTOMENUREPLAY" });
    // The mark belongs to the mission, so its place is counted from there. Away minus OtherRing
    // comes to Away in the level.
    course.Other.Mark("STARTFORREPLAY", Away - OtherRing);
    Pilot pilot(course);
    // Mode and record have to be set before the level is loaded again, as it is then that the
    // mission is set up for a replay.
    MissionManager_G::Get().SetPlayMode(PlayMode::Replay);
    GetRecord(Errand2).SetOpen(true);
    pilot.Command("PlayLevel COURSE P_PAKO");
    BeginMission(pilot, Errand2);
    EXPECT_LT(pilot.GetDistanceTo(Away), 0.1f);

    WinMission(pilot, Errand2, { OtherFlag });
    AnswerDialog(pilot, TextId::MissionWon, TextId::Continue);

    pilot.Until("see the title", [] { return ScriptMgr().CurrentLevel->IsFrontEnd() && GetDialog(); });
    EXPECT_EQ(MissionManager_G::Get().GetTopMission(), nullptr);
}

TEST(MissionFlow, TheGameGoesOnElsewhere)
{
    // Level and Character name what must be there in the end, and rows that leave them out expect
    // the course and P_PAKO. In the third row the start NOWHERE does not exist, so the origin's
    // level, character and start apply instead.
    const struct {
        const char* Defines;
        const char* Level     = "COURSE";
        const char* Character = "P_PAKO";
    } cases[] = {
        { "DUMMYEND Plot1_AWAY" },
        { "DESTINATIONLEVEL COURSE P_PAKO AWAY" },
        { "DESTINATIONLEVEL COURSE P_PAKO NOWHERE;ORIGINSUCCESSLEVEL COURSE P_VESK_M AWAY", "COURSE", "P_VESK_M" },
        { "CHANGEPERSO P_VESK_M;ORIGINLEVEL COURSE P_PAKO AWAY;DONTASKFORSAVE;ASKFORSAVEAFTER" },
        { "DESTINATIONLEVEL YARD P_PAKO", "YARD" },
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.Defines);
        TwoErrands course(row.Defines);
        Pilot      pilot(course, { .Lines = "AddLevel YARD YARD 0 2\nSouRCe WORLD\\YARD.TSC" });
        BeginMission(pilot, Errand1);
        WinMission(pilot, Errand1, { Flag });
        WaitForControl(pilot, 40);

        EXPECT_EQ(ScriptMgr().CurrentLevel->Code, row.Level);
        EXPECT_EQ(pilot.GetHero().GetNode()->Object->GetNameId(), K_NameCrc(row.Character));
        // Away is a place in the course, so the distance is compared only if the game has gone on
        // there.
        EXPECT_TRUE(ScriptMgr().CurrentLevel->Code != "COURSE" || pilot.GetDistanceTo(Away) < 0.1f);
        EXPECT_TRUE(HasControl(pilot));
    }
}

TEST(MissionFlow, AMissionKnowsWhereTheGameGoesOn)
{
    TwoErrands course("DESTINATIONLEVEL YARD P_VESK_M AWAY");
    Pilot      pilot(course);
    BeginMission(pilot, Errand1);
    const MissionTemplate_G& mission = *FindMission(Errand1);
    EXPECT_EQ(mission.GetNextLevelName(), "YARD");
    EXPECT_EQ(mission.GetNextLevelCharacter(), "P_VESK_M");
    // The start is kept with an underscore before it. DUMMYEND, in contrast, is given the whole
    // name, Plot1_AWAY.
    EXPECT_EQ(mission.GetNextLevelDummy(), "_AWAY");
}

TEST(MissionFlow, ALevelOrTheGameIsCompleted)
{
    // The last case asks for saving after the move. Whichever order is used, the mission may be
    // continued only once.
    for (const auto& [defines, title] : { std::pair("LEVELSUCCESS", TextId::LevelCompleted),
                                          { "GAMEWON", TextId::GameWon },
                                          { "LEVELSUCCESS;ASKFORSAVEAFTER", TextId::LevelCompleted } }) {
        TwoErrands course(defines);
        Pilot      pilot(course);
        BeginMission(pilot, Errand1);
        WinMission(pilot, Errand1, { Flag });

        AnswerDialog(pilot, title, TextId::Continue);

        EXPECT_TRUE(HasControl(pilot));
        EXPECT_EQ(CountPrinted("ContinueAfterMission"), 1) << defines;
    }
}

TEST(MissionFlow, WhatAWinUnlocksIsAnnouncedOnce)
{
    TwoErrands course;
    AddShortScene(course, "NEWS");
    // LONGJUMP is tied to the win of the first mission, then given a text and a scene. The text
    // box has to come first, and the scene after it is read.
    Pilot pilot(course, { .Lines = "UnlockNeed ABILITY LONGJUMP MISSION COURSE MISSION_SWITCH1\n"
                                   "UnlockTT "
                                 + std::to_string(MissionText::Harvest)
                                 + " ABILITY LONGJUMP\n"
                                   "UnlockRTC NEWS ABILITY LONGJUMP" });
    BeginMission(pilot, Errand1);
    WinMission(pilot, Errand1, { Flag });
    AnswerDialog(pilot, TextId::MissionWon, TextId::Continue);

    WaitForDialog(pilot, "TEXTBOX", 5);
    pilot.TakePicture("unlocked");
    // The first ten characters are enough to know the text, and line breaks further on do not
    // matter.
    EXPECT_THAT(ReadDialog(), testing::HasSubstr(std::string(GetWords(MissionText::Harvest)).substr(0, 10)));
    pilot.Press(Key::A);
    WaitForScene(pilot, "NEWS");
    WaitForControl(pilot);
    EXPECT_EQ(CountPrinted("StackPlayRtc COURSE NEWS"), 1);
}

TEST(MissionFlow, ALostGameOfTheShopLeavesNoResult)
{
    TwoErrands course("FAILUREAFTERCONTINUE");
    Pilot      pilot(course);
    MissionManager_G::Get().SetPlayMode(PlayMode::Extra);
    GetRecord(Errand1).SetOpen(true);
    pilot.Command("PlayLevel COURSE P_PAKO");
    BeginMission(pilot, Errand1);
    pilot.Wait(1);

    // The loss is reported to the mission directly, without a way to lose it by playing.
    FindMission(Errand1)->OnFailure(true);
    pilot.Wait(2);
    // A time below 0 marks a place in the list of best results that nobody has taken.
    EXPECT_LT(GetRecord(Errand1).Best[0].Time, 0);
}

TEST(MissionFlow, AGameOfTheShopIsTimedAndLeavesTheStoryAlone)
{
    // The second mission belongs to the story mode only, so in a game of the shop it has to be out
    // of the world.
    TwoErrands course("AUTOSTARTFORREPLAY", { .Defines = "ONLYINSTORYMODE" });
    Pilot      pilot(course);
    MissionManager_G::Get().SetPlayMode(PlayMode::Extra);
    GetRecord(Errand1).SetOpen(true);
    pilot.Command("PlayLevel COURSE P_PAKO");
    BeginMission(pilot, Errand1);
    EXPECT_FALSE(HasMarker(pilot, Errand2));
    pilot.TakePicture("stopwatch");
    EXPECT_TRUE(InGamePlayer_G::OfFirstPlayer()->Stopwatch.Shown);
    EXPECT_EQ(ScriptMgr().Life.Life, PlayerLife::MostLife);

    WinMission(pilot, Errand1, { Flag });
    // Try again starts the same mission anew. That is why it can be found below and is not won,
    // while its time is kept in the record.
    AnswerDialog(pilot, TextId::MissionWon, TextId::TryAgain);
    WaitForControl(pilot);

    EXPECT_GT(GetRecord(Errand1).Best[0].Time, 1);
    EXPECT_FALSE(GetRecord(Errand1).IsWon(true));
    EXPECT_FALSE(FindMission(Errand1)->IsWon());
    EXPECT_TRUE(pilot.Find(Errand2)->Flags.Has(NodeFlag::OutOfWorld));
}

TEST(MissionFlow, AGameOfTheShopIsPlayedPartByPart)
{
    using Parts                                     = std::vector<Spot>;
    // The functions give back the name of their mission through the reference, since each lays out
    // another kind. The lambdas capture nothing, which lets them be stored as plain function
    // pointers.
    constexpr void (*puts[])(Course&, const char*&) = {
        [](Course& course, const char*& mission) {
            mission = "MISSION_MORVENTIMAKING1";
            PutKitchenTrial(course, Ring,
                            Parts{ PutErrand(course, Second, Errand::Reach, Third, { .Number = 1, .IsPart = true }).Mission,
                                   PutErrand(course, Third, Errand::Reach, Last, { .Number = 2, .IsPart = true }).Mission });
        },
        [](Course& course, const char*& mission) {
            mission = "MISSION_COOKINGMORVENTI1";
            // The errand is a part of the kitchen mission and is placed from there, so Ring is
            // taken off both places to arrive at Second and Last.
            PutErrand(PutKitchenRush(course, Ring, { "ICON_SOUP" }), Second - Ring, Errand::Reach, Last - Ring, { .IsPart = true });
        },
    };
    for (const auto put : puts) {
        Course      course;
        const char* mission = nullptr;
        PutLawn(course);
        put(course, mission);
        SCOPED_TRACE(mission);
        Pilot pilot(course);
        MissionManager_G::Get().BeginReplay(PlayMode::Extra, GetRecord(mission));
        pilot.Command("PlayLevel COURSE P_PAKO");
        BeginMission(pilot, mission);

        // One walk over the three places may not be enough for the parts, so he goes round until
        // the record is won. The condition also ends a walk halfway.
        while (!GetRecord(mission).IsWon())
            Follow(pilot, { Second, Third, Last }, [&] { return GetRecord(mission).IsWon(); });

        WaitForDialog(pilot, "MINIGAMESUCCESS");
        EXPECT_EQ(CountPrinted("MENU_MINIGAMESUCCESS"), 1);
    }
}

TEST(MissionFlow, ARaceCanBeGivenUpAndRunAgain)
{
    const std::pair<const char*, void (*)(Course&)> races[] = {
        { "MISSION_GLISSADE1",
          [](Course& course) {
              PutGlide(course, Ring, { First, Last });
          } },
        { "MISSION_TIMECOUNT1",
          [](Course& course) {
              PutLap(course, Ring, { First, Last });
          } },
        { "MISSION_CHASE1",
          [](Course& course) {
              PutChase(course, Ring, { { First, Last } }, { .Defines = "ASKFORSAVEAFTER" });
          } },
    };
    for (const auto& [mission, put] : races) {
        SCOPED_TRACE(mission);
        Course course;
        PutLawn(course);
        put(course);
        Pilot pilot(course);
        // Giving up twice shows that the first time leaves nothing behind that would stop a new
        // start. The third run is then played to the end.
        for (int round = 0; round < 2; ++round) {
            BeginMission(pilot, mission);
            PauseGame(pilot);
            Choose(pilot, "Give up");
            Choose(pilot, "Yes");
            WaitForControl(pilot);
            EXPECT_FALSE(FindMission(mission) || GetRecord(mission).IsStarted());
        }
        // Giving up is the player's own choice in the pause, so the menu of a loss must not follow
        // it.
        EXPECT_EQ(CountPrinted("AskFailureMenu"), 0);
        BeginMission(pilot, mission);
        WinMission(pilot, mission, { Last });
    }
}

TEST(MissionFlow, TheListOfLevelsReplaysAMission)
{
    TwoErrands course("BACKTOMENUREPLAY");
    Pilot      pilot(course);
    BeginMission(pilot, Errand1);
    WinMission(pilot, Errand1, { Flag });
    WaitForControl(pilot);

    const MissionRecord& record = GetRecord(Errand1);
    // Saving comes before the return to the title, so the story that the replay must leave alone
    // has been kept with its hearts.
    pilot.Command("Save");
    pilot.Command("AddLevelMenu \"Once more\" COURSE P_PAKO MISSION COURSE MISSION_SWITCH1");
    pilot.Command("BackToMenu");
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "Levels");
    Choose(pilot, "Once more");
    pilot.Until("start again", [&] { return ScriptMgr().CurrentLevel->Code == "COURSE" && FindMission(Errand1); });
    // One heart is left in the replay, and the story is saved while it is open. The kept progress
    // must still have 3, so it cannot be taken from the game that is being replayed.
    ScriptMgr().Life.Life = 1;
    WinMission(pilot, Errand1, { Ring, Flag });
    WaitForDialog(pilot, "MISSIONSUCCESS");
    EXPECT_THAT(ReadDialog(), testing::Not(testing::HasSubstr("Save")));
    gData.Cons->Execute("Save");
    EXPECT_EQ(ScriptMgr().GameMgr->GetKeptProgress()->Life.Life, 3) << "the story has lost no hearts by it";
    Choose(pilot, "Continue");

    WaitForDialog(pilot, "MAIN");
    EXPECT_TRUE(record.IsWon());
}

TEST(MissionFlow, WhatFollowsAMissionCrossesToTheNextLevel)
{
    TwoErrands course("IFWONSTARTMISSION OTHER MISSION_SWITCH1;DESTINATIONLEVEL OTHER P_PAKO;LEVELSUCCESS;ASKFORSAVEAFTER");
    Pilot      pilot(course);
    // This level is made after the course was loaded. The course is loaded once more below, so
    // that the mission named in its defines can be found.
    AddLevel(pilot, "OTHER", [](Level& other) { PutErrand(other, OtherRing, Errand::Reach, OtherFlag); });
    pilot.Command("PlayLevel COURSE P_PAKO");  // now that the other one is known
    BeginMission(pilot, Errand1);
    WinMission(pilot, Errand1, { Flag });

    AnswerDialog(pilot, TextId::LevelCompleted, TextId::Continue);

    WaitForControl(pilot);
    EXPECT_EQ(ScriptMgr().CurrentLevel->Code, "OTHER");
    // The missions of both levels have the same name. Together with the level's code this shows
    // that the one in OTHER is running.
    EXPECT_NE(FindMission(Errand1), nullptr);
}

TEST(MissionFlow, ItsOwnViewEndsWithIt)
{
    Course course;
    PutLawn(course);
    const Spot mission = PutErrand(course, Ring, Errand::Reach, Flag, { .Text = -1 }).Mission;
    // The mark is placed from the mission, so the eye has to be at the ring plus 2, 1 and -1.
    mission.Mark("CAMERA_POS", { 2, 1, -1 });
    mission.Mark("CAMERA_TARGET", {});
    Pilot pilot(course);
    BeginMission(pilot, Errand1);
    EXPECT_LT(Vec3f::Distance(pilot.GetEye(), Ring + Vec3f{ 2, 1, -1 }), 0.1f);

    WinMission(pilot, Errand1, { Flag });
    WaitForControl(pilot);
    // He walks on after the win. A camera that had stayed at the mission's place would fall
    // behind, but one that follows him stays within 2.5.
    Follow(pilot, { Last });

    EXPECT_LT(Vec3f::Distance(pilot.GetEye(), pilot.GetPosition()), 2.5f);
}

TEST(MissionFlow, AHuntThatStaysAfterItsWinKeepsNobodyWaiting)
{
    TwoErrands course("PREVENTSTART MISSION_COLLECT1");
    // The hunt runs from the beginning and keeps the errand from starting. It stays on after its
    // win, so being won has to count as being out of the way.
    PutStarHunt(course, { Away });
    Pilot pilot(course);
    EXPECT_FALSE(StartsByWalkingIn(pilot, Errand1));

    WinMission(pilot, "MISSION_COLLECT1", { Away });

    EXPECT_TRUE(StartsByWalkingIn(pilot, Errand1));
}

TEST(MissionFlow, ACheckIsWonOnEntry)
{
    Course course;
    PutLawn(course);
    PutCheck(course, Ring, { 1, 1, 0.3f }, 24);
    Pilot pilot(course);
    EXPECT_FALSE(GetRecord("MISSION_CHECK24").IsWon());

    // The check is over the moment he enters, so no running mission is found. The record below
    // shows that it was won.
    EXPECT_FALSE(StartsByWalkingIn(pilot, "MISSION_CHECK24"));

    EXPECT_TRUE(GetRecord("MISSION_CHECK24").IsWon());
}

TEST(MissionFlow, EveryTypeHasItsClass)
{
    Course course;
    PutLawn(course);
    Pilot pilot(course);

    // A type whose entry makes an object of the wrong class is found out by what the object says
    // of itself. The two values that are no types, Count and None, must give no object.
    for (const auto& [type, entry] : MissionTypeTable)
        EXPECT_EQ(MissionManager_G::CreateMission(type)->GetType(), type);
    for (const MissionType type : { MissionType::Colony, MissionType::Collect })
        EXPECT_EQ(MissionManager_G::CreateMission(type)->IsColonyMission(), type == MissionType::Colony);
    EXPECT_EQ(MissionManager_G::CreateMission(MissionType::Count), nullptr);
    EXPECT_EQ(MissionManager_G::CreateMission(MissionType::None), nullptr);
}

// ---- Badly made levels -------------------------------------------------------------------------------------------------

namespace {

// One badly made level: Put adds the flaw to a lawn, and Printed is a piece of text that must be
// among the errors.
struct Flaw {
    const char* Name;
    void (*Put)(Course& course);
    const char* Printed;
    int         Running = 0;  ///< missions, once the hero has walked through the ring
};

// GoogleTest finds this by the type of the argument and uses it to show the flaw by name. It has
// to stay in the namespace of Flaw for that.
void PrintTo(const Flaw& flaw, std::ostream* stream)
{
    *stream << flaw.Name;
}

// The type is a template argument so that each instance has the plain signature of Put and can
// stand in the table. The mission gets nothing but its type.
template <MissionType Type>
void PutBare(Course& course)
{
    PutMission(course, Ring, { Type }, {});
}

void PutErrandWith(Course& course, const std::string& defines)
{
    // The goal is Away, off the path that the hero walks in the test, so a mission that does start
    // is still running when it is counted.
    PutErrand(course, Ring, Errand::Reach, Away, { .Defines = defines });
}

void PutNineParts(Course& course)
{
    const Spot all = PutErrands(course, Ring);
    // One part more than the eight that count. The ninth has to be reported and left out, while
    // the mission itself starts.
    for (int number = 1; number <= 9; ++number)
        PutErrand(all, { 3, 0, 0 }, Errand::Reach, Away, { .Number = number, .IsPart = true });
}

void PutWrongOrigin(Course& course)
{
    // The errand is of the type SWITCH and names a mission of the type GOTO as its origin. The
    // tour provides that one, so it is the type that does not fit and not the name.
    PutErrandWith(course, "ORIGINMISSION COURSE MISSION_GOTO1");
    PutCairnTour(course, OtherRing, { Away });
}

// Names become part of the names of the tests, so they must differ and keep to letters and digits.
// Printed has to match the game's own words to the letter, in whichever language they are.
const Flaw Flaws[] = {
    { "NoRecord",
      [](Course& course) {
          PutCheck(course, Ring, { 1, 1, 1 }, 1).Named("MISSION_GOTO3");
      },
      "Mission non définie : GOTO 3" },
    { "NoType",
      [](Course& course) {
          PutCheck(course, Ring, { 1, 1, 1 }, 25);
      },
      "Mission non définie : NONE 1" },
    { "UnknownOrigin", [](Course& course) { PutErrandWith(course, "ORIGINMISSION COURSE MISSION_GOTO7"); }, "Unknown mission COURSE" },
    { "OriginOfAnotherType", PutWrongOrigin, "Type de missions incompatibles" },
    { "UnknownLevel", [](Course& course) { PutErrandWith(course, "CHANGELEVEL MOON;FADEGAMEACTIVATED;AUTOSTART"); },
      "Niveau non valid MOON" },
    { "UnknownCharacter", [](Course& course) { PutErrandWith(course, "CHANGEPERSO P_NOBODY"); }, "P_NOBODY", 1 },
    { "UnknownPreventer", [](Course& course) { PutErrandWith(course, "PREVENTSTART MISSION_RAFT9"); }, "Unknow MISSION_RAFT9", 1 },
    { "UndeclaredScene", [](Course& course) { PutErrandWith(course, "RTCSTART NOSUCH"); }, "RTC non définie NOSUCH dans COURSE", 1 },
    { "MissingScene", [](Course& course) { PutErrandWith(course, "RTCSTART LOST"), course.Declare("AddRTC % LOST INGAME NONE"); }, "LOST",
      1 },
    { "MissingMovie", [](Course& course) { PutErrandWith(course, "MPEGSTART LOST"); }, "LOST", 1 },
    { "NotAvailable", PutBare<MissionType::Heist>, "MISSION HEIST not available" },
    { "NotAvailableForSeveral", PutBare<MissionType::MultiRace>, "MISSION MULTI_RACE not available" },
    { "NoStars", PutBare<MissionType::Collect>, "has no collectables" },
    { "NoFinds", PutBare<MissionType::CollectTrigger>, "has no collectables" },
    { "NoCairns", PutBare<MissionType::Goto>, "has no end volume", 1 },
    { "NoParts", PutBare<MissionType::Container>, "has no sub-missions" },
    { "NoBasket", PutBare<MissionType::Tutorial>, "has no end volume" },
    { "NoFinish", PutBare<MissionType::TimeCount>, "has no end volume" },
    { "NoEscape", PutBare<MissionType::Chase>, "has no end volume" },
    { "NoLanding", PutBare<MissionType::Raft>, "has no end volume" },
    { "NoWaking", PutBare<MissionType::Dream>, "has no end volume" },
    { "NoFoot", PutBare<MissionType::Glissade>, "has no end volume" },
    { "NoFlag",
      [](Course& course) {
          PutMission(course, Ring, { MissionType::Switch, "SWITCH_ENTER" }, {});
      },
      "has no end volume" },
    { "NoSacks", [](Course& course) { PutErrand(course, Ring, Errand::Deliver, Away); }, "has no objects to carry" },
    { "NoEnemies", [](Course& course) { PutErrand(course, Ring, Errand::Defeat, Away); }, "has no spawn points", 1 },
    { "NoOrders", PutBare<MissionType::CookingMorventi>, "has no orders" },
    { "NoDishes", PutBare<MissionType::MorventiMaking>, "has no dishes" },
    { "NoSteps", PutBare<MissionType::PreMorventiMaking>, "has no steps" },
    { "TooManyParts", PutNineParts, "has 9 sub-missions: only 8 count", 2 },
};

using BadMission = testing::TestWithParam<Flaw>;

}  // namespace

TEST_P(BadMission, IsPrintedAndLeavesTheGameToThePlayer)
{
    Course course;
    PutLawn(course);
    GetParam().Put(course);
    Pilot pilot(course);
    WaitForControl(pilot);

    // He goes through the ring and on to the flag, which would start a mission that can be
    // started. The count below then tells whether it runs.
    Follow(pilot, { Ring, Flag });
    WaitForControl(pilot, 5);

    EXPECT_THAT(pilot.GetErrors(), testing::Contains(testing::HasSubstr(GetParam().Printed)));
    EXPECT_EQ(MissionManager_G::Get().GetMissionCount() - 1, GetParam().Running);  // beside the global one
    EXPECT_TRUE(HasControl(pilot));
}

INSTANTIATE_TEST_SUITE_P(, BadMission, testing::ValuesIn(Flaws), [](const auto& flaw) { return flaw.param.Name; });

TEST(MissionFlow, ADestinationThatIsNoneLeavesThePlayerInHisLevel)
{
    // Start, level and character are missing in turn, then a destination without a character, and
    // last scenes, a movie and a follower that do not exist. The win has to end with the player in
    // control each time.
    for (const char* defines :
         { "DUMMYEND NOWHERE", "DESTINATIONLEVEL MOON P_PAKO X", "DESTINATIONLEVEL COURSE P_NOBODY X", "DESTINATIONLEVEL COURSE",
           "RTCBEFORECLOSE NOSUCH;RTCAFTERCLOSE NOSUCH;MPEGAFTERCLOSE LOST;IFWONSTARTMISSION MOON MISSION_GOTO1" }) {
        TwoErrands course(defines);
        Pilot      pilot(course);
        BeginMission(pilot, Errand1);
        WinMission(pilot, Errand1, { Flag });

        EXPECT_TRUE(HasControl(pilot)) << defines;
    }
}

TEST(MissionFlow, AReferenceThatNamesNothingDoesNothing)
{
    TwoErrands course;
    Pilot      pilot(course);
    BeginMission(pilot, Errand1);

    for (const std::string command : { "StartMission", "LaunchMission", "StartMissionVolume", "ContinueAfterMission",
                                       "MissionSoonToBeCleaned", "AskMenuSave", "AskFailureMenu", "StartTUTORIAL" }) {
        // Zero, a negative number and two large ones are tried with each command. Not one of them
        // may touch the errand that is running.
        for (const char* reference : { " 0", " -5", " 1500", " 16777215" }) {
            pilot.Command(command + reference + " FALSE");
            WaitForControl(pilot);
        }
    }
    // The two are the errand and the global mission, so no command has added or ended one.
    EXPECT_EQ(MissionManager_G::Get().GetMissionCount(), 2);
    WinMission(pilot, Errand1, { Flag });
}

TEST(MissionFlow, ATimeOfNothingIsPrintedAndIsNoLimit)
{
    constexpr Vec3f end{ 0, 0, 7 };
    // The time is given as 0 and not left out, which has to be reported and then taken as no
    // limit.
    const Terms     timeless{ .Time = 0 };
    for (const std::string mission : { "MISSION_RAFT1", "MISSION_GLISSADE1", "MISSION_MORVENTIMAKING1" }) {
        SCOPED_TRACE(mission);
        Course course;
        PutLawn(course);
        // Each mission needs other things for its way: the raft and the glide take the places
        // themselves, the kitchen a part that can be won.
        if (mission == "MISSION_RAFT1")
            PutRaftRide(course, Ring, { Flag, end }, timeless);
        else if (mission == "MISSION_GLISSADE1")
            PutGlide(course, Ring, { Flag, end }, timeless);
        else
            PutKitchenTrial(course, Ring, { PutErrand(course, Last, Errand::Reach, end, { .IsPart = true }).Mission }, timeless);
        Pilot pilot(course);
        ScriptMgr().GameMgr->Options.Mode = Difficulty::Nightmare;  // the others add seconds
        GetRecord(mission).SetWon(mission == "MISSION_GLISSADE1");  // ... so its clock is there
        BeginMission(pilot, mission);

        if (mission == "MISSION_GLISSADE1")
            Follow(pilot, { Flag + Vec3f{ 0.6f, 0, 0 } });
        Follow(pilot, { { 0, 0, 4.3f } });
        // Five seconds pass in the middle of the way. A limit of 0 seconds would have run out long
        // before, and the failure would be counted below.
        pilot.Wait(5);
        WinMission(pilot, mission, { Last, end });

        EXPECT_EQ(CountPrinted("has no time limit"), 1);
        EXPECT_EQ(CountPrinted("Mission Failure"), 0);
        EXPECT_TRUE(HasControl(pilot));
    }
}
