#include "game/Playthrough/Walkthrough.h"

#include "Agents/AnimatedAgent_K.h"
#include "Agents/RtcAgent_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/RtcPlayer_K.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/SurfaceFlag.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Levels/Inn/InnPlan.h"
#include "Missions/AfterMission.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionTemplate_G.h"
#include "Missions/Mission_CookingMorventi.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/FootPrints_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/SceneSearch.h"
#include "Progress/GameMgr_G.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Texts.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Kitchen.h"
#include "game/Pilot/Scenes.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"
#include "game/Playthrough/Errands.h"

using namespace Inn;

namespace {

const Setup InTheCellar{ .Play = "PlayLevel KN P_PAKO CELLAR", .AwaitsHero = false };
const Setup AtTheFrontDoor{ .Play = "PlayLevel KN P_PAKO", .AwaitsHero = false };

constexpr char Soup[] = "MISSION_COOKINGSOUPYESNO1", Orders[] = "MISSION_COOKINGMORVENTI1", Feast[] = "MISSION_MORVENTIMAKING1",
               Chase[] = "MISSION_CHASE2";

/// Counts what he has to put away.
class Cook : public Pilot {
public:
    using Pilot::Pilot;
    int GetCards() const { return Cards; }

private:
    void AfterFrame() override
    {
        Pilot::AfterFrame();
        const std::string card  = GetDialog() ? GetDialogName() : "";
        const bool        isNew = card != std::exchange(Card, card);
        Cards += isNew && !card.empty() && card != "INFOS";  // that one he has asked for
    }

    std::string Card;
    int         Cards = 0;
};

bool IsDark()
{
    return ScriptMgr().Hud->IsCoveringPicture();
}

/// Along the middle of the passage, clear of its marks.
void WalkAbreastOf(Pilot& pilot, const Vec3f& place)
{
    Follow(pilot, { { pilot.GetPosition().x, 0, FrontDoor.z }, { place.x, 0, FrontDoor.z } });
}

/// The game is saved by itself, and says so; one that wasn't begun at the title has no place for that, and asks.
void GoOnFromWork(Pilot& pilot)
{
    if (!ScriptMgr().GameMgr->GetCurrentSaveSlot())
        return SaveAndGoOn(pilot);
    pilot.Until("read that the game is saved",
                [] { return ScriptMgr().Hud->GetInGameText().find("The game is saved") != std::string::npos; });
    WaitForControl(pilot);
}

/// The cook goes on with the next job, and the hero isn't seen meanwhile.
void GoOnInKitchen(Pilot& pilot, const char* next)
{
    pilot.Until(
        "go on in the kitchen", [&] { return FindMission(next); }, 20,
        [&] {
            EXPECT_FALSE(pilot.HasHero() && GetObjectName(GetHeroNode()) == K_NameCrc("P_PAKO"));
            Route({}).Step(pilot);
        });
    if (ScriptMgr().GameMgr->GetCurrentSaveSlot())
        GoOnFromWork(pilot);
    WaitForControl(pilot);
}

void WakeGander(Pilot& pilot)
{
    FollowNose(pilot, ChaseRing, "The drovers are asleep");
    pilot.TakePicture("inn-5-taproom");
    BeginMission(pilot, Chase);
}

/// What he jumps in the flight.
std::vector<Vec3f> GetBenches()
{
    std::vector<Vec3f> benches;
    for (const Hurdle& hurdle : Hurdles)
        if (hurdle.Is == Hurdle::Kind::Benches || hurdle.Is == Hurdle::Kind::Topples)
            benches.push_back(hurdle.Place);
    return benches;
}

bool IsNearBench(const Pilot& pilot, float reach)
{
    return std::ranges::any_of(GetBenches(), [&](const Vec3f& bench) { return pilot.GetDistanceTo(bench) < reach; });
}

void FleeAlong(Pilot& pilot, std::vector<Goal> way, const std::function<void()>& watch = {})
{
    constexpr float cutsCorners = 0.3f, arrives = 0.08f;

    size_t next = 0;
    pilot.Until(
        "flee", [&] { return next == way.size() || GetRecord(Chase).IsWon(); }, 40,
        [&] {
            if (watch)
                watch();
            FleeTowards(pilot, way[next]);
            next += pilot.HasHero() && pilot.GetDistanceTo(way[next]) < (next + 1 < way.size() ? cutsCorners : arrives);
        });
    pilot.GetPad().Rest();
}

/// He reads all before he sets off: who stands still later is caught.
void Flee(Pilot& pilot)
{
    AskTheWay(pilot, Flight[1].front(), "on the second lap round the tower they end at the yellow arch");
    pilot.Forget();
    FleeAlong(pilot, { Vec3f::Lerp(Flight[0].front(), Flight[0].back(), 0.7f) });
    pilot.TakePicture("inn-6-gander");
    FleeAlong(pilot, { Flight[1].begin(), Flight[1].begin() + 3 });
    pilot.TakePicture("inn-7-court");
    FleeAlong(pilot, { Flight[1].begin() + 3, Flight[1].end() - 1 });
    pilot.TakePicture("inn-7-flags");
    FleeAlong(pilot, { Flight[1].back() });
    EXPECT_FALSE(pilot.WasIn(State::TeleportFall)) << "he knows the way, and was caught";
    WinMission(pilot, Chase, {});
    WaitForControl(pilot);
}

/// The sign at the gander who dives.
bool ShowsSwing()
{
    const ActionHint* const hint = ScriptMgr().ActionHints->GetShownHint();
    return hint && GetWords(hint->Deed) == "Swing";
}

/// As if the story had just come so far.
void SkipPast(Pilot& pilot, std::string_view mission)
{
    WaitForControl(pilot, 40);
    for (const char* step : { Soup, Orders, Feast, Chase }) {
        GetRecord(step).SetWon(true);
        if (step == mission)
            break;
    }
    pilot.Command("CheckUnlock");
}

void HopUpCasks(Pilot& pilot, const Vec3f& end)
{
    Hop(pilot, end + Vec3f{ -1.4f, 0, 0.5f },
        { end + Vec3f{ -1.05f, 0, 0.3f }, end + Vec3f{ -0.7f, 0, 0.3f }, end + Vec3f{ -0.3f, 0, 0.35f } });
}

}  // namespace

bool IsChargedByGander(const Pilot& pilot)
{
    constexpr float near = 1.1f, low = 0.1f;

    const Node_K* const gander = pilot.Find("CHASING_GANDER");
    if (!gander || !pilot.HasHero())
        return false;
    const Vec3f way = pilot.GetPosition() - gander->GetWorldPosition();
    return gander->GetWorldPosition().y < low && way.GetNormXZ() < near && way.DotProduct(pilot.GetMover().GetForwardXZ()) < 0
        && way.DotProduct(gander->WorldRot.RotateVec3(K_ForwardAxis)) > 0;
}

void FleeTowards(Pilot& pilot, const Goal& goal)
{
    constexpr float takeOff = 0.45f, slowDown = 1, beat = 0.2f;  // who is held up presses anew

    Route({ goal }).Step(pilot);
    const bool leaps = IsNearBench(pilot, takeOff) || IsChargedByGander(pilot);
    pilot.GetPad().Hold(Key::Jump, leaps && pilot.IsOnGround() && std::fmod(pilot.GetTime(), beat) < 0.8f * beat);
    pilot.GetPad().Hold(Key::Dash, !IsNearBench(pilot, slowDown));
}

void CarryRushUp(Pilot& pilot)
{
    constexpr float before = 0.65f, within = 0.25f, near = 1;

    const std::vector<Vec3f> way = GetWayUp();
    const Vec3f              at  = pilot.GetPosition();
    pilot.GetPad().Hold(Key::Context, ShowsSwing() && std::fmod(pilot.GetTime(), 0.4f) < 0.2f);
    for (int number = 0; const float share : RampGusts) {
        const Vec3f gust  = OnRamp(share);
        const float away  = Vec3f::Distance(gust, at);
        const bool  blows = Vec3f::Distance(pilot.Locate("GUST_LEAVES" + std::to_string(number++)), gust) < near;
        if (blows && (gust - at).DotProduct(OnRamp(share) - OnRamp(share - 0.05f)) > 0 && away < before && away > within)
            return pilot.GetPad().SetStick(0, 0);
    }
    const auto nearest = std::ranges::min_element(way, {}, [&](const Vec3f& corner) { return Vec3f::Distance(corner, at); });
    pilot.SteerTo(nearest + 1 == way.end() ? *nearest : nearest[1]);
}

void CookSoup(Pilot& pilot)
{
    WaitForControl(pilot, 40);
    pilot.TakePicture("inn-1-cellar");
    FollowNose(pilot, Bell, "Help the cook");
    pilot.TakePicture("inn-2-passage");
    Follow(pilot, { Bell }, GetScene);
    pilot.Until("see the bell ring", GetScene);
    EXPECT_TRUE(GetRecord(Soup).IsOpen());
    WaitForControl(pilot);
    SniffOut(pilot, KnotHole, "the knot-hole with the mark");
    BeginMiniGame(pilot, Soup);
    WinMiniGame(pilot, Soup);
    GoOnInKitchen(pilot, Orders);
}

void ServeOrder(Pilot& pilot, const std::string& first, const std::string& second)
{
    BeginMission(pilot, Orders);
    pilot.TakePicture("inn-4-orders");
    PlayMiniGame(pilot, first);
    EXPECT_FALSE(GetRecord(Orders).IsWon());
    BeginMiniGame(pilot, second);
    WinMiniGame(pilot, second);
    GoOnInKitchen(pilot, Feast);
    EXPECT_TRUE(GetRecord(Orders).IsWon());
}

void ServeOrders(Pilot& pilot)
{
    pilot.TakePicture("inn-4-reminder");
    if (!FindMission(Orders))  // the game was loaded
        FollowNose(pilot, Hatch, "The orders come in");
    ServeOrder(pilot, "MISSION_CUTTINGPOTATOES2", "MISSION_COOKINGSOUP1");
}

void CookFeast(Pilot& pilot)
{
    if (!FindMission(Feast))
        FollowNose(pilot, KitchenDoor, "The drovers are still hungry");
    BeginMission(pilot, Feast);
    AskTheWay(pilot, "MISSION_COOKINGPLATE2", "a cake should finish them");
    PlayMiniGame(pilot, "MISSION_COOKINGPLATE2");
    pilot.TakePicture("inn-4-feast");
    BeginMiniGame(pilot, "MISSION_COOKINGCAKE1");
    WinMiniGame(pilot, "MISSION_COOKINGCAKE1");
    pilot.Until("leave the table", IsDark, 3);
    pilot.Until("see the feast", GetScene, 10, [&] { EXPECT_TRUE(IsDark()) << "nothing is left to do in the kitchen"; });
    Watch(pilot, "FEAST");
    GoOnFromWork(pilot);
}

void FleeFromGander(Pilot& pilot)
{
    WakeGander(pilot);
    Flee(pilot);
}

void SaveInCourt(Pilot& pilot)
{
    SaveAt(pilot, CourtLantern);
}

void LightBeacon(Pilot& pilot)
{
    const std::vector<Vec3f> way = GetWayUp();
    AwaitMission(pilot, "MISSION_SWITCH1");
    FollowNose(pilot, RushPlace, "Pick up the burning rush");
    pilot.TakePicture("inn-8-rush");
    PickUp(pilot, "IT_RUSH");
    SniffOut(pilot, Lamp, "up the tower's ramp");
    for (const size_t corner : { size_t{ 12 }, way.size() - 1 }) {
        pilot.Until(
            "carry it up", [&] { return Vec3f::Distance(pilot.GetPosition(), way[corner]) < 0.1f; }, 40, [&] { CarryRushUp(pilot); });
        pilot.TakePicture("inn-9-ramp" + std::to_string(corner));
    }
    pilot.Until(
        "beat off the gander, and read the button",
        [] {
            const ActionHint* const hint = ScriptMgr().ActionHints->GetShownHint();
            return hint && GetWords(hint->Deed) == "Light";
        },
        20, [&] { CarryRushUp(pilot); });
    pilot.GetPad().Rest();
    ASSERT_TRUE(pilot.GetMover().GetLoad());
    pilot.Until(
        "see himself, the lamp and the button",
        [&] {
            const Vec3f button = ScriptMgr().ActionHints->GetShownHint()->GetPlace();
            return IsOnScreen(pilot, pilot.GetPosition()) && IsOnScreen(pilot, Lamp + K_UpAxis * WickHeight) && IsOnScreen(pilot, button);
        },
        0.3f);
    pilot.TakePicture("inn-9-top");
    for (const char* begun : { "MISSION_CHECK1", "MISSION_TUTORIAL1" })  // there the story has long been
        ScriptMgr().IsMissionConditionMet("YARD", begun)->SetWon(true);
    pilot.Press(Key::Context);
    Watch(pilot, "BEACON");
    WaitForDialog(pilot, "MISSIONSUCCESS", 40);
    pilot.TakePicture("inn-won");
    EXPECT_TRUE(IsIn("YARD")) << "from there ways lead to all that is left";
    const bool hasSlot = ScriptMgr().GameMgr->GetCurrentSaveSlot().has_value();
    AnswerDialog(pilot, TextId::GameWon, hasSlot ? TextId::SaveAndContinue : TextId::Continue);
    WaitForControl(pilot);
    pilot.TakePicture("inn-after-the-end");
    pilot.Until(
        "run on from there", [&, end = pilot.GetPosition()] { return Vec3f::Distance(pilot.GetPosition(), end) > 0.3f; }, 2,
        [&] { pilot.GetPad().SetStick(0, 1); });
    pilot.GetPad().Rest();
}

TEST(Inn, IsPlayedToItsEnd)
{
    Cook pilot(InTheCellar);
    WaitForControl(pilot, 40);
    ScriptMgr().GameMgr->SetCurrentSaveSlot(1);
    ScriptMgr().IsMissionConditionMet("SW", "MISSION_RAFT1")->SetWon(true);  // that is how he came
    CookSoup(pilot);
    const int cards = pilot.GetCards();
    ServeOrders(pilot);
    CookFeast(pilot);
    EXPECT_EQ(pilot.GetCards(), cards) << "one rush, from dish to dish";
    FleeFromGander(pilot);
    LightBeacon(pilot);
    EXPECT_THAT(pilot.GetErrors(), testing::IsEmpty());
}

