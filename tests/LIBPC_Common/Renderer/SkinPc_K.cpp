/*
 * Checks skinned meshes by drawing cards held by bones and noting which colour is seen where. A
 * test describes its cards with AddCard, calls Load once to turn them into a skin on a node, and
 * then changes the pose, the morphs or the flags through Posed. SeenAt works out the bones, draws
 * one frame and returns a letter for each place asked about. Changes to Skeleton or Skin after
 * Load no longer reach the loaded object.
 */
#include "LIBPC_Common/Renderer/SkinPc_K.h"

#include "Animation/AnimationManager_K.h"
#include "LIBPC_Common/Renderer/MeshPcData_K.h"
#include "LIBPC_Common/Renderer/MeshPc_K.h"
#include "LIBPC_Common/Renderer/SkelPc_K.h"
#include "LIBPC_Common/Renderer/SurfacePc_K.h"
#include "Scene/Geometry/SurfaceDatas_K.h"
#include "Scene/Lights/HFogData_K.h"
#include "Scene/Node_K.h"
#include "TestRecords.h"
#include "TestScreen.h"
#include "Writer/Material.h"
#include "Writer/MaterialAnim.h"
#include "Writer/Mesh.h"
#include "Writer/Skin.h"
#include "Writer/Surface.h"

#include <functional>
#include <gtest/gtest.h>

namespace {

/// Cards that face the camera, each two units wide and high and held by a bone in its middle.
class SkinPcTest : public testing::Test {
protected:
    SkinPcTest()
    {
        // The global points at a member of the fixture, so the destructor has to clear it again.
        gData.AnimationMgr = &Animations;
        // Records and New ask for classes by these general names, so the PC classes must be
        // registered under them before anything is loaded.
        Screen.RegisterClass<Node_K>("Node_K", "Object_K");
        Screen.RegisterClass<MeshPc_K>("Mesh_K", "Points_K");
        Screen.RegisterClass<MeshPcData_K>("MeshData_K", "PointsData_K");
        Screen.RegisterClass<SkinPc_K>("Skin_K", "Points_K");
        Screen.RegisterClass<SkelPc_K>("Skel_K", "ObjectData_K");
        LightData_K::GetDefault()->Ambient = { 1, 1, 1 };
        for (const bool isRed : { true, false }) {
            writer::Material material;
            material.Color = isRed ? Vec3f{ 0.5f, 0, 0 } : Vec3f{ 0, 0.5f, 0 };
            writer::AddMaterial(File, isRed ? "RED" : "GREEN", material);
        }
        // Bone 0 is the root. Each card adds a bone below it, so the bones of the cards count from
        // 1.
        Skeleton.Bones = { { "SOL", "", {} } };
    }
    ~SkinPcTest() override
    {
        // The roots are let go before the handles are checked, and both happen while the animation
        // manager is still in place.
        Screen.Roots.clear();
        Screen.CheckHandles();
        gData.AnimationMgr = nullptr;
    }

    /// A new card on a bone of its own.
    writer::Skin::Part& AddCard(const std::string& name, const std::string& material, const Vec3f& middle)
    {
        const auto bone = static_cast<int>(Skeleton.Bones.size());
        Skeleton.Bones.push_back({ name, "SOL", middle });
        // Two triangles make the card, wound so that its front is towards the camera; the
        // two-sided test reverses this order to show the back.
        writer::Skin::Part part{ name, material, {}, { 0, 1, 2, 0, 2, 3 }, {} };
        for (const Vec2f& corner : { Vec2f{ -1, -1 }, Vec2f{ -1, 1 }, Vec2f{ 1, 1 }, Vec2f{ 1, -1 } }) {
            writer::SkinVertex vertex;
            // Vertices are given in the space of the whole skin, not of the bone. For a middle of
            // -3 the card reaches from -4 to -2 in X, and it stays there as long as its bone rests
            // at -3.
            vertex.Position = middle + Vec3f{ corner.x, corner.y, 0 };
            vertex.Normal   = { 0, 0, -1 };
            vertex.Bones    = { bone, 0, 0, 0 };
            part.Vertices.push_back(vertex);
        }
        Skin.Parts.push_back(part);
        // The reference points into the vector, so it holds only until the next card is added.
        return Skin.Parts.back();
    }

