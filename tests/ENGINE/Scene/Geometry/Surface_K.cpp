/*
 * Makes a small hilly surface from a height formula, writes it with its materials as records,
 * reads it back through the engine and checks collision, shape, texture flow and loading. The
 * fixture writes the materials first; a test then describes a surface, has it loaded and, where it
 * casts or collects, places it in the scene. The formula gives both the vertices and the expected
 * values, so the tolerances cover the difference between it and the curved patches with their
 * grids. Two tests alter the stored bytes to see what the loader does with them.
 */
#include "Scene/Geometry/Surface_K.h"

#include "Collision/CurveHit_K.h"
#include "Collision/QueryShapes.h"
#include "Scene/Geometry/Mesh_K.h"
#include "Scene/Geometry/RotShape_K.h"
#include "Scene/Geometry/SurfaceDatas_K.h"
#include "TestRecords.h"
#include "TestScene.h"
#include "Writer/Material.h"
#include "Writer/MaterialAnim.h"
#include "Writer/Surface.h"

#include <gtest/gtest.h>

namespace {

// The first member picks materials by their collision bits. The second adds kinds that are passed
// over otherwise: with 0 there, a ray goes through a fence.
constexpr CollisionMask Everything{ ~0u, HitKind::WallCurve };
// Separate bits, because they serve both as a material's collision word and as a mask.
constexpr uint32_t      Grass = 1, Ice = 2;

// Stays between -2.5 and 2.5, with slopes of at most 1.5 * 0.3 = 0.45 along x and 0.25 along z.
// The tests lean on both limits: at y = 8 a ray is clear of the hills, and the normals stay steep.
float HeightAt(float x, float z)
{
    return 1.5f * std::sin(x * 0.3f) + std::cos(z * 0.25f);
}

/// Hills of 24 x 24 units around the origin, in 6 x 6 patches; ice on the left.
writer::Surface MakeHills()
{
    writer::Surface hills;
    hills.Columns = hills.Rows = 6;
    // Corner 0 lies at -12, 3 at 0 and 6 at 12, so the border between the materials is x = 0.
    hills.Place                = [](float column, float row) {
        const float x = column * 4 - 12, z = row * 4 - 12;
        return Vec3f{ x, HeightAt(x, z), z };
    };
    hills.Material = [](int column, int) { return column < 3 ? "ICE" : "GRASS"; };
    return hills;
}

class SurfaceTest : public testing::Test {
protected:
    SurfaceTest()
    {
        Scene.RegisterClass<Surface_K>("Surface_K", "Points_K");
        Scene.RegisterClass<SurfaceDatas_K>("SurfaceDatas_K", "PointsData_K");
        Scene.RegisterClass<Material_K>("Material_K", "BaseObject_K");
        // A surface names an animation, the animation names a material, and the material's
        // CollisionWord comes back in the Flags of a hit: "ICE" leads through "ICE_MATERIAL" to 2.
        for (const auto& [name, flags] : { std::pair("GRASS", Grass), std::pair("ICE", Ice) }) {
            writer::Material material;
            material.CollisionWord = flags;
            writer::AddMaterial(File, std::string(name) + "_MATERIAL", material);
            writer::MaterialAnim anim;
            anim.Material = std::string(name) + "_MATERIAL";
            writer::AddMaterialAnim(File, name, anim);
        }
    }

    // Writes under a fixed name, so a test calls it once, after the records that the surface
    // refers to. An empty string from LoadRecords means that there was no error.
    Surface_K& Load(const writer::Surface& surface)
    {
        writer::AddSurface(File, "SURFACE", surface);
        EXPECT_EQ(LoadRecords(Scene, File), "");
        return *dynamic_cast<Surface_K*>(Scene.FindResource(K_NameCrc("SURFACE")).GetObject());
    }

    TestScene       Scene;
    writer::BigFile File;
};

}  // namespace

