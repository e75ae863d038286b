/*
 * Makes ground on which small things grow by themselves. AddGroundMaterials writes a cover number
 * into the surface word of each overgrown ground, and AddGroundCover offers a patch under the
 * matching name: 1 for MEADOW, 2 for SHINGLE, 3 for HEATH. Mow moves triangles near bare things
 * from MEADOW to LAWN, which has the same picture and colour but no cover number.
 */
#include "Pieces/GroundCover.h"

#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Scenery.h"
#include "Pieces/Greenery.h"
#include "Pieces/Ground.h"
#include "Pieces/Kit.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int   ThingsOfPatch = 14;
constexpr float PatchRadius   = 0.7f;

/// The game has one place in each square of 1.5 units: what it puts there is a whole patch.
void OfferPatch(Level& level, const std::string& name, const std::function<void(Shape&, int number, float size)>& thing)
{
    Shape patch;
    for (int i = 0; i < ThingsOfPatch; ++i) {
        // The square root spreads things evenly over the disc instead of crowding its middle: a
        // draw of 0.25 gives half the radius, 0.35.
        const float angle = 2 * K_Pi * Random(i, 0, 41), away = PatchRadius * std::sqrt(Random(i, 1, 41));
        thing(patch.At({ away * std::sin(angle), 0, away * std::cos(angle) }, 7 * angle), i, 0.6f + 0.4f * Random(i, 2, 41));
    }
    patch.Mesh.IsSolid = false;
    level.AddProp(name, patch, { .CastsShadow = false });
    level.Offer(name);
}

}  // namespace

void AddGroundMaterials(Bundle& kit)
{
    // The cover number fills bits 26 and 27, so 3 is the highest that stays clear of the bits from
    // 28 on, where marksFeet lies.
    constexpr int      coverShift = 26;
    constexpr uint32_t marksFeet  = 2u << 28;
    const struct {
        const char* Name;
        const char* Picture;
        Vec3f       Color;
        uint32_t    Surface;
    } grounds[] = {
        { "MEADOW", "GRASS_PICTURE", { 0.5f, 0.5f, 0.5f }, SurfaceOf(FloorKind::Grass) | 1 << coverShift },
        { "LAWN", "GRASS_PICTURE", { 0.5f, 0.5f, 0.5f }, SurfaceOf(FloorKind::Grass) },
        { "SHINGLE", "STONE_PICTURE", { 0.6f, 0.56f, 0.48f }, SurfaceOf(FloorKind::Earth) | 2 << coverShift },
        { "HEATH", "GRASS_PICTURE", { 0.6f, 0.38f, 0.5f }, SurfaceOf(FloorKind::Grass) | 3 << coverShift },
        { "MUD", "GRIT_PICTURE", { 0.32f, 0.225f, 0.145f }, SurfaceOf(FloorKind::Earth) | marksFeet },
    };
    for (const auto& ground : grounds) {
        writer::AddMaterial(kit.File, ground.Name, { .Color = ground.Color, .CollisionWord = ground.Surface, .Diffuse = ground.Picture });
        kit.OfferMaterial(ground.Name);
    }
    kit.OfferMaterial(kit.AddSprite("FOOTPRINT", PaintFootprint()));
}

void AddGroundCover(Level& level)
{
    // Numbers 0, 4, 8 and 12 become flowers, the other ten tufts. AddFlowers changes the shape's
    // material, so each tuft sets its own again.
    OfferPatch(level, "PROCEDURAL_1", [](Shape& patch, int number, float size) {
        if (number % 4 == 0)
            AddFlowers(patch, 0.1f * size);  // half as high as the hero
        else
            AddTuft(patch.Use("TUFT"), 0.13f * size, 0.1f * size);
    });
    OfferPatch(level, "PROCEDURAL_2", [](Shape& patch, int, float size) {
        patch.Use("STONE", 0.2f).Ball({}, Vec3f{ 0.035f, 0.018f, 0.026f } * size, 6);
    });
    OfferPatch(level, "PROCEDURAL_3", [](Shape& patch, int, float size) {
        AddTuft(patch.Use("TUFT").Tint({ 0.6f, 0.25f, 0.6f }, 0.7f), 0.15f * size, 0.15f * size);
    });
}

void Mow(Shape& ground, const Clearance& clearance)
{
    // The game looks at the ground below a patch's middle, and beyond its rim in four directions. Bare ground of this margin
    // can't lie between them unseen while the patch reaches what it surrounds.
    const float margin = PatchRadius / std::sqrt(2.0f) + 0.05f;

    writer::Mesh::Part lawn{ "LAWN", {} };
    for (writer::Mesh::Part& part : ground.Mesh.Parts) {
        if (part.Material != "MEADOW")
            continue;
        // The triangles are taken out whole, then dealt out between two lists. Their vertices stay
        // shared, so no seam opens between MEADOW and LAWN.
        const std::vector<uint32_t> triangles = std::exchange(part.Indices, {});
        for (auto corner = triangles.begin(); corner != triangles.end(); corner += 3) {
            // One corner nearer than the margin, about 0.545, is enough. Only corners are
            // measured, so triangles should be small beside the things that stay bare.
            const bool             isBare  = std::any_of(corner, corner + 3, [&](uint32_t vertex) {
                const Vec3f& place = ground.Mesh.Vertices[vertex].Position;
                return clearance(place.x, place.z) < margin;
            });
            std::vector<uint32_t>& indices = isBare ? lawn.Indices : part.Indices;
            indices.insert(indices.end(), corner, corner + 3);
        }
    }
    // This waits until the loop is over, since adding a part could move those it runs through.
    ground.Mesh.Parts.push_back(lawn);
}
