/*
 * Checks what a world finds through its grids against answers got by asking nodes directly or
 * known from where they were placed. Balls are filed by World->Update(0), which therefore comes
 * between adding them and querying. Queries through a SeadZone_K get the same input as the plain
 * ones and have to agree with them. The tests of WorldManager_K then move roots in and out of
 * worlds and follow the nodes' WorldIndex and GetWorld.
 */
#include "Scene/World_K.h"

#include "Collision/CurveHit_K.h"
#include "Scene/SeadZone_K.h"
#include "TestScene.h"

#include <gtest/gtest.h>

#include <random>

namespace {

constexpr CollisionMask Anything{ ~0u, 0 };

// A radius of 0 makes a thin ray, anything larger a sphere that is swept along the way.
Segment Between(const Vec3f& from, const Vec3f& to, float radius = 0)
{
    Segment way;
    way.Set(from, to);
    way.Radius = radius;
    return way;
}

// Works only for nodes whose object is a TestBall, as the cast isn't checked.
TestBall& BallOf(Node_K* node)
{
    return static_cast<TestBall&>(*node->Object);
}

}  // namespace

/// What the grid finds is what asking every node finds.
TEST(World_K, FindsTheNearestHitAnywhere)
{
    TestScene            scene;
    // The fixed seed gives the same scene and rays on each run, so the index printed by a failed
    // check is enough to find the case again.
    std::mt19937         random(3);
    const auto           place = [&](float reach) { return std::uniform_real_distribution<float>(-reach, reach)(random); };
    std::vector<Node_K*> balls;
    for (int i = 0; i < 300; ++i) {
        balls.push_back(scene.AddBall({ place(126), place(3), place(126) }));
        // The scales run from 0.5 to 6.5. A ball has radius 1 before scaling, so WorldScale can
        // serve as its radius in the count further down.
        balls.back()->SetScale(0.5f + static_cast<float>(i % 7));
    }
    scene.World->Update(0);

    int hits = 0;
    for (int i = 0; i < 2000; ++i) {
        // Reaches further than the balls, so some rays begin outside everything that was placed.
        const Vec3f   from{ place(140), place(3), place(140) };
        // Every tenth way runs exactly along z and another tenth exactly along x. A component of
        // zero is the special case for walking through a grid.
        const Vec3f   way = i % 10 == 0 ? Vec3f{ 0, 0, place(100) }
                          : i % 10 == 1 ? Vec3f{ place(100), 0, 0 }
                                        : Vec3f{ place(100), place(4), place(100) };
        const Segment ray = Between(from, from + way, i % 2 ? 0 : 2.5f);

        CollisionHit_K expected, hit, inZone;
        // The same hit is handed from ball to ball, so that it ends up as the nearest of them all.
        for (Node_K* ball : balls)
            BallOf(ball).QuerySphereCast(*ball, nullptr, ray, expected, Anything, {});
        scene.World->QuerySphereCast(ray, hit, Anything, {});
        ASSERT_EQ(hit.Found, expected.Found) << i;
        ASSERT_EQ(hit.Node, expected.Node) << i;
        hits += hit.Found;

        // Every third zone isn't extended at all, and the others lie somewhere at random, often
        // away from the ray. The result has to be the same, so a zone may speed up a query but
        // never limit it.
        SeadZone_K zone(*scene.World);
        if (i % 3)
            zone.Extend({ place(50), place(50) }, { 100, 100 });
        scene.World->QuerySphereCastInZone(zone, ray, inZone, Anything, {});
        ASSERT_EQ(inZone.Node, expected.Node) << i;

        const Vec4f   sphere{ place(120), 0, place(120), 5 };
        ContactList_K touched, touchedInZone;
        scene.World->QuerySphere(sphere, touched, Anything, {});
        scene.World->QuerySphereInZone(zone, sphere, touchedInZone, Anything, {});
        // A ball touches the sphere when its centre is nearer than both radii together, for
        // example nearer than 5.5 for the smallest scale.
        int near = 0;
        for (Node_K* ball : balls)
            near += Vec3f::Distance(sphere.ToVec3(), ball->GetWorldPosition()) < 5 + ball->WorldScale;
        ASSERT_EQ(touched.GetCount(), near) << i;
        ASSERT_EQ(touchedInZone.GetCount(), near) << i;
    }
    // Two queries that both find nothing agree as well, so enough of the 2000 rays must really
    // hit.
    EXPECT_GT(hits, 500);
}

