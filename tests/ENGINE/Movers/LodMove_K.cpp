/*
 * Puts characters into a small test world, drives them by setting a velocity before each frame,
 * and reads their place, heading and flags afterwards. The fixture builds the scenery: surfaces
 * pass through written records and the loader, while crates and bodies are made directly. A frame
 * lasts a sixtieth of a second, so a speed of 3 covers 0.05 units in it, and most expected places
 * follow from that and the body's radius. Scenery that a test moves by hand needs its transforms
 * updated before the next frame.
 */
#include "Movers/LodMove_K.h"

#include "Agents/Messages.h"
#include "Agents/VolumeAgent_K.h"
#include "Movers/VehiculeMove_K.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Geometry/SurfaceDatas_K.h"
#include "Scene/Geometry/Surface_K.h"
#include "Scene/SeadZone_K.h"
#include "TestGame.h"
#include "TestRecords.h"
#include "Writer/Material.h"
#include "Writer/MaterialAnim.h"
#include "Writer/Surface.h"

#include <gtest/gtest.h>

namespace {

class Characters : public testing::Test {
protected:
    Characters()
    {
        // Objects are made by class name, so the classes must be known before a test adds scenery.
        World.RegisterClass<Surface_K>("Surface_K", "Points_K");
        World.RegisterClass<SurfaceDatas_K>("SurfaceDatas_K", "PointsData_K");
        World.RegisterClass<Material_K>("Material_K", "BaseObject_K");
        World.RegisterClass<Lod_K>("Lod_K", "Object_K");
        World.RegisterClass<LodData_K>("LodData_K", "ObjectData_K");
        World.Play();
    }

    LodMove_K& Add(const Vec3f& place) { return static_cast<LodMove_K&>(*World.AddMoving(place, true).GetMover().Get()); }

    /// A surface of one patch, with those surface flags.
    Node_K& AddGround(const std::string& name, uint32_t flags, std::function<Vec3f(float, float)> place, bool hasLedge = false)
    {
        // The three records refer to each other by name: the surface to its paint, the paint to
        // its material, which carries the flags. The names derive from the one given, so a test
        // must use a different name for each ground.
        writer::BigFile  file;
        writer::Material material;
        material.CollisionWord = flags;
        writer::AddMaterial(file, name + "_MATERIAL", material);
        writer::MaterialAnim anim;
        anim.Material = name + "_MATERIAL";
        writer::AddMaterialAnim(file, name + "_PAINT", anim);

        writer::Surface ground;
        ground.Place    = std::move(place);
        ground.Material = [&](int, int) { return name + "_PAINT"; };
        // The bool becomes the count: one ledge or none.
        ground.Ledges.resize(hasLedge);
        writer::AddSurface(file, name, ground);
        // The loader answers with its complaints; an empty text means that all records were taken.
        EXPECT_EQ(LoadRecords(World, file), "");
        return World.Place(*dynamic_cast<Surface_K*>(World.FindResource(K_NameCrc(name)).GetObject()));
    }

    /// Sixteen units wide; it rises along z.
    Node_K& AddSlab(const std::string& name, float fromZ, float toZ, float height, float slope = 0, uint32_t flags = SurfaceFlag::Solid)
    {
        // Column and row run from 0 to 1 across the patch. With a slope of 0.364 from z = 0 to 10,
        // the far edge lies 3.64 above the near one.
        return AddGround(name, flags, [=](float column, float row) {
            return Vec3f{ 16 * column - 8, height + slope * (toZ - fromZ) * row, fromZ + (toZ - fromZ) * row };
        });
    }

    /// A prop that is one box.
    void AddCrate(const Vec3f& middle, const Vec3f& half, uint32_t flags = SurfaceFlag::Solid)
    {
        Lod_K&   lod = *World.New<Lod_K>("Lod_K").Get();
        ColBox_K box;
        box.HalfExtents = half;
        box.Flags       = flags;
        lod.Boxes.Add(box);
        // The half diagonal, so that the sphere encloses the box up to its corners.
        lod.BSphere = { 0, 0, 0, half.GetNorm() };
        World.Place(lod, middle);
    }

