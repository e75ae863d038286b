/*
 * Checks that a menu tied to an object in a world puts its items where a camera of that place
 * would see them on the object. The test builds a textured sign from written records, names the
 * node and the world so that the description can refer to them, and adds a camera zone. It then
 * parses the menu and compares item positions with a projection worked out by hand.
 */
#include "Pages/Menu2D_K.h"
#include "Rendering/Renderer_K.h"
#include "Resources/Txt_K.h"
#include "Scene/Geometry/SurfaceDatas_K.h"
#include "Scene/Geometry/Surface_K.h"
#include "TestRecords.h"
#include "TestRooms.h"
#include "TestScene.h"
#include "Writer/Material.h"
#include "Writer/MaterialAnim.h"
#include "Writer/Surface.h"

#include <gtest/gtest.h>

/// A sign of 2 x 2 units that stands in a room with a camera: the menu is written on the sign.
TEST(MenuOnASurface, LiesWhereTheCameraOfThePlaceSeesIt)
{
    TestScene  scene;
    Renderer_K renderer;
    gData.MainRdr = &renderer;
    renderer.SetScreenSize(800, 600);

    writer::BigFile file;
    writer::AddMaterial(file, "WOOD_MATERIAL", {});
    writer::MaterialAnim anim;
    anim.Material = "WOOD_MATERIAL";
    writer::AddMaterialAnim(file, "WOOD", anim);
    writer::Surface sign;
    sign.Columns = sign.Rows = 1;
    // One patch with corners at 0 and 1, which become -1 and 1: the sign is 2 units wide and high
    // around its node.
    sign.Place               = [](float column, float row) { return Vec3f{ column * 2 - 1, row * 2 - 1, 0 }; };
    sign.Material            = [](int, int) { return "WOOD"; };
    writer::AddSurface(file, "SIGN", sign);
    // The classes have to be known before LoadRecords can create objects of them.
    scene.RegisterClass<Surface_K>("Surface_K", "Points_K");
    scene.RegisterClass<SurfaceDatas_K>("SurfaceDatas_K", "PointsData_K");
    scene.RegisterClass<Material_K>("Material_K", "BaseObject_K");
    ASSERT_EQ(LoadRecords(scene, file), "");
    Node_K* const node = scene.AddNode({ 15, 0, 5 });
    node->Object       = dynamic_cast<Surface_K*>(scene.FindResource(K_NameCrc("SIGN")).GetObject());
    node->SetName(K_NameCrc("BOARD"), true);
    scene.World->SetName(K_NameCrc("YARD"), true);
    scene.World->GetRoot()->UpdateTransform();

    // The camera stands four units away and looks straight at it.
    CameraZone_K::Key key;
    key.Fov           = 1;
    key.Distance      = 4;
    key.SegmentIndex  = 4;
    key.SegmentLength = 10;
    key.SegmentDir    = { 1, 0, 0 };
    Block block       = MakeRooms();
    // The lists have to follow the rooms in the order in which Load reads them from the block.
    block.AddList(std::vector{ key });
    block.AddList(std::vector<uint32_t>{ 0, 1, 0 });
    block.AddList(std::vector<uint16_t>{ 0 });
    CameraZone_K& zone = *scene.New<CameraZone_K>("CameraZone_K").Get();
    ReadCursor_K  cursor(block.Bytes);
    zone.Load(cursor);
    scene.World->CameraZones.Add(LinkTo<CameraZone_K>(&zone));

    const std::string_view description =
        "WORLD YARD OBJECT \"BOARD\" ITEM { CENTER 0 0 } ITEM { CENTER 50 50 } ITEM { CENTER 100 100 } END ";
    const HandleTo<Txt_K> text(scene.NewResourceObject(K_NameCrc("Txt_K"), K_NameCrc("MENU")));
    text->Text.SetMemory(description.size(), description.data());
    const HandleTo<Menu2D_K> menu = scene.New<Menu2D_K>("Menu2D_K");
    ASSERT_TRUE(menu->ParseDescription("MENU"));

    const auto&     items = menu->GetItems();
    constexpr float fov   = 1 + 0.08726647f;              // a camera of a zone sees five degrees more than its key says
    // Half the screen, 300 pixels, covers 4 * tan(fov / 2) = 2.42 units at distance 4, so one
    // unit, half the sign, is about 124 pixels.
    const float     half  = 300 / std::tan(fov / 2) / 4;  // of the sign, in pixels
    EXPECT_NEAR(items[1].Position.x, 400, 0.5f);
    // The items at 0 and 100 percent lie on opposite edges, so they are a whole sign apart, about
    // 248 pixels each way.
    EXPECT_NEAR(items[2].Position.x - items[0].Position.x, 2 * half, 1);
    EXPECT_NEAR(items[2].Position.y - items[0].Position.y, 2 * half, 1);
    // Hidden while the renderer is still set; the global pointer must not outlive the local
    // renderer.
    menu->Hide();
    gData.MainRdr = nullptr;
}