    // Call it after all cards are described. A failed ASSERT ends only this method, and the test
    // itself goes on.
    void Load()
    {
        writer::AddSkin(File, "CARDS", Skin, Skeleton);
        ASSERT_EQ(LoadRecords(Screen, File), "");
        Node = Screen.New<Node_K>("Node_K").Get();
        Screen.Roots.push_back(Node->GetHandle());
        Node->SetPosition({ 0, 0, 10 });
        Node->Object = dynamic_cast<Object_K*>(Screen.FindResource(K_NameCrc("CARDS")).GetObject());
        Node->InvalidateTransform();
        Node->InstanceDatas(false, false);
        Node->UpdateTransform();
        // The pose is the node's own data, which exists only after InstanceDatas.
        Posed = dynamic_cast<SkelPc_K*>(Node->ObjectDatas);
        ASSERT_NE(Posed, nullptr);
    }

    /// Which of red and green is seen at a place beside the node; with a mirror, in the image alone.
    std::string SeenAt(const std::vector<Vec2f>& places, bool isMirrored = false)
    {
        // Each call counts as a new frame, so nothing kept for the frame before passes as current.
        ++gData.FrameCounter;
        // Tests only write to the bones' positions; the matrices used for drawing follow from them
        // here.
        Posed->UpdateBoneMatrices();
        Screen.DrawFrame([&](DrawContext_K& context) {
            Screen.LookFrom({}, { 0, 0, 1 });
            Mat4x4 view;
            view.m[0][0] = -1;  // X lies on the left of who looks along Z
            Screen.Renderer->SetView(view);
            context.Node       = Node;
            context.ViewSphere = Node->BSphere;
            if (isMirrored) {
                context.Pass.Set(DrawPass::Mirror);
                context.FogEnv = &Fog;
            }
            // Runs when the context is filled in but before the skin is drawn, so it can draw
            // other things first and also change the context that the skin then gets.
            if (Before)
                Before(context);
            Node->Object->Prepare(context, Posed);
        });
        std::string seen;
        for (const Vec2f& place : places) {
            // Holds for things 10 units away, where Load puts the node: one unit is 0.07 of the
            // screen's width. A place with X = 3 is thus looked up 0.21 of the width to the left
            // of the middle, as X grows to the left.
            constexpr float unit  = TestScreen::Width * 0.5f * 1.4f / 10;  // in pixels
            const uint32_t  pixel = Screen.PixelAt(static_cast<int>(TestScreen::Width / 2 - place.x * unit),
                                                   static_cast<int>(TestScreen::Height / 2 - place.y * unit));
            // Red is tested first, so a place with both colours counts as red; a dot means that
            // neither is above 40.
            seen += pixel >> 16 > 40 ? 'r' : (pixel >> 8 & 0xFF) > 40 ? 'g' : '.';
        }
        return seen;
    }

    TestScreen                          Screen;
    AnimationManager_K                  Animations;
    writer::BigFile                     File;
    writer::Skeleton                    Skeleton;
    writer::Skin                        Skin;
    Node_K*                             Node  = nullptr;
    SkelPc_K*                           Posed = nullptr;
    HFogData_K                          Fog;
    std::function<void(DrawContext_K&)> Before;  ///< draws something else first
};

}  // namespace

TEST_F(SkinPcTest, FollowsTheBonesOfItsNode)
{
    AddCard("LEFTCARD", "RED", { -3, 0, 0 });
    AddCard("RIGHTCARD", "GREEN", { 3, 0, 0 });
    Load();
    const std::vector<Vec2f> row = { { -3, 0 }, { 0, 0 }, { 3, 0 } };
    EXPECT_EQ(SeenAt(row), "r.g");
    // A bone's position is relative to its parent, so zero puts the card on the root, in the
    // middle of the node.
    Posed->FindBone(K_NameCrc("LEFTCARD"))->Position = {};
    EXPECT_EQ(SeenAt(row), ".rg");
    Posed->GetPart(1)->Flags.Set(DataFlag::Hidden);
    EXPECT_EQ(SeenAt(row), ".r.");
    // The bone goes back to -3, but the second card stays hidden: resetting the pose leaves the
    // flags of the parts alone.
    Posed->ResetPose();
    EXPECT_EQ(SeenAt(row), "r..");
}