    /// As the game's creatures are made: a body of radius 0.4 above its feet, and named spheres for the rest.
    LodMove_K& AddWalker(const Vec3f& place)
    {
        // A Lod of its own for each walker, so that a test can add spheres or change their flags
        // without touching another body.
        Lod_K& lod = *World.New<Lod_K>("Lod_K").Get();
        AddSphere(lod, "DURL", { 0, 0.5f, 0, 0.4f });
        lod.AttachedSphere.emplace().Sphere = { 0, 0.5f, 0, 0.4f };
        lod.BSphere                         = { 0, 0.5f, 0, 1 };

        LodMove_K& mover             = Add(place);
        // Takes the place of the object that the node got when it was added.
        mover.GetNode()->Object      = &lod;
        mover.GetNode()->ObjectDatas = World.New<LodData_K>("LodData_K").Get();
        mover.SetFlag({ MoverFlag::StepsDown, MoverFlag::SweepsLodShapes });
        return mover;
    }

    static void AddSphere(Object_K& lod, const char* name, const Vec4f& place)
    {
        // Spheres are found by the checksum of their name. The object must be a Lod_K, since the
        // cast doesn't check.
        ColSphere_K sphere;
        sphere.Sphere = place;
        sphere.Id     = K_NameCrc(name);
        static_cast<Lod_K&>(lod).Spheres.Add(sphere);
    }

    /// Pressed to the ground, as by its weight.
    void Walk(LodMove_K& mover, const Vec3f& velocity, int frames)
    {
        for (int i = 0; i < frames; ++i) {
            // Set anew in each frame. The pull of 1 is added to what the caller asks for, so a
            // wish of 4 upwards rises at 3.
            mover.GetVelocity() = velocity + Vec3f{ 0, -1, 0 };
            World.RunFrame();
        }
    }

    static float HeadingOf(const LodMove_K& mover)
    {
        // The angle is 0 along z and grows towards x, where it is a quarter turn.
        const Vec3f forward = mover.GetRotation().RotateVec3(K_ForwardAxis);
        return std::atan2(forward.x, forward.z);
    }

    /// A terrace two units high, from z = 0 on. Its front edge can be held.
    Node_K& AddTerrace()
    {
        constexpr uint32_t climbable = 0x1 | SurfaceFlag::Solid;
        Node_K&            node      = AddGround(
                            "TERRACE", climbable,
                            [](float column, float row) {
                return Vec3f{ 8 * column - 4, 2, 8 * row };
            },
                            true);
        static_cast<Surface_K*>(node.Object)->ClingSplines[0].Flags = 1;  // one hangs in front of it
        return node;
    }

