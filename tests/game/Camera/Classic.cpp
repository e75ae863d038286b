// The ways of following that aren't the small hero's usual one.

#include "Games/Game_K.h"
#include "Pieces/Missions.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Missions.h"

#include <SDL.h>

namespace {

/// A lawn on which a ball can play any character.
struct Audition : Course {
    // The character is a small ball with one collision sphere, so the camera's behaviour is tested
    // without the real model.
    explicit Audition(const std::string& character)
    {
        PutLawn(*this);
        AddProp(character, Shape().Use("STONE").Ball({ 0, 0.1f, 0 }, { 0.1f, 0.1f, 0.1f }),
                { .Spheres = { { "DURL", { 0, 0.1f, 0, 0.1f } } } });
        Offer(character);
    }
};

// The game is fetched first, because the hero through whom it is reached is removed in the next
// step. The closing second lets the camera settle on the new player.
void PlayAs(Pilot& pilot, const std::string& character)
{
    Game_K& game = *pilot.GetHero().GetGame().Get();
    game.RemovePlayer(0, false);
    game.AddPlayer(1, K_NameCrc(character), 1);
    game.ActivatePlayer(0);
    pilot.Wait(1);
}

// Measured on the level, so that the height of the eye doesn't count.
float GetLevelDistance(const Pilot& pilot)
{
    return Flat(pilot.GetEye() - LensOf(pilot).GetTarget()).GetNorm();
}

}  // namespace

TEST(OtherCameras, StandBackFromTheTallCookAndShowTheMarkThatHeStepsOn)
{
    // That is (0, 1.44, 0.36): a point high up and a little in front of him.
    constexpr Vec3f beforeHisFace{ 0, 0.8f * 1.8f, 0.2f * 1.8f };

    Audition lawn("P_MORVEN");
    Pilot    pilot(lawn);
    PlayAs(pilot, "P_MORVEN");

    EXPECT_NEAR(Vec3f::Distance(pilot.GetEye(), beforeHisFace), 1.35f, 0.05f);
    EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition()));
    EXPECT_TRUE(IsOnScreen(pilot, beforeHisFace));
}

// The eye is almost straight above him, and it looks at a point 0.6 ahead and 0.4 lower.
TEST(OtherCameras, LookOverTheAnglersShoulder)
{
    Audition lawn("P_FISH");
    Pilot    pilot(lawn);
    PlayAs(pilot, "P_FISH");

    EXPECT_THAT(pilot.GetEye(), IsAt(Vec3f{ 0, 0.95f, 0 }, 0.06f));
    EXPECT_THAT(LensOf(pilot).GetTarget(), IsAt(Vec3f{ 0, 0.55f, 0.6f }, 0.06f));
}

TEST(OtherCameras, FollowAnotherCreatureFromFartherOff)
{
    Audition lawn("Friends_G");
    // A quarter turn makes the ally face along x. The target expected below is thus 0.33 ahead of
    // it, and the eye 2.5 behind that target and 0.5 above it.
    lawn.Put("Friends_G", { 3, 0, 3 }, K_Pi / 2).Named("Ally");
    Pilot   pilot(lawn);
    Game_K& game = *pilot.GetHero().GetGame().Get();
    Node_K& ally = *pilot.Find("Ally");
    // The node needs an agent before the camera is told to follow it, so one is made if the course
    // hasn't given it any.
    ASSERT_TRUE(ally.AgentHdl || game.MakeAgentForNode(ally, K_NameCrc("Friends_G")));

    CameraOf(pilot).SendCommand(CameraOrder::FollowNode, { .LookNode = &ally });
    pilot.RunFrame();

    EXPECT_THAT(LensOf(pilot).GetTarget(), IsAt(Vec3f{ 3.33f, 1, 3 }, 0.03f));
    EXPECT_THAT(pilot.GetEye(), IsAt(Vec3f{ 0.83f, 1.5f, 3 }, 0.03f));
}

TEST(OtherCameras, StayOnTheirCurveInAChaseWithoutAPath)
{
    Course course;
    PutLawn(course);
    const Spot chase = PutMission(course, { 0, 0, 1 }, { MissionType::Chase, "DONTASKFORSAVE" }, {});
    // The end of the mission lies far from where he goes, so that the chase lasts for the whole
    // test.
    chase.PutVolume("EndMissionVolumeAgent_G", { -6, 0, -6 }, { 1, 1, 1 });
    Pilot pilot(course);
    BeginMission(pilot, "MISSION_CHASE1");
    pilot.Wait(1);
    EXPECT_NEAR(GetLevelDistance(pilot), 0.41f, 0.02f);
    EXPECT_THAT(LensOf(pilot).Subject.Sphere.ToVec3(), IsAt(pilot.GetPosition(), 0.2f)) << "he is seen through what is before him";

    // Pulling the stick moves the eye along its curve, from 0.41 out to 1 behind the target and
    // 1.1 above it.
    pilot.GetPad().SetCameraStick(0, -1);
    pilot.Wait(1.5f);
    EXPECT_NEAR(GetLevelDistance(pilot), 1, 0.02f);
    EXPECT_NEAR(pilot.GetEye().y - LensOf(pilot).GetTarget().y, 1.1f, 0.02f);

    pilot.GetPad().Rest();
    const Vec3f before = LensOf(pilot).GetDirection();
    // A movement to the right turns the view by a negative angle: 300 pixels give -66 degrees, or
    // 0.22 a pixel.
    SDL_Event   event{ .motion = { .type = SDL_MOUSEMOTION, .xrel = 300 } };
    SDL_PushEvent(&event);
    pilot.Wait(0.6f);
    EXPECT_NEAR(YawBetween(before, LensOf(pilot).GetDirection()), K_DegToRad(-66), 0.15f);

    pilot.RunThrough({ 4, 0, 1 });
    pilot.TakePicture("camera_classic");
    EXPECT_GT(LooksAlong(pilot, { 1, 0, 0 }), 0.95f);
    EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition() + K_UpAxis * 0.1f));

    // The fixed seed makes the fumbling the same in every run.
    std::mt19937 dice(1);
    pilot.Fumble(5, dice, [&] { ASSERT_LT(Vec3f::Distance(pilot.GetEye(), pilot.GetPosition()), 3); });
}

TEST(OtherCameras, GoAheadOfHimAlongThePathOfAChase)
{
    Course course;
    PutLawn(course);
    const Spot chase = PutMission(course, { 0, 0, 1 }, { MissionType::Chase, "DONTASKFORSAVE" }, {});
    chase.PutVolume("EndMissionVolumeAgent_G", { 0, 0, 6 }, { 1, 1, 1 });
    // This spline is what sets the test apart from the one before: the eye goes along it, ahead of
    // him. With him at z = 3 it is expected near z = 4.5.
    chase.PutSpline({ { 0, 0.3f, -1 }, { 0, 0.3f, 3 }, { 0, 0.3f, 7 } }).Named("CAMERA");
    Pilot pilot(course);
    BeginMission(pilot, "MISSION_CHASE1");

    pilot.WalkTo({ 0, 0, 3 });
    pilot.Wait(1);
    pilot.TakePicture("camera_chase");

    EXPECT_NEAR(pilot.GetEye().z - pilot.GetPosition().z, 1.5f, 0.05f);
    EXPECT_NEAR(LensOf(pilot).GetFov(), K_DegToRad(55), 0.001f);
    EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition()));
}
