/*
 * Builds meshes with the writer, loads them and checks what rays, balls and box queries find in
 * them. MeshTest puts two materials into the file before a test adds its mesh, so that parts can
 * refer to them by name; Load then reads everything into the scene and Place hangs a mesh on a
 * node. MakeGround follows a formula that the tests repeat to get the expected heights. Further
 * tests damage the bytes of a mesh, look for silhouette edges, and run the way from a packed file
 * to a hit without the fixture.
 */
#include "Scene/Geometry/Mesh_K.h"

#include "Collision/QueryShapes.h"
#include "Resources/StreamFile_K.h"
#include "Scene/Geometry/MeshData_K.h"
#include "TestBigFiles.h"
#include "TestRecords.h"
#include "TestScene.h"
#include "Writer/Material.h"
#include "Writer/Mesh.h"

#include <gtest/gtest.h>

#include <array>

namespace {

// Triangles aren't named here, yet the queries with these kinds find them too, and with no kinds
// at all the mesh is skipped.
constexpr CollisionMask Everything{ ~0u, HitKind::MeshCylinder | HitKind::MeshBox | HitKind::MeshSphere };
constexpr uint32_t      Grass = 1, Ice = 2;

// The corners must run so that (b - a) x (c - a) points to the visible side. Both triangles, 0 1 2
// and 0 2 3, keep that order.
writer::Mesh& AddQuad(writer::Mesh& mesh, int part, const Vec3f& a, const Vec3f& b, const Vec3f& c, const Vec3f& d)
{
    // Taken before the corners are added, since the indices of a part count through all vertices
    // of the mesh.
    const auto first = static_cast<uint32_t>(mesh.Vertices.size());
    for (const Vec3f& corner : { a, b, c, d })
        mesh.Vertices.push_back({ corner, (b - a).Cross(c - a).Normalize(), {} });
    auto& indices = mesh.Parts[part].Indices;
    for (const uint32_t corner : { 0, 1, 2, 0, 2, 3 })
        indices.push_back(first + corner);
    return mesh;
}

/// Rolling ground of 20 x 20 units, half grass, half ice.
writer::Mesh MakeGround()
{
    writer::Mesh mesh;
    mesh.IsDrawn  = false;
    mesh.Parts    = { { "GRASS", {} }, { "ICE", {} } };
    const auto at = [](int x, int z) {
        const auto fx = static_cast<float>(x), fz = static_cast<float>(z);
        return Vec3f{ fx, std::sin(fx * 0.7f) + std::cos(fz * 0.5f), fz };
    };
    // 400 quads, each with four vertices of its own. Going along z first and then along x makes
    // the normals point up.
    for (int z = -10; z < 10; ++z)
        for (int x = -10; x < 10; ++x)
            AddQuad(mesh, x < 0 ? 0 : 1, at(x, z), at(x, z + 1), at(x + 1, z + 1), at(x + 1, z));
    return mesh;
}

class MeshTest : public testing::Test {
protected:
    MeshTest()
    {
        Scene.RegisterClass<Mesh_K>("Mesh_K", "Points_K");
        Scene.RegisterClass<MeshData_K>("MeshData_K", "PointsData_K");
        Scene.RegisterClass<Material_K>("Material_K", "BaseObject_K");
        // The collision words come back as the flags of a hit, which is how the tests tell the
        // materials apart.
        AddMaterial("GRASS", Grass);
        AddMaterial("ICE", Ice);
    }

    void AddMaterial(const char* name, uint32_t collisionWord)
    {
        writer::Material material;
        material.CollisionWord = collisionWord;
        writer::AddMaterial(File, name, material);
    }

    void Load()
    {
        EXPECT_EQ(LoadRecords(Scene, File), "");
        // A later Load would otherwise read the same records again.
        File.Records.clear();
    }

    Node_K& Place(const char* mesh, const Vec3f& at, float scale = 1)
    {
        return Scene.Place(dynamic_cast<Mesh_K&>(*Scene.FindResource(K_NameCrc(mesh)).GetObject()), at, scale);
    }

