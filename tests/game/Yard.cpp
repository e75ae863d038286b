/*
 * Plays the yard through a Visitor and checks the picture, the sound, thrown things, the hill that
 * comes and goes with the viewpoint, and the opening scene. Each test registers its steps with At,
 * by time, and then calls Run. Values that several steps need, such as the raft's first place,
 * live in the test's body and are captured by reference, so the step that fills them needs an
 * earlier time than those that read them.
 */
#include "Visitor.h"

#include "Agents/RtcAgent_K.h"
#include "Kernel/Language_K.h"
#include "Rendering/Renderer_K.h"
#include "Services/SoundManager_K.h"

namespace {

/// What is seen, in parts of the picture from 0 to 1.
class Sight {
public:
    // The picture is taken once, here, so all means asked of one Sight come from the same frame; a
    // later frame needs a new Sight.
    Sight() { EXPECT_TRUE(gData.MainRdr->ReadBackBuffer(Picture)); }

    // Edges are cut to whole pixels, and right and bottom are left out: in a picture 640 wide,
    // 0.75 to 0.85 takes columns 480 to 543.
    Vec3f MeanOf(float left, float top, float right, float bottom) const
    {
        Vec3f sum;
        int   count = 0;
        for (int y = static_cast<int>(top * static_cast<float>(Picture.Height));
             y < static_cast<int>(bottom * static_cast<float>(Picture.Height)); ++y)
            for (int x = static_cast<int>(left * static_cast<float>(Picture.Width));
                 x < static_cast<int>(right * static_cast<float>(Picture.Width)); ++x, ++count) {
                const auto* const pixel =
                    reinterpret_cast<const uint8_t*>(Picture.Pixels.Data()) + (static_cast<size_t>(y) * Picture.Width + x) * 4;
                // The bytes lie as blue, green, red; turned round, they give red in x, green in y
                // and blue in z, from 0 to 255.
                sum += Vec3f{ static_cast<float>(pixel[2]), static_cast<float>(pixel[1]), static_cast<float>(pixel[0]) };
            }
        // An area too small to hold a pixel gives black instead of a division by zero.
        return sum / static_cast<float>(std::max(count, 1));
    }

private:
    Renderer_K::Picture Picture;
};

}  // namespace

TEST(Yard, IsAPlaceToBe)
{
    Visitor visitor;
    visitor.At(0.5f, [&] {
        const Sight sight;
        const Vec3f ground = sight.MeanOf(0, 0.8f, 0.4f, 1), sky = sight.MeanOf(0.75f, 0, 0.85f, 0.05f);
        EXPECT_GT(ground.y, ground.x * 1.1f);
        EXPECT_GT(ground.y, ground.z * 1.5f);
        EXPECT_GT(sky.z, sky.x);
        // The tiles are judged one by one, since a mean of the whole picture would hide a dark
        // part. A sum of 60 is a mean of 20 for each channel.
        for (int row = 0; row < 6; ++row)
            for (int column = 0; column < 8; ++column) {
                const float x = static_cast<float>(column) / 8, y = static_cast<float>(row) / 6;
                const Vec3f color = sight.MeanOf(x, y, x + 0.125f, y + 1 / 6.0f);
                EXPECT_GT(color.x + color.y + color.z, 60) << "dark at " << x << ", " << y;
            }
    });
    Vec3f raft;
    visitor.At(0.5f, [&] { raft = visitor.Find("Raft")->GetWorldPosition(); });
    visitor.At(3, [&] {
        EXPECT_GT(Vec3f::Distance(visitor.Find("Raft")->GetWorldPosition(), raft), 0.1f);
        EXPECT_TRUE(gData.SoundMgr->IsMusicPlaying());
        EXPECT_GT(gData.SoundMgr->GetDialogDuration("TT 1"), 0.5f);
        EXPECT_STREQ(Language_K::GetText(1), "Hello!");
        EXPECT_NE(visitor.Find("HillBench"), nullptr);  // came by itself meanwhile
    });
    visitor.Run();
}

TEST(Yard, ThingsFlyAndOpenTheGate)
{
    Visitor visitor;
    visitor.At(0.5f, [&] {
        visitor.Throw("Crate3", { 0.5f, 2, -2 });
        visitor.Throw("Barrel3", { -2.2f, 2.2f, -0.9f });
        // The x part of the turned x axis is the cosine of its turn: 1 means shut, and less than
        // 0.1 at the end means more than 84 degrees.
        EXPECT_NEAR(visitor.Find("GateLeft")->LocalRot.RotateVec3({ 1, 0, 0 }).x, 1, 0.001f);
    });
    visitor.At(0.7f, [&] { EXPECT_TRUE(visitor.GetMover("Crate3").IsThrown()); });
    visitor.At(4, [&] {
        const ObjectThrow_K& crate = visitor.GetMover("Crate3");
        EXPECT_FALSE(crate.IsThrown());
        const Vec3f place = crate.GetPosition();
        EXPECT_LT(place.z, -0.3f);  // it stood at 0.65
        EXPECT_NEAR(place.y, GroundHeight(place.x, place.z), 0.02f);

        EXPECT_FALSE(visitor.GetMover("Barrel3").IsThrown());
        EXPECT_LT(visitor.Find("GateLeft")->LocalRot.RotateVec3({ 1, 0, 0 }).x, 0.1f);
    });
    visitor.Run();
}

