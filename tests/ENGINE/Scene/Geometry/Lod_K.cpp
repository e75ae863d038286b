/*
 * Checks how a Lod_K picks its level and answers collision queries, and how a LodData_K carries
 * colour, ground light and shadow. TestLods builds the usual set of a node, its Lod_K and its
 * LodData_K, and the tests then set fields directly and call single methods. Where world positions
 * matter, World->Update(0) runs after the node is placed or scaled and before the query. Ground
 * state sits in a LodGroundRecord that fresh data doesn't have, so tests that need one create it
 * first.
 */
#include "Scene/Geometry/Lod_K.h"

#include "Rendering/DrawContext_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Geometry/LodData_K.h"
#include "TestScene.h"

#include <gtest/gtest.h>

namespace {

constexpr CollisionMask Shapes{ 0x2, HitKind::LodCylinder | HitKind::LodBox | HitKind::LodSphere };

// Node and Data refer to what the latest Add made. A test with two objects must take its
// references to the first before it adds the second.
struct TestLods : TestScene {
    TestLods()
    {
        RegisterClass<Lod_K>("Lod_K", "Object_K");
        RegisterClass<LodData_K>("LodData_K", "ObjectData_K");
    }
    Lod_K& Add(const Vec3f& place)
    {
        Node              = AddNode(place);
        Lod_K& lod        = *New<Lod_K>("Lod_K").Get();
        // In local units, and wide enough for the shapes added below, which reach out to 1.75.
        lod.BSphere       = { 0, 0, 0, 5 };
        Node->Object      = &lod;
        Data              = New<LodData_K>("LodData_K").Get();
        Node->ObjectDatas = Data;
        return lod;
    }
    Node_K*    Node = nullptr;
    LodData_K* Data = nullptr;
};

}  // namespace

TEST(DistanceFade, FadesNearFarAndCuts)
{
    struct Case {
        FadeDistances Fade;
        float         Distance, Expected;
    };
    // The full value is 0.8. FarCut drops it to 0 right behind its distance, while the fades take
    // one unit: half a unit past FarFade 20 leaves 0.4, and half a unit past NearFade 5 has
    // regained 0.4. Both limits of the far side are inclusive, so 10 and 20 still give 0.8.
    for (const Case& c : std::initializer_list<Case>{
             { {}, 1000, 0.8f },
             { { .FarCut = 10 }, 10, 0.8f },
             { { .FarCut = 10 }, 10.001f, 0 },
             { { .FarFade = 20 }, 20, 0.8f },
             { { .FarFade = 20 }, 20.5f, 0.4f },
             { { .FarFade = 20 }, 22, 0 },
             { { .NearFade = 5 }, 4, 0 },
             { { .NearFade = 5 }, 5.5f, 0.4f },
             { { .NearFade = 5 }, 7, 0.8f },
         })
        EXPECT_NEAR(K_DistanceFade(c.Fade, 1, 1, c.Distance, 0.8f), c.Expected, 1e-5f) << c.Distance;
}

TEST(Lod_K, ChoosesTheLevelByDistance)
{
    TestLods scene;
    Lod_K&   lod = scene.Add({});
    // The levels stay unfilled; the choice needs just their number and the distance.
    lod.SubObjects.SetSize(4);
    lod.LevelDistance = 10;
    scene.World->Update(0);
    DrawContext_K context;
    context.Node       = scene.Node;
    context.InvDTang   = 1;
    context.LodFactor  = 1;
    const auto levelAt = [&](float distance) {
        // The node stands at the origin, so z alone is the distance.
        context.CameraPosition = { 0, 0, distance, 1 };
        lod.Prepare(context, scene.Data);
        return context.LodLevel;
    };
    EXPECT_EQ(levelAt(9.9f), 0);
    EXPECT_EQ(levelAt(10), 1);
    EXPECT_EQ(levelAt(19.9f), 1);
    EXPECT_EQ(levelAt(20), 2);
    // The quotient of 1e19 fits no int, so it must be limited to the last level before it is
    // converted.
    EXPECT_EQ(levelAt(1e20f), 3);
    // Without the flag a distance of 40 would give the last level, 3.
    scene.Data->Flags.Set(DataFlag::FirstLevelOnly);
    EXPECT_EQ(levelAt(40), 0);
}