    TestScene       Scene;
    writer::BigFile File;
};

}  // namespace

TEST_F(MeshTest, RaysMeetItsTrianglesWhereTheyAre)
{
    writer::AddMesh(File, "GROUND", MakeGround());
    Load();
    constexpr float scale  = 2;
    Node_K&         ground = Place("GROUND", { 10, 5, 0 }, scale);

    for (const Vec2f& at : { Vec2f{ -7.3f, 2.2f }, Vec2f{ 3.1f, -8.8f }, Vec2f{ 0.2f, 0.9f }, Vec2f{ 9.9f, 9.9f } }) {
        // The node's scale and place applied by hand: -7.3 becomes 10 - 14.6 = -4.6, over the
        // grass.
        const Vec3f          place{ 10 + at.x * scale, 50, at.y * scale };
        const CollisionHit_K hit = Scene.Shoot(place, { place.x, -50, place.z }, Everything);
        ASSERT_TRUE(hit.Found) << at.x << ' ' << at.y;
        // Flat triangles cut the corners of the curve, and the error grows with the scale.
        EXPECT_NEAR(hit.Point.y, 5 + scale * (std::sin(at.x * 0.7f) + std::cos(at.y * 0.5f)), 0.2f * scale);
        EXPECT_NEAR(hit.Distance, 50 - hit.Point.y, 1e-3f);
        EXPECT_EQ(hit.Flags, at.x < 0 ? Grass : Ice);
        EXPECT_EQ(hit.Kind, HitKind::Triangle);
        EXPECT_EQ(hit.Node, &ground);
        EXPECT_GT(hit.Normal.y, 0.5f);
    }
    // The triangles have one side, and this ray meets their backs.
    EXPECT_FALSE(Scene.Shoot({ 0, -50, 0 }, { 0, 50, 0 }, Everything).Found) << "from below there is nothing";
    // x = 4 is -3 within the mesh, so this ray and the next two stand over grass.
    EXPECT_FALSE(Scene.Shoot({ 4, 50, 4 }, { 4, -50, 4 }, { Ice, Everything.Kinds }).Found) << "grass isn't wanted";
    EXPECT_FALSE(Scene.Shoot({ 4, 50, 4 }, { 4, -50, 4 }, Everything, { Grass, 0 }).Found) << "grass is excluded";
    EXPECT_FALSE(Scene.Shoot({ 4, 50, 4 }, { 4, -50, 4 }, { ~0u, 0 }).Found) << "meshes aren't wanted";
}

TEST_F(MeshTest, RollingAndRestingBallsAgreeWithRays)
{
    writer::AddMesh(File, "GROUND", MakeGround());
    Load();
    Place("GROUND", {});
    Segment drop;
    drop.Set({ -3.4f, 20, 1.7f }, { -3.4f, -20, 1.7f });
    drop.Radius = 0.5f;
    CollisionHit_K touch;
    ASSERT_TRUE(Scene.World->QuerySphereCast(drop, touch, Everything, {}));
    EXPECT_EQ(touch.Flags, Grass);

    // A ball a little lower than where it stopped has contacts there, and none a little higher.
    const float stop = 20 - touch.Distance;
    for (const float deeper : { 0.05f, -0.05f }) {
        ContactList_K contacts;
        Scene.World->QuerySphere({ -3.4f, stop - deeper, 1.7f, 0.5f }, contacts, Everything, {});
        // The two kinds of query must agree to within 0.05 on where the touch begins.
        EXPECT_EQ(contacts.IsEmpty(), deeper < 0);
        for (const Contact_K& contact : contacts)
            EXPECT_GT(contact.Normal.y, 0);
    }
}

