/*
 * Fills a bundle with the materials that shapes ask for by name. Surfaces with a painted picture
 * go through one table and one loop, which also offers them. Those that are mere colours and
 * reflections follow singly and are offered from a list at the end. Some entries refer to others
 * by name, so a name changed in one place has to be changed wherever it is used.
 */
#include "Pieces/Kit.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Pictures.h"
#include "Craft/Scenery.h"
#include "Pieces/Ground.h"
#include "Writer/MaterialAnim.h"

namespace {

constexpr int   WaterType  = 7;
constexpr float WaveHeight = 0.012f, WaveSpeed = 1.1f, WaveSlope = 0.6f;
constexpr float RaftsWaveHeight = 0.003f;  // nor is foam on them higher than a raft's logs

// An initialiser that sets Flags replaces the member's own default, so the Default bit is joined
// in here.
constexpr uint32_t FlagsWith(FlagSet<MaterialFlag> flags)
{
    return flags.ToWord() | static_cast<uint32_t>(MaterialFlag::Default);
}

}  // namespace

void AddMaterials(Bundle& kit)
{
    // Shining rows, WET_STONE, SLIME and PEEL all mirror this picture, and find it by this very
    // name.
    writer::AddBitmap(kit.File, "SURROUNDINGS", PaintSurroundings(Vec3f{ -0.45f, 0.75f, -0.55f }.Normalize()));

    // Rows are filled by position. One that needs a relief but no special material still has to
    // give {} for the material, as BRICKS does.
    struct Row {
        std::string      Name;
        writer::Bitmap   Picture;
        writer::Material Material{};
        float            Relief = 0;  ///< 0: smooth
        bool             Shines = false;
    };
    // Gives a surface its collision word by kind of floor. Rows with {} instead keep the
    // material's default word.
    const auto             solid = [](FloorKind kind) { return writer::Material{ .CollisionWord = SurfaceOf(kind) }; };
    // The three waters are a chain of copies: deepWater starts from this one, and beck from
    // deepWater. What is changed here reaches all of them unless a later line sets it anew, as
    // happens with colour and opacity.
    const writer::Material water{ .Opacity       = 0.7f,
                                  .EffectVector  = { 0, 0, WaveSlope },
                                  .EffectParams  = { WaveHeight, WaveSpeed },
                                  .CollisionWord = SurfaceFlag::Water | ToSurfaceFlags(FloorKind::Water),
                                  .Flags         = FlagsWith(MaterialFlag::FirstBlendLayer),  // else patches of it lie over mist and spray
                                  .Type          = WaterType };
    writer::Material       deepWater = water;
    deepWater.Color                  = { 0.38f, 0.50f, 0.56f };
    deepWater.Opacity                = 0.9f;
    deepWater.CollisionWord |= ToSurfaceFlags(GroundBehaviour::DeepWater);
    // It inherits the collision bits of water and of deep water and adds Flows to them, because
    // the word is only ever widened with |=. Its waves are a quarter as high as the others', 0.003
    // against 0.012, but the slope is doubled from 0.6 to 1.2.
    writer::Material beck = deepWater;
    beck.Color            = { 0.40f, 0.50f, 0.54f };
    beck.Opacity          = 1;  // else patches of it lie over foam and mist, and over the edge of a raft that fades
    beck.EffectParams[0]  = RaftsWaveHeight;
    beck.EffectVector.z   = 2 * WaveSlope;  // they glitter all the same
    beck.CollisionWord |= SurfaceFlag::Flows;
    const Row rows[] = {
        { "GRASS", PaintGrass(), solid(FloorKind::Grass) },
        { "EARTH", PaintEarth(), solid(FloorKind::Earth) },
        { "BRICKS", PaintBricks(), {}, 2 },
        { "PLANKS", PaintPlanks(), solid(FloorKind::Wood), 1.5f },
        { "TIMBER", PaintTimber(), solid(FloorKind::Wood), 1 },
        { "STONE", PaintStone(), {}, 3 },
        { "GRIT", PaintGrit(), {}, 2 },
        { "FUR", PaintFur() },
        { "PLUMAGE", PaintPlumage() },
        { "HIDE", PaintHide(), {}, 0, true },
        { "CLOTH", PaintCloth() },
        { "LEAVES", PaintLeaves(), solid(FloorKind::Grass) },
        { "TILES", PaintTiles(), {}, 2 },
        { "PLASTER", PaintPlaster(), {}, 1 },
        { "METAL", PaintMetal(), solid(FloorKind::Metal), 0, true },
        { "GLASS", PaintDark(), {}, 0, true },
        { "SPRIGS", PaintSprig(), Cutout() },
        { "TUFT", PaintTuft(), Cutout() },
        { "FLOWERS", PaintFlower(), Cutout() },
        { "NETTLE", PaintNettle(), Cutout() },
        { "REED", PaintReed(), Cutout() },
        { "ROSE", PaintRose(), Cutout() },
        { "WATER", PaintWater(), water, 0, true },
        { "DEEP_WATER", PaintWater(), deepWater, 0, true },
        { "BECK", PaintWater(), beck, 0, true },
    };
    // The rows are constant, so the material is copied before the surroundings are put in. Relief
    // goes to AddPainted apart from the material.
    for (const Row& row : rows) {
        writer::Material material = row.Material;
        if (row.Shines)
            material.EnvMap = "SURROUNDINGS";
        AddPainted(kit, row.Name, row.Picture, material, row.Relief);
        kit.OfferMaterial(row.Name);
    }
    // It paints nothing of its own but refers to the pictures of STONE by name, so it depends on
    // that row. The grey colour and the reflection make the difference.
    writer::AddMaterial(
        kit.File, "WET_STONE",
        { .Color = { 0.34f, 0.36f, 0.36f }, .Diffuse = "STONE_PICTURE", .EnvMap = "SURROUNDINGS", .NormalMap = "STONE_RELIEF" });
    // These animate the materials named in them, and have names of their own that must be offered
    // too.
    writer::AddMaterialAnim(kit.File, "WATER_ANIM", { .Material = "WATER" });
    writer::AddMaterialAnim(kit.File, "DEEP_WATER_ANIM", { .Material = "DEEP_WATER" });
    writer::AddMaterial(kit.File, "GLOW", { .Color = { 1, 0.9f, 0.6f }, .SecondColor = { 1, 0.96f, 0.82f } });
    writer::AddMaterial(kit.File, "WISP_FLAME", { .SecondColor = { 0.7f, 0.85f, 0.95f } });
    writer::AddMaterial(kit.File, "PALE_FLAME",
                        { .Color = { 0.36f, 0.5f, 0.5f }, .SecondColor = { 0.5f, 0.85f, 1 } });  // blue also where it is seen through
    // Left at its defaults: shapes that use it bring their colours by Tint, as the little frog
    // does.
    writer::AddMaterial(kit.File, "PAINT", {});
    // Starts as a cutout. The flag is added with |=, not assigned, so that those from Cutout stay.
    writer::Material shade = Cutout();
    shade.SecondColor      = {};
    shade.Flags |= FlagsWith(MaterialFlag::FirstBlendLayer);  // else it lies over dust and smoke
    AddPainted(kit, "FOOT_SHADE", PaintFootShade(), shade);
    writer::AddMaterial(kit.File, "DOWN", { .SecondColor = { 0.8f, 0.8f, 0.77f } });  // light shines through it
    for (const char* name : { "SLIME", "PEEL" })
        writer::AddMaterial(kit.File, name, { .EnvMap = "SURROUNDINGS" });
    // Its blue is its own: in the yellow light that makes finds stand out for a nose, it would be as red as an apple.
    writer::AddMaterial(kit.File, "PLUM", { .Color = { 0.5f, 0.5f, 0.15f }, .SecondColor = { 0.5f, 0.5f, 0.88f } });
    writer::AddMaterial(kit.File, "BLOOM", { .Color = { 0.35f, 0.35f, 0.35f }, .Opacity = 0.4f });  // how much bright things shine over
    // What the table holds was offered in its loop; this list is for the rest. A material or
    // animation added singly above needs its name here as well.
    for (const char* name : { "WET_STONE", "BLOOM", "WATER_ANIM", "DEEP_WATER_ANIM", "GLOW", "WISP_FLAME", "PALE_FLAME", "PAINT",
                              "FOOT_SHADE", "DOWN", "SLIME", "PEEL", "PLUM" })
        kit.OfferMaterial(name);
}