TEST_F(SurfaceTest, RaysMeetThePatchesWithAndWithoutCells)
{
    Surface_K& hills = Load(MakeHills());
    ASSERT_TRUE(hills.CollisionTree);
    constexpr float scale = 1.5f;
    Scene.Place(hills, { 3, 1, 0 }, scale);
    // The pass with cells has to come first, since releasing them isn't undone. Both passes shoot
    // the same 11 x 11 rays and are held to the same results.
    for (const bool hasCells : { true, false }) {
        if (!hasCells)
            hills.ReleaseCollisionData();
        for (float z = -11.5f; z < 12; z += 2.3f)
            for (float x = -11.5f; x < 12; x += 2.3f) {
                const Vec3f          target{ 3 + scale * x, 1 + scale * HeightAt(x, z), scale * z };
                const Vec3f          from = target + Vec3f{ 2, 9, -3 };  // never along the axes
                // The segment runs past the target by a fifth of the way to it, so a patch that
                // lies slightly below the formula is still met.
                const CollisionHit_K hit  = Scene.Shoot(from, target + (target - from) * 0.2f, Everything);
                ASSERT_TRUE(hit.Found) << x << ' ' << z;
                EXPECT_LT(Vec3f::Distance(hit.Point.ToVec3(), target), 0.35f);
                // The hills stand at x = 3, so the border at 0 in their own space is at 3 in the
                // world, whatever the scale.
                EXPECT_EQ(hit.Flags, hit.Point.x < 3 ? Ice : Grass);
                // With slopes of 0.45 and 0.25 at most, the y of the true normal is at least 1 /
                // sqrt(1.265), about 0.89. The uniform scale doesn't change that.
                EXPECT_GT(hit.Normal.y, 0.6f);
            }
    }
    EXPECT_FALSE(Scene.Shoot({ 0, -20, 0 }, { 0, 20, 0 }, Everything).Found) << "from below there is nothing";
    // World x = 12 is (12 - 3) / 1.5 = 6 on the hills, which is grass. A mask of ice alone finds
    // nothing there, and neither does a ray that is told to leave out patches.
    EXPECT_FALSE(Scene.Shoot({ 12, 20, 0 }, { 12, -20, 0 }, { Ice, 0 }).Found);
    EXPECT_FALSE(Scene.Shoot({ 12, 20, 0 }, { 12, -20, 0 }, Everything, { 0, HitKind::Patch }).Found);
}

TEST_F(SurfaceTest, BallsRestWhereTheyStop)
{
    Scene.Place(Load(MakeHills()));
    for (float x = -10; x < 10; x += 1.7f) {
        Segment drop;
        drop.Set({ x, 20, x * 0.6f }, { x, -20, x * 0.6f });
        drop.Radius = 0.7f;
        CollisionHit_K hit;
        ASSERT_TRUE(Scene.World->QuerySphereCast(drop, hit, Everything, {}));
        // Distance is how far the centre came down from y = 20.
        const float stop = 20 - hit.Distance;
        // On a slope the centre is a little more than the radius of 0.7 above the ground; the 0.1
        // less is for patches that differ from the formula.
        EXPECT_GT(stop, HeightAt(x, x * 0.6f) + 0.6f);
        // The cast and the overlap test have to agree on where the ground is: 0.05 below the stop
        // the ball touches it, 0.05 above the stop it touches nothing.
        for (const float deeper : { 0.05f, -0.05f }) {
            ContactList_K contacts;
            Scene.World->QuerySphere({ x, stop - deeper, x * 0.6f, 0.7f }, contacts, Everything, {});
            EXPECT_EQ(contacts.IsEmpty(), deeper < 0) << x;
        }
    }
}

