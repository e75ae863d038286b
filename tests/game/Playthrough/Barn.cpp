/*
 * Plays the barn from its first errand to the way out, and tests single moments of it. The helpers
 * play one errand each, and WinOil runs them in the order in which the missions follow one
 * another, so that each begins where the one before has left the hero. Many tests jump in later
 * instead: SkipTo gets a place and a list of missions, AwaitMission waits for the one in question,
 * and then hero and ram are teleported and forced into a state. LureTup and ShutPen are shared by
 * the played errand and by the tests of the ram. Time is the pilot's own, so waits are counted in
 * seconds of the game at whatever frame rate.
 */
#include "game/Playthrough/Walkthrough.h"

#include "Creatures/EnemyDummyGen.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/Fade.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/Words.h"
#include "Levels/Barn/BarnPlan.h"
#include "Missions/MissionManager_G.h"
#include "Missions/Mission_Switch.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_Break.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/SavedGame.h"
#include "Vocabulary/Texts.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Climbing.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Kitchen.h"
#include "game/Pilot/Scenes.h"
#include "game/Pilot/Sneaking.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"
#include "game/Playthrough/Errands.h"
#include "game/Playthrough/Hunter.h"

using namespace barn;

namespace {

// Some tests take only its Play line, and add console lines or a frame rate of their own.
const Setup InTheBarn{ .Play = "PlayLevel MB P_PAKO" };

// The steps count from 1 and the last is included, so with 0 he would only walk to the foot of the
// bales.
void ClimbBales(Pilot& pilot, int steps)
{
    Follow(pilot, { { 4.9f, 0, 5.2f }, { 4.75f, 0, StairStep(1).z } });
    WaitForControl(pilot);
    for (int step = 1; step <= steps; ++step) {
        // He stands beside the middle of the step, half a bale and 0.2 more to the side, so that
        // he is clear of its edge and jumps up sideways. From the second step on that spot lies at
        // the height he has reached already.
        pilot.WalkTo(StairStep(step) + Vec3f{ BaleSize.x / 2 + 0.2f, 0, 0 });
        pilot.DoubleJumpTo(StairStep(step));
    }
}

void ClimbToLoft(Pilot& pilot)
{
    ClimbBales(pilot, StairSteps);
    // The last jump keeps the x of the top step and changes only z, to the line of the beam. So he
    // comes up onto the loft in line with it.
    pilot.DoubleJumpTo({ StairStep(StairSteps).x, 0, BeamZ });
}

/// Up to its rules.
void OpenHunt(Pilot& pilot)
{
    // The choices must come in this order, as each menu opens from the one before, and the place
    // is shifted by one before the start. It returns with the rules still on the screen: whoever
    // wants to play has to choose "Continue" and wait for control.
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "Multiplayer");
    Choose(pilot, "Play together");
    Shift(pilot, "Place", 1);
    Choose(pilot, "Start");
    WaitForDialog(pilot, "TEXTBOX", 30);
}

// Two places to stand on the beam: a quarter short of the first hook, and halfway between both
// hooks. All three share BeamZ or the hooks' own line, so he can go from one to the other without
// turning.
constexpr Vec3f BeforeSack{ BeamHook.x - 0.25f, 0, BeamZ }, BetweenSacks{ (BeamHook.x + SecondBeamHook.x) / 2, 0, BeamZ };

/// It has swung past the beam, and he has time to get by.
bool IsSackAway(Pilot& pilot)
{
    // The sack swings along z, and just the side of lower z counts. At 0.5 below the hook's z it
    // is away; at 0.5 above it is not, though it is as far off.
    return pilot.Locate("SWINGING_SACK").z < BeamHook.z - 0.4f;
}

/// He runs on, and is held; but he lets the sack swing past.
void BalanceOver(Pilot& pilot)
{
    constexpr Vec3f east{ 1, 0, 0 };
    pilot.Until(
        "cross the beam", [&] { return pilot.GetPosition().x > EastLoft.x + 0.3f; }, 15,
        [&] {
            // He rests in a strip of 0.1 around BeforeSack and nowhere else. Once beyond it he
            // runs on even if the sack comes back, for to stop there would leave him in its way.
            // The wait ends with the stick still pushed east, so whoever wants him to stand calls
            // Rest afterwards.
            if (std::abs(pilot.GetPosition().x - BeforeSack.x) < 0.05f && !IsSackAway(pilot))
                pilot.GetPad().Rest();
            else
                pilot.Steer(east);
        });
}

void CrossBeam(Pilot& pilot)
{
    Follow(pilot, { { WestLoft.x - 0.3f, 0, BeamZ } });
    WaitForControl(pilot);
    // The jump ends 0.4 beyond the loft's edge, on the beam itself, and from there on he balances
    // instead of walking.
    JumpOnto(pilot, { WestLoft.x + 0.4f, 0, BeamZ });
    BalanceTo(pilot, BeforeSack);
    pilot.TakePicture("barn-08-beam");
    pilot.Until("let the sack swing past", [&] { return IsSackAway(pilot); });
    // The second sack isn't in the world in every state of the story, so it is looked for first.
    // It is awaited on the other side than the first: here a z of more than 0.4 above its hook
    // lets him go.
    if (IsThere(pilot, "SECOND_SACK")) {
        BalanceTo(pilot, BetweenSacks);
        pilot.TakePicture("barn-08-second-sack");
        pilot.Until("let the next one swing past", [&] { return pilot.Locate("SECOND_SACK").z > SecondBeamHook.z + 0.4f; });
    }
    BalanceTo(pilot, Press);
}

void ClearNose(Pilot& pilot)
{
    AwaitMission(pilot, "MISSION_TUTORIAL5");
    pilot.TakePicture("barn-01-door");
    AskTheWay(pilot, Sneezeworts[0], "big spoon");  // he can't smell yet
    // He stops 0.45 before the spoon in z, from where SpringTo takes over. The same distance is
    // used for the far spoon and in the tests that put him there by teleport.
    pilot.WalkTo(Spoon - Vec3f{ 0, 0, 0.45f });
    SpringTo(pilot, "Spoon", SpoonThrowsTo);
    // The height alone tells that the throw has worked: on the floor y would be near 0.
    EXPECT_NEAR(pilot.GetPosition().y, LoftHeight, 0.05f);
    pilot.Wait(2);
    // The cosine of 0.7 allows about 45 degrees to either side. Two seconds are left for the view
    // to turn after he has landed.
    EXPECT_GT(LooksAlong(pilot, { 1, 0, 0 }), 0.7f) << "where the beam leads on";
    Follow(pilot, { Sneezeworts[0] });
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::HasSubstr("on the beam"));
    AskTheWay(pilot, Sneezeworts[1], "on the beam");
    Follow(pilot, { { WestLoft.x - 0.4f, 0, BeamZ } });
    BalanceOver(pilot);
    // The corner on the beam's line comes first, so that he turns onto the plank at its middle and
    // doesn't cut across the gap beside it.
    Follow(pilot, { { PlankEnd.x, 0, BeamZ }, PlankEnd });
    pilot.TakePicture("barn-02-plank");
    WinMission(pilot, "MISSION_TUTORIAL5", { Hay });
}

void DriveOffVermin(Pilot& pilot)
{
    AwaitMission(pilot, "MISSION_SWITCH1");
    pilot.Hold(Key::Search);
    pilot.Wait(1.5f);
    pilot.TakePicture("barn-03-nose");
    EXPECT_EQ(pilot.GetState(), State::SmelloSearch);
    pilot.Release(Key::Search);
    // The trail is sought to where the beetle is now; it may walk on while he sniffs, and so the
    // blows below go by its name and not by this place.
    SniffOut(pilot, FindCreature(pilot, "BEETLE")->GetPosition(), "vermin");

    Strike(pilot, "BEETLE");
    pilot.TakePicture("barn-04-vermin");
    // One blow may not be enough, so he strikes until it is dying. He stops there and doesn't wait
    // until it is gone, because the next line wants to see the tally while it still dies.
    while (!GetSpawnPoint(pilot, "BEETLE").IsDying()) {
        Strike(pilot, "BEETLE");
        pilot.Wait(0.1f);
    }
    EXPECT_EQ(FindMission("MISSION_SWITCH1")->GetTally()->Done, 1) << "it counts before it has gone";
    // The beetle is in the list again because it may only be dying yet; whatever is finished is
    // passed over, as there would be nobody left to beat.
    for (const char* vermin : { "BEETLE", "FROG", "BALE_FROG", "TOAD" })
        if (!GetSpawnPoint(pilot, vermin).IsFinished())
            Beat(pilot, vermin);
    // The end looks different with and without a save slot: with one a line of text tells of the
    // saving, without one a dialog has to be answered, or it would stay open over the next errand.
    if (ScriptMgr().GameMgr->GetCurrentSaveSlot())
        pilot.Until("read that the game is saved", [] { return ScriptMgr().Hud->GetInGameText() == GetWords(TextId::Saved); });
    else
        AnswerDialog(pilot, TextId::MissionWon, TextId::Continue);
}

/// One after the other, straight at it; whatever else comes, he doesn't see.
void HammerAtVermin(Pilot& pilot)
{
    constexpr float beat = 0.2f;

    for (const char* vermin : { "BEETLE", "FROG", "TOAD", "BALE_FROG" })
        pilot.Until(
            std::string("beat ") + vermin, [&] { return GetSpawnPoint(pilot, vermin).IsBeaten(); }, 30,
            [&] {
                // Before it has come, or when it is gone from the world, there is no creature to
                // steer at; then he runs to the place where it appears.
                const CreaturesMove_G* const enemy = FindCreature(pilot, vermin);
                pilot.SteerTo(enemy ? enemy->GetPosition() : GetSpawnPoint(pilot, vermin).GetPosition());
                // The remainder of the time by 0.2 s is below 0.1 in the first half of each beat.
                // At 1.05 s the key is down, at 1.15 s it is up, and at 1.25 s it is down again:
                // five fresh presses a second, where a key held on would be one.
                pilot.GetPad().Hold(Key::Context, std::fmod(pilot.GetTime(), beat) < beat / 2);
            });
    pilot.GetPad().Rest();
}

// The gateway is on the side of greater x. This is half a unit outside it, level with the pen's
// middle: the place to wait for the ram and to shut the gate from.
constexpr Vec3f BeforePen = Pen + Vec3f{ PenHalf + 0.5f, 0, 0 };

bool IsInPen(const Vec3f& place)
{
    // There is no lower limit for x, so all that lies in the pen's strip of z on that side counts
    // as inside. The height isn't looked at, and a place exactly on the edge is outside.
    return place.x < Pen.x + PenHalf && std::abs(place.z - Pen.z) < PenHalf;
}

/// Where to steer for a goal without running into a hurdle.
Vec3f RoundHurdles(const Vec3f& from, const Vec3f& goal)
{
    // It answers just the next leg, so it has to be asked again in every frame. offGate is how far
    // he is from the gateway's middle line; up to half of PenHalf he fits through.
    const float offGate = std::abs(from.z - Pen.z);
    // From inside to outside he goes to the gateway's line first and then through it. If he is 0.8
    // of PenHalf off the line he is sent to the middle of the pen, and once he is below 0.5 to
    // BeforePen.
    if (IsInPen(from))
        return IsInPen(goal) ? goal : offGate < PenHalf / 2 ? BeforePen : Pen;
    // Outside and beside the pen he first goes straight out along x, keeping his z, until he is
    // level with BeforePen. The slack of 0.15 keeps him from being sent back to that line for a
    // hair's breadth.
    if (from.x < BeforePen.x - 0.15f && offGate > PenHalf / 2)
        return { BeforePen.x, 0, from.z };
    // A goal beyond the gate's line is reached by way of BeforePen unless he is in line with the
    // gateway already; any other goal is free to steer at.
    return goal.x < BeforePen.x && offGate > PenHalf / 2 ? BeforePen : goal;
}

/// And not in its gateway.
bool LiesInPen(const CreaturesMove_G& ram)
{
    // This limit is stricter than that of IsInPen: a ram who lies dazed at three quarters of
    // PenHalf from the middle is in the pen, but still where the gate has to close. Only x is
    // compared, so the caller must know that he ran in at the gateway.
    return ram.GetState() == State::Dazed && ram.GetPosition().x < Pen.x + PenHalf / 2;
}

