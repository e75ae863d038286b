/*
 * Plays one level of the game with a scripted player, from the moor's start down the beck, through
 * a dream and on to the inn. The helpers at the top each play one leg of the way, and PlayMoor and
 * RideToInn chain them in a fixed order, since a leg begins where the last one left him and
 * expects its counters. Most tests skip that way: they put him at a place with some missions
 * listed, then work the pad until a condition holds or a time limit runs out. What they check is
 * read from the running game, through his position and state, the text on the screen, the open
 * dialog or scene, and the target his nose follows. The stick and the keys keep their last setting
 * from one frame to the next, so a test has to rest the pad before a step that needs free hands.
 */
#include "game/Playthrough/Walkthrough.h"

#include "Animation/PlayAnim_K.h"
#include "Craft/Bearings.h"
#include "Creatures/Player_G.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/LoadingDraw_C.h"
#include "Levels/Sheepwash/DreamPlan.h"
#include "Levels/Sheepwash/SheepwashPlan.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionTemplate_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/SceneSearch.h"
#include "Physics/V_RaftMove.h"
#include "Pieces/Ground.h"
#include "Pieces/Pickups.h"
#include "Scene/World_K.h"
#include "Vocabulary/Anims.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Climbing.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Keyboard.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/Riding.h"
#include "game/Pilot/Scenes.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"
#include "game/Playthrough/Errands.h"

using namespace sheepwash;

namespace {

// Shared by most tests here. Since the pilot doesn't wait for the hero, a test that needs him in
// hand at once calls WaitForControl first, and one that wants the opening scene can still meet it.
// Play is also a plain command, which can be sent again to start the level anew.
const Setup OnTheMoor{ .Play = "PlayLevel SW P_PAKO", .AwaitsHero = false };

/// Until the game has said that it is counted, without stopping him.
void TouchCairn(Pilot& pilot, const Vec3f& cairn)
{
    // The text ends the walk, not the arrival, so a cairn that is counted from some way off is
    // fine. The check after it shows that the count came as mere text, with no dialog to hold him
    // up.
    Follow(pilot, { cairn }, [] { return ScriptMgr().Hud->GetInGameText().starts_with("Counted!"); });
    EXPECT_FALSE(GetDialog());
}

/// It hangs over the rope: when he comes there, it has swung away.
void AwaitSheepOnLine(Pilot& pilot)
{
    // The rope runs along z at x = TorsX, so the sheep's x alone tells on which side of the rope
    // it is. To leap at another moment risks the blow that throws him back to the near end.
    pilot.Until("see the sheep over the rope", [&] { return pilot.Locate("SWINGING_SHEEP").x < TorsX; });
}

// Goes from the foot of the ivy along rising z: up the wall, over the rope, from pole to pole and
// up the ledge to the first cairn, then down again to the height of Stack on the z axis.
// CrossGully starts from that last place and needs the cairn counted.
void ClimbTors(Pilot& pilot)
{
    // Goals on the line of the tors. The height stays 0 both for places on the ground and for
    // those up on the rocks, so x and z alone tell where to go.
    const auto at = [](float z) { return Vec3f{ TorsX, 0, z }; };
    SniffOut(pilot, "CAIRN2", "three cairns");  // the nearest
    Follow(pilot, { { 2, 0, -9.9f }, at(-9.9f), at(-9.5f) });
    // Asked a second time because the answer depends on where he stands: a few steps on, CAIRN1
    // has taken the place of CAIRN2 as the nearest.
    SniffOut(pilot, "CAIRN1", "three cairns");
    pilot.TakePicture("sw-02-ivy");
    ClimbWallTo(pilot, "Ivy");
    pilot.WalkTo(at(-8.4f));
    AwaitSheepOnLine(pilot);
    JumpOnto(pilot, "Rope");
    pilot.TakePicture("sw-03-rope");
    BalanceTo(pilot, at(-5.3f));
    // A last small step towards the edge, from z = -5.3 to -5.18, so that the leap to the first
    // pole starts from a known place and not from wherever the balancing ended.
    pilot.WalkTo(at(-5.18f));
    JumpOnto(pilot, "FirstPole");
    pilot.TakePicture("sw-04-poles");
    SwingTo(pilot, "SecondPole");
    SwingTo(pilot, "Ledge");
    ClimbLedgeTo(pilot, "Ledge");
    TouchCairn(pilot, CairnPlaces[0]);
    pilot.TakePicture("sw-05-cairn");
    Follow(pilot, { at(-3.2f), { 2, 0, -3.4f }, { 0.1f, 0, -6 }, { -0.3f, 0, Stack.z } });
}

// Takes two flights, and each uses up its own thistledown: NearDown carries him to the cairn in
// the middle of the gully, FarDown back out. The text "1/3" at the beginning holds only if
// ClimbTors has had its cairn counted.
void CrossGully(Pilot& pilot)
{
    SniffOut(pilot, "CAIRN2", "1/3");
    PickUp(pilot, "NearDown");
    // He runs through this point without halting, so that he goes over the edge at speed and the
    // flight begins. A goal that he stops at would leave him standing on the brink.
    pilot.RunThrough(Stack + Vec3f{ 1.9f, 0, 0 });
    pilot.TakePicture("sw-06-gully");
    FlyTo(pilot, Stack + Vec3f{ 0.3f, 0, 0 });
    Follow(pilot, { Stack + Vec3f{ 0.2f, 0, -0.35f } });
    TouchCairn(pilot, CairnPlaces[1]);
    PickUp(pilot, "FarDown");
    // GullyRadius is measured from Stack, so 0.9 more puts the landing on firm ground beyond the
    // rim. A shorter flight would end in the gully, which costs a life.
    FlyTo(pilot, Stack + Vec3f{ GullyRadius + 0.9f, 0, 0.3f });
    Follow(pilot, { { -0.2f, 0, -7 }, { 0, 0, LaneZ }, { -1.6f, 0, LaneZ } });
}

// The third cairn lies beyond the nettles along LaneZ, which sting whoever goes there on foot;
// hence the ball. He mounts it on the near side, rolls towards falling x and hops off on the far
// side. With that cairn the first mission is won, and the scene SLIDEOPEN follows.
void RollOverNettles(Pilot& pilot)
{
    MountBall(pilot, "NearBall");
    RollTo(pilot, { -4, 0, LaneZ });
    pilot.TakePicture("sw-07-nettles");
    RollTo(pilot, { -6.8f, 0, LaneZ });
    LeaveBall(pilot, { -1, 0, 0 });
    SniffOut(pilot, CairnPlaces[2], "2/3");
    WinMission(pilot, "MISSION_GOTO1", { CairnPlaces[2] });
    WatchWhatFollows(pilot, "SLIDEOPEN");
    // The text of the third cairn must not still stand there, or come up late, once the scene is
    // over.
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::Not(testing::HasSubstr("Counted!"))) << "that was before the scene";
}

// The way back over the same nettles, now with the ball on the far side. He ends a little beyond
// LaneZ, on the side of the slide's gate.
void RollBack(Pilot& pilot)
{
    MountBall(pilot, "FarBall");
    // Four short legs with rising x, from -6.8 to -2.9, in place of one long one. The ball is so
    // brought back to the middle of the lane several times before it has strayed far into the
    // nettles.
    for (const float x : { -6.8f, -6.0f, -4.5f, -2.9f })
        RollTo(pilot, { x, 0, LaneZ }, 0.25f);
    LeaveBall(pilot, { 1, 0, 0.5f });
    Follow(pilot, { { -1.6f, 0, LaneZ + 0.6f }, { 0, 0, LaneZ + 0.6f } });
}

/// Where the wisp flies, and the stars are.
void SteerDownSlide(Pilot& pilot)
{
    // Sets the controls for one frame only. It is meant to be handed to Until, or called once
    // before each RunFrame, and must not wait for anything itself.
    SlideAlong(pilot, OnSlideWay);
}

// Needs the mission of the cairns won, since the nose has to lead to the slide. The ride is cut in
// two at z = 9 only for the picture; both halves steer alike, and the end is read from the
// mission's record, not from his position.
void SlideDown(Pilot& pilot)
{
    FollowNose(pilot, "MISSION_GLISSADE1", "above the peat slide");
    BeginMission(pilot, "MISSION_GLISSADE1");
    const auto steer = [&] { SteerDownSlide(pilot); };
    pilot.Until(
        "slide half way", [&] { return pilot.GetPosition().z > 9; }, 25, steer);
    pilot.TakePicture("sw-08-slide");
    pilot.Until(
        "slide to the flags", [&] { return GetRecord("MISSION_GLISSADE1").IsWon(); }, 35, steer);
    WinMission(pilot, "MISSION_GLISSADE1", { { 0, 0, SlideTo + 1.2f } });
    WaitForControl(pilot);
}

// Gathers the four panes in a fixed order: the reeds, the pool, the mud heap, the hut's top. The
// texts depend on it, as "0/4" is expected before the first and "3/4" before the last. The fourth
// wins the mission, and BECKOPEN follows.
void GatherPanes(Pilot& pilot)
{
    // The stone lies 0.72 from the pool's centre towards rising x, and the kerb 0.12 outside the
    // rim on the same side. The three places are thus in one line, and he can go in and out again
    // by the same leaps.
    const Vec3f pool = Pool.GetCentre(), stone = pool + Vec3f{ 0.72f, 0, 0 }, kerb{ Pool.Max.x + 0.12f, 0, pool.z };

    BeginMission(pilot, "MISSION_COLLECTTRIGGER1");
    Follow(pilot, { { 0.3f, 0, 28 } });
    pilot.GetPad().Rest();
    pilot.Wait(0.5f);  // two are nearly as far: while he still slides on, the nearest may change
    // Takes whatever target the nose has by now instead of naming a pane, because two are nearly
    // equally near.
    SniffOut(pilot, *Smell_G::FindTarget(), "0/4");
    Follow(pilot, { { 0, 0, 26.8f }, { -3.8f, 0, Reeds.z }, Reeds, { -0.4f, 0, 27 }, { -0.3f, 0, pool.z } });
    pilot.WalkTo(kerb);
    pilot.TakePicture("sw-09-pool");
    // In over the stone to the pane in the middle, then out the same way. He waits until he stands
    // after every leap; a leap begun with speed left from the last one could carry him past the
    // small stone into the water.
    for (const Vec3f& step : { stone, pool, stone, kerb }) {
        pilot.DoubleJumpTo(step);
        pilot.WaitFor(State::Wait);
    }

    // The mud heap can't be cleared by hand: the lever lets the water out, and the scene WASHED
    // shows it washing the heap away. He has to stand beside the lever, 0.2 off, for the key to
    // take it.
    Follow(pilot, { { 0, 0, 30.9f }, pilot.Locate("SPOUT_LEVER") + Vec3f{ 0.2f, 0, 0 } });
    pilot.Press(Key::Context);
    WaitForScene(pilot, "WASHED");
    pilot.Wait(1.6f);
    pilot.TakePicture("sw-10-spout");
    pilot.Until("see the mud go", [&] { return !IsThere(pilot, "MUD_HEAP"); });
    // The heap has to vanish while the scene still runs. Had it ended before, he would miss what
    // his push has done.
    EXPECT_TRUE(GetScene()) << "he is shown it";
    WaitForControl(pilot);
    Follow(pilot, { Mud, { 0.6f, 0, 30.6f } });

    SniffOut(pilot, HutTop, "3/4");
    pilot.WalkTo(Hut + Vec3f{ -1.5f, 0, 0 });
    pilot.TakePicture("sw-11-hut");
    SpringTo(pilot, "IT_TOADSTOOL", Hut + Vec3f{ -0.3f, 0, 0 });
    WinMission(pilot, "MISSION_COLLECTTRIGGER1", { Hut });
    WatchWhatFollows(pilot, "BECKOPEN");
    Follow(pilot, { Hut + Vec3f{ -0.5f, 0, -1.2f }, { 0, 0, 30 }, { 0, 0, 31.6f } });
}

/// Downstream from wherever he is, stroking hard.
void PaddleUntil(Pilot& pilot, const Valley& beck, const Pilot::Condition& isEnough)
{
    // Points less than this ahead of him are left out of the way. With him at x = 10, the first
    // one kept lies beyond x = 11, so he doesn't turn round for a point he is about to pass. The
    // test on x works because the becks run towards rising x.
    constexpr float lookAhead = 1;

    // The way is laid out once per call, from where he is at that time. After a stop, or when he
    // was put somewhere else, a new call is needed to lay it afresh.
    const BeckLine     line = beck.GetLine();
    std::vector<Vec3f> way;
    for (float along = 0; along < line.GetLength(); ++along)
        if (const Vec3f place = line.At(along, &beck == &Beck ? GetRaftWay(along, false) : GetCalmDreamWay(along));
            place.x > pilot.GetPosition().x + lookAhead)
            way.push_back(place);
    PaddleAlong(pilot, way, isEnough);
}

/// The end of a ride, so far above the bridge.
Vec3f GetFlags(const Valley& beck, float aboveBridge)
{
    // Counts back from the end of the line: with a length of 40 and 3 above the bridge, it is the
    // point at 37.
    return beck.GetLine().At(beck.GetLine().GetLength() - aboveBridge);
}

// Ends in the next level, but doesn't wait until he can be moved there. RideToInn uses it for its
// last ride, where saving follows at once.
void RideToFlags(Pilot& pilot, const Valley& beck, const std::string& mission, std::string_view nextLevel)
{
    const MissionRecord& record = GetRecord(mission);
    // Either sign ends the paddling, because the level may change in the same stretch in which the
    // mission is won. Only then does the second wait, which no longer steers, see the change
    // through.
    PaddleUntil(pilot, beck, [&] { return record.IsWon() || IsIn(nextLevel); });
    pilot.Until("come to " + std::string(nextLevel), [&] { return IsIn(nextLevel); });
}

// The same ride with a wait for control at its end. The limit of 60 covers the loading and the
// films between the two levels.
void RideToEnd(Pilot& pilot, const Valley& beck, const std::string& mission, std::string_view nextLevel)
{
    RideToFlags(pilot, beck, mission, nextLevel);
    WaitForControl(pilot, 60);
}

/// With pictures of the ride, and of what is seen at its end.
void RideHalfWay(Pilot& pilot, const Valley& beck, const std::string& picture)
{
    // Both halves call PaddleUntil, and the second lays out its way from where the first picture
    // was taken. He is left 5.5 before the end, still afloat, so one of the functions that finish
    // the ride has to follow.
    PaddleUntil(pilot, beck, [&] { return pilot.GetPosition().x > beck.From + 8; });
    pilot.TakePicture(picture);
    PaddleUntil(pilot, beck, [&] { return pilot.GetPosition().x > beck.To - 5.5f; });
    pilot.TakePicture(picture + "-end");
}

// The three missions are those that PlayMoor wins on its way here. He begins half a step before
// the gate, so that the mark of the ride is close by.
void SkipToRaft(Pilot& pilot)
{
    SkipTo(pilot, BeckGate - K_ForwardAxis * 0.5f, { "MISSION_GOTO1", "MISSION_GLISSADE1", "MISSION_COLLECTTRIGGER1" });
    BeginMission(pilot, "MISSION_RAFT1");
}

/// What isn't free is bought by the first choice, and started by the second one.
void PlayFromShop(Pilot& pilot, const std::string& game, std::string_view level)
{
    // After one game the shop is still open, and the way through the main menu would wait for a
    // dialog that doesn't come.
    if (GetDialogName() != "SHOP") {  // where the last one has ended
        WaitForDialog(pilot, "MAIN");
        Choose(pilot, "Extras");
        Choose(pilot, "Games");
    }
    Choose(pilot, game);
    // A question comes only for a game that isn't his yet. "Yes" leaves him in the shop, so the
    // same entry has to be chosen once more to start it.
    if (GetDialogName() == "QUESTION") {
        Choose(pilot, "Yes");
        Choose(pilot, game);
    }
    pilot.Until("come to " + std::string(level), [&] { return IsIn(level); });
    WaitForControl(pilot, 60);
}

// For rides that begin again. What he does meanwhile is up to the caller, through the function
// that is run while waiting, so that one may drift and another go on ashore.
void WaitUntilBackAboard(Pilot& pilot, const Valley& beck, const std::function<void()>& doing)
{
    // The place on the line where a new ride begins. The state alone wouldn't do for the wait
    // below: he may still be on the raft while he drifts, long before he is put back.
    const Vec3f mooring = beck.GetLine().At(2.5f);
    pilot.Until(
        "be put back on the raft", [&] { return pilot.GetState() == State::Raft && pilot.GetDistanceTo(mooring) < 0.5f; }, 60, doing);
    WaitForControl(pilot);
}

}  // namespace

// The legs have to come in this order. Each one checks texts such as "1/3" or "2/3" that the one
// before has brought about, and starts from the place where that one ended. He ends near the
// beck's gate with three missions won, which is where RideToInn goes on.
void PlayMoor(Pilot& pilot)
{
    WaitForControl(pilot, 60);
    pilot.TakePicture("sw-01-start");
    ClimbTors(pilot);
    CrossGully(pilot);
    RollOverNettles(pilot);
    RollBack(pilot);
    SlideDown(pilot);
    GatherPanes(pilot);
}

void SaveOnMoor(Pilot& pilot)
{
    SaveAt(pilot, Lantern);
}

// Goes through two level changes, from the moor to DREAM and on to KN. In both rides the way is
// asked before paddling, then pictures are taken, and only then is the ride finished; the first
// end waits for control, the second saves and goes on.
void RideToInn(Pilot& pilot)
{
    FollowNose(pilot, "MISSION_RAFT1", "A raft waits");
    BeginMission(pilot, "MISSION_RAFT1");
    AskTheWay(pilot, GetFlags(Beck, BeckGoal), "Keep up with the wisp");
    RideHalfWay(pilot, Beck, "sw-12-raft");
    RideToEnd(pilot, Beck, "MISSION_RAFT1", "DREAM");
    AskTheWay(pilot, GetFlags(DreamBeck, DreamStart), "to the yellow flags");
    RideHalfWay(pilot, DreamBeck, "sw-13-dream");
    RideToFlags(pilot, DreamBeck, "MISSION_DREAM1", "KN");
    SaveAndGoOn(pilot);
}

TEST(Sheepwash, HasMoreToDoForWhoPlaysItAgain)
{
    Pilot pilot(OnTheMoor);
    // With all four missions of the moor listed nothing is left to win, yet the nose still has to
    // name a goal: the yard, with the hint at the hidden stars.
    SkipTo(pilot, { 0, Tops, -8 }, { "MISSION_GOTO1", "MISSION_GLISSADE1", "MISSION_COLLECTTRIGGER1", "MISSION_RAFT1" });
    AskTheWay(pilot, "YARD", "The hidden stars");
}

// Runs against the same tor from its two ends, steeply and at a slant, lets go and looks where the
// camera has come to rest. It must be above the ground he stands on and not right upon him.
TEST(Sheepwash, TheEyeStaysBehindWhoStandsRightBesideATor)
{
    constexpr float patience = 1.5f, near = 0.25f;
    constexpr Vec2f ways[] = { { 0.3f, 1 }, { 0.3f, -1 }, { 1, 1 }, { 1, -1 } };

    Pilot pilot(OnTheMoor);
    for (const Vec2f& way : ways) {
        // The start lies on the far side from where he will push: with way.y = 1 it is z = -6.15
        // and he runs towards rising z, with -1 it is -4.95 and he runs back.
        SkipTo(pilot, { TorsX - 0.85f, Tops, -5.55f - 0.6f * way.y });
        // The end is worked out once, when the condition is made, and ends the run after 1.5
        // seconds. The limit of twice that is never what stops it, as a run into the limit would
        // count as a failure.
        pilot.Until(
            "run against the stones", [&, end = pilot.GetTime() + patience] { return pilot.GetTime() > end; }, 2 * patience,
            [&] {
                pilot.Steer(FlatDirection({ way.x, 0, way.y }));
            });
        pilot.GetPad().Rest();
        pilot.Wait(patience);
        // The difference of the addresses is the index from 0 to 3. It depends on the loop taking
        // its elements by reference; a copy would have an address of its own.
        pilot.TakePicture("moor-beside-tor-" + std::to_string(&way - ways));
        const Vec3f from = pilot.GetEye() - pilot.GetPosition();
        EXPECT_GT(from.y, 0) << way.x << " " << way.y;
        EXPECT_GT(from.GetNorm(), near) << way.x << " " << way.y;
    }
}

