// What it costs to ask the world for what is there. A ray costs the same in a small world and in one a hundred times
// larger, when both are equally full; and rays, spheres and moving spheres take no longer than in Bullet's collision
// world with the same boxes and triangles.

#include "Bench.h"
#include "tests/TestRecords.h"
#include "tests/TestScene.h"

#include "Scene/Geometry/MeshData_K.h"
#include "Scene/Geometry/Mesh_K.h"
#include "Writer/Material.h"
#include "Writer/Mesh.h"

#include <btBulletCollisionCommon.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <random>

namespace {

constexpr float RayLength = 20;

/// Nanoseconds for each of the ways; the best of several rounds.
template <class Ways, class Ask>
void KeepBest(double& best, const Ways& ways, Ask&& ask)
{
    // The clock is read around all the ways together: reading it for each would cost too much
    // beside a query of some nanoseconds.
    const auto start = std::chrono::steady_clock::now();
    for (const auto& way : ways)
        ask(way);
    const std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - start;
    best                                                = std::min(best, time.count() / static_cast<double>(ways.size()));
}

// The generator starts from a fixed seed, so the same arguments give the same ways. Worlds that
// are built again, and both sides of the Bullet comparison, are asked the same questions.
std::vector<Segment> MakeWays(float worldSize, float length, float radius)
{
    std::mt19937                          random(2);
    // Starts keep one length away from the edge, so a way ends inside the world whatever its
    // direction: with a size of 256 and a length of 20 they lie within 108 of the middle, and the
    // ends within 128. The size must be more than twice the length.
    std::uniform_real_distribution<float> inside(-worldSize / 2 + length, worldSize / 2 - length), angle(0, 2 * K_Pi);
    std::vector<Segment>                  ways(20000);
    for (Segment& way : ways) {
        const Vec2f direction = K_SinCos(angle(random));
        // All ways are level, at half a unit above the plane on which things are placed.
        way                   = { { inside(random), 0.5f, inside(random) }, length, { direction.x, 0, direction.y }, radius };
    }
    return ways;
}

// ---- Small and large worlds ----------------------------------------------------------------------------

/// Balls all over a square world, 8 units apart.
class BallWorld {
public:
    explicit BallWorld(int nodesAcross)
        : Size(8 * static_cast<float>(nodesAcross)), Scene(Size, nodesAcross), Rays(MakeWays(Size, RayLength, 0))
    {
        // The number of balls grows with the area, so there is one for every 64 square units on
        // average, in a world 80 units across as in one of 800.
        std::mt19937                          random(1);
        std::uniform_real_distribution<float> place(-Size / 2, Size / 2);
        for (int i = 0; i < nodesAcross * nodesAcross; ++i)
            Scene.AddBall({ place(random), 0, place(random) });
        Scene.World->Update(0);
    }