TEST_F(SkinPcTest, HasRoomForMoreBonesThanOneDrawCall)
{
    writer::Skin all;
    // A grid of four columns and three rows, 3 units apart, from (-4.5, -3) for card 0 to (4.5, 3)
    // for card 11. The cards are 2 wide, so they do not touch.
    for (int i = 0; i < 12; ++i)
        AddCard("CARD" + std::to_string(i), "RED", { static_cast<float>(i % 4) * 3 - 4.5f, static_cast<float>(i / 4) * 3 - 3, 0 });
    writer::Skin::Part joined = Skin.Parts[0];  // one mesh for all
    for (size_t i = 1; i < Skin.Parts.size(); ++i) {
        // Indices must be moved by the number of vertices already joined: the second card's 0 1 2
        // 0 2 3 become 4 5 6 4 6 7.
        const auto first = static_cast<uint32_t>(joined.Vertices.size());
        joined.Vertices.insert(joined.Vertices.end(), Skin.Parts[i].Vertices.begin(), Skin.Parts[i].Vertices.end());
        for (const uint32_t index : Skin.Parts[i].Indices)
            joined.Indices.push_back(first + index);
    }
    Skin.Parts = { joined };
    Load();
    std::vector<Vec2f> places;
    for (int i = 0; i < 12; ++i)
        places.push_back({ static_cast<float>(i % 4) * 3 - 4.5f, static_cast<float>(i / 4) * 3 - 3 });
    EXPECT_EQ(SeenAt(places), "rrrrrrrrrrrr");
    // At this distance a card shrinks to almost nothing near the middle, away from all the places
    // looked at. Moving the first and the last shows that both ends of the bone list follow their
    // own bones.
    Posed->FindBone(K_NameCrc("CARD11"))->Position.z = 1000;
    Posed->FindBone(K_NameCrc("CARD0"))->Position.z  = 1000;
    EXPECT_EQ(SeenAt(places), ".rrrrrrrrrr.");
}

TEST_F(SkinPcTest, MorphsAsFarAsTheSkeletonSays)
{
    writer::Skin::Part& card = AddCard("CARD", "RED", {});
    // A morph holds one offset for each vertex, here four. Moves of 4 units take the card, which
    // is 2 wide, clear of its old place, so each sum of morphs is seen at just one of the places.
    card.Morphs              = { { "UP", std::vector<Vec3f>(4, Vec3f{ 0, 4, 0 }) }, { "ASIDE", std::vector<Vec3f>(4, Vec3f{ 4, 0, 0 }) } };
    Load();
    const std::vector<Vec2f> places = { { 0, 0 }, { 0, 4 }, { 4, 0 }, { 4, 4 } };
    EXPECT_EQ(SeenAt(places), "r...");
    Posed->SetMorphWeightByName(K_NameCrc("ASIDE"), 1);
    EXPECT_EQ(SeenAt(places), "..r.");
    // ASIDE still has its full weight, so the offsets add up to (4, 4).
    Posed->SetMorphWeightByName(K_NameCrc("UP"), 1);
    EXPECT_EQ(SeenAt(places), "...r");
    Posed->ClearMorphWeights();
    EXPECT_EQ(SeenAt(places), "r...");
}

TEST_F(SkinPcTest, ShowsItsFrontInAMirrorToo)
{
    AddCard("CARD", "RED", { 0, 3, 0 });
    Load();
    Mat4x4 floor;
    // Turns heights around, so the image of a card at height 3 is expected at -3. Such a matrix
    // also reverses the winding of the triangles, and the card must still be seen in the image.
    floor.m[1][1] = -1;
    Posed->SetReflectionMatrices(floor, Node->GetWorldMatrix() * floor);
    EXPECT_EQ(SeenAt({ { 0, 3 }, { 0, -3 } }), "r.");
    EXPECT_EQ(SeenAt({ { 0, 3 }, { 0, -3 } }, true), ".r");
    // Drawn once more without the mirror, to show that the mirrored pass leaves nothing behind
    // that changes the normal one.
    EXPECT_EQ(SeenAt({ { 0, 3 }, { 0, -3 } }), "r.");
}

