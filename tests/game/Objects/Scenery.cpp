/*
 * Covers what surrounds the hero: plants that grow on the ground near the camera, solid bushes,
 * footprints, and lights that follow or colour him. The helpers gather the nodes currently in the
 * world and reduce them to names or places, so that tests can compare what is shown at different
 * moments. Most tests steer a hero through a course; the one on footprint spacing needs just a
 * session and feeds the manager directly.
 */
#include "Craft/Scenery.h"
#include "Craft/Attach.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/FootPrints_G.h"
#include "Objects/ProGroundMgr_G.h"
#include "Pieces/Greenery.h"
#include "Pieces/GroundCover.h"
#include "Pieces/Pickups.h"
#include "Pieces/Waypoints.h"
#include "Scene/Lights/LightData_K.h"
#include "Scene/Lights/Omni_K.h"
#include "Scene/World_K.h"
#include "game/Movement/Pushing.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

#include <set>

namespace {

/// The nodes in the world whose object is of that type.
std::vector<Node_K*> FindShown(const Pilot& pilot, GeometryType type)
{
    DynArray_K<Handle_K> handles;
    pilot.GetHero().GetNode()->GetWorld()->CollectNodesOfType(handles, type);
    std::vector<Node_K*> nodes;
    for (const Handle_K handle : handles)
        if (Node_K* const node = HandleTo<Node_K>(handle).Get(); !node->Flags.Has(NodeFlag::OutOfWorld))
            nodes.push_back(node);
    return nodes;
}

// Ground cover shows up as nodes with levels of detail, so these are collected first and then
// narrowed to one kind by the checksum of its name.
std::vector<Node_K*> FindPatches(const Pilot& pilot, const char* name)
{
    std::vector<Node_K*> nodes = FindShown(pilot, GeometryType::Lod);
    std::erase_if(nodes, [&](const Node_K* node) { return node->Object->GetNameId() != K_NameCrc(name); });
    return nodes;
}

// Keeps x and z only, in a set, so the order in which patches are found does not matter. Places
// are compared exactly, which works only if a patch returns to precisely the same coordinates.
std::set<std::pair<float, float>> PlacesOf(const std::vector<Node_K*>& nodes)
{
    std::set<std::pair<float, float>> places;
    for (const Node_K* node : nodes)
        places.emplace(node->GetWorldPosition().x, node->GetWorldPosition().z);
    return places;
}

// A print on the x axis that lives for 4 seconds, so distances between two prints are simply
// differences of x.
FootPrint PrintAt(float x, float maxAlpha = 1)
{
    FootPrint print;
    print.Position = { x, 0, 0 };
    print.Lifetime = 4;
    print.MaxAlpha = maxAlpha;
    return print;
}

}  // namespace