TEST(Lod_K, CountsItsBoxesAndForgetsItsBounds)
{
    TestLods scene;
    Lod_K&   lod = scene.Add({});
    for (const uint32_t flags : { 1u, 2u, 3u, 4u }) {
        ColBox_K box;
        box.Flags = flags;
        lod.Boxes.Add(box);
    }
    // One shared bit is enough: 1, 2 and 3 each have one in common with the mask 3, and 4 has
    // none.
    EXPECT_EQ(lod.CountBoxesByFlags(3, 0), 3);
    // Excluding bit 1 drops the boxes with flags 1 and 3, which leaves the one with 2.
    EXPECT_EQ(lod.CountBoxesByFlags(3, 1), 1);

    TestBall& level = *scene.New<TestBall>("TestBall").Get();
    lod.SubObjects.Add(LinkTo<Object_K>(&level));
    // Cleared first, so that the check below sees InvalidateBounds set it again. The call must
    // also reach the sub-objects.
    lod.Flags.Clear(ObjectFlag::NewBounds);
    lod.InvalidateBounds(scene.Data);
    EXPECT_TRUE(lod.Flags.Has(ObjectFlag::NewBounds) && level.Flags.Has(ObjectFlag::NewBounds));
}

TEST(Lod_K, IsHitByItsNearestShape)
{
    TestLods scene;
    Lod_K&   lod = scene.Add({ 20, 0, 0 });
    // Shapes are in local units, so the scale doubles them. The sphere then spans x = 18 to 22,
    // and the box, centred at 20 - 3 = 17 with a half size of 0.5, spans 16.5 to 17.5 and is met
    // first.
    scene.Node->SetScale(2);
    lod.Spheres.Add({ { 0, 0, 0, 1 }, 0x2, 7 });
    ColBox_K box = ColBox_K::FromSphere({ -1.5f, 0, 0, 0.25f });
    box.Flags    = 0x2;
    lod.Boxes.Add(box);
    scene.World->Update(0);

    CollisionHit_K hit;
    const Segment  ray{ { 0, 0, 0 }, 100, { 1, 0, 0 }, 0 };
    ASSERT_TRUE(scene.World->QueryRay(ray, hit, Shapes, {}));
    EXPECT_NEAR(hit.Distance, 16.5f, 1e-3f);
    EXPECT_EQ(hit.Kind, HitKind::LodBox);
    EXPECT_NEAR(hit.Normal.x, -1, 1e-4f);
    EXPECT_NEAR(hit.Point.x, 16.5f, 1e-3f);
    EXPECT_EQ(hit.Node, scene.Node);

    // With boxes left out the ray goes on to the sphere at 18.
    ASSERT_TRUE(scene.World->QueryRay(ray, hit, { 0x2, HitKind::LodSphere }, {}));
    EXPECT_NEAR(hit.Distance, 18, 1e-3f);
    // Both shapes carry flag 0x2. A mask without that bit misses them, and so does one that
    // excludes it.
    EXPECT_FALSE(scene.World->QueryRay(ray, hit, { 0x4, Shapes.Kinds }, {}));
    EXPECT_FALSE(scene.World->QueryRay(ray, hit, Shapes, { 0x2, 0 }));

    Segment cast = ray;
    cast.Radius  = 1;
    ASSERT_TRUE(scene.World->QuerySphereCast(cast, hit, { 0x2, HitKind::LodSphere }, {}));
    // The distance is that of the moving centre, which stops its radius of 1 before the surface at
    // 18.
    EXPECT_NEAR(hit.Distance, 17, 1e-3f);

    ContactList_K contacts;
    ASSERT_TRUE(scene.World->QuerySphere({ 20, 3, 0, 1.5f }, contacts, Shapes, {}));
    // The box is about 3.5 away from this centre, too far for a radius of 1.5, so the sphere gives
    // the single contact.
    ASSERT_EQ(contacts.GetCount(), 1);
    // Measured from the centre of the query to the surface, 3 - 2 = 1, and not the depth of the
    // overlap, which is 0.5.
    EXPECT_NEAR(contacts[0].Distance, 1, 1e-3f);
    EXPECT_NEAR(contacts[0].Normal.y, 1, 1e-3f);

    CollisionHit_K swept[4];
    // The asked flags decide here: the same resting sphere finds nothing with 0x2 alone and one
    // hit once Collectable is asked for too, though the shape's own flags stay the same.
    EXPECT_EQ(scene.World->QuerySweptSphere({ 20, 3, 0, 1.5f }, {}, 0, swept, Shapes, {}), 0);
    EXPECT_EQ(scene.World->QuerySweptSphere({ 20, 3, 0, 1.5f }, {}, 0, swept,
                                            { SurfaceFlag::Solid | SurfaceFlag::Collectable, Shapes.Kinds }, {}),
              1);

    // Copied before it is added, because a reference into the array could dangle when Add makes it
    // grow.
    lod.Spheres.Add(ColSphere_K(lod.Spheres[0]));
    EXPECT_EQ(lod.CountSpheresByFlags(SurfaceFlag::Solid, 0), 2);
    EXPECT_EQ(scene.Shoot({ 20, 9, 0 }, { 20, 0, 0 }, Shapes).Index, 0) << "the first of equal ones";

    scene.Data->Hide();
    EXPECT_FALSE(scene.World->QueryRay(ray, hit, Shapes, {}));
}

