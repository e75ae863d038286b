/*
 * Checks moving and collapsing platforms by letting a hero stand on, ride or get in the way of
 * them. Heights tell whether he is carried or has fallen, and times are measured from the moment
 * he lands. Several tests wait for the platform to reach a known place before they act, since it
 * keeps moving on its own.
 */
#include "Animation/PlayAnim_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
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

    // The second round shows that the board has come back and holds just as long as before.
    for (int round = 0; round < 2; ++round) {
        pilot.WalkTo({ 0, 0, 0.1f });
        pilot.JumpTo("IT_ROTTEN_BOARD");
        const float steppedAt = pilot.GetTime();
        ASSERT_NEAR(pilot.GetPosition().y, 0.22f, 0.03f);
        pilot.TakePicture("board");
        pilot.Until(
            "fall through", [&] { return pilot.GetPosition().y < 0.15f; }, 2);
        // Includes the short fall from 0.22 to below 0.15, hence a little more than a second.
        EXPECT_NEAR(pilot.GetTime() - steppedAt, 1.1f, 0.15f);
        pilot.TakePicture("board_gives");
        pilot.WalkTo({ 0, 0, 0 });
        pilot.WalkTo({ 0, 0, 0.1f });
        // Tops up to 5.5 s since the landing, however long the walks took.
        pilot.Wait(5.5f - (pilot.GetTime() - steppedAt));
    }
}

TEST(Platforms, AHoistCarriesHimAndKeepsStepWithOneThatWasOutOfSight)
{
    Course course;
    PutLawn(course);
    // The second vector is the way travelled and not the end point: the top is at y 0.8, z 2,
    // which is why riding up ends above 0.78.
    PutHoist(course, { 0, 0.2f, 0.5f }, { 0, 0.6f, 1.5f }).Named("RIDDEN");
    PutHoist(course, { 0.3f, 0.5f, 5.5f }, {}).Named("FAR");
    Pilot      pilot(course);
    const auto timeOf = [&](const char* name) { return GetAgent<PLTF02_GROUP>(pilot, name).GetPlayAnim()->GetLayer(0).Time; };

    pilot.Until("see it leave", [&] { return pilot.Locate("RIDDEN").z > 1; });
    pilot.TakePicture("hoist");
    pilot.Until("see it come back", [&] { return pilot.Locate("RIDDEN").z < 0.52f; });
    pilot.JumpTo("RIDDEN");
    // The far hoist's animation must be asleep now, or the comparison of times at the end would
    // prove nothing about catching up.
    ASSERT_FALSE(GetAgent<PLTF02_GROUP>(pilot, "FAR").GetPlayAnim()->IsActive());
    pilot.Until(
        "ride up", [&] { return pilot.GetPosition().y > 0.78f; }, 4);
    pilot.Wait(0.4f);

    EXPECT_LT(pilot.GetDistanceTo("RIDDEN"), 0.2f);
    EXPECT_NEAR(timeOf("FAR"), timeOf("RIDDEN"), 0.12f);
}

TEST(Platforms, AHoistPushesAsideWhoStandsWhereItComesDown)
{
    constexpr Vec3f foot{ 0, 0.15f, 0.5f };
    constexpr float half = 0.2f;

    Course course;
    PutLawn(course);
    PutHoist(course, foot, { 0, 1, 0 });
    Pilot      pilot(course);
    const auto hoistIsAt = [&](float height) { return std::abs(pilot.Locate("IT_HOIST").y - height) < 0.01f; };
    // The places go from almost the centre to just inside the edge, 0.19 of 0.2, so both the
    // unclear direction and the narrow overlap are tried.
    for (const Vec3f& place : { Vec3f{ 0.01f, 0, 0.01f }, { 0.1f, 0, 0 }, { -0.15f, 0, 0.15f }, { 0, 0, -0.19f } }) {
        pilot.Until("see it up", [&] { return hoistIsAt(foot.y + 1); });
        pilot.GetMover().TeleportOriented(Flat(foot) + place, {});
        pilot.Until("see it down", [&] { return hoistIsAt(foot.y); });
        const Vec3f away = pilot.GetPosition() - foot;
        // The platform is square, so he is clear of it once either axis exceeds half its width.
        EXPECT_GT(std::max(std::abs(away.x), std::abs(away.z)), half) << place.x << ", " << place.z;
        EXPECT_NEAR(pilot.GetPosition().y, 0, 0.01f);
    }
    pilot.JumpTo("IT_HOIST");
    EXPECT_NEAR(pilot.GetPosition().y, pilot.Locate("IT_HOIST").y, 0.02f);
}

// The reset comes right after the fall, without the wait that the board otherwise needs to return.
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