// Compares the camera's height with the eaves after he has dropped off the roof on two sides. An
// eye that stays up there would look at him across the roof.
TEST(Sheepwash, TheEyeComesDownAfterWhoHasRunOffTheHut)
{
    constexpr CameraCommand anew{ .Snap = true };
    constexpr float         eaves = 0.68f;

    Pilot pilot(OnTheMoor);
    for (const Vec3f& way : { Vec3f{ -1, 0, 0.25f }, -K_ForwardAxis }) {
        SkipTo(pilot, HutTop);
        // The view is set to look the way he will run, and then told to snap there. Otherwise the
        // second round would begin with the camera where the first one has left it.
        CameraOf(pilot).BeginFrom(way);
        CameraOf(pilot).SendCommand(CameraOrder::FollowPlayer, anew);
        pilot.Wait(0.5f);
        pilot.Until(
            "drop off its roof", [&] { return pilot.GetPosition().y < eaves; }, 5, [&] { pilot.Steer(way); });
        pilot.GetPad().Rest();
        pilot.Wait(2);
        EXPECT_LT(pilot.GetEye().y, eaves);
        // Both his feet and a point 0.27 above them have to be in the picture, so that he is seen
        // whole and not cut off at the edge.
        EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition()) && IsOnScreen(pilot, pilot.GetPosition() + K_UpAxis * 0.27f));
    }
}

/// Has it throw him that way, and holds the stick until he comes down.
void FlyOnFrom(Pilot& pilot, const Vec3f& spring, const Vec3f& way)
{
    // So far before the spring he is set down, opposite to the way he will fly. With the key for
    // jumping held he then runs over it and is thrown in the direction he steers.
    constexpr float runUp = 0.6f;

    pilot.GetPad().Rest();
    pilot.GetMover().TeleportOriented(spring - way * runUp, {});
    pilot.Wait(0.3f);
    pilot.Hold(Key::Jump);
    const auto runOn = [&] { pilot.Steer(way); };
    // The state and the air are both asked for, because the state may begin while he still touches
    // the ground. The next wait, for his landing, would then be over before he has flown.
    pilot.Until(
        "be thrown", [&] { return pilot.GetState() == State::BumpersJump && !pilot.IsOnGround(); }, 3, runOn);
    pilot.Release(Key::Jump);
    pilot.Until(
        "come down", [&] { return pilot.IsOnGround(); }, 3, runOn);
}

TEST(Sheepwash, TheToadstoolThrowsWhoRunsOnOntoTheHutOrThePeatBesideIt)
{
    // Higher than the ground by the pool and lower than the places he may come down on. Whoever
    // falls short lands at about Bottom and fails.
    constexpr float atLeast = Bottom + 0.55f;

    Pilot       pilot(OnTheMoor);
    const Vec3f stool = Hut + Vec3f{ -1.1f, 0, 0 };
    SkipTo(pilot, stool - K_SideAxis, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
    // The directions turn from straight along z through the diagonal to back past the hut. The
    // first element has to spell out its type, as a list of bare braces gives the loop nothing to
    // deduce one from.
    for (const Vec2f& on : { Vec2f{ 0, 1 }, { 0.5f, 1 }, { 1, 1 }, { 1, 0 }, { 1, -0.7f } }) {
        const Vec3f way = FlatDirection({ on.x, 0, on.y });
        FlyOnFrom(pilot, stool, way);
        EXPECT_GT(pilot.GetPosition().y, atLeast) << on.x << " " << on.y;
    }
}

// He starts on the ground 1.4 before the first boulder and has 6 seconds to get up, by nothing but
// running at it and jumping now and then.
TEST(Sheepwash, WhoMissesTheCragsSecondSpoonGetsBackOntoTheFirstBoulder)
{
    const Vec3f& top = CragRocks[0].Landing;

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, GetLand().On(top.x, top.z - 1.4f), { "MISSION_GOTO1", "MISSION_GLISSADE1" });
    pilot.Until(
        "be up there", [&] { return pilot.IsOnGround() && pilot.GetPosition().y > top.y - 0.02f; }, 6,
        [&] {
            pilot.SteerTo(top);
            // Holds the key for the first 0.2 of each 0.8 seconds. At 1.7 the remainder is 0.1 and
            // the key is down, at 2.0 it is 0.4 and the key is up. A key held all the time would
            // give a single jump instead of repeated tries.
            pilot.GetPad().Hold(Key::Jump, std::fmod(pilot.GetTime(), 0.8f) < 0.2f);
        });
}

// Goes up from the spoon by three landings and back down with the last spoon. The middle flight
// needs the stick, the other two have to succeed with the hands off it, and no life may be lost on
// the round.
TEST(Sheepwash, FromSpoonToSpoonWhoSteersInTheAirGetsUpToTheGoldenPlumsAndBack)
{
    const auto& [first, next, crag] = CragRocks;

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, CragSpoon + K_ForwardAxis * 0.6f, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
    const auto jumpOnto = [&](const Vec3f& spoon) {
        // Walks to a point 0.55 from the spoon on the side he already stands, so that the run-up
        // leads straight at it and he doesn't step upon it too early.
        pilot.WalkTo(spoon + FlatDirection(pilot.GetPosition() - spoon) * 0.55f);
        pilot.Hold(Key::Jump);
        pilot.Until(
            "be thrown", [&] { return pilot.GetState() == State::BumpersJump; }, 4, [&] { pilot.SteerTo(spoon); });
        pilot.Release(Key::Jump);
        pilot.GetPad().Rest();
    };
    // The landing counts only if he is on the ground near the rock's landing place. Height isn't
    // asked for separately. With steers he pushes to one side all the while, else the pad rests
    // and the throw alone must bring him there.
    const auto landOn = [&](const CragRock& rock, bool steers) {
        pilot.Until(
            "land there", [&] { return pilot.IsOnGround() && pilot.GetDistanceTo(rock.Landing) < 0.35f; }, 5,
            [&] { steers ? pilot.GetPad().SetStick(-1, 0) : pilot.GetPad().Rest(); });
    };
    jumpOnto(CragSpoon);
    landOn(first, false);
    landOn(next, true);
    // Lets go before the third flight, as the stick from the second would otherwise push him on
    // until the next wait sets it.
    pilot.GetPad().Rest();
    landOn(crag, false);
    pilot.WaitFor(State::Wait);
    pilot.TakePicture("sw-crag");
    jumpOnto(pilot.Locate("LastSpoon"));
    pilot.Until("be back by the pool", [&] { return pilot.IsOnGround() && pilot.GetPosition().y < Bottom + 0.1f; });
    EXPECT_EQ(pilot.GetLifeLost(), 0);
    ExpectViewToStay(pilot, false);
}

TEST(Sheepwash, WhoHoldsTheStickIsThrownOntoASmallRockAndHasTimeToLetGo)
{
    // The time a player needs to notice that he has landed. He goes on pushing for so long and
    // must still be on the rock afterwards.
    constexpr float notices = 0.2f;

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, LookoutSpring - K_ForwardAxis);
    for (const float aside : { -0.3f, 0.0f, 0.3f }) {
        // The direction to the rock, turned by up to 0.3 radians, about 17 degrees, to either
        // side. Whoever aims that badly must still land on it.
        const Vec3f way = Quat::SetAxisAngle(aside, K_UpAxis).RotateVec3(FlatDirection(Lookout - LookoutSpring));
        FlyOnFrom(pilot, LookoutSpring, way);
        for (const float end = pilot.GetTime() + notices; pilot.GetTime() < end; pilot.RunFrame())
            pilot.Steer(way);
        EXPECT_NEAR(pilot.GetPosition().y, Tops + LookoutSize.y, 0.05f) << aside;
    }
}

// Drops him off the roof to five sides, slowly and at a full run, and looks where he lands. Slow
// steps matter because they bring him down closest to the wall, where the camera has least room.
TEST(Sheepwash, WhoGetsOffTheHutComesDownWhereHeIsSeenFromHeadToFoot)
{
    constexpr float head = 0.27f;

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, HutTop, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
    for (const Vec3f& way : { Vec3f{ 1, 0, 0 }, { 1, 0, 0.6f }, { -0.6f, 0, -1 }, { 0, 0, -1 }, { -1, 0, -0.4f } })
        for (const float speed : { 0.4f, 1.0f }) {
            pilot.GetPad().Rest();
            // Puts him back on the roof for each round without starting the game again. The short
            // wait lets him settle there before he runs.
            pilot.GetMover().TeleportOriented(HutTop, {});
            pilot.Wait(0.3f);
            pilot.Until(
                "drop off its roof", [&] { return pilot.GetPosition().y < Bottom + 0.3f; }, 6,
                [&] { pilot.Steer(FlatDirection(way) * speed); });
            pilot.GetPad().Rest();
            pilot.Wait(1);
            const Vec3f place = pilot.GetPosition(), off = place - Hut;
            // The larger of the two distances measures from a square hut: an offset of 0.2 and
            // -1.1 counts as 1.1. It has to leave ViewsRoom between the wall and him.
            EXPECT_GT(std::max(std::abs(off.x), std::abs(off.z)), HutHalf + ViewsRoom) << way.x << " " << way.z;
            EXPECT_TRUE(IsOnScreen(pilot, place) && IsOnScreen(pilot, place + K_UpAxis * head)) << way.x << " " << way.z;
        }
}

// Comes back to the finished moor from the list of levels. Then his nose has to lead to something
// still uncollected there, and the way out asks him first: "No" lets him stay, and "Yes" takes him
// to the yard.
TEST(Sheepwash, WhoChoosesItFromTheListIsLedToItsStarsAndAskedBeforeHeLeaves)
{
    constexpr Vec3f beforeArch{ 0, Tops, -9.8f }, arch{ 0, Tops, -11.2f };

    Pilot      pilot(OnTheMoor);
    // Runs into the arch until the question is there, then zeroes the stick. With the stick still
    // pushed he would go on through the arch as soon as the question is answered.
    const auto goOut = [&] {
        pilot.Until(
            "be asked", [] { return GetDialogName() == "YESNO"; }, 10, [&] { pilot.SteerTo(arch); });
        pilot.Steer({});
    };
    SkipTo(pilot, { 0, Tops, -8 }, { "MISSION_GOTO1", "MISSION_GLISSADE1", "MISSION_COLLECTTRIGGER1", "MISSION_RAFT1" });
    // Saved first and then left, so that the menu starts from a game in which the moor is already
    // behind him.
    pilot.Command("Save");
    pilot.Command("BackToMenu");
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "Levels");
    Choose(pilot, "The Sheepwash");
    pilot.Until("be back on the moor", [&] { return IsIn("SW") && pilot.HasHero(); });
    WaitForControl(pilot, 60);
    const std::optional<Vec3f> mark = Smell_G::FindTarget();
    // The mark must lie on the home of an item that is worth saving and not yet collected. The
    // optional is tested first, so a missing mark fails here and isn't read in the search.
    EXPECT_TRUE(mark && std::ranges::any_of(IT_COLLECT_G::GetAll(), [&](const IT_COLLECT_G* item) {
                    return item->NeedsSave() && !item->IsCollected() && Vec3f::Distance(item->GetHomePosition(), *mark) < 0.1f;
                }));
    AskTheWay(pilot, *mark, "still hidden here");

    pilot.WalkTo(beforeArch);
    goOut();
    Choose(pilot, "No");
    // Steps back out of the arch after "No". The next question comes from a fresh approach, and
    // between the two there must be no dialog.
    pilot.WalkTo(beforeArch);
    EXPECT_FALSE(GetDialog()) << "nobody asks who turns back";
    goOut();
    Choose(pilot, "Yes");
    pilot.Until("be in the yard", [&] { return IsIn("YARD") && pilot.HasHero(); });
    WaitForControl(pilot, 60);
    // The choice from the list must not outlive the visit; it is empty again once he has left for
    // the yard.
    EXPECT_FALSE(ScriptMgr().LevelAgent->ChosenLevel);
}

TEST(Sheepwash, TheNoseLeadsOffTheHutTowardsTheBeck)
{
    Pilot pilot(OnTheMoor);
    SkipTo(pilot, HutTop, { "MISSION_GOTO1", "MISSION_GLISSADE1", "MISSION_COLLECTTRIGGER1" });
    SniffOut(pilot, "MISSION_RAFT1", "A raft waits");
    const Vec3f place = pilot.GetPosition(), ahead = ScriptMgr().Smells->GetTrail().PointAhead(place);
    // The trail's next stretch, seen from the roof, must point to the gate within about 37
    // degrees, the angle whose cosine is 0.8. Heights are left out of it.
    EXPECT_GT(FlatDirection(ahead - place).DotProduct(FlatDirection(BeckGate - place)), 0.8f);
}

// Stands still in three places until something bites. Exactly one life may be gone then, so that a
// single bite doesn't take more.
TEST(Sheepwash, BitesWhoStaysWhereItsFoesLive)
{
    constexpr float patience = 10;

    Pilot pilot(OnTheMoor);
    for (const auto& [what, place] : { std::pair{ "the frog by the pool", Vec3f{ 1.6f, Bottom, 27.9f } },
                                       { "ticks by the wall", Vec3f{ -3.5f, Tops, 0.3f } },
                                       { "ticks behind their sign", Vec3f{ -2.35f, Tops, -0.5f } } }) {
        SkipTo(pilot, place);
        // Clears what was counted until now. Without it, a bite from the place before would
        // satisfy the wait at once.
        pilot.Forget();
        pilot.Until(
            std::string("be bitten by ") + what, [&] { return pilot.GetLifeLost() > 0; }, patience);
        EXPECT_EQ(pilot.GetLifeLost(), 1) << what;
    }
}

TEST(Sheepwash, TheFrogLeavesWhoStandsAtTheLanternInPeace)
{
    constexpr float patience = 8;

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { 1.6f, Bottom, 29.8f });
    // Waits until the frog is on the move before he walks to the lantern. If it still sat quietly,
    // eight peaceful seconds there would prove nothing.
    AwaitState(pilot, "FROG", State::Run);
    pilot.WalkTo(Lantern - Vec3f{ 0.5f, 0, 0 });
    pilot.Wait(patience);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST(Sheepwash, WhoRunsAtTheCameraIntoATorAndLetsGoThereIsSoonSeenFromTheSide)
{
    constexpr Vec3f betweenTors{ TorsX, Tops, -4.4f };

    Pilot pilot(OnTheMoor);
    // Starts between two tors, with the cairns already behind him, so that the view has stones on
    // either side when he lets go.
    SkipTo(pilot, betweenTors, { "MISSION_GOTO1" });
    ExpectSightAfterLettingGo(pilot, betweenTors, 0);
}

// Plays the whole way with one pilot and no skipping, and so also covers what the other tests jump
// over: the passage from one leg to the next. Errors are looked at once, at the end, for all three
// levels.
TEST(Sheepwash, IsPlayedToItsEnd)
{
    Pilot pilot(OnTheMoor);
    PlayMoor(pilot);
    RideToInn(pilot);
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

namespace {

/// Compares, a few times a second, where the radar points with where his nose leads, or led when he last stood somewhere.
class Wayfinder : public Pilot {
public:
    using Pilot::Pilot;

    // Empty as long as the two agreed. Otherwise it holds one line per disagreement with three
    // points: where he was, where the radar pointed and where the trail led.
    const std::string& GetContradictions() const { return Contradictions; }

protected:
    // Runs after every frame of whatever route is played, so an ordinary walk is checked on the
    // side. It reads the game and leaves the controls alone.
    void AfterFrame() override
    {
        // With a pause of 0.2 there are about five looks a second. The cosine 0.6 lets the two
        // directions differ by up to some 53 degrees.
        constexpr float pause = 0.2f, head = 0.2f, near = 0.5f, most = 0.6f;  // the last a cosine

        Pilot::AfterFrame();
        // Compares only while he is free to walk and the mission of the cairns has begun. The two
        // optionals below are read without a test, so a goal has to exist by then.
        if (!HasHero() || GetTime() < Next || GetDialog() || GetScene() || !FindMission("MISSION_GOTO1"))
            return;
        Next              = GetTime() + pause;
        const Vec3f place = GetPosition(), dot = *ScriptMgr().Smells->FindNextBend();
        // The trail is built anew only while he stands on something. In the air the last one stays
        // in use, since a path begun above the gully or between the poles would not be one he can
        // follow.
        if (GetMover().IsLanded())
            Trail.BuildPath(*GetHero().GetNode()->GetWorld(), place + K_UpAxis * head, *Smell_G::FindTarget());
        const Vec3f toDot = dot - place, ahead = Trail.PointAhead(place) - place;
        // Both points have to be more than 0.5 away. Closer ones give a direction that swings
        // round with each small step and would report contradictions that nobody sees.
        if (std::min(toDot.GetNormXZ(), ahead.GetNormXZ()) > near && FlatDirection(ahead).DotProduct(FlatDirection(toDot)) < most)
            Contradictions += "\n" + testing::PrintToString(std::array{ place, dot, place + ahead });
    }

private:
    // Kept from frame to frame because a flight is judged by the trail from which he took off.
    SmellTrail  Trail;
    float       Next = 0;
    std::string Contradictions;
};

}  // namespace

TEST(Sheepwash, TheRadarPointsWhereHisNoseLeadsOnTheTorsAndOverTheGullyToo)
{
    Wayfinder pilot(OnTheMoor);
    WaitForControl(pilot, 60);
    ClimbTors(pilot);
    CrossGully(pilot);
    // Compared with the empty text instead of a mere yes or no, so that a failure prints all the
    // places with their three points.
    EXPECT_EQ(pilot.GetContradictions(), "");
}

TEST(Sheepwash, TheRadarLeadsOnOverTheGullyWhereverHeTakesOff)
{
    constexpr float roughly = 0.5f;  // a cosine

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { -1.8f, Tops, Stack.z });
    PickUp(pilot, "NearDown");
    // Takes off askew, 1.2 to one side of the straight line to the cairn. The stop after 0.3
    // seconds is in the air, and the state is asserted, as the direction means little if he never
    // flew.
    pilot.RunThrough(Stack + Vec3f{ 2.4f, 0, -1.2f });
    pilot.Wait(0.3f);
    ASSERT_EQ(pilot.GetState(), State::Fly);
    const Vec3f place = pilot.GetPosition(), dot = *ScriptMgr().Smells->FindNextBend();
    // The cosine 0.5 allows 60 degrees to either side, so the dot may lead round a little but not
    // away from the cairn in the gully.
    EXPECT_GT(FlatDirection(dot - place).DotProduct(FlatDirection(Stack - place)), roughly);
}

TEST(Sheepwash, WhoFallsOffTheTorsIsStillLedToTheirCairn)
{
    // Beside the first spoon, where the way up begins. He starts on the first tor and runs down to
    // it.
    constexpr Vec3f besideSpoon{ FirstSpoon.x + 0.75f, 0, FirstSpoon.z - 0.13f };

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { TorsX, Tops + TorHeight, -8.7f });
    pilot.Until(
        "be back at the spoon", [&] { return pilot.GetDistanceTo(besideSpoon) < 0.15f; }, 8,
        [&] {
            pilot.SteerTo(besideSpoon);
            // Asked in every frame of the fall, as the goal might jump to another cairn for a
            // moment only. An assertion in here leaves this small function and not the whole test,
            // so further frames may add their own failures.
            ASSERT_LT(Vec3f::Distance(*Smell_G::FindTarget(), CairnPlaces[0]), 1) << pilot.GetPosition().x;
        });
    EXPECT_LT(pilot.GetPosition().y, Tops + 0.1f);
}

// Comes from the far side of the gully with the thistledown that lies there. StackRadius is the
// measure, so he has to land on the rock itself and not somewhere near it.
TEST(Sheepwash, WhoHasFlownPastTheCairnInTheGullyFliesBackToIt)
{
    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { -7.9f, Tops, -10 });
    PickUp(pilot, "DownBehind");
    FlyTo(pilot, Stack - Vec3f{ 0.2f, 0, 0 });
    EXPECT_LT(Vec3f::Distance(pilot.GetPosition(), Stack), StackRadius);
}

