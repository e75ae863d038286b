// Scenes that the writer makes, as the engine finds them after loading.

#include "Rendering/Fonts_K.h"
#include "Rendering/MaterialObj_K.h"
#include "Rendering/Material_K.h"
#include "Resources/Txt_K.h"
#include "Resources/UserDefine_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/GameObj_K.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Lights/LightData_K.h"
#include "Scene/Lights/Light_K.h"
#include "Scene/Navigation/Graph_K.h"
#include "Scene/Node_K.h"
#include "Scene/SubWorld_K.h"
#include "Scene/Warp_K.h"
#include "Scene/WorldManager_K.h"
#include "Scene/World_K.h"
#include "TestLoading.h"
#include "Writer/AnimFrame.h"
#include "Writer/Font.h"
#include "Writer/Graph.h"
#include "Writer/Light.h"
#include "Writer/Material.h"
#include "Writer/Places.h"
#include "Writer/Zone.h"

#include <gtest/gtest.h>

namespace {

// Measures the distance between the two points and not each component, so all three axes share one
// tolerance of 1e-4. A NaN in either point fails too, since it is never less than the limit.
void ExpectNear(const Vec3f& a, const Vec3f& b)
{
    EXPECT_LT(Vec3f::Distance(a, b), 1e-4f) << a.x << " " << a.y << " " << a.z << " / " << b.x << " " << b.y << " " << b.z;
}

TEST(StoredScene, AWorldStandsAsItWasWritten)
{
    TestEngine      engine;
    writer::BigFile file;
    writer::AddLight(file, "SUN", { .Orientation = Quat::SetAxisAngle(1, { 1, 0, 0 }), .Color = { 1, 0.5f, 0.25f }, .Intensity = 2 });
    writer::AddOmni(file, "BULB", {});

    // Turns at two depths and a scale at the top make HAND's place depend on the whole chain above
    // it. An error in the order of turning, scaling and moving would show there.
    writer::Node arm{ .Name = "ARM", .Position = { 1, 0, 0 }, .Rotation = Quat::SetAxisAngle(0.5f, { 0, 0, 1 }) };
    // ARM gets its son before it goes into the crane's list, because an initializer list copies
    // its elements. A son added to `arm` afterwards would be missing from the crane.
    arm.Sons = { { .Name = "HAND", .Position = { 0, 2, 0 } } };
    writer::Node crane{ .Name = "CRANE", .Position = { 10, 0, 5 }, .Rotation = Quat::SetAxisAngle(1, { 0, 1, 0 }), .Scale = 3 };
    crane.Sons = { arm, { .Name = "HOOK", .Position = { 0, 5, 0 } } };
    writer::World yard;
    yard.Nodes     = { crane, { .Name = "LAMP", .Object = "SUN", .Position = { 0, 9, 0 } } };
    yard.Room      = { { -50, 0, -50 }, { 50, 0, 50 } };
    yard.SubLevels = { { .Name = "CELLAR", .Id = 3, .Area = { { 0, 0 }, { 9, 0 }, { 9, 9 } }, .Links = { 1, 2 } } };
    writer::AddWorld(file, "YARD", yard);
    LoadBigFile(engine, file);

    World_K* const world = FindLoaded<World_K>("YARD");
    ASSERT_TRUE(world);
    Node_K* const root = FindLoaded<Node_K>("YARD_ROOT");
    EXPECT_EQ(world->GetRoot(), root);
    ASSERT_EQ(world->SubLevels.GetCount(), 1);
    EXPECT_EQ(world->SubLevels[0].Name, "CELLAR");
    // Five nodes were written: CRANE, ARM, HAND, HOOK and LAMP. The sixth is YARD_ROOT, which the
    // writer adds above them and which the count includes.
    ASSERT_EQ(root->CountNodes(false), 6);
    Node_K* const hand = FindLoaded<Node_K>("HAND");
    EXPECT_EQ(hand->Father, FindLoaded<Node_K>("ARM"));
    // Brothers are chained in the order in which they stood in Sons, so ARM leads to HOOK.
    EXPECT_EQ(hand->Father->NextBrother, FindLoaded<Node_K>("HOOK"));
    EXPECT_EQ(FindLoaded<Node_K>("LAMP")->Object, FindLoaded<Light_K>("SUN"));

    // What the writer computed is what the engine computes.
    const Vec3f place      = hand->GetWorldPosition();
    // The place, the rotation and the point from the inverse matrix are all copied before
    // RecomputeSubtree, which overwrites the stored values. Read afterwards, they would only
    // compare the engine with itself.
    const Quat  rotation   = hand->WorldRot;
    // The inverse matrix takes the node's own place back to its origin, so the result has to be
    // (0, 0, 0).
    const Vec3f fromMatrix = hand->GetInvWorldMatrix().TransformPoint(place);
    root->RecomputeSubtree(false);
    ExpectNear(hand->GetWorldPosition(), place);
    // Two quaternions of opposite sign mean the same rotation, so the turned vectors are compared
    // and not the quaternions' components.
    ExpectNear(hand->WorldRot.RotateVec3({ 1, 2, 3 }), rotation.RotateVec3({ 1, 2, 3 }));
    ExpectNear(fromMatrix, {});
    // Neither ARM nor HAND is given a scale, so the 3 can only have come down from CRANE.
    EXPECT_FLOAT_EQ(hand->WorldScale, 3);
}

TEST(StoredScene, LibrariesHoldWhatTheyList)
{
    TestEngine      engine;
    writer::BigFile file;
    // The one test here that loads with Packed set; the lookups below have to succeed just as they
    // do without it.
    file.Packed = true;
    writer::AddNodes(file, { .Name = "HERO", .UserDefine = "SPEED 3" });
    // The library holds only names. The node itself was added by the line before, and loading has
    // to bring the two together.
    writer::AddLibrary(file, "DB:>GAMEOBJ>HERO.TGAMEOBJ", { "HERO" });
    writer::AddText(file, "DB:>STORY.TXT", "Once upon a time");
    LoadBigFile(engine, file);

    const GameObj_K* const library = FindLoaded<GameObj_K>("DB:>GAMEOBJ>HERO.TGAMEOBJ");
    ASSERT_TRUE(library);
    const HandleTo<Node_K> hero = library->FindNode(K_NameCrc("HERO"), GeometryType::None);
    ASSERT_TRUE(hero);
    // The text given along with the node becomes a resource of its own, named after the node with
    // _DEFINE behind it.
    EXPECT_EQ(hero->UserDefine, FindLoaded<UserDefine_K>("HERO_DEFINE"));

    Txt_K* const story = FindLoaded<Txt_K>("DB:>STORY.TXT");
    ASSERT_TRUE(story);
    const std::span<const std::byte> text = story->Text.GetMemory();
    // The string is built with the length of the memory, so a stored terminator or padding would
    // make it longer than the literal and fail the comparison.
    EXPECT_EQ(std::string(reinterpret_cast<const char*>(text.data()), text.size()), "Once upon a time");
}

TEST(StoredScene, FontsAndMaterialsAreFoundInTheirLibraries)
{
    TestEngine engine;
    // Registered before LoadBigFile, which has to create a Material_K for PAGE.
    gData.ClassMgr->RegisterClass<Material_K>("Material_K", "BaseObject_K");  // the platform's row
    writer::BigFile file;
    writer::AddMaterial(file, "PAGE", {});
    writer::AddFont(file, "DB:>SMALL.TFONT",
                    { .Glyphs = { { "A", 0, 0, 0, 8, 10 }, { "\xC3\xA9", 0, 8, 0, 14, 10 } }, .Pages = { "PAGE" } });
    // MISSING is never written. A list may name a material that isn't there, and PAGE must still
    // be found in it.
    writer::AddMaterialLibrary(file, "DB:>SMALL.TBITMAP", { "PAGE", "MISSING" });
    LoadBigFile(engine, file);

    const Fonts_K* const font = FindLoaded<Fonts_K>("DB:>SMALL.TFONT");
    ASSERT_TRUE(font);
    // The text has three bytes but two glyphs, as C3 A9 is one character in UTF-8. "A" spans 0 to
    // 8 and the other 8 to 14, so the width is 8 + 6 = 14.
    EXPECT_EQ(font->GetTextWidth("A\xC3\xA9"), 14);
    EXPECT_EQ(font->GetPage(*font->GetGlyph("A")), FindLoaded<Material_K>("PAGE"));
    const MaterialObj_K* const library = FindLoaded<MaterialObj_K>("DB:>SMALL.TBITMAP");
    ASSERT_TRUE(library);
    EXPECT_TRUE(library->FindMaterial(K_NameCrc("PAGE")).IsValid());
}

TEST(StoredScene, AGraphKnowsItsWays)
{
    TestEngine      engine;
    writer::BigFile file;
    writer::AddGraph(file, "PATHS", { .Vertices = { { { 0, 0, 0 } }, { { 5, 0, 0 } }, { { 5, 0, 5 } } }, .Edges = { { 0, 1 }, { 1, 2 } } });
    LoadBigFile(engine, file);

    Graph_K* const graph = FindLoaded<Graph_K>("PATHS");
    ASSERT_TRUE(graph);
    GraphLevel_K* const level = graph->GetLevel(0);
    ASSERT_TRUE(level);
    // Vertex 2 is 1 away from the point, vertex 1 is 4 away and vertex 0 about 6.4.
    EXPECT_EQ(level->FindNearestVertex({ 5, 0, 4 }), 2);
    // The only way from 0 to 2 leads over 1 and takes two steps. The limit is therefore inclusive:
    // 2 is enough and 1 is not.
    EXPECT_TRUE(level->IsWithinSteps(0, 2, 2));
    EXPECT_FALSE(level->IsWithinSteps(0, 2, 1));

    // The cast turns a negative result into a huge number, so one comparison checks both ends of
    // the range 0 to 2.
    for (int i = 0; i < 20; ++i)
        EXPECT_LT(static_cast<unsigned>(level->RandomVertex()), 3u);
    // SetFlagsAll also changes the state that RestoreAllFlags goes back to, so Blocked outlives
    // the restore. SetFlags with false as its last argument, used in the next test, leaves that
    // state alone.
    level->SetFlagsAll(VertexFlag::Blocked);
    graph->RestoreAllFlags();
    EXPECT_TRUE(level->GetVertex(2).Flags.Has(VertexFlag::Blocked)) << "it is how the world begins from now on";
    level->ClearFlagsAll(VertexFlag::Blocked);
    EXPECT_FALSE(level->GetVertex(0).Flags.Has(VertexFlag::Blocked));
}

TEST(StoredScene, AWorldBeginsAgainAsItWasWritten)
{
    TestEngine         engine;
    writer::BigFile    file;
    // One solid room of 9 by 9, which serves as the map of both the occluder and the camera zone.
    const writer::Zone block{ .Rooms = { { .Corners = { { 0, 5, 0 }, { 9, 5, 0 }, { 9, 5, 9 }, { 0, 5, 9 } }, .IsSolid = true } } };
    // The keys lead from height 0 at time 0 to height 2 at time 2, which is one unit per second.
    writer::AddAnimFrame(file, "LIFT", { .Node = "DOOR", .Duration = 2, .Position = { { 0, {} }, { 2, { 0, 2, 0 } } } });
    writer::AddGraph(file, "PATHS", { .Vertices = { { {} }, { { 5, 0, 0 } } }, .Edges = { { 0, 1 } } });
    writer::AddOccluder(file, "WALLS", block);
    // There is a single view, with default values, and room 0 refers to it by its index 0.
    writer::AddCameraZone(file, "VIEWS", { .Map = block, .Views = { {} }, .ViewsOfRooms = { { 0 } } });
    // The world names its animation, camera zone, graph and occluder. Below, only the world is
    // reset, and all of these are expected to follow.
    writer::AddWorld(file, "YARD",
                     { .Nodes       = { { .Name = "DOOR" } },
                       .Room        = { { -50, 0, -50 }, { 50, 0, 50 } },
                       .Anims       = { "LIFT" },
                       .CameraZones = { "VIEWS" },
                       .Graphs      = { "PATHS" },
                       .Occluders   = { "WALLS" } });
    LoadBigFile(engine, file);

    World_K&      world = *FindLoaded<World_K>("YARD");
    const Node_K& door  = *FindLoaded<Node_K>("DOOR");
    GraphLevel_K& paths = *FindLoaded<Graph_K>("PATHS")->GetLevel(0);
    // Both kinds of zone derive from SplineZone_K, so the same loops can change and check their
    // cells.
    SplineZone_K* zones[]{ FindLoaded<Occluder_K>("WALLS"), FindLoaded<CameraZone_K>("VIEWS") };

    // Half a second at one unit per second puts the door at 0.5. This shows that the animation
    // runs before the reset is tried.
    world.Update(0.5f);
    paths.SetFlags(1, VertexFlag::Blocked, false);
    // Takes Solid away from the first cell by hand, as play might. The complement is an int after
    // promotion, hence the cast back to 16 bits.
    for (SplineZone_K* const zone : zones)
        zone->Cells[0].Flags &= static_cast<uint16_t>(~SplineZone_K::Solid);
    EXPECT_FLOAT_EQ(door.GetWorldPosition().y, 0.5f);

    // Update(0) comes after the reset so that the door is placed anew without any time passing. At
    // time 0 its height is exactly 0, so no tolerance is needed.
    world.Reset();
    world.Update(0);
    EXPECT_EQ(door.GetWorldPosition().y, 0);
    EXPECT_FALSE(paths.GetVertex(1).Flags.Has(VertexFlag::Blocked));
    for (const SplineZone_K* const zone : zones)
        EXPECT_TRUE(zone->Cells[0].Flags & SplineZone_K::Solid);
}

TEST(StoredScene, CamerasVolumesAndTheSky)
{
    TestEngine engine;
    // Has to come before the load, which creates SKY as a Warp_K.
    gData.ClassMgr->RegisterClass<Warp_K>("Warp_K", "Object_K");  // the platform's row
    writer::BigFile file;
    writer::AddCamera(file, "EYE", { .FieldOfView = 1.2f, .Roll = 0.1f });
    writer::AddCollisionVolume(file, "GATE", { .Boxes = { { { 0, 2, 0 }, { 1, 2, 2 } } }, .StartDelay = 3 });
    writer::AddWarp(file, "SKY", { .Root = { .Name = "SKY_ROOT" } });
    writer::SubWorld cellar;
    // BARREL is to hang below YARD_ROOT, but no world is written here. A sub-world has to load
    // even while the node it belongs under is absent.
    cellar.Items = { { "YARD_ROOT", { .Name = "BARREL" } } };
    writer::AddSubWorld(file, "CELLAR", cellar);
    LoadBigFile(engine, file);

    const Camera_K* const camera = FindLoaded<Camera_K>("EYE");
    ASSERT_TRUE(camera);
    EXPECT_EQ(camera->Type, GeometryType::Camera);
    const CollisionVol_K* const volume = FindLoaded<CollisionVol_K>("GATE");
    ASSERT_TRUE(volume);
    // Only the box was given, not a sphere, so the height of 2 has been derived from the box.
    EXPECT_EQ(volume->BSphere.y, 2);
    EXPECT_TRUE(FindLoaded<Warp_K>("SKY"));
    EXPECT_TRUE(FindLoaded<SubWorld_K>("CELLAR"));
}

}  // namespace
