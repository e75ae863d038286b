/*
 * Sends orders to the game's camera and compares where its eye and target then are with places
 * worked out by hand. A Stage holds a lawn and the nodes Anna and Bert; a Pilot runs it, About
 * turns node names into a command, and Order sends that and runs a frame. The frame has to come
 * before the checks, since a command that was merely sent has not changed the mode yet. The last
 * test calls the pitch clamp directly and needs no stage.
 */
#include "game/Camera/Watching.h"

namespace {

constexpr Vec3f Anna{ 0, 1, 2 }, Bert{ 2, 1, 2 };

/// A lawn with two nodes to look at.
struct Stage : Course {
    Stage()
    {
        PutLawn(*this);
        Mark("Anna", Anna);
        Mark("Bert", Bert);
    }
};

CameraCommand About(const Pilot& pilot, const std::string& look, const std::string& eye = "", int placement = CameraCommand::Medium)
{
    return { .LookNode = pilot.Find(look), .EyeNode = eye.empty() ? nullptr : pilot.Find(eye), .Placement = placement };
}

void Order(Pilot& pilot, CameraOrder order, const CameraCommand& command)
{
    CameraOf(pilot).SendCommand(order, command);
    pilot.RunFrame();
}

}  // namespace

TEST(PlacedCamera, CutsToEachKindOfShot)
{
    Stage stage;
    Pilot pilot(stage);

    // The rows run in this order on one pilot, and some build on the row before: EyeAt leaves the
    // target at Bert from the second row, and LookAt leaves the eye at { 0, 3, 0 } from the third.
    const struct {
        CameraOrder   Mode;
        CameraCommand Command;
        Vec3f         Eye, Target;
    } shots[] = {
        { CameraOrder::Forced, About(pilot, "Anna", "Bert"), Bert, Anna },
        { CameraOrder::Forced, { .LookNode = pilot.Find("Bert"), .Pos = { 1, 2, 3 } }, { 1, 2, 3 }, Bert },
        { CameraOrder::EyeAt, { .Pos = { 0, 3, 0 } }, { 0, 3, 0 }, Bert },
        { CameraOrder::LookAt, { .Pos = { 1, 0, 1 } }, { 0, 3, 0 }, { 1, 0, 1 } },
        // With all sides free the middle of the arc lies opposite the first.
        { CameraOrder::Focus, About(pilot, "Anna", "", CameraCommand::Near), Anna + Vec3f{ -2, 0.2f, 0 }, Anna },
        { CameraOrder::Focus, About(pilot, "Anna", "", CameraCommand::Far), Anna + Vec3f{ -6, 0.6f, 0 }, Anna },
        // Whoever speaks, the eye stays on one side of the two.
        { CameraOrder::Dialog, About(pilot, "Anna", "Bert", CameraCommand::Near), Bert + Vec3f{ -0.2f, 0.15f, -0.3f }, Anna },
        { CameraOrder::Dialog, About(pilot, "Bert", "Anna", CameraCommand::Near), Anna + Vec3f{ 0.2f, 0.15f, -0.3f }, Bert },
        { CameraOrder::Dialog, About(pilot, "Anna", "Bert", CameraCommand::Far), Bert + Vec3f{ 3, 0, -2 }, { 0.8f, 1, 2 } },
    };
    for (const auto& shot : shots) {
        SCOPED_TRACE(&shot - shots);
        Order(pilot, shot.Mode, shot.Command);
        EXPECT_THAT(pilot.GetEye(), IsAt(shot.Eye, 0.001f));
        EXPECT_THAT(LensOf(pilot).GetTarget(), IsAt(shot.Target, 0.001f));
    }

    Order(pilot, CameraOrder::FollowPlayer, { .Snap = true });
    EXPECT_LT(Vec3f::Distance(pilot.GetEye(), pilot.GetPosition()), 0.7f);
}

TEST(PlacedCamera, AvoidsWalls)
{
    Stage stage;
    // The wall ends 0.5 short of Anna and Bert on the side of lower z, where the dialog shots
    // above put the eye. So the eye has to be on the other side: Focus past z = 5.8, Dialog at {
    // 3.5, 1, 3 }.
    PutBlock(stage, { -8, 0, 1 }, { 8, 3, 1.5f });
    stage.StartAt({ 0, 0, 4 });
    Pilot pilot(stage);

    Order(pilot, CameraOrder::Focus, About(pilot, "Anna"));
    EXPECT_GT(pilot.GetEye().z, Anna.z + 3.8f);

    Order(pilot, CameraOrder::Dialog, About(pilot, "Anna", "Bert"));
    EXPECT_THAT(pilot.GetEye(), IsAt(Bert + Vec3f{ 1.5f, 0, 1 }, 0.001f));
}

