/*
 * Tests surfaces all the way from file records to pixels on the screen. The fixture collects
 * records in File, MakeWall loads them into the stage and hangs the surface on a node, Draw
 * renders a frame and then updates the cache once, and HueAt reads a colour from the middle row.
 * Whatever a test adds to File has to be there before MakeWall, which does the loading. The cache
 * is reached through gWin, which points to it for the life of the fixture.
 */
#include "LIBPC_Common/Renderer/SurfacePc_K.h"

#include "Scene/Occluder_K.h"
#include "TestRecords.h"
#include "TestStage.h"
#include "Writer/Material.h"
#include "Writer/MaterialAnim.h"
#include "Writer/Surface.h"
#include "Writer/Zone.h"

#include <gtest/gtest.h>

namespace {

class SurfacePcTest : public testing::Test {
protected:
    SurfacePcTest()
    {
        gWin.SurfaceCache                  = &Cache;
        LightData_K::GetDefault()->Ambient = { 1, 1, 1 };
        for (const auto& [name, color, type] : { std::tuple("RED", Vec3f{ 0.5f, 0, 0 }, 0), std::tuple("GREEN", Vec3f{ 0, 0.5f, 0 }, 0),
                                                 std::tuple("WATER", Vec3f{ 0, 0, 0.5f }, 7) }) {
            writer::Material material;
            material.Color = color;
            material.Type  = type;
            writer::AddMaterial(File, std::string(name) + "_MATERIAL", material);
            writer::MaterialAnim anim;
            anim.Material = std::string(name) + "_MATERIAL";
            writer::AddMaterialAnim(File, name, anim);
        }
    }
    // Members die in reverse order, Cache before Stage, so what the stage still holds is let go
    // here, while gWin still points to a living cache.
    ~SurfacePcTest() override
    {
        Stage.World->GetRoot()->FirstSon->Object = nullptr;
        Stage.Roots.clear();
        Stage.CheckHandles();
        gWin.SurfaceCache = nullptr;
    }

    /// A bent wall across the view, three patches wide: red, green, water.
    Node_K& MakeWall()
    {
        writer::Surface wall;
        wall.Columns  = 3;
        // The columns meet at x -1 and 1. As x runs to the left of the picture, red (column 0)
        // appears on the right and water on the left.
        wall.Place    = [](float column, float row) { return Vec3f{ column * 2 - 3, row * 4 - 2, 10 - 0.3f * std::sin(column) }; };
        wall.Material = [](int column, int) { return column == 0 ? "RED" : column == 1 ? "GREEN" : "WATER"; };
        writer::AddSurface(File, "WALL", wall);
        EXPECT_EQ(LoadRecords(Stage, File), "");
        Node_K& node = *Stage.AddNode({}, dynamic_cast<Object_K*>(Stage.FindResource(K_NameCrc("WALL")).GetObject()));
        node.InstanceDatas(false, false);
        return node;
    }
    void Draw()
    {
        Stage.Draw();
        Cache.Update();
    }
    /// Which of red, green and blue are there.
    uint32_t HueAt(float share)
    {
        const uint32_t pixel = Stage.PixelAt(static_cast<int>(TestScreen::Width * share), TestScreen::Height / 2);
        return (pixel >> 16 > 40) << 2 | ((pixel >> 8 & 0xFF) > 40) << 1 | ((pixel & 0xFF) > 40);
    }

    TestStage       Stage;
    SurfaceCache_K  Cache;
    writer::BigFile File;
};

}  // namespace

TEST_F(SurfacePcTest, ShowsItsPatchesFromTheFrontOnly)
{
    Node_K& wall = MakeWall();
    Draw();
    Stage.Show("patches");
    EXPECT_EQ(HueAt(0.28f), 0b001u);
    EXPECT_EQ(HueAt(0.5f), 0b010u);
    EXPECT_EQ(HueAt(0.72f), 0b100u);
    EXPECT_EQ(HueAt(0.95f), 0u);

    // Half a turn takes the wall's z from about 10 to -10, and the shift by 20 brings it back to
    // 10, so the same place now shows the back.
    wall.SetPosition({ 0, 0, 20 });
    wall.SetRotation(Quat::SetAxisAngle(K_Pi, K_UpAxis));
    wall.InvalidateTransform();
    Draw();
    EXPECT_EQ(HueAt(0.5f), 0u);
}