TEST(Sheepwash, WhoFliesOffTheSummitBackTheWayHeCameIsCarriedFarOverTheTors)
{
    Pilot pilot(OnTheMoor);
    SkipTo(pilot, CairnPlaces[0] + Vec3f{ 0.2f, 0, -0.4f });
    PickUp(pilot, "HighDown");
    FlyTo(pilot, { TorsX, Tops, -9.9f });
    // The rope spans about z = -8.4 to -5.3, so a landing before -8 means that he has flown back
    // over all of it.
    EXPECT_LT(pilot.GetPosition().z, -8);
}

TEST(Sheepwash, WhoFliesTowardsTheSlideBeforeItsGateIsOpenComesDownBeforeTheWallAndReadsWhy)
{
    constexpr float flies = 10;

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, CairnPlaces[0] + Vec3f{ 0.2f, 0, -0.4f });
    PickUp(pilot, "HighDown");
    // Remembers that the words were shown at any time of the flight. They may be gone again by the
    // end, when the checks are made.
    bool isTold = false;
    // Always lasts the full ten seconds, so that he doesn't merely land before the wall but also
    // runs against it. Only then do the checks of his place say that he couldn't get past.
    pilot.Until(
        "fly to the wall, and run on",
        [&, end = pilot.GetTime() + flies] {
            isTold |= ScriptMgr().Hud->GetInGameText().starts_with("The wind carries nobody");
            return pilot.GetTime() > end;
        },
        2 * flies,
        [&] {
            pilot.SteerTo({ -2, 0, SlideFrom });
        });
    EXPECT_LT(pilot.GetPosition().z, WallZ);
    EXPECT_LT(pilot.GetPosition().y, Tops + 0.1f) << "not upon the gate";
    EXPECT_TRUE(isTold);
}

// Plays the legs of PlayMoor with detours between them for the stars that lie off the way. It
// calls the legs one by one for that reason. A leg that ends elsewhere shifts the start of the
// detour after it.
TEST(Sheepwash, HasTwentyStarsWithinReach)
{
    Pilot pilot(OnTheMoor);
    WaitForControl(pilot, 60);
    Follow(pilot, { { 2, 0, -9.9f }, { 4.75f, 0, -9.9f }, { 4.75f, 0, -7 }, { 4.75f, 0, -9.9f } });
    Follow(pilot, { { 0, 0, -10.1f }, { -2.8f, 0, -10.5f }, { -5, 0, -10.58f }, { -7.7f, 0, -10.4f } });
    Follow(pilot, { { -5, 0, -10.58f }, { -2.8f, 0, -10.5f }, { 0, 0, -10.1f } });
    ClimbTors(pilot);
    CrossGully(pilot);
    RollOverNettles(pilot);
    // Done before RollBack, while he is still on the far side of the nettles; later he would have
    // to cross them once more.
    Follow(pilot, { { -8, 0, -1.9f }, { -7.7f, 0, LaneZ } });
    RollBack(pilot);
    Follow(pilot, { { 0, 0, WallZ }, { 0.8f, 0, WallZ + 0.3f } });  // clear of the mark
    Smash(pilot, Stashes[1]);
    SlideDown(pilot);
    AwaitMission(pilot, "MISSION_COLLECTTRIGGER1");
    // A second run from the top, this time by OnBoldWay. SlideDown has kept to OnSlideWay, and the
    // two part on the way, so one ride can't pass both.
    pilot.GetMover().TeleportOriented(OnSlide(SlideFrom + 0.3f) + K_UpAxis * 0.1f, {});
    pilot.Until(
        "leap over the bog, too", [&] { return pilot.GetPosition().z > SlideTo; }, 30, [&] { SlideAlong(pilot, OnBoldWay); });
    WaitForControl(pilot);
    Follow(pilot, { { 1.5f, 0, 27.2f }, { 4.5f, 0, 27.2f }, { 4.6f, 0, 28.8f } });
    Smash(pilot, Stashes[0]);
    Follow(pilot, { { 1.6f, 0, 29.8f }, { 1.6f, 0, 30.7f } });
    SpringTo(pilot, "IT_TOADSTOOL", Hut + Vec3f{ -1.4f, 0, 0 });
    TakeLastStar(pilot, { { -0.4f, 0, 30.6f }, { -3.5f, 0, 30.7f }, { -4.7f, 0, 31.7f } });
}

// First watches the opening scene to its end, with a picture every 3.5 seconds, and then starts
// the same level again.
TEST(Sheepwash, TheWispGreetsHimOnlyOnce)
{
    Pilot pilot(OnTheMoor);
    WaitForScene(pilot, "WISP");
    for (int shot = 1; GetScene(); ++shot) {
        pilot.Wait(3.5f);
        pilot.TakePicture("sw-wisp-" + std::to_string(shot));
    }
    WaitForControl(pilot);
    EXPECT_TRUE(FindMission("MISSION_GOTO1"));

    pilot.Command(OnTheMoor.Play);
    // The short limit is the check itself. Elsewhere the start gets up to 60 seconds; here control
    // has to come within 8, which leaves no room for another greeting.
    WaitForControl(pilot, 8);
}

// Sets him on a grid of places over the pasture and builds the trail from each. The trail must end
// at the mark, its first stretch must not run through anything solid, and from farther along it
// the same mark must still be chosen. Otherwise he would be led back and forth between two goals.
TEST(Sheepwash, HisNoseLeadsRoundWhatIsSolidFromEverywhereAndNeverChangesItsMindOnTheWay)
{
    constexpr float mesh = 0.7f, room = 0.33f, nose = 0.2f, flat = 0.1f, highest = 3;  // nobody stands nearer to a wall; of all rocks
    constexpr float reach = 1.5f, stride = 0.2f, clear = 0.6f;                         // cairns and marks are solid themselves
    constexpr Vec3f overSigns{ 0, 0.2f, 0 };

    Pilot pilot(OnTheMoor);
    WaitForControl(pilot, 60);
    World_K&   world   = *pilot.GetHero().GetNode()->GetWorld();
    // Moves the node itself without running a frame, so he neither falls nor walks. This makes
    // hundreds of places quick to try, as the target and the trail are worked out from where the
    // node is.
    const auto standAt = [&](const Vec3f& place) {
        pilot.GetHero().GetNode()->SetWorldPosition(place);
        pilot.GetHero().GetNode()->UpdateTransform();
    };
    int places = 0;
    // Twice over the field: first up to the wall, with the cairns as goals, then with the gate
    // open and the cairns done, down to the beck's gate. The skip before the second round changes
    // the game, so the order can't be turned round.
    for (const bool isGateOpen : { false, true }) {
        if (isGateOpen)
            SkipTo(pilot, OnSlide(0), { "MISSION_GOTO1" });
        for (float x = -8; x < 5; x += mesh) {
            for (float z = -10.7f; z < (isGateOpen ? BeckGate.z : WallZ); z += mesh) {
                const Vec3f place = GetLand().On(x, z) + K_UpAxis * nose;
                // Leaves out places where nobody can stand or from which no walk begins: outside
                // the pasture or within 0.33 of its edge, in or under a rock, on the slide, in the
                // gully, and below the ground by the pool. The ray comes from 3 above, higher than
                // the rocks, so that it doesn't begin inside one.
                if (DistanceOutside(GetPasture(), x, z) > -room || IsSceneryBetween(&world, place + K_UpAxis * highest, place)
                    || GetWayToSlide(x, z) < SlideWidth || std::hypot(x - Stack.x, z - Stack.z) < GullyRadius + flat || place.y < Bottom
                    || (x > Hut.x && z > Stashes[0].Place.z - flat))  // that can be smashed
                    continue;
                standAt(place - K_UpAxis * nose);
                const std::optional<Vec3f> mark = Smell_G::FindTarget();
                ASSERT_TRUE(mark);
                SmellTrail trail;
                trail.BuildPath(world, place, *mark);
                const float length = trail.GetLength();
                const auto  where  = testing::PrintToString(std::pair(x, z));
                ASSERT_GT(length, 0) << where;
                EXPECT_LT(Vec3f::Distance(trail.GetPoint(1), *mark), 0.1f) << where;
                // Tests the trail in pieces of 0.2, up to 1.5 from him but no closer than 0.6 to
                // the mark. A trail of 1.4 is tested up to 0.8, one of 5 up to 1.5. The points are
                // raised by 0.2 so that low signs don't count.
                for (float along = stride; along < std::min(reach, length - clear); along += stride)
                    EXPECT_FALSE(IsSceneryBetween(&world, trail.GetPoint((along - stride) / length) + overSigns,
                                                  trail.GetPoint(along / length) + overSigns))
                        << where << " after " << along;
                // Puts him at 30, 60 and 90 percent of the way and asks again. The mark has to be
                // the same as at the start.
                for (const float share : { 0.3f, 0.6f, 0.9f }) {
                    const Vec3f there = trail.GetPoint(share);
                    // Looks 0.4 straight down from the trail. With nothing below there is no place
                    // to stand, and the nose isn't asked.
                    if (!IsSceneryBetween(&world, there, there - K_UpAxis * (2 * nose)))
                        continue;  // on the rope nobody stands
                    standAt(there - K_UpAxis * nose);
                    EXPECT_TRUE(Smell_G::FindTarget()->IsEqual(*mark)) << where << " at " << share << " of the way";
                }
                ++places;
            }
        }
    }
    // Keeps the rules above honest: if they ever left out nearly all places, the loops would pass
    // without having tried anything.
    EXPECT_GT(places, 300);
}

// Two ways to come back from below. A fall into the gully costs one life and ends on the tops with
// control; the catapult at the foot of the slide lifts him to its upper end for nothing.
TEST(Sheepwash, BringsHimBackFromTheGullyAndFromTheFootOfTheSlide)
{
    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { 0, Tops, Stack.z + 0.3f });
    pilot.Forget();
    Follow(pilot, { Stack + Vec3f{ 0, 0, 0.3f } }, [&] { return pilot.GetPosition().y < Tops - 1; });
    pilot.Until("be back on the tops", [&] {
        // Watched during the whole way back, because a wrong text might show only for a moment:
        // the gully has no nettles and must not be spoken of as if it had.
        EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::Not(testing::HasSubstr("nettles")));
        return pilot.GetPosition().y > Tops - 0.1f;
    });
    EXPECT_EQ(pilot.GetLifeLost(), 1);
    EXPECT_TRUE(HasControl(pilot));

    SkipTo(pilot, { 2.3f, Bottom, 27.05f });
    pilot.Forget();
    SpringTo(pilot, "IT_CATAPULT", OnSlide(0));
    EXPECT_NEAR(pilot.GetPosition().y, Tops, 0.05f);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST(Sheepwash, OneBlowStirsAllPuffballsThatLeanOnTheFirstBoulder)
{
    constexpr float before = 0.48f;

    Pilot pilot(OnTheMoor);
    WaitForControl(pilot, 60);
    // The boulders are stored flat, so the second number is the world's z.
    const Vec3f boulder{ Boulders[0].x, Tops, Boulders[0].y };
    // Stops 0.48 from the boulder's centre, on the side he comes from, close enough for one blow
    // with the key.
    pilot.WalkTo(boulder + FlatDirection(pilot.GetPosition() - boulder) * before);
    pilot.Press(Key::Context);
    pilot.Wait(0.3f);
    for (const char* name : { "PUFFBALL1", "PUFFBALL2", "PUFFBALL3" }) {
        const auto& puffball = GetAgent<AnimatedAgent_K>(pilot, name);
        // Compares the animation that now plays on the lowest layer with the one for being
        // stirred. All three must have it 0.3 seconds after the blow, which leaves no time to
        // strike them one after the other.
        EXPECT_TRUE(puffball.GetPlayAnim()->GetLayer(0).Anim == puffball.GetAnim(Anim::GangAgitated0)) << name;
    }
}

TEST(Sheepwash, WhoRunsFromTheStartIntoTheGullyIsBackBesideItsThistledown)
{
    constexpr float near = 1.2f;

    Pilot pilot(OnTheMoor);
    WaitForControl(pilot, 60);
    // The walk is cut short as soon as he is more than 1 below the tops, which is deep in the
    // gully. The goal at Stack itself isn't reached.
    Follow(pilot, { { -2, 0, -10.3f }, { -4, 0, -10.2f }, Stack }, [&] { return pilot.GetPosition().y < Tops - 1; });  // along the wall
    pilot.Until("be back on the tops", [&] { return pilot.GetPosition().y > Tops - 0.1f; });
    EXPECT_LT(pilot.GetDistanceTo("NearDown"), near);
}

TEST(Sheepwash, WhoMissesTheSlidesGateAndFallsIntoTheGullyIsBackBeforeTheGate)
{
    constexpr float near = 3;

    Pilot pilot(OnTheMoor);
    // Here the cairns are done already. That makes the difference from a fall on the way to them:
    // he must be put back near the gate, which he needs next, and not beside the thistledown.
    SkipTo(pilot, { -7.4f, Tops, LaneZ }, { "MISSION_GOTO1" });
    Follow(pilot, { { -2.6f, 0, LaneZ }, { -2.6f, 0, -4.7f }, { -3.4f, 0, -6.5f } }, [&] { return pilot.GetPosition().y < Tops - 1; });
    pilot.Until("be back on the tops", [&] { return pilot.GetPosition().y > Tops - 0.1f; });
    EXPECT_LT(pilot.GetDistanceTo({ 0, Tops, WallZ }), near);
}

TEST(Sheepwash, WhoStrikesTheMudIsToldOfTheLeverUntilHeHasPushedIt)
{
    Pilot pilot(OnTheMoor);
    SkipTo(pilot, Mud - Vec3f{ 0.2f, 0, 0.45f }, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
    // Waits until the text line is empty. Words left over from the start could otherwise hide
    // those that the blow brings up.
    pilot.Until(
        "be told nothing else", [] { return ScriptMgr().Hud->GetInGameText().empty(); }, 20);
    pilot.Press(Key::Context);
    pilot.Until(
        "be told", [] { return ScriptMgr().Hud->GetInGameText().starts_with("Push the lever"); }, 2);
    pilot.Wait(0.2f);
    pilot.GetMover().TeleportOriented(pilot.Locate("SPOUT_LEVER") + Vec3f{ 0.2f, 0, 0 }, {});
    pilot.Wait(0.1f);
    pilot.Press(Key::Context);
    WaitForScene(pilot, "WASHED");
    WaitForControl(pilot);
    pilot.Wait(0.2f);
    // Looks after the scene and a short while more, as the hint could return once the scene no
    // longer covers it.
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::Not(testing::StartsWith("Push the lever")));
}

TEST(Sheepwash, WhoRunsStraightToTheLeverIsNotToldOfItWhenTheMudIsGone)
{
    constexpr float toBeTold = 1;

    // The same lever, but without a blow at the mud first, so the hint was never asked for. It
    // must not come up late either, when the heap it speaks of has gone.
    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { 0.3f, Bottom, 28 }, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
    BeginMission(pilot, "MISSION_COLLECTTRIGGER1");
    Follow(pilot, { { 0, 0, 30.9f }, pilot.Locate("SPOUT_LEVER") + Vec3f{ 0.2f, 0, 0 } });
    pilot.Press(Key::Context);
    WaitForScene(pilot, "WASHED");
    WaitForControl(pilot);
    // Checks each frame for one second, because a text that only flashes up would be missed by a
    // single look.
    for (const float end = pilot.GetTime() + toBeTold; pilot.GetTime() < end; pilot.RunFrame())
        ASSERT_THAT(ScriptMgr().Hud->GetInGameText(), testing::Not(testing::StartsWith("Push the lever")));
}

// Tries two sides of the lever, each in a game of its own, since the first push has already washed
// the mud away. The proof is the scene: had the key opened a sign instead, WASHED would not begin.
TEST(Sheepwash, WhoLooksAtTheLeverFromAStepAwayPushesItAndReadsNoSign)
{
    for (const Vec3f& away : { Vec3f{ 0.3f, 0, 0 }, { 0, 0, -0.3f } }) {
        SCOPED_TRACE(testing::Message() << away.x << ", " << away.z);
        Pilot pilot(OnTheMoor);
        SkipTo(pilot, { 0.3f, Bottom, 28 }, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
        // Turned so that he looks from his place towards the lever: he stands at the offset away
        // from it, and faces the opposite of that.
        pilot.GetMover().TeleportOriented(pilot.Locate("SPOUT_LEVER") + away,
                                          Quat::SetAxisAngle(YawBetween(K_ForwardAxis, -away), K_UpAxis));
        pilot.Until(
            "have read the sign", [] { return ScriptMgr().Hud->GetInGameText().empty(); }, 20);
        pilot.Wait(1);
        pilot.Press(Key::Context);
        WaitForScene(pilot, "WASHED");
    }
}

// Starts on the rock in the gully and pushes on for two seconds in three directions. His height at
// the end tells that he hasn't gone over the edge, as a fall would take him down and then
// elsewhere.
TEST(Sheepwash, WhoRunsOnPastTheCairnInTheGullyIsStoppedAtTheEdge)
{
    Pilot pilot(OnTheMoor);
    for (const float aside : { -0.7f, 0.0f, 0.7f }) {
        SkipTo(pilot, Stack);
        pilot.Until(
            "try it for a while", [end = pilot.GetTime() + 2, &pilot] { return pilot.GetTime() > end; }, 3,
            [&] {
                pilot.Steer(FlatDirection({ -1, 0, aside }));
            });
        EXPECT_NEAR(pilot.GetPosition().y, Tops, 0.05f) << aside;
        pilot.GetPad().Rest();
    }
}

TEST(Sheepwash, WhoStillPushesOnAfterAClimbStaysUpOnTheTor)
{
    constexpr float longEnough = 3;

    Pilot      pilot(OnTheMoor);
    // Pushes forward for three full seconds. The time decides and not a place, since the point is
    // that nothing happens to him meanwhile.
    const auto pushOn = [&] {
        pilot.Until(
            "push on", [&, end = pilot.GetTime() + longEnough] { return pilot.GetTime() > end; }, 2 * longEnough,
            [&] { pilot.Steer(K_ForwardAxis); });
        pilot.GetPad().Rest();
    };
    // For the middle he just hangs for a while; for the ends he first climbs sideways for three
    // seconds, long enough to come to where the ivy stops. There the edge above is reached at a
    // corner.
    for (const float aside : { 0.0f, -1.0f, 1.0f }) {  // and at either end of the ivy
        SkipTo(pilot, { TorsX, Tops, -9.7f });
        pilot.Until(
            "take hold of the ivy", [&] { return pilot.GetState() == State::WallClimbWait; }, 3,
            [&] {
                // The key and the stick are both needed to take hold of the wall. The key is
                // released as soon as he hangs, and he climbs with the stick alone.
                pilot.Steer(K_ForwardAxis);
                pilot.Hold(Key::Context);
            });
        pilot.GetPad().SetStick(-aside, 0);
        pilot.Release(Key::Context);
        pilot.Wait(longEnough);
        pilot.GetPad().SetStick(0, 1);
        pilot.WaitFor(State::Wait);
        pushOn();
        EXPECT_NEAR(pilot.GetPosition().y, Tops + TorHeight, 0.05f) << aside;
    }
    // The same once more on the last tor, which is climbed by its ledge. There he has to stay
    // beside the cairn at its height.
    SkipTo(pilot, { TorsX, Tops + TorHeight, -3.3f });
    ClimbLedgeTo(pilot, "Ledge");
    pushOn();
    EXPECT_NEAR(pilot.GetPosition().y, CairnPlaces[0].y, 0.05f);
}

// From the very start a single jump is enough to be thrown up onto the first tor. It is played
// once with the stick let go and once with it held ahead, which must not push him over the far
// side.
TEST(Sheepwash, WhoOnlyJumpsAtTheStartIsThrownOntoTheTorsAndStaysUpThereWithTheKeyHeld)
{
    constexpr float afterwards = 2;

    for (const bool holdsOn : { false, true }) {
        Pilot pilot(OnTheMoor);
        WaitForControl(pilot, 60);
        pilot.Press(Key::Jump);
        pilot.WaitFor(State::BumpersJump, 4);
        pilot.GetPad().SetStick(0, holdsOn ? 1 : 0);
        pilot.Until(
            "land", [&] { return pilot.IsOnGround(); }, 4);
        pilot.Wait(afterwards);
        EXPECT_NEAR(pilot.GetPosition().y, Tops + TorHeight, 0.1f) << holdsOn;
        pilot.GetPad().Rest();
        pilot.Wait(1);
        // He sees the cairn to which the rope leads.
        const Vec3f cairn = FlatDirection(CairnPlaces[0] - pilot.GetPosition());
        // A cosine of 0.7 is about 45 degrees: turned so far at most, he still has the first cairn
        // before him.
        EXPECT_GT(pilot.GetMover().GetForwardXZ().DotProduct(cairn), 0.7f) << holdsOn;
    }
}

TEST(Sheepwash, WhoRunsOnFromTheRopeStopsBeforeThePolesAndCatchesThem)
{
    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { TorsX, Tops + TorHeight, -5.8f });
    // Stays pushed to the end. He must halt at the edge by himself during the two seconds, and the
    // jump that follows starts from there with the key still held, which is what brings him to the
    // pole.
    pilot.GetPad().SetStick(0, 1);
    pilot.Wait(2);
    EXPECT_NEAR(pilot.GetPosition().y, Tops + TorHeight, 0.1f);
    pilot.Press(Key::Jump);
    pilot.WaitFor(State::PoleLoop, 2);
}