TEST(Inn, TheStoryEndsAtTheTitle)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Chase);
    pilot.Command("CheckAutoStart");
    AwaitMission(pilot, "MISSION_SWITCH1");
    MissionManager_G::Get().WinMission(&GetRecord("MISSION_SWITCH1"));
    WaitForScene(pilot, "BEACON");
    pilot.Wait(1);
    SkipScene(pilot);
    AnswerDialog(pilot, TextId::GameWon, TextId::SaveAndQuit, 40);
    Choose(pilot, "1.");
    WaitForDialog(pilot, "MAIN", 30);
    EXPECT_THAT(pilot.GetErrors(), testing::IsEmpty());
    LoadGame(pilot);
    WaitForControl(pilot, 40);
    EXPECT_TRUE(ScriptMgr().IsMissionConditionMet("KN", "MISSION_SWITCH1")->IsWon());
}

TEST(Inn, HasTwentyStarsWithinReach)
{
    const auto& [inCellar, byHearth, inCourt] = Stashes;

    Pilot pilot(InTheCellar);
    SkipPast(pilot, Chase);
    pilot.Command("CheckAutoStart");
    AwaitMission(pilot, "MISSION_SWITCH1");

    Follow(pilot, { { -5.6f, 0, -3.3f }, { -5.6f, 0, -0.7f }, { -4.8f, 0, -2.1f } });
    Smash(pilot, inCellar);
    HopUpCasks(pilot, CellarCasks);
    for (const Vec3f& next : { CellarChests[0], CellarChests[1], Vec3f{ -2.3f, 0, -0.5f } })  // and on to the landing
        pilot.DoubleJumpTo(next);
    Follow(pilot, { { ChuteHead.x, 0, -0.4f }, { ChuteHead.x, 0, 0.7f } });
    Hop(pilot, { -5.1f, 0, 0.75f }, { { -5.2f, 0, 0.37f } });

    Follow(pilot, { { -5, 0, FrontDoor.z }, { 0.3f, 0, FrontDoor.z }, { 0.3f, 0, 3.3f } });
    Hop(pilot, { 0.05f, 0, 3.55f }, { { -0.5f, 0, 3.55f } });
    Follow(pilot, { { 0.2f, 0, 3.3f }, { 0.3f, 0, 2 } });
    Hop(pilot, LongTable + Vec3f{ -0.9f, 0, -0.95f }, { LongTable + Vec3f{ -0.9f, 0, -0.55f }, LongTable + Vec3f{ -0.7f, 0, -0.18f } });
    Follow(pilot, { LongTable + Vec3f{ 1, 0, -0.18f }, LongTable + Vec3f{ 1.2f, 0, -0.8f } });
    Hop(pilot, { 3, 0, 0.75f }, { { 3, 0, 0.37f }, { 3.45f, 0, 0.4f } });
    Follow(pilot, { { 3.5f, 0, 1.2f }, { 3.45f, 0, 3.4f }, { Hearth.x, 0, 3.5f } });
    Smash(pilot, byHearth);

    Follow(pilot, { { 4.5f, 0, 3.4f }, { 3.45f, 0, 3.4f }, { 3.5f, 0, 1.2f }, { 6.9f, 0, 1.2f } });
    Hop(pilot, { 7, 0, 3.2f }, { { 6.6f, 0, 3.2f } });
    Follow(pilot, { { 7, 0, 3 }, FlightStars[0] });
    HopUpCasks(pilot, CourtCasks);
    Follow(pilot, { { 11.8f, 0, 0.6f }, Flight[1][3], FlightStars[1], Flight[1][5] });
    Smash(pilot, inCourt);
    Follow(pilot, { FlightStars[2], TowerFoot });
    const std::vector<Vec3f> way = GetWayUp();
    TakeLastStar(pilot, { way.begin() + 1, way.end() });
}

TEST(Inn, ARushDroppedInAFallBurnsAtTheFireAgain)
{
    constexpr float high = 1.5f;

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Chase);
    pilot.Command("CheckAutoStart");
    AwaitMission(pilot, "MISSION_SWITCH1");
    FollowNose(pilot, RushPlace, "Pick up the burning rush");
    PickUp(pilot, "IT_RUSH");
    pilot.GetMover().SetPosition(TowerFoot + K_UpAxis * high);
    pilot.Until(
        "lose it", [&] { return !pilot.GetMover().GetCarried(); }, 3);
    pilot.Until(
        "see it by the fire", [&] { return Vec3f::Distance(pilot.Locate("IT_RUSH"), RushPlace) < 0.3f; }, 5);
    pilot.TakePicture("inn-rush-is-back");
    PickUp(pilot, "IT_RUSH");
}

/// As if he had just come so far up the ramp with it, a while after the last attack.
void CarryRushTo(Pilot& pilot, float share)
{
    constexpr float peace = 2.6f;  // seconds

    if (!pilot.GetMover().GetCarried()) {
        pilot.GetMover().TeleportAndHold(pilot.Locate("IT_RUSH") - Vec3f{ 0.15f, 0, 0 });
        PickUp(pilot, "IT_RUSH");
    }
    pilot.GetMover().TeleportOriented(OnRamp(share), Quat::SetAxisAngle(RampStart + share * RampTurn + QuarterTurn, K_UpAxis));
    pilot.Press(Key::RightStick);  // he looks up it
    pilot.Wait(peace);
}

void RunUpRamp(Pilot& pilot)
{
    const std::vector<Vec3f> way = GetWayUp();
    const auto near = std::ranges::min_element(way, {}, [&](const Vec3f& corner) { return Vec3f::Distance(corner, pilot.GetPosition()); });
    pilot.SteerTo(near + 1 == way.end() ? *near : near[1]);
}

TEST(Inn, AGustBlowsOutTheRushOfWhoRunsOnIntoIt)
{
    constexpr float before = 0.2f, steps = 1.2f, reach = 0.2f;  // a share of the ramp, and distances

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Chase);
    pilot.Command("CheckAutoStart");
    AwaitMission(pilot, "MISSION_SWITCH1");
    for (const float gust : RampGusts) {
        CarryRushTo(pilot, gust - before);
        pilot.Until(
            "lose it", [&] { return !pilot.GetMover().GetCarried(); }, 3, [&] { RunUpRamp(pilot); });
        EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::StartsWith("The gust has blown out the rush"));
        const auto getAway = [&] { return Vec3f::Distance(pilot.Locate("IT_RUSH"), pilot.GetPosition()); };
        EXPECT_LT(getAway(), steps);
        pilot.GetPad().Rest();  // while a key is held, the view doesn't turn
        pilot.Wait(1);
        pilot.GetPad().SetStick(0, 1);
        pilot.Until(
            "be led back to it by the key ahead", [&] { return getAway() < reach; }, 2);
        pilot.GetPad().Rest();
        pilot.TakePicture("inn-rush-burns-again");
        PickUp(pilot, "IT_RUSH");
    }
}

TEST(Inn, TheGanderBeatsOutTheRushOfWhoDoesNotSwingItAtHimInTime)
{
    constexpr float before = 0.11f, reach = 1.1f, steps = 0.9f;  // a share of the ramp, and distances
    constexpr float gone = 3;                                    // seconds

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Chase);
    pilot.Command("CheckAutoStart");
    AwaitMission(pilot, "MISSION_SWITCH1");
    const auto getAway = [&] { return Vec3f::Distance(pilot.Locate("FREED_GANDER"), pilot.GetPosition()); };
    for (const float sees : { RampDives[0], RampDives[2] })  // the others are for late views
        for (const bool runs : { true, false })
            for (const bool swings : { false, true }) {
                SCOPED_TRACE(testing::Message() << sees << (runs ? ", runs" : ", stands") << (swings ? ", swings" : ""));
                CarryRushTo(pilot, sees - before);
                pilot.Until(
                    "see him", [&] { return pilot.Locate("FREED_GANDER").y > 0; }, 2, [&] { RunUpRamp(pilot); });
                Vec3f place;
                pilot.Until(
                    "have met him", [&, met = false]() mutable { return (met |= getAway() < 0.9f) && getAway() > reach; }, 5,
                    [&] {
                        if (pilot.GetMover().GetCarried())
                            place = pilot.GetPosition();
                        runs ? RunUpRamp(pilot) : pilot.GetPad().SetStick(0, 0);
                        pilot.GetPad().Hold(Key::Context, swings && getAway() < reach);
                    });
                pilot.GetPad().Rest();
                EXPECT_EQ(pilot.GetMover().GetCarried() != nullptr, swings);
                if (!swings) {
                    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::StartsWith("The gander has beaten out the rush"));
                    EXPECT_TRUE(pilot.WasIn(State::DashBump)) << "he starts back";
                    EXPECT_LT(Vec3f::Distance(pilot.Locate("SPENT"), place), reach) << "black beside him";
                    const ActionHint* const hint = ScriptMgr().ActionHints->GetShownHint();
                    EXPECT_TRUE(!hint || hint->Gives == Reachable::Load) << "he has nothing to swing";
                    EXPECT_TRUE(!runs || Vec3f::Distance(pilot.Locate("IT_RUSH"), place) < steps);
                }
                pilot.GetMover().TeleportAndHold(OnRamp(RampDives[0] - 2 * before));  // there he isn't seen
                pilot.Wait(gone);
                CarryRushTo(pilot, RampDives[0] - 2 * before);  // a gust that begins where it lies is soon over
            }
}

TEST(Inn, OnTheRampNobodyHasToFaceTheGanderAmongTheLeaves)
{
    constexpr float top = TowerHeight - 0.05f;

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Chase);
    pilot.Command("CheckAutoStart");
    AwaitMission(pilot, "MISSION_SWITCH1");
    for (const float from : { 0.0f, RampGusts[1] - 0.32f }) {
        CarryRushTo(pilot, from);
        pilot.Until(
            "come to the top", [&] { return pilot.GetPosition().y > top; }, 30,
            [&] {
                CarryRushUp(pilot);
                const bool blows = pilot.Locate("GUST_LEAVES0").y > 0 || pilot.Locate("GUST_LEAVES1").y > 0;
                EXPECT_FALSE(blows && ShowsSwing()) << "at " << pilot.GetPosition().y;
            });
        pilot.GetPad().Rest();
    }
}

TEST(Inn, TheGanderComesBeforeTheLampUntilHeIsBeatenOff)
{
    constexpr float below = 0.96f, reach = 0.6f;  // a share of the ramp, and a distance

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Chase);
    pilot.Command("CheckAutoStart");
    AwaitMission(pilot, "MISSION_SWITCH1");
    int bout = 0;
    for (const bool swings : { false, true, false, true }) {
        SCOPED_TRACE(bout);
        const std::string gander = "LAST_GANDER" + std::to_string(bout);
        if (!pilot.GetMover().GetCarried() || bout == 0)
            CarryRushTo(pilot, below);
        pilot.Until(
            "see him", [&] { return pilot.Locate(gander).y > TowerHeight; }, 4, [&] { RunUpRamp(pilot); });
        const auto getAway = [&] { return Vec3f::Distance(pilot.Locate(gander), pilot.GetPosition()); };
        pilot.Until(
            "have met him", [&, met = false]() mutable { return (met |= getAway() < reach) && getAway() > 1; }, 4,
            [&] {
                RunUpRamp(pilot);
                pilot.GetPad().Hold(Key::Context, swings && getAway() < reach);
                EXPECT_TRUE(FindMission("MISSION_SWITCH1")) << "nobody lights the lamp meanwhile";
            });
        pilot.GetPad().Rest();
        EXPECT_EQ(pilot.GetMover().GetCarried() != nullptr, swings);
        bout += swings;
    }
    pilot.Until(
        "read that he may light it",
        [] {
            const ActionHint* const hint = ScriptMgr().ActionHints->GetShownHint();
            return hint && GetWords(hint->Deed) == "Light";
        },
        3, [&] { RunUpRamp(pilot); });
}

TEST(Inn, WhoTakesUpTheRushIsLedUpTheRampByTheKeyAhead)
{
    constexpr float aside = 0.2f, up = 0.4f;

    for (const Vec3f& from : { K_ForwardAxis, -K_ForwardAxis, K_SideAxis, -K_SideAxis }) {
        SCOPED_TRACE(testing::Message() << from.x << " " << from.z);
        Pilot pilot(AtTheFrontDoor);
        SkipPast(pilot, Chase);
        pilot.Command("CheckAutoStart");
        AwaitMission(pilot, "MISSION_SWITCH1");
        pilot.GetMover().TeleportAndHold(RushPlace + from * aside);
        PickUp(pilot, "IT_RUSH");
        pilot.Wait(0.5f);
        pilot.TakePicture("inn-rush-in-his-paws");
        pilot.GetPad().SetStick(0, 1);
        pilot.Until(
            "be on the ramp", [&] { return pilot.GetPosition().y > up; }, 4);
    }
}

TEST(Inn, WhoBringsTheRushToTheTopSeesTheLampAndTheKeyAheadLeadsThere)
{
    constexpr float below = 0.945f, near = 0.65f;  // a share of the ramp, and a distance

    for (const float radius : { 1.2f, 1.35f, 1.55f }) {
        SCOPED_TRACE(radius);
        Pilot pilot(AtTheFrontDoor);
        SkipPast(pilot, Chase);
        pilot.Command("CheckAutoStart");
        AwaitMission(pilot, "MISSION_SWITCH1");
        CarryRushTo(pilot, below);
        pilot.GetMover().TeleportOriented(OnRamp(below, radius), Quat::SetAxisAngle(RampStart + below * RampTurn + QuarterTurn, K_UpAxis));
        const auto blows = [&] { return pilot.Locate("GUST_LEAVES1").y > 0; };
        pilot.Until("see leaves fly", blows, 4);
        pilot.Until(
            "see them gone", [&] { return !blows(); }, 4);
        pilot.GetPad().SetStick(0, 1);
        pilot.Until(
            "come to the lamp", [&] { return Vec3f::Distance(pilot.GetPosition(), Lamp) < near; }, 2.5f);
        EXPECT_TRUE(IsOnScreen(pilot, Lamp + K_UpAxis * WickHeight));
    }
}