TEST_F(SurfaceTest, BodiesGetTheTrianglesOfWhereItIsNow)
{
    Surface_K& hills   = Load(MakeHills());
    Node_K&    node    = Scene.Place(hills);
    // Collects the faces near a ball of radius 1 in world space. The bound on their centres shows
    // whether faces from elsewhere on the hills slip in.
    const auto collect = [&](const Vec3f& at) {
        DynArray_K<QueryFace> faces;
        hills.CollectTriangles(node, nullptr, { at.x, at.y, at.z, 1 }, faces, {}, {});
        for (const QueryFace& face : faces)
            EXPECT_LT(Vec3f::Distance(face.Face.Centroid, at), 4);
        return faces.GetCount();
    };
    const Vec3f place{ 1, HeightAt(1, 1) + 0.5f, 1 };
    const int   count = collect(place);
    EXPECT_GT(count, 0);
    EXPECT_EQ(collect(place), count) << "the same from the cache";
    // Faces kept from the earlier calls must not be used once the hills have moved: the old place
    // has to give none, and the place 30 higher the same number. The new position counts only
    // after the transform is marked and updated.
    node.SetPosition({ 0, 30, 0 });
    node.InvalidateTransform();
    node.UpdateTransform();
    EXPECT_EQ(collect(place), 0);
    EXPECT_EQ(collect(place + Vec3f{ 0, 30, 0 }), count);
}

TEST_F(SurfaceTest, FencesStopWhoAsksForThemAndLedgesCanBeHeld)
{
    writer::Surface hills = MakeHills();
    for (int column = 0; column < 6; ++column)
        hills.Walls.push_back({ column, 3, true });  // along z = 0
    hills.Ledges       = { { 2, 4, true } };         // from x = -4 to 0 at z = 4
    Surface_K& surface = Load(hills);
    Scene.Place(surface);

    // At y = 8 the rays and balls are well above the hills, so the fence is what they meet. The
    // places are near both ends of its -12 to 12 and near its middle.
    for (const float x : { -11.0f, -0.5f, 11.5f }) {
        const Vec3f          from{ x, 8, -3 }, to{ x, 8, 3 };
        const CollisionHit_K hit = Scene.Shoot(from, to, Everything);
        ASSERT_TRUE(hit.Found) << x;
        EXPECT_EQ(hit.Kind, HitKind::WallCurve);
        EXPECT_NEAR(hit.Point.z, 0, 0.01f);
        EXPECT_FALSE(Scene.Shoot(from, to, { ~0u, 0 }).Found);

        Segment roll;
        roll.Set(from, to);
        roll.Radius = 0.5f;
        CollisionHit_K stop;
        ASSERT_TRUE(Scene.World->QuerySphereCast(roll, stop, Everything, {}));
        // From z = -3 the centre goes 3 - 0.5 = 2.5 until the ball's side touches the fence.
        EXPECT_NEAR(stop.Distance, 2.5f, 0.02f);
        ContactList_K contacts;
        // The centre is 0.4 from the fence and the radius 0.5, so they overlap by 0.1.
        EXPECT_TRUE(Scene.World->QuerySphere({ x, 8, -0.4f, 0.5f }, contacts, Everything, {}));
    }
    EXPECT_FALSE(Scene.Shoot({ 14, 8, -3 }, { 14, 8, 3 }, Everything).Found) << "beside the fence";

    // A hand that reaches over the ledge
    const Mat4x4 here;
    Vec3f        middle;
    const float  length = surface.GetSplineLengthAt(here, 0, 1, nullptr);
    // Turns a length along the curve into a parameter from 0 to 1 and gives the point there as
    // well. A length beyond the end stays at 1.
    EXPECT_NEAR(surface.GetSplineParameterAt(here, 0, length / 2, &middle), 0.5f, 0.03f);
    EXPECT_EQ(surface.GetSplineParameterAt(here, 0, length * 2, &middle), 1);
    // The call with twice the length was handed the same variable, so the middle is fetched anew.
    surface.GetSplineParameterAt(here, 0, length / 2, &middle);
    Segment reach;
    reach.Set(middle + Vec3f{ 0, 0, -1 }, middle + Vec3f{ 0, 0, 1 });
    CurveHit_K hold;
    // The surface's node is the root's only son. The reach is 2 long and crosses the ledge
    // halfway, at the ledge's own middle: hence a distance of 1 and a parameter of 0.5.
    ASSERT_TRUE(surface.QueryClosestPoint(*Scene.World->GetRoot()->FirstSon, nullptr, reach, hold));
    EXPECT_NEAR(hold.Distance, 1, 0.03f);
    EXPECT_NEAR(hold.Param, 0.5f, 0.03f);
}

