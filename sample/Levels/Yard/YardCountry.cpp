/*
 * Paints the country around the yard as one picture and lays it over the outer ground and the far
 * hills. GetCountry describes the land once, for the painter and for the hedges, so both agree on
 * it. FromPicture tells the painter which place a pixel shows, and OnPicture finds the spot in the
 * picture for a vertex; they are inverses and have to change together. ShowFields needs a finished
 * ground mesh, whose distant triangles it moves to the picture's material.
 */
#include "Levels/Yard/YardCountry.h"

#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Craft/Scenery.h"
#include "Levels/Yard/YardPlan.h"
#include "Pieces/Country.h"
#include "Pieces/Ground.h"

namespace {

constexpr float GroundHalf = 16, FieldsFrom = 9;  ///< beside the yard's middle
constexpr float PictureFrom = 8.5f;               ///< away from it
constexpr float HillHalf    = 4;                  ///< so wide is grass behind the gate, where he may walk

/// Of what one sees: the ground hides where the far hills begin.
float GetHeight(float x, float z)
{
    // Inside the square of half 16 the higher of ground and hills counts, beyond it the hills
    // alone: (12, 3) compares both, (17, 0) doesn't.
    const float far = OnFarHills(HeadingOf({ x, 0, z }), std::hypot(x, z)).y;
    return std::max(std::abs(x), std::abs(z)) < GroundHalf ? std::max(GroundHeight(x, z), far) : far;
}

const Country& GetCountry()
{
    static const Country country{ .Height   = GetHeight,
                                  .Wildness = [](float x, float z) { return (GetHeight(x, z) + 3 * Patches(x, z, 14, 16) - 1.5f) / 9; },
                                  .ToSun      = { -0.45f, 0.75f, -0.55f },
                                  .Haze       = { 0.62f, 0.72f, 0.8f },
                                  .HazeReach  = { 16, 95 },
                                  .FlocksFrom = 19,
                                  .FieldSize  = 4.6f,
                                  .Seed       = 3 };
    return country;
}

/// The picture runs once around the yard, and has more room for what is near.
Vec2f OnPicture(const Vec3f& place)
{
    // The root gives near land more rows: a quarter of the way out lies at v = 0.5. Places nearer
    // than PictureFrom are held at v = 0, as the root of a negative share would be no number.
    const float share = (std::hypot(place.x, place.z) - PictureFrom) / (FarHillsTo - PictureFrom);
    return { 0.5f - HeadingOf(place) / (2 * K_Pi), std::sqrt(std::max(share, 0.0f)) };
}

Vec2f FromPicture(float u, float v)
{
    const Vec3f place = Around((0.5f - u) * 2 * K_Pi, std::lerp(PictureFrom, FarHillsTo, v * v));
    return { place.x, place.z };
}

}  // namespace

void AddFarHillsMaterial(Level& level, int pictureWidth)
{
    AddPainted(level, "FAR_HILLS", PaintCountry(GetCountry(), pictureWidth, pictureWidth / 8, FromPicture),
               { .CollisionWord = SurfaceOf(FloorKind::Grass), .Flags = FlagSet{ MaterialFlag::Default, MaterialFlag::ClampV }.ToWord() });
}

void ShowFields(Shape& ground)
{
    writer::Mesh&      mesh = ground.Mesh;
    writer::Mesh::Part fields{ "FAR_HILLS", {} };
    for (writer::Mesh::Part& part : mesh.Parts) {
        std::vector<uint32_t> near;
        for (size_t i = 0; i < part.Indices.size(); i += 3) {
            const std::span<const uint32_t> corners(&part.Indices[i], 3);
            // One near corner keeps the whole triangle as it is. So does the strip behind the
            // gate, where z is not above 0 and x lies within 4 of the middle.
            const bool                      isFar = std::ranges::all_of(corners, [&](uint32_t corner) {
                const Vec3f& place = mesh.Vertices[corner].Position;
                return std::max(std::abs(place.x), std::abs(place.z)) > FieldsFrom && (place.z > 0 || std::abs(place.x) > HillHalf);
            });
            if (!isFar) {
                near.insert(near.end(), corners.begin(), corners.end());
                continue;
            }
            const float first = OnPicture(mesh.Vertices[corners[0]].Position).x;
            for (const uint32_t corner : corners) {
                // A copy, since a near triangle may share this corner and still needs its old
                // coordinates.
                writer::MeshVertex vertex = mesh.Vertices[corner];
                vertex.Uv                 = OnPicture(vertex.Position);
                // With the first corner at 0.98 and this one at 0.02 the difference rounds to -1,
                // so it becomes 1.02 and the triangle doesn't stretch back across the picture.
                vertex.Uv.x -= std::round(vertex.Uv.x - first);  // where the picture's ends meet
                vertex.Color = { 1, 1, 1, 0 };
                fields.Indices.push_back(static_cast<uint32_t>(mesh.Vertices.size()));
                mesh.Vertices.push_back(vertex);
            }
        }
        part.Indices = std::move(near);
    }
    // Added after the loop, as growing mesh.Parts inside it would invalidate what the loop walks
    // over.
    mesh.Parts.push_back(std::move(fields));
}

Shape MakeFarHills()
{
    Shape hills;
    hills.Use("FAR_HILLS").Sheet(220, 44, { 1, 1 }, [](float u, float v) {
        return OnFarHills((0.5f - u) * 2 * K_Pi, std::lerp(FarHillsFrom, FarHillsTo, v * v));
    });
    // The sheet begins at FarHillsFrom but the picture at PictureFrom, so v has to be worked out
    // anew.
    for (writer::MeshVertex& vertex : hills.Mesh.Vertices)
        vertex.Uv.y = OnPicture(vertex.Position).y;
    return hills;
}

void PutFarHedges(Level& yard)
{
    constexpr float avenue = 2.6f;  // behind the gate

    AddCountryMaterials(yard);
    // Keeps half a unit off the fields' inner edge and 2 short of the far rim, and leaves x from
    // -1.6 to 3.6 free down to z = -16.
    PutOnCountry(yard, GetCountry(), FarHillsTo, [](float x, float z) {
        return std::max(std::abs(x), std::abs(z)) > FieldsFrom + 0.5f && std::hypot(x, z) < FarHillsTo - 2
            && !(z < 0 && z > -GroundHalf && std::abs(x - 1) < avenue);
    });
}