void ShutPen(Pilot& pilot)
{
    constexpr float beat = 0.2f;

    // The gate is shut by a tap of the key near BeforePen, in the beat of HammerAtVermin. The
    // mission has to be won within five seconds, so this is to be called when the ram is in, or
    // about to be.
    pilot.Until(
        "shut the ram in", [] { return IsWon("MISSION_SWITCH2"); }, 5,
        [&] {
            pilot.SteerTo(BeforePen);
            pilot.GetPad().Hold(Key::Context, std::fmod(pilot.GetTime(), beat) < beat / 2);
        });
    // The last tap may have left the key down and the stick pushed; both must be let go before
    // anything else is tried.
    pilot.GetPad().Rest();
}

void PenTup(Pilot& pilot)
{
    WatchWhatFollows(pilot, "RAMISOUT");
    AwaitMission(pilot, "MISSION_SWITCH2");
    EXPECT_GT(LooksAlong(pilot, FlatDirection(Pen - pilot.GetPosition())), 0.5f) << "after his cheer, too, he sees what he was shown";
    SniffOut(pilot, BeforePen, "The ram belongs in his pen");
    // The way bends at z 2.7 so that he comes to the flag without passing close before the ram.
    // There he stands for four seconds, long enough for the ram to notice him if he would.
    Follow(pilot, { { 4.6f, 0, 2.7f }, { 2.8f, 0, 2.7f }, FlagByPen });
    pilot.Wait(4);
    EXPECT_FALSE(FindCreature(pilot, "TUP")->MoveFlags.Has(MoveFlag::Engaged)) << "he rests in peace";
    // The condition breaks the walk off if the mission is won on the way; without it he would walk
    // on into the scene.
    Follow(pilot, { { 2.3f, 0, 2.7f } }, [] { return IsWon("MISSION_SWITCH2"); });
    pilot.TakePicture("barn-05-tup");
    // LureTup decides anew in each frame, so no charge has to be counted here. Two minutes are
    // enough for several rows of bales and for charges that miss.
    pilot.Until(
        "lure the tup into its pen", [] { return IsWon("MISSION_SWITCH2"); }, 120, [&] { LureTup(pilot); });
    EXPECT_TRUE(Fade::IsRunning()) << "until the scene has put hero and ram in their places";
}

/// His nose leads round the mole, who would take it, and the button is shown where he can put it down.
void WeighSack(Pilot& pilot, const std::string& sack)
{
    SniffOut(pilot, sack, "Two sacks");
    PickUp(pilot, sack);
    FollowNose(pilot, Scales, "on the scales");
    pilot.WalkTo(Scales);
    // A last step of 0.1 turns him to the pan. Both the sack in his hands and the shown button are
    // checked before the key is pressed, as a failed put-down would otherwise only show up in the
    // tally much later.
    pilot.WalkTo(Scales - Vec3f{ 0, 0, 0.1f });  // towards the pan
    pilot.Wait(0.3f);
    EXPECT_TRUE(pilot.GetMover().GetCarried() && ScriptMgr().ActionHints->GetShownHint()) << sack;
    pilot.TakePicture("barn-07-" + sack);
    pilot.Press(Key::Context);
    pilot.Wait(1);
}

/// Goes for the thing and along the way with it, anew whenever it is lost.
void Bring(Pilot& pilot, const std::string& thing, const std::vector<Goal>& way)
{
    constexpr float armsLength = 0.24f, beat = 0.2f;

    // The route is made once, outside the wait, and remembers how far he has come. If the thing is
    // lost on the third leg, he fetches it and goes on with the third leg, not with the first.
    Route route(way);
    // The win of the mission ends it too: it can come before the last point is reached, and after
    // that nothing may be left to carry.
    pilot.Until(
        "bring " + thing, [&] { return route.IsDone() || IsWon("MISSION_SWITCH4"); }, 240,
        [&] {
            const bool isEmpty = !pilot.GetMover().GetLoad(), isNear = pilot.GetDistanceTo(thing) < armsLength;
            // The key is tapped only with empty hands, within reach, and without a dialog. While
            // he carries the thing the same key would put it down again, and in a dialog it could
            // press something that was meant to be read.
            pilot.GetPad().Hold(Key::Context, isEmpty && isNear && !GetDialog() && std::fmod(pilot.GetTime(), beat) < beat / 2);
            // ShakeFree runs frames of its own inside this step, and so he is free when the wait
            // looks at its condition again. The thing may be on the floor by then; the next frame
            // finds that out through isEmpty.
            if (pilot.GetState() == State::CaughtByHuman)
                ShakeFree(pilot);
            else if (!isEmpty || GetDialog())
                route.Step(pilot);
            else
                pilot.SteerTo(thing, isNear ? 0.35f : 1);
        });
    pilot.GetPad().Rest();
}

void WeighSacks(Pilot& pilot)
{
    AwaitMission(pilot, "MISSION_SWITCH3");
    // There may be no progress kept at all, which is fine. If there is, its place must not lie in
    // the pen, because the gate is shut now.
    const SavedGame* const saved = ScriptMgr().GameMgr->GetKeptProgress();
    EXPECT_FALSE(saved && IsInPen(saved->Position)) << "whoever goes on with it is locked in";
    // The scene may have left him by the pen or even inside its bounds, so the hurdles are gone
    // round frame by frame.
    pilot.Until(
        "get away from the pen", [&] { return pilot.GetDistanceTo(ThreshingFloor) < 0.2f; }, 30,
        [&] { pilot.SteerTo(RoundHurdles(pilot.GetPosition(), ThreshingFloor)); });
    pilot.TakePicture("barn-06-stoat");
    // The stoat comes first: as long as it is about it can snatch a sack from his hands, as
    // WhoWalksOnWithTheSackIsRobbedByTheStoatAndStrikesItBack shows.
    Beat(pilot, "STOAT");
    for (const char* sack : { "Sack1", "Sack2" })
        WeighSack(pilot, sack);
    pilot.Until("finish the chores", [] { return IsWon("MISSION_SWITCH3"); });
}

void PressOil(Pilot& pilot)
{
    WatchWhatFollows(pilot, "WAYUP");
    // He follows the very trail that the nose has answered and leaves it within 0.6 of the spoon,
    // because from there he has to line up for the jump himself.
    Follow(pilot, SniffOut(pilot, Press, "The oil press"), [&] { return pilot.GetDistanceTo(FarSpoon) < 0.6f; });
    pilot.WalkTo(FarSpoon - Vec3f{ 0, 0, 0.45f });
    SpringTo(pilot, "FarSpoon", FarSpoonThrowsTo);
    EXPECT_NEAR(pilot.GetPosition().y, LoftHeight, 0.05f);
    CrossBeam(pilot);
    BeginMiniGame(pilot, "MISSION_CONTROLPANEL1");
    pilot.TakePicture("barn-09-press");
    WinMiniGame(pilot, "MISSION_CONTROLPANEL1");
    WatchWhatFollows(pilot, "OILRUNS");

    // It waits for the next mission here, so that SmuggleFlask finds the flask's errand begun.
    AwaitMission(pilot, "MISSION_SWITCH4");
}

void SmuggleFlask(Pilot& pilot)
{
    FollowNose(pilot, "IT_FLASK", "a flask, on the floor");  // over the loft's edge
    // The way to the door is cut into three calls. Each has a route of its own, so that pictures
    // can be taken and the way can be asked in between while he holds the flask.
    Bring(pilot, "IT_FLASK", { { 10.8f, 0, 5.6f }, { 10, 0, 4.2f }, { 9.8f, 0, 3.4f }, { 8.6f, 0, 3.3f } });
    pilot.TakePicture("barn-10-badgers");
    AskTheWay(pilot, Doorstep, "carry it to the door");
    Bring(pilot, "IT_FLASK", { { 8, 0, 2.6f }, { 7.95f, 0, 1.45f } });
    pilot.TakePicture("barn-11-lane");
    Bring(pilot, "IT_FLASK", { { 3, 0, 1.4f }, Doorstep });
    // No way is given: the last Bring has ended at the doorstep, or ended early because the
    // mission was won.
    WinMission(pilot, "MISSION_SWITCH4", {});
    Watch(pilot, "POURING");
    WatchWhatFollows(pilot, "WAYOUT");
    SniffOut(pilot, "YARD", "go to the Sheepwash");
}

void WinOil(Pilot& pilot)
{
    ClearNose(pilot);
    DriveOffVermin(pilot);
    PenTup(pilot);
    WeighSacks(pilot);
    PressOil(pilot);
    SmuggleFlask(pilot);
    Follow(pilot, { Doorstep });
    pilot.TakePicture("barn-12-won");
}

}  // namespace

/// As he is told: he waits in the ring, steps aside, and shuts the gate as soon as the ram is in.
void LureTup(Pilot& pilot)
{
    // One step of a decision for one frame, with no memory of its own. It must be called again in
    // each frame, as the step of a wait, and it leaves stick and key as the last call has set
    // them.
    constexpr float there = 0.15f, beat = 0.2f;
    constexpr Vec3f ring = BeforePen + Vec3f{ 0.1f, 0, 0 };

    // Without a ram the pad is left as it was.
    const CreaturesMove_G* const tup = FindCreature(pilot, "TUP");
    if (!tup)
        return;
    // The key is tapped from the frame in which he lies far enough inside. Before that it stays
    // up, and he waits without striking.
    pilot.GetPad().Hold(Key::Context, LiesInPen(*tup) && std::fmod(pilot.GetTime(), beat) < beat / 2);
    // The cross product with the up axis gives the level direction across the ram's own.
    const Vec3f place = RoundHurdles(pilot.GetPosition(), ring), aside = tup->GetForwardXZ().Cross(K_UpAxis);
    // While he paws the ground the state is AttackCharge already, but only with the animation
    // Charge does he run; to step aside sooner would be too soon. The sign keeps the hero on the
    // side where he is: for a ram who runs towards -x, aside is -z, and a hero who is 0.2 towards
    // +z gets a negative product and so runs to +z. If he stands exactly in line he still gets a
    // side, since copysign makes 1 of 0.
    if (tup->GetState() == State::AttackCharge && tup->AnimId == Anim::Charge)
        pilot.Steer(aside * std::copysign(1.0f, aside.DotProduct(pilot.GetPosition() - tup->GetPosition())));
    else if (pilot.GetDistanceTo(place) > there)
        pilot.SteerTo(place);
    else
        pilot.GetPad().Rest();
}

void PlayBarn(Pilot& pilot)
{
    WinOil(pilot);
    TakeExit(pilot, "YARD");
}