TEST(PlacedCamera, TravelsAroundAPair)
{
    Stage       stage;
    Pilot       pilot(stage, { .FramesPerSecond = 30 });
    const Vec3f centre = (Anna + Bert) / 2;

    Order(pilot, CameraOrder::Travelling, About(pilot, "Anna", "Bert"));
    const Vec3f first = Flat(pilot.GetEye() - centre);
    pilot.Wait(5 * K_Pi);

    EXPECT_NEAR(first.GetNorm(), 5, 0.01f);
    EXPECT_NEAR(K_AngleBetween(first, Flat(pilot.GetEye() - centre)), 1, 0.01f);
    EXPECT_THAT(LensOf(pilot).GetTarget(), IsAt(centre, 0.001f));
}

TEST(PlacedCamera, TakesTheLastModeAndGlidesThereWhenAsked)
{
    Stage         stage;
    Pilot         pilot(stage);
    CameraMove_G& camera = CameraOf(pilot);
    const Vec3f   start  = pilot.GetEye();

    camera.SendCommand(CameraOrder::Focus, About(pilot, "Anna"));
    camera.SendCommand(CameraOrder::Forced, About(pilot, "Anna", "Bert"));
    EXPECT_EQ(camera.GetMode(), CameraOrder::FollowPlayer);
    // Smooth is sent last and yet does not become the mode. It turns the jump to Bert into a
    // glide: after this frame the eye is within 0.3 of its start, and three seconds later it is at
    // Bert.
    Order(pilot, CameraOrder::Smooth, { .EyeDamping = 1.1f });

    EXPECT_EQ(camera.GetMode(), CameraOrder::Forced);
    EXPECT_THAT(pilot.GetEye(), IsAt(start, 0.3f));
    pilot.Wait(3);
    EXPECT_THAT(pilot.GetEye(), IsAt(Bert, 0.01f));
}

TEST(PlacedCamera, ShakesForASecond)
{
    Stage stage;
    Pilot pilot(stage);
    Order(pilot, CameraOrder::Forced, About(pilot, "Anna", "Bert"));

    Order(pilot, CameraOrder::Shake, { .ShakeStrength = 1 });
    float widest = 0;
    // Half a step more than the second keeps rounding in the summed time from deciding whether the
    // last frame is run.
    for (const float end = pilot.GetTime() + 1 + pilot.GetStep() / 2; pilot.GetTime() < end; pilot.RunFrame())
        widest = std::max(widest, std::abs(pilot.GetEye().x - Bert.x));

    EXPECT_NEAR(widest, 0.012f, 0.0006f);
    EXPECT_THAT(pilot.GetEye(), IsAt(Bert, 1e-5f));
}

TEST(PlacedCamera, SurvivesAnyOrder)
{
    Stage stage;
    Pilot pilot(stage);

    const CameraCommand senseless{ .Placement = 77, .Fov = 9, .EyeDamping = 0.01f, .TargetDamping = -3 };
    const CameraCommand sameTwice = About(pilot, "Anna", "Anna");
    for (const CameraCommand* command : { static_cast<const CameraCommand*>(nullptr), &senseless, &sameTwice }) {
        for (int order = -1; order <= 24; ++order) {
            CameraOf(pilot).SendCommand(static_cast<CameraOrder>(order), command);
            pilot.Wait(0.1f);
            // A NaN fails this as well, since it compares as not less than 20. The camera is not
            // reset between orders, so the later ones also meet what the earlier ones left behind.
            ASSERT_LT(pilot.GetEye().GetNorm() + LensOf(pilot).GetDirection().GetNorm(), 20) << "after order " << order;
        }
    }

    CameraOf(pilot).SendCommand(CameraOrder::FollowPlayer);
    pilot.Wait(1);
    EXPECT_LT(Vec3f::Distance(pilot.GetEye(), pilot.GetPosition()), 0.7f);
}

TEST(CameraMaths, KeepsADirectionNearTheLevel)
{
    // Straight up and straight down have no heading, so the clamp is expected to give them +x. 0.2
    // limits the look down and 0.1 the look up; the level direction comes back unchanged.
    const std::pair<Vec3f, Vec3f> cases[] = {
        { K_UpAxis, { 1, std::tan(0.1f), 0 } },
        { -K_UpAxis, { 1, -std::tan(0.2f), 0 } },
        { { 0, 0.6f, 0.8f }, { 0, std::sin(0.1f), std::cos(0.1f) } },
        { { 0, -0.6f, 0.8f }, { 0, -std::sin(0.2f), std::cos(0.2f) } },
        { K_ForwardAxis, K_ForwardAxis },
    };
    for (const auto& [direction, kept] : cases)
        EXPECT_THAT(ClampDirPitch(direction, 0.2f, 0.1f), IsAt(kept, 1e-5f));
}
