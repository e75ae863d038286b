#include "game/Playthrough/Walkthrough.h"

#include "game/Pilot/Menus.h"
#include "game/Pilot/Missions.h"
#include "game/Playing.h"

void PlayStory(Pilot& pilot)
{
    BeginNewGame(pilot);
    PlayYard(pilot);
    QuitToTitle(pilot);
}

TEST(Playthrough, FromTheTitleToTheBeacon)
{
    Pilot pilot(AtTheTitle);
    PlayStory(pilot);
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
