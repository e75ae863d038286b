/*
 * Paints the yard's pictures and writes them into the file with the materials that use them. A
 * table holds the name, picture, relief and shine of each textured material, and one loop turns
 * every row into bitmaps and a material, tied together by names built from the row's own. The
 * surroundings that shining rows reflect are written before the loop, the water's animation and a
 * glow without a picture after it.
 */
#include "Levels/Yard/YardParts.h"

#include "Craft/Pictures.h"
#include "Levels/Yard/YardPlan.h"
#include "Writer/Material.h"
#include "Writer/MaterialAnim.h"

#include <string>

namespace {

constexpr int      WaterType     = 7;
constexpr uint32_t StandardFlags = 0x800000, TwoSided = 0x20000, Clamped = 0x300, FirstBlended = 0x100000;
constexpr uint32_t SoftSurface = 0, WaterSurface = 8;  // for what moves about

constexpr float WaveHeight = 0.012f, WaveSpeed = 1.1f, WaveSlope = 0.6f;

}  // namespace

void AddYardMaterials(writer::BigFile& file)
{
    // Painted once and shared by name among the shining rows. SunWay is reversed and brought to
    // length 1 first.
    writer::AddBitmap(file, "YARD_SURROUNDINGS", PaintSurroundings(Vec3f(-SunWay).Normalize()));

    struct Row {
        std::string      Name;
        writer::Bitmap   Picture;
        float            Relief = 0;  ///< 0: smooth
        bool             Shines = false;
        writer::Material Material{};
    };
    const writer::Material plant{ .CollisionWord = SoftSurface, .Flags = StandardFlags | TwoSided | Clamped };
    const Row              rows[] = {
                     { "YARD_GRASS", PaintGrass() },
                     { "YARD_EARTH", PaintEarth(), 0, false, { .Flags = StandardFlags | FirstBlended } },
                     { "YARD_BRICKS", PaintBricks(), 2 },
                     { "YARD_PLANKS", PaintPlanks(), 1.5f },
                     { "YARD_STONE", PaintStone(), 2 },
                     { "YARD_WET_STONE", PaintStone(), 1, true, { .Color = { 0.34f, 0.36f, 0.36f } } },
                     { "YARD_LEAVES", PaintLeaves() },
                     { "YARD_TILES", PaintTiles(), 2 },
                     { "YARD_PLASTER", PaintPlaster(), 1 },
                     { "YARD_METAL", PaintMetal(), 0, true },
                     { "YARD_GLASS", PaintDark(), 0, true },
                     { "YARD_SPRIGS", PaintSprig(), 0, false, plant },
                     { "YARD_TUFT", PaintTuft(), 0, false, plant },
                     { "YARD_FLOWERS", PaintFlower(), 0, false, plant },
                     { "YARD_WATER",
                       PaintWater(),
                       0,
                       true,
                       { .Opacity       = 0.7f,
                         .EffectVector  = { 0, 0, WaveSlope },
                         .EffectParams  = { WaveHeight, WaveSpeed },
                         .CollisionWord = WaterSurface,
                         .Type          = WaterType } },
    };
    // YARD_BRICKS gives YARD_BRICKS_PICTURE and, since its relief is 2, YARD_BRICKS_RELIEF, raised
    // from the same picture. YARD_GRASS has relief 0 and gets no normal map. The rows are const,
    // so the names are filled into a copy that keeps the flags and colours from the table.
    for (const Row& row : rows) {
        writer::Material material = row.Material;
        material.Diffuse          = row.Name + "_PICTURE";
        writer::AddBitmap(file, material.Diffuse, row.Picture);
        if (row.Relief > 0) {
            material.NormalMap = row.Name + "_RELIEF";
            writer::AddBitmap(file, material.NormalMap, RaiseRelief(row.Picture, row.Relief));
        }
        if (row.Shines)
            material.EnvMap = "YARD_SURROUNDINGS";
        writer::AddMaterial(file, row.Name, material);
    }
    // The animation finds the water by name, so this string has to match the row's.
    writer::AddMaterialAnim(file, "YARD_WATER_ANIM", { .Material = "YARD_WATER" });
    writer::AddMaterial(file, "YARD_GLOW", { .Color = { 1, 0.9f, 0.6f }, .SecondColor = { 1, 0.85f, 0.5f } });
}
