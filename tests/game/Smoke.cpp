/*
 * Plays the game through a Pilot, once on a course built here and otherwise in its own levels, and
 * checks that equal input leads to an equal run.
 */
#include "game/Pilot/Missions.h"
#include "game/Playing.h"

#include <cstdlib>
#include <filesystem>

TEST(Smoke, TheHeroWalksAndJumps)
{
    Course course;
    PutLawn(course);
    PutBlock(course, { -0.5f, 0, 2 }, { 0.5f, 0.2f, 3 }).Named("Step");
    Pilot pilot(course);
    pilot.TakePicture("start");

    pilot.RunThrough({ 0, 0, 1.8f });
    pilot.JumpTo("Step");
    pilot.WalkTo("Step");
    pilot.TakePicture("step");

    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::Wait, State::Run, State::Jump));
    EXPECT_NEAR(pilot.GetPosition().y, 0.2f, 0.03f);
}

TEST(Smoke, TheYardStarts)
{
    Pilot pilot({ .Play = "PlayLevel YARD P_PAKO" });
    pilot.Wait(1);
    pilot.TakePicture("yard");
}

TEST(Smoke, TheSameSticksGiveTheSameRun)
{
    const auto play = [] {
        std::filesystem::remove_all(std::getenv("XDG_DATA_HOME"));  // random hands may have saved the game
        Pilot        pilot({ .Play = "PlayLevel YARD P_PAKO" });
        // Seeded anew in each call, and both Fumbles draw from it in turn, so the second run gets
        // the same sticks.
        std::mt19937 dice(1);
        pilot.Fumble(20, dice);
        WaitForControl(pilot);  // a page may be open
        pilot.Command("PlayLevel MB P_PAKO");
        pilot.Fumble(10, dice);
        // As raw bits even 0 and -0 differ, while a NaN equals the same NaN.
        return std::pair(pilot.GetTime(), std::bit_cast<std::array<uint32_t, 3>>(pilot.GetPosition()));
    };
    EXPECT_EQ(play(), play());
}