TEST(Inn, TheGanderIsSeenBesideTheLampAndBeatenOffByWhoSwingsAtTheSign)
{
    constexpr float held = 0.1f, goesOn = 0.8f;  // seconds

    for (const float rate : { 30.0f, 144.0f })
        for (const float reacts : { 0.05f, 0.7f })
            for (const float heading : { 0.0f, 2.0f, 4.0f }) {
                SCOPED_TRACE(testing::Message() << "after " << reacts << " at " << rate << ", from " << heading);
                Pilot pilot({ .Play = "PlayLevel KN P_PAKO", .FramesPerSecond = rate, .AwaitsHero = false });
                SkipPast(pilot, Chase);
                pilot.Command("CheckAutoStart");
                AwaitMission(pilot, "MISSION_SWITCH1");
                CarryRushTo(pilot, RampDives[0] - 0.1f);
                pilot.GetMover().TeleportAndHold(Lamp + Vec3f{ std::sin(heading), 0, std::cos(heading) } * 0.6f);
                for (int bout = 0; bout < Bouts; ++bout) {
                    pilot.Until("see the sign", ShowsSwing, 6);
                    EXPECT_TRUE(IsOnScreen(pilot, pilot.Locate("LAST_GANDER" + std::to_string(bout))));
                    pilot.TakePicture("inn-9-bout" + std::to_string(bout));
                    pilot.Wait(reacts);
                    pilot.GetPad().Hold(Key::Context, true);
                    pilot.Wait(held);
                    pilot.GetPad().Rest();
                    pilot.Wait(goesOn);
                    ASSERT_TRUE(pilot.GetMover().GetCarried());
                }
                pilot.Until(
                    "read that he may light it",
                    [] {
                        const ActionHint* const hint = ScriptMgr().ActionHints->GetShownHint();
                        return hint && GetWords(hint->Deed) == "Light";
                    },
                    3);
                EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::StartsWith("Unbeaten!"));
            }
}

TEST(Inn, WhoSwingsTheRushAtTheGanderWhenHeIsAlreadyThereKeepsIt)
{
    constexpr float before = 0.11f, there = 0.33f, gone = 1.1f;  // a share of the ramp, and distances

    for (const float rate : { 20.0f, 60.0f })
        for (const float sees : std::span(RampDives).first(3)) {  // before the last one he would dive there
            SCOPED_TRACE(testing::Message() << sees << " at " << rate);
            Pilot pilot({ .Play = "PlayLevel KN P_PAKO", .FramesPerSecond = rate, .AwaitsHero = false });
            SkipPast(pilot, Chase);
            pilot.Command("CheckAutoStart");
            AwaitMission(pilot, "MISSION_SWITCH1");
            CarryRushTo(pilot, sees - before);
            const auto getAway = [&] { return Vec3f::Distance(pilot.Locate("FREED_GANDER"), pilot.GetPosition()); };
            pilot.Until(
                "be reached", [&] { return getAway() < there; }, 7, [&] { RunUpRamp(pilot); });
            pilot.GetPad().Hold(Key::Context, true);
            pilot.Until(
                "be rid of him", [&] { return getAway() > gone; }, 3, [&] { pilot.GetPad().SetStick(0, 0); });
            EXPECT_TRUE(pilot.GetMover().GetCarried());
        }
}

TEST(Inn, WhoSwingsTheRushWhenHeIsShownTheButtonMeetsTheGander)
{
    constexpr float before = 0.11f, reacts = 0.25f, held = 0.1f;  // a share of the ramp, and seconds

    for (const float rate : { 30.0f, 60.0f })
        for (const bool runs : { true, false }) {
            SCOPED_TRACE(testing::Message() << (runs ? "runs" : "stands") << " at " << rate);
            Pilot pilot({ .Play = "PlayLevel KN P_PAKO", .FramesPerSecond = rate, .AwaitsHero = false });
            SkipPast(pilot, Chase);
            pilot.Command("CheckAutoStart");
            AwaitMission(pilot, "MISSION_SWITCH1");
            CarryRushTo(pilot, RampDives[0] - before);
            bool       isSeen = false;
            const auto go     = [&] {
                isSeen |= pilot.Locate("FREED_GANDER").y > 0;
                runs || !isSeen ? RunUpRamp(pilot) : pilot.GetPad().SetStick(0, 0);
            };
            const auto getAway = [&] { return Vec3f::Distance(pilot.Locate("FREED_GANDER"), pilot.GetPosition()); };
            pilot.Until(
                "see the button", [] { return ScriptMgr().ActionHints->GetShownHint() != nullptr; }, 6, go);
            EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::StartsWith("The gander dives"));
            const float seen = pilot.GetTime();
            pilot.Until(
                "have met him", [&, met = false]() mutable { return (met |= getAway() < 0.9f) && getAway() > 1.1f; }, 3,
                [&] {
                    go();
                    pilot.GetPad().Hold(Key::Context, pilot.GetTime() > seen + reacts && pilot.GetTime() < seen + reacts + held);
                });
            EXPECT_TRUE(pilot.GetMover().GetCarried());
        }
}

TEST(Inn, ASwingThatIsUnderWayWhenTheSignAppearsCountsAndTheSignStays)
{
    constexpr float before = 0.11f, early = 0.15f, held = 0.1f, grace = 0.3f;  // a share of the ramp, and seconds

    float shown = 0;  // each run is like the one before
    for (const bool swings : { false, true }) {
        Pilot pilot(AtTheFrontDoor);
        SkipPast(pilot, Chase);
        pilot.Command("CheckAutoStart");
        AwaitMission(pilot, "MISSION_SWITCH1");
        CarryRushTo(pilot, RampDives[0] - before);
        const auto isTime = [&] { return swings ? pilot.GetTime() > shown - early : ShowsSwing(); };
        pilot.Until("come to the moment", isTime, 7, [&] { RunUpRamp(pilot); });
        if (!swings) {
            shown      = pilot.GetTime();
            float seen = shown;
            pilot.Until(
                "lose the rush", [&] { return !pilot.GetMover().GetCarried(); }, 3,
                [&] {
                    pilot.GetPad().SetStick(0, 0);
                    seen = ShowsSwing() ? pilot.GetTime() : seen;
                });
            EXPECT_LT(pilot.GetTime() - seen, grace + pilot.GetStep());
            continue;
        }
        EXPECT_FALSE(ShowsSwing());
        pilot.GetPad().Hold(Key::Context, true);
        pilot.Wait(held);
        pilot.GetPad().Rest();
        pilot.Wait(2);
        EXPECT_TRUE(pilot.GetMover().GetCarried());
    }
}

TEST(Inn, WhoSwingsTheRushAgainAndAgainLosesItToTheGander)
{
    constexpr float before = 0.11f;  // a share of the ramp

    for (const float beat : { 0.15f, 0.2f, 0.4f })
        for (const bool isUp : { false, true }) {
            SCOPED_TRACE(testing::Message() << "each " << beat << (isUp ? " at the lamp" : ""));
            Pilot pilot(AtTheFrontDoor);
            SkipPast(pilot, Chase);
            pilot.Command("CheckAutoStart");
            AwaitMission(pilot, "MISSION_SWITCH1");
            CarryRushTo(pilot, RampDives[0] - before);
            if (isUp)
                pilot.GetMover().TeleportAndHold(Lamp + Vec3f{ 0.6f, 0, 0 });
            pilot.Until(
                "lose it", [&] { return !pilot.GetMover().GetCarried(); }, 9,
                [&] {
                    isUp || ScriptMgr().ActionHints->GetShownHint() ? pilot.GetPad().SetStick(0, 0) : RunUpRamp(pilot);
                    pilot.GetPad().Hold(Key::Context, std::fmod(pilot.GetTime(), beat) < beat / 2);
                });
        }
}

TEST(Inn, WhoRunsRoundTheLampIsSeenFromBehindAndNotFromAbove)
{
    constexpr float away = 0.55f, usual = 0.7f, apart = 1.05f;  // a distance, and radians

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Chase);
    pilot.Command("CheckAutoStart");
    AwaitMission(pilot, "MISSION_SWITCH1");
    for (float heading = 0.5f; heading < 2 * K_Pi; heading += apart) {
        SCOPED_TRACE(heading);
        pilot.GetMover().TeleportOriented(Lamp + Vec3f{ std::sin(heading), 0, std::cos(heading) } * away,
                                          Quat::SetAxisAngle(heading, K_UpAxis));
        pilot.Press(Key::RightStick);
        for (const float aside : { 0.0f, 1.0f, 0.0f }) {
            pilot.GetPad().SetStick(aside, 0);
            pilot.Wait(0.7f);
            const Vec3f way = pilot.GetEye() - pilot.GetPosition();
            EXPECT_LT(std::atan2(way.y, way.GetNormXZ()), usual);
        }
    }
}

TEST(Inn, TheEyeGoesRoundTheLampAndNeverIntoIt)
{
    constexpr float body = 0.37f, away = 0.55f, apart = 1.57f, lasts = 2;  // distances, radians and seconds
    constexpr float steep = 0.75f;                                         // radians

    for (const float rate : { 30.0f, 60.0f })
        for (const Vec2f& way : { Vec2f{ 1, 0 }, Vec2f{ -1, 0 }, Vec2f{ 0, -1 }, Vec2f{ 0.7f, -0.7f } }) {
            Pilot pilot({ .Play = "PlayLevel KN P_PAKO", .FramesPerSecond = rate, .AwaitsHero = false });
            SkipPast(pilot, Chase);
            pilot.Command("CheckAutoStart");
            AwaitMission(pilot, "MISSION_SWITCH1");
            CarryRushTo(pilot, RampDives[0] - 0.1f);
            for (const float speed : { 1.0f, 0.5f })
                for (float heading = 0.5f; heading < 2 * K_Pi; heading += apart) {
                    SCOPED_TRACE(testing::Message() << way.x << " " << way.y << " at " << rate << ", " << speed << " from " << heading);
                    pilot.GetMover().TeleportOriented(Lamp + Vec3f{ std::sin(heading), 0, std::cos(heading) } * away,
                                                      Quat::SetAxisAngle(heading + K_Pi, K_UpAxis));
                    pilot.GetHero().ResetCamera();
                    pilot.Wait(0.1f);
                    float nearest = away, steepest = 0;
                    for (const float end = pilot.GetTime() + lasts; pilot.GetTime() < end; pilot.RunFrame()) {
                        pilot.GetPad().SetStick(way.x * speed, way.y * speed);
                        pilot.GetPad().Hold(Key::Context, ShowsSwing() && std::fmod(pilot.GetTime(), 0.4f) < 0.2f);
                        const Vec3f eye = pilot.GetEye(), sight = eye - pilot.GetPosition();
                        nearest  = std::min(nearest, (eye - Lamp).GetNormXZ());
                        steepest = std::max(steepest, std::atan2(sight.y, sight.GetNormXZ()));
                    }
                    EXPECT_GT(nearest, body);
                    EXPECT_LT(steepest, steep);
                }
        }
}

TEST(Inn, WhoCarriesFireUpTheRampLightsItsLampsForGood)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Chase);
    pilot.Command("CheckAutoStart");
    AwaitMission(pilot, "MISSION_SWITCH1");
    const auto isLit = [&](size_t lamp) {
        return Vec3f::Distance(pilot.Locate("RAMP_LAMP" + std::to_string(lamp)), OnRamp(RampLamps[lamp])) < RampRadius - TowerRadius;
    };
    SkipTo(pilot, OnRamp(RampLamps[1]));
    EXPECT_FALSE(isLit(1));

    SkipTo(pilot, TowerFoot);
    PickUp(pilot, "IT_RUSH");
    pilot.GetMover().TeleportAndHold(OnRamp(RampLamps[1]));
    pilot.Wait(1);
    EXPECT_TRUE(isLit(1));
    EXPECT_FALSE(isLit(2));

    for (const char* again : { "ResetGame 1", "PlayLevel KN P_PAKO" }) {
        SCOPED_TRACE(again);
        pilot.Command(again);
        pilot.Wait(1);
        WaitForControl(pilot, 40);
        EXPECT_TRUE(isLit(1));
        EXPECT_FALSE(isLit(2));
    }
}

TEST(Inn, WhoLosesHisLastHeartInTheFireWakesBesideTheRush)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Chase);
    SkipTo(pilot, OnRamp(RampGusts[0]));
    SkipTo(pilot, RushPlace);
    ScriptMgr().Life.AddLife(-2);
    pilot.Until(
        "lose it", [&] { return pilot.WasIn(State::Checkpoint); }, 20, [&] { pilot.SteerTo(Bonfire); });
    pilot.GetPad().Rest();
    WaitForControl(pilot);
    EXPECT_LT(pilot.GetDistanceTo(TowerFoot), 0.2f);
}

TEST(Inn, WhoLeapsOffTheTowerLandsOrIsPutBackUnhurt)
{
    constexpr float harmless = 0.35f, rampEnd = 1, near = 0.6f;

    for (const float share : { 0.2f, 0.5f, 0.85f, 1.05f, 1.25f, 1.45f }) {
        SCOPED_TRACE(share);
        Pilot pilot(AtTheFrontDoor);
        SkipTo(pilot, OnRamp(std::min(share, rampEnd)));
        SkipTo(pilot, OnRamp(share, share < 1.1f ? RampRadius - 0.15f : TowerRadius - 0.2f));
        pilot.Forget();
        const float heading = RampStart + share * RampTurn;
        pilot.Until(
            "leap over the rail", [&] { return pilot.WasIn(State::TeleportFall) || pilot.GetPosition().y < 0.01f; }, 5,
            [&] {
                pilot.Steer({ std::sin(heading), 0, std::cos(heading) });
                pilot.GetPad().Hold(Key::Jump, pilot.IsOnGround());
            });
        pilot.GetPad().Rest();
        WaitForControl(pilot);
        pilot.TakePicture("inn-leapt");
        EXPECT_EQ(pilot.GetLifeLost(), 0);
        EXPECT_EQ(pilot.WasIn(State::TeleportFall), share > harmless);
        EXPECT_TRUE(share < harmless || pilot.GetDistanceTo(OnRamp(std::min(share, rampEnd))) < near);
    }
}