    void Ask(double& best)
    {
        // What is hit doesn't matter here, only the time.
        KeepBest(best, Rays, [this](const Segment& ray) {
            CollisionHit_K hit;
            Scene.World->QueryRay(ray, hit, { ~0u, 0 }, {});
        });
    }

private:
    // Must stay first: members are initialized in the order of their declaration, and both Scene
    // and Rays are made from Size.
    float                Size;
    TestScene            Scene;
    std::vector<Segment> Rays;
};

bool CompareWorlds()
{
    double     small = 1e9, large = 1e9;
    // Builds its world outside the clock and lets it go on return. The fixed seeds make the world
    // and its rays the same in every turn, so the best of all turns is that of one and the same
    // task.
    const auto measure = [](double& best, int nodesAcross) {
        BallWorld world(nodesAcross);
        for (int round = 0; round < 25; ++round)
            world.Ask(best);
    };
    for (int turn = 0; turn < 4; ++turn) {  // there is one world at a time: in turns, so that both meet the same disturbances
        measure(small, 10);
        measure(large, 100);
    }
    std::fprintf(Results, "a ray among 100 nodes: %.0f ns, among 10,000: %.0f ns, ratio %.2f (at most 1.5)\n", small, large, large / small);
    // Fails only when the large world is slower by more than half; a ratio below 1 passes.
    return large / small <= 1.5;
}

// ---- The same things in both worlds ----------------------------------------------------------------------

constexpr float WorldSize = 256;
// On 256 by 256 units that is one thing for about every 33 square units.
constexpr int   Things    = 2000;
// Shared by the written mesh and by Bullet's shape, so that the boxes have the same size in both
// worlds.
constexpr Vec3f BoxHalf{ 1.5f, 1, 0.75f };

/// A bumpy ball of 288 triangles.
writer::Mesh MakeRock()
{
    // 12 by 12 cells of two triangles make the 288. Those at the poles that have two corners in
    // one place are among them.
    constexpr int cells = 12;
    writer::Mesh  mesh;
    mesh.IsDrawn = false;
    mesh.Parts   = { { "STONE", {} } };
    for (int y = 0; y <= cells; ++y)
        for (int x = 0; x <= cells; ++x) {
            // The remainder turns the last column back to an angle of 0, so it repeats the first
            // one exactly and the ball closes without a gap from rounding.
            const float turn = static_cast<float>(x % cells) * 2 * K_Pi / cells, tilt = static_cast<float>(y) * K_Pi / cells;
            const Vec3f out{ std::sin(tilt) * std::cos(turn), std::cos(tilt), std::sin(tilt) * std::sin(turn) };
            // The radius runs from 1.1 to 1.5, with three bumps around. Multiplying by the sine of
            // the tilt flattens them towards the poles, where all points of a row have to meet.
            mesh.Vertices.push_back({ out * (1.3f + 0.2f * std::sin(3 * turn) * std::sin(tilt)), out, {} });
        }
    for (uint32_t y = 0; y < cells; ++y)
        for (uint32_t x = 0; x < cells; ++x) {
            // A row has 13 vertices, one more than cells. The cell at x 2, y 1 has corner 15 and
            // below 28, which gives the triangles 15, 16, 28 and 28, 16, 29.
            const uint32_t corner = y * (cells + 1) + x, below = corner + cells + 1;
            for (const uint32_t index : { corner, corner + 1, below, below, corner + 1, below + 1 })
                mesh.Parts[0].Indices.push_back(index);
        }
    return mesh;
}

// Has no triangles, only one box around its origin, so our side tests a true box as Bullet does.
writer::Mesh MakeBox()
{
    writer::Mesh mesh;
    mesh.IsDrawn                   = false;
    mesh.IsSolid                   = false;
    mesh.Boxes.emplace_back().Room = { -BoxHalf, BoxHalf };
    return mesh;
}

btVector3 ToBullet(const Vec3f& v)
{
    return { v.x, v.y, v.z };
}

/// Bullet's collision world, with the broad phase that it recommends for many things.
class BulletWorld {
public:
    explicit BulletWorld(const writer::Mesh& rock)
    {
        // The vertices and indices are complete before their addresses are taken below. Bullet
        // keeps the pointers and copies nothing, so neither vector may grow afterwards.
        for (const writer::MeshVertex& vertex : rock.Vertices)
            Vertices.push_back(ToBullet(vertex.Position));
        Indices.assign(rock.Parts[0].Indices.begin(), rock.Parts[0].Indices.end());
        btIndexedMesh mesh;
        mesh.m_numTriangles        = static_cast<int>(Indices.size() / 3);
        mesh.m_triangleIndexBase   = reinterpret_cast<const unsigned char*>(Indices.data());
        mesh.m_triangleIndexStride = 3 * sizeof(int);
        mesh.m_numVertices         = static_cast<int>(Vertices.size());
        mesh.m_vertexBase          = reinterpret_cast<const unsigned char*>(Vertices.data());
        // A btVector3 has a fourth number for alignment, so the step is its whole size and not
        // three floats.
        mesh.m_vertexStride        = sizeof(btVector3);
        Triangles.addIndexedMesh(mesh);
        // Builds its tree of triangles right here, so the mesh must have been added to Triangles
        // before.
        Rock = std::make_unique<btBvhTriangleMeshShape>(&Triangles, true);
        // Bullet gives shapes a margin by default, which would thicken the triangles and make it
        // find more than our side does.
        Rock->setMargin(0);
    }
    // Objects is declared after World and so destroyed before it. Taking the objects out first
    // keeps the world from holding pointers to freed ones.
    ~BulletWorld()
    {
        for (const auto& object : Objects)
            World.removeCollisionObject(object.get());
    }