// The border between the two grounds runs along x 0. The test looks at the cover from the start,
// from far along the border and again on the way back, where the first places must reappear.
TEST(GroundCover, GrowsOnItsOwnGroundNearTheCameraAndAlwaysInTheSamePlaces)
{
    Course course;
    AddGroundCover(course);
    PutBlock(course, { -8, -1, -8 }, { 0, 0, 20 }, "MEADOW");
    PutBlock(course, { 0, -1, -8 }, { 8, 0, 20 }, "SHINGLE");
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.TakePicture("cover");

    const auto first = PlacesOf(FindPatches(pilot, "PROCEDURAL_1"));
    ASSERT_THAT(first, testing::Not(IsEmpty()));
    ASSERT_THAT(FindPatches(pilot, "PROCEDURAL_2"), testing::Not(IsEmpty()));
    EXPECT_THAT(FindPatches(pilot, "PROCEDURAL_3"), IsEmpty());
    for (const Node_K* const patch : FindPatches(pilot, "PROCEDURAL_1"))
        EXPECT_TRUE(ScriptMgr().GroundCover->IsCellOccupied(patch->GetWorldPosition()));

    pilot.WalkTo({ 0, 0, 12 });
    for (const auto& [name, side] : { std::pair{ "PROCEDURAL_1", -1.0f }, { "PROCEDURAL_2", 1.0f } })
        for (const Node_K* patch : FindPatches(pilot, name)) {
            const float distance = Vec3f::Distance(patch->GetWorldPosition(), pilot.GetEye());
            // Multiplying by the side folds both halves together: meadow patches must lie at x
            // -0.8 or less, shingle patches at 0.8 or more.
            EXPECT_GE(patch->GetWorldPosition().x * side, 0.8f) << "clear of the border";
            EXPECT_LT(distance, 4.55f);
            // Opacity falls from 1 at a distance of 3.375 to 0 at 4.5. At 4.05, for example, it is
            // 0.45 / 1.125 = 0.4.
            EXPECT_NEAR(patch->ObjectDatas->Color.w, std::min((4.5f - distance) / 1.125f, 1.0f), 0.05f);
        }

    pilot.WalkTo({ 0, 0, -4 });
    std::set<std::pair<float, float>> seenAgain;
    // The places are gathered frame by frame while he walks through the start, because he need not
    // stop where the first look was taken. The result may hold more places than the first, but
    // none of those may be lacking.
    pilot.Until(
        "come back", [&] { return pilot.GetPosition().z > 1; }, 10,
        [&] {
            pilot.Steer({ 0, 0, 1 });
            seenAgain.merge(PlacesOf(FindPatches(pilot, "PROCEDURAL_1")));
        });
    EXPECT_THAT(seenAgain, testing::IsSupersetOf(first));

    // Read before the release, since afterwards no patch is left to ask.
    const Vec3f place = FindPatches(pilot, "PROCEDURAL_1").front()->GetWorldPosition();
    ScriptMgr().GroundCover->ReleaseAll();
    pilot.Wait(0.1f);
    EXPECT_THAT(FindPatches(pilot, "PROCEDURAL_1"), IsEmpty());
    EXPECT_FALSE(ScriptMgr().GroundCover->IsCellOccupied(place));
}

// The run on unmown ground is the control: it shows that a patch would reach the slab there if
// mowing did not prevent it.
TEST(GroundCover, KeepsOffASlabWhereTheGroundAroundItIsMown)
{
    constexpr Vec3f slab{ 0.97f, 0, 1.99f };
    constexpr float radius = 0.2f, reachOfPatch = 0.7f;

    for (const bool isMown : { false, true }) {
        Course course;
        AddGroundCover(course);
        Shape ground = Shape().Use("MEADOW").Ground(
            8, 48, [](float, float) { return 0.0f; }, [](float, float) { return Vec4f{}; });
        // The function gives the signed distance to the slab's rim: -0.2 at its centre, 0 at the
        // edge and positive outside.
        if (isMown)
            Mow(ground, [&](float x, float z) { return std::hypot(x - slab.x, z - slab.z) - radius; });
        course.Build(ground);
        course.Build(Shape().Use("STONE").Cylinder(radius, radius, 0.01f), slab);
        Pilot pilot(course);
        WaitForPlay(pilot);

        const std::vector<Node_K*> patches      = FindPatches(pilot, "PROCEDURAL_1");
        const bool                 growsThrough = std::ranges::any_of(
                            patches, [&](const Node_K* patch) { return Vec3f::Distance(patch->GetWorldPosition(), slab) < reachOfPatch + radius; });
        EXPECT_THAT(patches, testing::Not(IsEmpty()));
        EXPECT_EQ(growsThrough, !isMown);
    }
}

// The bush is attached to a larger border shape, so its own collision has to survive the merging.
// He pushes against it for two seconds.
TEST(Bush, KeepsTheHeroOutOfItsLeavesAlsoInABorder)
{
    constexpr float radius = 0.2f;
    constexpr Vec3f place{ 0.1f, 0, 1 };

    Course course;
    PutLawn(course);
    Shape border = MakeSpire({ 1, 0, 0 }, 0.4f, 1);
    BuildInPlace(course, Attach(border, MakeBush(radius, 1), place));
    Pilot pilot(course);

    float nearest = 9;
    for (const float end = pilot.GetTime() + 2; pilot.GetTime() < end; nearest = std::min(nearest, pilot.GetDistanceTo(place))) {
        pilot.SteerTo(place);
        pilot.RunFrame();
    }
    EXPECT_GT(nearest, radius);
    // Proves that he really got to the bush; without it, a hero who never moved would pass the
    // check above.
    EXPECT_LT(nearest, 2 * radius);
}