TEST(World_K, AsksOnlyWhatLiesUnderTheRay)
{
    TestScene     scene;
    Node_K* const near = scene.AddBall({ 10, 0, 0 });
    Node_K* const far  = scene.AddBall({ 60, 0, 0 });
    Node_K* const off  = scene.AddBall({ 10, 0, 30 });
    scene.World->Update(0);

    CollisionHit_K hit;
    ASSERT_TRUE(scene.World->QueryRay(Between({}, { 100, 0, 0 }), hit, Anything, {}));
    EXPECT_EQ(hit.Node, near);
    // The centre is at 10 and the radius is 1, so the ray meets the ball at 9.
    EXPECT_FLOAT_EQ(hit.Distance, 9);
    EXPECT_EQ(BallOf(far).Asked, 0);  // behind the hit
    EXPECT_EQ(BallOf(off).Asked, 0);
}

TEST(World_K, LooksStraightDown)
{
    TestScene     scene;
    Node_K* const upper = scene.AddBall({ 10, 0, 0 });
    scene.AddBall({ 10, -5, 0 });
    scene.World->Update(0);

    SeadZone_K zone(*scene.World);
    for (const float x : { 10.0f, 30.0f }) {
        CollisionHit_K hit, inZone;
        // At 10 both balls lie below the start and the upper one is met first. At 30 there is
        // none, and Node stays null on both ways.
        EXPECT_EQ(scene.World->QueryVerticalRay({ x, 5, 0, 20 }, hit, Anything, {}), x == 10);
        EXPECT_EQ(scene.World->QueryVerticalRayInZone(zone, { x, 5, 0, 20 }, inZone, Anything, {}), x == 10);
        EXPECT_EQ(inZone.Node, hit.Node);
        EXPECT_EQ(inZone.Node, x == 10 ? upper : nullptr);
    }
}

TEST(World_K, PassesOverHiddenNodes)
{
    TestScene     scene;
    Node_K* const ball = scene.AddBall({ 10, 0, 0 });
    scene.World->Update(0);
    // Asks with and without a zone and expects the same answer. The zone is new on each call, so
    // it can't still hold nodes from before a change.
    const auto isSeen = [&] {
        CollisionHit_K hit;
        SeadZone_K     zone(*scene.World);
        const bool     seen = scene.World->QueryRay(Between({}, { 20, 0, 0 }), hit, Anything, {});
        EXPECT_EQ(scene.World->QueryRayInZone(zone, Between({}, { 20, 0, 0 }), hit, Anything, {}), seen);
        return seen;
    };
    EXPECT_TRUE(isSeen());

    // Hiding isn't counted: one ShowToQueries undoes two calls.
    ball->HideFromQueries();
    ball->HideFromQueries();
    EXPECT_FALSE(isSeen());
    ball->ShowToQueries();
    EXPECT_TRUE(isSeen());

    // While the ball is out of the world, neither the move nor the update brings it back.
    // InsertInWorld files it at its new place at once, without another update.
    ball->RemoveFromWorld(true);
    ball->SetWorldPosition({ 12, 0, 0 });
    scene.World->Update(0);
    EXPECT_FALSE(isSeen());
    ball->InsertInWorld(true);
    EXPECT_TRUE(isSeen());

    ball->Flags.Set(NodeFlag::HiddenLayer1);
    EXPECT_TRUE(isSeen());
    // The flag hides the node only while layer 1 is the current one, as the checks before and
    // after show.
    scene.World->GameLayer = 1;
    EXPECT_FALSE(isSeen());
    scene.World->GameLayer = 2;
    EXPECT_TRUE(isSeen());
}

TEST(World_K, ListsEachObjectOnce)
{
    TestScene     scene;
    Node_K* const first = scene.AddBall({ 1, 0, 0 });
    scene.AddBall({ 2, 0, 0 });
    // Three nodes share two objects, so the list of nodes has 3 entries and the list of objects 2.
    scene.AddNode({ 3, 0, 0 })->Object = first->Object;
    DynArray_K<Handle_K> nodes, objects;
    scene.World->CollectNodesOfType(nodes, GeometryType::Mesh);
    scene.World->CollectObjectsOfType(objects, GeometryType::Mesh);
    EXPECT_EQ(nodes.GetCount(), 3);
    EXPECT_EQ(objects.GetCount(), 2);
}

