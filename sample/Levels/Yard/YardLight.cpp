#include "Levels/Yard/YardParts.h"

#include "Craft/Pictures.h"
#include "Levels/Yard/YardPlan.h"
#include "Writer/Effects.h"
#include "Writer/Light.h"
#include "Writer/Material.h"
#include "Writer/MaterialAnim.h"
#include "Writer/Places.h"

namespace {

constexpr uint32_t StandardFlags = 0x800000, Clamped = 0x300, Additive = 0x1000;

void AddSky(writer::BigFile& file)
{
    writer::Warp sky;
    for (int face = 0; face < 6; ++face) {
        const std::string name = "YARD_SKY" + std::to_string(face);
        writer::AddBitmap(file, name + "_PICTURE", PaintSky(face, Vec3f(-SunWay).Normalize()));
        writer::AddMaterial(file, name, { .Flags = StandardFlags | Clamped, .Diffuse = name + "_PICTURE" });
        writer::AddMaterialAnim(file, name + "_ANIM", { .Material = name });
        sky.Faces[static_cast<size_t>(face)] = name + "_ANIM";
    }
    writer::AddWarp(file, "YARD_SKY", sky);
}

void AddGlare(writer::BigFile& file)
{
    const auto add = [&](const std::string& name, const writer::Bitmap& picture) {
        writer::AddBitmap(file, name + "_PICTURE", picture);
        writer::AddMaterial(file, name, { .Flags = StandardFlags | Clamped | Additive, .Diffuse = name + "_PICTURE" });
        writer::AddMaterialAnim(file, name + "_ANIM", { .Material = name });
        return name + "_ANIM";
    };
    const std::string glare = add("YARD_GLARE_STAR", PaintGlare()), ring = add("YARD_GLARE_RING", PaintRing());
    writer::AddFlare(file, "YARD_GLARE",
                     { .Spots = {
                           { glare, { 0.50f, 0.40f, 0.22f, 0.9f }, 0.22f, 0 },
                           { ring, { 0.40f, 0.25f, 0.15f, 0.10f }, 0.07f, 0.36f },
                           { ring, { 0.20f, 0.35f, 0.30f, 0.10f }, 0.04f, 0.62f },
                           { ring, { 0.25f, 0.25f, 0.45f, 0.08f }, 0.12f, 0.85f },
                       } });
}

}  // namespace

void AddYardLight(writer::BigFile& file)
{
    AddSky(file);

    writer::Light sun;
    sun.Orientation = Quat::FromTo(K_ForwardAxis, SunWay);
    sun.Color       = { 0.80f, 0.73f, 0.60f };
    sun.Ambient     = { 0.35f, 0.39f, 0.46f };
    writer::AddLight(file, "YARD_SUN", sun);
    writer::AddOmni(file, "YARD_SHADOWS", { .Color = {}, .FadeStart = 50, .Range = 60, .CastsShadows = true });
    writer::AddOmni(file, "YARD_LAMPLIGHT", { .Color = { 0.5f, 0.36f, 0.18f }, .FadeStart = 0.3f, .Range = 2.2f });

    writer::AddFog(file, "YARD_HAZE", { .Color = { 0.74f, 0.80f, 0.84f }, .Position = { 0, -1, 0 }, .Height = 90 });
    AddGlare(file);
}