    TestGame World;
};

TEST_F(Characters, GiveWayToAPushOnce)
{
    World.AddFloor();
    LodMove_K& hero = AddWalker({});
    Walk(hero, {}, 1);
    hero.AddPush({ 0.1f, 0, 0 });
    hero.AddPush({ 0.1f, 0, 0.1f });
    Walk(hero, {}, 3);
    // The two pushes add up to 0.2 and 0.1. Two more frames follow the one that used them, so a
    // push applied again would carry him too far.
    EXPECT_LT(Vec3f::Distance(hero.GetPosition(), { 0.2f, 0, 0.1f }), 0.01f);
}

TEST_F(Characters, HangOnLedgesAndClimbOntoThem)
{
    Node_K&    terrace                = AddTerrace();
    LodMove_K& hero                   = Add({ 0, 0, -0.8f });
    hero.GetNode()->Object->BSphere.y = 1.3f;  // its feet are free
    World.AddBones(*hero.GetNode(), { 0, 2, 0 });
    // There is no floor here: whatever keeps him up is the ledge.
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
    // The edge and the bone are both two units up, so they cancel out and just the offset remains
    // in the height.
    EXPECT_LT(Vec3f::Distance(hero.GetPosition(), { 0, hero.GetClingOffset(), -hero.GetClingFactorA() }), 0.001f);

    terrace.SetWorldPosition({ 0, 1, 0 });  // the ledge goes up
    // Without this the frame would still find the ledge at its old height.
    terrace.UpdateTransform();
    run(1);
    EXPECT_NEAR(hero.GetPosition().y, 1 + hero.GetClingOffset(), 0.01f);

    const Vec3f hanging = hero.GetPosition();
    EXPECT_TRUE(hero.LeaveSupport(false));
    // He jumps onto the terrace at once, and the camera's offset takes up the whole difference, to
    // fade later.
    EXPECT_TRUE((hero.GetPosition() + hero.Camera.DecayingOffset).IsEqual(hanging)) << "the camera doesn't jump";
    EXPECT_FALSE(hero.HasFlag(MoverFlag::OnSupport));
    // The top is at 2 + 1 since the terrace rose.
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
    // Empties the console, so that the text found below comes from this hold.
    World.Console.TakeOutput();
    World.RunSeconds(0.5f);
    ASSERT_EQ(hero.GetSupport(), &terrace);
    // The edge ends at x = 4 and he came at 3.9, too near to its end; he is shifted to 3.4.
    EXPECT_NEAR(hero.GetPosition().x, 4 - 0.6f, 0.01f);  // it moved aside
    EXPECT_NE(World.Console.TakeOutput().find("continuity. Update Position Done at"), std::string::npos);

    // Where something hangs above the edge there is no place to climb to.
    LodMove_K& other = Add({ -2, 0, -0.8f });
    World.AddBones(*other.GetNode(), { 0, 2, 0 });
    other.SetFlag(MoverFlag::ClingsToSplines);
    // The ball hangs one unit above the edge, just where he would have to stand after climbing.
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
    // He falls half a unit at a speed of 2, which takes about 15 of the 90 frames. From then on
    // the raft takes him along, so 60 frames of its way are a cautious bound.
    EXPECT_GT(hero.GetPosition().x, 2 + 0.02f * 60);
}

TEST_F(Characters, WalkEvenWithoutAnyWidth)
{
    World.AddFloor();
    LodMove_K& hero                 = Add({ 0, 0.5f, 0 });
    // A radius of zero, where a sweep has no width to work with. He gets half a second to come
    // down and then walks for half a second at 2, which makes one unit.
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
    // The rider starts far away, so his place on the saddle below can only come from this.
    rider.SetHost(&horse);
    EXPECT_EQ(rider.Camera.PositionOffset.y, 2) << "its camera looks at the saddle";
    for (int i = 0; i < 60; ++i) {
        rider.GetVelocity() = { 3, -1, 0 };
        World.RunFrame();
    }
    EXPECT_NEAR(horse.GetNode()->GetWorldPosition().x, 3, 0.1f);  // it goes where the rider wants
    const Vec3f saddle = horse.GetNode()->GetWorldMatrix().TransformPoint({ 0, 2, -0.5f });
    // The saddle is computed from the horse's matrix after its last move, so a rider who lags by a
    // frame would show here.
    EXPECT_TRUE(rider.GetNode()->GetWorldPosition().IsEqual(saddle));
    EXPECT_TRUE(rider.GetRotation().RotateVec3(K_ForwardAxis).IsEqual({ 1, 0, 0 }));
    rider.SetHost(nullptr);
    EXPECT_EQ(rider.Camera.PositionOffset.y, 0);
    // Getting off leaves him where he sat; he doesn't return to where he came from.
    EXPECT_TRUE(rider.GetPosition().IsEqual(saddle));
}

TEST_F(Characters, DriveThroughWhatStopsThemOnFoot)
{
    World.AddBall({ 5, 0, 0 });
    auto* const agent = static_cast<TestAgent*>(&World.AddMoving({}));
    auto* const car   = World.New<VehiculeMove_K>("VehiculeMove_K").Get();
    // The mover that came with the agent leaves the game before the car takes its place, or two
    // movers would drive the same node. The car gets its node before it is added and activated.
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
    // One second at 10, straight through the ball at 5.
    EXPECT_NEAR(car->GetPosition().x, 10, 0.2f);
    // Driving along x didn't turn it, unlike a walker, who faces the way he goes.
    EXPECT_EQ(car->GetRotation().y, heading.y);

    LodMove_K& giant = Add({ 0, 0, 20 });
    giant.SetCarriedObject(car);
    const Vec3f held   = car->GetPosition();
    car->GetVelocity() = { 10, 0, 0 };
    // With its holder out of the game nobody places the car, so standing still shows that its own
    // velocity is ignored while it is carried.
    World.Game->RemoveObjectFromGames(&giant);  // it doesn't lift it
    World.RunFrame();
    EXPECT_TRUE(car->GetPosition().IsEqual(held));
}

TEST_F(Characters, WalkUpAndDownASlope)
{
    // Twenty degrees. One second at 3 along the ground gives 3 * cos 20 = 2.82 in z, so he gets
    // from 1 to 3.82, and back again on the way down.
    const float slope = std::tan(K_Pi / 9);
    AddSlab("HILL", 0, 10, 0, slope);
    LodMove_K& hero = AddWalker({ 0, slope, 1 });

    for (const float speed : { 3.0f, -3.0f }) {
        Walk(hero, { 0, 0, speed }, 60);
        EXPECT_TRUE(hero.HasFlag(MoverFlag::OnGround));
        EXPECT_FALSE(hero.HasFlag(MoverFlag::TouchedWall));
        EXPECT_NEAR(hero.GetPosition().y, hero.GetPosition().z * slope, 0.01f);
        EXPECT_NEAR(hero.GetPosition().z, speed > 0 ? 3.82f : 1, 0.05f) << "as fast along the ground as on a floor";
    }
}

TEST_F(Characters, StepDownLowLedgesAndFallFromHighOnes)
{
    AddSlab("TOP", 0, 2, 0);
    AddSlab("STEP", 2, 4, -0.08f);
    AddSlab("PIT", 4, 12, -3);
    LodMove_K& hero = AddWalker({ 0, 0, 1 });

    // 40 frames at 0.05 lead from z = 1 to 3, across the low edge at 2. Landed is asked in each
    // frame, so a single one in the air fails.
    for (int frame = 0; frame < 40; ++frame) {
        Walk(hero, { 0, 0, 3 }, 1);
        ASSERT_TRUE(hero.HasFlag(MoverFlag::Landed)) << hero.GetPosition().z;
    }
    EXPECT_NEAR(hero.GetPosition().y, -0.08f, 0.005f);

    Walk(hero, { 0, 0, 3 }, 40);
    EXPECT_FALSE(hero.HasFlag(MoverFlag::Landed));
    // The pit lies at -3 and the probe starts 0.6 above his feet; the body's middle is at 0.5.
    EXPECT_NEAR(hero.GetBody().FloorDistance, hero.GetPosition().y + 3.6f, 0.01f) << "from just above the middle of its body";
}

TEST_F(Characters, AreStoppedByWallsAndSlideAlongThem)
{
    AddSlab("FLOOR", -8, 8, 0);
    AddCrate({ 0, 1, 3 }, { 6, 1, 1 });
    LodMove_K& hero = AddWalker({});

    Walk(hero, { 0, 0, 3 }, 60);
    // The crate's front is at 3 - 1 = 2, and his radius of 0.4 keeps him at 1.6.
    EXPECT_NEAR(hero.GetPosition().z, 1.6f, 0.01f);
    EXPECT_TRUE(hero.HasFlag(MoverFlag::TouchedWall));

    // Half of the way leads along the wall and must not be lost: two units in x after a second,
    // none in z.
    Walk(hero, { 2, 0, 1 }, 60);
    EXPECT_LT(Vec3f::Distance(hero.GetPosition(), { 2, 0, 1.6f }), 0.05f);
    EXPECT_TRUE(hero.HasFlag(MoverFlag::TouchedWall));
    EXPECT_FALSE(hero.HasFlag(MoverFlag::HitWall)) << "it gets on";
}

TEST_F(Characters, AreBlockedByAWallThatDrivesThemBack)
{
    AddSlab("FLOOR", -8, 8, 0);
    AddCrate({ 0, 1, 3 }, { 6, 1, 1 });

    const std::pair<Vec3f, bool> ways[] = { { { 0, 0, 1 }, true }, { { 1, 0, 0 }, false }, { { 0, 0, -1 }, false } };
    // The heroes stand at x = -2, 0 and 2, all before the same crate and clear of each other. A
    // body may go as far as 1.6, so at 1.8 it is 0.2 too deep.
    for (float x = -4; const auto& [way, isBlocked] : ways) {
        LodMove_K& hero = AddWalker({ x += 2, 0, 1.8f });  // a little way into it
        Walk(hero, way, 1);
        EXPECT_TRUE(hero.HasFlag(MoverFlag::TouchedWall));
        // All three touch the wall, but just the one who walks into it counts as blocked; along it
        // and away from it he is free.
        EXPECT_EQ(hero.HasFlag(MoverFlag::HitWall), isBlocked) << way.x << " " << way.z;
    }
}

TEST_F(Characters, PassWhatTheirMasksLeaveOut)
{
    // The first case is the plain one that stops him. The others change one thing each: he ignores
    // props, the crate isn't solid, it is water as well, or he excludes one of its flags.
    const struct {
        uint32_t Crate, Excluded;
        bool     MeetsProps, Passes;
    } cases[] = {
        { SurfaceFlag::Solid, 0, true, false },
        { SurfaceFlag::Solid, 0, false, true },
        { SurfaceFlag::StopsCamera, 0, true, true },
        { SurfaceFlag::Solid | SurfaceFlag::Water, 0, true, true },
        { SurfaceFlag::Solid | SurfaceFlag::Pickable, SurfaceFlag::Pickable, true, true },
    };
    AddSlab("FLOOR", -8, 8, 0);
    float x = -6;
    for (const auto& c : cases) {
        AddCrate({ x, 1, 1.5f }, { 0.8f, 1, 0.5f }, c.Crate);
        LodMove_K& hero = AddWalker({ x, 0, 0 });
        hero.SetFlag(MoverFlag::SweepsLodShapes, c.MeetsProps);
        hero.QueryExclude.Surface = c.Excluded;
        Walk(hero, { 0, 0, 3 }, 60);
        // The crate reaches from z = 1 to 2. A free walker gets to 3 in a second; a stopped one
        // stays at about 0.6.
        EXPECT_EQ(hero.GetPosition().z > 2, c.Passes) << x;
        x += 3;
    }
}

TEST_F(Characters, BumpTheirSecondSphereOnACeiling)
{
    AddSlab("FLOOR", -8, 8, 0);
    AddCrate({ 0, 3, 0 }, { 2, 1, 2 });
    LodMove_K& hero = AddWalker({});
    AddSphere(*hero.GetNode()->Object, "DUR_ADD", { 0, 1.2f, 0, 0.3f });
    hero.SetFlag(MoverFlag::StepsDown, false);

    int frames = 0;
    // Ends at the first touch, or after 60 frames if there is none, so a miss fails below and
    // doesn't hang.
    while (!hero.HasFlag(MoverFlag::HitCeiling) && ++frames < 60)
        Walk(hero, { 0, 4, 0 }, 1);
    // The ceiling's underside is at 2 and the added sphere's top at 1.5, which leaves 0.5 to rise.
    // He gains 0.05 a frame, hence the tolerance.
    EXPECT_NEAR(hero.GetPosition().y, 0.5f, 0.06f);
}

TEST_F(Characters, WadeThroughWaterAndHearOfIt)
{
    AddSlab("BED", -8, 8, 0);
    // The pond needs an agent of its own to have someone to speak for it; that agent's body stands
    // far away from the hero's path.
    AddSlab("POND", 1, 4, 0.3f, 0, SurfaceFlag::Water).AgentHdl = &World.AddMoving({ 50, 0, 50 });
    LodMove_K& hero                                             = AddWalker({});
    hero.SetFlag(MoverFlag::FollowsWater);

    // Half a unit, so he is still short of the pond's edge at 1. The next 30 frames take him to 2,
    // well inside.
    Walk(hero, { 0, 0, 3 }, 10);
    EXPECT_FALSE(hero.HasFlag(MoverFlag::InWater));
    Walk(hero, { 0, 0, 3 }, 30);
    EXPECT_TRUE(hero.HasFlag(MoverFlag::InWater));
    EXPECT_TRUE(hero.HasFlag(MoverFlag::HitWater));
    EXPECT_NEAR(hero.GetPosition().y, 0, 0.01f) << "water carries nobody";
    EXPECT_GT(static_cast<TestAgent*>(hero.GetOwner())->Count(MsgTouchedWater), 0);
}

TEST_F(Characters, KeepTheirHeadingAtRestAndTurnWithTheirFloor)
{
    Node_K&    floor = AddSlab("FLOOR", -8, 8, 0);
    LodMove_K& hero  = AddWalker({});
    Walk(hero, { 0, 0, 1 }, 10);
    Walk(hero, { 1, 0, 0 }, 1);
    Walk(hero, {}, 1);

    // Taken after a frame at rest, so what is left of the turn towards x doesn't count.
    const float heading = HeadingOf(hero);
    for (int frame = 0; frame < 3; ++frame) {
        // He is displaced along a slanted line without any velocity; a heading taken from the
        // change of place would turn him.
        hero.SetPosition(hero.GetPosition() + Vec3f{ 0.3f, 0, 0.6f });  // as by a shove
        hero.GetNode()->UpdateTransform();
        Walk(hero, {}, 1);
        EXPECT_NEAR(HeadingOf(hero), heading, 1e-3f);
    }

    for (int frame = 1; frame <= 50; ++frame) {
        floor.SetWorldRotation(Quat::SetAxisAngle(0.02f * static_cast<float>(frame), K_UpAxis));
        floor.UpdateTransform();
        Walk(hero, {}, 1);
    }
    // Fifty steps of 0.02 turn the floor by 1 in all, and he turns with it though he doesn't walk.
    EXPECT_NEAR(HeadingOf(hero), heading + 1, 0.02f);
}

TEST_F(Characters, ForgetWhereTheyStoodWhenTheyArePlaced)
{
    AddSlab("FLOOR", -8, 8, 0);
    LodMove_K& hero     = AddWalker({});
    const Quat sideways = Quat::SetAxisAngle(K_Pi / 2, K_UpAxis);

    Walk(hero, {}, 3);
    // He has stood on the floor before. If the old footing were kept, the next frames would carry
    // him or turn him back from where he was put.
    hero.PlaceAt({ 6, 0, 0 }, sideways);
    Walk(hero, {}, 2);
    EXPECT_NEAR(HeadingOf(hero), K_Pi / 2, 1e-3f);

    // The place given is one unit up; the floor below it decides the height.
    EXPECT_TRUE(hero.PlaceOnGround(*World.World, { 0, 1, 6 }, sideways, 0.5f, 10));
    EXPECT_NEAR(hero.GetPosition().y, 0, 1e-3f);
    Walk(hero, {}, 2);
    EXPECT_NEAR(HeadingOf(hero), K_Pi / 2, 1e-3f);
    // The floor ends at x = 8, so there is nothing to stand on here.
    EXPECT_FALSE(hero.PlaceOnGround(*World.World, { 30, 1, 0 }, sideways, 0.5f, 10));
}

TEST_F(Characters, TakeTheirShadowFromTheFloor)
{
    AddSlab("PLAIN", 0, 2, 0);
    AddSlab("SHINY", 2, 4, 0, 0, SurfaceFlag::Solid | SurfaceFlag::ShadowClass1);
    LodMove_K&               hero  = AddWalker({ 0, 0, 1 });
    // A reference to the live flags, so both checks below see what the last frame made of them.
    // The walk leads from z = 1 to 3, across the seam at 2.
    const FlagSet<DataFlag>& flags = hero.GetNode()->ObjectDatas->Flags;

    Walk(hero, {}, 1);
    EXPECT_FALSE(flags.Has(DataFlag::GroundLit));
    Walk(hero, { 0, 0, 3 }, 40);
    EXPECT_TRUE(flags.Has(DataFlag::GroundLit));
}

TEST_F(Characters, PickUpWhatTheyReachAndTakeItFromEachOther)
{
    LodMove_K& first  = AddWalker({});
    LodMove_K& second = AddWalker({ 5, 0, 0 });
    LodMove_K& prize  = AddWalker({ 0, 0, 1 });
    AddSphere(*first.GetNode()->Object, "COLLECT", { 0, 0.5f, 0, 1 });
    // A new zone for each probe, so that it sees the prize's changed flags and nothing kept from
    // before.
    const auto probe = [&] {
        SeadZone_K zone(*World.World);
        first.PickUpProbe(zone);
        return first.GetCarried();
    };

    EXPECT_EQ(probe(), nullptr);
    // The prize was within reach already, one unit away from a sphere of radius 1; this flag alone
    // decides.
    static_cast<Lod_K*>(prize.GetNode()->Object)->Spheres[0].Flags = SurfaceFlag::Pickable;
    EXPECT_EQ(probe(), &prize);

    second.SetCarriedObject(&prize);
    EXPECT_EQ(first.GetCarried(), nullptr);
    // What is carried doesn't look for a floor itself; it does so again once it is let go.
    EXPECT_FALSE(prize.HasFlag(MoverFlag::ProbesFloor));
    second.SetCarriedObject(nullptr);
    EXPECT_TRUE(prize.HasFlag(MoverFlag::ProbesFloor));
    EXPECT_TRUE(prize.HasFlag(MoverFlag::MeetsVolumes));
}

TEST_F(Characters, LeaveWhatTheyMayNotPickUp)
{
    struct Scene {
        LodMove_K &Hero, &Prize, &Other;
    };
    // Static, so that the arranging lambdas can use it without a capture. With one they wouldn't
    // convert to plain function pointers.
    static constexpr auto agentOf = [](LodMove_K& mover) -> TestAgent& { return static_cast<TestAgent&>(*mover.GetOwner()); };
    // The first case succeeds, so each failure comes from its own arrangement. Refusal 1 concerns
    // taking and 2 being taken: the hero's 2 doesn't hinder him, the prize's does.
    const struct {
        const char* What;
        void (*Arrange)(const Scene&);
        bool IsTaken;
    } cases[] = {
        { "nothing against it", [](const Scene&) {}, true },
        { "he won't take it", [](const Scene& s) { agentOf(s.Hero).RefusedContact   = 1; }, false },
        { "it won't be taken", [](const Scene& s) { agentOf(s.Prize).RefusedContact= 2; }, false },
        { "he won't be taken", [](const Scene& s) { agentOf(s.Hero).RefusedContact= 2; }, true },
        { "his hands are full", [](const Scene& s) { s.Hero.SetCarriedObject(&s.Other); }, false },
        { "something lies on it",
          [](const Scene& s) {
              // Taken out of its old place first, then hung onto the prize.
              s.Other.GetNode()->Remove(true, false);
              s.Prize.GetNode()->AddSon(*s.Other.GetNode(), true, true);
          },
          false },
        { "its agent moves nothing", [](const Scene& s) { agentOf(s.Prize).AgentFlags.Clear(AgentFlag::HasMover); }, false },
        { "a thing that lies about", [](const Scene& s) { s.Prize.SetFlag(MoverFlag::Lod, false); }, true },
        { "a thing that another holds",
          [](const Scene& s) {
              // Without this flag the prize counts as a mere thing, which may be taken, as the
              // case before shows, unless someone holds it.
              s.Prize.SetFlag(MoverFlag::Lod, false);
              s.Other.SetCarriedObject(&s.Prize);
          },
          false },
    };
    for (float x = -25; const auto& each : cases) {
        // Five units lie between the scenes, and the reach is one, so no hero finds another
        // scene's prize.
        x += 5;
        const Scene scene{ AddWalker({ x, 0, 0 }), AddWalker({ x, 0, 1 }), AddWalker({ x, 0, 5 }) };
        AddSphere(*scene.Hero.GetNode()->Object, "COLLECT", { 0, 0.5f, 0, 1 });
        static_cast<Lod_K*>(scene.Prize.GetNode()->Object)->Spheres[0].Flags = SurfaceFlag::Pickable;
        each.Arrange(scene);

        SeadZone_K zone(*World.World);
        scene.Hero.PickUpProbe(zone);
        EXPECT_EQ(scene.Hero.GetCarried() == &scene.Prize, each.IsTaken) << each.What;
    }
}

TEST_F(Characters, ShowWhatTheyDropInTheMiddleOfAStep)
{
    LodMove_K& handless = Add({});
    LodMove_K& prize    = Add({ 0, 0, 3 });
    World.Game->RemoveObjectFromGames(&prize);  // asleep
    handless.SetCarriedObject(&prize);

    World.RunFrame();
    // The carrier was given no bones to hold it by, so he lets go during his own step.
    EXPECT_EQ(handless.GetCarried(), nullptr);
    // The prize takes no steps itself, so the drop has to make it visible to queries again.
    EXPECT_TRUE(prize.GetNode()->Flags.Has(NodeFlag::InQueries));
}

TEST_F(Characters, ComeToABoneTurnedLikeItWhateverItsScale)
{
    Node_K* const giant = World.AddNode({ 5, 0, 0 });
    giant->SetRotation(Quat::SetAxisAngle(K_Pi / 2, K_UpAxis));
    giant->SetScale(2);
    World.AddBones(*giant, { 0, 1, 0 });
    LodMove_K& hero = Add({});
    // Nothing may stop him on the way, not even the giant.
    hero.SetFlag(MoverFlag::SweepsWorld, false);

    hero.CurveToBone(giant, 0, {}, {}, 10);
    World.RunSeconds(1);
    // The bone is one unit up in a body of twice the size, hence 2. The way is about 5.4 long and
    // takes little more than half a second at 10.
    EXPECT_LT(Vec3f::Distance(hero.GetPosition(), { 5, 2, 0 }), 0.01f);
    // The giant's scale must not get into the rotation that is taken from the bone.
    EXPECT_NEAR(HeadingOf(hero), K_Pi / 2, 0.01f);
}

}  // namespace