TEST(World_K, SurvivesWildQueries)
{
    TestScene     scene;
    Node_K* const ball = scene.AddBall({ 10, 0, 0 });
    scene.World->Update(0);
    CollisionHit_K hit;
    const float    nan = std::nanf("");
    // A start and a length far beyond the grid still have to find the ball. With NaN in the start
    // or the direction, the query must end and report nothing.
    EXPECT_TRUE(scene.World->QueryRay({ { -1e9f, 0, 0 }, 2e9f, { 1, 0, 0 }, 0 }, hit, Anything, {}));
    EXPECT_FALSE(scene.World->QueryRay({ { nan, 0, 0 }, 100, { 1, 0, 0 }, 0 }, hit, Anything, {}));
    EXPECT_FALSE(scene.World->QueryRay({ { 0, 0, 0 }, 100, { nan, 0, nan }, 0 }, hit, Anything, {}));
    EXPECT_FALSE(scene.World->QueryRay({ { 500, 0, 500 }, 100, { 1, 0, 0 }, 0 }, hit, Anything, {}));

    // A node without a usable place must neither break the update nor be found.
    ball->SetPosition({ nan, 0, 1e30f });
    ball->InvalidateTransform();
    scene.World->Update(0);
    EXPECT_FALSE(scene.World->QueryRay({ { -20, 0, 0 }, 100, { 1, 0, 0 }, 0 }, hit, Anything, {}));
}

TEST(SeadZone_K, HoldsWhatTheOtherZoneHolds)
{
    TestScene scene;
    scene.AddBall({ 10, 0, 0 });
    scene.World->Update(0);
    SeadZone_K outer(*scene.World);
    outer.Extend({ 0, 0 }, { 20, 5 });
    EXPECT_EQ(outer.GetNodes().GetCount(), 1);
    {
        SeadZone_K inner(*scene.World);
        inner.Extend({ 0, 0 }, { 20, 5 });
        EXPECT_EQ(inner.GetNodes().GetCount(), 1);
        // Two zones may exist at the same time and a third ends the program. The death test runs
        // in a process of its own, so the two zones here aren't affected.
        EXPECT_DEATH(SeadZone_K third(*scene.World), "Trop de SeadZones");
    }
    // The larger area covers the first one again, yet the ball is still held only once.
    outer.Extend({ -50, -50 }, { 50, 50 });
    EXPECT_EQ(outer.GetNodes().GetCount(), 1);
}

TEST(WorldManager_K, GivesTheLowestFreeSlot)
{
    TestScene  scene;
    const auto load = [&](const char* name) {
        World_K& world = *static_cast<World_K*>(scene.NewResourceObject(K_NameCrc("World_K"), K_NameCrc(name)).GetObject());
        scene.Roots.push_back(world.GetHandle());
        world.Root = scene.NewNode();
        world.PostLoad3();
        return &world;
    };
    World_K* const first  = load("FIRST");
    World_K* const second = load("SECOND");
    // The scene's own world has slot 0, so FIRST gets 1 and SECOND gets 2. The lookup in small
    // letters works because K_NameCrc makes no difference between cases.
    EXPECT_EQ(gData.WorldMgr->FindWorld(K_NameCrc("second")), 2);
    EXPECT_EQ(second->GetRoot()->GetWorld(), second);

    // Kept from before the removal, to see that the node no longer refers to slot 1 after THIRD
    // has taken it.
    Node_K* const old = first->GetRoot();
    gData.WorldMgr->RemoveWorld(*first, false);
    EXPECT_EQ(gData.WorldMgr->FindWorld(K_NameCrc("FIRST")), -1);
    World_K* const third = load("THIRD");
    EXPECT_EQ(third->GetRoot()->WorldIndex, 1);
    EXPECT_EQ(old->GetWorld(), nullptr);
}

