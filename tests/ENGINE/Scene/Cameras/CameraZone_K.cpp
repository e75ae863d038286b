/*
 * Builds camera zones in memory, loads them and checks where they put the camera. Locate finds the
 * cell under a place, and ComputeCamera then works out the placement from the keys of that cell,
 * so the two are called in this order. The first tests ask a zone directly; later ones add it to
 * the world's CameraZones, where the world, a player's camera or a capture uses it. The zones
 * reuse the three rooms of MakeRooms and append keys, the number of keys in each cell and the key
 * indices.
 */
#include "Scene/Cameras/CameraZone_K.h"

#include "Agents/CameraAgent_K.h"
#include "Agents/Messages.h"
#include "Kernel/File_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "TestGame.h"
#include "TestRecords.h"
#include "TestRooms.h"
#include "Writer/Zone.h"

#include <gtest/gtest.h>

namespace {

/// The middle room has two keys along its sides.
Block MakeZone(uint16_t keySegment = 4)
{
    // The keys differ in height, 1 against 5, so a blended height reveals the share of each.
    CameraZone_K::Key near, far;
    near.Fov = near.Height = near.Distance = near.Far = 1;
    near.SegmentIndex                                 = keySegment;  // from (10, 0) to (20, 0)
    near.SegmentLength                                = 10;
    near.SegmentDir                                   = { 1, 0, 0 };
    far                                               = near;
    far.Height                                        = 5;
    far.SegmentIndex                                  = 6;  // from (20, 10) to (10, 10)
    far.SegmentDir                                    = { -1, 0, 0 };
    // The far edge runs in the opposite direction, so its key needs half a turn to put the camera
    // on the same side as the near one.
    far.Yaw                                           = K_Pi;  // the same side

    Block block = MakeRooms();
    block.AddList(std::vector{ near, far });
    block.AddList(std::vector<uint32_t>{ 0, 2, 0 });  // two keys for the middle cell
    // The key indices of all cells follow one another in one list, and each cell takes as many as
    // its count says. With 0, 2, 0 both go to the middle cell.
    block.AddList(std::vector<uint16_t>{ 0, 1 });
    return block;
}

bool LoadZone(CameraZone_K& zone, const Block& block)
{
    ReadCursor_K cursor(block.Bytes);
    zone.Load(cursor);
    // Bytes left over count as a failure too, as they would mean that the layout written here and
    // the one read differ.
    return !cursor.Failed() && cursor.Left() == 0;
}

TEST(CameraZone, BlendsTheKeysOfACellByTheirDistance)
{
    TestScene     scene;
    CameraZone_K& zone = *scene.New<CameraZone_K>("CameraZone_K").Get();
    ASSERT_TRUE(LoadZone(zone, MakeZone()));

    CameraZone_K::Location location;
    EXPECT_FALSE(zone.Locate({ 5, 0, 5 }, location));   // a cell without keys
    EXPECT_FALSE(zone.Locate({ 50, 0, 5 }, location));  // outside
    // The share of the far key grows with the distance from the near edge: at 2.5 of 10 the height
    // is 1 + 4 * 0.25 = 2. The last row stands practically on the near edge, where the near key
    // decides alone.
    const struct {
        float Z, Height;
    } cases[] = { { 2.5f, 2 }, { 5, 3 }, { 7.5f, 4 }, { 0.000001f, 1 } };
    for (const auto& row : cases) {
        const Vec3f             place{ 15, 0, row.Z };
        CameraZone_K::Placement placement;
        ASSERT_TRUE(zone.Locate(place, location)) << row.Z;
        ASSERT_TRUE(zone.ComputeCamera(place, place, location, placement)) << row.Z;
        EXPECT_NEAR(placement.Height, row.Height, 1e-3f) << row.Z;
        // Both keys have a distance of 1 to the same side, so the blend keeps it whatever the
        // shares.
        EXPECT_NEAR(placement.Position.z, row.Z + 1, 1e-3f) << row.Z;
        EXPECT_NEAR(placement.Position.x, 15, 1e-3f) << row.Z;
    }
}

TEST(CameraZone, RefusesWhatPointsOutsideItself)
{
    TestScene     scene;
    CameraZone_K& zone = *scene.New<CameraZone_K>("CameraZone_K").Get();
    scene.Console.TakeOutput();
    // No segment has the index 77, so the load must fail.
    EXPECT_FALSE(LoadZone(zone, MakeZone(77)));
    CameraZone_K::Location location;
    // This place lies in the middle room, yet a refused zone finds no cell there.
    EXPECT_FALSE(zone.Locate({ 15, 0, 5 }, location));
    EXPECT_NE(scene.Console.TakeOutput().find("? Camera zone"), std::string::npos);
}

/// The three rooms, with one key for the middle one.
Block MakeZoneOfKey(const CameraZone_K::Key& key)
{
    Block block = MakeRooms();
    return block.AddList(std::vector{ key }).AddList(std::vector<uint32_t>{ 0, 1, 0 }).AddList(std::vector<uint16_t>{ 0 });
}

TEST(CameraZone, StandsAsTheKindOfItsKeySays)
{
    constexpr uint16_t corner = 4, noPoint = 0xFFFF;  // the corner lies at (10, 0, 0)
    // The hero stands at (13, 0, 4), the key has height 2 and distance 5. A plain key moves along
    // z to 4 + 5 = 9. Point puts the camera on the corner itself. Radial goes on from the corner
    // through the hero, whose offset (3, 4) is 5 long, so another 5 leads to (16, 2, 8). The
    // switched-off kinds fall back to the plain result.
    const struct {
        uint16_t Flags, Point;
        Vec3f    Camera;
    } cases[] = {
        { 0, noPoint, { 13, 2, 9 } },
        { CameraZone_K::Point, corner, { 10, 0, 0 } },
        { CameraZone_K::Radial, corner, { 16, 2, 8 } },
        { CameraZone_K::Point | CameraZone_K::PointSwitchedOff, corner, { 13, 2, 9 } },
        { CameraZone_K::Radial | CameraZone_K::RadialSwitchedOff, corner, { 13, 2, 9 } },
    };
    for (const auto& c : cases) {
        TestScene         scene;
        CameraZone_K::Key key;
        key.Height         = 2;
        key.Distance       = 5;
        key.SegmentIndex   = 4;
        key.SegmentDir     = { 1, 0, 0 };
        key.Flags          = c.Flags;
        key.PointIndex     = c.Point;
        CameraZone_K& zone = *scene.New<CameraZone_K>("CameraZone_K").Get();
        ASSERT_TRUE(LoadZone(zone, MakeZoneOfKey(key)));
        // The world looks through the zones in this list, so a zone that is merely loaded would
        // not be found.
        scene.World->CameraZones.Add(LinkTo<CameraZone_K>(&zone));
        Node_K* const hero = scene.AddNode({ 13, 0, 4 });
        hero->UpdateTransform();

        CameraZone_K::Placement placement;
        ASSERT_TRUE(scene.World->ComputeCameraInZone(*hero, {}, placement));
        EXPECT_LT(Vec3f::Distance(placement.Position, c.Camera), 1e-3f) << c.Flags;
    }
}

TEST(CameraZone, OfTwoCellsPutsTheCameraOppositeTheEdgeOfItsKey)
{
    TestScene                scene;
    // The rooms share the edge at x = 0, from z = 0 to z = 10, and the one view serves both.
    const writer::Zone::Room triangle{ { { 0, 0, 0 }, { 0, 0, 10 }, { 6, 3, 5 } } };
    const writer::Zone::Room square{ { { -10, 0, 0 }, { -10, 0, 10 }, { 0, 0, 10 }, { 0, 0, 0 } } };
    writer::BigFile          file;
    writer::AddCameraZone(file, "ZONE", { .Map = { .Rooms = { triangle, square } }, .Views = { {} }, .ViewsOfRooms = { { 0 }, { 0 } } });
    ASSERT_EQ(LoadRecords(scene, file), "");
    const auto& zone = *dynamic_cast<CameraZone_K*>(scene.FindResource(K_NameCrc("ZONE")).GetObject());

    CameraZone_K::Location  location;
    CameraZone_K::Placement placement;
    ASSERT_TRUE(zone.Locate({ -5, 0, 5 }, location) && zone.ComputeCamera({ -5, 0, 5 }, {}, location, placement));
    // Seen from the square, the camera goes to the triangle's corner that is not on the shared
    // edge, at (6, 3, 5).
    EXPECT_TRUE(placement.Position.IsEqual({ 6, 3, 5 }));
}

TEST(CameraZone, GuidesTheCameraOfAPlayer)
{
    TestGame      world;
    CameraZone_K& zone = *world.New<CameraZone_K>("CameraZone_K").Get();
    ASSERT_TRUE(LoadZone(zone, MakeZone()));
    world.World->CameraZones.Add(LinkTo<CameraZone_K>(&zone));
    Game_K&    game  = world.Play();
    TestAgent& agent = world.AddMoving({ 15, 0, 5 });
    game.GetCameraAgent(0)->SetFollow(agent.GetMover().Get());
    // The camera needs time to reach its place, so the check comes after two seconds.
    world.RunSeconds(2);
    const Viewport_K& viewport = world.Renderer.GetViewport(0);
    // The player stands at z = 5 and both keys have distance 1, which gives 6.
    EXPECT_NEAR(viewport.Camera->GetWorldPosition().z, 6, 0.01f);
    // A far limit of 1, as both keys have it, ends short of the player: 3 up and 1 back is about
    // 3.2 away. In that case he need not be in view.
    EXPECT_TRUE(viewport.GetCamera()->ContainsPoint({ 15, 0, 5 }) || viewport.GetCamera()->GetFar() <= 1);
    EXPECT_FLOAT_EQ(viewport.GetCamera()->GetFov(), 1 + 0.08726647f);
}

TEST(CameraZone, IsMappedByWalkingTheCameraThroughIt)
{
    TestGame world;
    world.AddFloor();
    CameraZone_K& zone = *world.New<CameraZone_K>("CameraZone_K").Get();
    ASSERT_TRUE(LoadZone(zone, MakeZone()));
    // Centre and radius: the sphere reaches from x = -1 to x = 31.
    zone.BSphere = { 15, 0, 5, 16 };
    world.World->CameraZones.Add(LinkTo<CameraZone_K>(&zone));
    Game_K& game       = world.Play();
    gData.UserApplPath = "C:\\TEMP";
    K_BuildDir("C:\\TEMP");

    CameraAgent_K& camera = *game.GetCameraAgent(0);
    // The parameter has to be sent before the capture starts, since the capture goes by the value
    // it finds then.
    camera.SendCameraMessage(MsgCaptureParam, 4);
    camera.SendCameraMessage(MsgCapture, 0);
    camera.SendCameraMessage(MsgCaptureParam, 1);  // too late
    world.Console.TakeOutput();
    int frames = 0;
    // The closing message marks the end of the capture. Should it not come, the loop stops at 100
    // frames and the upper limit below fails, instead of the test hanging.
    while (world.Console.GetPrintedText().find("MakeCamera Time 00:00:00") == std::string::npos && ++frames < 100)
        world.RunFrame();
    EXPECT_GE(frames, 4);  // only the middle room has keys
    EXPECT_LT(frames, 20);
    File_K picture;
    ASSERT_TRUE(picture.Open("C:\\TEMP\\CAMPATCH_TEST.TGA", FileRead));
    // A TGA header of 18 bytes and 8 by 8 pixels of two bytes each make 146.
    EXPECT_EQ(picture.GetSize(), 18 + 8 * 8 * 2);
}

}  // namespace
