#include "Movers/LodMove_K.h"

#include "Movers/VehiculeMove_K.h"
#include "Scene/Geometry/SurfaceDatas_K.h"
#include "Scene/Geometry/Surface_K.h"
#include "TestGame.h"
#include "TestRecords.h"
#include "Writer/Material.h"
#include "Writer/MaterialAnim.h"
#include "Writer/Surface.h"

#include <gtest/gtest.h>

namespace {

class Characters : public testing::Test {
protected:
    Characters() { World.Play(); }

    LodMove_K& Add(const Vec3f& place) { return static_cast<LodMove_K&>(*World.AddMoving(place, true).GetMover().Get()); }

    /// A terrace two units high, from z = 0 on. Its front edge can be held.
    Node_K& AddTerrace()
    {
        World.RegisterClass<Surface_K>("Surface_K", "Points_K");
        World.RegisterClass<SurfaceDatas_K>("SurfaceDatas_K", "PointsData_K");
        World.RegisterClass<Material_K>("Material_K", "BaseObject_K");
        writer::BigFile  file;
        writer::Material material;
        material.CollisionWord = 3;
        writer::AddMaterial(file, "STONE_MATERIAL", material);
        writer::MaterialAnim anim;
        anim.Material = "STONE_MATERIAL";
        writer::AddMaterialAnim(file, "STONE", anim);
        writer::Surface terrace;
        terrace.Place    = [](float column, float row) { return Vec3f{ 8 * column - 4, 2, 8 * row }; };
        terrace.Material = [](int, int) { return "STONE"; };
        terrace.Ledges   = { {} };
        writer::AddSurface(file, "TERRACE", terrace);
        EXPECT_EQ(LoadRecords(World, file), "");

        auto& surface                 = *dynamic_cast<Surface_K*>(World.FindResource(K_NameCrc("TERRACE")).GetObject());
        surface.ClingSplines[0].Flags = 1;  // one hangs in front of it
        Node_K* const node            = World.AddNode({});
        node->Object                  = &surface;
        node->InstanceDatas(false, false);
        node->InvalidateTransform();
        World.World->GetRoot()->UpdateTransform();
        return *node;
    }

    TestGame World;
};

TEST_F(Characters, HangOnLedgesAndClimbOntoThem)
{
    Node_K&    terrace                = AddTerrace();
    LodMove_K& hero                   = Add({ 0, 0, -0.8f });
    hero.GetNode()->Object->BSphere.y = 1.3f;  // its feet are free
    World.AddBones(*hero.GetNode(), { 0, 2, 0 });
    const auto run = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            hero.GetVelocity() = { 0, -3, 0 };  // it would fall
            World.RunFrame();
        }
    };
    hero.SetFlag(MoverFlag::ClingsToSplines);
    run(30);
    ASSERT_TRUE(hero.HasFlag(MoverFlag::OnSupport));
    EXPECT_EQ(hero.GetSupport(), &terrace);
    EXPECT_LT(Vec3f::Distance(hero.GetPosition(), { 0, hero.GetClingOffset(), -hero.GetClingFactorA() }), 0.001f);

    terrace.SetWorldPosition({ 0, 1, 0 });  // the ledge goes up
    terrace.UpdateTransform();
    run(1);
    EXPECT_NEAR(hero.GetPosition().y, 1 + hero.GetClingOffset(), 0.01f);

    EXPECT_TRUE(hero.LeaveSupport(false));
    EXPECT_FALSE(hero.HasFlag(MoverFlag::OnSupport));
    EXPECT_LT(Vec3f::Distance(hero.GetPosition(), { 0, 3, hero.GetClingFactorD() }), 0.001f);
    run(10);
    EXPECT_NEAR(hero.GetPosition().y, 3, 0.01f);  // and stands there
}