TEST(Barn, LeadsToOneOfTheVerminWhereverItRunsUntilItIsBeaten)
{
    constexpr float near = 0.45f;

    Pilot pilot({ .Play = "PlayLevel MB P_PAKO", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    SkipTo(pilot, Hay + K_UpAxis * HayHeight, { "MISSION_TUTORIAL5" });
    AwaitMission(pilot, "MISSION_SWITCH1");
    // The nose tells a place and no name, so the vermin nearest to that place is taken for its
    // prey. Without a target the origin stands in for it.
    const auto findPrey = [&] {
        return std::string(std::ranges::min({ "BEETLE", "FROG", "BALE_FROG", "TOAD" }, {}, [&](const char* vermin) {
            return Vec3f::Distance(Smell_G::FindTarget().value_or(Vec3f{}), AwaitCreature(pilot, vermin).GetPosition());
        }));
    };
    const std::string prey = findPrey();
    // He is put beside the others in turn, 0.3 away. A nose that simply chose the nearest would
    // change its mind here.
    for (const char* vermin : { "TOAD", "BEETLE", "FROG" }) {
        pilot.GetMover().TeleportOriented(AwaitCreature(pilot, vermin).GetPosition() + Vec3f{ 0.3f, 0, 0 }, {});
        pilot.Wait(0.1f);
        EXPECT_EQ(findPrey(), prey) << "beside " << vermin;
    }

    pilot.GetMover().TeleportOriented(Hay + K_UpAxis * HayHeight, {});
    CreaturesMove_G& beaten = AwaitCreature(pilot, prey);
    // The damage alone doesn't finish it in the same frame; the forced state makes it die at once,
    // so that the nose has to look for another.
    beaten.GetCreature()->ApplyDamage(1);
    beaten.ForceState(State::DeathEnemies);
    WaitForControl(pilot);
    ASSERT_EQ(findPrey(), "BEETLE");
    pilot.Hold(Key::Search);
    pilot.WaitFor(State::SmelloSearch, 2);
    // The check stands in the loop and not behind it: the beetle keeps walking for these two
    // seconds, and the trail has to keep up with it in every single frame.
    for (const float end = pilot.GetTime() + 2; pilot.GetTime() < end; pilot.RunFrame())
        ASSERT_LT(Vec3f::Distance(ScriptMgr().Smells->GetTrail().GetPoint(1), AwaitCreature(pilot, "BEETLE").GetPosition()), near)
            << "it goes round and round";
}

TEST(Barn, WhoComesBackToAFightThatIsHalfWonIsToldAndCanLookRound)
{
    Pilot pilot({ .Play = "PlayLevel MB P_PAKO", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    SkipTo(pilot, ThreshingFloor, { "MISSION_TUTORIAL5" });
    AwaitMission(pilot, "MISSION_SWITCH1");
    CreaturesMove_G& beaten = AwaitCreature(pilot, "BEETLE");
    beaten.GetCreature()->ApplyDamage(1);
    beaten.ForceState(State::DeathEnemies);
    // The save is made after it has gone for good, so that the image holds a fight with one beaten
    // and the others left.
    pilot.Until("see it go", [&] { return GetSpawnPoint(pilot, "BEETLE").IsFinished(); });
    pilot.GetMover().TeleportOriented(ThreshingFloor, {});

    // The image is built and played from memory, without a save slot.
    GoOnWith(pilot, ScriptMgr().GameMgr->BuildSaveImage().value());
    WaitForControl(pilot, 20);
    EXPECT_EQ(ScriptMgr().Hud->GetInGameText(), GetWords(TextId::FightAnew));
    pilot.TakePicture("barn-anew");
    pilot.Forget();
    pilot.Wait(3);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST(Barn, WhoOnlyHammersAtTheVerminIsHurtNowAndThen)
{
    // The hearts of four runs with different seeds are added up, so one lucky run doesn't fail.
    // Together he must lose at least one and at most 2 * 4 = 8.
    constexpr int tries = 4;

    int hearts = 0;
    for (int seed = 1; seed <= tries; ++seed) {
        Pilot pilot({ .Play = "PlayLevel MB P_PAKO", .Lines = "CheatNoRtc ON", .Seed = seed, .AwaitsHero = false });
        SkipTo(pilot, Hay + K_UpAxis * HayHeight, { "MISSION_TUTORIAL5" });
        AwaitMission(pilot, "MISSION_SWITCH1");
        HammerAtVermin(pilot);
        hearts += pilot.GetLifeLost();
    }
    EXPECT_GT(hearts, 0);
    EXPECT_LE(hearts, 2 * tries) << "he still gets through";
}

TEST(Barn, ShowsTheWayOnToWhoComesBackAfterALoss)
{
    constexpr float inPicture = 0.75f;  // a cosine

    Pilot pilot({ .Play = "PlayLevel MB P_PAKO", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    SkipTo(pilot, ThreshingFloor, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
    // One flag is up on the loft and two are on the floor, so the way on is asked for at both
    // heights.
    for (const Vec3f& flag : { FlagByPen, Vec3f{ 4.3f, LoftHeight, BeamZ }, { 10.9f, 0, 6.2f } }) {
        pilot.GetMover().TeleportOriented(flag, {});
        pilot.Wait(0.3f);
        pilot.GetMover().ForceState(State::Checkpoint);
        pilot.WaitFor(State::Wait);
        // A cosine of 0.75 is about 41 degrees to either side. The height is taken out of the way
        // to the next bend, so that a bend above or below him doesn't count as aside.
        EXPECT_GT(LooksAlong(pilot, Flat(*ScriptMgr().Smells->FindNextBend() - pilot.GetPosition())), inPicture)
            << flag.x << ", " << flag.z;
    }
}

TEST(Barn, SeesTheRamRunIntoTheBalesWhichBurstAtHisHorns)
{
    // The first row of bales lies 0.18 inside the pen's edge and the second 0.32 further in. The
    // ram's middle may be up to 0.5 before the row that bursts: for the second row that is 0.18
    // before the first.
    constexpr float horns = 0.5f, firstRow = Pen.x + PenHalf - 0.18f, apart = 0.32f;

    Pilot pilot({ .Play = "PlayLevel MB P_PAKO", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    SkipTo(pilot, ThreshingFloor, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
    AwaitMission(pilot, "MISSION_SWITCH2");
    for (const int row : { 0, 1 }) {
        // The tally goes up by one for each row: in the first round it waits for 1, in the second
        // for 2.
        pilot.Until(
            "let him burst one", [&] { return FindMission("MISSION_SWITCH2")->GetTally()->Done > row; }, 40,
            [&] {
                LureTup(pilot);
                const CreaturesMove_G* const tup = FindCreature(pilot, "TUP");
                // This comes after LureTup and so overrides its stick for the frame. It brings the
                // hero beside the pen, the place from which the view could most easily lose the
                // ram.
                if (row == 1 && tup && tup->AnimId == Anim::Charge)  // aside, and on towards the pen
                    pilot.SteerTo({ firstRow + 0.3f, 0, Pen.z - 1.5f });
            });
        const CreaturesMove_G& tup = *FindCreature(pilot, "TUP");
        EXPECT_LT(tup.GetPosition().x, firstRow - apart * static_cast<float>(row) + horns);
        EXPECT_TRUE(IsOnScreen(pilot, tup.GetPosition()));
        EXPECT_TRUE(IsOnScreen(pilot, { firstRow, 0, tup.GetPosition().z }));
        pilot.Wait(0.5f);
        EXPECT_EQ(tup.GetState(), State::Dazed);
        WaitForControl(pilot);
        EXPECT_TRUE(IsOnScreen(pilot, { BeforePen.x, 0, Pen.z })) << "there he is to wait again";
        EXPECT_TRUE(IsOnScreen(pilot, tup.GetPosition())) << "he comes from there";
    }
    // The third charge meets no more bales and goes right in. For as long as he runs inside the
    // pen he has to stay in the picture.
    pilot.Until(
        "let him run in", [] { return IsWon("MISSION_SWITCH2"); }, 60,
        [&] {
            LureTup(pilot);
            const CreaturesMove_G* const ram = FindCreature(pilot, "TUP");
            if (ram && IsInPen(ram->GetPosition()) && ram->AnimId == Anim::Charge) {
                EXPECT_TRUE(IsOnScreen(pilot, ram->GetPosition()));
            }
        });
}

TEST(Barn, BeginsAgainNearTheRamWhoIsLuredAsSoonAsHeIsThroughTheGate)
{
    Pilot pilot(InTheBarn);
    SkipTo(pilot, ThreshingFloor, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
    AwaitMission(pilot, "MISSION_SWITCH2");
    pilot.Wait(0.5f);
    EXPECT_LT(Vec3f::Distance(pilot.GetHero().RestartPosition, FlagByPen), 0.01f) << "not in the hay";

    // Everything that a charge can break is broken beforehand, so that a single slide takes the
    // ram in.
    IT_Break::GetAll().ForEach([](IT_Break& thing) {
        if (thing.GetConditions().Has(ActionKind::Charge))
            thing.Break(true);
    });
    CreaturesMove_G& ram = AwaitCreature(pilot, "TUP");
    // He is set down just inside the middle, turned towards -x and already sliding, so within a
    // second he has to be dazed beyond the gateway.
    ram.TeleportOriented(Pen + Vec3f{ 0.1f, 0, 0 }, Quat::FromTo(K_ForwardAxis, { -1, 0, 0 }));
    ram.ForceState(State::AttackChargeSlide);
    pilot.Until(
        "see him tumble", [&] { return LiesInPen(ram); }, 1);
    pilot.GetMover().TeleportOriented(BeforePen, {});
    ShutPen(pilot);

    constexpr float settles = 0.3f;  // until the film has put everybody in his place
    WaitForScene(pilot, "PENNED");
    pilot.Wait(settles);
    // The loop lasts as long as a scene runs and counts the frames without the hero. Three are
    // allowed, for a cut can hide him for a moment.
    int framesWithoutHim = 0;
    for (; GetScene(); pilot.RunFrame())
        framesWithoutHim += !IsOnScreen(pilot, pilot.GetPosition());
    EXPECT_LE(framesWithoutHim, 3) << "he is seen to the film's end";
}

TEST(Barn, NobodySeesTheRamVanishAfterHisFilm)
{
    Pilot pilot(InTheBarn);
    SkipTo(pilot, ThreshingFloor, { "MISSION_TUTORIAL5" });
    // The mission is won through the manager and isn't in SkipTo's list, because here the dialog
    // and the scene that follow a win are wanted.
    MissionManager_G::Get().WinMission(&GetRecord("MISSION_SWITCH1"));
    pilot.Until(
        "see the ram", [] { return GetScene(); }, 30,
        [&] { pilot.GetPad().Hold(Key::A, GetDialog() && std::fmod(pilot.GetTime(), 0.2f) < 0.1f); });
    // The scene is left in the middle, after 1.5 s, and not at its end.
    pilot.Wait(1.5f);
    SkipScene(pilot);
    // As long as the ram isn't back in the world the screen must be fading, or the gap could be
    // seen. Then 0.4 s later the fade has to be over.
    while (!FindCreature(pilot, "TUP")) {
        ASSERT_TRUE(Fade::IsRunning());
        pilot.RunFrame();
    }
    for (int i = 0; i < 4; ++i) {
        pilot.Wait(0.1f);
        pilot.TakePicture("ram" + std::to_string(i));
    }
    EXPECT_FALSE(Fade::IsRunning());
}

TEST(Barn, TheRamMissesWhoStepsAsideEarlyOrLate)
{
    constexpr float step = 0.2f;  // seconds

    Pilot pilot({ .Play = "PlayLevel MB P_PAKO", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    SkipTo(pilot, ThreshingFloor, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
    AwaitMission(pilot, "MISSION_SWITCH2");
    // The three moments lie after he rears up, shortly before he is off, and after he has started.
    // In each round both are set anew, 1.1 apart on the pen's line, so nothing is left of the last
    // charge.
    for (const float when : { 0.85f, 1.1f, 1.4f }) {  // he rears up at 0.65, and is off at 1.3
        CreaturesMove_G& ram = AwaitCreature(pilot, "TUP");
        ram.TeleportOriented({ 3.3f, 0, Pen.z }, {});
        pilot.GetMover().TeleportOriented({ 4.4f, 0, Pen.z }, {});
        ram.MoveFlags.Set(MoveFlag::Noticed);
        ram.ForceState(State::AttackCharge);
        pilot.Wait(when);
        pilot.GetPad().Rest();
        for (const float end = pilot.GetTime() + step; pilot.GetTime() < end; pilot.RunFrame())
            pilot.Steer(K_ForwardAxis);
        pilot.GetPad().Rest();
        // AttackChargeSlide means that he has run past and slides; after a butt or a feint he
        // would be in AttackSuccess.
        pilot.Until("see him stop", [&] { return ram.GetState() != State::AttackCharge; });
        EXPECT_EQ(ram.GetState(), State::AttackChargeSlide) << "after " << when;
    }
}

TEST(Barn, PensTheRamWithWhoStandsInTheYellowRingAndStepsAsideWhenHeRearsUp)
{
    constexpr float rears = 0.8f, reaction = 0.25f, step = 0.4f;  // seconds
    constexpr int   most = 5;

    struct Dodge {
        float Rate;
        Vec3f From;
        float Side;
    };
    // Each case has its own frame rate, place and side, and a game of its own. The slow 25 frames
    // a second are among them, as there each decision comes up to 0.04 s late.
    for (const auto& [rate, from, side] :
         { Dodge{ 25, { 2.4f, 0, 3.7f }, 1 }, { 60, { 2.2f, 0, 4.1f }, 1 }, { 60, { 2.5f, 0, Pen.z }, -1 } }) {
        SCOPED_TRACE(from.x);
        Pilot pilot({ .Play = InTheBarn.Play, .Lines = "CheatNoRtc ON", .FramesPerSecond = rate, .AwaitsHero = false });
        SkipTo(pilot, FlagByPen, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
        AwaitMission(pilot, "MISSION_SWITCH2");
        bool isTold = false;
        // Three rows and one feint make four charges; the fifth is to spare. Without the limit a
        // ram who can't be penned would keep it going for ever.
        for (int charges = 0; !IsWon("MISSION_SWITCH2") && charges < most; ++charges) {
            pilot.WalkTo(from);
            AwaitState(pilot, "TUP", State::AttackCharge);
            const CreaturesMove_G& ram = *FindCreature(pilot, "TUP");
            pilot.Wait(rears);
            EXPECT_TRUE(IsOnScreen(pilot, ram.GetPosition())) << "he sees him rear up";
            // From the pawing to the step aside 0.8 + 0.25 = 1.05 s go by, like a player who sees
            // him rear up and then reacts.
            pilot.Wait(reaction);
            const float end   = pilot.GetTime() + step;
            // The direction is taken once, before he runs. If it were asked for in each frame, it
            // would bend with the ram as he turns.
            const Vec3f aside = K_UpAxis.Cross(ram.GetForwardXZ()) * side;
            pilot.Until(
                "see him rush past, or laugh",
                [&] {
                    // The charge is over when the ram is ready again, has laughed or butted, or
                    // lies in the pen. The time is asked for too, because the hero has to finish
                    // his step even if the ram is done sooner.
                    const bool isOver = ram.GetState() == State::Wait || ram.GetState() == State::AttackSuccess || LiesInPen(ram);
                    return pilot.GetTime() > end && isOver;
                },
                5,
                [&] {
                    pilot.Steer(pilot.GetTime() < end ? aside : Vec3f{});
                    // It is gathered over all frames and charges, as the line may have left the
                    // screen by the time the pen is shut.
                    isTold |= ScriptMgr().Hud->GetInGameText().starts_with("The way is open!");
                });
            if (LiesInPen(ram))
                ShutPen(pilot);
        }
        EXPECT_TRUE(IsWon("MISSION_SWITCH2"));
        EXPECT_TRUE(isTold);
        EXPECT_EQ(pilot.GetLifeLost(), 0);
    }
}

TEST(Barn, WhoWaitsInTheRingAndStepsAsideInTimeIsRewardedEachTimeWhereverTheRamComesFrom)
{
    constexpr float reaction = 0.95f, step = 0.4f;  // seconds since he began to paw the ground
    constexpr Vec3f from[]  = { { 3.7f, 0, 4.3f }, { 3.7f, 0, 3.55f }, { 4.2f, 0, 5.1f },
                                { 4.2f, 0, 2.8f }, { 3.2f, 0, 5 },     { 3.2f, 0, 2.8f } };
    // The rates go round every three runs and the sides every two, so over six runs each rate is
    // played once with either side: 30 with -1 in run 0 and with 1 in run 3.
    constexpr int   rates[] = { 30, 60, 144 }, places = std::size(from), rows = 3;

    for (int run = 0; run < places; ++run) {
        Pilot pilot({ .Play            = InTheBarn.Play,
                      .Lines           = "CheatNoRtc ON",
                      .FramesPerSecond = static_cast<float>(rates[run % std::size(rates)]),
                      .AwaitsHero      = false });
        SkipTo(pilot, FlagByPen, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
        AwaitMission(pilot, "MISSION_SWITCH2");
        // Once the mission is won its tally isn't asked for any more, and all three rows count as
        // done.
        const auto countRows = [] { return IsWon("MISSION_SWITCH2") ? rows : FindMission("MISSION_SWITCH2")->GetTally()->Done; };
        for (int row = 0, feints = 0; row < rows; ++row) {
            // Each run begins one place further and wraps round: run 5 takes places 5, 0 and 1.
            const Vec3f& place = from[(run + row) % places];
            const float  side  = run % 2 ? 1 : -1;
            SCOPED_TRACE(testing::Message() << "row " << row << " from " << place.x << ", " << place.z << ", side " << side);
            CreaturesMove_G& ram = AwaitCreature(pilot, "TUP");
            pilot.GetMover().TeleportOriented(BeforePen + Vec3f{ 0.1f, 0, 0 }, Quat::SetAxisAngle(K_Pi / 2, K_UpAxis));
            ram.TeleportOriented(place, {});
            ram.MoveFlags.Set(MoveFlag::Noticed);
            ram.ForceState(State::AttackCharge);
            pilot.Wait(reaction);
            const Vec3f aside = K_UpAxis.Cross(ram.GetForwardXZ()) * side;
            for (const float end = pilot.GetTime() + step; pilot.GetTime() < end; pilot.RunFrame())
                pilot.Steer(aside);
            pilot.GetPad().Rest();
            pilot.Until("see what he does", [&] { return ram.GetState() != State::AttackCharge; });
            // The first feint is forgiven. It waits until he comes again, and then the row is
            // repeated: --row and the loop's ++row cancel each other. feints goes up only when he
            // has feigned, so a second one falls through to the count below, which then fails.
            if (ram.GetState() == State::AttackSuccess && feints++ == 0) {
                AwaitState(pilot, "TUP", State::AttackCharge);
                --row;
                continue;
            }
            // For the last row the bales are gone and the count only rises when the gate is shut.
            if (row + 1 == rows)
                ShutPen(pilot);
            pilot.Until(
                "see what he has done", [&] { return countRows() > row; }, 2);
            // Exactly one more: two rows for one charge would be as wrong as none.
            ASSERT_EQ(countRows(), row + 1);
            if (row + 1 < rows)
                pilot.Until("see him ready again", [&] { return ram.GetState() == State::Wait; });
        }
        EXPECT_EQ(pilot.GetLifeLost(), 0);
    }
}

TEST(Barn, TheRamAwaitsWhoIsSlowToComeIntoTheRingAndToRunAside)
{
    constexpr float slow = 1, quicker = 0.5f, rears = 0.65f, step = 0.5f;  // seconds
    constexpr Vec3f ring = BeforePen + Vec3f{ 0.1f, 0, 0 };

    Pilot pilot({ .Play = InTheBarn.Play, .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    SkipTo(pilot, FlagByPen, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
    AwaitMission(pilot, "MISSION_SWITCH2");
    const auto isWon = [] { return IsWon("MISSION_SWITCH2"); };
    // Three rows and one feint are four charges, so none may be wasted.
    for (int charge = 0; charge < 4 && !isWon(); ++charge) {  // with the one that he only feigns
        SCOPED_TRACE(charge);
        const CreaturesMove_G& ram = AwaitCreature(pilot, "TUP");
        // After a feint he comes again at once, and there is no time to dawdle on the way to the
        // ring. Otherwise the hero stays away for a second, and the ram must not have begun
        // without him.
        if (ram.GetState() != State::AttackSuccess) {  // else he comes at once
            WaitForControl(pilot);
            pilot.Wait(slow);
            EXPECT_NE(ram.GetState(), State::AttackCharge);
            pilot.WalkTo(ring);
        }
        AwaitState(pilot, "TUP", State::AttackCharge);
        // For the first two rows he leaves 0.65 + 1 = 1.65 s after the pawing began, for the last
        // after 0.65 + 0.5 = 1.15 s.
        pilot.Wait(rears + (FindMission("MISSION_SWITCH2")->GetTally()->Done == 2 ? quicker : slow));  // at last it is asked of him
        const Vec3f aside = K_UpAxis.Cross(ram.GetForwardXZ());
        for (const float end = pilot.GetTime() + step; pilot.GetTime() < end; pilot.RunFrame())
            pilot.Steer(aside);
        pilot.GetPad().Rest();
        pilot.Until("see him ready again",
                    [&] { return ram.GetState() == State::Wait || ram.GetState() == State::AttackSuccess || LiesInPen(ram); });
        if (LiesInPen(ram)) {
            // The dazed ram too has to wait for a slow player: a second passes before the gate is
            // shut.
            pilot.Wait(slow);
            ShutPen(pilot);
        }
    }
    EXPECT_TRUE(isWon());
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST(Barn, WhoRunsThroughTheRingUpToTheBalesSeesTheFirstChargeCome)
{
    constexpr float before = 0.3f, rearsUp = 0.6f;  // from the gate, and seconds

    Pilot pilot({ .Play = InTheBarn.Play, .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    SkipTo(pilot, FlagByPen, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
    AwaitMission(pilot, "MISSION_SWITCH2");
    const CreaturesMove_G& ram = AwaitCreature(pilot, "TUP");
    // He looks towards -x, to the pen, and the camera is reset because it would otherwise still be
    // where he was before the teleport.
    pilot.GetMover().TeleportOriented({ 3, 0, Pen.z }, Quat::SetAxisAngle(-K_Pi / 2, K_UpAxis));
    pilot.GetHero().ResetCamera();
    pilot.Wait(0.2f);
    // This is 0.3 before the gate, while the ring is at about 0.5, so he has run through it and
    // stands almost at the bales. The ram then comes from behind him.
    pilot.RunThrough({ Pen.x + PenHalf + before, 0, Pen.z });
    pilot.GetPad().Rest();
    pilot.Until("see him paw the ground", [&] { return ram.GetState() == State::AttackCharge; });
    pilot.Wait(rearsUp);
    EXPECT_EQ(ram.GetState(), State::AttackCharge);
    EXPECT_TRUE(IsOnScreen(pilot, ram.GetPosition()));
}

TEST(Barn, WhoStopsShortOfTheRingKeepsItAheadUntilTheRamPawsTheGround)
{
    constexpr float looksOn = 1.2f, straight = 0.95f;  // seconds, and a cosine

    Pilot pilot({ .Play = InTheBarn.Play, .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    SkipTo(pilot, FlagByPen, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
    AwaitMission(pilot, "MISSION_SWITCH2");
    CreaturesMove_G& ram = AwaitCreature(pilot, "TUP");
    pilot.GetMover().TeleportOriented({ 4.2f, 0, Pen.z }, Quat::SetAxisAngle(-K_Pi / 2, K_UpAxis));
    pilot.GetHero().ResetCamera();
    ram.TeleportOriented({ 3.2f, 0, Pen.z + 1.4f }, {});
    pilot.RunThrough(BeforePen + Vec3f{ 0.6f, 0, 0 });
    pilot.GetPad().Rest();
    ram.MoveFlags.Set(MoveFlag::Noticed);
    ram.ForceState(State::Run);  // to where he charges from
    int frames = 0;
    // It ends early if the ram begins to paw, for from then on the view may turn to him.
    for (const float end = pilot.GetTime() + looksOn; pilot.GetTime() < end && ram.GetState() != State::AttackCharge; pilot.RunFrame()) {
        ++frames;
        // The height is left out: from the eye to the hero it has to go towards -x, within about
        // 18 degrees.
        ASSERT_GT(FlatDirection(pilot.GetPosition() - pilot.GetEye()).DotProduct({ -1, 0, 0 }), straight) << "frame " << frames;
    }
    // If the ram pawed at once the loop would have proved little; more than 30 frames are half a
    // second at 60 a second.
    EXPECT_GT(frames, 30);
}

TEST(Barn, TheRamFeignsOnlyAtWhoStandsInTheRingAndThenComesAtHimAtOnceWhereverHeHasRun)
{
    Pilot pilot({ .Play = "PlayLevel MB P_PAKO", .Lines = "CheatNoRtc ON;PlayerInvincible", .AwaitsHero = false });
    SkipTo(pilot, FlagByPen, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
    AwaitMission(pilot, "MISSION_SWITCH2");
    // Only the bales within 0.8 of BeforePen are broken, which is the first row. The rows behind
    // stay, so that there is still something to charge at.
    IT_Break::GetAll().ForEach([&](IT_Break& thing) {
        constexpr float toFirstRow = 0.8f;
        if (thing.GetConditions().Has(ActionKind::Charge) && Vec3f::Distance(thing.GetNode()->GetWorldPosition(), BeforePen) < toFirstRow)
            thing.Break(true);
    });
    // First he stands half a unit outside the ring, where the ram has to charge in earnest, and
    // then in it, where he has to feign and say "Ha!". In this order, because after a feint the
    // ram comes at once and isn't waited for.
    for (const float fromRing : { 0.5f, 0.0f }) {
        CreaturesMove_G& ram = AwaitCreature(pilot, "TUP");
        ram.TeleportOriented({ 4, 0, Pen.z }, {});
        pilot.GetMover().TeleportOriented(BeforePen + Vec3f{ 0.1f + fromRing, 0, 0 }, Quat::SetAxisAngle(K_Pi / 2, K_UpAxis));
        pilot.Until("see him paw the ground", [&] { return ram.GetState() == State::AttackCharge; });
        pilot.Until("see what he does", [&] { return ram.GetState() != State::AttackCharge; });
        pilot.Wait(0.1f);
        EXPECT_EQ(ScriptMgr().Hud->GetInGameText().starts_with("Ha!"), fromRing == 0);
        if (fromRing > 0)
            pilot.Until("see him ready again", [&] { return ram.GetState() == State::Wait; });
    }
    // He has run elsewhere meanwhile. The short limit of 1.5 s is the point: a ram who first
    // rested, or waited for him in the ring, would take longer.
    pilot.GetMover().TeleportOriented(BeforePen + Vec3f{ 0.9f, 0, 1 }, {});
    pilot.Until(
        "see him paw the ground", [&] { return FindCreature(pilot, "TUP")->GetState() == State::AttackCharge; }, 1.5f);
}

TEST(Barn, WhoRunsAsideAgainWhenTheRamHasOnlyFeignedHasWonAndWhoStaysIsButted)
{
    constexpr float reads = 0.4f, runs = 0.4f;  // seconds

    // 1 and -1 are the two sides to run to. 0 gives a stick at rest, so he stays and is butted.
    for (const float side : { 1.0f, -1.0f, 0.0f }) {
        SCOPED_TRACE(side);
        Pilot pilot({ .Play = InTheBarn.Play, .Lines = "CheatNoRtc ON", .AwaitsHero = false });
        SkipTo(pilot, FlagByPen, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
        AwaitMission(pilot, "MISSION_SWITCH2");
        IT_Break::GetAll().ForEach([&](IT_Break& thing) {
            constexpr float toFirstRow = 0.8f;
            if (thing.GetConditions().Has(ActionKind::Charge)
                && Vec3f::Distance(thing.GetNode()->GetWorldPosition(), BeforePen) < toFirstRow)
                thing.Break(true);
        });
        AwaitCreature(pilot, "TUP").TeleportOriented({ 3.6f, 0, Pen.z + 0.9f }, {});
        pilot.GetMover().TeleportOriented(BeforePen, Quat::SetAxisAngle(K_Pi / 2, K_UpAxis));
        // With the first row gone and the hero in the ring the charge is a feint, which shows as
        // AttackSuccess. He then reads for 0.4 s before he runs.
        AwaitState(pilot, "TUP", State::AttackSuccess);
        pilot.Wait(reads);
        for (const float end = pilot.GetTime() + runs; pilot.GetTime() < end; pilot.RunFrame())
            pilot.Steer({ 0, 0, side });
        pilot.GetPad().Rest();
        pilot.Until(
            "read how that was", [&] { return ScriptMgr().Hud->GetInGameText().starts_with(side ? "The way is open!" : "Too late, but"); },
            5);
        // The row that was broken by hand counts as 1. To run aside brings a second one; to be
        // butted leaves it at 1.
        EXPECT_EQ(FindMission("MISSION_SWITCH2")->GetTally()->Done, side ? 2 : 1);
    }
}

TEST(Barn, ShowsThatTheRamIsOutOnceAlsoToWhoHasBeenInTheYardMeanwhile)
{
    Pilot pilot({ .Play = "PlayLevel MB P_PAKO", .AwaitsHero = false });
    SkipTo(pilot, FlagByPen, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
    AwaitMission(pilot, "MISSION_SWITCH2");

    // He goes off to the yard and comes back, so the barn is loaded a second time with the errand
    // still open.
    for (const char* const level : { "YARD", "MB" }) {
        pilot.Command(std::string("PlayLevel ") + level + " P_PAKO");
        pilot.Until("come there", [&] { return IsIn(level); });
    }
    // The step does nothing but look: in each frame until the text appears there may be no scene
    // and no dialog, since he has seen that already.
    pilot.Until(
        "read what to do", [] { return ScriptMgr().Hud->GetInGameText().starts_with("The ram belongs"); }, 20,
        [] { EXPECT_FALSE(IsCutscenePlaying() || GetDialog()); });
}

TEST(Barn, WhoDodgesTheRamElsewhereReadsWhereToStand)
{
    Pilot pilot({ .Play = InTheBarn.Play, .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    SkipTo(pilot, FlagByPen, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
    AwaitMission(pilot, "MISSION_SWITCH2");
    CreaturesMove_G& ram = AwaitCreature(pilot, "TUP");
    // The ram slides near the flag and so outside the pen, as if he had been dodged there. That
    // has to give the hint and must not win the mission.
    ram.TeleportOriented(FlagByPen + Vec3f{ 0.6f, 0, 0.3f }, {});
    ram.ForceState(State::AttackChargeSlide);
    pilot.Until("read it", [] { return ScriptMgr().Hud->GetInGameText().starts_with("That led him past the gate!"); });
    EXPECT_FALSE(IsWon("MISSION_SWITCH2"));
}

TEST(Barn, TheRamThrowsWhoIsTooLateForTheFirstTimeBackUnhurt)
{
    Pilot pilot({ .Play = InTheBarn.Play, .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    SkipTo(pilot, FlagByPen, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
    AwaitMission(pilot, "MISSION_SWITCH2");
    // The life lost is counted over the whole game: still 0 after the first butt, and 1 after the
    // second.
    for (const int hearts : { 0, 1 }) {
        CreaturesMove_G& ram = AwaitCreature(pilot, "TUP");
        // He looks towards the ram and isn't steered, so the charge is sure to find him.
        pilot.GetMover().TeleportOriented(BeforePen, Quat::SetAxisAngle(K_Pi / 2, K_UpAxis));
        ram.TeleportOriented({ 3.7f, 0, 4.2f }, {});
        ram.MoveFlags.Set(MoveFlag::Noticed);
        ram.ForceState(State::AttackCharge);
        pilot.Until("see what he does", [&] { return ram.GetState() != State::AttackCharge; });
        pilot.Wait(0.5f);
        EXPECT_EQ(pilot.GetState(), State::Impact);
        EXPECT_EQ(pilot.GetLifeLost(), hearts);
        pilot.Until(
            "read why", [] { return ScriptMgr().Hud->GetInGameText().starts_with("Too late"); }, 1);
        pilot.Until("see him ready again", [&] { return ram.GetState() == State::Wait; });
    }
}

TEST(Barn, WhoLeavesTheRingBeforeTheRamRearsUpReadsThatItWasTooSoon)
{
    constexpr float tooSoon = 0.3f, rearedUp = 0.8f;  // seconds since he began to paw the ground

    Pilot pilot({ .Play = InTheBarn.Play, .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    SkipTo(pilot, FlagByPen, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
    AwaitMission(pilot, "MISSION_SWITCH2");
    for (const bool isStruck : { false, true }) {
        CreaturesMove_G& ram = AwaitCreature(pilot, "TUP");
        ram.TeleportOriented({ 3.6f, 0, Pen.z }, {});
        pilot.GetMover().TeleportOriented(BeforePen, {});
        ram.MoveFlags.Set(MoveFlag::Noticed);
        ram.ForceState(State::AttackCharge);
        pilot.Wait(tooSoon);
        // At 0.3 s, before the ram rears up, he is moved out of the ring, but not far: 0.3 and 0.8
        // from it.
        pilot.GetMover().TeleportOriented(BeforePen + Vec3f{ 0.3f, 0, 0.8f }, {});
        pilot.Wait(rearedUp - tooSoon);
        // In the first round he is taken right out of the way before the ram is off. In the second
        // he stays where the charge can still reach him. Both times the same text has to come, as
        // the mistake was the same.
        if (!isStruck)
            pilot.GetMover().TeleportOriented(BeforePen + Vec3f{ 1, 0, -1 }, {});
        pilot.Until(
            "read it", [] { return ScriptMgr().Hud->GetInGameText().starts_with("Too soon!"); }, 5);
        pilot.Until("see him ready again", [&] { return ram.GetState() == State::Wait; });
    }
}

TEST(Barn, IsPlayedToItsEnd)
{
    Pilot pilot(InTheBarn);
    WinOil(pilot);
    // The errors are looked at before he leaves, so that they tell of the barn alone.
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());

    TakeExit(pilot, "YARD");
    EXPECT_NE(pilot.Find("Plot1_MB"), nullptr) << "back in the yard";
}

void SkipToFlask(Pilot& pilot)
{
    // The missions up to the flask are marked as won in the running game, and then the level is
    // started again, because what stands in it depends on these records. MISSION_SWITCH4 must not
    // be among them, as it is waited for at the end.
    for (const char* mission : { "MISSION_TUTORIAL5", "MISSION_SWITCH1", "MISSION_SWITCH2", "MISSION_SWITCH3", "MISSION_CONTROLPANEL1" })
        GetRecord(mission).SetWon(true);
    pilot.Command("CheckUnlock");
    pilot.Command("PlayLevel MB P_PAKO");
    pilot.Wait(1);
    AwaitMission(pilot, "MISSION_SWITCH4");
}

TEST(Barn, WhoStandsByTheScalesWithASackPutsItOntoThePanWhereverHeLooks)
{
    constexpr int sides = 8;

    Pilot pilot({ .Play = "PlayLevel MB P_PAKO", .Lines = "CheatNoRtc ON;PlayerInvincible", .AwaitsHero = false });
    SkipTo(pilot, Sacks[0] + Vec3f{ 0.3f, 0, 0 }, { "MISSION_TUTORIAL5", "MISSION_SWITCH1", "MISSION_SWITCH2" });
    AwaitMission(pilot, "MISSION_SWITCH3");
    Beat(pilot, "STOAT");
    PickUp(pilot, "Sack1");
    // Three distances, eight sides and two ways to look make 48 places. In each the button has to
    // be shown after a quarter of a second.
    for (const float away : { 0.25f, 0.4f, 0.5f })
        for (int side = 0; side < sides; ++side)
            for (const float looks : { 1.0f, -1.0f }) {
                // The sides are eighths of a full turn: side 2 is a quarter turn from the forward
                // axis, side 4 the opposite of it.
                const Vec3f place = Flat(OverPan) + TurnedAboutUp(K_ForwardAxis * away, 2 * K_Pi * static_cast<float>(side) / sides);
                pilot.GetMover().TeleportOriented(place, Quat::FromTo(K_ForwardAxis, FlatDirection(Flat(OverPan) - place) * looks));
                pilot.Wait(0.25f);
                EXPECT_TRUE(ScriptMgr().ActionHints->GetShownHint()) << away << " away, side " << side << ", towards it: " << looks;
            }
    pilot.TakePicture("by-scales");
    // The key is pressed at the last place, the hardest: half a unit away and with his back to the
    // pan.
    pilot.Press(Key::Context);
    pilot.Wait(1);
    EXPECT_EQ(FindMission("MISSION_SWITCH3")->GetTally()->Done, 1);
}

TEST(Barn, WhoPutsASackOntoThePanSeesItSinkWhereverHeStands)
{
    constexpr float there = 0.8f, sinks = 1;  // seconds

    // Each place has a game of its own, since the first sack can be put on the pan only once.
    for (const Vec3f& place : { Vec3f{ 11.05f, 0, 2.7f }, { 10.3f, 0, 3.6f }, { 11, 0, 3.5f } }) {
        SCOPED_TRACE(testing::Message() << place.x << ", " << place.z);
        Pilot pilot({ .Play = "PlayLevel MB P_PAKO", .Lines = "CheatNoRtc ON;PlayerInvincible", .AwaitsHero = false });
        SkipTo(pilot, Sacks[0] + Vec3f{ 0.3f, 0, 0 }, { "MISSION_TUTORIAL5", "MISSION_SWITCH1", "MISSION_SWITCH2" });
        AwaitMission(pilot, "MISSION_SWITCH3");
        Beat(pilot, "STOAT");
        PickUp(pilot, "Sack1");
        pilot.GetMover().TeleportOriented(place, Quat::SetAxisAngle(K_Pi, K_UpAxis));
        pilot.GetHero().ResetCamera();
        pilot.Wait(0.5f);
        pilot.Press(Key::Context);
        // For 0.8 s he puts it down and the view may still move; then the pan has to be in the
        // picture for a whole second, frame by frame.
        pilot.Wait(there);
        for (const float end = pilot.GetTime() + sinks; pilot.GetTime() < end; pilot.RunFrame())
            ASSERT_TRUE(IsOnScreen(pilot, OverPan));
    }
}

TEST(Barn, WhoRunsPastTheScalesStillPutsTheSackOntoThePanAStrideLater)
{
    constexpr float stride = 0.25f;  // seconds

    Pilot pilot({ .Play = "PlayLevel MB P_PAKO", .Lines = "CheatNoRtc ON;PlayerInvincible", .AwaitsHero = false });
    SkipTo(pilot, Sacks[0] + Vec3f{ 0.3f, 0, 0 }, { "MISSION_TUTORIAL5", "MISSION_SWITCH1", "MISSION_SWITCH2" });
    AwaitMission(pilot, "MISSION_SWITCH3");
    Beat(pilot, "STOAT");
    PickUp(pilot, "Sack1");
    // The goal lies 2 beyond the scales, far enough that he is still at a run when the key is
    // pressed.
    const Vec3f past = Scales + Vec3f{ 0, 0, 2 };
    pilot.GetMover().TeleportOriented(Scales, {});
    pilot.Wait(0.3f);
    const auto readsButton = [] { return ScriptMgr().ActionHints->GetShownHint() != nullptr; };
    ASSERT_TRUE(readsButton());
    // It first waits until the button has gone, and then lets him run on for 0.25 s. So the key
    // comes when nothing is shown any more, and must still count.
    pilot.Until(
        "run past them", [&] { return !readsButton(); }, 3, [&] { pilot.SteerTo(past); });
    for (const float end = pilot.GetTime() + stride; pilot.GetTime() < end; pilot.RunFrame())
        pilot.SteerTo(past);
    pilot.Press(Key::Context);
    pilot.Wait(1);
    EXPECT_EQ(FindMission("MISSION_SWITCH3")->GetTally()->Done, 1);
}

TEST(Barn, WhoWalksOnWithTheSackIsRobbedByTheStoatAndStrikesItBack)
{
    for (const float rate : { 30.0f, 144.0f }) {
        SCOPED_TRACE(rate);
        Pilot pilot({ .Play = "PlayLevel MB P_PAKO", .Lines = "CheatNoRtc ON", .FramesPerSecond = rate, .AwaitsHero = false });
        SkipTo(pilot, Sacks[0] - Vec3f{ 0.4f, 0, 0 }, { "MISSION_TUTORIAL5", "MISSION_SWITCH1", "MISSION_SWITCH2" });
        AwaitMission(pilot, "MISSION_SWITCH3");
        // The stoat isn't beaten here, unlike in the other tests with a sack, as it has to do the
        // robbing.
        const CreaturesMove_G& stoat = AwaitCreature(pilot, "STOAT");
        PickUp(pilot, "Sack1");
        // What it carries tells that the sack has changed hands. One blow then has to make it let
        // go within a second.
        pilot.Until(
            "be robbed", [&] { return stoat.GetLoad(); }, 5, [&] { pilot.SteerTo(Scales); });  // it notices him after a moment drawn by lot
        Strike(pilot, "STOAT");
        pilot.Until(
            "see it let go", [&] { return !stoat.GetLoad(); }, 1);
    }
}

TEST(Barn, LeavesTheFlaskToWhoWasCaughtWithIt)
{
    Pilot pilot(InTheBarn);
    WaitForControl(pilot);
    // At the beginning of the story neither of them may be there. SkipToFlask then starts the
    // level anew with the missions won.
    EXPECT_FALSE(IsThere(pilot, "E_MALTSTER"));
    EXPECT_FALSE(IsThere(pilot, "IT_FLASK"));
    SkipToFlask(pilot);

    constexpr Vec3f flag{ 10.9f, 0, 6.2f };
    // The flag's own place comes first, so that he passes it. The other two must not change where
    // he begins again.
    for (const Vec3f& place : { flag, Scales, Hay + K_UpAxis * HayHeight }) {
        pilot.GetMover().TeleportOriented(place, {});
        pilot.Wait(0.3f);
        EXPECT_THAT(pilot.GetHero().RestartPosition, IsAt(flag, 0.01f)) << "at the flag that he saw go up";
    }

    pilot.GetMover().TeleportOriented(flag, {});
    // This way leads on purpose to the kiln, where the maltster can catch him. If that happens on
    // the way already, Bring shakes him free and goes on, and the wait below is for the catch at
    // its end.
    Bring(pilot, "IT_FLASK", { { 10.8f, 0, 5.6f }, { 9.6f, 0, 4.6f }, { 7, 0, 4.6f }, { Kiln.x, 0, 5 } });
    pilot.TakePicture("barn-maltster");
    pilot.Until(
        "be caught", [&] { return IsCaught(pilot); }, 30);
    ShakeFree(pilot);
    // The flask is out of his hands now, but it has to be still in the world, or the next Bring
    // would find nothing.
    EXPECT_EQ(pilot.GetMover().GetLoad(), nullptr);

    // Just 0.1 inside the door's edge: he carries it out along the jamb and not through the
    // middle, and the win must be noticed there too.
    const float byJamb = DoorX + DoorHalf - 0.1f;
    Bring(pilot, "IT_FLASK", { { 3.4f, 0, 4 }, { 2.6f, 0, 2.4f }, { byJamb, 0, 0.6f }, { byJamb, 0, -0.3f } });  // past the flag
    WinMission(pilot, "MISSION_SWITCH4", {});
}

TEST(Barn, AsksWhoLeavesWithoutTheFlask)
{
    Pilot pilot({ .Play = InTheBarn.Play, .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot);
    SkipToFlask(pilot);
    pilot.WalkTo({ DoorX, 0, 1 });
    // He pushes against the way out until the question comes, and then lets go, or the stick would
    // still be held while it is answered.
    pilot.Until(
        "be asked", [] { return GetDialog(); }, 5, [&] { pilot.Steer(-K_ForwardAxis); });
    pilot.GetPad().Rest();
    EXPECT_THAT(ReadDialog(), testing::HasSubstr("without it?"));
    Choose(pilot, "No");
    // After the "No" he must be able to walk, and must still be in the barn.
    pilot.WalkTo(Doorstep);
    EXPECT_TRUE(IsIn("MB"));
}

TEST(Barn, TakesWhoRunsAtTheLoftUpWithOneJump)
{
    const Vec3f top = StairStep(StairSteps);

    Pilot pilot(InTheBarn);
    WaitForControl(pilot);
    const auto runAhead = [&](float seconds) {
        for (const float end = pilot.GetTime() + seconds; pilot.GetTime() < end; pilot.RunFrame())
            pilot.Steer(K_ForwardAxis);
    };
    // He jumps from a stand, after a short run, and after a longer one. The key is down for 0.1 s
    // and isn't pressed again, so a second jump can't help him.
    for (const float start : { 0.0f, 0.15f, 0.4f }) {  // seconds
        pilot.GetMover().TeleportOriented(top - Vec3f{ 0, 0, 0.2f }, {});
        pilot.Wait(0.2f);
        runAhead(start);
        pilot.Hold(Key::Jump);
        runAhead(0.1f);
        pilot.Release(Key::Jump);
        runAhead(0.8f);
        // If the jump fell short he would be back on the top step or below, and the height would
        // show it.
        EXPECT_NEAR(pilot.GetPosition().y, LoftHeight, 0.05f) << "after " << start;
    }
}

TEST(Barn, LeadsWhoRunsAlongTheLoftOntoTheBeam)
{
    Pilot pilot(InTheBarn);
    WaitForControl(pilot);
    // He starts on the beam's line and to both sides of it, and BalanceOver pushes straight east.
    // So it is the loft that has to lead him to the beam's z.
    for (const float z : { 6.5f, BeamZ, 7.0f, 7.5f }) {
        pilot.GetMover().TeleportOriented({ 3.9f, LoftHeight, z }, {});
        pilot.Wait(0.2f);
        BalanceOver(pilot);
        EXPECT_NEAR(pilot.GetPosition().y, LoftHeight, 0.05f) << "from " << z;
        pilot.GetPad().Rest();
    }
}

TEST(Barn, TheSackOverTheBeamThrowsWhoStandsInItsWayDownToTheSpoonThatThrowsHimUpAgain)
{
    for (const float rate : { 30.0f, 144.0f }) {
        SCOPED_TRACE(rate);
        Pilot pilot({ .Play = InTheBarn.Play, .FramesPerSecond = rate });
        WaitForControl(pilot);
        pilot.GetMover().TeleportOriented({ WestLoft.x - 0.5f, LoftHeight, BeamZ }, Quat::SetAxisAngle(K_Pi / 2, K_UpAxis));
        pilot.Until(
            "run into the sack", [&] { return pilot.GetState() == State::Impact; }, 10,
            [&] {
                // He runs until he is under the hook and then stands still in the sack's way,
                // until it strikes him.
                pilot.Steer({ pilot.GetPosition().x < BeamHook.x ? 1.0f : 0.0f, 0, 0 });
            });
        pilot.GetPad().Rest();
        pilot.WaitFor(State::Wait, 5);
        // Where he lands matters: near the far spoon, so that he can be up again soon, and without
        // losing a heart.
        EXPECT_LT(pilot.GetDistanceTo(FarSpoon), 1.2f);
        EXPECT_EQ(pilot.GetLifeLost(), 0);
    }
}

TEST(Barn, WhoseNoseIsStoppedFindsOneSpoonToTheFirstSneezewortAndAfterAFallOneRightBackToThePlank)
{
    Pilot pilot(InTheBarn);
    AwaitMission(pilot, "MISSION_TUTORIAL5");
    WaitForControl(pilot);
    // He knows nothing but the next bend of the trail and steers at it in each frame. So he
    // arrives only if the trail itself leads there.
    const auto isLedTo = [&](const Vec3f& spoon) {
        pilot.Until(
            "be led to the spoon", [&] { return pilot.GetDistanceTo(spoon) < 0.7f; }, 15,
            [&] { pilot.Steer(FlatDirection(*ScriptMgr().Smells->FindNextBend() - pilot.GetPosition())); });
    };
    // Three starts across the floor have to lead to the same spoon, and the far one isn't even in
    // the world yet.
    for (const Vec3f& from : { ThreshingFloor, Vec3f{ 9.8f, 0, 3 }, { 5, 0, 5.4f } }) {
        pilot.GetMover().TeleportOriented(from, {});
        pilot.Wait(0.5f);
        isLedTo(Spoon);
    }
    EXPECT_FALSE(IsThere(pilot, "FarSpoon"));

    // The finds are numbered from 0 here and from 1 in the names: find 0 is HARVEST1. He begins
    // 0.2 before each and runs over it towards +x.
    for (const int find : { 0, 1 }) {
        pilot.GetMover().TeleportOriented(Sneezeworts[find] - Vec3f{ 0.2f, 0, 0 }, Quat::SetAxisAngle(K_Pi / 2, K_UpAxis));
        pilot.Until(
            "find it", [&] { return !IsThere(pilot, "HARVEST" + std::to_string(find + 1)); }, 5,
            [&] {
                pilot.Steer({ 1, 0, 0 });
            });
    }
    // The fall is made by a teleport to the floor beside the beam. From now on the trail has to
    // lead to the other spoon.
    pilot.GetMover().TeleportOriented({ 9.1f, 0, 5.3f }, {});
    pilot.Wait(0.5f);
    isLedTo(SpoonBack);
    SpringTo(pilot, "SpoonBack", SpoonBackThrowsTo);
    pilot.WalkTo(PlankEnd);
    EXPECT_FALSE(IsThere(pilot, "HARVEST3"));
}

TEST(Barn, WhoIsThrownUpAgainLandsBeforeTheBeamAndFacesIt)
{
    Pilot pilot(InTheBarn);
    AwaitMission(pilot, "MISSION_TUTORIAL5");
    WaitForControl(pilot);
    pilot.GetMover().TeleportOriented(Sneezeworts[0] - Vec3f{ 0, 0, 0.3f }, {});
    // The first sneezewort has to be found before this, because at the start of the errand
    // FarSpoon isn't there, as the test above checks.
    Follow(pilot, { Sneezeworts[0] });
    pilot.GetPad().Rest();
    pilot.Wait(0.3f);
    pilot.GetMover().TeleportOriented(FarSpoon + Vec3f{ 0.1f, 0, 0.35f }, Quat::SetAxisAngle(K_Pi, K_UpAxis));
    pilot.Wait(0.5f);
    // A longer press, so that he jumps high enough to come down on the spoon. The state
    // BumpersJump then tells that it has thrown him.
    pilot.Press(Key::Jump, 0.15f);
    pilot.WaitFor(State::BumpersJump, 3);
    pilot.WaitFor(State::Wait, 4);
    pilot.Wait(1);
    EXPECT_LT(Flat(Vec3f{ WestLoft.x, 0, BeamZ } - pilot.GetPosition()).GetNorm(), 0.6f);
    // The view and he himself are asked separately: either of them could look to the beam while
    // the other doesn't.
    EXPECT_GT(LooksAlong(pilot, { 1, 0, 0 }), 0.9f);
    EXPECT_GT(pilot.GetMover().GetForwardXZ().x, 0.9f);
}

TEST(Barn, WhoSetsOutOverTheBeamWhenTheSackIsFarthestAwayGetsPastIt)
{
    Pilot pilot(InTheBarn);
    WaitForControl(pilot);
    pilot.GetMover().TeleportOriented({ WestLoft.x - 0.05f, LoftHeight, BeamZ }, Quat::SetAxisAngle(K_Pi / 2, K_UpAxis));
    float last = 0;
    pilot.Until("see it come back", [&] {
        // exchange gives back the z of the frame before and keeps the new one. Away and growing
        // again means that the sack has just turned, which is where it is farthest from the beam.
        const float z = pilot.Locate("SWINGING_SACK").z, before = std::exchange(last, z);
        return IsSackAway(pilot) && z > before;
    });
    // He doesn't pause before the hook as BalanceOver does, so it is the start alone that gets him
    // past.
    pilot.Until(
        "be on the other loft", [&] { return pilot.GetPosition().x > EastLoft.x; }, 6,
        [&] {
            pilot.Steer({ 1, 0, 0 });
        });
    EXPECT_NEAR(pilot.GetPosition().y, LoftHeight, 0.05f);
    EXPECT_FALSE(pilot.WasIn(State::Impact));
}

TEST(Barn, AStoppedNoseStillPointsTheWay)
{
    Pilot pilot(InTheBarn);
    WaitForControl(pilot);
    pilot.GetMover().TeleportOriented({ 9, 0, 3 }, {});
    pilot.Wait(1);
    pilot.Press(Key::Search);
    pilot.Wait(1.5f);
    // The state of smelling must not come while the nose is stopped, but the key isn't lost: the
    // view turns to the next bend of the way.
    EXPECT_FALSE(pilot.WasIn(State::SmelloSearch));
    EXPECT_GT(LooksAlong(pilot, Flat(*ScriptMgr().Smells->FindNextBend() - pilot.GetPosition())), 0.8f);
}

TEST(Barn, SaysWhatToDoToWhoComesBackBetweenTwoTasks)
{
    Pilot pilot(InTheBarn);
    // Four errands are won and the next isn't begun, so there is no mission whose own words could
    // tell him what to do.
    SkipTo(pilot, ThreshingFloor, { "MISSION_TUTORIAL5", "MISSION_SWITCH1", "MISSION_SWITCH2", "MISSION_SWITCH3" });
    AfterMission::Get().TellTaskAgain();
    pilot.Until("read of the press", [] { return ScriptMgr().Hud->GetInGameText().starts_with("The oil press"); });
}

TEST(Barn, WhoRunsBackFromTheScalesIsNotSeenFromAbove)
{
    constexpr float longEnough = 2, steep = 0.7f;  // seconds, and radians

    Pilot pilot(InTheBarn);
    WaitForControl(pilot);
    pilot.GetMover().TeleportOriented(Scales - Vec3f{ 0, 0, 0.3f }, {});
    // Snap puts the camera behind him at once. Only then does the stick pulled back mean that he
    // runs at it, which is what could drive it up over him.
    CameraOf(pilot).SendCommand(CameraOrder::FollowPlayer, CameraCommand{ .Snap = true });
    pilot.Wait(0.1f);
    pilot.GetPad().SetStick(0, -1);
    for (const float end = pilot.GetTime() + longEnough; pilot.GetTime() < end; pilot.RunFrame()) {
        // The angle is measured from 0.2 above his feet: its height over its level distance. 0.7
        // is about 40 degrees, and no frame in two seconds may be steeper.
        const Vec3f way = pilot.GetEye() - pilot.GetPosition() - K_UpAxis * 0.2f;
        ASSERT_LT(std::atan2(way.y, way.GetNormXZ()), steep);
    }
}

TEST(Barn, WhoRunsAtTheCameraUntilABaleOrAWallStopsHimIsSoonSeenFromTheSide)
{
    Pilot pilot(InTheBarn);
    WaitForControl(pilot);
    ExpectSightAgainstWall(pilot, { 6.9f, 0, 3.4f }, 0);
    ExpectSightAgainstWall(pilot, { 0.9f, 0, 0.4f }, K_Pi / 2);
    ExpectSightAgainstWall(pilot, { 10.9f, 0, 6.4f }, -K_Pi / 2);
}

TEST(Barn, TheRamSoonRearsUpForWhoeverStandsInTheRing)
{
    constexpr float reaction = 1.1f, aside = 0.5f;
    // The first limit is for a ram who sees him in the ring, the second for one who has run past
    // and has to come back first.
    constexpr float soon[]{ 0.85f, 2.5f };  // seconds: when he sees him, and after he has run past

    for (const float fromMiddle : { 0.0f, 0.3f, -0.3f }) {
        SCOPED_TRACE(fromMiddle);
        Pilot pilot({ .Play = InTheBarn.Play, .Lines = "CheatNoRtc ON;PlayerInvincible", .AwaitsHero = false });
        SkipTo(pilot, FlagByPen, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
        AwaitMission(pilot, "MISSION_SWITCH2");
        const CreaturesMove_G& ram = AwaitCreature(pilot, "TUP");
        for (const float seconds : soon) {
            const Vec3f place = BeforePen + K_ForwardAxis * fromMiddle;
            pilot.GetMover().TeleportOriented(place, Quat::SetAxisAngle(K_Pi / 2, K_UpAxis));
            pilot.Until(
                "see him paw the ground", [&] { return ram.GetState() == State::AttackCharge; }, seconds);
            pilot.Wait(reaction);
            // He is moved and doesn't run, so that the dodge can't fail. What is measured is how
            // soon the ram begins, not the hero's speed.
            pilot.GetMover().TeleportOriented(place + K_ForwardAxis * aside, Quat::SetAxisAngle(K_Pi / 2, K_UpAxis));
            pilot.Until("see him stop", [&] { return ram.GetState() != State::AttackCharge; });
        }
    }
}

TEST(Barn, WhoIsInTheShutPenGetsOutByItsTrough)
{
    constexpr Vec3f trough{ 0.16f, 0.16f, Pen.z };

    Pilot      pilot(InTheBarn);
    const auto hop = [&](const Vec3f& goal, bool isNow) {
        pilot.SteerTo(goal);
        // The key is down only while he stands on the ground, so it is let go in the air. A second
        // press up there would be a double jump, and the way out has to work without one.
        pilot.GetPad().Hold(Key::Jump, isNow && pilot.IsOnGround());  // never twice
    };
    SkipTo(pilot, BeforePen, { "MISSION_SWITCH1", "MISSION_SWITCH2" });
    pilot.GetMover().TeleportOriented(Pen, {});
    // First he runs at the trough and jumps once he is 0.4 past the middle. On top of it his
    // height is 0.16, with 0.01 allowed.
    pilot.Until(
        "stand on it", [&] { return pilot.IsOnGround() && pilot.GetPosition().y > trough.y - 0.01f; }, 5,
        [&] { hop(trough, pilot.GetPosition().x < Pen.x - 0.4f); });
    // Then he goes on along z, to the side of the pen, and jumps 0.3 before its edge. He is
    // outside when he has landed there, not while he is still over the hurdle.
    pilot.Until(
        "be outside", [&] { return !IsInPen(pilot.GetPosition()) && pilot.IsOnGround(); }, 5,
        [&] { hop(trough + K_ForwardAxis * 2, pilot.GetPosition().z > Pen.z + PenHalf - 0.3f); });
}

TEST(Barn, TheViewComesDownWithWhoDropsOffThePlank)
{
    for (const float rate : { 30.0f, 144.0f }) {
        SCOPED_TRACE(rate);
        Pilot pilot({ .Play = InTheBarn.Play, .FramesPerSecond = rate });
        WaitForControl(pilot);
        // He stands at the plank's near end, turned to -z, the way along which he will drop off
        // it.
        pilot.GetMover().TeleportOriented({ PlankEnd.x, LoftHeight, BeamZ }, Quat::SetAxisAngle(K_Pi, K_UpAxis));
        CameraOf(pilot).SendCommand(CameraOrder::FollowPlayer, CameraCommand{ .Snap = true });
        pilot.Wait(0.3f);
        // Three quarters of the loft's height tell that he is falling. At a quarter of it he is
        // near the hay, and by then the eye must be below the plank.
        pilot.Until(
            "drop off its end", [&] { return pilot.GetPosition().y < LoftHeight * 0.75f; }, 5, [&] { pilot.Steer(-K_ForwardAxis); });
        pilot.GetPad().Rest();
        pilot.Until("be near the hay", [&] { return pilot.GetPosition().y < LoftHeight / 4; });
        EXPECT_LT(pilot.GetEye().y, LoftHeight) << "the plank hides the hay";
    }
}

TEST(Barn, WhoRunsAgainstTheBalesSeesThem)
{
    // The front of the first step: its middle less half a bale. An eye beyond this z would be in
    // or behind the bales.
    constexpr float face = StairStep(1).z - BaleSize.z / 2;

    Pilot pilot(InTheBarn);
    WaitForControl(pilot);
    // As parts of K_Pi, -0.5 is a quarter turn and he looks towards -x. With the stick to the left
    // he then runs at the bales, and the other two begin a little further round.
    for (const float heading : { -0.5f, -0.6f, -0.7f }) {  // half turns
        pilot.GetMover().TeleportOriented({ 3.2f, 0, face - 0.7f }, Quat::SetAxisAngle(heading * K_Pi, K_UpAxis));
        CameraOf(pilot).SendCommand(CameraOrder::FollowPlayer, CameraCommand{ .Snap = true });
        pilot.Wait(0.3f);
        pilot.GetPad().SetStick(-1, 0);
        for (const float end = pilot.GetTime() + 1.5f; pilot.GetTime() < end; pilot.RunFrame())
            ASSERT_LT(pilot.GetEye().z, face) << "heading " << heading;
        pilot.GetPad().Rest();
    }
}

TEST(Barn, WhoStandsBeforeTheBalesSeesTheFloorAndNotHimselfFromAbove)
{
    constexpr float away = 0.7f, steepest = 0.25f;  // cosine, and radians

    Pilot pilot(InTheBarn);
    WaitForControl(pilot);
    pilot.GetMover().TeleportAndHold({ 3.4f, 0, 5.4f });
    CameraOf(pilot).SendCommand(CameraOrder::FollowPlayer, CameraCommand{ .Snap = true });
    // The view is turned by hand until it looks away from the bales, which leaves little room for
    // the camera behind him. After 1.5 s at rest it must still look that way, and not steeply
    // down.
    pilot.Until(
        "look away from the bales", [&] { return LooksAlong(pilot, -K_ForwardAxis) > away; }, 3,
        [&] { pilot.GetPad().SetCameraStick(1, 0); });
    pilot.GetPad().Rest();
    pilot.Wait(1.5f);
    EXPECT_GT(LooksAlong(pilot, -K_ForwardAxis), away);
    EXPECT_GT(LensOf(pilot).GetDirection().y, -steepest);
}

TEST(Barn, WhoStepsAsideWhereTheSpoonHasThrownHimKeepsHisView)
{
    Pilot pilot(InTheBarn);
    AwaitMission(pilot, "MISSION_TUTORIAL5");
    WaitForControl(pilot);
    pilot.GetMover().TeleportOriented(Spoon - Vec3f{ 0, 0, 0.45f }, {});
    SpringTo(pilot, "Spoon", SpoonThrowsTo);
    ExpectViewToStay(pilot, true);
}

TEST(Barn, WhoStillHoldsTheKeyWhenTheSpoonHasThrownHimRunsOnAndSeesTheBeamWhenHeLetsGo)
{
    constexpr float held = 1, turning = 1.5f;  // seconds

    Pilot pilot(InTheBarn);
    AwaitMission(pilot, "MISSION_TUTORIAL5");
    WaitForControl(pilot);
    pilot.GetMover().TeleportOriented(Spoon - Vec3f{ 0, 0, 0.45f }, {});
    CameraOf(pilot).SendCommand(CameraOrder::FollowPlayer, CameraCommand{ .Snap = true });
    SpringTo(pilot, "Spoon", SpoonThrowsTo);
    const Vec3f landed = pilot.GetPosition();
    // The stick goes forward as soon as he has landed and stays there for a second. With the view
    // as it was before the throw that leads him along z, so x may change by less than 0.3; if the
    // view turned at once he would run onto the beam.
    pilot.GetPad().SetStick(0, 1);
    pilot.Wait(held);
    EXPECT_LT(pilot.GetPosition().x - landed.x, 0.3f) << "not yet towards the sack that swings there";
    pilot.GetPad().Rest();
    pilot.Wait(turning);
    // The turn comes only after he has let go, and has 1.5 s for it.
    EXPECT_GT(LooksAlong(pilot, { 1, 0, 0 }), 0.7f);
}

TEST(Barn, HasTwentyStarsWithinReach)
{
    // The four stashes are named by their order in Stashes, so a new order there would change
    // which one he smashes here.
    const auto& [byDoor, byHoist, onLoft, behindBales] = Stashes;

    Pilot pilot(InTheBarn);
    WaitForControl(pilot);

    Hop(pilot, { 0.75f, 0, 1.9f }, { { 0.26f, 0, 2.02f }, { 0.3f, 0, 2.5f } });
    Smash(pilot, byDoor);
    Hop(pilot, { 3.85f, 0, 1.4f }, { { 3.95f, 0, LaneBalesZ }, { 4.55f, 0, LaneBalesZ } });
    Follow(pilot, { { 5.3f, 0, 1.2f } });  // round the low step, which he would be left to jump onto
    Hop(pilot, { 6.3f, 0, 1.45f }, { { 6.4f, 0, LaneBalesZ }, { 7, 0, LaneBalesZ } });
    Smash(pilot, behindBales);
    Smash(pilot, byHoist);

    const auto hoistIsAt = [&](float height) { return std::abs(pilot.Locate("IT_HOIST").y - height) < 0.01f; };
    pilot.WalkTo({ 11.4f, 0, 0.85f });
    // It is waited for at the top first and then on its way down. If he only looked whether it is
    // below, he might set out when it is just about to leave.
    pilot.Until("see the hoist up", [&] { return hoistIsAt(Shelf.y); });
    pilot.Until("see the hoist come down", [&] { return pilot.Locate("IT_HOIST").y < 0.2f; });
    pilot.JumpTo("IT_HOIST");
    pilot.Until("ride up", [&] { return hoistIsAt(Shelf.y); });
    pilot.TakePicture("stars-1-hoist");
    // He goes back along the shelf towards lower x, one double jump for each gap.
    for (const float x : { 10.85f, 10.25f, 9.6f, 8.95f })
        pilot.DoubleJumpTo({ x, 0, Shelf.z + 0.1f });
    Follow(pilot, { Shelf, { 8, 0, 1.2f } });
    pilot.Wait(0.1f);  // whoever held the stick on would keep his way, however the view turns
    Follow(pilot, { { 8, 0, 3.8f }, { 9.6f, 0, 4.5f }, { 10.9f, 0, 6 }, { 10.9f, 0, 7.2f } });
    Follow(pilot, { { 9.5f, 0, 7 }, { 8.2f, 0, 7.1f }, { 6.5f, 0, 6.6f } });

    ClimbToLoft(pilot);
    Smash(pilot, onLoft);
    Hop(pilot, { 1.85f, 0, 7.1f }, { { 1.75f, 0, 7.6f }, { 1.05f, 0, 7.6f }, { 0.45f, 0, 7.6f } });
    pilot.TakePicture("stars-4-loft");
    Follow(pilot, { { 1.5f, 0, 6.9f }, { 3, 0, 6.9f }, { 3.7f, 0, 7.45f }, { 3.9f, 0, BeamZ } });
    CrossBeam(pilot);
    // The casks come last: they may roll before the stairs.
    Follow(pilot, { { 7.4f, 0, 6.2f }, { 6.6f, 0, 6.2f }, { 4.3f, 0, 6.8f }, { 3.9f, 0, 7.4f }, { 3.6f, 0, 6.7f }, { 3.3f, 0, 6.7f } });
    pilot.Wait(0.6f);
    pilot.TakePicture("stars-2-casks");
    Follow(pilot, { { 2.3f, 0, 6.55f }, { 1.6f, 0, 6.85f } });
    pilot.Wait(1.1f);
    pilot.TakePicture("stars-3-vat");
    // The vat must be gone by now, which tells that the casks have done their work.
    EXPECT_FALSE(IsThere(pilot, "IT_VAT"));
    pilot.Wait(2);
    Follow(pilot, { { 0.8f, 0, 6.9f }, { 0.65f, 0, 7.4f }, { 1, 0, 6.9f }, { 1.4f, 0, 6.3f }, { 1.3f, 0, 5.3f }, { 5, 0, 5.3f } });

    // One star has to be left, so that the win comes from the last one and not sooner. If it were
    // won already, one of the ways above would have gathered more than planned.
    EXPECT_FALSE(IsWon("MISSION_COLLECT1"));
    TakeLastStar(pilot, { { 7.8f, 0, 5.3f }, { 7.8f, 0, 6.2f }, { 8, 0, 5 }, { 11.3f, 0, 4.9f } });  // past the spoon
}

TEST(Barn, HasPlumsForTwoPlayersOnAllFloors)
{
    Pilot pilot(AtTheTitle);
    OpenHunt(pilot);
    pilot.TakePicture("barn-plums-rules");
    // One sheet of keys for each of the two players.
    EXPECT_EQ(GetDialog()->GetKeySheets().size(), 2u);
    Choose(pilot, "Continue");
    WaitForControl(pilot);
    EXPECT_FALSE(FindMission("MISSION_TUTORIAL5")) << "the story stays out of it";

    pilot.Hold(Key::Search);
    pilot.WaitFor(State::SmelloSearch, 1);  // nothing stops their noses
    pilot.Release(Key::Search);
    WaitForControl(pilot);
    Hunt(pilot);
    WaitForDialog(pilot, "MINIGAMESUCCESS");
    pilot.TakePicture("barn-plums-won");
    EXPECT_THAT(ReadDialog(), testing::StartsWith("Winner: Player"));

    // The dialog offers the other place too. There it must still be a game for two, and the errors
    // are asked for only after the change, so that they cover both places.
    Choose(pilot, "Play again: The Yard");
    pilot.Until(
        "come to the other place", [] { return ScriptMgr().CurrentLevel && ScriptMgr().CurrentLevel->Code == "YARD"; }, 30);
    WaitForControl(pilot, 30);
    EXPECT_EQ(ScriptMgr().GetNbPlayers(), 2);
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST(Barn, LeadsWhoOnlyLooksAheadToHisPlumFromWhereverHeStands)
{
    // Heights are counted in bales: the high pile is three of them, the low one a single bale.
    constexpr Vec3f onBales{ 7, 3 * BaleSize.y, LaneBalesZ }, onLowBale{ 3.85f, BaleSize.y, LaneBalesZ }, inLoft{ 3, LoftHeight, 6.8f };

    Pilot pilot(AtTheTitle);
    OpenHunt(pilot);
    Choose(pilot, "Continue");
    WaitForControl(pilot);
    // Each pair is a start and the place of a plum: down from the bales, up onto them from the
    // floor, and out of the loft.
    const std::pair<Vec3f, Vec3f> ways[]{ { onBales, { 11.3f, 0, 2.1f } },
                                          { { 3.7f, 0, 3.3f }, onBales },
                                          { { 5.3f, 0, 2.2f }, onLowBale },
                                          { { 1.3f, 0, 2.3f }, onLowBale },
                                          { inLoft, { 5.4f, 0, 5.3f } } };
    for (const auto& [from, plum] : ways) {
        SCOPED_TRACE(testing::Message() << from.x << ", " << from.z << " to " << plum.x << ", " << plum.z);
        FindByLookingAhead(pilot, from, plum);
    }
}

TEST(Barn, WhoStrikesAtHisRivalPicksNoFlailUp)
{
    constexpr Vec3f away{ 0, 0, 3 };

    Pilot pilot(AtTheTitle);
    OpenHunt(pilot);
    Choose(pilot, "Continue");
    WaitForControl(pilot);
    pilot.Wait(4);  // so long they are safe
    const Vec3f flail = pilot.Locate("IT_FLAIL");
    // The rival stands 0.1 from the flail, and then 3 away. This order is needed: in the second
    // round he does pick it up, and with full hands the first would prove nothing.
    for (const bool isNear : { true, false }) {
        // TakePad decides whose pad and mover the calls mean, so it has to go back to player 0
        // before he is placed and strikes.
        pilot.TakePad(1);
        pilot.GetMover().TeleportAndHold(flail + (isNear ? Vec3f{ 0.1f, 0, 0 } : away));
        pilot.TakePad(0);
        pilot.GetMover().TeleportAndHold(flail - K_ForwardAxis * 0.15f);
        pilot.Wait(0.3f);
        pilot.Press(Key::Context);
        pilot.Wait(1);
        // With the rival near the key is a blow and his hands stay empty; without him it takes the
        // flail.
        EXPECT_EQ(pilot.GetMover().GetLoad() == nullptr, isNear);
    }
}

TEST(Barn, TheEyeNeitherStaysInWhoHopsAboutOnTheBalesNorAboveHim)
{
    constexpr float chest = 0.13f, near = 0.2f, round = 8, moment = 0.11f, steep = -0.6f, seldom = 0.065f;

    for (const float rate : { 20.0f, 60.0f }) {
        SCOPED_TRACE(rate);
        ::Setup setup         = AtTheTitle;
        setup.FramesPerSecond = rate;
        Pilot pilot(setup);
        OpenHunt(pilot);
        Choose(pilot, "Continue");
        WaitForControl(pilot);

        // A fixed seed gives the same jumps in each run of the test, and the same ones to begin
        // with at both rates.
        std::mt19937       dice(1);
        const auto         any = [&](float most) { return std::uniform_real_distribution<float>(-most, most)(dice); };
        // All the tops he can stand on: the low step, and each pile at the height of its count of
        // bales.
        std::vector<Vec3f> tops{ LaneStep };
        for (const auto& [x, count] : LaneBales)
            tops.push_back({ x, BaleSize.y * static_cast<float>(count), LaneBalesZ });
        std::array<Vec3f, 2> goals;
        std::array<float, 2> nextGoal{}, lastClear{};
        int                  frames = 0, fromAbove = 0;
        for (int i = 0; i < 4; ++i) {
            for (const int player : { 0, 1 }) {
                pilot.TakePad(player);
                pilot.GetMover().TeleportOriented(tops[dice() % tops.size()], TurnAbout(K_UpAxis, any(K_Pi)));
                pilot.GetHero().ResetCamera();
            }
            for (const float end = pilot.GetTime() + round; pilot.GetTime() < end; pilot.RunFrame())
                for (const int player : { 0, 1 }) {
                    pilot.TakePad(player);
                    const float time = pilot.GetTime();
                    Vec3f&      goal = goals[static_cast<size_t>(player)];
                    // Each player gets a new goal after 0.5 to 1.5 s, on some top and a little
                    // beside its middle, so that he also misses and falls.
                    if (float& next = nextGoal[static_cast<size_t>(player)]; time > next) {
                        next = time + 1 + any(0.5f);
                        goal = tops[dice() % tops.size()] + Vec3f{ any(0.3f), 0, any(0.5f) };
                    }
                    pilot.SteerTo(goal);
                    // The key is down for the first 0.2 s of each half second, which makes two
                    // jumps a second.
                    pilot.GetPad().Hold(Key::Jump, std::fmod(time, 0.5f) < 0.2f);
                    // The last time at which the eye was more than 0.2 from his chest. It begins
                    // at 0, so the eye has to be clear in the very first frame.
                    float& clear = lastClear[static_cast<size_t>(player)];
                    if (Vec3f::Distance(pilot.GetEye(), pilot.GetPosition() + K_UpAxis * chest) > near)
                        clear = time;
                    // At 20 frames a second a frame is 0.05 s: two in a row too near make 0.1 and
                    // pass, the third makes 0.15 and fails.
                    ASSERT_LT(time - clear, moment) << time;
                    ++frames;
                    // A single steep look is no fault, so these frames are counted and weighed at
                    // the end. Four rounds of 8 s for two players at 20 frames a second are about
                    // 1280, of which some 83 may look down from above.
                    fromAbove += LensOf(pilot).GetDirection().y < steep;
                }
        }
        EXPECT_LT(static_cast<float>(fromAbove), seldom * static_cast<float>(frames));
    }
}