TEST(Sheepwash, WhoTapsAtAnyTimeInTheAirCatchesThePoles)
{
    constexpr float tap = 0.1f, never = -1;

    Pilot      pilot(OnTheMoor);
    // Taps the key once, tapsAfter seconds from now, for 0.1 seconds. With never, which is -1,
    // that span is already over: at time 20 it would have been 19 to 19.1, so no tap comes.
    const auto catchPole = [&](const char* pole, float tapsAfter) {
        const float start = pilot.GetTime() + tapsAfter;
        pilot.Until(
            "catch the pole", [&] { return pilot.GetState() == State::PoleLoop; }, 1.5f,
            [&] { pilot.GetPad().Hold(Key::Context, pilot.GetTime() >= start && pilot.GetTime() < start + tap); });
        pilot.GetPad().Rest();
        EXPECT_LT(pilot.GetDistanceTo(pole), 0.1f);
    };
    // Jumps only while he hangs on the pole, with the key down for half of each 0.4 seconds. Once
    // he is off it the key stays up and he can come to rest on the ground.
    const auto getOff = [&] {
        pilot.Until(
            "get off", [&] { return pilot.GetState() == State::Wait; }, 8,
            [&] { pilot.GetPad().Hold(Key::Jump, pilot.GetState() == State::PoleLoop && std::fmod(pilot.GetTime(), 0.4f) < 0.2f); });
        pilot.GetPad().Rest();
    };
    // Three places to take off and three moments to tap give nine leaps. The places lie within
    // 0.15 of each other at the edge, so the run must pass them closely; hence the small
    // tolerance.
    for (const float takeOff : { -5.35f, -5.28f, -5.2f })
        for (const float tapsAfter : { 0.05f, 0.2f, 0.35f }) {
            SCOPED_TRACE(std::to_string(takeOff) + ", " + std::to_string(tapsAfter));
            SkipTo(pilot, { TorsX, Tops + TorHeight, -5.8f });
            pilot.RunThrough({ TorsX, 0, takeOff }, 0.04f);
            pilot.Press(Key::Jump);
            catchPole("FirstPole", tapsAfter);
            getOff();
        }
    for (const float tapsAfter : { never, 0.1f, 0.4f }) {
        SCOPED_TRACE(tapsAfter);
        SkipTo(pilot, { TorsX, Tops + TorHeight, -5.2f });
        JumpOnto(pilot, "FirstPole");
        pilot.Wait(0.5f);
        pilot.Press(Key::Jump);
        // With never, the tap comes before the leap, while he waits on the pole for the right
        // swing. It must neither be lost nor spoil the catch of the second pole.
        if (tapsAfter == never)
            pilot.Press(Key::Context);  // while he still waits for the swing
        pilot.WaitFor(State::PoleJump, 2);
        catchPole("SecondPole", tapsAfter);
        getOff();
    }
}

// Walks onto the rope as far as z = -7 and stands there until the sheep hits him. The blow must
// set him down on the first tor and not let him fall between the tors, and it costs no life.
TEST(Sheepwash, TheSheepOnTheLineThrowsWhoStandsInItsWayBackToTheNearEndOfTheRope)
{
    constexpr float inItsWay = -7;  // z
    constexpr Vec3f nearEnd{ TorsX, Tops + TorHeight, -8.4f };

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, nearEnd);
    JumpOnto(pilot, "Rope");
    pilot.Until(
        "be struck", [&] { return pilot.GetState() == State::Impact; }, 12,
        [&] {
            // Full speed before that point and none from there on, so that he waits on the rope
            // and isn't across before the sheep comes.
            pilot.Steer({ 0, 0, pilot.GetPosition().z < inItsWay ? 1.0f : 0.0f });
        });
    pilot.GetPad().Rest();
    pilot.WaitFor(State::Wait, 5);
    EXPECT_LT(pilot.GetDistanceTo(nearEnd), 0.4f);
    EXPECT_NEAR(pilot.GetPosition().y, nearEnd.y, 0.05f);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

/// The view comes round behind him meanwhile.
TEST(Sheepwash, WhoLeapsOntoTheRopeFromTheSideWalksOnWithTheKeyThatLedAlongIt)
{
    constexpr float beginsToWalk = 0.6f, patience = 7;  // seconds
    constexpr Vec3f onRope{ TorsX, 0, -7.5f };

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { TorsX - 0.45f, Tops + TorHeight, -8.25f });
    pilot.GetPad().SetCameraStick(1, 0);
    // Turns the camera until it looks across the rope, to within about 14 degrees. From this side
    // the stick pushed to the right leads along the rope.
    pilot.Until("the view stands across the rope", [&] { return LooksAlong(pilot, K_SideAxis) > 0.97f; });
    pilot.GetPad().Rest();
    AwaitSheepOnLine(pilot);
    pilot.GetPad().Hold(Key::Jump);
    // Steers by places and not by keys while he leaps, so that he lands on the rope whatever the
    // view does. The jump key is held until then.
    pilot.Until(
        "he is on the rope", [&] { return pilot.GetMover().IsHangingOnRope(); }, 1.5f, [&] { pilot.Steer(onRope - pilot.GetPosition()); });
    pilot.GetPad().Rest();
    pilot.Wait(beginsToWalk);

    // Sideways and not ahead, and never changed again. Although the camera comes round behind him
    // as he walks, the same push has to carry him to the other end.
    pilot.GetPad().SetStick(1, 0);
    pilot.Until(
        "he is across", [&] { return pilot.GetPosition().z > -6; }, patience);
    // His height shows that he has come over on the rope; on the ground he could also have passed
    // z = -6.
    EXPECT_GT(pilot.GetPosition().y, Tops + TorHeight - 0.1f);
}

TEST(Sheepwash, AToadstoolThrowsWhoFellBackOntoTheTors)
{
    constexpr Vec3f secondTor{ TorsX, Tops + TorHeight, -5.55f };

    Pilot pilot(OnTheMoor);
    WaitForControl(pilot, 60);
    // The toadstool isn't there at first. It appears only after he was up on the second tor, so
    // the test begins by showing that it is missing.
    EXPECT_FALSE(IsThere(pilot, "WayBackUp")) << "he hasn't been there";
    SkipTo(pilot, secondTor);
    // Off the side of the tor, down to the ground between the rocks. The check that follows makes
    // sure that he did fall and isn't still up there.
    Follow(pilot, { secondTor - Vec3f{ 1.5f, 0, -0.8f } });
    EXPECT_NEAR(pilot.GetPosition().y, Tops, 0.05f);
    pilot.WalkTo(pilot.Locate("WayBackUp") - Vec3f{ 0.45f, 0, 0 });
    AskTheWay(pilot, CairnPlaces[0], "three cairns");
    EXPECT_LT(Vec3f::GetDist2XZ(*ScriptMgr().Smells->FindNextBend(), WayBackUp), 1) << "it isn't the ivy that he is led to";
    // Thrown back to the very tor he fell from, so he needn't climb the ivy and cross the rope
    // again.
    SpringTo(pilot, "WayBackUp", secondTor);
    pilot.TakePicture("sw-way-back-up");
    EXPECT_NEAR(pilot.GetPosition().y, secondTor.y, 0.05f);
}

// Runs at the plant with the key for dashing held, from three sides. The distance is measured when
// the words appear and must still exceed 2, so that there is time to turn away. No dialog may stop
// him for it.
TEST(Sheepwash, HeIsWarnedOfTheSundewFromEverySideAlsoWhileHeDashesAndRunsOn)
{
    constexpr float inTime = 2;

    for (const Vec3f& from : { Vec3f{ 0.2f, Bottom, 26.9f }, { -3, Bottom, 24.8f }, { -4, Bottom, 31 } }) {
        Pilot pilot(OnTheMoor);
        SkipTo(pilot, from, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
        pilot.Hold(Key::Dash);
        pilot.Until(
            "be told", [] { return ScriptMgr().Hud->GetInGameText().find("red sundew") != std::string::npos; }, 10,
            [&] { pilot.SteerTo(Sundew); });
        EXPECT_FALSE(GetDialog());
        EXPECT_GT(pilot.GetDistanceTo(Sundew), inTime) << "from " << from.x << ", " << from.z;
        pilot.TakePicture("sw-sundew");
    }
}

TEST(Sheepwash, HisNoseLeadsToTheReedsPastTheSundewAndTheMussels)
{
    constexpr float stride = 0.3f, there = 0.5f;

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { 0.3f, Bottom, 26 }, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
    BeginMission(pilot, "MISSION_COLLECTTRIGGER1");
    // Has the other three panes collected first by setting him on each in turn. After that only
    // the one in the reeds is left, and the trail can lead nowhere else.
    for (const char* const other : { "PANE1", "PANE2", "PANE3" }) {
        pilot.GetMover().TeleportOriented(pilot.Locate(other), {});
        pilot.Wait(0.5f);
    }
    for (const Vec3f& from : { Vec3f{ 0, Bottom, SlideTo + 0.1f }, { -3.5f, Bottom, 24.9f }, { -4.86f, Bottom, 31.6f } }) {
        SCOPED_TRACE(testing::Message() << "from " << from.x << ", " << from.z);
        pilot.GetMover().TeleportOriented(from, {});
        pilot.GetHero().ResetCamera();
        pilot.Wait(0.3f);
        pilot.Forget();
        // The trail is the one he asks for with the key, as a player would. The camera is set anew
        // before, as he was moved and not walked there.
        pilot.Press(Key::Search, 0.3f);
        pilot.Wait(0.3f);
        const SmellTrail& trail = ScriptMgr().Smells->GetTrail();
        // Runs along the trail in steps of 0.3 and stops 0.5 before its end. With a length of 3
        // those are the points at 0.3 to 2.4. GetPoint wants a share from 0 to 1, hence the
        // division.
        for (float along = stride; along < trail.GetLength() - there; along += stride)
            pilot.RunThrough(trail.GetPoint(along / trail.GetLength()));
        EXPECT_LT(pilot.GetDistanceTo(Reeds), 2 * there);
        // The trail was followed exactly, so a lost life would mean that it leads through what
        // bites on the way.
        EXPECT_EQ(pilot.GetLifeLost(), 0);
    }
}

TEST(Sheepwash, HeIsWarnedOfTheAntsBeforeTheyBite)
{
    constexpr float inTime = 1.4f;

    const Vec3f half = AntLane / 2;
    // Three ways to the ants: straight on, round by one side, and past the foot of the tors. The
    // first goal of each is also where he is set down.
    for (const std::vector<Goal>& way : { std::vector<Goal>{ { 1.5f, 0, -6.9f }, Ants },
                                          { { 1.5f, 0, -4.4f }, { Ants.x, 0, -4.4f }, Ants },
                                          { { 2, 0, -9.5f }, { TorsX, 0, -9.6f }, { 4.75f, 0, -9.6f }, Ants } }) {
        Pilot pilot(OnTheMoor);
        SkipTo(pilot, { way[0].Place.x, Tops, way[0].Place.z });
        pilot.Forget();
        Follow(pilot, way, [] { return ScriptMgr().Hud->GetInGameText().starts_with("Ants!"); });
        const Vec3f away = pilot.GetPosition() - Ants;
        // The distance to the edge of their lane and not to its middle. With half sizes of 1 and
        // 2, a place 3 and 1 off is 2 beyond in x and 0 in z, which gives 2. Inside the lane it is
        // 0.
        EXPECT_GT(std::hypot(std::max(std::abs(away.x) - half.x, 0.0f), std::max(std::abs(away.z) - half.z, 0.0f)), inTime)
            << "from " << way[0].Place.x << ", " << way[0].Place.z;
        EXPECT_EQ(pilot.GetLifeLost(), 0);
    }
}

TEST(Sheepwash, HeIsWarnedOfThePoolBeforeItsRimFromBothSides)
{
    for (const Vec3f& from : { Vec3f{ -4.4f, Bottom, 26.8f }, { -2.3f, Bottom, 26.2f }, { 0.6f, Bottom, 29 } }) {
        Pilot pilot(OnTheMoor);
        SkipTo(pilot, { 0.3f, Bottom, 26 }, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
        BeginMission(pilot, "MISSION_COLLECTTRIGGER1");
        pilot.Command("SWitchEnemies");  // whom the frog attacks is told nothing
        // The second skip moves him to the side to be tried. The first was needed to begin the
        // mission at the bottom of the slide.
        SkipTo(pilot, from);
        pilot.Until(
            "have read of the sundew", [] { return ScriptMgr().Hud->GetInGameText().empty(); }, 10);
        // The point of the pool's rectangle nearest to his start, with the low x side moved out by
        // 0.2. Running there brings him to the rim by the shortest way.
        const Vec3f corner{ K_Clamp(from.x, Pool.Min.x - 0.2f, Pool.Max.x), 0, K_Clamp(from.z, Pool.Min.z, Pool.Max.z) };
        pilot.Until(
            "be told", [] { return ScriptMgr().Hud->GetInGameText().find("pool is deep") != std::string::npos; }, 6,
            [&] {
                // The key goes down and up five times a second, so that a dialog on the way is
                // read to its end. A key held down would count as one press.
                if (GetDialog())
                    pilot.GetPad().Hold(Key::A, std::fmod(pilot.GetTime(), 0.2f) < 0.1f);
                else
                    pilot.SteerTo(corner);
            });
        EXPECT_GT(pilot.GetDistanceTo(corner), 0.25f) << "from " << from.x << ", " << from.z;
    }
}

// Runs along all four sides of the pool in both directions, pushing slightly towards the water.
// The rim has to hold him, and he must still get ahead.
TEST(Sheepwash, WhoRunsAlongThePoolsRimAndGrazesItStaysDry)
{
    constexpr float onRim = 0.12f, grazes = 0.35f;

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { Pool.Max.x + onRim, Bottom, Pool.Max.z }, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
    const Vec3f corners[]{ { Pool.Max.x, Bottom, Pool.Max.z },
                           { Pool.Max.x, Bottom, Pool.Min.z },
                           { Pool.Min.x, Bottom, Pool.Min.z },
                           { Pool.Min.x, Bottom, Pool.Max.z } };
    for (size_t i = 0; i < 4; ++i)
        for (const bool isBack : { false, true }) {
            // The corners go round in order, and the remainder closes the ring: the side that
            // begins at corner 3 ends at corner 0. Backwards the two ends just change places.
            const Vec3f &from = corners[isBack ? (i + 1) % 4 : i], &to = corners[isBack ? i : (i + 1) % 4];
            // Points from the middle of this side to the pool's centre, made flat so that the push
            // doesn't depend on the heights of the two.
            const Vec3f  way = Unit(to - from), inwards = Unit(Flat(Pool.GetCentre() - (from + to) / 2));
            pilot.GetMover().TeleportOriented(from + way * 0.3f - inwards * onRim, {});
            for (const float end = pilot.GetTime() + 1; pilot.GetTime() < end; pilot.RunFrame()) {
                // Adds about a third of a push inwards, which turns him some 19 degrees towards
                // the water, as a careless player would run.
                pilot.Steer(Unit(way + inwards * grazes));
                ASSERT_GT(pilot.GetPosition().y, Bottom - 0.05f) << i << isBack;
            }
            // He begins 0.3 along the side, so he has to make at least 0.4 in the second. Being
            // dry because he is stuck wouldn't do.
            EXPECT_GT((pilot.GetPosition() - from).DotProduct(way), 0.7f) << i << isBack;
        }
}

TEST(Sheepwash, FromPadToPadTheKeyHeldLeadsRoundThePoolAndFrogsLeapAlong)
{
    constexpr float lap = 7, onPad = 0.2f, beside = 0.5f, high = Bottom + 0.4f;

    // Takes the remainder, so the number after the last pad is the first one again and the loop
    // below closes the lap. The pads are stored flat, with z as the second number.
    const auto at = [](size_t pad) {
        const Vec2f& place = PoolPads[pad % std::size(PoolPads)];
        return Vec3f{ place.x, 0, place.y };
    };
    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { at(0).x, Bottom, Pool.Min.z - 0.2f }, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
    pilot.Hold(Key::Jump);
    pilot.Until(
        "be thrown", [&] { return pilot.GetState() == State::BumpersJump; }, 3, [&] { pilot.Steer(K_ForwardAxis); });
    pilot.Release(Key::Jump);
    const float begin = pilot.GetTime();
    for (size_t pad = 1; pad <= std::size(PoolPads); ++pad) {
        const Vec3f way = FlatDirection(at(pad) - at(pad - 1));
        // Being thrown again by the next pad, within 0.2 of its middle, is what ends each leg. He
        // steers only along the line between the two pads and doesn't correct towards it, as
        // someone with a held key would.
        pilot.Until(
            "be on the next one", [&] { return pilot.GetState() == State::BumpersEject && pilot.GetDistanceTo(at(pad)) < onPad; }, 3,
            [&] { pilot.Steer(way); });
    }
    EXPECT_LT(pilot.GetTime() - begin, lap);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
    // The lap also passes one golden plum, and the counter on the screen must show it.
    EXPECT_THAT(InGamePlayer_G::OfFirstPlayer()->Plums.Text, testing::StartsWith("1/"));

    // A node counts if it is a frog by its name, more than 0.4 above the ground and within 0.5 of
    // him: one that sits, or leaps elsewhere, doesn't.
    const auto leapsAlong = [&](const Node_K* node) {
        const Vec3f place = node->GetWorldPosition();
        return node->GetNameId() == K_NameCrc("SINGING_FROG") && place.y > high && pilot.GetDistanceTo(place) < beside;
    };
    pilot.GetPad().Rest();
    pilot.Until(
        "see a frog in the air",
        [&] { return std::ranges::any_of(GetTree(*pilot.GetMover().GetNode()->GetWorld()->GetRoot()), leapsAlong); }, 2);
}

TEST(Sheepwash, TheRadarLeadsToThePaneInThePoolByItsStonesAndNotThroughTheWater)
{
    constexpr float roughly = 0.9f;  // cosine: he sees the pane before him
    constexpr float atRim = 0.1f, halfStone = 0.23f;

    const Vec3f pane = Pool.GetCentre(), half = Pool.GetHalfSize();
    Pilot       pilot(OnTheMoor);
    SkipTo(pilot, { 0.3f, Bottom, 26 }, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
    BeginMission(pilot, "MISSION_COLLECTTRIGGER1");
    for (const Vec3f& from : { Vec3f{ 0.2f, Bottom, 26.2f }, { -0.8f, Bottom, 27 }, { -2.1f, Bottom, 27.1f }, { -0.1f, Bottom, 28.4f } }) {
        pilot.GetMover().TeleportOriented(from, {});
        pilot.Wait(0.3f);
        const Vec3f dot = *ScriptMgr().Smells->FindNextBend(), away = dot - pane;
        EXPECT_GT(FlatDirection(dot - from).DotProduct(FlatDirection(pane - from)), roughly) << "from " << from.x << ", " << from.z;
        // Outside the pool or up to 0.1 within its rim, where he can still stand.
        const bool isAtRim   = std::abs(away.x) > half.x - atRim || std::abs(away.z) > half.z - atRim;
        // The stones form a cross about the centre, so a point is on an arm if one of its two
        // offsets is small. At 0.72 and 0.1 the smaller is 0.1, below 0.23, and it lies on a
        // stone; at 0.5 and 0.5 it would be in the water.
        const bool isOnStone = std::min(std::abs(away.x), std::abs(away.z)) < halfStone;  // they lie in a cross
        EXPECT_TRUE(isAtRim || isOnStone) << "from " << from.x << ", " << from.z;
    }
}

TEST(Sheepwash, TheRadarLeadsFromThePoolsOuterStonesAshore)
{
    constexpr float stone = 0.72f, roughly = 0.3f;  // the last a cosine

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { 0.3f, Bottom, 26 }, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
    BeginMission(pilot, "MISSION_COLLECTTRIGGER1");
    // Lets him take the pane in the middle of the pool first. Otherwise the nose would still lead
    // inwards and not ashore.
    pilot.GetMover().SetPosition(Pool.GetCentre() + Vec3f{ 0, 0.3f, 0 });  // where one pane lies
    pilot.Wait(1);
    for (const float aside : { -0.15f, 0.0f, 0.15f }) {
        pilot.GetMover().TeleportOriented(Pool.GetCentre() + Vec3f{ aside, 0.5f, stone }, {});
        pilot.Wait(0.8f);
        const Vec3f place = pilot.GetPosition(), dot = *ScriptMgr().Smells->FindNextBend();
        // The cosine 0.3 allows about 73 degrees. The way off the stone needn't point at the goal,
        // but it must not lead back over the pool.
        EXPECT_GT(FlatDirection(dot - place).DotProduct(FlatDirection(*Smell_G::FindTarget() - place)), roughly) << aside;
    }
}

TEST(Sheepwash, AGoldenPlumCaughtOnTheSlideIsCountedThere)
{
    Pilot pilot(OnTheMoor);
    SkipTo(pilot, OnSlide(SlideFrom - 0.8f), { "MISSION_GOTO1" });
    // Refers to the counter that the screen uses, so the same name shows it closed before the ride
    // and open after it.
    const PageCollect& plums = InGamePlayer_G::OfFirstPlayer()->Plums;
    EXPECT_FALSE(plums.IsOpen());
    BeginMission(pilot, "MISSION_GLISSADE1");
    // Of SlidePlum, x is the place down the slide and y how far to the side. Within 1 of it he
    // steers over to that side, elsewhere down the middle.
    const auto ontoPlum = [](float z) { return std::abs(z - SlidePlum.x) < 1 ? Across(OnSlide, z, SlidePlum.y) : OnSlide(z); };
    pilot.Until(
        "slide past it", [&] { return pilot.GetPosition().z > SlidePlum.x + 0.5f; }, 20, [&] { SlideAlong(pilot, ontoPlum); });
    EXPECT_TRUE(plums.IsOpen());
    EXPECT_THAT(plums.Text, testing::StartsWith("1/"));
    pilot.TakePicture("sw-slide-plum");
}

// Pushes against the last tor from three places and at two slants for three seconds each. Both
// checks are needed: he may neither have got up on it nor have slipped past it.
TEST(Sheepwash, WhoRunsAgainstTheLastTorStaysBeforeIt)
{
    Pilot pilot(OnTheMoor);
    for (const float aside : { -0.35f, 0.0f, 0.35f })
        for (const float slant : { -0.3f, 0.3f }) {
            SkipTo(pilot, { TorsX + aside, Tops + TorHeight, -3.3f });
            pilot.Until(
                "try it for a while", [end = pilot.GetTime() + 3, &pilot] { return pilot.GetTime() > end; }, 4,
                [&] {
                    pilot.Steer(FlatDirection({ slant, 0, 1 }));
                });
            EXPECT_NEAR(pilot.GetPosition().y, Tops + TorHeight, 0.05f) << aside << " " << slant;
            EXPECT_LT(pilot.GetPosition().z, -2.7f) << aside << " " << slant;
            pilot.GetPad().Rest();
        }
    pilot.TakePicture("sw-last-tor");
}

TEST(Sheepwash, WhoDiesBelowTheSlideGoesOnThere)
{
    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { -4.2f, Bottom, 25.5f }, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
    // Goes straight to the sundew and lets himself be eaten. The state Checkpoint marks that the
    // game is about to put him back.
    pilot.Until(
        "be eaten", [&] { return pilot.GetState() == State::Checkpoint; }, 30, [&] { Route({ Sundew }).Step(pilot); });
    WaitForControl(pilot);
    EXPECT_NEAR(pilot.GetPosition().y, Bottom, 0.1f);
    // Within 3 of the slide's foot, so he needn't come down from the tops again.
    EXPECT_NEAR(pilot.GetPosition().z, SlideTo, 3);
}

TEST(Sheepwash, NobodyStandsInsideAGatepost)
{
    constexpr float halfPost = 0.09f, body = 0.08f;

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { 0, Tops, WallZ - 1 }, { "MISSION_GOTO1" });
    for (const float side : { -1.0f, 1.0f }) {
        const Vec3f post{ side * GateHalf, Tops, WallZ };
        for (const float aside : { 0.0f, 0.1f, 0.2f }) {
            pilot.GetMover().TeleportOriented(post - Vec3f{ side * aside, 0, 0.7f }, {});
            // Looks after every single frame. Someone who is squeezed through the post is clear of
            // it again at the end, and one look there would miss it.
            for (int frame = 0; frame < 60; ++frame) {
                pilot.Steer(K_ForwardAxis);
                pilot.RunFrame();
                const Vec3f off = pilot.GetPosition() - post;
                // The post is square, so the larger of the two offsets counts. It has to exceed
                // 0.17, which is half the post and his own half width.
                EXPECT_GT(std::max(std::abs(off.x), std::abs(off.z)), halfPost + body) << "beside " << aside << " of " << side;
            }
            pilot.TakePicture("sw-post");
        }
    }
}

// Rolls the ball from the nettles to the gate and then only pushes on. He must be off it before
// the offer of the slide is opened, and by a hop, which the state Jump shows.
TEST(Sheepwash, WhoRidesABallToTheSlideHopsOffItBeforeHeIsAsked)
{
    for (const float aside : { -1.1f, -0.6f, 0.0f }) {  // he only pushes on, also where he comes to the wall beside the gap
        Pilot pilot(OnTheMoor);
        SkipTo(pilot, { -1.6f, Tops, LaneZ }, { "MISSION_GOTO1" });
        MountBall(pilot, "NearBall");
        RollTo(pilot, { aside, 0, WallZ - 1.3f }, 0.2f);
        pilot.Forget();
        pilot.Until(
            "be offered the slide", [] { return FindMission("MISSION_GLISSADE1"); }, 15,
            [&] {
                pilot.Steer(K_ForwardAxis);
                EXPECT_FALSE(pilot.GetMover().IsOnBall() && GetDialog());
            });
        EXPECT_TRUE(pilot.WasIn(State::Jump));
        EXPECT_FALSE(pilot.GetMover().IsOnBall());
        pilot.TakePicture("sw-off-the-ball");
    }
}

TEST(Sheepwash, HasARowOfStonesThatTopplesASheep)
{
    constexpr float falls = 5, again = 12;

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { 0, Tops, -9.3f });
    // The height of the stone's own upward axis: 1 while it stands, 0 when it lies flat. Above
    // 0.99 it leans by less than about 8 degrees, below 0.5 by more than 60.
    const auto  getLean = [&] { return pilot.Find("TOPPLING_STONE")->GetWorldMatrix().TransformVector(K_UpAxis).y; };
    const float sheep   = pilot.Find("STARTLED_SHEEP")->GetWorldPosition().y;
    const auto  leaps   = [&] { return pilot.Find("STARTLED_SHEEP")->GetWorldPosition().y > sheep + 0.3f; };
    // Two rounds show that the row stands up again by itself. He goes back to the start and waits
    // 12 seconds in between, and the first check of the second round finds the stones upright.
    for (int round = 0; round < 2; ++round) {
        EXPECT_GT(getLean(), 0.99f);
        pilot.RunThrough({ 0, 0, -8.6f });  // he only sets off
        pilot.TakePicture("sw-stones");
        pilot.Until("see the sheep leap", leaps, falls, [&] { pilot.SteerTo({ 0, 0, -4.5f }); });
        pilot.TakePicture("sw-stones");
        EXPECT_LT(getLean(), 0.5f);
        pilot.WalkTo({ 0, 0, -9.3f });
        pilot.Wait(again);
    }
}

TEST(Sheepwash, WhoSlidesPassesUnderTheLowBranchesAndWhoJumpsBumpsHisHead)
{
    constexpr float runUp = 1.2f, beyond = 0.2f;

    // A slow and a fast frame rate, as the distance covered in one frame, and with it what a
    // collision test can miss, differs almost fivefold.
    for (const float rate : { 30.0f, 144.0f }) {
        Pilot pilot({ .Play = OnTheMoor.Play, .FramesPerSecond = rate, .AwaitsHero = false });
        WaitForControl(pilot, 60);
        // Sets him 1.2 up the way from the branches, at the given distance from the middle and
        // looking down the slide. The mover is reset, so no speed or jump from the last round
        // comes along, and the record of states is cleared for the check.
        const auto slide = [&](float across) {
            const float from = GoDown(OnSlide, LowFrom, -runUp);
            pilot.GetMover().Reset();
            pilot.GetMover().TeleportOriented(Across(OnSlide, from, across) + K_UpAxis * 0.05f,
                                              TurnedTo(HeadingOf(OnSlide(from + 0.1f) - OnSlide(from))));
            ResetHeroCamera();
            pilot.Forget();
        };
        for (const float across : { -0.8f, -0.4f, 0.0f, 0.4f, 0.8f }) {
            slide(across);
            pilot.Until(
                "slide on", [&] { return pilot.GetPosition().z > LowTo + beyond; }, 9, [&] { SteerDownSlide(pilot); });
            EXPECT_FALSE(pilot.WasIn(State::TeleportFall)) << across << " at " << rate;
        }
        slide(0);
        pilot.Until(
            "bump his head", [&] { return pilot.WasIn(State::TeleportFall); }, 9,
            [&] {
                SteerDownSlide(pilot);
                // Taps the jump key five times a second, so that one of the hops falls under the
                // branches, whatever the speed.
                pilot.GetPad().Hold(Key::Jump, std::fmod(pilot.GetTime(), 0.2f) < 0.1f);
            });
        pilot.TakePicture("sw-bonk");
        WaitForControl(pilot);
        EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::StartsWith("Low branches!"));
        // After the bump he goes on above the branches and has to pass them again.
        EXPECT_LT(pilot.GetPosition().z, LowFrom);
    }
}

