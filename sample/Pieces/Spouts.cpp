/*
 * Builds spouts that throw a jet of water to a chosen place, a lever that turns one to another
 * heading, and a heap of mud. One gravity serves the jet's speed, its drops and its splashes, so
 * what is seen fits what PutSpout reckons with. AddJetEffects offers the picture that the jet
 * names as its texture.
 */
#include "Pieces/Spouts.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Pieces/Ambience.h"
#include "Pieces/Ground.h"
#include "Pieces/Kit.h"
#include "Pieces/Springs.h"
#include "Pieces/Waypoints.h"

namespace {

constexpr float SpoutLength = 0.3f, WaterGravity = 3;
constexpr Vec3f Foam{ 0.85f, 0.95f, 1 }, Mud{ 0.24f, 0.17f, 0.11f };

Shape MakeTrough()
{
    constexpr float half = 0.035f, board = 0.008f, back = -0.1f, side = 0.04f;

    Shape trough;
    trough.Use("PLANKS", 0.3f).Box({ -half, 0, back }, { half, board, SpoutLength });
    for (const float x : { -half - board, half })
        trough.Box({ x, 0, back }, { x + board, side, SpoutLength });
    trough.At({ 0, 0, back }).Cylinder(0.07f, 0.08f, 0.14f).Use("METAL").At({ 0, 0.1f, back }).Cylinder(0.08f, 0.082f, 0.012f);
    // The water, below the top of the sides: it fills from 0.008 to 0.02 of their 0.04.
    trough.At({}).Use("PAINT").Tint({ 0.55f, 0.72f, 0.8f }, 1).Box({ -half, board, back }, { half, side / 2, SpoutLength });
    trough.Mesh.IsSolid = false;
    return trough;
}

/// One skin over all its lumps: balls would show where they meet.
Shape MakeMudHeap()
{
    constexpr float reach = 0.28f, height = 0.25f, sunk = 0.03f;

    Shape heap;
    heap.Use("MUD").Tint({ 0.3f, 0.21f, 0.14f }, 0.6f).Sheet(26, 26, { 4, 4 }, [](float u, float v) {
        const float x = reach * (1 - 2 * u), z = reach * (2 * v - 1), away = std::hypot(x, z) / reach;
        const float lumps = 0.09f * Patches(x, z, 0.08f, 9) + 0.04f * Patches(x, z, 0.03f, 10) - 0.055f;
        // Falls away by the cube to nothing at the reach, where sunk takes it on to 0.06 below its
        // foot. The corners of the sheet lie deeper still, so on level ground no straight edge
        // shows.
        return Vec3f{ x, (height + lumps) * (1 - std::pow(std::min(away, 1.0f), 3.0f)) - sunk * (1 + away), z };
    });
    return heap;
}

}  // namespace

void AddJetEffects(Bundle& kit)
{
    Spray drops{
        .Looks = Spray::Look::Puff, .Color = Foam, .Count = 4, .Size = 0.025f, .Spread = 1, .Lifetime = 0.35f, .Gravity = WaterGravity
    };
    // The burst is taken before look and colour change; the mud's drops share the other settings.
    OfferEffect(kit, "FX_SPLASHJET", { drops.Burst(kit) });
    drops.Looks = Spray::Look::Chip;
    drops.Color = Mud;
    OfferEffect(kit, "FX_SPLASHDIRT", { drops.Burst(kit) });
    OfferLight(kit, "JET_WATER", PaintSpark(), { 0.06f, 0.09f, 0.12f });
}

Spot PutSpout(Spot in, const Vec3f& foot, float height, float reach, float heading)
{
    // Falling takes sqrt(2 * height / gravity), and in that time a drop has to get from the lip to
    // reach. From a height of 1.5 that is 1, so a reach of 1.3 needs a speed of 1. Height must be
    // above 0, and reach beyond SpoutLength, or the water flies backwards.
    const float speed = (reach - SpoutLength) / std::sqrt(2 * height / WaterGravity);

    // The eye passes through the post: nobody is seen from straight above because he runs by.
    constexpr float half = 0.033f;
    Shape           post = Unsolid(Shape().Use("TIMBER", 0.3f).Cylinder(0.035f, 0.028f, height, 8));
    post.Mesh.Boxes      = { { { { -half, 0, -half }, { half, height, half } }, SurfaceFlag::Solid } };
    in.Build(post, foot);
    const Spot spout = in.Build(MakeTrough(), foot + K_UpAxis * height, heading).Named("SPOUT");
    spout.Mark("LIQUID_FLOW", { 0, 0.015f, SpoutLength })
        .Define("NBPARTICULES 160;NBFXCOLLIDE 8;COLLIDABLE 1;LIFETIME 1;TIMEBETWEENSUB 0.05;TEXTURE JET_WATER")
        .Define("SIZESTART 0.05;SIZEEND 0.08;RAYONDISPERSION 0.015;ANGLEDISPERSION 0.06")
        .Define("SPEED " + std::to_string(speed) + ";GRAVITY " + std::to_string(WaterGravity));
    // Where the jet comes down, seen from the trough.
    PutAir(spout, { 0, -height, reach }, Air::Spout, 1);
    // The trough, not the post: it is what PutSpoutLever turns.
    return spout;
}

Spot PutSpoutLever(Spot in, const Vec3f& place, Spot spout, float heading)
{
    constexpr float turnTime = 0.6f;
    constexpr Vec3f reach{ 0.7f, 0.3f, 0.7f };  // from a step away

    // Starts from the rotation that the spout has at this moment, so that has to be final before
    // the lever is put. It waits for the event, which is given its name, and plays once.
    const std::string turn  = spout.Animate({ .Duration   = turnTime,
                                              .Rotation   = { { 0, spout->Rotation }, { turnTime, Quat::SetAxisAngle(heading, K_UpAxis) } },
                                              .AutoStart  = false,
                                              .PlaysOnce  = true,
                                              .NeverAgain = true });
    const Spot        event = PutEvent(in, place, reach, 0, { turn }).Named("SPOUT_LEVER").Define("SWITCH_MODE;ACTION_DANS_VOLUME");
    PutLever(event, {}).Named("SWITCH");
    // He stops before it, and nobody balances on it.
    in.Build(Shape().Use(OfferUnseen(in.GetLevel())).Cylinder(0.09f, 0, 0.35f, 4), place, QuarterTurn / 2);
    return event;
}

Spot PutMudHeap(Spot in, const Vec3f& place)
{
    // A thing with a flat top stays whole until the eye is in it: this one isn't to show what it hides.
    const writer::Lod::Box core{ { { -0.15f, -0.1f, -0.15f }, { 0.15f, 0.1f, 0.15f } }, SurfaceFlag::Solid };

    // The prop is made once for a level; further heaps only place it again.
    if (in.GetLevel().IsFirst("MUD_HEAP"))
        in.GetLevel().AddProp("MUD_HEAP", MakeMudHeap(),
                              { .Spheres     = { { "HEAP", { 0, 0.02f, 0, 0.25f }, SurfaceFlag::Solid } },  // the eye looks over it
                                .Boxes       = { core },
                                .Defines     = "WASHED 150",
                                .Room        = { { -0.18f, -0.03f, -0.18f }, { 0.18f, 0.3f, 0.18f } },
                                .CastsShadow = false });
    return in.Put("MUD_HEAP", place);
}
