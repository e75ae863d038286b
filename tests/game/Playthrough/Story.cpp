/*
 * Plays a whole game, from the title to the beacon, as a table of evenings, each a list of steps
 * that begin where the one before ended. PlayStory runs them all with one pilot, while the first
 * test builds a new Pilot for each evening and loads the saved game, so that only what was saved
 * carries over. The table's order is thus the order of the story. The second test sets two
 * missions as won instead of playing them, and checks the ways between the levels.
 */
#include "game/Playthrough/Walkthrough.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Levels/Inn/InnPlan.h"
#include "Levels/Yard/YardPlan.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/SceneSearch.h"
#include "Progress/GameMgr_G.h"
#include "Progress/SavedGame.h"
#include "Scene/Node_K.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"
#include "game/Playthrough/Errands.h"

namespace {

/// Each but the last ends with a save.
const std::vector<void (*)(Pilot&)> Evenings[] = {
    { PlayYard, PlayBarn, SaveInYard },
    { LeaveYardForMoor, PlayMoor, SaveOnMoor },
    { RideToInn },
    { CookSoup },
    { ServeOrders },
    { CookFeast },
    { FleeFromGander, SaveInCourt },
    { LightBeacon },
};

/// In its saved game he reads how much there is left to find: the race, the chicks and the stars.
void ExpectProgressAfterTheEnd()
{
    constexpr float mostOfIt = 0.7f;

    // Must lie below 1 here, or the last expectation would hold without the missions set as won in
    // between. Whatever else comes to count towards progress has to be set here too, as the sum
    // must be exactly 1.
    const float progress = ScriptMgr().GetGameProgress();
    EXPECT_GT(progress, mostOfIt);
    EXPECT_LT(progress, 1);
    ScriptMgr().IsMissionConditionMet("YARD", "MISSION_TIMECOUNT1")->SetWon(true);
    ScriptMgr().IsMissionConditionMet("YARD", "MISSION_COLONY1")->SetWon(true);
    for (const char* level : { "YARD", "MB", "SW", "KN" })
        ScriptMgr().IsMissionConditionMet(level, "MISSION_COLLECT1")->SetWon(true);
    EXPECT_EQ(ScriptMgr().GetGameProgress(), 1);
}

/// Through one that asks first.
void TakeShortCut(Pilot& pilot, const std::string& level)
{
    pilot.Until("be asked about " + level, GetDialog, 10, [&] { pilot.SteerTo(level); });
    WaitForDialog(pilot, GetDialogName());
    Choose(pilot, "Yes");
    pilot.Until("come to " + level, [&] { return IsIn(level); });
    WaitForControl(pilot, 40);
}

}  // namespace

void PlayStory(Pilot& pilot)
{
    BeginNewGame(pilot);
    for (const auto& evening : Evenings)
        for (const auto play : evening)
            play(pilot);
}

/// After each save the program ends, and starts again.
TEST(Playthrough, FromTheTitleToTheBeacon)
{
    // Written at the end of each evening and read from the second on, so it is never compared
    // while unset.
    Vec3f savedAt;
    for (const auto& evening : Evenings) {
        Pilot pilot(AtTheTitle);
        if (&evening == Evenings) {
            BeginNewGame(pilot);
        } else {
            LoadGame(pilot);
            WaitForControl(pilot, 40);
            EXPECT_LT(pilot.GetDistanceTo(savedAt), 0.5f);
            const Vec3f eyes = pilot.GetPosition() + K_UpAxis * 0.2f;
            EXPECT_FALSE(IsSceneryBetween(pilot.GetHero().GetNode()->GetWorld(), eyes, eyes + pilot.GetMover().GetForward()))
                << "he faces a wall";
        }
        for (const auto play : evening)
            play(pilot);
        // Read from the progress the game keeps, not from where he stands, as the next evening
        // begins at the saved place.
        savedAt = ScriptMgr().GameMgr->GetKeptProgress()->Position;
        EXPECT_THAT(pilot.GetErrors(), IsEmpty());
        if (&evening == &Evenings[std::size(Evenings) - 1])
            ExpectProgressAfterTheEnd();
    }
}

TEST(Playthrough, TheMoorAndTheInnLeadBackToTheYard)
{
    Pilot pilot(AtTheTitle);
    BeginNewGame(pilot);
    ScriptMgr().IsMissionConditionMet("MB", "MISSION_SWITCH4")->SetWon(true);
    ScriptMgr().IsMissionConditionMet("SW", "MISSION_RAFT1")->SetWon(true);
    pilot.Command("CheckUnlock");

    Follow(pilot, { { -0.6f, 0, -0.6f }, { -3.6f, 0, -0.6f }, { -4.2f, 0, MoorLane } });
    TakeExit(pilot, "SW");
    TakeShortCut(pilot, "YARD");
    // The arrival point is named after the level he comes from: Plot1_SW here, Plot1_KN on the way
    // back from KN.
    EXPECT_LT(pilot.GetDistanceTo("Plot1_SW"), 0.2f);

    Follow(pilot, { { -3.6f, 0, -0.6f }, { 0, 0, -0.6f }, { HouseDoor.x, 0, 1.4f } });
    Hop(pilot, { HouseDoor.x, 0, 1.6f }, { { HouseDoor.x, 0, 2.1f }, { HouseDoor.x, 0, 2.6f } });
    TakeShortCut(pilot, "KN");
    EXPECT_LT(pilot.GetDistanceTo(Inn::FrontDoor), 1);
    TakeShortCut(pilot, "YARD");
    EXPECT_LT(pilot.GetDistanceTo("Plot1_KN"), 0.2f);
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}