TEST(Inn, TheRailOfTheRampHoldsWhoRunsAgainstIt)
{
    constexpr float patience = 3, askance = 0.6f;

    Pilot pilot(AtTheFrontDoor);
    for (const float share : { 0.3f, 0.7f, 1.04f }) {
        for (const float side : { -askance, askance }) {
            SkipTo(pilot, OnRamp(share));
            const float heading = RampStart + share * RampTurn + side;
            pilot.Until(
                "run against the rail", [&, end = pilot.GetTime() + patience] { return pilot.GetTime() > end; }, 2 * patience,
                [&] {
                    pilot.Steer({ std::sin(heading), 0, std::cos(heading) });
                });
            pilot.GetPad().Rest();
            EXPECT_LT((pilot.GetPosition() - Tower).GetNormXZ(), RampRadius) << share;
        }
    }
}

TEST(Inn, NothingUnseenStopsWhoLeapsOverTheRailsOfTheTower)
{
    constexpr float topRail = 0.3f, near = 0.03f, across = 0.15f;

    Pilot pilot(AtTheFrontDoor);
    SkipTo(pilot, OnRamp(0.3f));
    const auto isBarred = [&](const Vec3f& foot, float height) {
        const Vec3f    out = Vec3f{ foot.x - Tower.x, 0, foot.z - Tower.z }.Normalize() * across, place = foot + K_UpAxis * height;
        CollisionHit_K hit;
        return pilot.GetHero().GetNode()->GetWorld()->QueryRay(SegmentBetween(place - out, place + out), hit,
                                                               { SurfaceFlag::Solid, HitKind::Solids }, {});
    };
    for (const Vec3f& foot : { OnRamp(0.4f, RampRadius), OnRamp(0.8f, RampRadius), OnRamp(1.6f, TowerRadius) }) {
        EXPECT_TRUE(isBarred(foot, topRail - near));
        EXPECT_FALSE(isBarred(foot, topRail + near));
    }
}

TEST(Inn, TheViewComesToRestAtTheRailsOfTheTower)
{
    constexpr float turning = 0.45f, settling = 2, still = 1, near = 0.3f;  // seconds, and a distance

    Pilot pilot(AtTheFrontDoor);
    SkipTo(pilot, OnRamp(1.1f, RampRadius - 0.1f));
    for (int side = 0; side < 8; ++side) {
        pilot.GetPad().SetCameraStick(1, 0);
        pilot.Wait(turning);
        pilot.GetPad().Rest();
        pilot.Wait(settling);
        const Vec3f eye = pilot.GetEye();
        pilot.Wait(still);
        EXPECT_LT(Vec3f::Distance(pilot.GetEye(), eye), 0.01f) << side;
        EXPECT_GT(Vec3f::Distance(eye, pilot.GetPosition()), near) << side;
    }
}

TEST(Inn, TheViewLooksAlongTheRampThatHeRunsUp)
{
    constexpr float settled = 0.3f, aside = 0.25f;  // a share of the ramp, and radians

    Pilot pilot(AtTheFrontDoor);
    SkipTo(pilot, OnRamp(0.05f));
    const std::vector<Vec3f> way = GetWayUp();
    Follow(pilot, { way.begin() + 4, way.end() - 3 }, [&] {
        const Vec3f out  = pilot.GetPosition() - Tower;
        const float turn = YawBetween({ out.z, 0, -out.x }, LensOf(pilot).GetDirection());
        EXPECT_TRUE(out.y < settled * TowerHeight || std::abs(turn) < aside) << out.y << ": " << turn;
        return HasFailure();
    });
}

TEST(Inn, WhoAsksForTheViewAheadOnTheRampSeesItRiseBeforeHimAndForwardLeadsUpIt)
{
    constexpr float ahead = 0.12f, toWall = -0.8f, toRail = 0.8f;  // a share of the ramp, and radians
    constexpr struct {
        float Share, Radius, Askance;
    } places[] = {
        { 0.15f, 1.35f, 0 },     { 0.3f, 1.17f, toWall }, { 0.4f, 1.17f, 0 },      { 0.5f, 1.35f, toWall },
        { 0.6f, 1.55f, toWall }, { 0.7f, 1.55f, 0 },      { 0.8f, 1.35f, toRail },
    };
    Pilot pilot(AtTheFrontDoor);
    for (const auto& [share, radius, askance] : places) {
        SCOPED_TRACE(share);
        SkipTo(pilot, OnRamp(share));
        pilot.GetMover().TeleportOriented(OnRamp(share, radius),
                                          Quat::SetAxisAngle(RampStart + share * RampTurn + QuarterTurn + askance, K_UpAxis));
        pilot.Wait(0.3f);
        pilot.Press(Key::RightStick);
        pilot.Wait(1.5f);
        pilot.TakePicture("inn-ramp-ahead");
        EXPECT_TRUE(IsOnScreen(pilot, OnRamp(share + ahead)));
        EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition()));

        const float height = pilot.GetPosition().y;
        pilot.GetPad().SetStick(0, 1);
        pilot.Wait(0.7f);
        pilot.GetPad().Rest();
        EXPECT_GT(pilot.GetPosition().y, height + 0.6f * ahead * TowerHeight);
    }
}

TEST(Inn, WhoHasLookedRoundOnTheRampIsLedUpItAgainByTheKeyAhead)
{
    constexpr float patience = 3, up = 0.07f;  // seconds, and a share of the ramp

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Chase);
    pilot.Command("CheckAutoStart");
    AwaitMission(pilot, "MISSION_SWITCH1");
    for (const float share : { 0.04f, 0.42f }) {  // where nobody dives
        SCOPED_TRACE(share);
        CarryRushTo(pilot, share);
        pilot.GetMover().TeleportOriented(OnRamp(share), Quat::SetAxisAngle(RampStart + share * RampTurn + K_Pi, K_UpAxis));  // at the wall
        pilot.Press(Key::RightStick);
        pilot.Wait(0.5f);
        pilot.GetPad().SetStick(0, 1);
        pilot.Until(
            "run on up", [&] { return pilot.GetPosition().y > (share + up) * TowerHeight; }, patience);
        pilot.GetPad().Rest();
    }
}

TEST(Inn, WhoRunsBackOnTheRampComesDownItWithTheViewBehindHim)
{
    constexpr float clear = 0.15f, outside = 0.2f, there = 0.3f;  // units; the last a share of the ramp

    Pilot pilot(AtTheFrontDoor);
    for (const float share : { 0.5f, 0.8f }) {
        SCOPED_TRACE(share);
        SkipTo(pilot, OnRamp(share));
        pilot.GetMover().TeleportOriented(OnRamp(share), Quat::SetAxisAngle(RampStart + share * RampTurn + QuarterTurn, K_UpAxis));
        pilot.Press(Key::RightStick);
        pilot.Wait(1);
        pilot.GetPad().SetStick(0, -1);
        pilot.Until(
            "come down", [&] { return pilot.GetPosition().y < (share - there) * TowerHeight; }, 3,
            [&] {
                const float away = (pilot.GetPosition() - Tower).GetNormXZ();
                EXPECT_TRUE(away > TowerRadius + clear && away < RampRadius - clear) << away;
                EXPECT_LT((pilot.GetEye() - Tower).GetNormXZ(), RampRadius + outside);
            });
        pilot.GetPad().Rest();
        EXPECT_TRUE(IsOnScreen(pilot, OnRamp(share - there - 0.1f)));
    }
}

TEST(Inn, ForwardAloneLeadsUpTheRampBetweenItsWalls)
{
    constexpr float foot = 0.05f, clear = 0.15f;

    Pilot pilot(AtTheFrontDoor);
    SkipTo(pilot, OnRamp(foot));
    pilot.GetMover().TeleportOriented(OnRamp(foot), Quat::SetAxisAngle(RampStart + foot * RampTurn + QuarterTurn, K_UpAxis));
    pilot.GetHero().ResetCamera();
    pilot.Wait(0.5f);
    pilot.GetPad().SetStick(0, 1);
    pilot.Until(
        "come up", [&] { return pilot.GetPosition().y > 0.95f * TowerHeight; }, 10,
        [&] {
            const float away = (pilot.GetPosition() - Tower).GetNormXZ();
            EXPECT_TRUE(away > TowerRadius + clear && away < RampRadius - clear) << away;
        });
    pilot.Until(
        "see the lamp", [&] { return IsOnScreen(pilot, Lamp + K_UpAxis * WickHeight); }, 1);
}

TEST(Inn, WallsKeepTheHeroWhereTheViewHasRoomBehindHim)
{
    constexpr float room = 0.24f, patience = 1.5f;
    constexpr Vec3f walls[][2] = {
        // from where he runs, and the wall before him
        { { -4.2f, CellarFloor, -3 }, { -4.2f, CellarFloor, Cellar.Min.z } },
        { { -5.5f, CellarFloor, -2 }, { Cellar.Min.x, CellarFloor, -2 } },
        { { -3, 0, 1.3f }, { -3, 0, Passage.Max.z } },
        { { 1.5f, 0, 0.8f }, { 1.5f, 0, Taproom.Min.z } },
        { { 12.7f, 0, 4.6f }, { Court.Max.x, 0, 4.6f } },
        { { 9.4f, 0, 8.2f }, { Tower.x, 0, Tower.z + RampRadius } },
    };
    Pilot pilot(AtTheFrontDoor);
    for (const auto& [start, wall] : walls) {
        SkipTo(pilot, start);
        pilot.Until(
            "run against the wall", [&, end = pilot.GetTime() + patience] { return pilot.GetTime() > end; }, 2 * patience,
            [&] { pilot.Steer(FlatDirection(wall - start)); });
        pilot.GetPad().Rest();
        const float gap = (pilot.GetPosition() - wall).GetNormXZ();
        EXPECT_GT(gap, room) << start.x << " " << start.z;
        EXPECT_LT(gap, 2 * room) << "he gets there";
    }
}

TEST(Inn, WhoRunsAtTheCameraIntoACornerAndLetsGoThereIsSoonSeenFromTheSide)
{
    constexpr Vec3f corner{ Court.Max.x - 0.7f, 0, Court.Min.z + 1.4f };

    Pilot pilot(AtTheFrontDoor);
    SkipTo(pilot, corner);
    ExpectSightAfterLettingGo(pilot, corner, 0);
}

TEST(Inn, TheGanderCatchesWhoDawdlesInAnyStage)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);

    const std::vector<std::vector<Vec3f>> stages = GetFlightStages();
    std::vector<Goal>                     way;
    for (const std::vector<Vec3f>& stage : stages) {
        way.push_back(Vec3f::Lerp(stage[0], stage[1], 0.6f));
        FleeAlong(pilot, way);
        ScriptMgr().Life.AddLife(PlayerLife::MostLife);
        pilot.Forget();
        pilot.Until("be caught", [&] { return pilot.WasIn(State::TeleportFall); });
        pilot.Wait(0.3f);
        pilot.TakePicture("inn-caught");
        EXPECT_LT(pilot.GetDistanceTo("KILL"), 0.6f) << "until the picture is dark";
        const Node_K& gander = *pilot.Find("KILL");
        EXPECT_LT(LensOf(pilot).GetDirection().DotProduct(gander.WorldRot.RotateVec3(K_ForwardAxis)), 0) << "its face is seen";
        for (const float height : { 0.1f, 0.45f })  // he, and its head
            EXPECT_TRUE(IsOnScreen(pilot, gander.GetWorldPosition() + K_UpAxis * height));
        pilot.WaitFor(State::Wait, 20);
        pilot.Wait(1.7f);
        EXPECT_EQ(pilot.GetState(), State::Wait) << "he has time to look round";
        EXPECT_GT(pilot.GetDistanceTo("KILL"), &stage == &stages.front() ? 1.5f : 2.2f) << "and a lead";
        WaitForControl(pilot);
        EXPECT_LT(pilot.GetDistanceTo(stage[0]), 0.2f);
        way.assign(stage.begin(), stage.end());
    }

    FleeAlong(pilot, way);
    WinMission(pilot, Chase, {});
    WaitForControl(pilot);
    LightBeacon(pilot);
}

TEST(Inn, WhoeverHadTheGanderAtHisHeelsSetsOffWithAFullLeadAfterEachCatch)
{
    constexpr float atHisHeels = 1.3f, before = 0.5f, half = 0.5f;

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);

    const std::vector<std::vector<Vec3f>> stages = GetFlightStages();
    std::vector<Goal>                     way;
    for (size_t number = 1; number < stages.size(); ++number) {
        SCOPED_TRACE(number);
        const std::vector<Vec3f>& stage = stages[number];
        const Vec3f               last = stages[number - 1].rbegin()[1], on = Vec3f::Lerp(stage[0], stage[1], 0.6f);
        if (!way.empty())
            way.pop_back();  // where the stage ends
        way.push_back(stage[0] - FlatDirection(stage[0] - last) * before);
        FleeAlong(pilot, way);
        pilot.Until("have it near", [&] { return pilot.GetDistanceTo("KILL") < atHisHeels; });
        for (int times = 0; times < 2; ++times) {
            FleeAlong(pilot, { stage[0], on });
            ScriptMgr().Life.AddLife(PlayerLife::MostLife);
            pilot.Forget();
            pilot.Until("be caught", [&] { return pilot.WasIn(State::TeleportFall); });
            WaitForControl(pilot);
            EXPECT_LT(InGamePlayer_G::OfFirstPlayer()->MiniGameGauge.Value, half);
            EXPECT_GT(pilot.GetDistanceTo("KILL"), 2.2f);
        }
        way.assign(stage.begin(), stage.end());
    }
}