TEST(Sheepwash, NobodyWinsTheSlideByHoldingOneKey)
{
    // One input each, set once and then left alone for 20 seconds. The pad is rested before, so
    // that nothing of the steering to the slide is mixed in.
    const std::function<void(Pad&)> hands[] = {
        [](Pad& pad) { pad.SetStick(0, 1); },  [](Pad& pad) { pad.SetStick(-1, 0); }, [](Pad& pad) { pad.SetStick(1, 0); },
        [](Pad& pad) { pad.Hold(Key::Dash); }, [](Pad& pad) { pad.Hold(Key::Jump); },
    };
    for (const auto& hold : hands) {
        Pilot pilot(OnTheMoor);
        SkipTo(pilot, { 0, Tops, WallZ + 0.4f }, { "MISSION_GOTO1" });
        BeginMission(pilot, "MISSION_GLISSADE1");
        pilot.Until(
            "be on the slide", [&] { return pilot.GetState() == State::GlisMove; }, 10, [&] { pilot.SteerTo(OnSlide(3)); });
        pilot.GetPad().Rest();

        hold(pilot.GetPad());
        pilot.Wait(20);
        EXPECT_FALSE(GetRecord("MISSION_GLISSADE1").IsWon());
    }
}

// First comes down without the race having begun, and is held under the arch with a word about the
// wisp. Then he steps onto the slide past the mark, on either side, and the race has to begin all
// the same and set him at its start.
TEST(Sheepwash, NobodySlidesForNothing)
{
    Pilot pilot(OnTheMoor);
    SkipTo(pilot, OnSlide(SlideTo - 2), { "MISSION_GOTO1" });
    pilot.Until(
        "be told under the arch", [] { return ScriptMgr().Hud->GetInGameText().starts_with("The wisp still waits"); }, 9,
        [&] { SteerDownSlide(pilot); });
    EXPECT_LT(pilot.GetPosition().z, SlideTo + 0.5f);

    for (const float side : { -1.2f, 1.2f }) {  // past the mark
        SkipTo(pilot, GetLand().On(side, SlideFrom + 0.2f));
        pilot.Until(
            "begin the race", [] { return FindMission("MISSION_GLISSADE1"); }, 5, [&] { pilot.SteerTo(OnSlide(SlideFrom + 1)); });
        WaitForControl(pilot);
        EXPECT_LT(pilot.GetDistanceTo(OnSlide(SlideFrom)), 0.6f);
        // Ends the race so that the other side is tried without one under way.
        pilot.Command("LoseCurrentMission");
        WaitForControl(pilot);
    }
}

TEST(Sheepwash, WhoRunsPastAPaneInTheReedsHasIt)
{
    constexpr float aside = 0.4f;

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, Reeds + Vec3f{ aside, 0, -1 }, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
    BeginMission(pilot, "MISSION_COLLECTTRIGGER1");
    // Set down again beside the reeds, because beginning the mission has led him elsewhere.
    SkipTo(pilot, Reeds + Vec3f{ aside, 0, -1 });
    pilot.WalkTo(Reeds + Vec3f{ aside, 0, 1 });
    const Node_K* const pane = pilot.Find("PANE4");
    // A pane that he has is taken out of the world. He passed it 0.4 to the side, so running by
    // must be enough.
    pilot.Until(
        "have it", [&] { return pane->Flags.Has(NodeFlag::OutOfWorld); }, 2);
}

// Three ways to reach the bottom: past the arch on either side, which counts for nothing; down the
// bank on foot and in from there, which sends him back to the top; and on the slide itself, which
// wins.
TEST(Sheepwash, TheSlideEndsUnderItsArchAndNotBesideIt)
{
    constexpr float aside = 0.95f;

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { 0, Tops, WallZ + 0.4f }, { "MISSION_GOTO1" });
    BeginMission(pilot, "MISSION_GLISSADE1");
    for (const float side : { -aside, aside }) {
        SkipTo(pilot, { side, Bottom, SlideTo + 0.2f });
        pilot.WalkTo({ side, 0, SlideTo + 1.2f });
    }
    EXPECT_FALSE(IsWon("MISSION_GLISSADE1"));

    SkipTo(pilot, GetLand().On(-1.4f, SlideTo - 4));  // on the bank, down which he may walk
    pilot.Forget();
    // Ends as soon as he is sent back. The goals go through the arch and then up onto the slide's
    // last piece, so neither direction is taken for a run.
    Follow(pilot, { { -1.4f, 0, SlideTo + 1 }, { 0, 0, SlideTo + 1 }, { 0, 0, SlideTo - 0.5f } },
           [&] { return pilot.WasIn(State::Checkpoint); });
    WaitForControl(pilot);
    EXPECT_LT(pilot.GetDistanceTo(OnSlide(SlideFrom)), 1);
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::StartsWith("That was the footpath"));
    EXPECT_FALSE(IsWon("MISSION_GLISSADE1"));

    SkipTo(pilot, OnSlide(SlideTo - 2.5f));  // below the last bog
    pilot.Until(
        "win", [] { return IsWon("MISSION_GLISSADE1"); }, 8, [&] { SteerDownSlide(pilot); });
}

TEST(Sheepwash, WhoStandsInTheMudAtEitherEndOfTheSlideIsSeenFromHeadToFoot)
{
    constexpr float onIt = 0.015f, apart = 0.2f;  // the mud lies as level as the slide's ends

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { 0, Bottom, SlideTo + 1 }, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
    for (const float outwards : { 1.0f, -1.0f })
        for (float out = 0.04f; out < 1.5f; out += apart)
            for (float x = -0.6f; x < 0.7f; x += apart) {
                // Goes outwards from both ends of the slide, in steps of 0.2 from 0.04 on and
                // across from -0.6 to 0.6. Upwards of the start the direction is turned by the
                // sign.
                const Vec3f    end = OnSlide(outwards > 0 ? SlideTo : SlideFrom), place = end + Vec3f{ x, 0, outwards * out };
                CollisionHit_K ground;
                ASSERT_TRUE(pilot.GetHero().GetNode()->GetWorld()->QueryRay({ place + K_UpAxis * 0.3f, 1, -K_UpAxis }, ground,
                                                                            { SurfaceFlag::Solid, HitKind::Scenery }, {}));
                // Measures the solid ground he would stand on. If it lay more than 0.015 below the
                // slide's end, the mud drawn over it would hide his feet.
                EXPECT_GT(ground.Point.y, end.y - onIt) << "at " << place.x << ' ' << place.z;
            }
}

TEST(Sheepwash, TheSlideIsFastForWhoSteersAndSlowForAllOthers)
{
    constexpr float fast = 34, patience = 50;  // the last one of who gets stuck on the rim
    constexpr float nearly = 0.8f;             // so fast is who hops on ahead, and is lucky

    // Makes the hands for one way of playing: the stick stays in one position, but he jumps where
    // it is needed. So only the steering is missing, and not the knowledge of the steps.
    const auto push = [](const Vec3f& stick) {
        return [stick](Pilot& pilot) {
            pilot.Steer(stick);
            JumpInTime(pilot);
        };
    };
    // The run that steers has to stay first, as its time is the measure for the others below it.
    const struct {
        const char*                 Name;
        std::function<void(Pilot&)> Hands;
        bool                        IsFast;
    } runs[] = {
        { "steers", SteerDownSlide, true },
        { "lets go of the stick", push({}), false },
        { "pushes ahead", push(K_ForwardAxis), false },
        { "keeps left", push({ 1, 0, 0 }), false },
        { "keeps right", push({ -1, 0, 0 }), false },
        { "only jumps",
          [](Pilot& pilot) {
              constexpr float rhythm = 0.25f;

              pilot.Steer(K_ForwardAxis);
              pilot.GetPad().Hold(Key::Jump, std::fmod(pilot.GetTime(), rhythm) < rhythm / 2);
          },
          false },
    };
    for (const float rate : { 30.0f, 144.0f }) {
        Pilot pilot({ .Play = OnTheMoor.Play, .FramesPerSecond = rate, .AwaitsHero = false });
        float steered = 0;
        WaitForControl(pilot, 60);
        for (const auto& run : runs) {
            SCOPED_TRACE(run.Name);
            pilot.GetPad().Rest();
            // The run before may have ended in a bog. He can't be set at the top until the game
            // has put him back on his feet.
            pilot.Until("be out of the bog",
                        [&] { return pilot.GetState() != State::TeleportFall && pilot.GetState() != State::Checkpoint; });
            pilot.GetMover().Reset();  // or he flies on from there
            pilot.GetMover().TeleportOriented(OnSlide(SlideFrom) - K_ForwardAxis * 0.6f, {});
            pilot.Wait(0.7f);
            pilot.Until(
                "be on the slide", [&] { return pilot.GetState() == State::GlisMove; }, 10, [&] { pilot.SteerTo(OnSlide(2)); });
            const float start   = pilot.GetTime();
            const auto  getTime = [&] { return pilot.GetTime() - start; };
            // Ends at the foot or after 50 seconds. Who gets stuck therefore counts with the full
            // 50, which is slow enough to pass.
            while (pilot.GetPosition().z < SlideTo - 0.5f && getTime() < patience) {
                run.Hands(pilot);
                pilot.RunFrame();
            }
            // The first run sets the time. The others must take more than 0.8 of it: if steering
            // takes 30 seconds, 24 is the least for anyone else.
            if (run.IsFast)
                steered = getTime();
            else
                EXPECT_GT(getTime(), nearly * steered) << "at " << rate;
            EXPECT_LT(steered, fast) << "at " << rate;
        }
    }
}