    void Add(bool isBox, const Vec3f& place, float turn)
    {
        auto& object = *Objects.emplace_back(std::make_unique<btCollisionObject>());
        // All things share two shapes, and each object holds only a pointer to one, so Box and
        // Rock must live as long as the objects do.
        object.setCollisionShape(isBox ? static_cast<btCollisionShape*>(&Box) : Rock.get());
        // The turn is about the y axis, in radians.
        object.setWorldTransform(btTransform(btQuaternion({ 0, 1, 0 }, turn), ToBullet(place)));
        World.addCollisionObject(&object);
    }
    // To be called once after the last Add and before the first query: it brings the bounds up to
    // date and then rebuilds the tree of the broad phase, which adding one by one leaves less
    // balanced.
    void Finish()
    {
        World.updateAabbs();
        BroadPhase.optimize();
    }

    bool Ray(const Segment& ray)
    {
        const btVector3                            from = ToBullet(ray.Origin), to = ToBullet(ray.GetEnd());
        // Keeps the nearest hit, so Bullet has to find the closest one and can't stop at the
        // first.
        btCollisionWorld::ClosestRayResultCallback result(from, to);
        World.rayTest(from, to, result);
        return result.hasHit();
    }
    bool Sphere(const Segment& place)
    {
        struct Contacts : btCollisionWorld::ContactResultCallback {
            int      Count = 0;
            btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper*, int, int, const btCollisionObjectWrapper*,
                                     int, int) override
            {
                // Bullet can also report pairs that are close but still apart, with a positive
                // distance. Only a negative one is an overlap, which is what a sphere query asks
                // for.
                Count += point.getDistance() < 0;
                return 0;
            }
        } contacts;
        btSphereShape     sphere(place.Radius);
        // Never added to the world: the test takes it from outside, so the world stays as it was
        // between queries.
        btCollisionObject object;
        object.setCollisionShape(&sphere);
        object.setWorldTransform(btTransform(btQuaternion::getIdentity(), ToBullet(place.Origin)));
        World.contactTest(&object, contacts);
        return contacts.Count != 0;
    }
    bool MovingSphere(const Segment& way)
    {
        const btVector3                               from = ToBullet(way.Origin), to = ToBullet(way.GetEnd());
        btCollisionWorld::ClosestConvexResultCallback result(from, to);
        const btSphereShape                           sphere(way.Radius);
        // Both ends have the same rotation, so the sphere only travels.
        World.convexSweepTest(&sphere, btTransform(btQuaternion::getIdentity(), from), btTransform(btQuaternion::getIdentity(), to),
                              result);
        return result.hasHit();
    }

private:
    // The order matters, as members are destroyed from the last to the first: Rock refers to
    // Triangles, which points into Vertices and Indices.
    std::vector<btVector3>                  Vertices;
    std::vector<int>                        Indices;
    btTriangleIndexVertexArray              Triangles;
    std::unique_ptr<btBvhTriangleMeshShape> Rock;
    btBoxShape                              Box{ ToBullet(BoxHalf) };

    btDefaultCollisionConfiguration                 Configuration;
    btCollisionDispatcher                           Dispatcher{ &Configuration };
    btDbvtBroadphase                                BroadPhase;
    // Refers to the three members above it, so they have to be declared before it.
    btCollisionWorld                                World{ &Dispatcher, &BroadPhase, &Configuration };
    std::vector<std::unique_ptr<btCollisionObject>> Objects;
};