TEST(Inn, WhoFleesSeesEachBenchInTimeAndTheGanderAgainAndAgainButNeverBeforeTheWay)
{
    constexpr float inTime = 0.8f, near = 0.5f, again = 3.6f, head = 0.45f, aside = 0.1f, farBehind = 2.3f;

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    EXPECT_TRUE(IsOnScreen(pilot, Hurdles[0].Place)) << "before he runs";

    const std::vector<Vec3f> benches = GetBenches();
    std::vector<float>       seenFor(benches.size());  // seconds, until he is there
    std::vector<bool>        isPassed(benches.size());
    std::vector<Goal>        way(Flight[0].begin(), Flight[0].end());
    way.insert(way.end(), Flight[1].begin() + 1, Flight[1].end());
    const Vec3f chargedAt = Flight[1][SecondLap + 3];  // on the way there it comes from ahead
    float       unseen    = 0;                         // for so long, it
    const auto  asideOf   = [&](const Vec3f& place) {
        return K_UpAxis.Cross(LensOf(pilot).GetDirection()).DotProduct(place - pilot.GetPosition());
    };
    FleeAlong(pilot, way, [&] {
        const Vec3f gander = pilot.Locate("CHASING_GANDER");
        const bool  isFar  = pilot.GetDistanceTo("KILL") > farBehind;
        unseen             = isFar || IsOnScreen(pilot, gander + K_UpAxis * head) ? 0 : unseen + pilot.GetStep();
        EXPECT_LT(unseen, again);
        // All bends of the court turn towards the tower. When it falls back, it may pass there behind him.
        Vec3f      end;
        const bool mayCharge = FindMission(Chase) && FindMission(Chase)->GetSmellTarget(end) && Vec3f::Distance(end, chargedAt) < near;
        const bool isAhead =
            pilot.GetPosition().x > Court.Min.x && !mayCharge && LensOf(pilot).GetDirection().DotProduct(gander - pilot.GetPosition()) > 0;
        EXPECT_TRUE(unseen > 0 || !isAhead || asideOf(gander) * asideOf(Tower) < aside);
        for (size_t i = 0; i < benches.size(); ++i) {
            isPassed[i] = isPassed[i] || pilot.GetDistanceTo(benches[i]) < near;
            if (!isPassed[i])
                seenFor[i] = IsOnScreen(pilot, benches[i]) ? seenFor[i] + pilot.GetStep() : 0;
        }
    });
    for (const float seconds : std::span(seenFor).subspan(1))
        EXPECT_GT(seconds, inTime);
}

TEST(Inn, WhoOnlyRunsWhereTheRadarPointsEscapesTheGander)
{
    constexpr float takeOff = 0.42f, slowDown = 1, slow = 0.5f, nearest = 0.8f;

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    pilot.Forget();
    Vec3f at;
    pilot.Until(
        "follow the radar", [&] { return GetRecord(Chase).IsWon(); }, 40,
        [&] {
            EXPECT_GT(pilot.GetDistanceTo("KILL"), nearest) << "nor is it before the eye between two stages";
            pilot.Steer(FlatDirection(ScriptMgr().Smells->FindNextBend().value_or(Tower) - pilot.GetPosition()));
            const Vec3f before = std::exchange(at, pilot.GetPosition());
            const bool  isHeldUp =
                IsNearBench(pilot, slowDown) && Vec3f::Distance(before, at) < slow * pilot.GetStep();  // at the end of a bench
            pilot.GetPad().Hold(Key::Jump, (IsNearBench(pilot, takeOff) || IsChargedByGander(pilot) || isHeldUp) && pilot.IsOnGround());
            pilot.GetPad().Hold(Key::Dash, !IsNearBench(pilot, slowDown));
        });
    pilot.GetPad().Rest();
    EXPECT_FALSE(pilot.WasIn(State::TeleportFall));
}

TEST(Inn, WhoSetsOffBeforeTheGanderIsLoadedHasItBehindHimAllTheSame)
{
    constexpr float slowly = 10, nearest = 1.5f, takeOff = 0.55f;

    Pilot pilot({ .Play = "PlayLevel KN P_PAKO", .FramesPerSecond = slowly, .AwaitsHero = false });
    SkipPast(pilot, Feast);
    Follow(pilot, { ByTheTaproom, { ChaseRing.x, 0, ByTheTaproom.z }, Chase });
    pilot.Until("wake the gander", GetScene);
    WaitForDialog(pilot, "TEXTBOX", 60);
    pilot.Until(
        "set off", [] { return !GetDialog(); }, 5, [&] { Route({}).Step(pilot); });
    pilot.Forget();
    pilot.GetPad().SetStick(0, 1);
    pilot.GetPad().Hold(Key::Dash, true);
    pilot.Until(
        "come to the first bench", [&] { return IsNearBench(pilot, takeOff); }, 20,
        [&] { EXPECT_GT(pilot.GetDistanceTo("KILL"), nearest); });
    EXPECT_TRUE(pilot.WasIn(State::Dash)) << "he slides";
}

TEST(Inn, WhoHasEscapedIsToldAtOnceWhatIsNext)
{
    constexpr float slowly = 12, soon = 2.5f;

    Pilot pilot({ .Play = "PlayLevel KN P_PAKO", .FramesPerSecond = slowly, .AwaitsHero = false });
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    ScriptMgr().GameMgr->SetCurrentSaveSlot(0);
    ScriptMgr().Life.AddLife(-2);
    MissionManager_G::Get().WinMission(&GetRecord(Chase));
    WaitForScene(pilot, "STUCK");
    SkipScene(pilot);
    pilot.Until("be seen again", [&] { return !GetScene() && pilot.HasHero() && !IsDark(); });
    pilot.Until("be told", GetDialog, soon);
    EXPECT_EQ(ScriptMgr().Life.Life, ScriptMgr().Life.MaxLife);
}

TEST(Inn, NothingAlongTheWallsOrBoardsHoldsWhoFlees)
{
    constexpr float slow = 0.2f, near = 0.75f;            // a speed, and a distance
    constexpr float beat = 0.4f, patience = 1.1f * beat;  // seconds; before a bench he is held until he jumps again
    constexpr float boards = 2;                           // so far from their middle

    const auto isAtWall = [](const Vec3f& at) {
        return at.x < Court.Min.x + near || at.x > Court.Max.x - near || at.z < Court.Min.z + near || at.z > Court.Max.z - near
            || std::ranges::any_of(Hurdles, [&](const Hurdle& hurdle) {
                   return hurdle.Is == Hurdle::Kind::Arrows && Vec3f::Distance(hurdle.Place, at) < boards;
               });
    };

    for (const float askance : { 0.4f, 0.7f }) {
        SCOPED_TRACE(askance);
        Pilot pilot(AtTheFrontDoor);
        SkipPast(pilot, Feast);
        WakeGander(pilot);
        pilot.GetMover().TeleportAndHold(Flight[1].front());
        pilot.Wait(0.5f);
        float  held = 0;
        size_t next = 1;
        Vec3f  at   = pilot.GetPosition();
        pilot.Until(
            "run all round", [&] { return next > SecondLap; }, 60,
            [&] {
                ScriptMgr().Hud->AutoCompletionMarker = true;  // the gander catches nobody

                const Vec3f ahead = Flight[1][next] - Flight[1][next - 1], before = std::exchange(at, pilot.GetPosition());
                pilot.Steer(TurnedAboutUp(FlatDirection(Flight[1][next] - at), askance));     // ever against the wall
                pilot.GetPad().Hold(Key::Jump, std::fmod(pilot.GetTime(), beat) < beat / 2);  // and over the benches
                next += Vec3f(at - Flight[1][next]).DotProduct(ahead) > -0.2f;
                held = isAtWall(at) && Vec3f::Distance(before, at) < slow * pilot.GetStep() ? held + pilot.GetStep() : 0;
                EXPECT_LT(held, patience) << "at " << at.x << " " << at.z;
            });
        pilot.GetPad().Rest();
    }
}

TEST(Inn, WhoFleesStraightOnIsLedRoundTheBendAndNotBehindTheWell)
{
    constexpr float patience = 5;

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    for (const float z : { -0.2f, 0.1f, 0.5f }) {
        pilot.GetMover().TeleportAndHold({ 9.5f, 0, z });
        pilot.Until(
            "run on", [&, end = pilot.GetTime() + patience] { return pilot.GetTime() > end; }, 2 * patience,
            [&] {
                ScriptMgr().Hud->AutoCompletionMarker = true;  // the gander catches nobody
                pilot.Steer({ 1, 0, 0 });
            });
        EXPECT_GT(pilot.GetPosition().z, Flight[1][FlightTurn].z - 0.5f) << "from " << z;
    }
}

TEST(Inn, TheViewOfWhoFleesTurnsToWhereTheWayGoesOn)
{
    constexpr float soon = 1.5f, nearly = 0.85f;

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    for (const size_t corner : { 3, 5, 7, 10 }) {
        pilot.GetMover().TeleportAndHold(Flight[1][corner]);
        pilot.Until(
            "look on", [&, end = pilot.GetTime() + soon] { return pilot.GetTime() > end; }, 2 * soon,
            [] { ScriptMgr().Hud->AutoCompletionMarker = true; });  // the gander catches nobody
        EXPECT_GT(LooksAlong(pilot, Flight[1][corner + 1] - Flight[1][corner]), nearly) << corner;
    }
}

TEST(Inn, WhoFleesRoundTheTowerHasTheWayAheadInTheMiddleOfThePicture)
{
    constexpr float ahead = 1.3f, passed = 0.3f, aside = 0.5f;  // units, and radians

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    std::vector<Goal> way(Flight[0].begin(), Flight[0].end());
    way.insert(way.end(), Flight[1].begin() + 1, Flight[1].end());
    size_t next = 1;
    FleeAlong(pilot, way, [&] {
        const Vec3f at = pilot.GetPosition();
        while (next + 1 < way.size() && (at - way[next].Place).DotProduct(FlatDirection(way[next].Place - way[next - 1].Place)) > -passed)
            ++next;
        Vec3f place = at;
        float left  = ahead;
        for (size_t corner = next; corner < way.size() && left > 0; ++corner) {
            const Vec3f on = way[corner].Place - place;
            place += on * K_MinFloat(left / on.GetNorm(), 1);
            left -= on.GetNorm();
        }
        const float turn = YawBetween(LensOf(pilot).GetDirection(), place - pilot.GetEye());
        EXPECT_TRUE(at.z < Flight[1][FlightTurn].z || std::abs(turn) < aside)
            << "at " << at.x << " " << at.z;  // first it leads straight on
    });
}

TEST(Inn, WhoFleesBackSoonSeesWhereHeRunsAndAheadIsThereThen)
{
    constexpr float soon = 0.9f, nearly = 0.7f;

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    const auto hold = [&](float stick) {
        pilot.Until(
            "run", [&, end = pilot.GetTime() + soon] { return pilot.GetTime() > end; }, 2 * soon,
            [&] {
                ScriptMgr().Hud->AutoCompletionMarker = true;  // the gander catches nobody
                pilot.GetPad().SetStick(0, stick);
            });
    };
    for (const size_t corner : { 3, 5, 8 }) {
        SCOPED_TRACE(corner);
        pilot.GetMover().TeleportAndHold(Flight[1][corner]);
        hold(0);
        hold(-1);
        const Vec3f from = pilot.GetPosition(), back = from - Flight[1][corner];
        EXPECT_LT(back.DotProduct(Flight[1][corner + 1] - Flight[1][corner]), 0);
        EXPECT_GT(LooksAlong(pilot, back), nearly);
        hold(1);
        EXPECT_GT(FlatDirection(pilot.GetPosition() - from).DotProduct(Unit(back)), nearly);
    }
}

TEST(Inn, WhoLeapsThroughTheBendsWithTheKeyAheadHeldIsLedRoundThem)
{
    constexpr float patience = 12, beat = 0.8f;

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    pilot.GetMover().TeleportAndHold(Flight[1][FlightTurn + 1]);
    pilot.Wait(0.5f);
    pilot.Until(
        "come round the tower", [&] { return pilot.GetPosition().z > Tower.z && pilot.GetPosition().x < Tower.x; }, patience,
        [&] {
            ScriptMgr().Hud->AutoCompletionMarker = true;  // the gander catches nobody
            pilot.GetPad().SetStick(0, 1);
            pilot.GetPad().Hold(Key::Jump, std::fmod(pilot.GetTime(), beat) < beat / 2);
        });
}

TEST(Inn, TheFlightCanBeHadAgainFromTheTitle)
{
    Pilot pilot(AtTheTitle);
    WaitForDialog(pilot, "MAIN", 30);
    Choose(pilot, "Levels");
    Choose(pilot, "Flight from the Gander");
    WaitForScene(pilot, "ROUSED");
    EXPECT_TRUE(IsThere(pilot, "SLEEPING_DROVER1"));
    for (const char* awake : { "HUNGRY_DROVER1", "E_DROVER0", "E_DROVER1" })
        EXPECT_FALSE(IsThere(pilot, awake)) << awake;
    SkipScene(pilot);
    WaitForDialog(pilot, "TEXTBOX", 40);
    pilot.Press(Key::A);
    pilot.Until("begin to flee", [] { return !GetDialog() && FindMission(Chase); });
    std::vector<Goal> way(Flight[0].begin(), Flight[0].end());
    way.insert(way.end(), Flight[1].begin() + 1, Flight[1].end());
    FleeAlong(pilot, way);
    WaitForDialog(pilot, "MINIGAMESUCCESS", 60);
    pilot.TakePicture("inn-flight-won-again");
    EXPECT_THAT(ReadDialog(), testing::HasSubstr(FormatBestTime(GetRecord(Chase).CurrentTime)));
    Choose(pilot, "Try again");
    pilot.Until(
        "flee once more", [] { return !GetDialog() && FindMission(Chase) && FindMission(Chase)->GetElapsed() > 1; }, 60,
        [&] { Route({}).Step(pilot); });
    EXPECT_TRUE(IsThere(pilot, "CHASING_GANDER"));
    PauseGame(pilot);
    Choose(pilot, "Quit to the menu");
    WaitForDialog(pilot, "MAIN", 60);
}

TEST(Inn, WhoRunsOrDashesAgainstABenchIsSoonOverIt)
{
    constexpr float askance = 0.5f, most = 2.4f, least = 0.3f, beyond = 0.3f;  // an angle, seconds, and a distance

    for (const float rate : { 30.0f, 60.0f, 144.0f }) {
        auto setup            = AtTheFrontDoor;
        setup.FramesPerSecond = rate;
        Pilot pilot(setup);
        SkipPast(pilot, Feast);
        WakeGander(pilot);
        const Vec3f bench = Hurdles[1].Place;
        for (const bool dashes : { false, true })
            for (const float side : { -askance, 0.0f, askance })
                for (const float runUp : { 0.4f, 1.0f }) {
                    SCOPED_TRACE(testing::Message() << (dashes ? "in a dash, turned by " : "at a run, turned by ") << side << " from "
                                                    << runUp << " away, at " << rate);
                    pilot.GetMover().TeleportAndHold({ bench.x - runUp, 0, bench.z });
                    const float begin = pilot.GetTime();
                    pilot.Until(
                        "get over it", [&] { return pilot.GetPosition().x > bench.x + beyond; }, most,
                        [&] {
                            ScriptMgr().Hud->AutoCompletionMarker = true;  // the gander catches nobody
                            pilot.Steer({ std::cos(side), 0, std::sin(side) });
                            pilot.GetPad().Hold(Key::Dash, dashes);
                        });
                    EXPECT_GT(pilot.GetTime() - begin, least) << "who jumps is quicker";
                    pilot.GetPad().Rest();
                }
    }
}

