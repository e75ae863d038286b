#include "game/Playthrough/Walkthrough.h"

#include "Levels/Inn/InnPlan.h"
#include "Vocabulary/Texts.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Kitchen.h"
#include "game/Pilot/Scenes.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

using namespace Inn;

namespace {

const Setup InTheCellar{ .Play = "PlayLevel KN P_PAKO CELLAR", .AwaitsHero = false };
const Setup AtTheFrontDoor{ .Play = "PlayLevel KN P_PAKO", .AwaitsHero = false };

constexpr char Chase[] = "MISSION_CHASE2", Orders[] = "MISSION_COOKINGMORVENTI1", Feast[] = "MISSION_MORVENTIMAKING1";

/// Along the middle of the passage, clear of its marks.
void WalkAbreastOf(Pilot& pilot, const Vec3f& place)
{
    Follow(pilot, { { pilot.GetPosition().x, 0, FrontDoor.z }, { place.x, 0, FrontDoor.z } });
}

/// With a picture every few seconds.
void Watch(Pilot& pilot, const std::string& scene)
{
    constexpr float between = 3;

    WaitForScene(pilot, scene);
    for (char picture = 'a'; GetScene() && picture <= 'z'; ++picture) {
        pilot.Wait(between / 2);
        pilot.TakePicture("inn-" + scene + "-" + picture);
        pilot.Wait(between / 2);
    }
}

void LeaveCellar(Pilot& pilot)
{
    WaitForControl(pilot, 40);
    pilot.TakePicture("inn-1-cellar");
    Follow(pilot, { ChuteFoot + Vec3f{ -0.5f, 0, -0.35f }, ChuteFoot + Vec3f{ 0, 0, -0.2f }, ChuteHead, { ChuteHead.x, 0, 0.6f } });
    pilot.TakePicture("inn-2-passage");
}

void TakeLessons(Pilot& pilot)
{
    BeginMission(pilot, "MISSION_PREMORVENTIMAKING1");
    for (int hole = 0; const char* lesson : { "MISSION_COOKINGSOUPYESNO1", "MISSION_CUTTINGPOTATOES1", "MISSION_COOKINGPLATE1" }) {
        Follow(pilot, { Bell }, [&] { return GetRecord(lesson).IsOpen(); });
        WalkAbreastOf(pilot, KnotHoles[hole++]);
        pilot.TakePicture("inn-3-knot-hole");
        PlayMiniGame(pilot, lesson);
    }
}

void ServeOrders(Pilot& pilot)
{
    constexpr const char* soups[] = { "MISSION_COOKINGSOUP1", "MISSION_COOKINGSOUPYESNO2" };

    WalkAbreastOf(pilot, Hatch);
    BeginMission(pilot, Orders);
    for (int served = 0; served < 5; ++served) {
        const char* const soup = soups[served % 2];
        pilot.Until("get an order", [&] { return GetRecord(soup).IsOpen(); });
        pilot.TakePicture("inn-4-orders");
        PlayMiniGame(pilot, soup);
    }
    pilot.Until("serve all orders", [] { return GetRecord(Orders).IsWon(); });
    WaitForControl(pilot);
}

void CookFeast(Pilot& pilot)
{
    WalkAbreastOf(pilot, KitchenDoor);
    BeginMission(pilot, Feast);
    PlayMiniGame(pilot, "MISSION_COOKINGSOUP2");
    BeginMiniGame(pilot, "MISSION_COOKINGCAKE1");
    WinMiniGame(pilot, "MISSION_COOKINGCAKE1");
    Watch(pilot, "FEAST");
    WaitForControl(pilot);
}

void WakeGander(Pilot& pilot)
{
    WalkAbreastOf(pilot, ChaseRing - Vec3f{ 0.8f, 0, 0 });
    pilot.TakePicture("inn-5-taproom");
    BeginMission(pilot, Chase);
}

void Flee(Pilot& pilot)
{
    Follow(pilot, { Vec3f::Lerp(Flight[0].front(), Flight[0].back(), 0.6f) });
    pilot.TakePicture("inn-6-gander");
    Follow(pilot, { Flight[1].begin(), Flight[1].begin() + 3 });
    pilot.TakePicture("inn-7-court");
    WinMission(pilot, Chase, { Flight[1].begin() + 3, Flight[1].end() });
    WaitForControl(pilot);
}

void LightBeacon(Pilot& pilot)
{
    const std::vector<Vec3f> way = GetWayUp();
    BeginMission(pilot, "MISSION_SWITCH1");
    pilot.TakePicture("inn-8-rush");
    PickUp(pilot, "IT_RUSH");
    Follow(pilot, { way.begin() + 1, way.begin() + 12 });
    pilot.TakePicture("inn-9-ramp");
    Follow(pilot, { way.begin() + 12, way.end() });
    pilot.TakePicture("inn-9-top");
    pilot.Press(Key::Context);
    Watch(pilot, "BEACON");
    WaitForDialog(pilot, "MISSIONSUCCESS");
    pilot.TakePicture("inn-won");
    EXPECT_TRUE(IsThere(pilot, "BEACON_FLAME"));
    AnswerDialog(pilot, TextId::GameWon, TextId::Continue);
    pilot.Until("leave the inn", [&] { return !pilot.HasHero(); });
}

/// As if that had just been won.
void SkipPast(Pilot& pilot, const char* mission)
{
    WaitForControl(pilot, 40);
    GetRecord(mission).SetWon(true);
    pilot.Command("CheckUnlock");
}

}  // namespace