// The bush's centre is 0.08 from the wall, and a pillar closes one side, so a falling hero could
// get wedged on the leaves. He is dropped from height 1 and has to reach the ground, whether he is
// steered nowhere, towards the pillar or towards the wall.
TEST(Bush, LetsNobodyStandOnItWhoComesDownBetweenWallAndPillar)
{
    constexpr float radius = 0.2f, wall = 1, fromWall = 0.08f, pillar = 0.18f, aside = 0.04f;

    Course course;
    PutLawn(course);
    PutBlock(course, { -2, 0, wall }, { 2, 0.7f, wall + 0.3f }, "BRICKS");
    PutBlock(course, { pillar, 0, wall - 0.2f }, { pillar + 0.2f, 1.2f, wall }, "BRICKS");
    course.Build(MakeBush(radius, 1), { 0, 0, wall - fromWall });
    Pilot pilot(course);

    for (const Vec3f& way : { Vec3f{}, Vec3f{ 1, 0, 0 }, Vec3f{ 0, 0, 1 } }) {
        pilot.GetMover().Teleport({ aside, 1, wall - 0.1f });
        Push(pilot, way, 2);
        EXPECT_LT(pilot.GetPosition().y, 0.05f) << way.x << ", " << way.z;
    }
}

// Only the strip from z 1 to 1.4 is muddy. Stopping at 0.9 must leave no prints, while walking on
// has to carry them past z 2, well onto the plaster beyond.
TEST(FootPrints, MuddyFeetMarkTheGroundForAWhile)
{
    Course course;
    PutBlock(course, { -2, -1, -2 }, { 2, 0, 1 }, "PLASTER");
    PutBlock(course, { -2, -1, 1 }, { 2, 0, 1.4f }, "MUD");
    PutBlock(course, { -2, -1, 1.4f }, { 2, 0, 4 }, "PLASTER");
    Pilot      pilot(course);
    const auto prints = [] { return ScriptMgr().FootPrints->GetPrints(); };

    pilot.WalkTo({ 0, 0, 0.9f });
    EXPECT_TRUE(prints().empty());
    pilot.WalkTo({ 0, 0, 2.5f });
    pilot.TakePicture("prints");
    ASSERT_GT(prints().size(), 4u);
    EXPECT_GT(prints().back().Position.z, 2);

    // He stands still, so no new prints are added while the old ones run out.
    pilot.Wait(4.5f);
    EXPECT_TRUE(prints().empty());
}

// The cases place a second print near a first one. At 0.04 it is refused and at 0.06 accepted, but
// an older first print, or a fainter one even at the same spot, no longer keeps it away.
TEST(FootPrints, OnlyAFreshOneKeepsOthersAway)
{
    const struct {
        float Distance, MaxAlpha, Age;
        bool  IsAdded;
    } cases[] = { { 0.04f, 1, 0, false }, { 0.06f, 1, 0, true }, { 0.04f, 1, 1.1f, true }, { 0, 0.6f, 0, true } };
    Session       session({});
    FootPrints_G& prints = *ScriptMgr().FootPrints.Get();

    for (const auto& each : cases) {
        prints.Clear();
        prints.AddPrint(PrintAt(0, each.MaxAlpha));
        prints.Update(each.Age);
        prints.AddPrint(PrintAt(each.Distance));
        EXPECT_EQ(prints.GetPrints().size(), each.IsAdded ? 2u : 1u) << each.Distance << " " << each.MaxAlpha << " " << each.Age;
    }

    // One more than the limit is added, each 1 apart so that none is refused for being too close;
    // the count must stay at the limit.
    prints.Clear();
    for (size_t i = 0; i <= FootPrints_G::MaxPrints; ++i)
        prints.AddPrint(PrintAt(static_cast<float>(i)));
    prints.Update(2);
    EXPECT_EQ(prints.GetPrints().size(), FootPrints_G::MaxPrints);
    // After 2 of its 4 seconds a print with full opacity has faded to half.
    EXPECT_EQ(prints.GetPrints()[0].Alpha, 0.5f);
}