TEST_F(SurfaceTest, ShapeFollowsItsFunction)
{
    Surface_K& hills = Load(MakeHills());
    for (int patch = 0; patch < hills.Patches.GetCount(); ++patch)
        for (const Vec2f& uv : { Vec2f{ 0, 0 }, Vec2f{ 1, 0 }, Vec2f{ 0.3f, 0.8f }, Vec2f{ 1, 1 } }) {
            // Patches are numbered row by row, with u along the columns and v along the rows.
            // Patch 7 is column 1, row 1, so u = 0.3, v = 0.8 there means x = 1.3 * 4 - 12 = -6.8
            // and z = 1.8 * 4 - 12 = -4.8.
            const float x = (static_cast<float>(patch % 6) + uv.x) * 4 - 12, z = (static_cast<float>(patch / 6) + uv.y) * 4 - 12;
            Vec3f       alongU, alongV;
            const Vec3f point = hills.EvaluatePatch(patch, uv, &alongU, &alongV);
            EXPECT_LT(Vec3f::Distance(point, { x, HeightAt(x, z), z }), 0.15f);
            // The tangents are for a whole unit of u or v, and a patch is 4 units wide.
            EXPECT_NEAR(alongU.x, 4, 0.1f);
            EXPECT_NEAR(alongV.z, 4, 0.1f);
            EXPECT_LT(Vec3f::Distance(hills.GetPatchPoint(patch, uv), point), 0.25f);
        }
    constexpr int            quads = 4, count = (quads + 1) * (quads + 1);
    std::array<Vec3f, count> points;
    std::array<Vec2f, count> texCoords;
    ASSERT_EQ(hills.TessellatePatch(quads, 7, points, texCoords), count);
    // The points come row by row, 5 to a row: 8 is column 3 of row 1, so u = 0.75 and v = 0.25,
    // and 24 is the last corner.
    for (const int i : { 0, 8, 24 }) {
        const Vec2f uv{ static_cast<float>(i % (quads + 1)) / quads, static_cast<float>(i / (quads + 1)) / quads };
        Vec3f       alongU, alongV;
        EXPECT_LT(Vec3f::Distance(points[static_cast<size_t>(i)], hills.EvaluatePatch(7, uv, &alongU, &alongV)), 0.01f) << i;
    }
    std::array<Vec3f, 8> corners;
    ASSERT_EQ(hills.GetOuterCorners(corners), 4);
    EXPECT_NEAR(corners[0].x, -12, 0.01f);
    EXPECT_NEAR(corners[3].z, 12, 0.01f);
    // A span that is too short gets as many corners as fit.
    EXPECT_EQ(hills.GetOuterCorners(std::span(corners).first(2)), 2);

    // The point of a quad's triangle leads back to the place on the patch.
    const PatchGrid grid = hills.GetPatchCache(7);
    const int       n    = grid.GetQuads();
    for (const Vec2f& uv : { Vec2f{ 0.4f, 0.5f }, Vec2f{ 0.62f, 0.6f } }) {
        const int   column = static_cast<int>(uv.x * static_cast<float>(n)), row = static_cast<int>(uv.y * static_cast<float>(n));
        const Vec3f right = grid.GetPoint(row, column + 1), below = grid.GetPoint(row + 1, column);
        // The diagonal from right to below parts the cell where the two fractions add up to 1.
        // Below that sum the point is in the triangle with the cell's first corner.
        const bool  isLower =
            uv.x * static_cast<float>(n) - static_cast<float>(column) + uv.y * static_cast<float>(n) - static_cast<float>(row) < 1;
        const Vec3f point = hills.GetPatchPoint(7, uv);
        const Vec2f back  = isLower ? K_CellPointToPatchUV(point, grid.GetPoint(row, column), below, right, n, row, column, true)
                                    : K_CellPointToPatchUV(point, right, below, grid.GetPoint(row + 1, column + 1), n, row, column, false);
        EXPECT_NEAR(back.x, uv.x, 1e-3f);
        EXPECT_NEAR(back.y, uv.y, 1e-3f);
    }
}

