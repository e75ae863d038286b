#include "game/Playthrough/Walkthrough.h"

#include "Flow/ScriptManager_G.h"
#include "Levels/Yard/YardPlan.h"
#include "Vocabulary/Texts.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Climbing.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

const Setup InTheYard{ .Play = "PlayLevel YARD P_PAKO", .AwaitsHero = false };

void GatherApples(Pilot& pilot)
{
    WaitForControl(pilot, 40);
    pilot.TakePicture("yard-1-apples");
    Follow(pilot, { { 0.3f, 0, -1.6f }, { 1.6f, 0, -2.9f }, { -1.2f, 0, -4.4f } });
    pilot.JumpTo({ WoodPile.x + 0.55f, 0, WoodPile.y });
    pilot.WalkTo({ WoodPile.x + 0.55f, 0, WoodPile.y });
    pilot.JumpTo({ WoodPile.x, 0, WoodPile.y });
    pilot.WalkTo({ WoodPile.x, 0, WoodPile.y });
    pilot.Wait(0.3f);
    pilot.TakePicture("yard-2-woodpile");
    Follow(pilot, { { -0.5f, 0, -3.4f }, { -0.4f, 0, -1 }, { -0.6f, 0, -0.4f }, { -0.2f, 0, 1 }, { -0.5f, 0, 1.55f }, { -1, 0, 2.2f } });
    pilot.DoubleJumpTo({ -0.95f, 0, 2.75f });
    WinMission(pilot, "MISSION_TUTORIAL1", { { -0.95f, 0, 2.75f }, { -0.3f, 0, 2.6f }, { 0, 0, 1.4f }, { 0.6f, 0, 1.2f } });
}

void FindWick(Pilot& pilot)
{
    WaitForControl(pilot);
    Follow(pilot, { { 1, 0, -0.8f }, { 1.3f, 0, -1.6f }, { 1.6f, 0, -1.4f } });
    WaitForControl(pilot);
    pilot.TakePicture("yard-3-posts");
    for (const char* post : { "Post1", "Post2", "Post3", "Post4" })
        JumpOnto(pilot, post);
    pilot.Until("see the wick", [] { return FindMission("MISSION_SWITCH2"); });
    WaitForControl(pilot);
    pilot.TakePicture("yard-4-lookout");

    pilot.JumpTo({ 2.4f, 0, 0.6f });
    Follow(pilot, { { 0, 0, -0.6f }, { -1.4f, 0, -0.6f } });
    pilot.TakePicture("yard-ducks");
    Follow(pilot, { { -3.6f, 0, -0.6f }, { -4.4f, 0, 0.2f }, { -4.4f, 0, 2 } });
    PickUp(pilot, "IT_WICK");
    pilot.TakePicture("yard-5-wick");
    WinMission(pilot, "MISSION_CONTAINER1", { { -4.4f, 0, 0.2f }, { -3.6f, 0, -0.6f }, { -0.4f, 0, -0.6f }, { 0.1f, 0, 1.45f } });
    WaitForControl(pilot);
}

}  // namespace

void PlayYard(Pilot& pilot)
{
    GatherApples(pilot);
    FindWick(pilot);
    Follow(pilot, { { 0.6f, 0, -2 }, { 4, 0, BarnLane + 0.1f } });
    pilot.TakePicture("yard-6-lane");
    TakeExit(pilot, "MB");
}

void SaveInYard(Pilot& pilot)
{
    constexpr Vec3f lantern{ -1.2f, 0, -2.2f };

    Follow(pilot, { { 3.6f, 0, BarnLane + 0.2f }, { 0.6f, 0, -2 }, { -0.5f, 0, -2.1f } });
    pilot.Until(
        "stand at the lantern", [] { return GetDialog(); }, 5, [&] { pilot.SteerTo(lantern, 0.6f); });
    WaitForDialog(pilot, "SAVE");
    Choose(pilot, "Yes");
    pilot.TakePicture("yard-7-saved");
}

void LeaveYardForMoor(Pilot& pilot)
{
    WaitForControl(pilot, 40);
    Follow(pilot, { { -1.5f, 0, -0.7f }, { -3.6f, 0, -0.6f }, { -4.2f, 0, MoorLane } });
    TakeExit(pilot, "SW");
}

TEST(Yard, IsPlayedToItsEnd)
{
    Pilot pilot(InTheYard);
    PlayYard(pilot);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}
