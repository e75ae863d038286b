/*
 * Plays the yard through the pilot's pad and tests its parts one by one. PlayYard first gathers
 * the apples, then wins the wick, and leaves for the barn; the order matters, as the tests too
 * await the wick's mission only after skipping the apples'. The story's other pieces save here and
 * leave for the moor. A test usually starts the level directly, waits for control, skips to a
 * place with some missions done, and then steers until a condition holds or its time runs out.
 * Places come from the yard's plan, so the tests move with it, except for routes written as plain
 * coordinates.
 */
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MemoryCardManager_C.h"
#include "Progress/SavedGame.h"
#include "game/Playthrough/Walkthrough.h"

#include "Craft/Bearings.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Levels/Yard/YardPlan.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionTemplate_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Missions/Mission_TimeCount.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_COLLECT_G.h"
#include "Vocabulary/Texts.h"
#include "game/Camera/Watching.h"
#include "game/Mastery/Tasks.h"
#include "game/Movement/Pushing.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Climbing.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/Scenes.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"
#include "game/Playthrough/Errands.h"
#include "game/Playthrough/Hunter.h"

namespace {

// Tests that need a frame rate or extra lines build a Setup of their own and take at most Play
// from this one, so a change of AwaitsHero here doesn't reach them.
const Setup InTheYard{ .Play = "PlayLevel YARD P_PAKO", .AwaitsHero = false };

// Walks one fixed round: path, trampoline, pond, log, terrace, basket. The texts expected on the
// way keep count, 2/5 after the trampoline and 4/5 after the log, so a missed apple shows at the
// next question and the stops can't be reordered without changing them.
void GatherApples(Pilot& pilot)
{
    const std::vector<Vec3f> apples = GetApplePlaces();
    // The indexes rely on the order of GetApplePlaces: 0 lies on the path, 4 on the terrace, and 2
    // is the one sniffed out after the trampoline. Another order there would send him along the
    // wrong way.
    const Vec3f              onPath = apples[0], onTerrace = apples[4], trampoline = OnGround(Trampoline.x, Trampoline.y);

    WaitForControl(pilot, 40);
    // Taken after the wait for control, so that the opening doesn't count towards the 120 seconds
    // allowed up to the pond.
    const float begins = pilot.GetTime();
    pilot.TakePicture("yard-1-apples");
    SniffOut(pilot, onPath, "five apples");
    Follow(pilot, { onPath });
    // Stops 0.2 to one side and 0.25 behind, while the flight goes 0.3 and 0.4 to the opposite
    // side: run-up and throw lie nearly on one line, and he needn't turn on the trampoline.
    pilot.WalkTo(trampoline - Vec3f{ 0.2f, 0, -0.25f });
    SpringTo(pilot, trampoline, trampoline + Vec3f{ 0.3f, 0, -0.4f });
    SniffOut(pilot, apples[2], "2/5");
    Beat(pilot, "BEETLE");
    pilot.TakePicture("yard-2-beetle");
    Follow(pilot, { OnGround(PondSpoon.x + 0.5f, PondSpoon.y) });
    SpringTo(pilot, "POND_SPOON", { LilyPads[1].x, 0, LilyPads[1].y });
    EXPECT_FALSE(IsThere(pilot, "HARVEST3")) << "he flies through it";
    EXPECT_LT(pilot.GetTime() - begins, 120);

    // The state alone could also hold while he falls. Asking for an upward heading as well makes
    // sure that the pad has thrown him.
    pilot.Until(
        "be thrown up by the lily pad", [&] { return pilot.GetState() == State::BumpersJump && pilot.GetMover().Heading.y > 0; }, 2);
    // Steering and the held key are renewed in each frame until he is on the beam, as he is in the
    // air and has to be guided down to it.
    pilot.Until(
        "come down on the log", [&] { return pilot.GetMover().IsOnBeam(); }, 3,
        [&] {
            pilot.SteerTo((LogFrom + LogTo) / 2);
            pilot.GetPad().Hold(Key::Context, true);
        });
    // Lets go of the key held during the fall, so that the balancing starts with an idle pad.
    pilot.GetPad().Rest();
    // The fourth apple lies in the middle of the log, so he goes there first and only then to the
    // end where he gets off.
    BalanceTo(pilot, (LogFrom + LogTo) / 2);
    pilot.TakePicture("yard-2-log");
    BalanceTo(pilot, LogFrom + Vec3f{ 0.3f, 0, 0 });
    AskTheWay(pilot, onTerrace, "4/5");
    pilot.WalkTo({ -1.5f, 0, 2.4f });
    pilot.DoubleJumpTo(onTerrace);
    Follow(pilot, { onTerrace });
    AskTheWay(pilot, OnGround(AppleBasket.x, AppleBasket.y), "to the basket");
    WinMission(pilot, "MISSION_TUTORIAL1", { { HouseDoor.x, 0, StepsEdge + 0.1f }, { AppleBasket.x, 0, AppleBasket.y } });
}

// She counts as up above 0.72 + 0.3 = 1.02. At a height of 1 she still counts as sitting, and
// ClimbPosts keeps waiting.
bool IsHenUp(const Pilot& pilot)
{
    constexpr float top = 0.72f, overhead = 0.3f;
    return pilot.Locate("STUBBORN_HEN").y > top + overhead;
}

/// The hen on the last one lets past who waits until she has fluttered up.
void ClimbPosts(Pilot& pilot)
{
    for (const char* post : { "Post1", "Post2", "Post3" })
        JumpOnto(pilot, post);
    // Waits for her to sit before waiting for her to rise. If he came while she was already up, a
    // jump at once might meet her on her way down; from the moment she rises he has the whole time
    // she stays there.
    pilot.Until("see the hen sit", [&] { return !IsHenUp(pilot); });
    pilot.Until("see her flutter up", [&] { return IsHenUp(pilot); });
    JumpOnto(pilot, "Post4");
}

// Climbs to the lookout, crosses the pond by the spoon and runs after the thief. Each scene is
// watched to its end before he goes on, since he can't be steered through it.
void FindWick(Pilot& pilot)
{
    SniffOut(pilot, "Post4", "Climb the four posts");
    Follow(pilot, { { 1.2f, 0, 0.75f } });
    WaitForControl(pilot);
    pilot.TakePicture("yard-3-posts");
    ClimbPosts(pilot);
    WatchWhatFollows(pilot, "WICKSEEN");
    pilot.TakePicture("yard-4-lookout");

    SpringTo(pilot, "Spoon", OnGround(BeyondPond.x, BeyondPond.y));
    AskTheWay(pilot, "IT_WICK", "Run after the stoat");
    pilot.TakePicture("yard-5-stoat");
    // Learned once and used for both waits, first until he carries something and then until the
    // mission is won. Learning it anew in between would start the task over with the wick already
    // in his hands.
    const Task::Skill bring = WickHome().Learn();
    pilot.Until(
        "win the wick back", [&] { return pilot.GetMover().GetLoad() != nullptr; }, 60, [&] { bring(pilot); });
    pilot.TakePicture("yard-6-wick");
    pilot.Until(
        "bring it home, whoever is after it", [] { return IsWon("MISSION_CONTAINER1"); }, 60, [&] { bring(pilot); });
    // Has to come before the scene is watched: he still holds the wick when the mission is won,
    // and after the scene it must be gone.
    EXPECT_TRUE(pilot.GetMover().GetLoad()) << "he holds it up";
    EXPECT_EQ(ScriptMgr().Hud->GetInGameText(), "Well done!");
    WatchWhatFollows(pilot, "BARNOPEN");
    EXPECT_FALSE(IsThere(pilot, "IT_WICK")) << "he has it";
}

/// That are to be seen.
int CountGoldenPlums()
{
    // Leaves out plums whose nodes are out of the world, so that one taken shows as a smaller
    // number, 5 becoming 4, even if its object lives on.
    return static_cast<int>(std::ranges::count_if(IT_COLLECT_G::GetAll(), [](const IT_COLLECT_G* const item) {
        return item->GetNode()->GetNameId() == K_NameCrc("IT_GOLDENPLUM") && !item->GetNode()->Flags.Has(NodeFlag::OutOfWorld);
    }));
}

}  // namespace