TEST_F(SkinPcTest, GrowsItsBoundsAroundThePose)
{
    AddCard("CARD", "RED", {});
    Load();
    auto& skin                                   = *static_cast<SkinPc_K*>(Node->Object);
    Posed->FindBone(K_NameCrc("CARD"))->Position = { 10, 0, 0 };
    Posed->UpdateBoneMatrices();
    skin.FlagPartsForLod(Posed);
    // With this flag the bounds start afresh around the present pose, so their centre lies at the
    // card, at 10.
    skin.Flags.Set(ObjectFlag::NewBounds);
    skin.UpdateBounds(Posed);
    EXPECT_NEAR(skin.BSphere.x, 10, 0.01f);
    Posed->FindBone(K_NameCrc("CARD"))->Position = {};
    Posed->UpdateBoneMatrices();
    // The flag is not set again, so the old bounds are kept and widened. The cards reach from 9 to
    // 11 and from -1 to 1, together from -1 to 11, which gives a centre of 5 and, with the height
    // of the card, a radius of a little over 6.
    skin.UpdateBounds(Posed);
    EXPECT_NEAR(skin.BSphere.x, 5, 0.01f);
    EXPECT_GT(skin.BSphere.w, 6);
}

TEST_F(SkinPcTest, RefusesRecordsForAnotherNumberOfBones)
{
    AddCard("CARD", "RED", {});
    writer::Record&  record                         = writer::AddSkin(File, "CARDS", Skin, Skeleton);
    // These sizes add up to 56 bytes, counted back from the end of the record. The offset holds
    // only for a single card and must follow any change in what AddSkin writes last.
    constexpr size_t tail                           = 4 + 4 + 4 + 40 + 4;  // of one group with one record
    record.Data.Bytes[record.Data.GetSize() - tail] = std::byte{ 9 };
    ReadCursor_K cursor(record.Data.Bytes);
    SkinPc_K     skin;
    // Loaded directly from the bytes and not through Load, so that the test can ask the cursor
    // whether it failed.
    skin.Load(cursor);
    EXPECT_TRUE(cursor.Failed());
    EXPECT_NE(Screen.Console.TakeOutput().find("CACHE_MATRIX_SIZE"), std::string::npos);
}

TEST_F(SkinPcTest, ShowsItsBackAfterAnotherOfTheSameTwoSidedMaterial)
{
    // Reversed winding turns the card's back to the camera, so at first nothing is seen.
    AddCard("CARD", "RED", {}).Indices = { 0, 2, 1, 0, 3, 2 };
    Load();
    EXPECT_EQ(SeenAt({ { 0, 0 } }), ".");

    Posed->FindObjectByText("RED")->Flags.Set(MaterialFlag::TwoSided);
    Before = [&](DrawContext_K& context) {
        // The node is drawn at 4 and then only moved back to 0, where SeenAt draws it itself. Two
        // draws with the same material follow each other in one frame, and the second must show
        // its back as well. The order matters, since the node has to end at 0.
        for (const float x : { 4.0f, 0.0f }) {
            Node->SetWorldPosition({ x, 0, 10 });
            Node->UpdateTransform();
            if (x != 0)
                Node->Object->Prepare(context, Posed);
        }
    };
    EXPECT_EQ(SeenAt({ { 0, 0 }, { 4, 0 } }), "rr");
}

