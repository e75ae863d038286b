#include "Craft/Spray.h"

#include "Craft/Pictures.h"
#include "Scene/Particles/Particles_K.h"
#include "Writer/Material.h"

namespace {

std::string AddPicture(Bundle& bundle, Spray::Look look)
{
    switch (look) {
    case Spray::Look::Streak:
    case Spray::Look::Spark: return bundle.AddSprite("SPRAY_SPARK", PaintSpark(), MaterialFlag::Additive);
    case Spray::Look::Puff: return bundle.AddSprite("SPRAY_PUFF", PaintPuff());
    case Spray::Look::Chip: return bundle.AddSprite("SPRAY_CHIP", PaintChip());
    case Spray::Look::Star: return bundle.AddSprite("SPRAY_STAR", PaintStar());
    case Spray::Look::Snore: return bundle.AddSprite("SPRAY_SNORE", PaintSnore());
    case Spray::Look::Ring: return bundle.AddSprite("SPRAY_RING", PaintRing(), MaterialFlag::TwoSided);
    default: return bundle.AddSprite("SPRAY_LEAF", PaintLeaf());
    }
}

}  // namespace

writer::Particles::Emitter Spray::Steady(Bundle& bundle) const
{
    constexpr float tumble = 7, bang = 4;  // times the speed
    constexpr float longer = 9;            // than broad: a streak

    writer::Particles::Emitter emitter;
    emitter.MaterialAnim = AddPicture(bundle, Looks);
    emitter.MaxParticles = static_cast<uint16_t>(static_cast<float>(Count) * (Lifetime + 1));
    emitter.Rate         = static_cast<int16_t>(Count);
    emitter.Speed        = Speed;
    emitter.Spin         = Looks == Look::Chip || Looks == Look::Leaf || Looks == Look::Star ? tumble : Looks == Look::Snore ? 0 : 1;
    emitter.Lifetime     = Lifetime;
    emitter.Width = emitter.Height = Size;
    emitter.Gravity                = Gravity;
    emitter.Form                   = { Tilt + Spread / 2, Spread / 2, 0, K_Pi };
    emitter.Color                  = { { 0, Vec4f::FromVec3(Color / 2) } };
    emitter.Factors                = { { 0, IsWreck ? Vec4f{ 1, 1, bang, Opacity } : Vec4f{ 1, 1, 1, 0 } },
                                       { 0.08f, { 1, 1, 1, Opacity } },
                                       { 0.6f, { (1 + Growth) / 2, 1, EndSpeed, Opacity } },
                                       { 1, { Growth, 1, EndSpeed, 0 } } };
    if (Looks == Look::Streak) {
        emitter.Flags |= FlagSet{ EmitterFlag::Horizontal, EmitterFlag::AlongWay }.ToWord();
        emitter.Height = longer * Size;
        emitter.Spin   = 0;
        emitter.Form   = { K_Pi / 2, Spread / 4, K_Pi / 2, Spread };
    }
    if (Looks == Look::Ring || LiesFlat)
        emitter.Flags |= static_cast<uint32_t>(EmitterFlag::Horizontal);
    if (Radius > 0) {
        emitter.From = writer::Particles::Shape::Disc;
        emitter.Form = { Radius, 1, Radius + std::tan(Spread), 0 };
    }
    return emitter;
}

writer::Particles::Emitter Spray::Burst(Bundle& bundle) const
{
    writer::Particles::Emitter emitter = Steady(bundle);
    emitter.Flags &= ~static_cast<uint32_t>(EmitterFlag::Loops);
    if (Looks == Look::Streak) {
        emitter.Duration = 0.25f;  // all along his way
        return emitter;
    }
    emitter.Flags |= static_cast<uint32_t>(EmitterFlag::Burst);
    emitter.Duration = 0.1f;
    return emitter;
}

void OfferEffect(Bundle& bundle, const std::string& name, std::vector<writer::Particles::Emitter> emitters)
{
    if (!bundle.IsFirst(name))
        return;
    writer::AddParticles(bundle.File, name, { .Emitters = std::move(emitters) });
    bundle.Offer(name);
}

void OfferLight(Bundle& bundle, const std::string& name, writer::Bitmap picture, const Vec3f& color)
{
    constexpr FlagSet<MaterialFlag> flags{ MaterialFlag::Default, MaterialFlag::Additive, MaterialFlag::ClampU };

    for (Vec4f& pixel : picture.Pixels)
        pixel = { pixel.x * color.x, pixel.y * color.y, pixel.z * color.z, pixel.w };
    writer::AddBitmap(bundle.File, name + "_PICTURE", picture);
    writer::AddMaterial(bundle.File, name, { .Color = { 1, 1, 1 }, .Flags = flags.ToWord(), .Diffuse = name + "_PICTURE" });
    bundle.OfferMaterial(name);
}