// Drops him into the nettles at four places. One sting has to throw him out of the whole bed, to
// one side or the other, since landing among its neighbours would cost further lives.
TEST(Sheepwash, NettlesThrowHimClearOfTheOthers)
{
    Pilot pilot(OnTheMoor);
    WaitForControl(pilot, 60);
    for (const float x : { -3.4f, -4.0f, -4.6f, -5.3f }) {
        SCOPED_TRACE(x);
        WaitForControl(pilot);
        pilot.Wait(3);  // until he can be hurt again
        pilot.Forget();
        pilot.GetMover().TeleportAndHold({ x, Tops, LaneZ });
        pilot.Wait(6);
        EXPECT_EQ(pilot.GetLifeLost(), 1);
        // The bed lies between x = -6.2 and -3. Either side of it will do.
        EXPECT_TRUE(pilot.GetPosition().x > -3 || pilot.GetPosition().x < -6.2f) << pilot.GetPosition().x;
    }
}

// Runs down the lane into the nettles with the stick held ahead for 12 seconds. After the first
// sting he must not run in again; he ends beside the ball that would carry him across.
TEST(Sheepwash, WhoHoldsTheKeyIsStungOnceAndStopsBesideTheFleece)
{
    constexpr Vec3f start{ -0.4f, Tops, LaneZ - 0.3f };

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, start);
    pilot.GetMover().TeleportOriented(start, TurnAbout(K_UpAxis, -QuarterTurn));
    pilot.GetHero().ResetCamera();
    pilot.Wait(0.4f);
    pilot.Forget();
    pilot.GetPad().SetStick(0, 1);
    pilot.Wait(12);
    EXPECT_EQ(pilot.GetLifeLost(), 1);
    EXPECT_LT(pilot.GetDistanceTo("NearBall"), 0.6f);
}

// Starts 2.2 above a step and doesn't jump. The warning has to come while more than 1 is left to
// it, and hitting the step must throw him over instead of stopping him.
TEST(Sheepwash, WhoRunsIntoAStepOfTheSlideIsToldInTimeAndTumblesOverIt)
{
    const SlideStep& step = SlideSteps[1];

    Pilot pilot(OnTheMoor);
    WaitForControl(pilot, 60);
    pilot.GetMover().TeleportOriented(OnSlide(step.Z - 2.2f) + K_UpAxis * 0.1f, {});
    pilot.Until(
        "be told", [] { return ScriptMgr().Hud->GetInGameText().starts_with("Jump over"); }, 7, [&] { pilot.SteerTo(OnSlide(step.Z)); });
    EXPECT_LT(pilot.GetPosition().z, step.Z - 1);
    pilot.Until(
        "tumble over it", [&] { return pilot.GetPosition().z > step.Z + 0.3f; }, 4, [&] { pilot.SteerTo(OnSlide(step.Z + 1)); });
    EXPECT_TRUE(pilot.WasIn(State::GlisJump));
}

TEST(Sheepwash, AShortPressNearAWhiteBoardOfTheSlideClearsTheStep)
{
    constexpr float runUp = 1.5f, tap = 0.06f, beyond = 0.35f, patience = 3;

    for (const float rate : { 30.0f, 144.0f }) {
        Pilot pilot({ .Play = OnTheMoor.Play, .FramesPerSecond = rate, .AwaitsHero = false });
        WaitForControl(pilot, 60);
        for (const SlideStep& step : SlideSteps)
            for (const float late : { -0.2f, 0.0f, 0.2f }) {
                // Named in full, as 18 combinations of rate, step and moment run per call if there
                // are three steps, and the failing one couldn't be told otherwise.
                SCOPED_TRACE(std::to_string(step.Z) + ", " + std::to_string(late) + " behind the board, at " + std::to_string(rate));
                // Both places are measured along the way and not in z, since the slide winds. The
                // board lies SlideTakeOff above the step, and a late of -0.2 presses that far
                // before it.
                const float from = GoDown(OnSlide, step.Z, -runUp), board = GoDown(OnSlide, step.Z, -SlideTakeOff);
                pilot.GetPad().Rest();
                pilot.GetMover().Reset();
                pilot.GetMover().TeleportOriented(OnSlide(from) + K_UpAxis * 0.05f,
                                                  Quat::SetAxisAngle(HeadingOf(OnSlide(from + 0.1f) - OnSlide(from)), K_UpAxis));
                ResetHeroCamera();
                pilot.GetPad().SetStick(0, 1);
                // How far down the way he is: the z of the nearest point on its middle line. His
                // own z would be off where the slide runs aslant and he is near its edge.
                const auto getWay = [&] { return FindNearest(OnSlide, pilot.GetPosition().x, pilot.GetPosition().z).y; };
                pilot.Until(
                    "come to the board", [&] { return getWay() > GoDown(OnSlide, board, late); }, 9);
                pilot.Press(Key::Jump, tap);
                pilot.Until(
                    "get over the step", [&] { return getWay() > step.Z + beyond; }, patience);
            }
    }
}

TEST(Sheepwash, WhoLiesBeforeAStepOfTheSlideTumblesOverIt)
{
    constexpr float beyond = 0.4f, patience = 4;
    constexpr float before = 0.4f;  // below the bog that lies above one

    Pilot pilot(OnTheMoor);
    WaitForControl(pilot, 60);
    for (const SlideStep& step : SlideSteps) {
        pilot.GetMover().Reset();  // or he flies on from there
        pilot.GetMover().TeleportOriented(OnSlide(step.Z - before) + K_UpAxis * 0.1f, {});
        // Nobody touches the pad here. The slide alone has to carry him over the step within four
        // seconds, though he starts right before it with no speed.
        pilot.Until(
            "get over the step", [&] { return pilot.GetPosition().z > step.Z + beyond; }, patience);
    }
}

TEST(Sheepwash, WhoLeapsInTimeIsOverABogOfTheSlide)
{
    constexpr float runUp = 2.5f, tap = 0.1f, beyond = 0.3f, patience = 8;

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, OnSlide(0), { "MISSION_GOTO1" });
    for (const SlideBog& bog : SteeredBogs)
        for (const float early : { 0.1f, 0.5f, 0.9f }) {
            if (!bog.HasTakeOff)
                continue;
            SCOPED_TRACE(std::to_string(bog.Z) + ", " + std::to_string(early) + " before it");
            // The upper edge of the bog, half its length above its middle, and the start 2.5 above
            // that.
            const float begins = GoDown(OnSlide, bog.Z, -bog.HalfLength), from = GoDown(OnSlide, begins, -runUp);
            const auto  getWay = [&] { return FindNearest(OnSlide, pilot.GetPosition().x, pilot.GetPosition().z).y; };
            pilot.GetPad().Rest();
            pilot.GetMover().Reset();
            pilot.GetMover().TeleportOriented(Across(OnSlide, from, bog.GetMiddle()) + K_UpAxis * 0.05f,
                                              TurnedTo(HeadingOf(OnSlide(from + 0.1f) - OnSlide(from))));
            ResetHeroCamera();
            pilot.Forget();
            // Steers to the point of the middle line that is 0.7 further down than he is, so he
            // follows the bends also in the air.
            const auto steer = [&] { pilot.Steer(OnSlide(GoDown(OnSlide, getWay(), 0.7f)) - pilot.GetPosition()); };
            pilot.Until(
                "come to it", [&] { return getWay() > GoDown(OnSlide, begins, -early); }, patience, steer);
            pilot.Press(Key::Jump, tap);
            pilot.Until(
                "get over it", [&] { return getWay() > GoDown(OnSlide, bog.Z, bog.HalfLength + beyond); }, patience, steer);
            EXPECT_FALSE(pilot.WasIn(State::TeleportFall));
        }
}

TEST(Sheepwash, WhoHasHitAStepOfTheSlideLooksDownTheWayAndIsLedThereByTheKeyAhead)
{
    constexpr float runUp = 1.4f, late = 0.4f, beyond = 0.4f, patience = 4, askance = 0.9f;

    // The direction of the slide at a place, from two points 0.1 apart.
    const auto wayAt = [](float z) { return OnSlide(z + 0.1f) - OnSlide(z); };
    for (const float rate : { 20.0f, 60.0f }) {
        Pilot pilot({ .Play = OnTheMoor.Play, .FramesPerSecond = rate, .AwaitsHero = false });
        SkipTo(pilot, { 0, Tops, WallZ + 0.4f }, { "MISSION_GOTO1" });
        BeginMission(pilot, "MISSION_GLISSADE1");
        for (const SlideStep& step : SlideSteps)
            for (const float across : { -0.5f, 0.0f, 0.5f }) {
                const float from = GoDown(OnSlide, step.Z, -runUp);
                pilot.GetPad().Rest();
                pilot.GetMover().Reset();  // of his last jump
                pilot.GetMover().TeleportOriented(Across(OnSlide, from, across) + K_UpAxis * 0.1f,
                                                  Quat::SetAxisAngle(YawBetween(K_ForwardAxis, wayAt(from)), K_UpAxis));
                ResetHeroCamera();
                pilot.GetPad().SetStick(0, 1);
                pilot.Until(
                    "come to the step", [&] { return pilot.GetPosition().z > step.Z - late; }, 6);
                // Leaves him time to hit the step and tumble, since the view is to be judged
                // afterwards.
                pilot.Wait(0.5f);
                pilot.Until(
                    "get over it", [&] { return pilot.GetPosition().z > step.Z + beyond; }, patience,
                    [&] {
                        const Vec3f view = pilot.GetPosition() - pilot.GetEye();
                        // The view, from the eye to him, may differ from the slide's direction by
                        // less than 0.9 radians, about 52 degrees. Beyond that, the key for ahead
                        // would no longer lead him down.
                        EXPECT_LT(std::abs(YawBetween(wayAt(pilot.GetPosition().z), view)), askance) << step.Z << " at " << rate;
                    });
            }
    }
}

TEST(Sheepwash, TheTimeOfARunBeginsOnTheSlideAndNotBesideIt)
{
    const auto isCounting = [] { return InGamePlayer_G::OfFirstPlayer()->Timer.TimerMode == PageDrawTimer::Mode::CountsUp; };

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { 0, Tops, WallZ + 0.4f }, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
    BeginMission(pilot, "MISSION_GLISSADE1");
    // Beside the slide with the race already begun: the clock has to stand still until he slides.
    pilot.WalkTo({ -1.6f, 0, -0.4f });
    EXPECT_FALSE(isCounting());
    pilot.WalkTo({ 0, 0, -0.2f });
    pilot.Until("slide", isCounting, 10, [&] { pilot.SteerTo(OnSlide(3)); });
    EXPECT_TRUE(pilot.GetMover().IsGliding());
}

TEST(Sheepwash, TheRadarLeadsDownTheSlideAlsoWhereItWindsAwayFromTheArch)
{
    constexpr float aside = 1.3f;  // radians

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { 0, Tops, WallZ + 0.4f }, { "MISSION_GOTO1" });
    BeginMission(pilot, "MISSION_GLISSADE1");
    pilot.Until(
        "slide down", [&] { return pilot.GetPosition().z > SlideTo - 1; }, 40,
        [&] {
            SteerDownSlide(pilot);
            const Vec3f place = pilot.GetPosition();
            const Vec3f mark  = ScriptMgr().Smells->FindNextBend().value_or(place);
            const float turn  = YawBetween(place - pilot.GetEye(), mark - place);
            // While he glides, the mark may lie at most 1.3 radians, some 74 degrees, off the line
            // of sight. Off the slide, as at the start, any direction will do.
            EXPECT_TRUE(!pilot.GetMover().IsGliding() || std::abs(turn) < aside)
                << turn << " at " << place.x << ", " << place.z << " towards " << mark.x << ", " << mark.z;
        });
}

TEST(Sheepwash, WhoRunsToTheTopOfTheSlideFromBesideItSlidesDownWithTheSameKey)
{
    constexpr Vec3f beside{ 1.8f, Tops, -0.4f };

    for (const float rate : { 30.0f, 144.0f }) {
        Pilot pilot({ .Play = OnTheMoor.Play, .FramesPerSecond = rate, .AwaitsHero = false });
        SkipTo(pilot, beside, { "MISSION_GOTO1", "MISSION_GLISSADE1" });
        // Turned by a quarter towards the slide, which lies at lower x than he does. The stick
        // held ahead brings him onto it, and without a change it has to take him down as well.
        pilot.GetMover().TeleportOriented(beside, Quat::SetAxisAngle(-K_Pi / 2, K_UpAxis));
        ResetHeroCamera();
        pilot.Wait(0.3f);
        pilot.GetPad().SetStick(0, 1);
        pilot.Until(
            "slide", [&] { return pilot.GetPosition().z > 2 && pilot.GetMover().IsGliding(); }, 5);
        EXPECT_TRUE(FindMission("MISSION_GLISSADE1"));
    }
}

TEST(Sheepwash, NobodyComesToAStopWhereTheWaysOfTheSlidePartAndMeet)
{
    constexpr float length = 2, patience = 4;

    Pilot pilot(OnTheMoor);
    WaitForControl(pilot, 60);
    // Places where the two ways part at the fork, and where they join again. Each is tried in the
    // middle and at both sides, with the stick released and pushed ahead.
    for (const float z : { 8.4f, 8.9f, 9.4f, 15.2f, 15.6f, SlideRests[1] })
        for (const float across : { -0.6f, 0.0f, 0.6f })
            for (const float ahead : { 0.0f, 1.0f }) {
                pilot.GetPad().Rest();
                pilot.GetMover().Reset();
                pilot.GetMover().TeleportOriented(Across(OnSlide, z, across) + K_UpAxis * 0.05f,
                                                  Quat::SetAxisAngle(HeadingOf(OnSlide(z + 0.1f) - OnSlide(z)), K_UpAxis));
                ResetHeroCamera();
                pilot.GetPad().SetStick(0, ahead);
                const float start = pilot.GetTime(), beyond = GoDown(OnSlide, z, length);
                while (pilot.GetPosition().z < beyond && pilot.GetTime() < start + patience)
                    pilot.RunFrame();
                // He has to be 2 further down the way within 4 seconds. Who hangs on the ridge
                // between the ways ends the loop by the time and fails here.
                EXPECT_GT(pilot.GetPosition().z, beyond) << "from " << z << ", " << across << ", with the stick at " << ahead;
            }
}

// Keeps the stick pushed to one side for two seconds at three places of the slide and looks at
// every frame, since a view that jumps for a moment is as bad as one that stays wrong.
TEST(Sheepwash, WhoeverRubsAlongTheSlidesBanksIsOnItAndSeenWholeAndFromAsFarAway)
{
    constexpr float nearest = 0.28f, farthest = 0.5f, low = 0.25f, heel = 0.06f;

    for (const float rate : { 20.0f, 60.0f })
        for (const float side : { -0.7f, 0.7f }) {
            SCOPED_TRACE(testing::Message() << "with the stick at " << side << ", " << rate << " frames a second");
            Pilot pilot({ .Play = "PlayLevel SW P_PAKO", .FramesPerSecond = rate, .AwaitsHero = false });
            SkipTo(pilot, OnSlide(0), { "MISSION_GOTO1" });
            for (const float z : { 8.8f, 13.6f, 18.0f }) {
                pilot.GetPad().Rest();
                pilot.GetMover().Reset();
                pilot.GetMover().TeleportOriented(OnSlide(z) + K_UpAxis * 0.05f,
                                                  Quat::SetAxisAngle(HeadingOf(OnSlide(z + 0.1f) - OnSlide(z)), K_UpAxis));
                ResetHeroCamera();
                pilot.Wait(0.3f);
                pilot.GetPad().SetStick(side, 0.7f);
                // Stops early when he sinks into a bog, as the camera then shows something else
                // than a ride along the bank.
                for (const float end = pilot.GetTime() + 2; pilot.GetTime() < end && pilot.GetState() != State::TeleportFall;
                     pilot.RunFrame()) {
                    const Vec3f place = pilot.GetPosition();
                    const float away  = Vec3f(pilot.GetEye() - place).GetNormXZ();
                    ASSERT_TRUE(away > nearest && away < farthest) << away << " at " << place.x << " " << place.z;
                    ASSERT_TRUE(IsOnScreen(pilot, place - pilot.GetMover().GetForwardXZ() * heel)) << place.x << " " << place.z;
                    // The two branches lie at different heights, so the lower one counts. More
                    // than 0.25 below it he would have gone through the floor.
                    ASSERT_GT(place.y, std::min(OnSlide(place.z).y, OnLeap(place.z).y) - low) << place.x << " " << place.z;
                }
            }
        }
}

TEST(Sheepwash, WhoTakesTheFirstBendOfTheSlideHighUpGetsAGoldenPlum)
{
    const Vec3f plum    = Across(OnSlide, SlidePlum.x, SlidePlum.y);
    const auto  isThere = [&] {
        // Looks for an item that isn't collected and has its home near the plum's place. The slack
        // allows for its floating above the slide.
        return std::ranges::any_of(IT_COLLECT_G::GetAll(), [&](const IT_COLLECT_G* item) {
            return !item->IsCollected() && Vec3f::Distance(item->GetHomePosition(), plum) < 2 * FloatHeight;
        });
    };
    Pilot pilot(OnTheMoor);
    WaitForControl(pilot, 60);
    // First down the middle and then high up. The other order would find the plum gone in both
    // rounds.
    for (const bool isHigh : { false, true }) {
        pilot.GetMover().Reset();
        pilot.GetMover().TeleportOriented(OnSlide(SlideFrom) + K_UpAxis * 0.1f, {});
        ResetHeroCamera();
        // On the high way he goes 1 off the middle from z = 2 on. The plus sign turns the small
        // function into a plain pointer, so that both branches of the choice have one type.
        pilot.Until(
            "take the bend", [&] { return pilot.GetPosition().z > SlidePlum.x + 0.5f; }, 12,
            [&] { SlideAlong(pilot, isHigh ? +[](float z) { return Across(OnSlide, z, z > 2 ? 1.0f : 0); } : OnSlide); });
        EXPECT_NE(isThere(), isHigh);
    }
}

// Comes to the fork by steering, then lets go and holds a side from one of two places on. Left
// must bring him to the leap and right to the long way, also if he pushes ahead at the same time.
TEST(Sheepwash, AtTheForkOfTheSlideTheKeyHeldDecides)
{
    constexpr float runUp = 6.2f, apart = 11.3f, patience = 20;

    Pilot pilot(OnTheMoor);
    WaitForControl(pilot, 60);
    for (const float begins : { 8.1f, 8.9f })
        for (const float ahead : { 0.0f, 1.0f })
            for (const float side : { -1.0f, 1.0f }) {
                pilot.GetMover().Reset();
                pilot.GetMover().TeleportOriented(OnSlide(runUp) + K_UpAxis * 0.1f,
                                                  Quat::SetAxisAngle(HeadingOf(OnSlide(runUp + 0.1f) - OnSlide(runUp)), K_UpAxis));
                ResetHeroCamera();
                pilot.Until(
                    "come to the fork", [&] { return pilot.GetPosition().z > begins; }, patience, [&] { SteerDownSlide(pilot); });
                pilot.GetPad().Rest();
                pilot.GetPad().SetStick(side, ahead);
                pilot.Until(
                    "be past it", [&] { return pilot.GetPosition().z > apart; }, patience);
                const Vec3f way = side < 0 ? OnLeap(apart) : OnSlide(apart);
                // Within half the slide's width of the middle line of the way he chose, so he is
                // on it and not on the other.
                EXPECT_NEAR(pilot.GetPosition().x, way.x, SlideWidth / 2)
                    << "from " << begins << ", with the stick at " << side << ", " << ahead;
            }
}

TEST(Sheepwash, WhoTurnsLeftAtTheLastMomentIsToldOfNoStep)
{
    constexpr float runUp = 7.9f, late = 9.3f, leap = 11.3f, patience = 12;

    Pilot pilot(OnTheMoor);
    WaitForControl(pilot, 60);
    pilot.GetMover().TeleportOriented(OnSlide(runUp) + K_UpAxis * 0.1f, {});
    pilot.Until(
        "come to the fork", [&] { return pilot.GetPosition().z > late; }, patience, [&] { SlideAlong(pilot, OnSlide); });
    bool isTold = false;
    pilot.Until(
        "come to the leap", [&] { return pilot.GetPosition().z > leap; }, patience,
        [&] {
            SlideAlong(pilot, OnLeap);
            // Remembered over the whole stretch. The step lies on the other branch, and its
            // warning could come and go before he reaches the leap.
            isTold |= ScriptMgr().Hud->GetInGameText().starts_with("Jump over");
        });
    EXPECT_NEAR(pilot.GetPosition().x, OnLeap(leap).x, SlideWidth / 2);
    EXPECT_FALSE(isTold);
}