TEST(LodData_K, TakesTheGroundsLightInAFifthOfASecond)
{
    TestLods scene;
    scene.Add({});
    scene.Data->Ground = std::make_unique<LodGroundRecord>();
    const auto light   = [&](float red) {
        LightData_K* const data = scene.New<LightData_K>("LightData_K").Get();
        data->LightColor        = { red, 0, 0 };
        data->Direction         = { 0, -1, 0 };
        return data;
    };
    Node_K* const      ground = scene.AddNode({});
    LightData_K *const first = light(0), *const second = light(1), *const third = light(5);

    ground->LightEnv = first;
    // There is no earlier light to blend from, so the node takes the ground's light itself.
    scene.Data->UpdateGroundLight(*scene.Node, *ground, 0.05f);
    EXPECT_EQ(scene.Node->LightEnv, first);

    ground->LightEnv       = second;
    const float expected[] = { 0.25f, 0.5f, 0.75f, 1 };
    for (const float red : expected) {
        // Each step is a quarter of 0.2 seconds. The small excess makes sure that four of them
        // complete the change in spite of rounding.
        scene.Data->UpdateGroundLight(*scene.Node, *ground, 0.05001f);
        EXPECT_NEAR(scene.Data->Ground->Light.LightColor.x, red, 1e-3f);
        ground->LightEnv = third;  // waits for its turn
    }
    EXPECT_EQ(scene.Data->Ground->CurrentLight.Get(), second);
    // Only now does the waiting light start: half of the time leads halfway from 1 to 5, which is
    // 3.
    scene.Data->UpdateGroundLight(*scene.Node, *ground, 0.1f);
    EXPECT_NEAR(scene.Data->Ground->Light.LightColor.x, 3, 1e-3f);
}