TEST_F(SurfaceTest, RefusesIndicesThatLeadNowhere)
{
    writer::Surface plane = MakeHills();
    plane.Columns = plane.Rows   = 1;
    const writer::Record& sound  = writer::AddSurface(File, "SURFACE", plane);
    // With 4 corners and 8 controls of 12 bytes each, patch comes to 172 and edges to 352.
    const size_t          points = 4 + 8, patch = 4 + points * 12 + 3 * 4 + 2 * 4 + 4, edges = patch + 176 + 4;
    for (const size_t place : { patch + 4, edges, edges + 6 }) {  // an edge, a point, a control
        std::vector<std::byte> bytes = sound.Data.Bytes;
        // Sets the second byte of an index, which in little-endian order makes it 16384 or more,
        // far beyond what one patch has. The bytes are copied anew for each place, so one bad
        // index is tried at a time.
        bytes[place + 1]             = std::byte{ 0x40 };
        Surface_K    surface;
        ReadCursor_K cursor(bytes);
        surface.Load(cursor);
        EXPECT_TRUE(cursor.Failed()) << place;
    }
}

TEST_F(SurfaceTest, DoesWithoutCellsThatDontFit)
{
    writer::AddSurface(File, "SURFACE", MakeHills());
    // Load can't be used here, as the record has to change between writing and reading. Flipping
    // the lowest bit makes 37 of the 36 patches.
    File.Records.back().Data.Bytes[File.Records.back().Data.GetSize() - 4] ^= std::byte{ 1 };  // the number of patches that they know
    EXPECT_EQ(LoadRecords(Scene, File), "");
    auto& hills = *dynamic_cast<Surface_K*>(Scene.FindResource(K_NameCrc("SURFACE")).GetObject());
    EXPECT_FALSE(hills.CollisionTree);
    Scene.Place(hills);
    EXPECT_TRUE(Scene.Shoot({ 5, 20, 5 }, { 5.1f, -20, 5 }, Everything).Found);
}

TEST_F(SurfaceTest, FlowsAsItsTextureMoves)
{
    writer::MaterialAnim river;
    river.Material = "ICE_MATERIAL";
    river.Length   = 2;
    // The offset grows by 1 in 2 seconds, half a texture a second. Over a patch 4 units wide that
    // is 2 units a second, and a growing offset slides the picture towards -x: hence the -2 below.
    river.Offset   = { { 0, {} }, { 2, { 1, 0, 0, 0 } } };
    writer::AddMaterialAnim(File, "RIVER", river);
    writer::Surface plain;
    plain.Columns      = 2;
    plain.Place        = [](float column, float row) { return Vec3f{ column * 4, 0, row * 4 }; };
    plain.Material     = [](int column, int) { return column == 0 ? "RIVER" : "GRASS"; };
    Surface_K& surface = Load(plain);
    Vec3f      flow;
    ASSERT_TRUE(surface.GetUVFlowDirection(0, &flow));
    EXPECT_TRUE(flow.IsEqual({ -2, 0, 0 })) << flow.x << ' ' << flow.y << ' ' << flow.z;
    EXPECT_FALSE(surface.GetUVFlowDirection(1, &flow));
    // With equal coordinates at the corners, u grows in no direction, so the flow can't be turned
    // into one in space.
    std::fill(surface.TexCoords.begin(), surface.TexCoords.end(), Vec2f());
    EXPECT_FALSE(surface.GetUVFlowDirection(0, &flow)) << "the texture has no direction there";
}

TEST(Points_K, CountTheNormalsThatTheirClassHas)
{
    Surface_K surface;
    Mesh_K    mesh;
    surface.Normals.SetSize(3);
    mesh.Normals.SetSize(5);
    const RotShape_K leaves;
    const struct {
        const Points_K& Points;
        int             Count;
    } cases[] = { { leaves, 0 }, { surface, 3 }, { mesh, 5 } };
    // The count is asked through the base class but has to come from the derived one. The sizes
    // differ so that a mix-up would show.
    for (const auto& c : cases)
        EXPECT_EQ(c.Points.GetNormalCount(), c.Count);
}