TEST(Sheepwash, WhoSlidesIntoABogSinksInAndGoesOnUnhurtNotFarAboveItAndReadsWhatHappened)
{
    constexpr float above = 0.5f, sunk = 0.05f;
    Pilot           pilot(OnTheMoor);
    SkipTo(pilot, OnSlide(0), { "MISSION_GOTO1" });
    const struct {
        float           GoesOn;
        const SlideBog& Bog;
        // The words that warn of this bog. The fork has its own text, as the bog there can be
        // passed by taking the other way.
        const char*     Told;
    } falls[] = { { SlideRests[RestAtFork], LeaptBog, "The slide forks!" },
                  { SlideRests[RestAtBranches], SteeredBogs[1], "A bog!" },
                  { SlideRests[3], SteeredBogs[2], "A bog!" },
                  { SlideRests[RestAtFork], LeaptBog, "The slide forks!" } };  // who begins anew isn't taken past what he has not done
    for (const auto& [goesOn, bog, told] : falls) {
        const auto slideOn = [&] {
            // The leapt bog lies on the bold way, so he has to steer there; into the others he
            // slides by himself. The key is let go afterwards because steering along the way also
            // jumps where needed, and he is meant to fall in.
            if (&bog == &LeaptBog)
                SlideAlong(pilot, OnBoldWay);
            pilot.Release(Key::Jump);
        };
        pilot.GetPad().Rest();
        pilot.GetMover().TeleportOriented(OnSlide(goesOn - 0.3f) + K_UpAxis * 0.1f, {});
        pilot.Until(
            "be told", [&] { return ScriptMgr().Hud->GetInGameText().starts_with(told); }, 15, slideOn);
        // Both the state and his depth are asked for: he has to go down into the mud, 0.05 below
        // the way, and not just be taken away from its surface.
        pilot.Until(
            "sink",
            [&] { return pilot.GetState() == State::TeleportFall && pilot.GetPosition().y < bog.Way(pilot.GetPosition().z).y - sunk; }, 15,
            slideOn);
        pilot.WaitFor(State::Checkpoint);
        pilot.Until("go on", [&] { return pilot.GetState() != State::Checkpoint; });
        // Back at the rest above that bog, within 0.5, and not at the top of the slide.
        EXPECT_NEAR(pilot.GetPosition().z, goesOn, above);
        EXPECT_GT(pilot.GetMover().GetForwardXZ().DotProduct(FlatDirection(OnSlide(goesOn + 0.1f) - OnSlide(goesOn))), 0.9f)
            << "he looks down the slide";
        EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::StartsWith("Glug!"));
    }
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

// Tries the four edges, just inside the bog at 0.96 of its size, a place above its middle and the
// middle itself. Only the last may take him.
TEST(Sheepwash, ABogOfTheSlideTakesWhoIsInItsMudAndNobodyOnItsRimOrAboveIt)
{
    constexpr float onGround = 0.02f, hop = 0.15f;

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, OnSlide(0), { "MISSION_GOTO1" });
    for (const SlideBog& bog : SteeredBogs)
        for (const Vec3f& place : { Vec3f{ 0, onGround, 0.96f },
                                    { 0, onGround, -0.96f },
                                    { 0.96f, onGround, 0 },
                                    { -0.96f, onGround, 0 },
                                    { 0, hop, 0 },
                                    { 0, onGround, 0 } }) {
            SCOPED_TRACE(bog.Z);
            // The offsets are shares of the bog's half size. In one that reaches from -0.4 to 0.4,
            // the 0.96 becomes 0.384 from the middle.
            const float across = bog.GetMiddle() + place.x * (bog.To - bog.From) / 2;
            pilot.GetMover().Reset();
            pilot.GetMover().TeleportOriented(
                Across(bog.Way, GoDown(bog.Way, bog.Z, place.z * bog.HalfLength), across) + K_UpAxis * place.y, {});
            pilot.RunFrame();
            pilot.RunFrame();
            // True on both sides only for the middle on the ground; for the other five places the
            // state must be a different one.
            EXPECT_EQ(pilot.GetState() == State::TeleportFall, !place.IsNotEqual({ 0, onGround, 0 }))
                << place.x << ' ' << place.y << ' ' << place.z;
        }
}

// From the last bend on, one side is held and nothing else is steered. Wherever he begins that, he
// must miss the bog; the run that never begins shows that the bog does lie in the way.
TEST(Sheepwash, WhoHoldsTheKeyFromTheLastBendOnPassesItsBogAlsoWhenHePushesOn)
{
    constexpr float runUp = 16.1f, pastOther = 18.3f;

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, OnSlide(0), { "MISSION_GOTO1" });
    for (const float side : { 1.0f, -1.0f })
        for (const bool dashes : { false, true })
            for (const float begins : { 18.6f, 19.2f, 19.8f, SlideTo }) {  // the last one never steers
                pilot.GetPad().Rest();
                pilot.GetMover().Reset();
                pilot.GetMover().TeleportOriented(OnSlide(runUp) + K_UpAxis * 0.05f,
                                                  Quat::SetAxisAngle(HeadingOf(OnSlide(runUp + 0.1f) - OnSlide(runUp)), K_UpAxis));
                ResetHeroCamera();
                pilot.Until(
                    "be past the bog, or in it",
                    [&] { return pilot.GetPosition().z > SlideSteps[2].Z - 0.4f || pilot.GetState() == State::TeleportFall; }, 15,
                    [&] {
                        const float z = pilot.GetPosition().z;
                        if (z < pastOther)
                            SlideAlong(pilot, OnSlideWay);
                        else
                            pilot.GetPad().SetStick(z > begins ? side : 0, 0);
                        pilot.GetPad().Hold(Key::Dash, dashes);
                    });
                const bool isCarriedPast = dashes && begins == SlideTo;  // the bend itself may do that at full speed
                EXPECT_TRUE(isCarriedPast || (pilot.GetState() == State::TeleportFall) == (begins == SlideTo))
                    << "from " << begins << ", " << side << ", " << dashes;
                pilot.GetPad().Rest();
                pilot.Until("be out of it",
                            [&] { return pilot.GetState() != State::TeleportFall && pilot.GetState() != State::Checkpoint; });
            }
}

// Plays the cup for two players in turn. Each falls into the bog at the fork once, goes on from
// the rest above it, and then comes down without another fall.
TEST(Sheepwash, InACupABogSendsHimBackAndKeepsSomeOfHisTime)
{
    constexpr float kept = 2.9f;

    Pilot pilot({ .Play = AtTheTitle.Play, .Lines = "BeRich", .AwaitsHero = false });
    WaitForDialog(pilot, "MAIN");
    for (const char* const button : { "Multiplayer", "Championship" })
        Choose(pilot, button);
    // Turns the choice of the game until the slide shows. The limit on the tries ends the loop if
    // it never does.
    for (int tries = 0; tries < 9 && ReadDialog().find("Slide cup") == std::string::npos; ++tries)
        Shift(pilot, "Game", 1);
    Choose(pilot, "Start");
    for (const bool isSecond : { false, true }) {
        WaitForDialog(pilot, "STARTCHAMPIONSHIP", 60);
        EXPECT_THAT(ReadDialog(), testing::HasSubstr(isSecond ? "Player 2" : "Player 1"));
        Choose(pilot, "Continue");
        // The hero may be missing while the round is set up, so his state and the steering are
        // asked for only when he is there.
        pilot.Until(
            "be on the slide", [&] { return pilot.HasHero() && pilot.GetState() == State::GlisMove; }, 30,
            [&] { pilot.HasHero() ? pilot.Steer(K_ForwardAxis) : pilot.GetPad().Rest(); });
        pilot.Forget();
        pilot.Until(
            "sink", [&] { return pilot.GetState() == State::TeleportFall; }, 20,
            [&] {
                SlideAlong(pilot, OnBoldWay);
                // Lets go of the jump key from the rest at the fork on, so that he misses the leap
                // there. Above it the key is still used as it should be.
                if (pilot.GetPosition().z > SlideRests[RestAtFork])
                    pilot.Release(Key::Jump);
            });
        const float before = FindMission("MISSION_GLISSADE1")->GetElapsed();
        pilot.WaitFor(State::Checkpoint);
        pilot.Until("go on", [&] { return pilot.GetState() == State::GlisMove; });
        EXPECT_NEAR(pilot.GetPosition().z, SlideRests[RestAtFork], 0.5f);
        // The fall has to cost time: the clock must have run on by more than 2.9 from sinking in
        // to sliding again, and not have been set back.
        EXPECT_GT(FindMission("MISSION_GLISSADE1")->GetElapsed(), before + kept);
        pilot.Forget();
        pilot.Until(
            "slide to the flags", [] { return GetDialog() != nullptr; }, 40,
            [&] { pilot.HasHero() ? SlideAlong(pilot, OnBoldWay) : pilot.GetPad().Rest(); });
        EXPECT_FALSE(pilot.WasIn(State::Checkpoint)) << "the leap is part of the way";
        pilot.GetPad().Rest();
    }
    WaitForDialog(pilot, "ENDCHAMPIONSHIP");
}

// Loses the ride in two ways and then wins it. First he paddles a bit and turns back until the
// wisp is gone, then he jumps off onto the bank.
TEST(Sheepwash, TheRideBeginsAgainForWhoLagsBehindOrGoesAshore)
{
    const BeckLine line = Beck.GetLine();
    Pilot          pilot(OnTheMoor);
    SkipToRaft(pilot);

    PaddleTo(pilot, line.At(6));
    pilot.Until(
        "lose the wisp", [] { return ScriptMgr().IsCutSceneRunning; }, 60, [&] { pilot.SteerTo(line.At(4.5f)); });
    pilot.Wait(2);
    pilot.TakePicture("sw-adrift");
    WaitUntilBackAboard(pilot, Beck, [&] { pilot.Steer({}); });
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::HasSubstr("Once more!"));
    pilot.TakePicture("sw-once-more");

    PaddleTo(pilot, line.At(6, 0.7f));
    pilot.Press(Key::Jump, 0.2f);
    WaitUntilBackAboard(pilot, Beck, [&] { pilot.SteerTo(line.OnBank(5, 1)); });
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::HasSubstr("Once more!"));

    RideToEnd(pilot, Beck, "MISSION_RAFT1", "DREAM");
}

// Falls behind once after each resting place. He must go on from that place and not from the
// beginning, with the wisp's lead set back.
TEST(Sheepwash, WhoseWispGetsAwayGoesOnFromTheLastRest)
{
    const BeckLine line = Beck.GetLine();
    Pilot          pilot(OnTheMoor);
    SkipToRaft(pilot);
    for (const float rest : BeckRests) {
        SCOPED_TRACE(rest);
        // A little past the rest, so that the game has noted it. Then he steers back towards it
        // and waits there until the wisp is lost.
        PaddleUntil(pilot, Beck, [&, x = line.At(rest + 1.5f).x] { return pilot.GetPosition().x > x; });
        const auto isTold = [] {
            return ScriptMgr().Hud->GetInGameText().ends_with("Once more!");
        };  // without a film, from the second time on
        pilot.Until(
            "lose the wisp", [&] { return ScriptMgr().IsCutSceneRunning || isTold(); }, 30, [&] { pilot.SteerTo(line.At(rest + 0.5f)); });
        // Only the first loss is shown as a film. Afterwards the words have to do.
        EXPECT_EQ(ScriptMgr().IsCutSceneRunning, rest == BeckRests[0]);
        pilot.Steer({});
        pilot.Until("be put back on the raft",
                    [&] { return pilot.GetState() == State::Raft && pilot.GetDistanceTo(line.At(rest)) < 0.5f; });
        WaitForControl(pilot);
        EXPECT_LT(InGamePlayer_G::OfFirstPlayer()->MiniGameGauge.Value, 0.2f) << "the wisp waits there";
        EXPECT_GT(pilot.GetPosition().y, 0.02f) << "the raft is below him, and not below the water";
        pilot.TakePicture("sw-rest");
    }
    RideToEnd(pilot, Beck, "MISSION_RAFT1", "DREAM");
}

TEST(Sheepwash, TheWispWaitsForWhoFirstLooksRoundAndHeIsToldWhatToDo)
{
    Pilot pilot(OnTheMoor);
    SkipToRaft(pilot);
    pilot.Wait(6);
    // Six seconds without a stroke cost nothing, as the gauge still stands at 0. It isn't an
    // endless grace, though: within six more the ride is lost.
    EXPECT_EQ(InGamePlayer_G::OfFirstPlayer()->MiniGameGauge.Value, 0);
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::StartsWith("After the wisp!"));
    pilot.Until(
        "lose it all the same", [] { return ScriptMgr().IsCutSceneRunning; }, 6);
}

TEST(Sheepwash, TheWispsBarFillsUpOnlyForWhoPaddles)
{
    constexpr float ripple = 0.01f;

    Pilot      pilot(OnTheMoor);
    const auto getLag = [] { return InGamePlayer_G::OfFirstPlayer()->MiniGameGauge.Value; };
    SkipToRaft(pilot);
    PaddleTo(pilot, Beck.GetLine().At(6));
    pilot.Steer({});
    pilot.Wait(1);
    float most = 0;
    pilot.Until(
        "lose the wisp", [] { return ScriptMgr().IsCutSceneRunning; }, 30,
        [&] {
            // Compares with the highest value so far, less 0.01 for small swings. As he only
            // drifts, the wisp's lead may grow or stay, but not shrink.
            EXPECT_GT(getLag(), most - ripple);
            // Taken after the check, so each frame is measured against those before it.
            most = std::max(most, getLag());
        });
}

TEST(Sheepwash, HeSteersPastTheFlagsAndIntoTheTunnelHimself)
{
    constexpr float bow = 0.25f;

    const Vec3f flags = GetFlags(Beck, BeckGoal + 0.9f), arch = GetFlags(Beck, BeckLine::BehindArch);
    Pilot       pilot(OnTheMoor);
    SkipToRaft(pilot);
    // Two stretches, as the second must lay out its way anew from just before the flags and steer
    // until the picture begins to fade.
    PaddleUntil(pilot, Beck, [&] { return pilot.GetPosition().x > flags.x - 1; });
    PaddleUntil(pilot, Beck, [] { return ScriptMgr().Hud->GetFadeCover() > 0; });
    // He sits 0.25 behind the bow. The fade may begin only when the bow is at the arch, within
    // 0.2, so he has brought the raft there himself.
    EXPECT_GT(pilot.GetPosition().x + bow, arch.x - 0.2f);
}

