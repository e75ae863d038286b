// Scenes that the writer makes, as the engine finds them after loading.

#include "Resources/GameObj_K.h"
#include "Resources/Txt_K.h"
#include "Resources/UserDefine_K.h"
#include "Scene/Camera_K.h"
#include "Scene/CollisionVol_K.h"
#include "Scene/LightData_K.h"
#include "Scene/Light_K.h"
#include "Scene/Node_K.h"
#include "Scene/Warp_K.h"
#include "Scene/WorldManager_K.h"
#include "Scene/World_K.h"
#include "TestLoading.h"
#include "Writer/Scene.h"

#include <gtest/gtest.h>

namespace {

void ExpectNear(const Vec3f& a, const Vec3f& b)
{
    EXPECT_LT(Vec3f::Distance(a, b), 1e-4f) << a.x << " " << a.y << " " << a.z << " / " << b.x << " " << b.y << " " << b.z;
}

TEST(StoredScene, AWorldStandsAsItWasWritten)
{
    TestEngine engine;
    writer::BigFile file;
    writer::AddLight(file, { .Name = "SUN", .Rotation = Quat::SetAxisAngle(1, { 1, 0, 0 }), .Color = { 1, 0.5f, 0.25f }, .Intensity = 2 });

    writer::Node arm{ .Name = "ARM", .Position = { 1, 0, 0 }, .Rotation = Quat::SetAxisAngle(0.5f, { 0, 0, 1 }) };
    arm.Sons = { { .Name = "HAND", .Position = { 0, 2, 0 } } };
    writer::Node crane{ .Name = "CRANE", .Position = { 10, 0, 5 }, .Rotation = Quat::SetAxisAngle(1, { 0, 1, 0 }), .Scale = 3 };
    crane.Sons = { arm, { .Name = "HOOK", .Position = { 0, 5, 0 } } };
    writer::World yard;
    yard.Name      = "YARD";
    yard.Root.Name = "YARD_ROOT";
    yard.Root.Sons = { crane, { .Name = "LAMP", .Object = "SUN", .Position = { 0, 9, 0 } } };
    writer::AddWorld(file, yard);
    LoadBigFile(engine, file);

    World_K* const world = FindLoaded<World_K>("YARD");
    ASSERT_TRUE(world);
    Node_K* const root = FindLoaded<Node_K>("YARD_ROOT");
    EXPECT_EQ(world->GetRoot(), root);
    ASSERT_EQ(root->CountNodes(false), 6);
    Node_K* const hand = FindLoaded<Node_K>("HAND");
    EXPECT_EQ(hand->Father, FindLoaded<Node_K>("ARM"));
    EXPECT_EQ(hand->Father->NextBrother, FindLoaded<Node_K>("HOOK"));
    EXPECT_EQ(FindLoaded<Node_K>("LAMP")->Object, FindLoaded<Light_K>("SUN"));

    // What the writer computed is what the engine computes.
    const Vec3f place      = hand->GetWorldPosition();
    const Quat  rotation   = hand->WorldRot;
    const Vec3f fromMatrix = hand->GetInvWorldMatrix().TransformPoint(place);
    root->RecomputeSubtree(false);
    ExpectNear(hand->GetWorldPosition(), place);
    ExpectNear(hand->WorldRot.RotateVec3({ 1, 2, 3 }), rotation.RotateVec3({ 1, 2, 3 }));
    ExpectNear(fromMatrix, {});
    EXPECT_FLOAT_EQ(hand->WorldScale, 3);
}

TEST(StoredScene, LibrariesHoldWhatTheyList)
{
    TestEngine engine;
    writer::BigFile file;
    file.Packed = true;
    writer::AddUserDefine(file, "HERO_DEFINE", "SPEED 3");
    writer::AddObjectLibrary(file, "DB:>GAMEOBJ>HERO.TGAMEOBJ", { { .Name = "HERO", .UserDefine = "HERO_DEFINE" } });
    writer::AddText(file, "DB:>STORY.TXT", "Once upon a time");
    LoadBigFile(engine, file);

    const GameObj_K* const library = FindLoaded<GameObj_K>("DB:>GAMEOBJ>HERO.TGAMEOBJ");
    ASSERT_TRUE(library);
    const HandleTo<Node_K> hero = library->FindNode(K_NameCrc("HERO"), GeometryType::None);
    ASSERT_TRUE(hero);
    EXPECT_EQ(hero->UserDefine, FindLoaded<UserDefine_K>("HERO_DEFINE"));

    Txt_K* const story = FindLoaded<Txt_K>("DB:>STORY.TXT");
    ASSERT_TRUE(story);
    const std::span<const std::byte> text = story->Text.GetMemory();
    EXPECT_EQ(std::string(reinterpret_cast<const char*>(text.data()), text.size()), "Once upon a time");
}

TEST(StoredScene, CamerasVolumesAndTheSky)
{
    TestEngine engine;
    gData.ClassMgr->RegisterClass<Warp_K>("Warp_K", "Object_K");  // the platform's row
    writer::BigFile file;
    writer::AddCamera(file, { .Name = "EYE", .FieldOfView = 1.2f, .Roll = 0.1f });
    writer::CollisionVolume gate;
    gate.Name       = "GATE";
    gate.Boxes      = { writer::Box::Between({ -1, 0, -2 }, { 1, 4, 2 }) };
    gate.StartDelay = 3;
    writer::AddCollisionVolume(file, gate);
    writer::Warp sky;
    sky.Name      = "SKY";
    sky.Root.Name = "SKY_ROOT";
    writer::AddWarp(file, sky);
    LoadBigFile(engine, file);

    const Camera_K* const camera = FindLoaded<Camera_K>("EYE");
    ASSERT_TRUE(camera);
    EXPECT_EQ(camera->Type, GeometryType::Camera);
    const CollisionVol_K* const volume = FindLoaded<CollisionVol_K>("GATE");
    ASSERT_TRUE(volume);
    EXPECT_EQ(volume->BSphere.y, 2);
    EXPECT_TRUE(FindLoaded<Warp_K>("SKY"));
}

} // namespace