TEST(Inn, WhoDashesPastABenchIntoTheNookBetweenTwoBoardsGetsOutOfIt)
{
    constexpr float patience = 6, runUp = 1.5f, lands = 0.5f, slowDown = 0.8f, corner = 0.2f;

    auto setup            = AtTheFrontDoor;
    setup.FramesPerSecond = 240;  // he slides into it in many small steps
    Pilot pilot(setup);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    const Vec3f bench = Hurdles[1].Place, goal = Flight[1][FlightTurn];
    for (const float along : { 1.2f, 1.4f, 1.6f, 1.8f, 2.0f }) {
        SCOPED_TRACE(along);
        pilot.GetPad().Rest();
        pilot.GetMover().TeleportAndHold({ bench.x - runUp, 0, along });
        pilot.Wait(0.3f);
        pilot.Until(
            "come to the corner", [&] { return pilot.GetPosition().x > goal.x - corner; }, patience,
            [&] {
                ScriptMgr().Hud->AutoCompletionMarker = true;  // the gander catches nobody
                const Vec3f at = pilot.GetPosition(), way = FlatDirection(goal - at), ahead = FlatDirection(at - pilot.GetEye());
                pilot.GetPad().SetStick(way.DotProduct(ahead.Cross(K_UpAxis)), way.DotProduct(ahead));
                pilot.GetPad().Hold(Key::Jump, at.x > bench.x - lands && at.x < bench.x);
                pilot.GetPad().Hold(Key::Dash, at.x < bench.x - slowDown || at.x > bench.x + lands);
            });
    }
}

TEST(Inn, WhoTakesOffOnTheChalkClearsTheBenchAtARunAndInADash)
{
    constexpr float patience = 5, beyond = 0.3f, held = 0.6f;  // the last a speed

    for (const float rate : { 30.0f, 60.0f }) {
        auto setup            = AtTheFrontDoor;
        setup.FramesPerSecond = rate;
        Pilot pilot(setup);
        SkipPast(pilot, Feast);
        WakeGander(pilot);
        const Vec3f bench = Hurdles[1].Place;
        for (const bool dashes : { false, true })
            for (const float before : { TakeOffFrom, TakeOffTo }) {
                SCOPED_TRACE(testing::Message() << (dashes ? "in a dash, " : "at a run, ") << before << " before it, at " << rate);
                pilot.GetMover().TeleportAndHold({ bench.x - 2.2f, 0, bench.z });
                float slowest = held + 1, last = bench.x;
                pilot.Until(
                    "get over it", [&] { return pilot.GetPosition().x > bench.x + beyond; }, patience,
                    [&] {
                        ScriptMgr().Hud->AutoCompletionMarker = true;  // the gander catches nobody
                        const float x = pilot.GetPosition().x, since = x - std::exchange(last, x);
                        pilot.Steer({ 1, 0, 0 });
                        pilot.GetPad().Hold(Key::Dash, dashes);
                        pilot.GetPad().Hold(Key::Jump, x > bench.x - before);
                        if (x > bench.x - before)
                            slowest = std::min(slowest, since / pilot.GetStep());
                    });
                EXPECT_GT(slowest, held);
                pilot.GetPad().Rest();
            }
    }
}

TEST(Inn, WhoJumpsABenchTooEarlyHopsOnOverItAlsoAskanceAndInADash)
{
    constexpr float patience = 2, beyond = 0.3f;
    constexpr struct {
        bool  Dashes;
        float Early, Askance = 0;
        bool  DashesOn = false;  ///< after he has landed
    } tries[] = { { false, 0.6f },         { false, 1.1f },           { true, 1.1f },
                  { true, 1.5f },          { false, 1.3f, 0.6f },     { false, 1.3f, -0.6f, true },
                  { true, 1.9f, 0, true }, { true, 1.9f, 0.6f, true } };

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    const Vec3f bench = Hurdles[1].Place;
    for (const auto& [dashes, early, askance, dashesOn] : tries) {
        SCOPED_TRACE(testing::Message() << early << " before it, turned by " << askance);
        pilot.GetMover().TeleportAndHold({ bench.x - 2.2f, 0, bench.z });
        pilot.Until(
            "get over it", [&] { return pilot.GetPosition().x > bench.x + beyond; }, 2 * patience,
            [&, pressed = false, dashes = dashes, early = early, askance = askance, dashesOn = dashesOn]() mutable {
                ScriptMgr().Hud->AutoCompletionMarker = true;  // the gander catches nobody
                const bool isTime                     = !pressed && pilot.GetPosition().x > bench.x - early;
                pressed |= isTime;
                const float turn = pressed ? askance : 0;
                pilot.Steer({ std::cos(turn), 0, std::sin(turn) });
                pilot.GetPad().Hold(Key::Dash, pressed ? dashesOn && pilot.IsOnGround() : dashes);
                pilot.GetPad().Hold(Key::Jump, isTime);
            });
    }
}

TEST(Inn, WhoDashesSeesHisLeadOverTheGanderGrow)
{
    constexpr float briefly = 0.7f, much = 0.1f;  // seconds, and a share of the bar

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    const float& used = InGamePlayer_G::OfFirstPlayer()->MiniGameGauge.Value;
    pilot.GetMover().TeleportAndHold(Hurdles[1].Place - Vec3f{ 2.4f, 0, 0 });
    pilot.Until(
        "have it near", [&] { return pilot.GetDistanceTo("KILL") < 1.3f; }, 9,
        [] { ScriptMgr().Hud->AutoCompletionMarker = true; });  // the gander catches nobody
    const float before = used;
    pilot.Hold(Key::Dash);
    for (const float end = pilot.GetTime() + briefly; pilot.GetTime() < end; pilot.RunFrame()) {
        ScriptMgr().Hud->AutoCompletionMarker = true;
        pilot.Steer({ 1, 0, 0 });
    }
    EXPECT_LT(used, before - much);
}

TEST(Inn, TheGanderStumblesBehindWhoLeapsABenchByHimself)
{
    constexpr float briefly = 0.35f, slower = 0.8f, takeOff = 0.75f;  // seconds, a share, and a distance

    for (const float rate : { 30.0f, 60.0f }) {
        SCOPED_TRACE(rate);
        auto setup            = AtTheFrontDoor;
        setup.FramesPerSecond = rate;
        Pilot pilot(setup);
        SkipPast(pilot, Feast);
        WakeGander(pilot);
        const Vec3f bench = Hurdles[1].Place;
        pilot.GetMover().TeleportAndHold(bench - Vec3f{ 2.4f, 0, 0 });
        const auto run = [&] {
            ScriptMgr().Hud->AutoCompletionMarker = true;  // the gander catches nobody
            pilot.Steer({ 1, 0, 0 });
        };
        const auto getPace = [&] {
            const Vec3f from = pilot.Locate("KILL");
            for (const float end = pilot.GetTime() + briefly; pilot.GetTime() < end; pilot.RunFrame())
                run();
            return Vec3f::Distance(pilot.Locate("KILL"), from) / briefly;
        };
        pilot.Until(
            "come to the bench", [&] { return pilot.GetPosition().x > bench.x - takeOff - 0.5f; }, 5, run);
        const float before = getPace();
        pilot.Until(
            "be over it", [&] { return pilot.GetPosition().x > bench.x && pilot.IsOnGround(); }, 3,
            [&] {
                run();
                pilot.GetPad().Hold(Key::Jump, bench.x - pilot.GetPosition().x < 0.5f);
            });
        pilot.RunFrame();
        EXPECT_EQ(pilot.GetState(), State::Dash) << "he lands in a spurt";
        EXPECT_LT(getPace(), slower * before);
    }
}

TEST(Inn, WhoStumblesOverABenchHasAMomentToSetOffAgain)
{
    constexpr float moment = 1.4f, beyond = 0.3f;

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    const Vec3f bench = Hurdles[1].Place;
    FleeAlong(pilot, { Flight[0].back(), bench - K_SideAxis * 1.4f });
    pilot.Forget();
    const auto run = [&] { pilot.Steer({ 1, 0, 0 }); };
    pilot.Until(
        "be over it", [&] { return pilot.GetPosition().x > bench.x + beyond; }, 4, run);
    EXPECT_TRUE(pilot.WasIn(State::DashBump));
    pilot.Until(
        "run on", [&, end = pilot.GetTime() + moment] { return pilot.GetTime() > end; }, 2 * moment, run);
    EXPECT_FALSE(pilot.GetMover().HasStateFlags(StateFlag::Locked)) << "caught";
}

TEST(Inn, TheBarOfWhoIsHeldUpOnlyShrinks)
{
    constexpr float nearly = 0.02f;

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    const Vec3f place = Hurdles[1].Place - K_SideAxis * 0.8f;
    FleeAlong(pilot, { Flight[0].back(), place });
    pilot.GetPad().Rest();
    pilot.Forget();
    const float& used    = InGamePlayer_G::OfFirstPlayer()->MiniGameGauge.Value;
    const float  settled = pilot.GetTime() + 0.5f;
    float        most    = 0;
    pilot.Until(
        "be caught", [&] { return pilot.WasIn(State::TeleportFall); }, 9,
        [&] {
            pilot.Steer({ 1, 0, 0 });
            if (!pilot.GetMover().HasStateFlags(StateFlag::Locked))
                pilot.GetMover().TeleportAndHold(place);
            const bool isSettled = pilot.GetTime() > settled;
            EXPECT_TRUE(!isSettled || used > most - nearly) << used;
            most = isSettled ? std::max(most, used) : 0;
        });
}

TEST(Inn, TheGanderIsAtOnceOnWhoeverStops)
{
    constexpr float runs = 0.8f, atOnce = 1.6f;  // seconds

    for (const float rate : { 30.0f, 144.0f }) {
        Pilot pilot({ .Play = "PlayLevel KN P_PAKO", .FramesPerSecond = rate, .AwaitsHero = false });
        SkipPast(pilot, Feast);
        WakeGander(pilot);
        for (int times = 0; times < 2; ++times) {
            pilot.Forget();
            for (const float end = pilot.GetTime() + runs; pilot.GetTime() < end; pilot.RunFrame())
                pilot.Steer({ 1, 0, 0 });
            pilot.GetPad().Rest();
            pilot.Until(
                "be caught", [&] { return pilot.WasIn(State::TeleportFall); }, atOnce);
            WaitForControl(pilot);
        }
    }
}

TEST(Inn, TheGanderCatchesWhoStandsStillAnywhereAlongBothLapsAndNeverLeaps)
{
    constexpr float soon = 2, leap = 0.7f, looksRound = 5;  // seconds, a distance between two frames, and seconds

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    const std::vector<std::vector<Vec3f>> stages = GetFlightStages();
    const Node_K&                         gander = *pilot.Find("KILL")->FirstSon;
    std::optional<Vec3f>                  last;
    const auto                            watch = [&] {
        EXPECT_LT(last ? Vec3f::Distance(*last, gander.GetWorldPosition()) : 0, leap) << pilot.GetTime();
        last = gander.GetWorldPosition();
    };
    std::vector<Goal> way(stages[0].begin(), stages[0].end());
    for (size_t number = 1; number < stages.size(); ++number) {
        const std::vector<Vec3f>& stage = stages[number];
        for (const float share : { 0.0f, 0.15f, 0.5f, 0.7f }) {  // at first on the line itself
            SCOPED_TRACE(testing::Message() << "stage " << number << ", " << share);
            way.push_back(Vec3f::Lerp(stage[0], stage[1], share));
            last.reset();
            FleeAlong(pilot, way, watch);
            ScriptMgr().Life.AddLife(PlayerLife::MostLife);
            pilot.Forget();
            pilot.Until(
                "be caught", [&] { return pilot.GetMover().HasStateFlags(StateFlag::Locked); }, soon, watch);
            WaitForControl(pilot);
            way.assign({ stage[0] });
        }
        ScriptMgr().Life.AddLife(PlayerLife::MostLife);
        pilot.Forget();
        pilot.Until(
            "be caught though he hasn't set off again", [&] { return pilot.WasIn(State::TeleportFall); }, looksRound);
        WaitForControl(pilot);
        way.assign(stage.begin(), stage.end());
    }
}

TEST(Inn, WhoGivesUpTheFlightIsBackInTheTaproomAndMayFleeAgain)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    FleeAlong(pilot, { Flight[0].back(), Flight[1][1] });
    EXPECT_TRUE(IsThere(pilot, "CHASING_GANDER"));
    PauseGame(pilot);
    Choose(pilot, "Give up");
    Choose(pilot, "Yes");
    WaitForControl(pilot);
    pilot.TakePicture("inn-given-up");
    EXPECT_FALSE(FindMission(Chase) || IsThere(pilot, "CHASING_GANDER"));
    EXPECT_LT(pilot.GetDistanceTo("Plot1_TAPROOM"), 0.1f);

    WakeGander(pilot);
    Flee(pilot);
    EXPECT_FALSE(IsThere(pilot, "CHASING_GANDER"));
}

TEST(Inn, WhoWantsARestBeforeTheFlightCanPause)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    FollowNose(pilot, ChaseRing, "The drovers are asleep");
    Follow(pilot, { Chase }, [] { return FindMission(Chase) || GetScene(); });
    WaitForDialog(pilot, "TEXTBOX", 30);
    pilot.Press(Key::B);
    WaitForDialog(pilot, "PAUSEMAIN");
    pilot.Press(Key::B);
    WaitForDialog(pilot, "TEXTBOX");
    pilot.Press(Key::A);
    pilot.Until(
        "begin to flee", [] { return !GetDialog() && FindMission(Chase); }, 1);
}

