// Characters that walk over hilly ground: their time grows with their number, not with its square, and not with the size
// of the world.

#include "Bench.h"
#include "tests/TestGame.h"

#include "Scene/Geometry/MeshData_K.h"
#include "Scene/Geometry/Mesh_K.h"
#include "Writer/Material.h"
#include "Writer/Mesh.h"
#include "platform/Clock.h"
#include "tests/TestRecords.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <random>

namespace {

// Lets walkers cross a ground of repeated hill tiles and times the game's frames. Each measurement
// builds a new scene, lets the walkers fall and settle, and keeps the best of the later frames.
// Main compares 250 walkers with 1000 in the same world, then 1000 in a world with sixteen times
// the area. Both ratios have to keep their limits for the exit code to be 0.
constexpr float TileSize = 16;

/// Fits to itself on all sides.
writer::Mesh MakeHills()
{
    constexpr int cells = 16;
    writer::Mesh  mesh;
    mesh.IsDrawn = false;
    mesh.Parts   = { { "GRASS", {} } };
    for (int z = 0; z <= cells; ++z)
        for (int x = 0; x <= cells; ++x) {
            const Vec2f at{ TileSize * static_cast<float>(x) / cells, TileSize * static_cast<float>(z) / cells };
            // One full wave to a tile, and four for the small ripple, so the heights at opposite
            // edges are equal and the tiles join without a step.
            const float wave = 2 * K_Pi / TileSize;
            // The normal is simply up, whatever the slope.
            mesh.Vertices.push_back(
                { { at.x, std::sin(at.x * wave) + std::cos(at.y * wave) + 0.2f * std::sin(at.x * wave * 4), at.y }, K_UpAxis, {} });
        }
    for (uint32_t z = 0; z < cells; ++z)
        for (uint32_t x = 0; x < cells; ++x) {
            // A row has 17 vertices. For x = 2, z = 1 the corner is 19 and the one in the next row
            // 36, which gives the triangles 19, 36, 37 and 19, 37, 20.
            const uint32_t corner = z * (cells + 1) + x, next = corner + cells + 1;
            for (const uint32_t index : { corner, next, next + 1, corner, next + 1, corner + 1 })
                mesh.Parts[0].Indices.push_back(index);
        }
    return mesh;
}

/// Milliseconds that a frame takes, the best of several.
double Measure(int movers, int tilesAcross)
{
    const float size = TileSize * static_cast<float>(tilesAcross);
    // The second value grows with the world: 64 for 256 units, 256 for 1024, which is one for
    // every 4 units in both.
    TestGame    scene(size, tilesAcross * 4);
    scene.RegisterClass<Mesh_K>("Mesh_K", "Points_K");
    scene.RegisterClass<MeshData_K>("MeshData_K", "PointsData_K");
    scene.RegisterClass<Material_K>("Material_K", "BaseObject_K");
    writer::BigFile  file;
    writer::Material grass;
    grass.CollisionWord = 2;
    writer::AddMaterial(file, "GRASS", grass);
    writer::AddMesh(file, "HILLS", MakeHills());
    if (const std::string faults = LoadRecords(scene, file); !faults.empty()) {
        std::fprintf(Results, "%s\n", faults.c_str());
        std::exit(1);
    }
    auto* const hills = dynamic_cast<Object_K*>(scene.FindResource(K_NameCrc("HILLS")).GetObject());
    for (int z = 0; z < tilesAcross; ++z)
        for (int x = 0; x < tilesAcross; ++x) {
            // A tile extends from its node towards larger x and z, so starting at -size / 2 puts
            // the middle of the world at 0.
            Node_K* const node =
                scene.AddNode({ TileSize * static_cast<float>(x) - size / 2, 0, TileSize * static_cast<float>(z) - size / 2 });
            // All tiles share one mesh and its data; only the nodes are many.
            node->Object      = hills;
            node->ObjectDatas = hills->Datas.Get();
        }
    scene.World->GetRoot()->UpdateTransform();
    scene.Play();

    // All within the same square in the middle, however large the world is.
    std::mt19937                              random(1);
    // The smallest world reaches from -128 to 128, which leaves 18 units to walk before its edge.
    // With the fixed seed, the 250 walkers start where the first 250 of the 1000 do.
    std::uniform_real_distribution<float>     place(-110, 110), angle(0, 2 * K_Pi);
    std::vector<std::pair<LodMove_K*, Vec3f>> walkers;
    for (int i = 0; i < movers; ++i) {
        // The hills are never higher than 1 + 1 + 0.2 = 2.2, so everybody starts above them.
        const Vec3f at{ place(random), 6, place(random) };
        auto&       mover = static_cast<LodMove_K&>(*scene.AddMoving(at, true).GetMover().Get());
        mover.SetFlag(MoverFlag::StepsDown);
        const Vec2f way = K_SinCos(angle(random));
        walkers.push_back({ &mover, { 2 * way.x, -5, 2 * way.y } });
    }
    double best = 1e9;
    for (int frame = 0; frame < 180; ++frame) {
        // Given anew before each frame, as moving may change it, and outside the timed part.
        for (const auto& [mover, velocity] : walkers)
            mover->GetVelocity() = velocity;
        const double start = platform::ApplicationTime();
        scene.RunFrame();
        if (frame >= 120)  // everybody has come down to the ground
            best = std::min(best, (platform::ApplicationTime() - start) * 1000);
    }
    // Shows in the output whether the walkers really walked; it doesn't affect the result.
    const auto onGround =
        std::count_if(walkers.begin(), walkers.end(), [](const auto& walker) { return walker.first->HasFlag(MoverFlag::OnGround); });
    std::fprintf(Results, "%4d movers, %d x %d units: %.2f ms a frame, %d of them on the ground\n", movers, static_cast<int>(size),
                 static_cast<int>(size), best, static_cast<int>(onGround));
    return best;
}

}  // namespace

int main()
{
    double few = 1e9, many = 1e9, wide = 1e9;
    for (int turn = 0; turn < 3; ++turn) {  // in turns, so that all meet the same disturbances
        few  = std::min(few, Measure(250, 16));
        many = std::min(many, Measure(1000, 16));
        wide = std::min(wide, Measure(1000, 64));
    }
    // Time that grew with the square of the number would give 16 here.
    std::fprintf(Results, "four times as many movers: %.2f times as long (at most 6)\n", many / few);
    std::fprintf(Results, "sixteen times as large a world: %.2f times as long (at most 1.5)\n", wide / many);
    return many / few <= 6 && wide / many <= 1.5 ? 0 : 1;
}