void PlayYard(Pilot& pilot)
{
    GatherApples(pilot);
    FindWick(pilot);
    FollowNose(pilot, "MB", "oil is pressed in the Malt Barn");
    TakeExit(pilot, "MB");
}

void SaveInYard(Pilot& pilot)
{
    EXPECT_TRUE(IsWon("MISSION_CHECK2")) << "he has seen the way on, before his first step";
    AskTheWay(pilot, "SW", "go to the Sheepwash");
    Follow(pilot, { { 0.6f, 0, -2 }, { -0.5f, 0, -2.1f } });
    SaveAt(pilot, { Lantern.x, 0, Lantern.y });
}

void LeaveYardForMoor(Pilot& pilot)
{
    FollowNose(pilot, "SW", "go to the Sheepwash");
    TakeExit(pilot, "SW");
}

TEST(Yard, HasAFilmOnTheHighestPostAfterWhichAJumpAheadEndsInTheSpoon)
{
    Pilot pilot(InTheYard);
    WaitForControl(pilot, 40);
    SkipTo(pilot, OnGround(1.2f, 0.75f), { "MISSION_TUTORIAL1" });
    AwaitMission(pilot, "MISSION_CONTAINER1");
    ClimbPosts(pilot);
    WaitForScene(pilot, "WICKSEEN", 15);
    // Pressed while the film still runs, as by a player who never lets go. A second after it he
    // must still be where the hint for the spoon is shown, and not have run off the post.
    pilot.GetPad().SetStick(0, 1);  // as he came
    pilot.Until(
        "have seen it", [] { return !GetScene(); }, 20);
    EXPECT_FALSE(IsThere(pilot, "PERCHED_HEN")) << "she would stand in him";
    WaitForControl(pilot);
    pilot.Wait(1);
    const ActionHint* const sign = ScriptMgr().ActionHints->GetShownHint();
    ASSERT_TRUE(sign);
    // Compares the hint's owner with the spoon's own node, so a hint for something else nearby
    // doesn't pass.
    EXPECT_EQ(sign->Owner.Get(), pilot.Find("Spoon"));
    pilot.GetPad().SetStick(0, 1);
    // The direction comes a moment before the key, so that he leaves the post ahead and not
    // straight up.
    pilot.Wait(0.1f);
    pilot.Press(Key::Jump, 0.1f);
    pilot.Until(
        "be thrown", [&] { return pilot.GetMover().IsOnBumper(); }, 2);
}