TEST(LodData_K, EachNodeGetsItsOwn)
{
    TestLods scene;
    Lod_K&   lod = scene.Add({});
    lod.Flags.Set(ObjectFlag::DefaultAgent);
    LightData_K* const level = scene.New<LightData_K>("LightData_K").Get();
    // The same data twice, to see that the copy keeps the sharing: both entries must lead to one
    // new object, neither to the original nor to two copies.
    scene.Data->SubDatas     = { level, level };
    scene.Data->SetName(K_NameCrc("HERO"), true);
    lod.Datas = scene.Data;

    Node_K* const node = scene.AddNode({});
    node->Object       = &lod;
    node->Color        = { 1, 0, 0, 0.5f };
    node->InstanceDatas(false, false);
    auto* const copy = dynamic_cast<LodData_K*>(node->ObjectDatas);
    ASSERT_NE(copy, nullptr);
    EXPECT_NE(copy, scene.Data);
    EXPECT_EQ(copy->GetNameId(), K_NameCrc("HERO"));
    EXPECT_NE(copy->Ground, nullptr);
    ASSERT_EQ(copy->SubDatas.GetCount(), 2);
    EXPECT_NE(copy->SubDatas[0].Get(), level);
    EXPECT_EQ(copy->SubDatas[0].Get(), copy->SubDatas[1].Get());
    // The alpha comes from the node's colour and is handed down to the sub-datas.
    EXPECT_EQ(copy->SubDatas[0]->Color.w, 0.5f);
}

TEST(LodData_K, PassesOnOnlyTheChannelsThatAreSet)
{
    TestLods scene;
    scene.Add({});
    auto* const level = scene.New<LodData_K>("LodData_K").Get();
    level->Color      = { 1, 0, 0, 1 };
    scene.Data->SubDatas.Add(LinkTo<ObjectDatas_K>(level));

    scene.Data->SetAlpha(0.5f);
    EXPECT_EQ(level->Color.y, 0);
    EXPECT_EQ(level->Color.w, 0.5f);
    // Made different from the parent's 0.5, so that passing on the whole colour instead of just
    // RGB would show.
    level->Color.w = 0.25f;
    scene.Data->SetColorRGB({ 0, 1, 0 });
    EXPECT_EQ(level->Color.y, 1);
    EXPECT_EQ(level->Color.w, 0.25f);
}

TEST(LodData_K, ItsShadowFollowsTheNodeAboveTheGround)
{
    TestLods scene;
    scene.Add({ 1, 3, 0 });
    Node_K&    node = *scene.Node;
    LodData_K& data = *scene.Data;
    node.SetScale(2);
    scene.World->Update(0);
    data.UpdateShadow(node, {}, 1);  // knows of no ground
    data.Ground = std::make_unique<LodGroundRecord>();

    CollisionHit_K ground;
    ground.Point  = { 1, 1, 0, 1 };
    ground.Normal = { 0, 1, 0, 0 };
    ground.Node   = scene.World->GetRoot();
    // The ground lies 2 units below a node of scale 2, so the local point is at -1. The size of
    // 1.5 is divided by the same scale and gives 0.75.
    data.SetGround(node, { 1, 3, 0 }, ground, 1.5f);
    EXPECT_TRUE(data.Ground->LocalPoint.IsEqual({ 0, -1, 0 }));
    EXPECT_FLOAT_EQ(data.Ground->ShadowScale, 1.5f * 0.6f) << "two units up";
    EXPECT_FLOAT_EQ(data.Ground->ShadowSize, 0.75f);

    node.SetWorldPosition({ 1, 9, 0 });
    scene.World->Update(0);
    data.RefreshLocalPoint(node, {});
    EXPECT_TRUE(data.Ground->LocalPoint.IsEqual({ 0, -1, 0 })) << "it has no light from there";
    data.Flags.Set(DataFlag::GroundLit);
    // From y = 9 down to 1 are 8 units, or 4 in local ones. The shadow's scale doesn't follow
    // until UpdateShadow is called.
    data.RefreshLocalPoint(node, {});
    EXPECT_TRUE(data.Ground->LocalPoint.IsEqual({ 0, -4, 0 }));
    EXPECT_FLOAT_EQ(data.Ground->ShadowScale, 1.5f * 0.6f);
    // Eight units up the factor has sunk from 0.6 to 0.5.
    data.UpdateShadow(node, { 1, 9, 0 }, 1.5f);
    EXPECT_FLOAT_EQ(data.Ground->ShadowScale, 0.75f);

    data.Ground->Entries.Clear();
    // This place is right on the ground and would enlarge the shadow, but without entries the old
    // scale has to stay.
    data.UpdateShadow(node, { 1, 1, 0 }, 1.5f);
    EXPECT_FLOAT_EQ(data.Ground->ShadowScale, 0.75f) << "nothing lies under it";
}