TEST(Inn, ForwardLeadsTheSameWayUntilTheFlightBends)
{
    constexpr float takeOff = 0.42f, slowDown = 1, straight = 0.995f;

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    pilot.GetPad().SetStick(0, 1);
    pilot.Until(
        "come to the bend", [&] { return pilot.GetPosition().x > Hurdles[1].Place.x - takeOff; }, 15,
        [&] {
            pilot.GetPad().Hold(Key::Jump, IsNearBench(pilot, takeOff) && pilot.IsOnGround());
            pilot.GetPad().Hold(Key::Dash, !IsNearBench(pilot, slowDown));
            ASSERT_GT(LooksAlong(pilot, { 1, 0, 0 }), straight);
        });
}

TEST(Inn, TheGanderCatchesWhoOnlyHoldsForwardOrDashOrBoth)
{
    constexpr float ankle = 0.04f;

    for (const auto& [runs, dashes] : { std::pair{ true, false }, { false, true }, { true, true } }) {
        Pilot pilot(AtTheFrontDoor);
        SkipPast(pilot, Feast);
        WakeGander(pilot);

        pilot.Forget();
        pilot.GetPad().Hold(Key::Dash, dashes);
        pilot.GetPad().SetStick(0, runs ? 1 : 0);  // away from the camera
        pilot.Until(
            "be caught", [&] { return pilot.WasIn(State::TeleportFall); }, 60);
        pilot.Wait(0.1f);
        EXPECT_FALSE(IsSceneryBetween(pilot.GetHero().GetNode()->GetWorld(), pilot.GetPosition() + K_UpAxis * ankle, pilot.GetEye()))
            << "he is seen before the bench that has stopped him";
        EXPECT_EQ(pilot.GetLifeLost(), 1);
        EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::HasSubstr("a heart"));
        EXPECT_FALSE(GetRecord(Chase).IsWon());
    }
}

TEST(Inn, WhoJumpsInTimeButNeverSteersIsScaredInTheFirstTreacleCaughtInTheSecondAndThenLedPastIt)
{
    constexpr float takeOff = 0.75f, beat = 0.2f, reach = 1.1f;

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    pilot.Forget();
    pilot.GetPad().SetStick(0, 1);
    pilot.Until(
        "be caught", [&] { return pilot.WasIn(State::TeleportFall); }, 40,
        [&] {
            const bool leaps = IsNearBench(pilot, takeOff) || IsChargedByGander(pilot);
            pilot.GetPad().Hold(Key::Jump, leaps && pilot.IsOnGround() && std::fmod(pilot.GetTime(), beat) < 0.8f * beat);
        });
    EXPECT_TRUE(pilot.WasIn(State::StickyRun));
    const auto second =
        std::ranges::find_if(Hurdles, [](const Hurdle& hurdle) { return hurdle.Is == Hurdle::Kind::Treacle && hurdle.FromStage == 4; });
    EXPECT_LT(pilot.GetDistanceTo(second->Place), reach);

    pilot.GetPad().Rest();
    WaitForControl(pilot);
    pilot.Forget();
    pilot.GetPad().SetStick(0, 1);
    pilot.Until(
        "be past it", [&] { return pilot.GetPosition().x > second->Place.x + second->Left; }, 5);
    EXPECT_FALSE(pilot.WasIn(State::StickyRun));
}

TEST(Inn, OnTheSecondLapTheGanderComesFromAheadAndThrowsOnWhoLeapsHimAndCatchesWhoDoesNot)
{
    constexpr float benchIsOver = 4.3f;

    const std::vector<std::vector<Vec3f>> stages = GetFlightStages();
    for (const bool leaps : { true, false }) {
        Pilot pilot(AtTheFrontDoor);
        SkipPast(pilot, Feast);
        WakeGander(pilot);
        std::vector<Goal> way(stages[0].begin(), stages[0].end());
        for (size_t stage = 1; stage < 6; ++stage)
            way.insert(way.end(), stages[stage].begin() + 1, stages[stage].end());
        FleeAlong(pilot, way);
        pilot.Forget();
        pilot.Until(
            "meet him", [&] { return pilot.WasIn(State::DoubleJump) || pilot.WasIn(State::TeleportFall); }, 8,
            [&] {
                FleeTowards(pilot, stages[6][1]);
                if (!leaps && pilot.GetPosition().z > benchIsOver)
                    pilot.GetPad().Hold(Key::Jump, false);
            });
        pilot.GetPad().Rest();
        EXPECT_EQ(pilot.WasIn(State::DoubleJump), leaps);
    }
}

TEST(Inn, WhoIsCaughtWithHisLastHeartBeginsHisLapAnewWithAllOfThem)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    const std::vector<std::vector<Vec3f>> stages = GetFlightStages();
    std::vector<Goal>                     way(stages[0].begin(), stages[0].end());
    for (const auto& [caughtIn, begins] : { std::pair{ 3, 1 }, { 6, 5 } }) {
        SCOPED_TRACE(caughtIn);
        for (int stage = begins; stage < caughtIn; ++stage)
            way.insert(way.end(), stages[stage].begin() + 1, stages[stage].end());
        way.push_back(Vec3f::Lerp(stages[caughtIn][0], stages[caughtIn][1], 0.5f));
        FleeAlong(pilot, way);
        ScriptMgr().Life.AddLife(1 - ScriptMgr().Life.Life);
        pilot.Forget();
        pilot.Until(
            "be caught", [&] { return pilot.WasIn(State::TeleportFall); }, 10);
        pilot.Wait(0.1f);
        EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::HasSubstr("no heart left"));
        WaitForControl(pilot);
        EXPECT_LT(pilot.GetDistanceTo(stages[begins][0]), 0.2f);
        EXPECT_EQ(ScriptMgr().Life.Life, ScriptMgr().Life.MaxLife);
        way.assign(stages[begins].begin(), stages[begins].end());
        for (int stage = begins + 1; stage < 5; ++stage)
            way.insert(way.end(), stages[stage].begin() + 1, stages[stage].end());
    }
}

TEST(Inn, TheGanderIsInTheAirAsSoonAsTheRushIsToBeFetched)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Chase);
    EXPECT_TRUE(IsThere(pilot, "STUCK_GANDER"));
    pilot.Command("CheckAutoStart");
    AwaitMission(pilot, "MISSION_SWITCH1");
    EXPECT_FALSE(IsThere(pilot, "STUCK_GANDER"));
    EXPECT_TRUE(IsThere(pilot, "CIRCLING_GANDER"));
    EXPECT_GT(pilot.Locate("CIRCLING_GANDER").y, 1);
}

TEST(Inn, TheGanderAlsoComesWhenWhatLeadsItHasStopped)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);
    FindCutSceneAgent(ScriptMgr().GetFirstGame(), K_NameCrc("GANDER1"))->GetPlayer()->Stop();
    pilot.Forget();
    pilot.Until(
        "be caught", [&] { return pilot.WasIn(State::TeleportFall); }, 12);
}

TEST(Inn, ThePunchCanBeMadeBeforeThePotatoes)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Soup);
    WalkAbreastOf(pilot, Hatch);
    ServeOrder(pilot, "MISSION_COOKINGSOUP1", "MISSION_CUTTINGPOTATOES2");
}

TEST(Inn, TheDroversWaitUntilTheCookKnowsWhatTheyWant)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Soup);
    WalkAbreastOf(pilot, Hatch);
    BeginMission(pilot, Orders);
    const auto& rush      = *MissionManager_G::Get().FindRunning<Mission_CookingMorventi>();
    const auto  isReading = [] { return !ScriptMgr().Hud->GetInGameText().empty(); };
    ASSERT_TRUE(isReading());
    pilot.Wait(4);
    EXPECT_EQ(rush.GetOrderProgress(0), 1);
    pilot.Until("have read it", [&] { return !isReading(); });
    pilot.Wait(1);
    EXPECT_LT(rush.GetOrderProgress(0), 1);
}

TEST(Inn, WhoIsTooSlowForAnOrderStaysInTheKitchenToTryAgain)
{
    const auto isCooking = [] { return FindMission(Orders) && FindMission(Orders)->GetElapsed() > 0; };

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Soup);
    WalkAbreastOf(pilot, Hatch);
    BeginMission(pilot, Orders);

    WaitForDialog(pilot, "MISSIONFAILED", 60);
    EXPECT_THAT(ReadDialog(), testing::HasSubstr("An order has waited too long"));
    pilot.TakePicture("inn-orders-failed");
    Choose(pilot, "Try again");
    pilot.Until("cook again", isCooking, 1);

    WaitForDialog(pilot, "MISSIONFAILED", 60);
    Choose(pilot, "Leave it for now");
    WaitForControl(pilot);
    EXPECT_FALSE(FindMission(Orders));
    EXPECT_LT(pilot.GetDistanceTo("Plot1_HATCH"), 0.15f);
}

TEST(Inn, TheViewTurnsEvenlyAllTheWayRoundTheCookWhereverSheStands)
{
    constexpr float hat = 1.2f, farthest = 2.5f;
    constexpr float slowest = 4.5f;  // radians a second

    Pilot pilot({ .Play = "PlayLevel KN P_MORVEN RANGE", .AwaitsHero = false });
    WaitForControl(pilot, 40);
    for (const float heading : { 0.0f, 0.8f, 1.6f, 2.4f, 3.1f, 3.9f, 4.7f, 5.5f }) {
        SCOPED_TRACE(heading);
        pilot.Steer({ std::sin(heading), 0, std::cos(heading) });
        pilot.Wait(2);
        EXPECT_LT(pilot.GetDistanceTo(Range), farthest);

        pilot.GetPad().Rest();
        pilot.GetPad().SetCameraStick(1, 0);
        pilot.Wait(0.5f);
        for (float turned = 0; turned < 2 * K_Pi;) {
            const Vec3f before = LensOf(pilot).GetDirection();
            pilot.RunFrame();
            const float turn = std::abs(YawBetween(before, LensOf(pilot).GetDirection()));
            ASSERT_GT(turn, slowest * pilot.GetStep());
            turned += turn;
            EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition()) && IsOnScreen(pilot, pilot.GetPosition() + K_UpAxis * hat));
        }
        pilot.GetPad().Rest();
    }
}

void StandBeforeTheBell(Pilot& pilot, float away)
{
    WaitForControl(pilot, 40);
    pilot.GetMover().TeleportOriented(Bell + Vec3f{ away, 0, -0.2f }, TurnAbout(K_UpAxis, -QuarterTurn));
    pilot.GetHero().ResetCamera();
    pilot.GetPad().Rest();
    pilot.Wait(0.2f);
}

TEST(Inn, WhoRunsUnderTheBellKeepsHisViewAndHisWay)
{
    Pilot pilot(AtTheFrontDoor);
    StandBeforeTheBell(pilot, 1);
    Vec3f way;
    pilot.GetPad().SetStick(0, 1);
    pilot.Until("hear the bell", GetScene, 5, [&] { way = pilot.GetMover().GetForwardXZ(); });
    pilot.Until("go on", [] { return !GetScene(); });
    pilot.Wait(0.3f);
    EXPECT_GT(LooksAlong(pilot, way), 0.95f);
    EXPECT_GT(pilot.GetMover().GetForwardXZ().DotProduct(way), 0.95f);
}

TEST(Inn, WhoLeapsUnderTheBellLandsBeforeItIsSeenToRing)
{
    Pilot pilot(AtTheFrontDoor);
    StandBeforeTheBell(pilot, 1);
    pilot.GetPad().SetStick(0, 1);
    pilot.Until("come near", [] { return FindMission("MISSION_PREMORVENTIMAKING1"); });
    pilot.Press(Key::Jump, 0.3f);
    pilot.Until("leap", [&] { return pilot.GetMover().IsJumping(); });
    float highest = 0;
    pilot.Until("see it ring", GetScene, 5, [&] { highest = std::max(highest, pilot.GetPosition().y); });
    EXPECT_LT(pilot.GetPosition().y, highest / 2);
}

TEST(Inn, WhoRunsFromTheBellToTheKnotHoleIsLeftAtHisJob)
{
    Pilot pilot(AtTheFrontDoor);
    StandBeforeTheBell(pilot, 1);
    pilot.GetPad().SetStick(0, 1);
    pilot.Until("see it ring", GetScene, 5);
    pilot.Until("go on", [] { return !GetScene(); });
    pilot.GetPad().Rest();
    BeginMiniGame(pilot, Soup);
    EXPECT_EQ(CountPrinted("PlayRtc"), 2) << "it rings once, and he leaps through the hole";
}

TEST(Inn, WhatADishTookIsToldWhileSheCheersAndNotDuringTheNextOne)
{
    const auto tells = [](std::string_view what) { return ScriptMgr().Hud->GetInGameText().find(what) != std::string::npos; };

    Pilot pilot(AtTheFrontDoor);
    WaitForControl(pilot, 40);
    ScriptMgr().GameMgr->SetCurrentSaveSlot(1);
    GetRecord(Soup).SetOpen(true);
    SkipTo(pilot, { KnotHole.x, 0, FrontDoor.z });
    BeginMiniGame(pilot, Soup);
    SkilledHands hands;
    pilot.Until(
        "read his time", [&] { return tells("Your time"); }, 60, [&] { hands.Step(pilot); });
    pilot.GetPad().Rest();
    EXPECT_FALSE(FindMission(Orders));
    pilot.Until(
        "read that the game is saved", [&] { return tells("The game is saved"); }, 40,
        [&] {
            EXPECT_FALSE(FindMission(Orders) && tells("Your time"));
            Route({}).Step(pilot);
        });
}

TEST(Inn, WhoBeginsAtTheBellIsToldNothingThatIsStillToCome)
{
    Pilot pilot({ .Play = "PlayLevel KN P_PAKO BELL", .AwaitsHero = false });
    pilot.Until("stand there", [&] { return pilot.HasHero(); });
    pilot.Wait(1);
    EXPECT_EQ(ScriptMgr().Hud->GetInGameText(), "");
}

TEST(Inn, WhoComesBackBetweenTwoJobsIsToldOnceWhereToGo)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Soup);
    AfterMission::Get().TellTaskAgain();
    pilot.Until("read it", [] { return ScriptMgr().Hud->GetInGameText().starts_with("The orders come in"); });
    pilot.Until("have read it", [] { return ScriptMgr().Hud->GetInGameText().empty(); });
    WalkAbreastOf(pilot, BeforeHatch);
    pilot.Wait(1);
    EXPECT_EQ(ScriptMgr().Hud->GetInGameText(), "");
}