TEST(Yard, HasAHenWhoPutsBackWhoJumpsAtHerTooEarlyAndThenFliesOff)
{
    Pilot pilot({ .Play = InTheYard.Play, .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot, 40);
    SkipTo(pilot, OnGround(1.2f, 0.75f), { "MISSION_TUTORIAL1" });
    AwaitMission(pilot, "MISSION_CONTAINER1");
    // Climbs by hand and not with ClimbPosts, which would wait until the hen is up. Here he has to
    // jump at her too early.
    for (const char* post : { "Post1", "Post2", "Post3" })
        JumpOnto(pilot, post);
    // Asks for both the state and the place: the state alone would fit another post, and the place
    // alone would fit him while he still flies past.
    const auto isBack = [&] { return pilot.GetState() == State::WaitPointJump && pilot.GetDistanceTo("Post3") < 0.05f; };
    pilot.Press(Key::Jump, 0.1f);
    pilot.Until(
        "be pecked", [&] { return pilot.GetState() == State::Impact; }, 2);
    pilot.Until("be back on the third post", isBack, 4);

    EXPECT_EQ(pilot.GetLifeLost(), 0);
    EXPECT_FALSE(IsWon("MISSION_SWITCH1"));

    // Measures how far she is to the side and not her height, since she also goes up and down
    // while she stays on the post. Past 3 units she has left it, and a plain jump must then reach
    // the top.
    pilot.Until(
        "see her fly off", [&] { return pilot.Locate("STUBBORN_HEN").x > pilot.Locate("Post4").x + 3; }, 20);
    pilot.Press(Key::Jump, 0.1f);
    AwaitMission(pilot, "MISSION_SWITCH2");
}

TEST(Yard, HasPostsThatCatchNobodyWhoIsToJumpIntoTheSpoon)
{
    Pilot pilot({ .Play = InTheYard.Play, .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot, 40);
    SkipTo(pilot, OnGround(1.2f, 0.75f), { "MISSION_TUTORIAL1" });
    AwaitMission(pilot, "MISSION_CONTAINER1");
    ClimbPosts(pilot);
    AwaitMission(pilot, "MISSION_SWITCH2");
    pilot.Wait(0.5f);
    // Makes sure that he starts from a jump point. Otherwise the wait below, which ends on the
    // ground away from any such point, could be met without a leap.
    EXPECT_TRUE(pilot.GetMover().IsOnJumpPoint()) << "the highest one keeps him";
    pilot.SteerTo("Post3");
    pilot.Press(Key::Jump, 0.1f);
    // A catch by the third post would leave him on a jump point, so the condition would stay false
    // and the three seconds run out.
    pilot.Until(
        "come down", [&] { return pilot.IsOnGround() && !pilot.GetMover().IsOnJumpPoint(); }, 3,
        [&] {
            pilot.SteerTo("Post3");
            pilot.GetPad().Hold(Key::Context, true);
        });
}

TEST(Yard, ShowsTheWayOnToWhoHasCheeredBesideTheBasket)
{
    Pilot pilot(InTheYard);
    WaitForControl(pilot, 60);
    AwaitMission(pilot, "MISSION_TUTORIAL1");
    pilot.GetMover().TeleportOriented(OnGround(AppleBasket.x - 0.35f, AppleBasket.y + 0.45f), {});
    pilot.Wait(0.5f);
    // Won by hand, so that he cheers at the place he was just put, beside the basket, and not
    // where a walked route would have brought him.
    MissionManager_G::Get().WinMission(&GetRecord("MISSION_TUTORIAL1"));
    AnswerDialog(pilot, TextId::MissionWon, TextId::Continue);
    WaitForControl(pilot);
    // Uses the next bend of the way and not its end, since that is where he has to run first. Both
    // are flattened, as a difference in height says nothing about the direction to take.
    const Vec3f way = Flat(*ScriptMgr().Smells->FindNextBend() - pilot.GetPosition());
    EXPECT_GT(LooksAlong(pilot, way), 0.9f);
    // Between unit vectors, 0.9 allows about 26 degrees to either side.
    EXPECT_GT(pilot.GetMover().GetForwardXZ().DotProduct(Unit(way)), 0.9f) << "he is seen from behind";
}

/// Which gate of the race has the tape, from 1.
int FindNextGate(const Pilot& pilot)
{
    // Stays 0 when no gate has the tape. The search ends at the first number without a node, so
    // the gates must be numbered without a gap, and each needs the tape as its first son.
    int next = 0;
    for (int gate = 1; const Node_K* const flags = pilot.Find("GATE" + std::to_string(gate)); ++gate)
        if (!flags->FirstSon->Flags.Has(NodeFlag::OutOfWorld)) {
            // Checked before next is overwritten, so a second tape fails here and the higher
            // number is returned.
            EXPECT_EQ(next, 0) << "two have it";
            next = gate;
        }
    return next;
}

/// With the frog at his side.
void AwaitSignal(Pilot& pilot)
{
    // Waits for the hold to begin and then to end. Looking only for its end would succeed at once,
    // before the count has started.
    const auto isHeld = [] { return ScriptMgr().Hud->Signal.IsHoldingGame(); };
    // A is down for 0.2 of every 0.4 seconds, as a key held all the time would be one press and
    // close one dialog at most. It stays up while none listens, so the press doesn't reach the
    // game.
    pilot.Until("be counted in", isHeld, 30,
                [&] { pilot.GetPad().Hold(Key::A, IsDialogListening() && std::fmod(pilot.GetTime(), 0.4f) < 0.2f); });
    const Vec3f frog = pilot.Locate("RACING_FROG");
    // The frog is compared only while the hold lasts: in the frame that ends it, the frog may
    // already have moved. One place, noted at the start, serves for all frames, so a slow drift
    // would show too.
    pilot.Until("be let go", [&] {
        EXPECT_TRUE(!isHeld() || pilot.Locate("RACING_FROG").IsEqual(frog)) << "it didn't wait";
        return !isHeld();
    });
}

TEST(Yard, HasARaceThatShowsEachNextGateAndItsCourseOnlyBeforeTheFirst)
{
    // The second text is looked for in what the game prints, so its count tells how often the
    // scene was opened. It must be 1 after the first start and still 1 after a restart, and after
    // leaving and starting afresh.
    constexpr char race[] = "MISSION_TIMECOUNT1", shown[] = "+ OpenBF RTC\\FROGSLAP";

    Pilot pilot(InTheYard);
    WaitForControl(pilot, 40);
    SkipTo(pilot, OnGround(RaceRing.x, RaceRing.y + 1), { "MISSION_TUTORIAL1" });
    BeginMission(pilot, race);
    EXPECT_EQ(CountPrinted(shown), 1);

    const std::vector<Vec3f> flags = GetRaceFlags();
    EXPECT_EQ(FindNextGate(pilot), 1);
    // Flags count from 0 and gates from 1: reaching flags[0] moves the tape to gate 2. The flight
    // from the spoon passes two gates at once, so the next one with the tape is 4.
    Follow(pilot, { flags[0] });
    EXPECT_EQ(FindNextGate(pilot), 2);
    Follow(pilot, { flags[1] - K_ForwardAxis * 0.5f });
    SpringTo(pilot, "RACE_SPOON", flags[2]);
    EXPECT_EQ(FindNextGate(pilot), 4);
    pilot.RunThrough(flags[3]);
    pilot.Until(
        "reach the goal", [&] { return GetRecord(race).IsWon(); }, 10, [&] { pilot.SteerTo(flags[4]); });
    // Held through the result and the count, so he runs in the frame he is let go. The first gate
    // must follow within two seconds, with no new push of the stick.
    pilot.GetPad().SetStick(0, 1);  // from now on
    pilot.Until("read the result", IsDialogListening, 15);
    pilot.Press(Key::A);
    AwaitSignal(pilot);
    EXPECT_EQ(FindNextGate(pilot), 1);
    pilot.Until(
        "run straight on through the first gate", [&] { return FindNextGate(pilot) == 2; }, 2);
    PauseGame(pilot);
    Choose(pilot, "Start again");
    AwaitSignal(pilot);
    EXPECT_EQ(FindNextGate(pilot), 1);
    // A restart must set the clock back. If the time of the first run went on, several seconds
    // would show here.
    EXPECT_LT(FindMission(race)->GetElapsed(), 0.1f);
    FindMission(race)->Leave();
    WaitForControl(pilot);
    SkipTo(pilot, OnGround(RaceRing.x, RaceRing.y + 1));
    BeginMission(pilot, race);
    EXPECT_EQ(CountPrinted(shown), 1);
}

TEST(Yard, HasARaceInWhichOnlyTheSpoonLeadsThroughItsGate)
{
    Pilot pilot(InTheYard);
    WaitForControl(pilot, 40);
    SkipTo(pilot, OnGround(RaceRing.x, RaceRing.y + 1), { "MISSION_TUTORIAL1" });
    BeginMission(pilot, "MISSION_TIMECOUNT1");
    // Follows the running race's pointer without looking at it, so it may be called only between
    // the start and the end of the race.
    const auto count = [] { return MissionManager_G::Get().FindRunning<Mission_TimeCount>()->GetTally()->Done; };
    pilot.WalkTo(GetRaceFlags()[0]);
    EXPECT_EQ(count(), 1);
    // Walks close by the spoon on two sides without using it. The tally has to stay at 1, for the
    // second gate is won by the throw and not by being near.
    pilot.WalkTo(OnGround(RaceSpoon.x + 0.4f, RaceSpoon.y - 0.4f));
    pilot.WalkTo(OnGround(RaceSpoon.x + 0.4f, RaceSpoon.y + 0.1f));
    EXPECT_EQ(count(), 1);
    // Taps Jump, 0.15 down and 0.15 up, while running at the spoon: the moment he reaches it isn't
    // known beforehand, and one long press would only make him jump once.
    const auto beThrown = [&](const Vec2f& spoon) {
        pilot.Until(
            "be thrown", [&] { return pilot.GetMover().IsOnBumper(); }, 8,
            [&] {
                pilot.SteerTo(OnGround(spoon.x, spoon.y));
                pilot.GetPad().Hold(Key::Jump, std::fmod(pilot.GetTime(), 0.3f) < 0.15f);
            });
    };
    pilot.GetMover().Teleport(OnGround(DaringSpoon.x, DaringSpoon.y + 0.5f));
    beThrown(DaringSpoon);
    // Gives the flight time to end before the tally is read, so a gate counted late would still
    // show.
    pilot.Wait(2);
    EXPECT_EQ(count(), 1) << "by the other one";
    pilot.GetMover().Teleport(OnGround(RaceSpoon.x + 0.4f, RaceSpoon.y - 0.4f));
    beThrown(RaceSpoon);
    // One more frame lets the race see the throw, which began in the frame the wait ended.
    pilot.RunFrame();
    EXPECT_EQ(count(), 2);
    pilot.Wait(0.5f);
    EXPECT_EQ(ScriptMgr().Hud->GetInGameText().find("Jump onto the spoon"), std::string::npos) << "he has done it";
}

TEST(Yard, HasSpoonsThatTakeUpWhoDashesStraightOnToThemInTheRace)
{
    Pilot pilot(InTheYard);
    WaitForControl(pilot, 40);
    SkipTo(pilot, OnGround(RaceRing.x, RaceRing.y + 1), { "MISSION_TUTORIAL1" });
    BeginMission(pilot, "MISSION_TIMECOUNT1");
    const auto count = [] { return MissionManager_G::Get().FindRunning<Mission_TimeCount>()->GetTally()->Done; };
    // Keeps Dash down up to the goal of each stretch and doesn't let go of it afterwards. That is
    // why Rest follows each throw that he has to fly without dashing.
    const auto dash  = [&](const Vec3f& to, const std::function<bool()>& isThere) {
        pilot.Until("dash there", isThere, 8, [&] {
            pilot.SteerTo(to);
            pilot.GetPad().Hold(Key::Dash, true);
        });
    };
    const auto               isThrown = [&] { return pilot.GetMover().IsOnBumper(); };
    const std::vector<Vec3f> flags    = GetRaceFlags();
    dash(flags[0], [&] { return count() == 1; });
    dash(flags[1], isThrown);
    pilot.GetPad().Rest();
    // Waits for the landing as well as the tally. From flags[0] with 1, the throw and the flight
    // bring it to 3, and flags[3] makes it 4.
    pilot.Until("land beyond the pond", [&] { return !isThrown() && count() == 3; });
    dash(flags[3], [&] { return count() == 4; });
    dash(OnGround(DaringSpoon.x, DaringSpoon.y), isThrown);
    pilot.GetPad().Rest();
    pilot.Until(
        "be thrown to the goal", [] { return GetRecord("MISSION_TIMECOUNT1").IsWon(); }, 3);
}

TEST(Yard, HasAFrogThatRunsTheRaceInTheTimeToBeatEachTimeAndFasterAgainstWhoHasBeatenIt)
{
    // The time to beat is 8.75 at first, 7.75 once he has beaten that, and his own best when it is
    // faster still. Each is tried half a second before, when the frog mustn't be there yet, and
    // half a second after.
    constexpr float first = 8.75f, masters = 7.75f, ownBest = 7, soon = 0.5f, near = 0.3f;

    Pilot pilot(InTheYard);
    WaitForControl(pilot, 40);
    SkipTo(pilot, OnGround(RaceRing.x, RaceRing.y + 1), { "MISSION_TUTORIAL1" });
    // Each row holds his best, the time to look at, and whether the frog is at the goal by then.
    // For a best of 8.25 the frog is looked at after 7.25 and 8.25 seconds, on either side of
    // 7.75.
    for (const auto& [best, given, isThere] : { std::tuple{ -1.0f, first - soon, false },
                                                { -1.0f, first + soon, true },
                                                { first - soon, masters - soon, false },
                                                { first - soon, masters + soon, true },
                                                { ownBest, ownBest - soon, false },
                                                { ownBest, ownBest + soon, true } }) {
        // Set before he steps into the ring, so that the race already starts with it.
        GetRecord("MISSION_TIMECOUNT1").Best[0].Time = best;
        pilot.WalkTo(OnGround(RaceRing.x, RaceRing.y));
        WaitForDialog(pilot, "YESNO");
        Choose(pilot, "Yes");
        AwaitSignal(pilot);
        pilot.Until(
            "see it run", [&] { return FindMission("MISSION_TIMECOUNT1")->GetElapsed() > given; }, 20);
        const float toGoal = Vec3f::Distance(pilot.Locate("RACING_FROG"), GetRaceFlags().back());
        EXPECT_EQ(toGoal < near, isThere) << given << ": " << toGoal;
        FindMission("MISSION_TIMECOUNT1")->Leave();
        WaitForControl(pilot);
        // Puts him a unit away from the ring again, so that the next round can walk into it and be
        // asked anew.
        SkipTo(pilot, OnGround(RaceRing.x, RaceRing.y + 1));
    }
}

TEST(Yard, HasAnAppleThatRunsAwayFromWhoTurnsToItAndNotFromWhoOnlyComesUpTheSteps)
{
    constexpr char runaway[] = "HARVEST5";

    const Vec3f apple = GetApplePlaces().back();
    Pilot       pilot(InTheYard);
    WaitForControl(pilot, 40);
    // Compares his distance to the apple with that to its first place. If he stands 1 from the
    // place and 1.2 from the apple, it has run; one that comes nearer or merely rocks a little
    // doesn't count.
    const auto hasLeft = [&] { return pilot.GetDistanceTo(runaway) > 0.1f + pilot.GetDistanceTo(apple); };
    pilot.GetMover().TeleportOrientedAndHold(OnGround(StepsWidth.x + 0.12f, 1.9f), {});
    pilot.Wait(0.5f);
    // Goes up beside the apple, level with it but never heading for it, and stays there for a
    // second. Only the steering below turns him to it.
    pilot.WalkTo({ StepsWidth.x + 0.12f, TerraceHeight, apple.z });
    pilot.Wait(1);
    EXPECT_FALSE(hasLeft());
    pilot.Until("see it run", hasLeft, 3, [&] { pilot.SteerTo(apple); });
    pilot.Until(
        "catch it in the grass", [&] { return !IsThere(pilot, runaway); }, 8, [&] { pilot.SteerTo(runaway); });
}

TEST(Yard, HasAFlowerpotThatWalksAheadOfHimToATree)
{
    constexpr Vec3f tree{ 4.2f, 0, -3.9f };

    Pilot pilot(InTheYard);
    WaitForControl(pilot, 40);
    pilot.GetMover().TeleportOrientedAndHold(OnGround(1.2f, -0.9f), {});
    // The pot goes in stages, so its place is noted anew each time. He runs at it until it has
    // moved 0.3, then stands still for three seconds, so that it can finish its walk before it is
    // measured again.
    for (int stop = 0; stop < 2; ++stop) {
        const Vec3f before = pilot.Locate("WALKING_POT");
        pilot.Until(
            "see it walk", [&] { return Vec3f::Distance(pilot.Locate("WALKING_POT"), before) > 0.3f; }, 5,
            [&] { pilot.SteerTo("WALKING_POT"); });
        pilot.Steer({});
        pilot.Wait(3);
    }
    EXPECT_LT((pilot.Locate("WALKING_POT") - tree).GetNormXZ(), 0.6f);
}

TEST(Yard, HasABasketThatHeRunsRound)
{
    const Vec3f basket = OnGround(AppleBasket.x - 0.42f, AppleBasket.y);

    Pilot pilot(InTheYard);
    WaitForControl(pilot, 40);
    pilot.GetMover().Teleport(basket - Vec3f{ 0, 0, 0.5f });
    Push(pilot, {}, 0.2f);
    // Begins above the 0.5 at which he starts, so that the first frame already replaces it.
    float nearest = 1;
    Push(pilot, K_ForwardAxis, 1.6f, [&] { nearest = std::min(nearest, pilot.GetDistanceTo(basket)); });
    // Both checks are needed: one who is stopped in front of the basket also keeps his distance,
    // and one who runs straight through it also gets beyond.
    EXPECT_GT(nearest, 0.12f);
    EXPECT_GT(pilot.GetPosition().z, basket.z + 0.3f);
}

TEST(Yard, HasABlockThatCatchesWhoJumpsTwiceAtItAlsoLate)
{
    constexpr float top = 0.5f, pressed = 0.1f;

    // At 20 frames a second a frame lasts 0.05 seconds, so a press of 0.1 covers about two. The
    // earliest second jump, at 0.15, still leaves a frame between the presses, without which they
    // would be one.
    for (const float rate : { 20.0f, 60.0f }) {
        Pilot pilot({ .Play = InTheYard.Play, .Lines = "CheatNoRtc ON", .FramesPerSecond = rate, .AwaitsHero = false });
        WaitForControl(pilot, 60);
        for (const auto& [from, way] : { std::pair{ Vec3f{ -3.9f, 0, -3.8f }, -K_ForwardAxis }, { { -3.3f, 0, -4.5f }, -K_SideAxis } })
            for (const float second : { 0.15f, 0.3f, 0.38f }) {
                SCOPED_TRACE(testing::Message() << rate << " frames a second, from " << from.x << ", second jump after " << second);
                pilot.GetMover().TeleportAndHold(OnGround(from.x, from.z));
                // Runs against the block first, so that the jumps start from touching it, where
                // there is no run-up left to help him.
                Push(pilot, way, 0.6f);
                const float start = pilot.GetTime();
                pilot.Until(
                    "stand on it", [&] { return pilot.IsOnGround() && pilot.GetPosition().y > top; }, 2.5f,
                    [&] {
                        const float time = pilot.GetTime() - start;
                        pilot.GetPad().Hold(Key::Jump, time < pressed || (time >= second && time < second + pressed));
                        pilot.Steer(way);
                    });
                pilot.GetPad().Rest();
            }
    }
}

TEST(Yard, KeepsWhoLooksIntoItsCornersWhereTheViewHasRoom)
{
    // The first places lie short of the corners; the push that follows, away from the yard's
    // middle, takes him as far in as he is let.
    constexpr float corner = HalfYard - 0.6f, room = 0.8f;

    Pilot pilot({ .Play = InTheYard.Play, .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    for (const auto& [x, z] : { Vec2f{ corner, -corner }, { corner, corner - 0.4f }, { -corner, corner } }) {
        pilot.GetMover().TeleportAndHold(OnGround(x, z));
        Push(pilot, { x, 0, z }, 1);
        const Vec3f at = pilot.GetPosition();
        // Adds up the distances to the two nearest walls, which is 0 in the corner itself. At 0.3
        // from one and 0.4 from the other it is 0.7, too close for a room of 0.8.
        EXPECT_GT(2 * HalfYard - std::abs(at.x) - std::abs(at.z), room) << x << ", " << z;
    }
}

TEST(Yard, HasAPotBehindThePondWithAGoldenPlum)
{
    const Vec3f pot = OnGround(BehindPond.x, BehindPond.y);
    Pilot       pilot({ .Play = InTheYard.Play, .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    // Later counts are compared with this one, so the plums lying elsewhere in the yard don't
    // matter. One more means that it has jumped out, and the old number that he has taken it.
    const int before = CountGoldenPlums();
    pilot.GetMover().TeleportOriented(pot - K_ForwardAxis * 0.35f, {});
    pilot.Wait(0.3f);
    pilot.Press(Key::Context);
    pilot.Until(
        "see it jump out", [&] { return CountGoldenPlums() > before; }, 1);
    pilot.Until(
        "take it", [&] { return CountGoldenPlums() == before; }, 5,
        [&] {
            pilot.SteerTo(pot + Vec3f{ -0.25f, 0, -0.15f });
        });
}

TEST(Yard, LetsWhoRunsAgainstABedSlideAlongIt)
{
    Pilot pilot(InTheYard);
    WaitForControl(pilot, 40);
    // Each way is slanted, so that part of it runs along the bed. One who sticks where he touches
    // it stays within 0.6 of the start, even after a second and a half of running.
    for (const auto& [place, way] : { std::pair{ OnGround(-4.6f, 3.2f), Vec3f{ -0.83f, 0, -0.56f } },
                                      { OnGround(-4.6f, 0.3f), Vec3f{ -0.56f, 0, 0.83f } },
                                      { OnGround(2.6f, 2.1f), Vec3f{ 0.71f, 0, 0.71f } } }) {
        pilot.GetMover().Teleport(place);
        Push(pilot, {}, 0.2f);
        Push(pilot, way, 1.5f);
        EXPECT_GT(pilot.GetDistanceTo(place), 0.6f) << place.x << ", " << place.z;
    }
}

// One long round past everything hidden, in an order that follows the paths. Three chicks are met
// on the way and the two on the terrace and in the corner are left for WinMission, so the mission
// can end only there. The last star is likewise kept for the end.
TEST(Yard, HasFiveChicksAndTwentyStarsWithinReach)
{
    Pilot      pilot(InTheYard);
    // Gives a place on the path round the pond, 1.7 from its middle, so that he can go round it by
    // headings and doesn't cut through the water.
    const auto onShore = [](float heading) { return PondPlace + Around(heading, 1.7f); };

    const std::vector<Vec3f> chicks  = GetChickPlaces();
    const std::vector<Stash> stashes = GetStashes();
    const Vec3f byBees = chicks[0], behindPond = chicks[1], inCorner = chicks[2], onTerrace = chicks[3], byVegetables = chicks[4];
    WaitForControl(pilot, 40);

    Follow(pilot, { onShore(1.2f), { -1.6f, 0, 2.4f }, { -1.6f, 0, 3.2f }, { -2.3f, 0, 3.6f } });
    Smash(pilot, stashes[3]);
    Follow(pilot, { { -3.2f, 0, 3.8f }, behindPond, { -4.4f, 0, 2.4f }, onShore(4.8f), onShore(4.2f), onShore(3.6f), onShore(K_Pi) });
    pilot.WalkTo(PondPlace + Around(K_Pi, 1.5f));
    // The raft moves, so he waits at the edge until it is within 1 and then goes at once. A pause
    // between this and the leap would let it drift out of reach.
    pilot.Until(
        "see the raft come by", [&] { return pilot.GetDistanceTo("Raft") < 1; }, 30);
    pilot.RunThrough(PondPlace + Around(K_Pi, 1.4f));
    pilot.DoubleJumpTo("Raft");
    pilot.TakePicture("yard-raft");
    // Back to the shore he came from, since the route goes on from there.
    pilot.DoubleJumpTo(onShore(K_Pi));
    WaitForControl(pilot);

    Follow(pilot, { onShore(K_Pi), { -4.4f, 0, -1.6f }, byVegetables });
    Hop(pilot, { -3.9f, 0, -3.85f }, { { -3.9f, 0, -4.3f } });
    pilot.WalkTo({ -3.9f, 0, -4.4f });
    Follow(pilot, { { WoodPile.x - 0.6f, 0, WoodPile.y } });
    pilot.DoubleJumpTo({ WoodPile.x - 0.6f, 0, WoodPile.y });
    Follow(pilot, { { -2.8f, 0, -3.9f }, { 0, 0, -4 }, { 0, 0, -5.4f }, { 0.2f, 0, -8.5f }, { 0.9f, 0, -10 }, { 2, 0, -12.2f } });
    Follow(pilot, { { 1.9f, 0, -13.8f } });
    pilot.TakePicture("yard-hill");
    Follow(pilot, { { 2, 0, -12.2f }, { 0.9f, 0, -10 }, { 0, 0, -7.5f }, { 0, 0, -4.3f }, { 0.7f, 0, -4.3f } });
    Smash(pilot, stashes[2]);
    Follow(pilot, { byBees, { 2.9f, 0, -3.6f } });
    pilot.TakePicture("yard-bees");
    SpringTo(pilot, { 2.9f, 0, -3.2f }, { 2.9f, 0, -3.15f });
    Follow(pilot, { { SwingPlace.x, 0, SwingPlace.y - 0.5f } });
    pilot.DoubleJumpTo({ SwingPlace.x, 0, SwingPlace.y + 0.1f });

    Follow(pilot, { { 3.7f, 0, -0.3f }, { 4.2f, 0, -0.1f } });
    JumpOnto(pilot, { LastSunflower.x, 0, LastSunflower.y });
    pilot.TakePicture("yard-sunflower");
    pilot.JumpTo({ 4.1f, 0, -0.1f });
    Follow(pilot, { { 3.1f, 0, 0 }, { 2.6f, 0, 0.4f }, { 2.7f, 0, 1 } });  // round the spoon
    Smash(pilot, stashes[1]);
    Smash(pilot, stashes[0]);
    Follow(pilot, { { 1.7f, 0, 1.5f } });
    Hop(pilot, { 1.6f, 0, 2.25f }, { { 1.2f, 0, 2.8f } });
    WinMission(pilot, "MISSION_COLONY1", { onTerrace, { 4.05f, 0, 2.8f }, { 4.05f, 0, 3.9f }, inCorner });
    WatchWhatFollows(pilot, "THANKS");
    Follow(pilot, { { 4.05f, 0, 3.9f }, { 4.05f, 0, 2.3f }, { 3.95f, 0, 1.2f }, { 4.3f, 0, 0.8f } });
    SpringTo(pilot, { 4.3f, 0, 0.4f }, { 4.3f, 0, 0.3f });
    TakeLastStar(pilot, { { 4.3f, 0, 0.8f } });
}

TEST(Yard, HasAllChicksAroundTheirHenOnceTheyWereBroughtHome)
{
    const Vec3f coop = OnGround(HenHouse.x, HenHouse.y);
    Pilot       pilot(InTheYard);
    WaitForControl(pilot, 40);
    // Counts every creature but the player within 1.7 of the coop, so it doesn't matter which is
    // hen or chick: 1 before, and one more for each chick's place afterwards.
    const auto countPoultry = [&] {
        return std::ranges::count_if(Creatures_G::GetCreatures(), [&](const Creatures_G* const creature) {
            return !creature->IsPlayer() && Vec3f::Distance(creature->GetNode()->GetWorldPosition(), coop) < 1.7f;
        });
    };
    SkipTo(pilot, OnGround(3, 0), { "MISSION_TUTORIAL1" });
    EXPECT_EQ(countPoultry(), 1);
    // Kept over the SkipTo below and read after it, so the hen has to stay the same object while
    // the mission is won.
    CreaturesMove_G& hen       = AwaitCreature(pilot, "HEN");
    const Vec3f      toadstool = OnGround(HensToadstool.x, HensToadstool.y);
    // Puts her exactly where the toadstool is to grow, the worst case. Had nothing moved her or
    // it, the distance further down would be about 0.
    hen.Teleport(toadstool);
    SkipTo(pilot, OnGround(3, 0), { "MISSION_COLONY1" });
    pilot.Wait(1);
    EXPECT_GT(Vec3f::Distance(hen.GetPosition(), toadstool), 0.25f) << "it has grown beside her";
    EXPECT_EQ(countPoultry(), 1 + GetChickPlaces().size());
}

TEST(Yard, HasAGoldenPlumOnTheWayOverThePondAndOneOnTheScarecrowsHat)
{
    Pilot pilot(InTheYard);
    WaitForControl(pilot, 40);
    SkipTo(pilot, OnGround(Spoon.x, Spoon.y + 0.45f), { "MISSION_TUTORIAL1" });
    // Stops the test if it fails, since the 4 and the 3 below count down from it: one plum for the
    // flight and one for the hat.
    ASSERT_EQ(CountGoldenPlums(), 5);
    SpringTo(pilot, "Spoon", OnGround(BeyondPond.x, BeyondPond.y));
    EXPECT_EQ(CountGoldenPlums(), 4);

    pilot.GetMover().TeleportOrientedAndHold({ Scarecrow.x, 0.6f, -4.2f }, {});
    pilot.Wait(0.5f);
    pilot.DoubleJumpTo(OnGround(Scarecrow.x, Scarecrow.y));
    EXPECT_EQ(CountGoldenPlums(), 3);
}

TEST(Yard, HasASpoonThatThrowsWhoHasRunTheRaceOntoTheRoofAndNoOtherWayDownThanThroughTheHouse)
{
    // Lies 5 and 7 past the chimney, so that steering for it would take him off the roof if
    // anything let him.
    const Vec3f door{ HouseDoor.x, TerraceHeight, HouseDoor.y }, beyond = ChimneyTop + Vec3f{ 5, 0, 7 };

    Pilot pilot({ .Play = InTheYard.Play, .FramesPerSecond = 30, .AwaitsHero = false });
    WaitForControl(pilot, 40);
    SkipTo(pilot, OnGround(-2.6f, -3.4f), { "MISSION_TUTORIAL1" });
    EXPECT_FALSE(IsThere(pilot, "FROGS_SPOON"));
    SkipTo(pilot, OnGround(-2.6f, -3.4f), { "MISSION_TIMECOUNT1" });
    // Goes up twice, as the scene must come each time. The count of printed openings therefore
    // equals the number of the visit, while the plums stay at 4 on both.
    for (const int visits : { 1, 2 }) {
        SpringTo(pilot, "FROGS_SPOON", beyond);
        pilot.SteerTo(beyond);
        pilot.Wait(0.2f);
        EXPECT_NEAR(pilot.GetPosition().y, ChimneyTop.y, 0.1f) << "he stays there, though he runs";
        WaitForControl(pilot);
        pilot.Wait(1);
        EXPECT_LT(pilot.GetDistanceTo(door), 2);
        EXPECT_EQ(CountPrinted("+ OpenBF RTC\\CHIMNEY"), visits) << "one scene for each";
        EXPECT_EQ(CountGoldenPlums(), 4);
        SkipTo(pilot, OnGround(-2.6f, -3.4f));
    }
}

TEST(Yard, TellsWhatToDoWithChicksWhoeverMeetsOneOrAsks)
{
    constexpr char task[] = "Run up to each of them";

    const Vec3f chick = GetChickPlaces()[0];
    Pilot       pilot(InTheYard);
    WaitForControl(pilot, 40);
    const auto isTold = [&] { return ScriptMgr().Hud->GetInGameText().find(task) != std::string::npos; };

    // Set down 2 to the side, far enough that the hint mustn't show yet. That is checked before he
    // moves, or a hint shown everywhere would pass.
    pilot.GetMover().SetPosition(chick + Vec3f{ -2, 0, 0.3f });
    pilot.Wait(0.5f);
    EXPECT_FALSE(isTold());
    pilot.Until("be told", isTold, 5, [&] { pilot.SteerTo(chick); });
    EXPECT_GT(pilot.GetDistanceTo(chick), 0.5f) << "before he has run into it";
    AskTheWay(pilot, GetApplePlaces()[2], task);

    // Set before the level is started again, so that it begins as it does after the story and not
    // as it stood.
    for (const auto& [level, last] : { std::pair{ "YARD", "MISSION_TUTORIAL1" }, { "KN", "MISSION_SWITCH1" } })
        ScriptMgr().IsMissionConditionMet(level, last)->SetWon(true);
    pilot.Command("PlayLevel YARD P_PAKO");
    WaitForControl(pilot, 40);
    pilot.GetMover().SetPosition(chick + Vec3f{ -2, 0, 0.3f });
    // A missing target falls back to a default place, so it fails the comparison instead of ending
    // the program by reading an empty value.
    EXPECT_LT(Vec3f::Distance(Smell_G::FindTarget().value_or(Vec3f{}), chick), 0.5f);
    ReadWhatToDo(pilot, "stars and chicks still hide");  // the radar rests, after the story
}

TEST(Yard, LeavesInPeaceWhoeverReadsOrRestsWhereHeBegins)
{
    Pilot pilot(InTheYard);
    WaitForControl(pilot, 40);
    // Drops what was noted up to here, so that only the minute of standing still is judged.
    pilot.Forget();
    pilot.Wait(60);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

// Tries 40 headings, 9 degrees apart, from 1.65 around the middle. From each he runs straight at
// the water for 0.8 seconds and must be held back; only a jump gets him in, and that costs one
// life.
TEST(Yard, HasAPondThatOneJumpsIntoButNeverRuns)
{
    constexpr int ways = 40;

    Pilot      pilot(InTheYard);
    // Asks for 15 percent more than the pond's radius, so that standing on the very edge isn't yet
    // out.
    const auto isOnShore = [&] { return DistanceToPond(pilot.GetPosition().x, pilot.GetPosition().z) > 1.15f * PondRadius; };
    WaitForControl(pilot, 40);
    for (int i = 0; i < ways; ++i) {
        const Vec3f shore = PondPlace + Around(K_Pi + 2 * K_Pi * static_cast<float>(i) / ways, 1.65f);
        pilot.GetMover().TeleportAndHold(OnGround(shore.x, shore.z));
        pilot.Wait(0.1f);
        pilot.SteerTo(PondPlace);
        pilot.Wait(0.8f);
        // Ends the test at the first fall, because the life lost would make each later heading
        // fail too, and the message would name the wrong places.
        ASSERT_EQ(pilot.GetLifeLost(), 0) << "runs in from " << shore.x << ", " << shore.z;
        pilot.Steer({});
    }
    pilot.TakePicture("yard-shore");

    pilot.JumpTo(PondPlace - K_ForwardAxis * 0.7f);  // away from the log
    pilot.WaitFor(State::ImpactWater);
    pilot.Until("get out", isOnShore, 5, [&] { pilot.SteerTo(PondPlace - K_ForwardAxis * 2); });
    pilot.Steer({});
    EXPECT_EQ(pilot.GetLifeLost(), 1);
}

TEST(Yard, HasALogAndLilyPadsThatCatchWhoeverLeapsAtThePondsApple)
{
    const Vec3f apple = (LogFrom + LogTo) / 2;
    Pilot       pilot(InTheYard);
    WaitForControl(pilot, 60);
    // Five places, each from a stand and after 0.15 seconds of run-up, since the run-up changes
    // how far he leaps.
    for (const float rushed : { 0.0f, 0.15f })
        for (const Vec3f& place :
             { Vec3f{ -1.2f, 0, 2.35f }, { -1.2f, 0, 1.8f }, { -1.1f, 0, 1.3f }, { -4.1f, 0, 1.9f }, { -3, 0, 2.85f } }) {
            SCOPED_TRACE(testing::Message() << place.x << ", " << place.z);
            pilot.GetMover().TeleportAndHold(OnGround(place.x, place.z));
            pilot.Wait(0.3f);
            const Vec3f way = Unit(Flat(apple - pilot.GetPosition()));
            pilot.Steer(way);
            pilot.Wait(rushed);
            pilot.Press(Key::Jump, 0.1f);
            pilot.Wait(0.8f);
            pilot.Steer({});
            pilot.Wait(1);
            EXPECT_EQ(pilot.GetLifeLost(), 0);
            // Clears the count, so that a fall from one place isn't also charged to the next.
            pilot.Forget();
        }
    const Vec2f pad = LilyPads[1];
    SkipTo(pilot, OnGround(PondSpoon.x + 0.5f, PondSpoon.y));
    SpringTo(pilot, "POND_SPOON", { pad.x, 0, pad.y });
    // A second throw within a second of the first one's end means that the lily pad has caught
    // him, not the water.
    pilot.Until(
        "be thrown up once more", [&] { return pilot.GetMover().IsOnBumper(); }, 1);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST(Yard, PutsWhoFallsIntoThePondOffALilyPadWhereNothingThrowsHimAgain)
{
    Pilot pilot(InTheYard);
    WaitForControl(pilot, 60);
    for (const Vec2f& pad : { LilyPads[1], LilyPads[6] }) {
        pilot.GetMover().TeleportAndHold({ pad.x, WaterLevel + 0.15f, pad.y });
        pilot.Until(
            "fall in", [&] { return pilot.GetState() == State::ImpactWater; }, 5, [&] { pilot.Steer(-K_ForwardAxis); });
        pilot.Steer({});
        pilot.Wait(2);
        // Comes after the two seconds in which he is put back, so WasIn tells only of the 1.5
        // seconds that follow: a throw before the fall doesn't count, one after it does.
        pilot.Forget();
        pilot.Wait(1.5f);
        EXPECT_TRUE(pilot.IsOnGround() && !pilot.WasIn(State::BumpersJump)) << pad.x << ", " << pad.y;
    }
}

TEST(Yard, HoldsNobodyWhoLeapsBehindTheBlockOrIntoABed)
{
    constexpr float leap = 1.5f, free = 0.5f;
    constexpr Vec3f left{ -1, 0, 0 };

    Pilot pilot({ .Play = InTheYard.Play, .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    for (const auto& [from, way] : { std::pair{ Vec3f{ -3.4f, 0, -4.45f }, left },
                                     { { -3.9f, 0.52f, -4.4f }, left },
                                     { { -3.95f, 0.9f, -3.27f }, { -0.7f, 0, -0.7f } },
                                     { { -4, 0, 4.45f }, left } }) {
        // A height above 0 is taken as it stands, for starts on top of something; 0 means that the
        // ground's height is looked up.
        pilot.GetMover().TeleportAndHold(from.y > 0 ? from : OnGround(from.x, from.z));
        pilot.Wait(0.2f);
        // Begins is fixed when the action is made, just before the push. Jump is then down from 0
        // to 0.2 and from 0.4 to 0.6 seconds, a double jump, and stays up from 0.8 on.
        Push(pilot, way, leap, [&, begins = pilot.GetTime()] {
            pilot.GetPad().Hold(Key::Jump, std::fmod(pilot.GetTime() - begins, 0.4f) < 0.2f && pilot.GetTime() < begins + 0.8f);
        });
        pilot.GetPad().Rest();
        pilot.Wait(0.5f);
        const Vec3f there = pilot.GetPosition();
        // Runs back towards the middle of the yard from wherever he has ended up. If he can't get
        // half a unit away in a second, he is wedged in.
        Push(pilot, Unit(Flat(-there)), 1);
        EXPECT_GT(pilot.GetDistanceTo(there), free) << "held at " << there.x << ", " << there.y << ", " << there.z;
    }
}

TEST(Yard, HasChicksThatNoticeWhoOnlyRunsPastOrLeapsOverThem)
{
    const std::vector<Vec3f> chicks = GetChickPlaces();
    Pilot                    pilot(InTheYard);
    WaitForControl(pilot, 60);
    // Numbers count from 1, as in the nodes' names, and are lowered by one for the index. The
    // first chick is passed 0.35 to the side on foot, the fifth is leapt over at 0.1.
    for (const auto& [number, aside, leaps] : { std::tuple{ 1, 0.35f, false }, { 5, 0.1f, true } }) {
        const Vec3f chick = chicks[static_cast<size_t>(number) - 1] + Vec3f{ 0, 0, aside };
        pilot.GetMover().TeleportAndHold(chick + Vec3f{ 0.9f, 0, 0 });
        pilot.Wait(0.3f);
        // Aims 3 beyond the chick, so that he passes at full speed and never slows down for it.
        pilot.SteerTo(chick - Vec3f{ 3, 0, 0 });
        pilot.Wait(0.25f);
        if (leaps)
            pilot.Press(Key::Jump);
        pilot.Wait(0.8f);
        pilot.Steer({});
        EXPECT_FALSE(IsThere(pilot, "CHICK" + std::to_string(number)));
    }
}

TEST(Yard, TheRadarAndHisNoseShowTheAppleBeforeHimOnTheLog)
{
    const Vec3f apple = (LogFrom + LogTo) / 2;
    Pilot       pilot(InTheYard);
    WaitForControl(pilot, 60);
    // Takes all the other apples by setting him on each, so the one on the log is the only one
    // that the nose can lead to.
    for (const Vec3f& other : GetApplePlaces())
        if (!other.IsEqual(apple)) {
            pilot.GetMover().SetPosition(other);
            pilot.Wait(0.3f);
        }
    SkipTo(pilot, OnGround(LogTo.x - 0.35f, LogTo.z + 0.35f));
    // From the ground the way must first lead to the end of the log, not straight to the apple
    // over the water.
    EXPECT_GT(Vec3f::Distance(*ScriptMgr().Smells->FindNextBend(), apple), 0.4f) << "the way up";
    JumpOnto(pilot, apple);
    float aside = 0;
    pilot.Until(
        "come near the apple", [&] { return pilot.GetDistanceTo(apple) < 0.4f; }, 10,
        [&] {
            pilot.SteerTo(apple);
            // Keeps the worst value of all frames, so that even a short swing of the hint away
            // from the apple shows.
            aside = std::max(aside, Vec3f::Distance(*ScriptMgr().Smells->FindNextBend(), apple));
        });
    pilot.Steer({});
    EXPECT_LT(aside, 0.2f);
    pilot.Press(Key::Search, 0.5f);
    EXPECT_GT(ScriptMgr().Smells->GetTint(), 0);
}

TEST(Yard, WhoRunsAtTheCameraIntoACornerOrBesideTheStepsIsSoonSeenWhole)
{
    Pilot pilot({ .Play = "PlayLevel YARD P_PAKO", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    ExpectSightAgainstWall(pilot, { -4.3f, 0, 4.3f }, 3 * K_Pi / 4);
    ExpectSightAgainstWall(pilot, { 1, 0, 2 }, K_Pi);
}

TEST(Yard, WhoIsThrownToTheWallBehindThePondKeepsHisView)
{
    // Each frame rate needs a Pilot of its own, as it is fixed when the pilot is made. Within one,
    // the throw is repeated, once without and once with his acting.
    for (const float rate : { 20.0f, 30.0f, 60.0f }) {
        SCOPED_TRACE(rate);
        Pilot pilot({ .Play = InTheYard.Play, .FramesPerSecond = rate, .AwaitsHero = false });
        WaitForControl(pilot, 40);
        for (const bool acts : { false, true }) {
            SkipTo(pilot, OnGround(Spoon.x, Spoon.y + 0.45f), { "MISSION_TUTORIAL1" });
            SpringTo(pilot, "Spoon", OnGround(BeyondPond.x, BeyondPond.y));
            pilot.Wait(1);  // what comes next lies behind him: he turns to it
            ExpectViewToStay(pilot, acts);
        }
    }
}

TEST(Yard, TheViewStopsTurningSoonAfterWhoRanAtTheCameraIntoAWallLetsGo)
{
    Pilot pilot({ .Play = InTheYard.Play, .Lines = "CheatNoRtc ON", .FramesPerSecond = 30, .AwaitsHero = false });
    WaitForControl(pilot, 60);
    pilot.GetMover().TeleportOriented(OnGround(3.5f, -4.2f), TurnAbout(K_UpAxis, 1.5f * K_Pi));
    // Done after the teleport, so that the view starts from his new place and doesn't first have
    // to come after him.
    pilot.GetHero().ResetCamera();
    pilot.Wait(0.5f);
    pilot.GetPad().SetStick(0, -1);
    pilot.Wait(1.4f);
    pilot.GetPad().Rest();
    // Noted as soon as the stick is let go. 2.5 seconds later the view must still point roughly
    // the same way, so a turn that goes on by itself shows.
    const Vec3f view = LensOf(pilot).GetDirection();
    pilot.Wait(2.5f);
    EXPECT_GT(LooksAlong(pilot, Flat(view)), 0.5f);
}

TEST(Yard, IsPlayedToItsEnd)
{
    Pilot pilot(InTheYard);
    PlayYard(pilot);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST(Yard, IsLeftForALevelThatIsSavedAsHeEntersIt)
{
    const auto getSavedLevel = [] { return ScriptMgr().GameMgr->GetKeptProgress()->Play.LevelIndex; };

    Pilot pilot(InTheYard);
    WaitForControl(pilot, 40);
    // Saves in the yard first, so that the kept level is known to be this one. The wait below can
    // then take any change of the index as the save made on entering.
    ASSERT_EQ(ScriptMgr().SaveSlots->SaveImageToSlot(0, SavePart::Everything), SaveResult::Done);
    const int yard = getSavedLevel();
    pilot.Command("PlayLevel MB P_PAKO");
    pilot.Until(
        "be there", [&] { return getSavedLevel() != yard; }, 60);
    EXPECT_EQ(getSavedLevel(), ScriptMgr().FindLevelIndex(ScriptMgr().FindLevelQuietly("MB")));
}

TEST(Yard, HasPlumsForTwoPlayers)
{
    constexpr float beside = 0.5f;  // chance decides who begins on which side

    Pilot pilot(AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    for (const char* button : { "Multiplayer", "Play together", "Start" })
        Choose(pilot, button);
    WaitForControl(pilot, 10);
    EXPECT_FALSE(FindMission("MISSION_TUTORIAL1") || FindMission("MISSION_CONTAINER1")) << "the story stays out of it";
    EXPECT_EQ(CountGoldenPlums(), 0);
    // Player 0 comes last on purpose: the pilot keeps that pad for the rest of the test.
    for (const int player : { 1, 0 }) {
        pilot.TakePad(player);
        const Vec3f way = *Smell_G::FindTarget(player) - pilot.GetPosition();
        EXPECT_GT(LooksAlong(pilot, Flat(way)), 0.95f) << "nobody begins with a run into the camera";
        EXPECT_FALSE(IsThere(pilot, "POND_SPOON")) << "it would throw who only runs to a plum";
    }

    pilot.GetMover().TeleportAndHold(OnGround(0, 0.8f - HalfYard));
    for (float time = 0; time < 3; time += pilot.GetStep()) {
        // Aims at twice the yard's half width, well outside, so that he presses against the gate
        // for the full three seconds and doesn't stop before it.
        pilot.SteerTo({ 0, 0, -2 * HalfYard });
        pilot.RunFrame();
    }
    pilot.Steer({});
    EXPECT_GT(pilot.GetPosition().z, -HalfYard - 0.2f) << "the gate has opened";
    // Has to be near where a round begins, since the wait after the second start takes a distance
    // of less than 0.5 from here as its sign.
    pilot.GetMover().TeleportAndHold(OnGround(0, -3));

    const Vec3f start = pilot.GetPosition();
    Hunt(pilot);
    WaitForDialog(pilot, "MINIGAMESUCCESS");
    pilot.TakePicture("yard-plums-won");
    EXPECT_THAT(ReadDialog(), testing::StartsWith("Winner: Player"));
    Choose(pilot, "Play again");
    // Asks for the hero first: while the round is set up anew there may be none, and the distance
    // can't be taken without him.
    pilot.Until(
        "begin again", [&] { return pilot.HasHero() && pilot.GetDistanceTo(start) < beside; }, 30);
    WaitForControl(pilot);
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST(Yard, LeadsWhoOnlyLooksAheadToHisPlumFromWhereverHeStands)
{
    constexpr float lift = 0.02f;
    // The lift sets him just above a surface, so that he drops on to it and doesn't start inside
    // it.
    const Vec3f     post = OnGround(FirstPost.x, FirstPost.y) + K_UpAxis * 0.3f, onTerrace{ 2, TerraceHeight + lift, HouseFront - 0.4f };
    const Vec3f     onSteps{ 0.1f, TerraceHeight / 2 + lift, 2.25f }, atDoor{ HouseDoor.x, TerraceHeight, HouseFront - 0.3f };
    // A quarter of the way along the log: for ends at 0 and 4 this gives 1.
    const Vec3f     onLog = (LogFrom * 3 + LogTo) / 4;

    Pilot pilot(AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    for (const char* button : { "Multiplayer", "Play together", "Start" })
        Choose(pilot, button);
    WaitForControl(pilot, 10);
    // Pairs of start and plum across the yard's heights, so that the way must lead down from
    // posts, log, steps and wood pile as well as up to them.
    const std::pair<Vec3f, Vec3f> ways[]{ { post, OnGround(-0.4f, 0.9f) },
                                          { post, OnGround(2.1f, -1.6f) },
                                          { onSteps, OnGround(4.2f, 1) },
                                          { onTerrace, OnGround(0.9f, -2.5f) },
                                          { OnGround(1.9f, 1.1f), atDoor },
                                          { OnGround(4.4f, 2.4f), atDoor },
                                          { onLog, OnGround(-0.4f, 0.9f) },
                                          { OnGround(-1, -1.2f), onLog },
                                          { OnGround(4.5f, -1), OnGround(3.9f, -1.4f) },
                                          { { WoodPile.x, 2 * WoodPileStep + lift, WoodPile.y }, OnGround(-3.6f, -2) } };
    for (const auto& [from, plum] : ways) {
        SCOPED_TRACE(testing::Message() << from.x << ", " << from.z << " to " << plum.x << ", " << plum.z);
        FindByLookingAhead(pilot, from, plum);
    }
}

TEST(Yard, WhoHoldsAcrossTheLogHopsDownWhereItIsDryAndStaysAboveTheWater)
{
    const float middle = (LogFrom.x + LogTo.x) / 2;

    Pilot pilot(AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    for (const char* button : { "Multiplayer", "Play together", "Start" })
        Choose(pilot, button);
    WaitForControl(pilot, 10);
    pilot.GetMover().TeleportOriented(OnGround(LogFrom.x + 0.5f, LogFrom.z), TurnAbout(K_UpAxis, -K_Pi / 2));
    pilot.Until(
        "run along the log", [&] { return pilot.GetPosition().x < middle; }, 5,
        [&] {
            pilot.Steer({ -1, 0, 0 });
            // Jump is held only while he is more than 0.2 before the log's end, to get him up on
            // to it. Held longer, it would make him leap off again.
            pilot.GetPad().Hold(Key::Jump, pilot.GetPosition().x > LogFrom.x + 0.2f);
        });
    // Runs the frames itself, as there is no condition to wait for: he is to be steered for the
    // full 1.5 seconds, whatever he does.
    const auto holdFor = [&](const Vec3f& way) {
        for (const float end = pilot.GetTime() + 1.5f; pilot.GetTime() < end; pilot.RunFrame())
            pilot.Steer(way);
    };
    holdFor(-K_ForwardAxis);
    // Towards the water he must still stand on the beam. The same push to the other side must
    // bring him down, farther from the pond's middle than its radius.
    EXPECT_EQ(pilot.GetState(), State::WaitBeamRun);
    holdFor(K_ForwardAxis);
    EXPECT_GT(pilot.GetPosition().z, PondPlace.z + PondRadius);
}

TEST(Yard, ShowsWhoBouncesOverThePondWhereHeComesDown)
{
    Pilot pilot(InTheYard);
    WaitForControl(pilot, 60);
    SkipTo(pilot, OnGround(PondSpoon.x + 0.5f, PondSpoon.y));
    SpringTo(pilot, "POND_SPOON", { LilyPads[1].x, 0, LilyPads[1].y });
    for (const Vec2f& pad : { LilyPads[1], LilyPads[2], LilyPads[3] })
        for (const float end = pilot.GetTime() + 2; pilot.GetTime() < end; pilot.RunFrame()) {
            pilot.SteerTo({ pad.x, 0, pad.y });
            const Vec3f at = pilot.GetPosition();
            // Checked in every frame, for him and for the point on the water straight below him,
            // since a view that follows him alone would hide where he lands.
            ASSERT_TRUE(IsOnScreen(pilot, at) && IsOnScreen(pilot, { at.x, WaterLevel, at.z }));
        }
}
