/*
 * Builds a flare on a node in a test stage and checks which pixels of the middle row it lights.
 * The fixture sizes and places the spots, sets their materials between the two load steps and then
 * gives the node data made from the finished flare. The tests draw frames and change what decides
 * whether a spot is seen: a wall, the flare's switch, its direction, and a first spot that masks
 * the rest.
 */
#include "LIBPC_Common/Renderer/FlarePc_K.h"

#include "LIBPC_Common/Renderer/FlareDataPc_K.h"
#include "TestStage.h"

#include <gtest/gtest.h>

namespace {

constexpr int Middle = TestScreen::Width / 2, Row = TestScreen::Height / 2;

/// A lamp to the right of the middle that shines into the camera; its flare has a spot at the lamp and one opposite.
class FlareTest : public testing::Test {
protected:
    FlareTest()
    {
        Flare = Stage.Keep<FlarePc_K>("Flare_K");
        Flare->Elements.SetSize(2);
        for (int i = 0; i < 2; ++i) {
            FlareElement& spot = Flare->Elements[i];
            spot.Color         = { 1, 1, 1, 1 };
            spot.HalfSize      = 0.2f;
            spot.Place         = static_cast<float>(i);
        }
        Flare->Flags   = ObjectFlag::Drawn;
        Flare->BSphere = { 0, 0, 0, 1 };
        Flare->PostLoad1();
        for (FlareElement& spot : Flare->Elements) {
            spot.MaterialAnim = Stage.MakePaint({ 0.5f, 0.5f, 0 });
            spot.MaterialAnim->Material->Flags.Set(MaterialFlag::Additive);
        }
        Flare->PostLoad2();
        Node = Stage.AddNode({ -2, 0, 10 }, Flare);
        // Without this half turn the lamp shines away from the camera and nothing is seen.
        Node->SetRotation(Quat::SetAxisAngle(K_Pi, K_UpAxis));
        auto* const             shared = Stage.Keep<FlareDataPc_K>("FlareData_K");
        HandleTo<ObjectDatas_K> own;
        shared->CopyTo(own, *Flare);
        Node->ObjectDatas = own.Get();
    }
    bool IsBright(int x) { return Stage.PixelAt(x, Row) != 0; }

    TestStage  Stage;
    FlarePc_K* Flare = nullptr;
    Node_K*    Node  = nullptr;
};

}  // namespace

TEST_F(FlareTest, LiesOnTheLineThroughTheMiddle)
{
    Stage.Draw();
    Stage.Show("flare");
    // The lamp lies 2 aside at depth 10, hence the 0.2, which the viewport's ratio turns into a
    // share of half the screen. The spot with Place 1 lies as far on the other side of the middle.
    const int lamp = Middle + static_cast<int>(0.2f / Stage.Renderer->GetViewport(0).GetHRatio() * Middle);
    EXPECT_TRUE(IsBright(lamp));
    EXPECT_TRUE(IsBright(2 * Middle - lamp));
    EXPECT_FALSE(IsBright(Middle));
}

TEST_F(FlareTest, NeedsASightOfTheLamp)
{
    const auto isSeen = [&] {
        Stage.Draw();
        for (int x = 0; x < TestScreen::Width; ++x)
            if (IsBright(x))
                return true;
        return false;
    };
    EXPECT_TRUE(isSeen());
    // The line from the eye to the lamp crosses depth 5 at x = -1, where the wall stands. The wall
    // has to stay black itself, since any lit pixel of the row counts as the flare.
    Node_K* const wall = Stage.AddWall({ 0, 0, 5 }, 4, {});
    EXPECT_FALSE(isSeen());
    wall->RemoveFromWorld(false);
    EXPECT_TRUE(isSeen());

    Flare->Enabled = false;
    EXPECT_FALSE(isSeen());
    Flare->Enabled = true;
    Node->SetRotation({});
    Node->InvalidateTransform();
    EXPECT_FALSE(isSeen());  // shines away
}

TEST_F(FlareTest, TheFirstSpotMayMaskTheOthers)
{
    Flare->Flags.Set(ObjectFlag::Enabled);
    Flare->Elements.SetSize(3);
    const float sizes[] = { 0.1f, 0.02f, 0.4f };
    for (int i = 0; i < 3; ++i) {
        Flare->Elements[i].Color    = { 1, 1, 1, 1 };
        Flare->Elements[i].HalfSize = sizes[i];
        Flare->Elements[i].Place    = 0;
    }
    Flare->PostLoad1();
    for (FlareElement& spot : Flare->Elements)
        spot.MaterialAnim = Stage.MakePaint({ 0.5f, 0.5f, 0 });
    Flare->PostLoad2();
    // The node's data were made when the flare had two spots, so they are built anew for three,
    // after the second load step.
    static_cast<FlareDataPc_K*>(Node->ObjectDatas)->Build(*Flare);
    Stage.Draw();
    Stage.Show("flare-mask");
    const int lamp = Middle + static_cast<int>(0.2f / Stage.Renderer->GetViewport(0).GetHRatio() * Middle);
    EXPECT_TRUE(IsBright(lamp + 8));    // in the mask
    EXPECT_FALSE(IsBright(lamp + 25));  // in the large spot only
}