TEST(Yard, TheHillComesAndGoes)
{
    Visitor    visitor;
    const auto lookOnFrom = [](const Vec3f& place) {
        gData.GameMgr->GetGame(0)->DeactivateViewportCamera(0);
        gData.MainRdr->GetViewport(0).Camera->SetWorldPosition(place);
    };
    visitor.At(2, [&] {
        EXPECT_NE(visitor.Find("HillBench"), nullptr);
        // Each step checks what the place set by the step before has done, then moves on: z 2
        // keeps the bench, 5 drops it within 0.5 and 0 brings it back within 2.
        lookOnFrom({ 0, 1, 2 });
    });
    visitor.At(2.5f, [&] {
        EXPECT_NE(visitor.Find("HillBench"), nullptr) << "just behind the border";
        lookOnFrom({ 0, 1, 5 });
    });
    visitor.At(3, [&] {
        EXPECT_EQ(visitor.Find("HillBench"), nullptr);
        lookOnFrom({ 0, 1, 0 });
    });
    visitor.At(5, [&] { EXPECT_NE(visitor.Find("HillBench"), nullptr); });
    visitor.Run();
}

TEST(Yard, GoesOnWithoutAPicture)
{
    Visitor visitor;
    Vec3f   raft;
    visitor.At(0.5f, [&] { raft = visitor.Find("Raft")->GetWorldPosition(); });
    visitor.At(1.5f, [&] { EXPECT_GT(Vec3f::Distance(visitor.Find("Raft")->GetWorldPosition(), raft), 0.01f); });
    visitor.Run("-I");
}

TEST(Yard, OpensWithASceneByThePond)
{
    Visitor visitor;
    visitor.WatchOpening();
    Game_K*    game          = nullptr;
    Node_K*    playersCamera = nullptr;
    const auto camera        = [] { return gData.MainRdr->GetViewport(0).Camera.Get(); };
    // Needs game, which is null until the step at 1/60 has run.
    const auto actor         = [&] { return game->GetRtcAgent(0)->GetEntryNode(0); };
    visitor.At(1 / 60.0f, [&] {
        game          = gData.GameMgr->GetGame(0);
        playersCamera = camera();
    });
    visitor.At(3, [&] {
        ASSERT_TRUE(game->IsRtcPlaying(0));
        EXPECT_NE(camera(), playersCamera);
        EXPECT_TRUE(actor()->Flags.Has(NodeFlag::Drawn));
        EXPECT_NEAR(actor()->GetWorldPosition().y, GroundHeight(PondSeat.x, PondSeat.y), 0.001f);
        EXPECT_TRUE(visitor.Find("PLAYER01")->Flags.Has(NodeFlag::OutOfWorld)) << "there is only one hero";

        const Sight sight;
        // The strips from 0.02 to 0.05 and from 0.95 to 0.98 of the height must be black: a sum
        // below 3 leaves less than 1 for each channel.
        for (const float y : { 0.02f, 0.95f }) {
            const Vec3f band = sight.MeanOf(0, y, 1, y + 0.03f);
            EXPECT_LT(band.x + band.y + band.z, 3);
        }
    });
    // Speeds the scene up, so that the steps at 5 and 5.8 meet its late part and its end.
    visitor.At(3, [&] { game->GetRtcAgent(0)->SetSpeed(3); });
    visitor.At(5, [&] {
        EXPECT_TRUE(actor()->Flags.Has(NodeFlag::Drawn));
        EXPECT_NEAR(actor()->GetWorldPosition().y, GroundHeight(PondStone.x, PondStone.y) + PondStoneHeight, 0.001f);
    });
    visitor.At(5.8f, [&] {
        EXPECT_TRUE(game->IsNoRtcPlaying());
        // Pointers are compared: the very camera kept at the start must be back.
        EXPECT_EQ(camera(), playersCamera);
        EXPECT_TRUE(visitor.Find("PLAYER01")->Flags.Has(NodeFlag::Drawn));
        const Vec3f top = Sight().MeanOf(0, 0.02f, 1, 0.05f);
        EXPECT_GT(top.x + top.y + top.z, 100) << "the bands are gone";
    });
    visitor.Run();
}