TEST_F(SkinPcTest, IvyIsSeenThroughAFlowerThatFadesBeforeIt)
{
    AddCard("FLOWER", "RED", {});
    writer::Mesh leaves;
    // At a depth of 0.5 the leaves lie half a unit behind the flower, as both nodes share one
    // position.
    for (const Vec2f& corner : { Vec2f{ -1, -1 }, Vec2f{ -1, 1 }, Vec2f{ 1, 1 }, Vec2f{ 1, -1 } })
        leaves.Vertices.push_back({ { corner.x, corner.y, 0.5f }, { 0, 0, -1 }, {} });
    leaves.Parts = { { "GREEN", { 0, 1, 2, 0, 2, 3 } } };
    writer::AddMesh(File, "IVY", leaves);
    Load();

    Node_K& ivy = *Screen.New<Node_K>("Node_K").Get();
    Screen.Roots.push_back(ivy.GetHandle());
    ivy.SetPosition(Node->GetWorldPosition());
    ivy.Object = dynamic_cast<Object_K*>(Screen.FindResource(K_NameCrc("IVY")).GetObject());
    ivy.InvalidateTransform();
    ivy.InstanceDatas(false, false);
    ivy.UpdateTransform();
    Before = [&](DrawContext_K& context) {
        context.Node       = &ivy;
        context.ViewSphere = ivy.BSphere;
        // The ivy is almost solid and the flower almost gone. The flower is drawn second and
        // nearer, so if it covered the ivy, the place would read as red or as a dot.
        context.Alpha      = 0.95f;
        ivy.Object->Prepare(context, ivy.ObjectDatas);
        // The context must be handed back to the flower, because SeenAt goes on to draw it with
        // the same one.
        context.Node       = Node;
        context.ViewSphere = Node->BSphere;
        context.Alpha      = 0.1f;
    };
    EXPECT_EQ(SeenAt({ { 0, 0 } }), "g");

    // Only the flower is scaled. At half size it still covers the middle, where the pixel is read.
    Node->SetScale(0.5f);
    Node->InvalidateTransform();
    Node->UpdateTransform();
    EXPECT_EQ(SeenAt({ { 0, 0 } }), "g") << "a small one";
}

TEST_F(SkinPcTest, KeepsItsShapeAfterWater)
{
    AddCard("CARD", "RED", {}).Morphs = { { "UP", std::vector<Vec3f>(4, Vec3f{ 0, 4, 0 }) } };
    Load();
    // Set before any water is drawn: the card now reaches from 3 to 5 in height, so of the places
    // below only the one at 4 is red. Red at 0 would mean that the morph was lost.
    Posed->SetMorphWeightByName(K_NameCrc("UP"), 1);

    Screen.RegisterClass<SurfacePc_K>("Surface_K", "Points_K");
    Screen.RegisterClass<SurfaceDatas_K>("SurfaceDatas_K", "PointsData_K");
    SurfaceCache_K cache;
    // The global borrows a local cache, so it is cleared at the end, after the surface has
    // released its data.
    gWin.SurfaceCache = &cache;
    // A file of its own, so that the records of the card are not loaded a second time.
    writer::BigFile  file;
    writer::Material waves;
    waves.Type = MaterialType::Water;
    writer::AddMaterial(file, "WAVES", waves);
    writer::AddMaterialAnim(file, "WATER", { .Material = "WAVES" });
    writer::Surface pond;
    // The first point lies at (-1, -5) and each step is 2 units, so the pond begins well below the
    // places that are read.
    pond.Place    = [](float column, float row) { return Vec3f{ column * 2 - 1, row * 2 - 5, 0 }; };
    pond.Material = [](int, int) { return "WATER"; };
    writer::AddSurface(file, "POND", pond);
    ASSERT_EQ(LoadRecords(Screen, file), "");
    auto& surface = *dynamic_cast<SurfacePc_K*>(Screen.FindResource(K_NameCrc("POND")).GetObject());

    Before = [&](DrawContext_K& context) { surface.Prepare(context, nullptr); };
    // The second frame shows the card again after a whole frame that had water in it.
    for (int frame = 0; frame < 2; ++frame)
        EXPECT_EQ(SeenAt({ { 0, 0 }, { 0, 4 }, { 0, 2 } }), ".r.");
    // Without this the test would also pass if the water had never been drawn.
    EXPECT_EQ(cache.GetStatistics().Used, 1) << "the water was drawn";
    surface.ReleaseData();
    gWin.SurfaceCache = nullptr;
}