TEST(Sheepwash, TheDreamEndsWithAFilmInWhichHeGlidesThroughTheArchAndStaysAfloat)
{
    constexpr float mostAside = 0.55f, sunk = -0.05f;

    const BeckLine line = DreamBeck.GetLine();
    const Vec3f    arch = line.At(line.GetLength() - BeckLine::BehindArch);
    Pilot          pilot({ .Play = "PlayLevel DREAM P_PAKO", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    // The scene itself serves as the condition, so he paddles until the film takes over. From
    // there on nothing is steered.
    PaddleUntil(pilot, DreamBeck, GetScene);
    pilot.Until("come to the arch", [&] { return pilot.GetPosition().x > arch.x; });
    EXPECT_TRUE(GetScene());
    EXPECT_LT(std::abs(pilot.GetPosition().z - arch.z), mostAside);
    // His height is checked to the end of the film. Below -0.05 he would be seen sinking with the
    // raft.
    pilot.Until(
        "see the film", [&] { return !GetScene(); }, 10, [&] { EXPECT_GT(pilot.GetPosition().y, sunk); });
}

// Comes to the arch from the left, the middle and the right. However that ends, the film must show
// him standing at the same place of the quay.
TEST(Sheepwash, HoweverHeComesToTheArchHeIsSeenAshoreOnTheQuay)
{
    constexpr float middle = QuayFrom + 0.25f, near = 0.1f, toLand = 2.4f;

    const BeckLine line = Beck.GetLine();
    const Vec3f    arch = line.At(line.GetLength() - BeckLine::BehindArch);
    for (const float aside : { -0.6f, 0.0f, 0.6f }) {
        SCOPED_TRACE(aside);
        Pilot pilot(OnTheMoor);
        SkipToRaft(pilot);
        PaddleUntil(pilot, Beck, [&, x = GetFlags(Beck, BeckGoal + 2).x] { return pilot.GetPosition().x > x; });
        pilot.Until("come to the arch", GetScene, 10, [&] { pilot.SteerTo(line.At(line.GetLength() - BeckGoal + 0.2f, aside)); });
        pilot.Steer({});
        pilot.Wait(toLand);
        // Also ends when there is no hero, as the next level may be loading by then and his place
        // couldn't be read.
        pilot.Until(
            "see the film", [&] { return !GetScene() || !pilot.HasHero(); }, 10,
            [&] {
                EXPECT_NEAR(pilot.GetPosition().y, QuayHeight, 0.02f);
                EXPECT_NEAR((pilot.GetPosition() - arch).GetNormXZ(), middle, near);
            });
    }
}

TEST(Sheepwash, TheWispGetsAwayFromWhoPaddlesHardButDoesNotSteerAndHeIsToldWhy)
{
    Pilot pilot(OnTheMoor);
    bool  isTold = false;
    SkipToRaft(pilot);
    pilot.GetPad().SetStick(0, 1);
    pilot.Until(
        "lose the wisp", [] { return ScriptMgr().IsCutSceneRunning; }, 30,
        [&] {
            ASSERT_FALSE(IsWon("MISSION_RAFT1"));
            isTold |= ScriptMgr().Hud->GetInGameText().ends_with("Keep off banks, rocks and sheep: they slow the raft.");
            pilot.GetPad().Hold(Key::Context, std::fmod(pilot.GetTime(), 0.2f) < 0.1f);
        });
    EXPECT_TRUE(isTold);
}

// Sends the raft at each rock, each sheep and the tip of the islet, from close by and at three
// angles. With the stick held ahead and the paddle used he must come free within a second.
TEST(Sheepwash, WhateverTheRaftRunsIntoHoldsNobodyWhoHoldsAKey)
{
    constexpr float before = 0.5f, stride = 0.12f, soon = 1, ride = 2.5f;

    const BeckLine line = Beck.GetLine();
    Pilot          pilot(OnTheMoor);
    SkipToRaft(pilot);
    V_RaftMove* const  raft = pilot.GetMover().GetRiddenRaft();
    std::vector<Vec2f> things(std::begin(BeckRocks), std::end(BeckRocks));
    std::ranges::copy(BeckFlock, std::back_inserter(things));
    // The point where the beck forks stands for the tip of the islet, in the middle of the water.
    things.push_back({ BeckForksAt, 0 });
    for (const auto& [along, left] : things)
        for (const float turn : { -0.6f, 0.1f, 0.6f }) {
            SCOPED_TRACE(testing::Message() << "at " << along << ", " << left << ", turned by " << turn);
            const float from = along - before, way = line.HeadingAt(from) + turn;
            WaitForControl(pilot);  // the wisp may have got away
            // Begins 0.5 above the obstacle and at its side, kept within 0.6 of the middle so that
            // he doesn't start in the bank. The heading is that of the beck plus the turn, as sine
            // and cosine in x and z.
            raft->SendAlong(line.At(from, std::clamp(left, -0.6f, 0.6f)), { std::sin(way), 0, std::cos(way) });
            pilot.RunFrame();
            Vec3f place = raft->Motion.Position;
            float since = pilot.GetTime();
            pilot.GetPad().SetStick(0, 1);
            for (const float end = since + ride; pilot.GetTime() < end && !ScriptMgr().IsCutSceneRunning;) {
                pilot.GetPad().Hold(Key::Context, std::fmod(pilot.GetTime(), 0.4f) < 0.1f);
                pilot.RunFrame();
                // Moves the mark along whenever he is 0.12 away from it and notes the time.
                // Whoever rocks to and fro on one spot doesn't get that far and runs into the
                // assertion after a second.
                if (pilot.GetDistanceTo(place) > stride) {
                    place = raft->Motion.Position;
                    since = pilot.GetTime();
                }
                ASSERT_LT(pilot.GetTime() - since, soon);
            }
        }
}

TEST(Sheepwash, WhoLeapsOffHisRaftGetsTheArrowInTheAirAndComesDownOnItAgain)
{
    const BeckLine line = Beck.GetLine();
    for (const float before : { 0.0f, 0.15f, 0.3f }) {
        SCOPED_TRACE(before);
        Pilot pilot(OnTheMoor);
        SkipToRaft(pilot);
        // Leaps up to 0.3 before the place made for it, so the moment needn't be met exactly. The
        // arrow must still be there, to show that it is the leap that gets it.
        PaddleUntil(pilot, Beck, [&, x = line.At(BeckLeaps[0] - before).x] { return pilot.GetPosition().x > x; });
        EXPECT_TRUE(IsThere(pilot, "HIGH_ARROW1")) << "he hasn't leapt yet";
        pilot.Press(Key::Jump);
        pilot.WaitFor(State::Raft, 2);
        // The arrow's gain in speed, which proves that he touched it in the air although he is
        // back on the raft by now.
        EXPECT_GT(pilot.GetHero().RaftBonus.Speed, 1.5f);
        EXPECT_EQ(pilot.GetLifeLost(), 0);
    }
}

// Pushes into the bank for 2.5 seconds at one of three places, then paddles well. One such mistake
// must leave the ride to be won.
TEST(Sheepwash, WhoRunsAgainstTheBankOnceStillKeepsUpWithTheWisp)
{
    constexpr float ashore = 2.5f, lookAhead = 1.5f;

    const BeckLine line = Beck.GetLine();
    for (const auto& [along, side] : { Vec2f{ 11, -1 }, { 17, 1 }, { 25, 1 } }) {
        SCOPED_TRACE(along);
        Pilot pilot(OnTheMoor);
        SkipToRaft(pilot);
        PaddleUntil(pilot, Beck, [&, x = line.At(along).x] { return pilot.GetPosition().x > x; });
        pilot.Until(
            "run against the bank", [&, end = pilot.GetTime() + ashore] { return pilot.GetTime() > end; }, 2 * ashore,
            [&, bank = line.OnBank(along + lookAhead, side)] { pilot.SteerTo(bank); });
        // Ends with the win or with the film of the lost wisp, whichever comes first. The check
        // after it tells the two apart.
        PaddleUntil(pilot, Beck, [] { return IsWon("MISSION_RAFT1") || ScriptMgr().IsCutSceneRunning; });
        EXPECT_TRUE(IsWon("MISSION_RAFT1"));
    }
}

TEST(Sheepwash, WhoDriftsAlongTheBankIntoTheFlockSlipsAlongItAndKeepsUpWithTheWisp)
{
    constexpr float alongBank = -0.85f, beyond = 0.6f, patience = 6;

    const BeckLine line  = Beck.GetLine();
    const float    first = BeckFlock[3].x, last = BeckFlock[5].x;
    Pilot          pilot(OnTheMoor);
    SkipToRaft(pilot);
    PaddleUntil(pilot, Beck, [&, x = line.At(first - 3).x] { return pilot.GetPosition().x > x; });
    PaddleTo(pilot, line.At(first - 0.6f, alongBank));
    // The direction is taken once, from the first to the last of these sheep, and held. He doesn't
    // steer round them, so the raft itself has to slip along.
    pilot.Until(
        "slip past the flock", [&, x = line.At(last + beyond).x] { return pilot.GetPosition().x > x; }, patience,
        [&, ahead = line.At(last) - line.At(first)] { pilot.Steer(FlatDirection(ahead)); });
    PaddleUntil(pilot, Beck, [] { return IsWon("MISSION_RAFT1") || ScriptMgr().IsCutSceneRunning; });
    EXPECT_TRUE(IsWon("MISSION_RAFT1"));
}

TEST(Sheepwash, WhoSteersToTheRightFromTheFlockOnPassesTheWildSideOfTheIslet)
{
    const BeckLine line = Beck.GetLine();
    for (const float from : { 0.25f, 0.45f }) {
        SCOPED_TRACE(from);
        Pilot pilot(OnTheMoor);
        SkipToRaft(pilot);
        PaddleUntil(pilot, Beck, [&, x = line.At(BeckFlock[2].x).x] { return pilot.GetPosition().x > x; });
        PaddleTo(pilot, line.At(BeckFlock[5].x, from));
        // Uses the real keys instead of the pad, because a diagonal from two keys is what a player
        // at the keyboard has.
        HoldKey(SDL_SCANCODE_W, true);
        HoldKey(SDL_SCANCODE_D, true);
        pilot.Until(
            "come to the islet", [&, x = line.At(BeckForksAt + 0.5f).x] { return pilot.GetPosition().x > x; }, 8,
            [&] { pilot.GetPad().Hold(Key::Context, std::fmod(pilot.GetTime(), 0.25f) < 0.12f); });
        // Released by hand: these keys aren't part of the pad, and would else stay down for the
        // next round.
        HoldKey(SDL_SCANCODE_W, false);
        HoldKey(SDL_SCANCODE_D, false);
        // On the side of -1 behind the fork, which is the wild one.
        EXPECT_LT(pilot.GetDistanceTo(line.At(BeckForksAt + 0.5f, -1)), 1);
    }
}

TEST(Sheepwash, AWhirlpoolCostsTimeAndNotTheRideUnlessHeLetsItTurnHim)
{
    constexpr float findsTheKey = 2.5f, unhurried = 0.8f;  // seconds, until he paddles and between two strokes

    const BeckLine line      = Beck.GetLine();
    // How far along the beck the pool lies, and how far to the side.
    const auto [along, left] = BeckWhirlpools[2];
    const Vec3f whirl = line.At(along, left), ahead = line.At(along + 2.5f);
    for (const bool paddles : { true, false }) {
        SCOPED_TRACE(paddles);
        Pilot pilot(OnTheMoor);
        SkipToRaft(pilot);
        PaddleUntil(pilot, Beck, [&] { return pilot.GetPosition().x > whirl.x - 1; });
        PaddleTo(pilot, whirl, true);
        // Does nothing for a while, as someone who first has to read what to do. By then the hint
        // must be on the screen.
        pilot.Wait(findsTheKey);
        EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::HasSubstr("to paddle out"));
        pilot.Until(
            "get out, or lose the wisp", [&] { return pilot.GetDistanceTo(ahead) < 1 || ScriptMgr().IsCutSceneRunning; }, 20,
            [&] {
                pilot.SteerTo(ahead, paddles ? 1 : 0);
                pilot.GetPad().Hold(Key::Context, paddles && std::fmod(pilot.GetTime(), unhurried) < 0.1f);
            });
        // With slow strokes, one in 0.8 seconds, he gets out and keeps the wisp; without any he
        // loses it. Both halves are checked by the same line.
        EXPECT_EQ(ScriptMgr().IsCutSceneRunning, !paddles);
    }
}

// He runs on and is asked at the ring; after "No" nothing begins and no dialog returns while he
// stands. Only walking on to the raft brings the question again.
TEST(Sheepwash, WhoRunsOnThroughTheBecksGateIsAskedBeforeHeGoesAboard)
{
    constexpr char ride[] = "MISSION_RAFT1";

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, BeckGate - K_ForwardAxis * 1.5f, { "MISSION_GOTO1", "MISSION_GLISSADE1", "MISSION_COLLECTTRIGGER1" });
    pilot.Until(
        "be asked as he steps into the ring", [] { return GetDialogName() == "YESNO"; }, 3, [&] { pilot.Steer(K_ForwardAxis); });
    EXPECT_FALSE(FindMission(ride));
    pilot.GetPad().Rest();
    Choose(pilot, "No");
    pilot.Wait(1);
    EXPECT_FALSE(FindMission(ride));
    EXPECT_FALSE(GetDialog());
    pilot.Until(
        "be asked again beside the raft", [] { return GetDialogName() == "YESNO"; }, 3, [&] { pilot.Steer(K_ForwardAxis); });
    pilot.GetPad().Rest();
    Choose(pilot, "Yes");
    WaitForScene(pilot, "ABOARD");
    pilot.Wait(2);
    EXPECT_NE(pilot.GetState(), State::Run) << "he has leapt, and doesn't run on at the jetty's end";
}

// Gives up in the middle of a ride. He must be back on the jetty with no mission under way and
// with the paddle put away, and a second ride has to begin like the first.
TEST(Sheepwash, WhoGivesUpTheRideIsBackOnTheJettyAndMayRideAgain)
{
    const BeckLine line = Beck.GetLine();
    Pilot          pilot(OnTheMoor);
    SkipToRaft(pilot);
    PaddleTo(pilot, line.At(6));
    EXPECT_LT(Vec3f::GetDist2XZ(*ScriptMgr().Smells->FindNextBend(), GetFlags(Beck, BeckGoal)), 1) << "the radar shows the flags";
    PauseGame(pilot);
    pilot.TakePicture("sw-raft-keys");
    // The list of keys must be the one for the raft, so the key for running isn't in it.
    EXPECT_THAT(ReadDialog(), testing::AllOf(testing::HasSubstr("Steer "), testing::HasSubstr("Tap to paddle hard "),
                                             testing::Not(testing::HasSubstr("Run "))));
    Choose(pilot, "Give up");
    Choose(pilot, "Yes");
    WaitForControl(pilot);
    pilot.TakePicture("sw-given-up");
    EXPECT_FALSE(FindMission("MISSION_RAFT1"));
    EXPECT_LT(pilot.GetDistanceTo("Plot1_JETTY"), 0.1f);
    EXPECT_TRUE(HasControl(pilot));
    EXPECT_TRUE(pilot.GetHero().GetAttachedAgent(V_RaftMove::Paddle)->GetNode()->Flags.Has(NodeFlag::OutOfWorld))
        << "he still has his paddle";

    BeginMission(pilot, "MISSION_RAFT1");
    EXPECT_LT(pilot.GetDistanceTo(line.At(2.5f)), 0.5f);
    PaddleTo(pilot, line.At(6));
}

TEST(Sheepwash, WhoGivesUpTheSlideIsBackAtItsTopAndMaySlideAgain)
{
    constexpr char slide[] = "MISSION_GLISSADE1";

    Pilot pilot(OnTheMoor);
    SkipTo(pilot, { 0, Tops, WallZ }, { "MISSION_GOTO1" });
    BeginMission(pilot, slide);
    pilot.Until(
        "slide", [&] { return pilot.GetPosition().z > 4; }, 15, [&] { SteerDownSlide(pilot); });
    PauseGame(pilot);
    Choose(pilot, "Give up");
    Choose(pilot, "Yes");
    WaitForControl(pilot);
    pilot.TakePicture("sw-slide-given-up");
    EXPECT_FALSE(FindMission(slide));
    EXPECT_LT(pilot.GetDistanceTo("Plot1_SLIDE"), 0.1f);
    // Nothing of the race may remain on the moor after he has left it, or the next one would find
    // it there.
    EXPECT_EQ(GetLeftovers(pilot), "");

    BeginMission(pilot, slide);
    pilot.Until(
        "slide again", [&] { return pilot.GetPosition().z > 4; }, 15, [&] { SteerDownSlide(pilot); });
}

TEST(Sheepwash, WhoOnlyPaddlesInTheDreamIsSentBackBeforeAHoleEachTimeAndReadsWhy)
{
    // The scale he must have shrunk to by the time the picture goes dark, so that he is seen
    // falling far down.
    constexpr float farBelow = 0.4f;

    Pilot pilot({ .Play = "PlayLevel DREAM P_PAKO", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    const Vec3f flag = DreamBeck.GetLine().At(DreamFlags[1]);  // the first hole spares who goes down the middle
    pilot.Forget();
    // First without the stick, then twice with it held ahead. The same hole must catch him each
    // time and send him back to the same flag.
    for (const float ahead : { 0.0f, 1.0f, 1.0f }) {
        pilot.GetPad().SetStick(0, ahead);
        float seen = 1;
        pilot.Until(
            "get into the hole", [&] { return pilot.GetState() == State::TeleportFall; }, 15,
            [&] {
                pilot.GetPad().Hold(Key::Context, std::fmod(pilot.GetTime(), 0.3f) < 0.1f);
                // Keeps the last scale at which the picture was still practically clear. Once it
                // fades, what happens to him isn't seen.
                if (ScriptMgr().Hud->GetFadeCover() < 0.1f)
                    seen = pilot.GetMover().GetNode()->LocalScale;
            });
        EXPECT_LT(seen, farBelow) << "he falls before his eyes";
        pilot.WaitFor(State::Raft, 4);
        EXPECT_GT(ScriptMgr().Hud->GetFadeCover(), 0.5f) << "he rides before he is seen";
        EXPECT_EQ(pilot.GetMover().GetNode()->LocalScale, 1);
        EXPECT_LT(pilot.GetDistanceTo(flag), 1);
        EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::StartsWith("Out of one dream"));
    }
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST(Sheepwash, WhoFallsThroughTheDreamsSecondHoleDreamsOnFromItsFlagAndKeepsHisSheep)
{
    const BeckLine line     = DreamBeck.GetLine();
    const auto     getSheep = [] { return FindMission("MISSION_DREAM1")->GetTally()->Done; };

    Pilot pilot({ .Play = "PlayLevel DREAM P_PAKO", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    // Passes the first hole at its side: he keeps to the second sheep's line until the hole begins
    // and is on the third one's when it ends.
    const Vec2f besideHole[] = { { DreamHoles[0].From, DreamSheep[1].y }, { DreamHoles[0].To, DreamSheep[2].y } };
    for (const Vec2f& place : { DreamSheep[0], DreamSheep[1], besideHole[0], besideHole[1], DreamSheep[2] })
        PaddleTo(pilot, line.At(place.x, place.y));
    const float flag = DreamFlags[1];
    PaddleTo(pilot, line.At(flag + 0.3f));
    const int counted = getSheep();
    EXPECT_EQ(counted, 3);
    const DreamHole& hole = DreamHoles[1];
    // Steers at the middle of the second hole's length, well over to the side on which it lies.
    pilot.Until(
        "get into the hole", [&] { return pilot.GetState() == State::TeleportFall; }, 15,
        [&] { pilot.SteerTo(line.At((hole.From + hole.To) / 2, 0.8f * hole.Side)); });
    pilot.TakePicture("sw-hole");
    pilot.WaitFor(State::Raft, 4);
    pilot.Wait(0.5f);
    pilot.TakePicture("sw-dreams-on");
    EXPECT_LT(pilot.GetDistanceTo(line.At(flag)), 1);
    EXPECT_LT(K_AngleBetween(pilot.GetMover().GetForwardXZ(), line.At(flag + 1) - line.At(flag)), 0.5f);
    // The sheep counted before the fall stay counted, while the arrows are there again for the new
    // try.
    EXPECT_EQ(getSheep(), counted);
    EXPECT_TRUE(std::ranges::none_of(IT_COLLECT_G::GetAll(), &IT_COLLECT_G::IsCollected)) << "the arrows ahead are back";
    RideToEnd(pilot, DreamBeck, "MISSION_DREAM1", "KN");
}

TEST(Sheepwash, TheDreamsSheepCountWhoHasLandedBehindTheHoleAndNotWhoFallsIn)
{
    const BeckLine line  = DreamBeck.GetLine();
    const Vec2f&   sheep = DreamSheep[DreamLeapers];
    const Vec3f    ring = line.At(sheep.x, sheep.y), rim = line.At(DreamLeaps[0].From, 0.3f * DreamLeaps[0].Side);
    int            most  = 0;
    // Keeps the highest count seen. A sheep that was counted in passing and taken back after the
    // fall would still show.
    const auto     watch = [&] { most = std::max(most, FindMission("MISSION_DREAM1")->GetTally()->Done); };

    Pilot pilot({ .Play = "PlayLevel DREAM P_PAKO", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    PaddleUntil(pilot, DreamBeck, [&] { return pilot.GetPosition().x > line.At(DreamFlags[2] + 0.5f).x; });
    // Starts the record anew with the present count, so before is what he has on reaching this
    // flag.
    most = 0;
    watch();
    const int before = most;
    pilot.Until(
        "fall in", [&] { return pilot.GetState() == State::TeleportFall; }, 10,
        [&] {
            pilot.SteerTo(ring);
            watch();
        });
    EXPECT_EQ(most, before);

    pilot.WaitFor(State::Raft, 4);
    pilot.Until(
        "leap over it", [&] { return pilot.GetPosition().x > line.At(DreamLeaps[0].To + 1).x; }, 10,
        [&] {
            // Up to the rim of the hole he steers to the place for the leap, beyond it to a point
            // 2 behind the sheep. The key is held only within 0.25 of the rim.
            pilot.SteerTo(pilot.GetPosition().x < rim.x ? rim : line.At(sheep.x + 2, sheep.y));
            pilot.GetPad().Hold(Key::Jump, Vec3f::Distance(pilot.GetPosition(), rim) < 0.25f);
            watch();
        });
    EXPECT_EQ(most, before + 1);
}

TEST(Sheepwash, TheDreamHasAnEndWhateverHeDoesInIt)
{
    Pilot        pilot({ .Play = "PlayLevel DREAM P_PAKO", .AwaitsHero = false });
    // A fixed seed gives the same fumbling in each run, so a failure can be repeated.
    std::mt19937 dice(2);
    WaitForControl(pilot, 60);
    pilot.Fumble(20, dice);
    RideToEnd(pilot, DreamBeck, "MISSION_DREAM1", "KN");
}

TEST(Sheepwash, NothingFlashesUpBetweenTheFilmsThatEndTheDream)
{
    // The game's picture is open to view if no scene, dialog or loading screen is there and the
    // fade doesn't cover it fully. Between the films this must not be the case for a single frame.
    const auto isShown = [] {
        return !GetScene() && !GetDialog() && !ScriptMgr().LoadingScreen->IsActive() && ScriptMgr().Hud->GetFadeCover() < 1;
    };
    const auto isPlaying = [](const char* scene) { return GetScene() && GetScene()->GetRtcName() == K_NameCrc(scene); };

    Pilot pilot({ .Play = "PlayLevel DREAM P_PAKO", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    PaddleUntil(pilot, DreamBeck, [&] { return isPlaying("COUNTED"); });
    bool button = false;
    pilot.Until(
        "wake", [&] { return isPlaying("WAKE"); }, 60,
        [&] {
            // The assignment inside the call flips the key from frame to frame while a dialog is
            // open, so each one gets fresh presses, and keeps it up when there is none.
            pilot.GetPad().Hold(Key::A, button = GetDialog() && !button);
            ASSERT_FALSE(isShown()) << "at " << pilot.GetTime();
        });
}

TEST(Sheepwash, WhoGivesTheDreamUpWakes)
{
    Pilot pilot({ .Play = "PlayLevel DREAM P_PAKO", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    PauseGame(pilot);
    Choose(pilot, "Give up");
    Choose(pilot, "Yes");
    pilot.Until("be at the inn", [&] { return IsIn("KN") && pilot.HasHero(); });
    WaitForScene(pilot, "WAKE");
}

// Buys and plays both games from the menu. The slide comes first and its end leaves the shop open,
// so the second call begins there.
TEST(Sheepwash, TheSlideAndTheDreamArePlayedFromTheShop)
{
    Pilot      pilot({ .Play = AtTheTitle.Play, .Lines = "BeRich", .AwaitsHero = false });
    const auto isWon = [] { return GetDialogName() == "MINIGAMESUCCESS"; };

    PlayFromShop(pilot, "The peat slide", "SW");
    pilot.Until("slide to the flags", isWon, 45, [&] { SteerDownSlide(pilot); });
    pilot.Steer({});
    WaitForDialog(pilot, "MINIGAMESUCCESS");
    Choose(pilot, "Quit");
    WaitForDialog(pilot, "SHOP");

    PlayFromShop(pilot, "The dream", "DREAM");
    bool hasCheered = false;
    PaddleUntil(pilot, DreamBeck, [&] {
        // The gesture counts only in a picture without any fade. It has to be seen at some time
        // before the result opens, hence the remembering.
        hasCheered |= pilot.HasHero() && pilot.GetMover().Raft.GestureTime > 0 && ScriptMgr().Hud->GetFadeCover() == 0;
        return isWon();
    });
    EXPECT_TRUE(hasCheered) << "on the book, before his result comes";
    Choose(pilot, "Quit");
    WaitForDialog(pilot, "SHOP");
    for (const char* const button : { "Back", "Back", "Levels" })
        Choose(pilot, button);
    EXPECT_THAT(ReadDialog(), testing::ContainsRegex("The Dream.*Time: 00:"));
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}