TEST(Inn, WhoBurnsTheCakeOfTheFeastHasOnlyThatToMakeAgain)
{
    constexpr char plates[] = "MISSION_COOKINGPLATE2", cake[] = "MISSION_COOKINGCAKE1";

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Orders);
    WalkAbreastOf(pilot, KitchenDoor);
    BeginMission(pilot, Feast);
    PlayMiniGame(pilot, plates);
    BeginMiniGame(pilot, cake);

    pilot.Until("burn it", GetScene, 100, [&] { EXPECT_EQ(GetDialog(), nullptr); });
    pilot.RunFrame();
    EXPECT_FALSE(IsThere(pilot, "CAKE")) << "the one on the table was hers";
    Watch(pilot, "BURNT");
    pilot.Until(
        "go on", [&] { return HasControl(pilot); }, 3);
    pilot.TakePicture("inn-clean-tin");
    EXPECT_TRUE(FindMission(Feast));
    EXPECT_LT(FindMission(Feast)->GetElapsed(), 1);
    EXPECT_TRUE(GetRecord(plates).IsWon());

    PauseGame(pilot);
    Choose(pilot, "Give up");
    Choose(pilot, "Yes");
    WaitForControl(pilot);
    BeginMission(pilot, Feast);
    EXPECT_TRUE(GetRecord(plates).IsWon());
    BeginMiniGame(pilot, cake);
    WinMiniGame(pilot, cake);
    WaitForScene(pilot, "FEAST");
    Watch(pilot, "FEAST");
    GoOnFromWork(pilot);
    EXPECT_TRUE(IsThere(pilot, "SLEEPING_DROVER1"));
    EXPECT_FALSE(IsThere(pilot, "HUNGRY_DROVER1"));
}

TEST(Inn, WhoGivesUpADishOfTheFeastBeginsItAnewWithAllTheTime)
{
    constexpr char plates[] = "MISSION_COOKINGPLATE2";

    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Orders);
    WalkAbreastOf(pilot, KitchenDoor);
    BeginMission(pilot, Feast);
    BeginMiniGame(pilot, plates);
    pilot.Wait(20);
    PauseGame(pilot);
    Choose(pilot, "Give up");
    WaitForControl(pilot);
    EXPECT_LT(FindMission(Feast)->GetElapsed(), 2);
    BeginMiniGame(pilot, plates);
}

TEST(Inn, WhoMakesNothingOfTheFeastIsAskedWhetherToTryAgain)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Orders);
    WalkAbreastOf(pilot, KitchenDoor);
    BeginMission(pilot, Feast);
    AnswerDialog(pilot, TextId::MissionFailed, TextId::LeaveForNow, 80);
    WaitForControl(pilot);
    EXPECT_FALSE(FindMission(Feast));
    EXPECT_LT(pilot.GetDistanceTo("Plot1_KITCHEN"), 0.15f);
}

TEST(Inn, TheWispShowsTheWayInTheCellar)
{
    Pilot pilot(InTheCellar);
    WaitForControl(pilot, 40);

    pilot.Command("StackPlayRtc KN WAKE");
    WaitForScene(pilot, "WAKE");
    pilot.Wait(3);
    EXPECT_NEAR(pilot.GetPosition().y, CellarFloor, 0.01f);
    Watch(pilot, "WAKE");

    EXPECT_TRUE(HasControl(pilot));
}

TEST(Inn, TheCellarsBeckIsWadedThrough)
{
    Pilot pilot(InTheCellar);
    WaitForControl(pilot, 40);

    pilot.RunThrough({ (Beck.Min.x + Beck.Max.x) / 2, Beck.Min.y, Landing.z });
    EXPECT_TRUE(IsEffectOn(pilot.GetHero().GetNode().Get(), "FX_RWATER01"));
    EXPECT_LT(pilot.GetPosition().y, Beck.Max.y);
    EXPECT_TRUE(ScriptMgr().FootPrints->GetPrints().empty()) << "on the water";

    pilot.RunThrough(Landing);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST(Inn, TheMouseInTheCellarLosesItsPlumToWhoRunsAfterItAndNotToWhoLooksOn)
{
    constexpr float lap  = 4;  // seconds
    const Vec3f     hall = Landing + Vec3f{ 0.7f, 0, 0 };

    Pilot pilot(InTheCellar);
    WaitForControl(pilot, 40);
    const auto& plum = GetAgent<IT_COLLECT_G>(pilot, "IT_GOLDENPLUM");
    pilot.WalkTo(hall);
    pilot.Wait(2 * lap);
    EXPECT_FALSE(plum.IsCollected());

    pilot.Until(
        "catch it", [&] { return plum.IsCollected(); }, 30,
        [&] {
            const float z     = plum.GetNode()->GetWorldPosition().z;
            const bool  isOut = z > Cellar.Min.z && z < GreatCheese.z - GreatCheeseDepth;
            isOut ? pilot.SteerTo("IT_GOLDENPLUM") : pilot.SteerTo(std::fmod(pilot.GetTime(), lap) < lap / 2 ? Landing : hall);
            pilot.Hold(Key::Dash);
        });
}

TEST(Inn, NobodyRunsThroughTheGanderOrASeatedDrover)
{
    Pilot pilot(AtTheFrontDoor);
    WaitForControl(pilot, 40);
    for (const auto& [from, into] :
         { std::pair{ Vec3f{ 0.4f, 0, GanderBed.z }, GanderBed }, { LongTable, LongTable + Vec3f{ 0, 0, 0.5f } } })
        for (const bool jumps : { false, true }) {
            pilot.GetMover().TeleportAndHold(from);
            pilot.Wait(0.5f);
            pilot.GetPad().Hold(Key::Jump, jumps);
            for (float time = 0; time < 2; time += pilot.GetStep()) {
                pilot.SteerTo(into);
                pilot.RunFrame();
                ASSERT_GT(pilot.GetDistanceTo(into), 0.12f);
            }
            pilot.GetPad().Rest();
        }
}

TEST(Inn, WhoComesTooNearWakesTheGanderOnceTheDroversSleep)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    SkipTo(pilot, { 0.6f, 0, GanderBed.z });
    EXPECT_FALSE(FindMission(Chase));
    pilot.Until(
        "be stopped by his nest", [&] { return pilot.GetDistanceTo(GanderBed) < NestRadius + 0.1f; }, 3, [&] { pilot.SteerTo(GanderBed); });
    EXPECT_FALSE(GetScene()) << "nobody wakes him who only runs past";
    pilot.GetPad().Rest();
    pilot.Until("wake him", GetScene, 3);
    AwaitMission(pilot, Chase);
    WaitForControl(pilot);
    EXPECT_LT(pilot.GetDistanceTo(Flight[0].front()), 0.3f);
}

TEST(Inn, TheGanderIsWokenByTheFirstPressOfTheButtonThatHisLabelNames)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    SkipTo(pilot, { 0.6f, 0, GanderBed.z });
    const auto isLabelled = [] {
        const ActionHint* const hint = ScriptMgr().ActionHints->GetShownHint();
        return hint && GetWords(hint->Deed) == "Wake";
    };
    pilot.Until("read the label", isLabelled, 3, [&] { pilot.SteerTo(GanderBed); });
    pilot.GetPad().Hold(Key::Context, true);  // still at a run
    pilot.Until("wake him", GetScene, 0.3f);
}

TEST(Inn, TheNestIsLeaptIntoWhenTheGanderHasLeftIt)
{
    constexpr float rim = 0.1f;

    Pilot pilot(AtTheFrontDoor);
    WaitForControl(pilot, 40);
    SkipTo(pilot, { 0.5f, 0, GanderBed.z }, { Chase });
    pilot.DoubleJumpTo(GanderBed);
    pilot.WaitFor(State::Wait);
    pilot.TakePicture("inn-nest");
    EXPECT_LT(pilot.GetDistanceTo(GanderBed), NestRadius);
    EXPECT_LT(pilot.GetPosition().y, rim);
    pilot.JumpTo({ 0.5f, 0, GanderBed.z });
}

TEST(Inn, TheDroversAnswerWhoLandsOnTheirTable)
{
    constexpr float calm = 3.5f, lands = 0.7f;  // seconds

    Pilot pilot(AtTheFrontDoor);
    WaitForControl(pilot, 40);
    pilot.GetMover().TeleportOriented(LongTable + K_UpAxis * TableHeight, {});
    pilot.Wait(calm);
    const auto& drover    = GetAgent<AnimatedAgent_K>(pilot, "HUNGRY_DROVER2");
    const auto  isStirred = [&] { return drover.GetPlayAnim()->GetLayer(0).Anim == drover.GetAnim(Anim::GangAgitated0); };
    EXPECT_FALSE(isStirred());
    pilot.Press(Key::Jump);
    pilot.Until("be noticed", isStirred, lands);
}

TEST(Inn, TheDroversHearWhoRunsAmongTheirPlatesAndNotWhoWalks)
{
    constexpr float calm = 3.5f, notices = 1;  // seconds

    Pilot pilot(AtTheFrontDoor);
    WaitForControl(pilot, 40);
    pilot.GetMover().TeleportOriented(LongTable + Vec3f{ -1.1f, TableHeight, -0.15f }, {});
    pilot.Wait(calm);
    const auto& drover    = GetAgent<AnimatedAgent_K>(pilot, "HUNGRY_DROVER2");
    const auto  isStirred = [&] { return drover.GetPlayAnim()->GetLayer(0).Anim == drover.GetAnim(Anim::GangAgitated0); };
    const auto  goAlong   = [&](float speed) { pilot.SteerTo(LongTable + Vec3f{ 1.5f, 0, -0.15f }, speed); };
    for (const float start = pilot.GetTime(); pilot.GetTime() < start + notices; pilot.RunFrame()) {
        goAlong(0.4f);
        ASSERT_FALSE(isStirred());
    }
    pilot.Until("be noticed", isStirred, notices, [&] { goAlong(1); });
}

TEST(Inn, WhoeverSitsOrSleepsThereStartsWhenHeIsStruck)
{
    Pilot pilot(AtTheFrontDoor);
    WaitForControl(pilot, 40);
    const auto strike = [&](const std::string& name, const Vec3f& from, float heading) {
        pilot.GetMover().TeleportOriented(from, Quat::SetAxisAngle(heading, K_UpAxis));
        pilot.Wait(0.5f);
        pilot.Press(Key::Context);
        pilot.Wait(0.5f);
        const auto& struck = GetAgent<AnimatedAgent_K>(pilot, name);
        EXPECT_TRUE(struck.GetPlayAnim()->GetLayer(0).Anim == struck.GetAnim(Anim::GangAgitated0)) << name;
    };
    strike("SLEEPING_GANDER", GanderBed + Vec3f{ 0.45f, 0, 0 }, -QuarterTurn);
    strike("HUNGRY_DROVER2", LongTable + K_UpAxis * TableHeight, 0);
    GetRecord(Feast).SetWon(true);
    pilot.Command("CheckUnlock");
    strike("SLEEPING_DROVER2", LongTable + K_UpAxis * TableHeight, 0);

    GetRecord(Chase).SetWon(true);
    const Vec3f out = Vec3f(Flight[1].back() - StrayCask).Normalize();
    strike("STUCK_GANDER", StrayCask + out * 0.75f, HeadingOf(-out));
    pilot.TakePicture("inn-gander-struck");
}

TEST(Inn, WhoCutsTheCornerGetsOntoTheCellarsRamp)
{
    constexpr float reaches = 0.2f;  // above the floor

    Pilot pilot(InTheCellar);
    WaitForControl(pilot, 60);
    for (const float beside : { 0.5f, 0.7f }) {
        pilot.GetMover().TeleportOriented(ChuteFoot + Vec3f{ -beside, 0, 0.2f }, {});
        pilot.Until(
            "climb", [&] { return pilot.GetPosition().y > CellarFloor + reaches; }, 2,
            [&] {
                pilot.Steer({ 0.7f, 0, 0.7f });
            });
        pilot.GetPad().Rest();
    }
}

TEST(Inn, WhoStepsAsideBeforeTheCasksIsSeenFromBehindAndNotFromAbove)
{
    constexpr float steep = -0.78f, glance = 0.2f;  // the second in seconds

    Pilot pilot({ .Play = InTheCellar.Play, .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    pilot.GetMover().TeleportOriented({ -2.5f, CellarFloor, -2.9f }, {});
    pilot.GetHero().ResetCamera();
    pilot.Wait(0.4f);
    float fromAbove = 0;
    for (const float begin = pilot.GetTime(); pilot.GetTime() < begin + 1.5f; pilot.RunFrame()) {
        pilot.GetPad().SetStick(pilot.GetTime() < begin + 0.5f ? -1 : 0, 0);
        fromAbove += LensOf(pilot).GetDirection().y < steep ? pilot.GetStep() : 0;
    }
    EXPECT_LT(fromAbove, glance);
}

TEST(Inn, ShowsTheHeroAndHisWayWhenHeSniffsWithHisBackToTheCasks)
{
    constexpr Vec3f chest{ 0, 0.1f, 0 };

    Pilot pilot({ .Play = "PlayLevel KN P_PAKO CELLAR", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    for (const Vec2f& place : { Vec2f{ -3.3f, -3.71f }, { -3, -3.71f } }) {
        SCOPED_TRACE(place.x);
        pilot.GetMover().TeleportOriented({ place.x, CellarFloor, place.y }, {});
        pilot.GetHero().ResetCamera();
        pilot.Wait(0.4f);
        pilot.Press(Key::RightStick);
        pilot.Wait(0.8f);
        pilot.Press(Key::Search, 0.1f);
        pilot.Until(
            "smell the way", [&] { return pilot.GetHero().GetSmellDirection().has_value(); }, 2);
        const Vec3f way = FlatDirection(*pilot.GetHero().GetSmellDirection());
        pilot.Wait(2);
        pilot.TakePicture("inn-casks" + std::to_string(static_cast<int>(place.x * -100)));
        EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition() + chest));
        EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition() + way));
    }
}

TEST(Inn, WhoOnlyHoldsForwardInTheCellarIsLedUpTheRamp)
{
    constexpr float nearlyUp = -0.1f;

    Pilot pilot(InTheCellar);
    WaitForControl(pilot, 40);
    pilot.GetPad().SetStick(0, 1);
    pilot.Until(
        "come up", [&] { return pilot.GetPosition().y > nearlyUp; }, 15);
}