void PlayInn(Pilot& pilot)
{
    LeaveCellar(pilot);
    TakeLessons(pilot);
    ServeOrders(pilot);
    CookFeast(pilot);
    WakeGander(pilot);
    Flee(pilot);
    LightBeacon(pilot);
}

TEST(Inn, IsPlayedToItsEnd)
{
    Pilot pilot(InTheCellar);
    PlayInn(pilot);

    WaitForDialog(pilot, "MAIN", 30);
    EXPECT_THAT(pilot.GetErrors(), testing::IsEmpty());
}

TEST(Inn, TheGanderCatchesWhoDawdlesInEitherStage)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Feast);
    WakeGander(pilot);

    for (const std::vector<Vec3f>& stage : Flight) {
        Follow(pilot, { stage[0], stage[0] + Vec3f{ 1.5f, 0, 0 } });
        pilot.Forget();
        pilot.Until("be caught", [&] { return pilot.WasIn(State::TeleportFall); });
        pilot.TakePicture("inn-caught");
        pilot.WaitFor(State::Wait, 20);
        WaitForControl(pilot);
        EXPECT_LT(pilot.GetDistanceTo(stage[0]), 0.2f);
    }

    WinMission(pilot, Chase, { Flight[1].begin(), Flight[1].end() });
    WaitForControl(pilot);
    LightBeacon(pilot);
}

TEST(Inn, ABurntFeastCanBeCookedAgain)
{
    Pilot pilot(AtTheFrontDoor);
    SkipPast(pilot, Orders);
    WalkAbreastOf(pilot, KitchenDoor);
    BeginMission(pilot, Feast);

    pilot.Until("burn it", GetScene, 400);
    Watch(pilot, "BURNT");
    AnswerDialog(pilot, TextId::MissionFailed, TextId::Continue);
    WaitForControl(pilot);
    CookFeast(pilot);

    EXPECT_TRUE(IsThere(pilot, "SLEEPING_DROVER1"));
    EXPECT_FALSE(IsThere(pilot, "HUNGRY_DROVER1"));
}

TEST(Inn, TheWispShowsTheWayInTheCellar)
{
    Pilot pilot(InTheCellar);
    WaitForControl(pilot, 40);

    pilot.Command("StackPlayRtc KN WAKE");
    Watch(pilot, "WAKE");

    EXPECT_TRUE(HasControl(pilot));
}

TEST(Inn, HoldsTheHeroWhateverHeDoes)
{
    Pilot        pilot(InTheCellar);
    std::mt19937 dice(1);
    WaitForControl(pilot, 40);
    pilot.Fumble(60, dice, [&] {
        if (!pilot.HasHero())
            return;
        const Vec3f hero = pilot.GetPosition();
        ASSERT_GT(hero.y, CellarFloor - 0.05f) << pilot.GetTime();
        ASSERT_LT(hero.x, Taproom.Max.x + Grid);
        ASSERT_GT(hero.x, Cellar.Min.x);
    });
}