TEST(Lights, TwoLampsFollowTheHeroAndReachNobodyElse)
{
    Course course;
    PutLawn(course);
    Pilot      pilot(course);
    const auto findLamps = [&] {
        std::vector<Node_K*> lamps = FindShown(pilot, GeometryType::Omni);
        // Lights that are switched off or not first choice also count as shown nodes, so they are
        // left out here.
        std::erase_if(lamps, [](const Node_K* node) {
            return !node->Object->Flags.HasAll({ ObjectFlag::FirstChoice, ObjectFlag::Enabled });
        });
        return lamps;
    };

    pilot.WalkTo({ 1, 0, 1 });
    pilot.Wait(0.5f);
    ASSERT_EQ(findLamps().size(), 2u);
    for (const Node_K* lamp : findLamps()) {
        const bool isBlack = lamp->Object->Flags.Has(ObjectFlag::CastsShadow);
        // One lamp keeps a distance of 6. The other is offset by 3, 1.8 and 1.5 along the axes,
        // which makes about 3.81.
        EXPECT_NEAR(Vec3f::Distance(lamp->GetWorldPosition(), pilot.GetPosition()), isBlack ? 6 : std::hypot(3.0f, 1.8f, 1.5f), 0.02f);
        EXPECT_FALSE(pilot.GetHero().GetNode()->Object->Flags.Has(lamp->Object->Flags & ObjectFlag::LightChannels));
    }

    pilot.Command("NoBackOmniInRtc");
    pilot.RunFrame();
    EXPECT_THAT(findLamps(), IsEmpty());
}

// Three volumes share one centre. The small blue one is added between two red ones, so neither
// taking the first nor taking the last would give the right answer.
TEST(Lights, TheSmallestVolumeLightsHimAndMarkedProps)
{
    constexpr Vec3f red{ 1, 0.2f, 0.1f }, blue{ 0.1f, 0.3f, 1 };
    Course          course;
    PutLawn(course);
    PutLightVolume(course, { 0, 0, 3 }, { 4, 1, 4 }, red);
    PutLightVolume(course, { 0, 0, 3 }, { 1, 1, 1 }, blue);
    PutLightVolume(course, { 0, 0, 3 }, { 3, 1, 3 }, red);
    PutCrate(course, { 0.35f, 0, 3.3f }).Define("VOLUMELIGHT");
    Pilot      pilot(course);
    // The light holds 0.7 of the volume's colour, so dividing gives back the value passed in.
    const auto colorOn = [](const Node_K* node) { return static_cast<const LightData_K*>(node->LightEnv)->LightColor / 0.7f; };

    // 1.2 from the centre: inside both red volumes, which reach 1.5 and 2, but outside the blue
    // one, which reaches 0.5.
    pilot.WalkTo({ 0, 0, 1.8f });
    pilot.Wait(0.3f);
    EXPECT_LT(Vec3f::Distance(colorOn(pilot.GetHero().GetNode().Get()), red), 0.01f);
    pilot.WalkTo({ 0, 0, 3 });
    pilot.Wait(0.3f);
    pilot.TakePicture("light");
    EXPECT_LT(Vec3f::Distance(colorOn(pilot.GetHero().GetNode().Get()), blue), 0.01f);
    EXPECT_LT(Vec3f::Distance(colorOn(pilot.Find("IT_CRATE")), blue), 0.01f);

    // Here he is outside all three. On the way he crossed red after blue, so red is the light that
    // has to remain.
    pilot.WalkTo({ 0, 0, 0 });
    pilot.Wait(0.3f);
    EXPECT_LT(Vec3f::Distance(colorOn(pilot.GetHero().GetNode().Get()), red), 0.01f) << "the last volume's light stays with him";
}
