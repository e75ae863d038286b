#include "Animation/PlayAnim_K.h"
#include "Objects/PLTF02_GROUP.h"
#include "Pieces/Hazards.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

TEST(Platforms, ARottenBoardHoldsForASecondAndComesBack)
{
    Course course;
    PutLawn(course);
    PutRottenBoard(course, { 0, 0.22f, 0.5f });
    Pilot pilot(course);
    WaitForPlay(pilot);

    for (int round = 0; round < 2; ++round) {
        pilot.WalkTo({ 0, 0, 0.1f });
        pilot.JumpTo("IT_ROTTEN_BOARD");
        const float steppedAt = pilot.GetTime();
        ASSERT_NEAR(pilot.GetPosition().y, 0.22f, 0.03f);
        pilot.TakePicture("board");
        pilot.Until(
            "fall through", [&] { return pilot.GetPosition().y < 0.15f; }, 2);
        EXPECT_NEAR(pilot.GetTime() - steppedAt, 1.1f, 0.15f);
        pilot.TakePicture("board_gives");
        pilot.WalkTo({ 0, 0, 0 });
        pilot.WalkTo({ 0, 0, 0.1f });
        pilot.Wait(5.5f - (pilot.GetTime() - steppedAt));
    }
}

TEST(Platforms, AHoistCarriesHimAndKeepsStepWithOneThatWasOutOfSight)
{
    Course course;
    PutLawn(course);
    PutHoist(course, { 0, 0.2f, 0.5f }, { 0, 0.6f, 1.5f }).Named("RIDDEN");
    PutHoist(course, { 0.3f, 0.5f, 5.5f }, {}).Named("FAR");
    Pilot      pilot(course);
    const auto timeOf = [&](const char* name) { return GetAgent<PLTF02_GROUP>(pilot, name).GetPlayAnim()->GetLayer(0).Time; };

    pilot.Until("see it leave", [&] { return pilot.Locate("RIDDEN").z > 1; });
    pilot.TakePicture("hoist");
    pilot.Until("see it come back", [&] { return pilot.Locate("RIDDEN").z < 0.52f; });
    pilot.JumpTo("RIDDEN");
    ASSERT_FALSE(GetAgent<PLTF02_GROUP>(pilot, "FAR").GetPlayAnim()->IsActive());
    pilot.Until(
        "ride up", [&] { return pilot.GetPosition().y > 0.78f; }, 4);
    pilot.Wait(0.4f);

    EXPECT_LT(pilot.GetDistanceTo("RIDDEN"), 0.2f);
    EXPECT_NEAR(timeOf("FAR"), timeOf("RIDDEN"), 0.12f);
}

TEST(Platforms, ARottenBoardThatHasGivenWayHoldsAgainAfterAReset)
{
    Course course;
    PutLawn(course);
    PutRottenBoard(course, { 0, 0.22f, 0.4f });
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.JumpTo("IT_ROTTEN_BOARD");
    pilot.Until("fall through", [&] { return pilot.GetPosition().y < 0.15f; });

    pilot.Command("ResetGame 1");
    pilot.WaitForHero();
    pilot.WalkTo({ 0, 0, 0 });
    pilot.JumpTo("IT_ROTTEN_BOARD");

    EXPECT_NEAR(pilot.GetPosition().y, 0.22f, 0.03f);
    pilot.Until(
        "fall through again", [&] { return pilot.GetPosition().y < 0.15f; }, 2);
}
