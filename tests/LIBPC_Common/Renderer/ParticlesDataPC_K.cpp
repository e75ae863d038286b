/*
 * Checks how particles are drawn by reading back pixels. The fixture builds one emitter by hand,
 * hangs it on a node and starts a spray for it. Each test then changes the emitter's values, the
 * material, the node or the camera, calls Draw, which moves the spray on by one step and renders,
 * and looks at colours around the middle of the screen.
 */
#include "LIBPC_Common/Renderer/ParticlesDataPC_K.h"

#include "Scene/Lights/HFogData_K.h"
#include "Scene/Particles/Particles_K.h"
#include "Scene/Particles/SuperSpray_K.h"
#include "TestStage.h"

#include <gtest/gtest.h>

namespace {

constexpr int Middle = TestScreen::Width / 2, Row = TestScreen::Height / 2;

/// One large particle that stands still, 5 units before the camera.
class ParticlesTest : public testing::Test {
protected:
    ParticlesTest()
    {
        Effect = Stage.Keep<Particles_K>("Particles_K");
        Effect->Emitters.SetSize(1);
        ParticleEmitterDef&          emitter = Effect->Emitters[0];
        // A block of zeros stands in for a record, so Load fills the emitter from zeros and only
        // the values set below differ from that.
        const std::vector<std::byte> empty(200);
        ReadCursor_K                 cursor(empty);
        emitter.Load(cursor);
        emitter.Values.Flags         = EmitterFlag::Burst;
        emitter.Values.MaxParticles  = 4;
        emitter.Values.Rate          = 2;
        emitter.Values.Duration      = 1;
        // Far longer than the few steps of a 60th that the tests take, so the particle does not
        // run out while they look at it.
        emitter.Values.Lifetime      = 100;
        // Twice as wide as high, which lets a test tell a quarter turn: 40 pixels beside the
        // middle is covered, 40 below it is not.
        emitter.Values.Width         = 2;
        emitter.Values.Height        = 1;
        Paint                        = Stage.MakePaint({ 0.5f, 0, 0 });
        Paint->Material->SecondColor = { 0.5f, 0, 0 };
        emitter.MaterialAnim         = Paint;
        Effect->PostLoad2();

        Node             = Stage.AddNode({ 0, 0, 5 }, Effect);
        auto* const data = Stage.Keep<ParticlesDataPC_K>("ParticlesData_K");
        data->Setup(Effect->Emitters, {});
        Node->ObjectDatas = data;
        Spray             = Stage.Keep<SuperSpray_K>("SuperSpray_K");
        Spray->SetNode(Node);
        Spray->Reset();
        Spray->Resume();
        Stage.World->Update(0);
    }
    void Draw()
    {
        Spray->Update(1 / 60.0f);
        Stage.Draw();
    }
    // Green and blue must be exactly 0, so even a trace of blue fog makes this false.
    bool IsRed(int x, int y) { return (Stage.PixelAt(x, y) >> 16) > 0x80 && (Stage.PixelAt(x, y) & 0xFFFF) == 0; }

    TestStage       Stage;
    Particles_K*    Effect = nullptr;
    MaterialAnim_K* Paint  = nullptr;
    Node_K*         Node   = nullptr;
    SuperSpray_K*   Spray  = nullptr;
};

}  // namespace

TEST_F(ParticlesTest, AreTurnedPictures)
{
    Draw();
    Stage.Show("particle");
    EXPECT_TRUE(IsRed(Middle, Row));
    EXPECT_TRUE(IsRed(Middle + 40, Row));
    EXPECT_FALSE(IsRed(Middle, Row + 40));

    // Draw takes one step of 1/60, so the picture turns by K_Pi / 2 * 60 / 60, a quarter turn, and
    // stands upright.
    Effect->Emitters[0].Values.SpinSpeed = K_Pi / 2 * 60;
    Spray->Reset();
    Spray->Restart();
    Draw();
    EXPECT_TRUE(IsRed(Middle, Row + 40));
    EXPECT_FALSE(IsRed(Middle + 40, Row));
}

TEST_F(ParticlesTest, LieFlatWhenTheySaySo)
{
    Effect->Emitters[0].Values.Flags.Set(EmitterFlag::Horizontal);
    Draw();
    EXPECT_FALSE(IsRed(Middle, Row + 10));  // seen from their edge
    // The extra 0.001 keeps the line of sight from being exactly vertical, where an up axis no
    // longer tells which way is sideways.
    Stage.CameraNode->SetPosition({ 0, 5, 5.001f });
    Stage.CameraNode->InvalidateTransform();
    Stage.Camera->SetTarget({ 0, 0, 5 });
    Draw();
    EXPECT_TRUE(IsRed(Middle, Row));
}

TEST_F(ParticlesTest, VanishInFogAndBehindTheCamera)
{
    HFogData_K* const fog = Stage.Keep<HFogData_K>("HFogData_K");
    fog->FogColor         = { 0, 0, 1 };
    fog->Enabled          = true;
    fog->WorldMatrix.SetTranslation({ 0, 10, 0 });
    Node->FogEnv = fog;
    Draw();
    EXPECT_GT(Stage.PixelAt(Middle, Row) & 0xFF, 0x80u);
    EXPECT_FALSE(IsRed(Middle, Row));

    // The camera looks along Z, so this puts the particle behind it. Neither the particle nor its
    // fog may leave a colour, hence the exact 0 below.
    Node->SetPosition({ 0, 0, -5 });
    Node->InvalidateTransform();
    Stage.World->Update(0);
    Spray->Reset();
    Spray->Restart();
    Draw();
    EXPECT_EQ(Stage.PixelAt(Middle, Row), 0u);
}

TEST_F(ParticlesTest, HotAirBendsWhatLiesBehindIt)
{
    Paint->Material->SetType(10);
    Effect->Emitters[0].Values.Width = Effect->Emitters[0].Values.Height = 4;
    Stage.AddWall({ -6, 0, 10 }, 4, { 0, 0.5f, 0 });  // its left edge stands to the right of the middle
    // Counts the pixels of the middle row with any green in them. Each call draws a new frame, so
    // it sees the scene as it is at that moment.
    const auto countWallPixels = [&] {
        Draw();
        int count = 0;
        for (int x = 0; x < TestScreen::Width; ++x)
            count += (Stage.PixelAt(x, Row) & 0xFF00) != 0;
        return count;
    };
    const int bent = countWallPixels();
    Stage.Show("hot-air");
    Node->RemoveFromWorld(false);
    const int straight = countWallPixels();
    // Without this check two frames with no wall in them could not be told from a wall that was
    // not bent.
    EXPECT_GT(straight, 50);
    // The edge may shift either way, so only the size of the difference counts.
    EXPECT_GT(std::abs(bent - straight), 2);
}
