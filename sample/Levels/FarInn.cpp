/*
 * Builds a small, hazy likeness of a beacon tower with two wings of a house, and scales it to the
 * height asked for. PutFarInn builds the dark body from MakeFarInn first and hangs glow and flare
 * beneath its spot, so both are placed in the body's own measures and scaled with it. They are
 * there from the start, and the story's state alone decides whether they are seen.
 */
#include "Levels/FarInn.h"

#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Scenery.h"
#include "Levels/Story.h"
#include "Pieces/Guidance.h"
#include "Writer/Effects.h"

namespace {

constexpr float BeaconHeight = 4.7f, LampFloor = 3.2f, LampRoof = 3.95f, LampRadius = 0.5f, Footing = 2;

/// One sees the sky between the posts of the lamp, since nothing burns there.
Shape MakeFarInn(const Vec3f& haze)
{
    constexpr float share = 0.5f;
    constexpr Vec3f stone{ 0.2f, 0.19f, 0.24f }, slates{ 0.16f, 0.13f, 0.17f }, lime{ 0.74f, 0.68f, 0.6f };

    Shape      inn;
    const auto paint = [&](const Vec3f& color) -> Shape& { return inn.Use("PAINT").Tint(Mix(color, haze, share), 1); };
    // The shaft starts 2 below the place, as the wings do, so that uneven land shows no gap
    // beneath it.
    paint(stone).At({ 0, -Footing, 0 }).Cylinder(1.2f, 0.66f, LampFloor - 0.1f + Footing, 16);
    inn.At({ 0, LampFloor - 0.12f, 0 }).Cylinder(0.72f, 0.84f, 0.12f, 16);
    for (float post = 0; post < 6; ++post) {
        const Vec3f foot = Around(2 * K_Pi * post / 6, LampRadius, LampFloor);
        inn.At({}).Beam(foot, { foot.x, LampRoof, foot.z }, 0.045f);
    }
    paint(slates).At({ 0, LampRoof, 0 }).Cylinder(0.72f, 0.06f, 0.55f, 16).Ball({ 0, 0.62f, 0 }, { 0.1f, 0.14f, 0.1f }, 8).At({});

    const auto wing = [&](const Vec3f& low, const Vec3f& high, float ridge) {
        constexpr float eaves  = 0.15f;
        const float     middle = (low.z + high.z) / 2;
        paint(lime).Box(low, high);
        // The last corner given twice makes a triangle of the quad: the gable.
        inn.Quad({ low.x, high.y, high.z }, { low.x, ridge, middle }, { low.x, high.y, low.z }, { low.x, high.y, low.z });
        inn.Quad({ high.x, high.y, low.z }, { high.x, ridge, middle }, high, high);
        paint(slates);
        for (const float z : { low.z - eaves, high.z + eaves }) {
            const Vec3f a{ low.x - eaves, high.y - eaves, z }, b{ low.x - eaves, ridge, middle }, along{ high.x - low.x + 2 * eaves, 0, 0 };
            // Each slope is given in both windings, so that it is seen from below the eaves too.
            inn.Quad(a, b, b + along, a + along).Quad(a + along, b + along, b, a);
        }
    };
    wing({ -3.7f, -Footing, -0.8f }, { -1.4f, 0.75f, 0.8f }, 1.75f);
    wing({ -6.2f, -Footing, -1.1f }, { -3.6f, 0.95f, 1.1f }, 2.3f);
    paint(stone).Box({ -2.2f, 1, -0.1f }, { -1.9f, 2.2f, 0.2f }).Box({ -5.6f, 1, -0.1f }, { -5.2f, 2.8f, 0.3f });
    return Unsolid(inn);
}

}  // namespace

Spot PutFarInn(Spot in, const Vec3f& place, float heading, float height, const Vec3f& haze)
{
    constexpr Vec3f flame{ 0, (LampFloor + LampRoof) / 2, 0 };

    Level&     level = in.GetLevel();
    const Spot inn   = in.Build(MakeFarInn(haze), place, heading);
    // BeaconHeight is about the model's own top, 3.95 + 0.62 + 0.14 = 4.71: roof, middle of the
    // knob and its radius. So height is that of the beacon's tip above the place.
    inn->Scale       = height / BeaconHeight;
    // The flare is added once to a level, however many such inns are put there.
    if (level.IsFirst("FAR_BEACON"))
        writer::AddFlare(
            level.File, "FAR_BEACON",
            { .Spots = {
                  { level.AddSprite("FAR_BEACON_STAR", PaintGlare(), MaterialFlag::Additive), { 0.6f, 0.42f, 0.16f, 0.9f }, 0.12f, 0 } } });
    ShowWhile(inn.Build(Unsolid(Shape().Use("GLOW").Ball(flame, { 0.34f, 0.36f, 0.34f }, 8))), Story::Beacon.IsWon());
    ShowWhile(inn.Put("FAR_BEACON", flame, K_Pi), Story::Beacon.IsWon());
    return inn;
}