TEST(LodData_K, TakesALightAtOnceUnlessItKeepsItsOwn)
{
    TestLods scene;
    scene.Add({});
    LightData_K* const lamp = scene.New<LightData_K>("LightData_K").Get();
    scene.Roots.push_back(lamp->GetHandle());
    scene.Data->SetCurrentLight(lamp);  // has no room for it
    for (const bool keeps : { false, true }) {
        // A new record for each round; otherwise the lamp from the first round would still be
        // there in the second.
        scene.Data->Ground             = std::make_unique<LodGroundRecord>();
        scene.Data->Ground->KeepsLight = keeps;
        scene.Data->SetCurrentLight(lamp);
        EXPECT_EQ(scene.Data->Ground->CurrentLight.Get(), keeps ? nullptr : lamp);
    }
}

TEST(LodData_K, WhoTakesTheGroundOfAnotherStandsOnIt)
{
    TestLods scene;
    scene.Add({ 5, 2, 0 });
    Node_K&            source = *scene.Node;
    LodData_K&         from   = *scene.Data;
    LightData_K* const lamp   = scene.New<LightData_K>("LightData_K").Get();
    scene.Add({ -3, 0, 7 });
    Node_K&    target = *scene.Node;
    LodData_K& to     = *scene.Data;
    target.SetScale(2);
    scene.World->Update(0);
    // Both sides need their record before the copy.
    for (LodData_K* const data : { &from, &to })
        data->Ground = std::make_unique<LodGroundRecord>();

    CollisionHit_K ground;
    ground.Point  = { 5, 1, 0, 1 };
    ground.Normal = { 0, 0.8f, 0.6f, 0 };
    ground.Node   = scene.World->GetRoot();
    from.SetGround(source, { 5, 2, 0 }, ground, 1);
    from.Flags.Set({ DataFlag::GroundLit, DataFlag::GroundShadow });
    from.SetCurrentLight(lamp);
    source.LightEnv = lamp;

    // Moves the target to the ground point itself, not to the source's place one unit above it.
    // That makes its local point zero, whatever its scale.
    LodData_K::CopyGroundTo(source, target);
    EXPECT_TRUE(target.GetWorldPosition().IsEqual({ 5, 1, 0 }));
    EXPECT_TRUE(to.Ground->LocalPoint.IsEqual({})) << "it lies at its feet";
    EXPECT_TRUE(to.Ground->WorldPoint.IsEqual({ 5, 1, 0 }));
    EXPECT_TRUE(to.Ground->Normal.IsEqual({ 0, 0.8f, 0.6f }));
    // Taken over as they are, without regard to the target's scale of 2.
    EXPECT_EQ(to.Ground->ShadowSize, from.Ground->ShadowSize);
    EXPECT_EQ(to.Ground->ShadowScale, from.Ground->ShadowScale);
    ASSERT_EQ(to.Ground->Entries.GetCount(), 1);
    EXPECT_EQ(to.Ground->Entries[0].Node.Get(), scene.World->GetRoot());
    EXPECT_TRUE(target.Flags.Has(NodeFlag::LitByGround) && to.Flags.HasAll({ DataFlag::GroundLit, DataFlag::GroundShadow }));
    EXPECT_TRUE(target.LightEnv == lamp && to.Ground->CurrentLight.Get() == lamp);
}