TEST_F(MeshTest, SimpleShapesAreFoundByKind)
{
    writer::Mesh post;
    post.IsDrawn   = false;
    // The tops are at different heights, 4 for the sphere, 1 for the box and 3 for the cylinder,
    // so the height of a hit tells which shape it was.
    post.Spheres   = { { { 0, 3, 0, 1 }, Grass, "HEAD" } };
    post.Boxes     = { { { { -1, 0, -1 }, { 1, 1, 1 } }, Ice, "FOOT" } };
    post.Cylinders = { { { 0, 0, 0 }, { 0, 3, 0 }, 0.5f, Grass, "" } };
    writer::AddMesh(File, "POST", post);
    Load();
    Place("POST", {});

    struct Case {
        uint32_t Kinds;
        float    Height;
    };
    for (const Case& c :
         { Case{ HitKind::MeshSphere, 4 }, Case{ HitKind::MeshBox, 1 }, Case{ HitKind::MeshCylinder, 3 }, Case{ Everything.Kinds, 4 } }) {
        // Slightly off the axis, where the sphere is still 3.995 high and so within the tolerance.
        const CollisionHit_K hit = Scene.Shoot({ 0.1f, 10, 0 }, { 0.1f, -10, 0 }, { ~0u, c.Kinds });
        ASSERT_TRUE(hit.Found);
        EXPECT_NEAR(hit.Point.y, c.Height, 0.01f);
        // The index counts within its own kind, so it is 0 for each of the three shapes.
        EXPECT_EQ(hit.Index, 0);
        EXPECT_TRUE(hit.Kind & c.Kinds);
    }

    DynArray_K<QueryBox> boxes;
    Mesh_K&              mesh = *dynamic_cast<Mesh_K*>(Scene.FindResource(K_NameCrc("POST")).GetObject());
    Node_K&              node = Place("POST", { 30, 0, 0 });
    EXPECT_EQ(mesh.CollectBoxes(node, nullptr, { 30, 1, 0, 1 }, boxes, Everything, { Ice, 0 }), 1) << "the exclude mask isn't read";
    // The place of the given node counts: its box is 30 units away, and the other post, which does
    // stand at the origin, isn't asked.
    EXPECT_EQ(mesh.CollectBoxes(node, nullptr, { 0, 1, 0, 1 }, boxes, Everything, {}), 0);
}

TEST_F(MeshTest, RefusesIndicesThatLeadNowhere)
{
    writer::Mesh quad;
    quad.IsDrawn = false;
    quad.Parts   = { { "GRASS", {} } };
    AddQuad(quad, 0, { 0, 0, 0 }, { 0, 0, 1 }, { 1, 0, 1 }, { 1, 0, 0 });
    const writer::Record& sound = writer::AddMesh(File, "QUAD", quad);

    // From the end: 4 vertices, their count, one box (its first triangle and their number come last), its count, 2 triangles
    const size_t size = sound.Data.GetSize();
    // Counted back from the end: 24 bytes of vertices, 4 for their count and 32 for the box, then
    // 4 for the box count and two triangles of 8 bytes. A triangle has three vertex indices and a
    // material, 16 bits each.
    const size_t box = size - 24 - 4 - 32, triangles = box - 4 - 16;
    struct Case {
        const char* What;
        size_t      Place;
        uint16_t    Value;
    };
    // Each value is just past what exists: vertex 4 of 0 to 3, material 1 where there is one part,
    // 3 triangles of 2. The last case fills the upper half of the box count and makes it
    // 0x70000001, far more than the bytes that follow.
    for (const Case& c : { Case{ "vertex", triangles + 2, 4 }, Case{ "material", triangles + 6, 1 }, Case{ "triangles", box + 30, 3 },
                           Case{ "box within itself", box + 12, 1 }, Case{ "count", box - 2, 0x7000 } }) {
        std::vector<std::byte> bytes = sound.Data.Bytes;
        std::memcpy(&bytes[c.Place], &c.Value, 2);
        // This case needs the value in two neighbouring places.
        if (c.Place == box + 12)
            std::memcpy(&bytes[c.Place + 2], &c.Value, 2);
        Mesh_K       mesh;
        ReadCursor_K cursor(bytes);
        mesh.Load(cursor);
        EXPECT_TRUE(cursor.Failed()) << c.What;
    }
}