// Fills both worlds with the same rocks and boxes at the same places and turns, then puts three
// kinds of query to both. True only if ours is no slower in any of them and finds about as much.
bool CompareWithBullet()
{
    constexpr CollisionMask everything{ ~0u, HitKind::MeshShapes };

    TestScene scene(WorldSize, 64);
    scene.RegisterClass<Mesh_K>("Mesh_K", "Points_K");
    scene.RegisterClass<MeshData_K>("MeshData_K", "PointsData_K");
    scene.RegisterClass<Material_K>("Material_K", "BaseObject_K");
    const writer::Mesh rock = MakeRock();
    writer::BigFile    file;
    writer::AddMaterial(file, "STONE", {});
    writer::AddMesh(file, "ROCK", rock);
    writer::AddMesh(file, "BOX", MakeBox());
    // The comma prints the faults, drops what fprintf gives back and returns false.
    if (const std::string faults = LoadRecords(scene, file); !faults.empty())
        return std::fprintf(Results, "%s\n", faults.c_str()), false;

    BulletWorld                           bullet(rock);
    std::mt19937                          random(1);
    std::uniform_real_distribution<float> place(-WorldSize / 2, WorldSize / 2), angle(0, 2 * K_Pi);
    for (int i = 0; i < Things; ++i) {
        // Odd numbers are boxes and even ones rocks, so there are a thousand of each.
        const bool    isBox = i % 2;
        const Vec3f   at{ place(random), 0, place(random) };
        const float   turn = angle(random);
        Node_K* const node = scene.AddNode(at);
        node->SetRotation(Quat::SetAxisAngle(turn, K_UpAxis));
        node->Object      = dynamic_cast<Object_K*>(scene.FindResource(K_NameCrc(isBox ? "BOX" : "ROCK")).GetObject());
        node->ObjectDatas = node->Object->Datas.Get();
        // Gets the very place and angle that the node got, as any difference would show in the
        // counts of hits.
        bullet.Add(isBox, at, turn);
    }
    // Nothing moves after this, so both worlds are brought up to date once, before the first query
    // and outside the clock.
    scene.World->GetRoot()->UpdateTransform();
    scene.World->Update(0);
    bullet.Finish();

    // Like the two below, gives only whether something was met, in a form that serves both the
    // counting and the timing.
    const auto ray = [&](const Segment& way) {
        CollisionHit_K hit;
        return scene.World->QueryRay(way, hit, everything, {});
    };
    const auto sphere = [&](const Segment& way) {
        // Static, so that the list isn't built anew inside the timed query.
        static ContactList_K contacts;
        return scene.World->QuerySphere({ way.Origin.x, way.Origin.y, way.Origin.z, way.Radius }, contacts, everything, {});
    };
    const auto movingSphere = [&](const Segment& way) {
        CollisionHit_K hit;
        return scene.World->QuerySphereCast(way, hit, everything, {});
    };

    bool       isFastEnough = true, isSame = true;
    // Counts the hits of both sides first, then times them over the same ways. If Bullet finds
    // 10,000, ours has to find from 7,000 to 10,100; otherwise a query could be quick only because
    // it misses things.
    const auto compare = [&](const char* what, float length, float radius, auto&& ours, auto&& theirs) {
        const std::vector<Segment> ways = MakeWays(WorldSize, length, radius);
        const auto found = std::count_if(ways.begin(), ways.end(), ours), wanted = std::count_if(ways.begin(), ways.end(), theirs);
        double     own = 1e9, bullets = 1e9;
        for (int round = 0; round < 20; ++round) {  // in turns, so that both meet the same disturbances
            KeepBest(own, ways, ours);
            KeepBest(bullets, ways, theirs);
        }
        std::fprintf(Results, "%s: %.0f ns, in Bullet %.0f ns, ratio %.2f (at most 1); %d of %d meet something, in Bullet %d\n", what, own,
                     bullets, own / bullets, static_cast<int>(found), static_cast<int>(ways.size()), static_cast<int>(wanted));
        // Once false it stays false, so one slow kind of query fails the whole, yet the later ones
        // are still run and printed.
        isFastEnough = isFastEnough && own <= bullets;
        // Bullet also finds faces from behind, and what a moving sphere meets with an edge only.
        isSame = isSame && found <= wanted * 1.01 && found >= wanted * 0.7;
    };
    compare("a ray", RayLength, 0, ray, [&](const Segment& way) { return bullet.Ray(way); });
    // Only the origin and the radius are used here; the length of 1 just keeps the spheres that
    // far inside the edge.
    compare("a sphere", 1, 1, sphere, [&](const Segment& way) { return bullet.Sphere(way); });
    compare("a moving sphere", 3, 0.5f, movingSphere, [&](const Segment& way) { return bullet.MovingSphere(way); });
    if (!isSame)
        std::puts("these aren't the same worlds");
    return isFastEnough && isSame;
}

}  // namespace

int main()
{
    // Kept in a variable and tested last, so that the comparison with Bullet runs and prints its
    // lines even when this one has failed.
    const bool isEven = CompareWorlds();
    return CompareWithBullet() && isEven ? 0 : 1;
}