TEST(WorldManager_K, ARootsBrothersComeAndGoWithIt)
{
    TestScene     scene;
    Node_K&       root    = *scene.World->GetRoot();
    Node_K* const brother = scene.NewNode({ 10, 0, 0 });
    scene.AddBall({ 0, 0, 5 }, brother);
    // Linked by hand in both directions and not through a method, so the transform has to be
    // updated by hand too.
    root.NextBrother     = brother;
    brother->PrevBrother = &root;
    brother->UpdateTransform();

    gData.WorldMgr->RemoveWorld(*scene.World, false);
    gData.WorldMgr->AddWorld(*scene.World);
    // The ball hangs 5 along z from the brother at x 10, so the shot goes straight down through
    // (10, 0, 5). It hits only if adding the world also took in the root's brothers with their
    // sons.
    EXPECT_TRUE(scene.Shoot({ 10, 5, 5 }, { 10, -5, 5 }, Anything).Found);
    gData.WorldMgr->RemoveWorld(*scene.World, false);
    EXPECT_EQ(brother->FirstSon->WorldIndex, -1);
}

TEST(WorldManager_K, ANodeIsInOneWorldOnly)
{
    TestScene     scene;
    Node_K* const ball = scene.AddBall({ 5, 0, 0 });
    scene.World->Update(0);

    World_K& other = *scene.New<World_K>("World_K").Get();
    // A new world has no grids yet, and AddWorld needs them to file the nodes below the root.
    other.CollisionGrid.Init(2, 2, { -64, -64 }, { 64, 64 });
    other.DisplayGrid.Init(2, 2, { -64, -64 }, { 64, 64 });
    other.Root = scene.World->GetRoot();
    gData.WorldMgr->AddWorld(other);

    const Segment  ray{ {}, 20, { 1, 0, 0 }, 0 };
    CollisionHit_K hit;
    // The root was never removed from the first world. Adding it to the other one has to take its
    // nodes out of the first one's grid, or both rays would hit.
    EXPECT_EQ(ball->GetWorld(), &other);
    EXPECT_TRUE(other.QueryRay(ray, hit, { ~0u, 0 }, {}));
    EXPECT_FALSE(scene.World->QueryRay(ray, hit, { ~0u, 0 }, {}));
}

/// Leaves and a twig: what touches them hears of both.
class TestHedge : public TestBall {
public:
    // Adds one contact on each call, so the number of contacts tells how many hedges were asked.
    bool QuerySphereCastContacts(Node_K& node, ObjectDatas_K*, const Segment&, ContactList_K& contacts, CollisionMask,
                                 CollisionMask) override
    {
        Contact_K contact;
        contact.Node = &node;
        contacts.Add(contact);
        return true;
    }
    bool QueryClosestPoint(Node_K& node, ObjectDatas_K*, const Segment&, CurveHit_K& hit) override
    {
        hit.Node         = &node;
        return hit.Found = true;
    }
};

TEST(World_K, AsksAllWhoLieAlongAWayForTheirContactsAndCurves)
{
    TestScene scene;
    scene.RegisterClass<TestHedge>("TestHedge", "Object_K");
    for (const float x : { 5.0f, 10.0f, 90.0f })
        scene.AddNode({ x, 0, 0 })->Object = scene.New<TestHedge>("TestHedge").Get();
    scene.AddBall({ 15, 0, 0 });
    scene.World->Update(0);

    ContactList_K contacts;
    // On the first way lie the hedges at 5 and 10; the one at 90 is out of reach and the ball at
    // 15 adds no contact. The second way runs 60 to the side and meets nothing.
    for (const auto& [z, count] : { std::pair{ 0.0f, 2 }, { 60.0f, 0 } }) {
        const Segment way = Between({ 0, 0, z }, { 20, 0, z }, 1);
        SeadZone_K    zone(*scene.World);
        EXPECT_EQ(scene.World->QuerySphereCastContacts(way, contacts, Anything, {}), count > 0);
        EXPECT_EQ(contacts.GetCount(), count);
        EXPECT_EQ(scene.World->QuerySphereCastContactsInZone(zone, way, contacts, Anything, {}), count > 0);
        // The list is reused, so the count stays at 2 and doesn't grow to 4 only if each query
        // empties it first.
        EXPECT_EQ(contacts.GetCount(), count);
        CurveHit_K hit;
        EXPECT_EQ(scene.World->QueryClosestPoint(way, hit), count > 0);
    }
}