TEST_F(MeshTest, SilhouetteHasTheEdgesBetweenBothSides)
{
    // Two faces that meet at a right angle, seen along different ways
    writer::Record& record = File.Add("MeshData_K", "CORNER");
    writer::AddObjectDatas(record);
    // Face 0 1 2 looks along -z and face 0 3 1 along -x; they share the edge from 0 to 1.
    const std::array<Vec4f, 4> corners{ { { 0, 0, 0, 1 }, { 0, 1, 0, 1 }, { 1, 0, 0, 1 }, { 0, 0, 1, 1 } } };
    record.Data.AddArray(std::span<const Vec4f>(corners)).Add(uint32_t{ 0 });
    const std::array<MeshData_K::SilhouetteFace, 2> faces{ { { { 0, 1, 2 }, {}, 0 }, { { 0, 3, 1 }, {}, 0 } } };
    record.Data.AddArray(std::span<const MeshData_K::SilhouetteFace>(faces));
    const MeshData_K::SilhouetteEdge edge{ { 0, 1 }, { 0, 1 } };
    record.Data.AddArray(std::span(&edge, 1));
    Load();

    auto* const             data = dynamic_cast<MeshData_K*>(Scene.FindResource(K_NameCrc("CORNER")).GetObject());
    Mesh_K                  owner;
    HandleTo<ObjectDatas_K> copy;
    data->CopyTo(copy, owner);
    auto&                                            copied = static_cast<MeshData_K&>(*copy.Get());
    std::array<const MeshData_K::SilhouetteEdge*, 4> found{};
    // This direction has a positive product with the first normal and a negative one with the
    // second, so the edge separates the sides. For (1, 0, 1) both are negative and there is no
    // outline.
    EXPECT_EQ(copied.FindSilhouette({ 1, 0, -1 }, found), 1);
    // The results point into the copy's own array, so they are good only as long as it is.
    EXPECT_EQ(found[0], &copied.Silhouette.Edges[0]);
    EXPECT_EQ(copied.FindSilhouette({ 1, 0, 1 }, found), 0);
    // Without room for results nothing may be written or counted.
    EXPECT_EQ(copied.FindSilhouette({ 1, 0, -1 }, {}), 0);
}

TEST(MeshFile, LoadedMeshIsHit)
{
    TestBigFiles      world;
    Mat4x4Buffer_K    matrices;
    MaterialManager_K materials;
    // These managers are locals of the test, so the pointers are cleared again at its end.
    gData.MatrixBuffer = &matrices;
    gData.MaterialMgr  = &materials;
    world.Objects.RegisterClass<StreamFile_K>("StreamFile_K", "Manipulator_K");
    world.Objects.RegisterClass<Material_K>("Material_K", "BaseObject_K");
    world.Objects.RegisterClass<Mesh_K>("Mesh_K", "Points_K");
    world.Objects.RegisterClass<MeshData_K>("MeshData_K", "PointsData_K");
    world.Objects.RegisterClass<Node_K>("Node_K", "Object_K");

    writer::BigFile file;
    file.Packed = true;
    writer::Material grass;
    grass.CollisionWord = Grass;
    writer::AddMaterial(file, "GRASS", grass);
    writer::AddMesh(file, "GROUND", MakeGround());
    world.Load(file);
    auto* const mesh = world.Find<Mesh_K>("GROUND");
    ASSERT_TRUE(mesh);

    Node_K& node = *world.Objects.New<Node_K>("Node_K").Get();
    node.Object  = mesh;
    // Done by hand before the query, as no world updates this node.
    mesh->ComputeBounds(node, nullptr);
    Segment ray;
    ray.Set({ -4.5f, 20, 2.5f }, { -4.5f, -20, 2.5f });
    CollisionHit_K hit;
    EXPECT_TRUE(mesh->QueryRay(node, nullptr, ray, hit, Everything, {}));
    EXPECT_NEAR(hit.Point.y, std::sin(-4.5f * 0.7f) + std::cos(2.5f * 0.5f), 0.15f);
    EXPECT_EQ(hit.Flags, Grass);

    world.Objects.CheckHandles();
    gData.MatrixBuffer = nullptr;
    gData.MaterialMgr  = nullptr;
}