TEST_F(Characters, HoldLedgesOnlyWhereThereIsRoom)
{
    const Node_K& terrace = AddTerrace();
    LodMove_K&    hero    = Add({ 3.9f, 0, -0.8f });
    World.AddBones(*hero.GetNode(), { 0, 2, 0 });
    hero.SetFlag(MoverFlag::ClingsToSplines);
    World.Console.TakeOutput();
    World.RunSeconds(0.5f);
    ASSERT_EQ(hero.GetSupport(), &terrace);
    EXPECT_NEAR(hero.GetPosition().x, 4 - 0.6f, 0.01f);  // it moved aside
    EXPECT_NE(World.Console.TakeOutput().find("continuity. Update Position Done at"), std::string::npos);

    // Where something hangs above the edge there is no place to climb to.
    LodMove_K& other = Add({ -2, 0, -0.8f });
    World.AddBones(*other.GetNode(), { 0, 2, 0 });
    other.SetFlag(MoverFlag::ClingsToSplines);
    World.AddBall({ -2, 3, 0 })->SetScale(0.1f);
    World.World->GetRoot()->UpdateTransform();
    World.RunSeconds(0.5f);
    EXPECT_EQ(other.GetSupport(), nullptr);
}

TEST_F(Characters, AreCarriedByWhatTheyStandOn)
{
    Node_K* const raft = World.AddFloor();
    LodMove_K&    hero = Add({ 2, 0.5f, 0 });
    for (int i = 0; i < 90; ++i) {
        hero.GetVelocity() = { 0, -2, 0 };
        raft->SetWorldPosition({ 0.02f * static_cast<float>(i), 0, 0 });
        raft->UpdateTransform();
        World.RunFrame();
    }
    EXPECT_NEAR(hero.GetPosition().y, 0, 0.01f);
    EXPECT_GT(hero.GetPosition().x, 2 + 0.02f * 60);
}

TEST_F(Characters, WalkEvenWithoutAnyWidth)
{
    World.AddFloor();
    LodMove_K& hero                 = Add({ 0, 0.5f, 0 });
    hero.GetNode()->Object->BSphere = { 0, 1, 0, 0 };
    for (int i = 0; i < 60; ++i) {
        hero.GetVelocity() = { i < 30 ? 0 : 2.0f, -2, 0 };
        World.RunFrame();
    }
    EXPECT_NEAR(hero.GetPosition().x, 1, 0.1f);
    EXPECT_NEAR(hero.GetPosition().y, 0, 0.01f);
}

TEST_F(Characters, RideOnOthers)
{
    World.AddFloor();
    LodMove_K& horse = Add({});
    LodMove_K& rider = Add({ 9, 0, 9 });
    World.AddBones(*horse.GetNode(), { 0, 2, -0.5f });
    rider.SetHost(&horse);
    for (int i = 0; i < 60; ++i) {
        rider.GetVelocity() = { 3, -1, 0 };
        World.RunFrame();
    }
    EXPECT_NEAR(horse.GetNode()->GetWorldPosition().x, 3, 0.1f);  // it goes where the rider wants
    const Vec3f saddle = horse.GetNode()->GetWorldMatrix().TransformPoint({ 0, 2, -0.5f });
    EXPECT_TRUE(rider.GetNode()->GetWorldPosition().IsEqual(saddle));
    EXPECT_TRUE(rider.GetRotation().RotateVec3(K_ForwardAxis).IsEqual({ 1, 0, 0 }));
    rider.SetHost(nullptr);
    EXPECT_TRUE(rider.GetPosition().IsEqual(saddle));
}

TEST_F(Characters, DriveThroughWhatStopsThemOnFoot)
{
    World.AddBall({ 5, 0, 0 });
    auto* const agent = static_cast<TestAgent*>(&World.AddMoving({}));
    auto* const car   = World.New<VehiculeMove_K>("VehiculeMove_K").Get();
    World.Game->RemoveObjectFromGames(agent->GetMover());
    agent->SetMover(car);
    car->SetNode(agent->GetNode());
    World.Game->AddObjectToGames(car);
    car->Activate();
    EXPECT_FALSE(car->HasFlag({ MoverFlag::SweepsWorld, MoverFlag::MeetsVolumes }));
    const Quat heading = car->GetRotation();
    for (int i = 0; i < 60; ++i) {
        car->GetVelocity() = { 10, 0, 0 };
        World.RunFrame();
    }
    EXPECT_NEAR(car->GetPosition().x, 10, 0.2f);
    EXPECT_EQ(car->GetRotation().y, heading.y);

    LodMove_K& giant = Add({ 0, 0, 20 });
    giant.SetCarriedObject(car);
    const Vec3f held   = car->GetPosition();
    car->GetVelocity() = { 10, 0, 0 };
    World.Game->RemoveObjectFromGames(&giant);  // it doesn't lift it
    World.RunFrame();
    EXPECT_TRUE(car->GetPosition().IsEqual(held));
}

}  // namespace