TEST_F(SurfacePcTest, KeepsWhatIsDrawnAndLeavesWithItsOwner)
{
    Node_K& wall = MakeWall();
    Draw();
    EXPECT_EQ(Cache.GetStatistics().Used, 3);
    Cache.Update();
    Draw();
    EXPECT_EQ(Cache.GetStatistics().Used, 3) << "drawn in every third frame at least";
    // Draw has already updated the cache once, so these make three updates since the wall was last
    // drawn, and then even the capacity is given up.
    for (int frame = 0; frame < 2; ++frame)
        Cache.Update();
    EXPECT_EQ(Cache.GetStatistics().Capacity, 0) << "nobody needs the block";

    Draw();
    static_cast<SurfacePc_K*>(wall.Object)->ReleaseData();
    EXPECT_EQ(Cache.GetStatistics().Used, 0);
    Draw();
}

TEST_F(SurfacePcTest, LeavesOutAPatchWhenAllCellsOfItsListAreHidden)
{
    const writer::Zone::Room room{ { { -20, 9, -5 }, { -20, 9, 20 }, { 20, 9, 20 }, { 20, 9, -5 } }, 9 };
    const writer::Zone::Room cellar{ { { -20, 9, 30 }, { -20, 9, 40 }, { 20, 9, 40 }, { 20, 9, 30 } }, 9 };
    writer::AddOccluder(File, "WALLS", { .Rooms = { room, cellar } });
    auto&              wall = static_cast<SurfacePc_K&>(*MakeWall().Object);
    const auto&        zone = *dynamic_cast<Occluder_K*>(Stage.FindResource(K_NameCrc("WALLS")).GetObject());
    constexpr uint16_t here = Occluder_K::FirstCellBit, there = here + 1, never = Occluder_K::NeverSeenBit;
    const struct {
        std::vector<uint16_t> List;
        bool                  HasWalls, IsSeen;
    } cases[] = {
        { {}, true, false },        { { never }, true, false },  { { there }, true, false }, { { there, here }, true, true },
        { { there }, false, true }, { { never }, false, false },
    };

    Draw();
    for (const auto& c : cases) {
        // Entry 1 is the length of the list and its bits follow, so { there, here } becomes 0, 2,
        // there, here. The green patch in the middle refers to entry 1.
        wall.ConditionLists = { 0, static_cast<uint16_t>(c.List.size()) };
        for (const uint16_t bit : c.List)
            wall.ConditionLists.Add(bit);
        wall.Patches[1].Conditions = 1;
        gData.EngineFlags.Put(EngineFlag::Occluders, c.HasWalls);
        Stage.Camera->UpdateOccluders(zone);
        Draw();
        EXPECT_EQ(HueAt(0.5f) != 0, c.IsSeen) << &c - cases;
    }
}

TEST_F(SurfacePcTest, WaterMirrorsASkyOfPackedPicturesAndForgetsTheLastOne)
{
    // A file of one block of 4 x 4 red texels.
    std::array<uint32_t, 34> file{ 0x20534444, 124, 0x1007, 4, 4 };  // "DDS "
    file[19]      = 32;
    file[20]      = 4;
    file[21]      = 0x31545844;  // "DXT1"
    // The header fills 32 words, so the block of 8 bytes begins here: two equal end colours, pure
    // red in 5-6-5 bits, then zeros that pick the first of them for all texels.
    file[32]      = 0xF800F800;
    Bitmap_K& red = Stage.MakeBitmap(8);
    std::ranges::copy(std::as_bytes(std::span(file)), red.GetPixels().begin());
    red.IsPacked      = true;
    Material_K& water = *static_cast<SurfacePc_K*>(MakeWall().Object)->Patches[2].Material.Get();
    for (const auto slot : { Material_K::Diffuse, Material_K::EnvMap })  // water mirrors when it has both
        water.SetTexture(slot, Stage.Datas->WhiteTexture.Get());

    // Red minus green cancels white light and leaves the water's own blue out, so what remains
    // comes from the sky. With empty faces it has to vanish, or the former sky is still being
    // mirrored.
    const auto redness = [&](Bitmap_K* face) {
        Stage.Renderer->FillCubeMap({ face, face, face, face, face, face });
        Draw();
        const uint32_t pixel = Stage.PixelAt(TestScreen::Width * 28 / 100, TestScreen::Height / 2);
        return static_cast<int>(pixel >> 16) - static_cast<int>(pixel >> 8 & 0xFF);
    };

    EXPECT_GT(redness(&red), 5) << "seen from straight above it mirrors little";
    EXPECT_LT(redness(nullptr), 2);
}
