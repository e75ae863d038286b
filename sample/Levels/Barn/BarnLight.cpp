#include "Levels/Barn/BarnParts.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Pieces/Daylight.h"
#include "Pieces/Waypoints.h"

namespace barn {
namespace {

constexpr Vec3f Shade{ 0.47f, 0.485f, 0.53f }, Sunlight{ 0.62f, 0.5f, 0.27f }, Lamplight{ 0.5f, 0.33f, 0.11f },
    Firelight{ 0.45f, 0.2f, 0.04f };

/// It looks into the room to the side of Across x Down, and has a cross of bars.
struct Window {
    Vec3f Corner, Across, Down;

    Vec3f At(float u, float v) const { return Corner + Across * u + Down * v; }
    Vec3f GetNormal() const { return Across.Cross(Down).Normalize(); }
    bool  IsSunny() const { return GetNormal().DotProduct(SunWay) > 0; }
};

constexpr float Clear = 0.02f;  // of the wall behind it

constexpr Window InSouthWall(float x)
{
    return { { x + 0.45f, 2.35f, Clear }, { -0.9f, 0, 0 }, { 0, -0.8f, 0 } };
}
constexpr Window InNorthWall(float x)
{
    return { { x - 0.35f, 2.35f, Width - Clear }, { 0.7f, 0, 0 }, { 0, -0.6f, 0 } };
}
constexpr Window InRoof(float x)
{
    constexpr float pitch = (Ridge - Eaves) / (Width / 2), upper = 1.9f, lower = 1.1f;
    return { { x + 0.45f, Eaves + pitch * upper - Clear, upper }, { -0.9f, 0, 0 }, { 0, pitch * (lower - upper), lower - upper } };
}

constexpr Window Windows[] = { InSouthWall(3),
                               InSouthWall(7),
                               InSouthWall(9.4f),
                               InRoof(1.2f),
                               InRoof(4.9f),
                               InRoof(7.2f),
                               InNorthWall(3),
                               InNorthWall(9),
                               { { Clear, 2.3f, 3.5f }, { 0, 0, 0.9f }, { 0, -0.8f, 0 } },
                               { { Length - Clear, 2.3f, 4.4f }, { 0, 0, -0.9f }, { 0, -0.8f, 0 } } };

/// Each hangs from a joist, a tie beam or the rail of a wall.
constexpr Vec3f Lanterns[] = {
    { 2.48f, 0.75f, 7.2f }, { 10.46f, 0.75f, 6.5f }, { 10, 2.2f, 7.3f }, { 10.5f, 0.75f, 0.06f }, { 0.06f, 0.75f, 1.8f }
};
constexpr Vec3f Flames = Kiln + Vec3f{ 0, 0.25f, -0.4f }, Doorway{ DoorX, 0.5f, -0.6f };

/// 0 to 1.
float GetSunThrough(const Window& window, const Joinery& joinery, const Vec3f& place)
{
    constexpr float blur = 0.07f;

    const Vec3f normal = window.GetNormal();
    const Vec3f pane   = place - SunWay * ((place - window.Corner).DotProduct(normal) / SunWay.DotProduct(normal));
    float       light  = 1;
    for (const Vec3f& side : { window.Across, window.Down }) {
        const float offMiddle = std::abs((pane - window.Corner).DotProduct(side) / side.DotProduct(side) - 0.5f);
        light *= Smooth(0.01f, 1.4f * blur, offMiddle) * (1 - Smooth(0.5f - blur, 0.5f + blur, offMiddle));
    }
    return light > 0 && !joinery.IsBlocked(place, pane) ? light : 0;
}

float GetShineOf(const Vec3f& lamp, float reach, const Vec3f& place, const Vec3f& normal)
{
    const Vec3f way  = lamp - place;
    const float away = way.GetNorm() + 0.001f;
    return (1 - Smooth(0, reach, away)) * K_Clamp(0.35f + 0.65f * way.DotProduct(normal) / away, 0, 1);
}

/// Bright at the top, and fading to both sides and to its end.
writer::Bitmap PaintSunbeam()
{
    return PaintPicture(64, [](float u, float v) {
        return Sunlight * (0.2f * std::sin(K_Pi * u) * (0.5f + Noise(u, 0, 7, 1, 3)) * Smooth(0, 0.04f, v) * (1 - Smooth(0.25f, 1, v)));
    });
}

void CastSunbeam(Level& level, const Window& window)
{
    Shape beam;
    beam.Use("BARN_SUNBEAM").Mesh.IsSolid = false;
    const auto fall                       = [](const Vec3f& from) { return SunWay * (from.y / -SunWay.y); };
    for (const float share : { 0.2f, 0.8f }) {
        beam.Sheet(1, 1, { 1, 1 }, [&](float u, float v) { return window.At(u, share) + fall(window.At(u, share)) * v; });
        beam.Sheet(1, 1, { 1, 1 }, [&](float u, float v) { return window.At(share, u) + fall(window.At(share, u)) * v; });
    }
    level.Build(beam);
    level.Put("FX_BARN_DUST", window.At(0.5f, 0.5f) + fall(window.At(0.5f, 0.5f)) * 0.92f);
}

void Glaze(Joinery& joinery, Shape& panes, const Window& window)
{
    panes.Tint(window.IsSunny() ? Vec3f{ 1, 0.95f, 0.78f } : Vec3f{ 0.66f, 0.80f, 0.95f }, 1)
        .Quad(window.At(0, 0), window.At(1, 0), window.At(1, 1), window.At(0, 1));
    for (const float share : { 0.0f, 0.5f, 1.0f })
        joinery.Trim(Oak).Beam(window.At(share, 0), window.At(share, 1), 0.025f).Beam(window.At(0, share), window.At(1, share), 0.025f);
}

/// A thing of its own: it fades with its glass.
void HangLantern(Level& level, const Vec3f& place)
{
    constexpr float radius = 0.05f, height = 0.12f, chain = 0.25f;

    Shape lantern;
    lantern.Use("BARN_PANE").Tint({ 1, 0.78f, 0.38f }, 1).Cylinder(0.8f * radius, radius, height, 6);
    lantern.Use("METAL").Tint({ 0.1f, 0.1f, 0.1f }, 1).At(K_UpAxis * -0.015f).Cylinder(radius, radius, 0.015f, 6);
    lantern.At(K_UpAxis * height).Cylinder(1.3f * radius, 0, radius, 6).Cylinder(0.004f, 0.004f, chain, 4);
    lantern.Mesh.IsSolid = false;
    lantern.Mesh.Boxes = { { { { -radius, 0, -radius }, { radius, height + radius, radius } }, SurfaceFlag::Solid } };  // the eye may pass
    level.Build(lantern, place);
}

void LightKiln(Level& level)
{
    PutFirelight(level, Flames, { .Color = Firelight, .FadeStart = 0.2f, .Range = 1.9f });
    PutLightVolume(level, Flames - Vec3f{ 0, Flames.y, 0.3f }, { 1.4f, 0.6f, 1 }, { 1.4f, 0.95f, 0.6f });
    PutLightVolume(level, { Length / 2, -1, Width / 2 }, { 2 * Length, 2 * Ridge, 2 * Width }, { 1.15f, 1.08f, 0.95f });
}

/// What is left of the light where smoke has blackened the chimney.
float GetSoot(const Vec3f& place)
{
    const bool isChimney = std::abs(place.x - Kiln.x) < 0.45f && place.z > Kiln.z - 0.05f;  // what hangs there is clean
    return isChimney ? 1 - 0.6f * Smooth(1.1f, 2.7f, place.y + 0.5f * Cloud(place.x / 2, place.y / 4, 8, 9)) : 1;
}

/// Of the floor: where everybody walks it is polished, and elsewhere lie dust and chaff.
Vec3f GetWear(const Vec3f& place)
{
    constexpr Vec3f polished{ 1.12f, 1.1f, 1.06f }, dusty{ 1.02f, 0.88f, 0.66f };
    constexpr Vec3f corners[]{ { DoorX, 0, -1 }, { DoorX, 0, 1 }, { 2.6f, 0, 2.9f }, { 4, 0, 4 }, { 8, 0, 4 }, { 10, 0, 3.6f }, Scales };

    float away = Length;
    for (size_t i = 1; i < std::size(corners); ++i) {
        const Vec3f way = corners[i] - corners[i - 1], from = Vec3f{ place.x, 0, place.z } - corners[i - 1];
        away = std::min(away, (from - way * K_Clamp(from.DotProduct(way) / way.GetNorm2(), 0, 1)).GetNorm());
    }
    const float dust = Smooth(0.35f, 0.75f, Patches(place.x, place.z, 0.9f, 61) + 0.25f * Patches(place.x, place.z, 0.25f, 62) - 0.1f);
    return Mix(polished, Mix({ 0.9f, 0.9f, 0.9f }, dusty, dust), Smooth(0.25f, 0.75f, away + 0.3f * Patches(place.x, place.z, 0.4f, 63)));
}

/// Of the outer walls: damp and green at the foot, streaked below the eaves, and no stretch as bright as the next one.
Vec3f GetStains(const Vec3f& place, const Vec3f& normal)
{
    constexpr float near = 0.03f;
    constexpr Vec3f pale{ 1.12f, 1.06f, 0.95f }, grimy{ 0.8f, 0.76f, 0.72f }, moss{ 0.55f, 0.66f, 0.42f }, rain{ 0.6f, 0.58f, 0.56f };

    const bool isWall =
        std::abs(normal.y) < 0.1f && (place.x < near || place.z < near || place.x > Length - near || place.z > Width - near);
    if (!isWall)
        return { 1, 1, 1 };
    const float along   = place.x + 1.3f * place.z;
    const float mossy   = Smooth(0.55f, 0.1f, place.y - 0.5f * (Patches(along, 3, 0.8f, 64) - 0.4f));
    const float streaks = Smooth(1.2f, Eaves, place.y) * Smooth(0.4f, 0.7f, Patches(along, 5, 0.35f, 65));
    const Vec3f face    = Mix(pale, grimy, Smooth(0.3f, 0.7f, Patches(along, 2 * place.y, 1.3f, 66)));
    return Mix(Mix(face, rain, 0.7f * streaks), moss, 0.5f * mossy);
}

Vec3f Tinted(const Vec3f& light, const Vec3f& tint)
{
    return { light.x * tint.x, light.y * tint.y, light.z * tint.z };
}

}  // namespace

Vec3f GetLightAt(const Joinery& joinery, const Vec3f& place, const Vec3f& normal)
{
    const float gloom = 1 - 0.1f * Smooth(1.5f, Ridge, place.y),
                wear  = 0.85f + 0.3f * Cloud(place.x / Length, (place.z + place.y) / Width, 8, 2, 2);
    Vec3f light       = Shade * (gloom * wear * (0.35f + 0.7f * joinery.GetOpenness(place, normal)));
    for (const Window& window : Windows) {
        light += Shade * (0.5f * GetShineOf(window.At(0.5f, 0.5f), 2, place, normal));
        if (window.IsSunny() && normal.DotProduct(SunWay) < 0)
            light += Sunlight * GetSunThrough(window, joinery, place + normal * 0.02f);
    }
    for (const Vec3f& lantern : Lanterns)
        light += Lamplight * GetShineOf(lantern, 1.9f, place, normal);
    light = light * GetSoot(place);
    light = Tinted(light, place.y < 0.003f && normal.y > 0.99f ? GetWear(place) : GetStains(place, normal));
    return light + Firelight * (0.5f * GetShineOf(Flames, 1.6f, place, normal)) + Sunlight * GetShineOf(Doorway, 1.8f, place, normal);
}

void LetLightIn(Level& level, Joinery& joinery)
{
    constexpr Vec3f unlit{}, glowing{ 1, 1, 1 };
    constexpr Spray dust{ .Color    = { 1, 0.85f, 0.55f },
                          .Count    = 6,
                          .Size     = 0.014f,
                          .Speed    = 0.07f,
                          .Spread   = 0.6f,
                          .Lifetime = 7,
                          .Opacity  = 0.7f,
                          .Radius   = 0.4f };

    LightLevel(level, { .SunWay    = SunWay,
                        .Sun       = { 0.36f, 0.33f, 0.26f },
                        .Ambient   = { 0.7f, 0.69f, 0.7f },
                        .IsIndoors = true,
                        .Haze      = { 0.50f, 0.37f, 0.20f },
                        .HazeDepth = 60 });
    LightKiln(level);

    AddPainted(level, "BARN_SUNBEAM", PaintSunbeam(), Shine(glowing));
    writer::AddMaterial(level.File, "BARN_PANE", { .Color = unlit, .SecondColor = glowing });
    OfferEffect(level, "FX_BARN_DUST", { dust.Steady(level) });

    Shape panes;
    panes.Use("BARN_PANE").Mesh.IsSolid = false;
    for (const Window& window : Windows) {
        Glaze(joinery, panes, window);
        if (window.IsSunny())
            CastSunbeam(level, window);
    }
    for (const Vec3f& lantern : Lanterns)
        HangLantern(level, lantern);
    level.Build(panes);
}

}  // namespace barn
