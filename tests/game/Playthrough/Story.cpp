#include "game/Playthrough/Walkthrough.h"

#include "game/Pilot/Menus.h"
#include "game/Pilot/Missions.h"
#include "game/Playing.h"

namespace {

void PlayUntilTheOilIsWon(Pilot& pilot)
{
    PlayYard(pilot);
    PlayBarn(pilot);
    SaveInYard(pilot);
}

void PlayOnToTheBeacon(Pilot& pilot)
{
    LeaveYardForMoor(pilot);
    PlaySheepwash(pilot);
    PlayInn(pilot);
    WaitForDialog(pilot, "MAIN", 30);
}

}  // namespace

void PlayStory(Pilot& pilot)
{
    BeginNewGame(pilot);
    PlayUntilTheOilIsWon(pilot);
    PlayOnToTheBeacon(pilot);
}

TEST(Playthrough, FromTheTitleToTheBeacon)
{
    {
        Pilot pilot(AtTheTitle);
        BeginNewGame(pilot);
        PlayUntilTheOilIsWon(pilot);
        EXPECT_THAT(pilot.GetErrors(), IsEmpty());
    }
    Pilot pilot(AtTheTitle);
    LoadGame(pilot);
    PlayOnToTheBeacon(pilot);
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

/// Every seed that ever broke it stays here.
using FumblingAtTheTitle = testing::TestWithParam<unsigned>;
INSTANTIATE_TEST_SUITE_P(Playthrough, FumblingAtTheTitle, testing::Values(1, 2));

TEST_P(FumblingAtTheTitle, NeitherCrashesNorHangs)
{
    Pilot        pilot(AtTheTitle);
    std::mt19937 dice(GetParam());
    WaitForDialog(pilot, "MAIN");
    pilot.Fumble(90, dice, {}, true);
    if (!pilot.HasEnded())
        pilot.Until(
            "see a dialog or the hero", [&] { return GetDialog() || pilot.HasHero(); }, 30);
}
