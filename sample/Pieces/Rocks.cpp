/*
 * Grows boulders as meshes. AddRock bends a sheet round a centre into a closed skin, tints its
 * vertices, and has WrapInGrit replace their picture coordinates. PutRock takes its seed from the
 * place, so that the same foot and size give the same boulder again.
 */
#include "Pieces/Rocks.h"

#include "Craft/Noise.h"

#include <map>

namespace {

/// Its picture lies on each triangle as if seen from the side that this one faces most: it is drawn out nowhere.
void WrapInGrit(writer::Mesh& mesh, size_t firstVertex)
{
    // A corner shared by triangles of different sides gets one copy for each side, since its
    // picture lies differently there; those of one side go on sharing it.
    std::map<std::pair<uint32_t, int>, uint32_t> wrapped;
    std::vector<uint32_t>&                       corners = std::ranges::find(mesh.Parts, "GRIT", &writer::Mesh::Part::Material)->Indices;
    for (auto triangle = corners.begin(); triangle != corners.end(); triangle += 3) {
        if (*triangle < firstVertex)
            continue;
        const auto  at     = [&](int corner) { return mesh.Vertices[triangle[corner]].Position; };
        const Vec3f normal = (at(1) - at(0)).Cross(at(2) - at(0)), size{ std::abs(normal.x), std::abs(normal.y), std::abs(normal.z) };
        // A normal of (1, 3, 2) gives side 1: x and z then place the picture, as seen from above.
        const int   side   = size.y > std::max(size.x, size.z) ? 1 : size.x > size.z ? 0 : 2;
        for (uint32_t& corner : std::span(triangle, 3)) {
            const auto [known, isNew] = wrapped.try_emplace({ corner, side }, static_cast<uint32_t>(mesh.Vertices.size()));
            if (isNew) {
                writer::MeshVertex vertex = mesh.Vertices[corner];
                const Vec3f        place  = vertex.Position;
                vertex.Uv                 = Vec2f{ side == 0 ? place.z : place.x, side == 1 ? place.z : -place.y } / GritRepeat;
                mesh.Vertices.push_back(vertex);
            }
            corner = known->second;
        }
    }
}

}  // namespace

void AddRock(Shape& shape, const Vec3f& centre, const Vec3f& halfSize, float squareness, uint32_t seed, float moss)
{
    const float power = 2 + 7 * squareness, lumps = 0.35f - 0.22f * squareness;
    const auto  skin = [&](float u, float v) {
        const float around = 2 * K_Pi * u, down = K_Pi * (0.0005f + 0.999f * v);
        const Vec3f way{ std::sin(down) * std::cos(around), std::cos(down), std::sin(down) * std::sin(around) };
        const auto  raised = [&](float value) { return std::pow(std::abs(value), power); };
        // Brings the direction out to where the powers add up to 1. Halfway between x and z, power
        // 2 gives 1, a ball; power 9 gives 1.31, so each axis gets to 0.93, nearly a box's edge.
        const float reach  = std::pow(raised(way.x) + raised(way.y) + raised(way.z), -1 / power);
        // Only x and z take the lumps, so the height stays within halfSize.y. They are looked up
        // by direction, not by u, and so meet at the seam.
        const float out    = reach * (1 + lumps * (2 * Patches(way.x + 2 * way.y, way.z - way.y, 1, seed) - 1));
        return centre + Vec3f{ way.x * halfSize.x * out, way.y * halfSize.y * reach, way.z * halfSize.z * out };
    };
    const size_t first = shape.Mesh.Vertices.size();
    shape.Use("GRIT").Sheet(squareness > 0.5f ? 24 : 12, 8, { 1, 1 }, skin);
    for (writer::MeshVertex& vertex : std::span(shape.Mesh.Vertices).subspan(first)) {
        const Vec3f &place = vertex.Position, &normal = vertex.Normal;
        const float  green = moss * Smooth(0.5f, 1, normal.y) * Smooth(0.35f, 0.6f, Patches(place.x, place.z, 0.5f, seed));
        vertex.Color       = Vec4f::FromVec3(Mix(GritColor, MossColor, green) * (0.62f + 0.38f * Smooth(-0.7f, 0.5f, normal.y)));
    }
    WrapInGrit(shape.Mesh, first);
}

Spot PutRock(Spot in, const Vec3f& foot, float size)
{
    // Foot (1, 0, 2) gives 239; the height doesn't count.
    const auto seed = static_cast<uint32_t>(std::abs(37 * foot.x + 101 * foot.z));

    Shape rock;
    AddRock(rock, K_UpAxis * (-0.05f * size), Vec3f{ 1, 0.55f + 0.3f * Random(0, 0, seed), 0.8f } * size, 0.15f, seed);
    return in.Build(rock, foot, 6 * Random(1, 0, seed));
}
