/*
 * Puts groups of small animals that a trigger zone directs, and a single sheep that stands by
 * itself. For a group, PutFlock puts one member and a zone linked to it by name, and the zone gets
 * its numbers from the caller. Perches, roosts and the room to flee are then put into that zone,
 * and count from its place. The effects for crushed animals are offered by the functions that need
 * them.
 */
#include "Pieces/Flocks.h"

#include "Cast/Cries.h"
#include "Cast/Critters/Critter.h"
#include "Collision/SurfaceFlag.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Pieces/Ambience.h"
#include "Vocabulary/Sounds.h"

namespace {

// Ties the figure to the kind of zone that directs it. The name is used for the library object
// and, with _ZONE added, for the zone.
struct Species {
    const char* Name;
    Figure (*Make)();
    const char* Zone;
};
constexpr Species Bees{ "G_BEE", MakeBee, "HoveringGroupTriggerZone_G" };
constexpr Species Grouse{ "G_GROUSE", MakeGrouse, "PigeonGroupTriggerZone_G" };
constexpr Species Hens{ "G_HEN", MakeFlyingHen, "PigeonGroupTriggerZone_G" };
constexpr Species Mussels{ "G_MUSSEL", MakeMussel, "SwarmClamsGroupTriggerZone_G" };
constexpr Species Ants{ "G_ANT", MakeAnt, "AntSwarmGroupTriggerZone_G" };
constexpr Species Ticks{ "G_TICK", MakeTick, "SwarmMeanGroupTriggerZone_G" };

/// It reaches a little into the ground, so that who stands on that is surely inside.
writer::CollisionVolume::Box PatchOf(const Vec3f& size)
{
    constexpr float depth = 0.02f;
    // A patch 0.5 high has its middle at 0.23 and reaches from -0.02 to 0.48.
    return { { 0, size.y / 2 - depth, 0 }, size / 2 };
}

// The parameters go by position, and what they mean depends on the zone of the species. Those that
// a caller leaves out are 0.
Spot PutFlock(Spot in, const Species& species, const Vec3f& place, const Vec3f& size, const std::array<float, 12>& parameters)
{
    constexpr float movesWithin = 3, seenWithin = 8;  // beyond the patch

    if (Level& level = in.GetLevel(); level.IsFirst(species.Name)) {
        const SoundSet sounds = { { Sound::Death, Synth().Hiss(0.08f, 3200, 1500, 0.5f).Tone(0.07f, 700, 250, 0.3f).Once() } };
        AddFigureWithCries(level, species.Name, species.Make(), { .Sounds = sounds, .CastsShadow = false });
        level.Offer(species.Name);
    }
    // Just one member is put, however many are asked for; the count goes to the zone as a
    // parameter.
    const std::string first = in.Put(species.Name, place)->Name;
    // Half the diagonal, so that the corners of the patch are covered too. A patch of 3 by 4 gives
    // 2.5, and so the distances 5.5 and 10.5. The second stays the larger one, so that they come
    // to rest before they vanish.
    const float       reach = size.GetNormXZ() / 2;
    return in.PutVolume({ .Boxes = { PatchOf(size) }, .Links = { first }, .Parameters = parameters, .Id = species.Zone }, place)
        .Named(std::string(species.Name) + "_ZONE")
        .Define("DEACTIVATE_DIST " + std::to_string(reach + movesWithin))
        .Define("HIDE_DIST " + std::to_string(reach + seenWithin));
}

void OfferShards(Level& level, const char* name, const Vec3f& color)
{
    const Spray shards{ .Looks = Spray::Look::Chip, .Color = color, .Size = 0.02f, .Speed = 0.8f, .Spread = 0.9f, .Gravity = 3 };
    OfferEffect(level, name, { shards.Burst(level) });
}

void OfferCrushedInsects(Level& level)
{
    OfferShards(level, "FX_BreakAnts", { 0.5f, 0.2f, 0.15f });
}

}  // namespace

Spot PutSheep(Spot in, const Vec3f& place, float heading)
{
    // Small and round: what pushes him round the sheep reaches beyond it, and he gets stuck nowhere.
    const std::vector<writer::Lod::Sphere> body{ { "DURL", { 0, 0.14f, 0, 0.09f }, SurfaceFlag::Solid } };

    // This one has no zone and no orders: the figure is made once and then put like any other
    // object.
    if (Level& level = in.GetLevel(); level.IsFirst("F_SHEEP"))
        AddFigureWithCries(level, "F_SHEEP", MakeSheep(), { .Spheres = body });
    return in.Put("F_SHEEP", place, heading);
}

Spot PutBees(Spot in, const Vec3f& place, const Vec3f& size, const std::vector<Vec3f>& perches, int count)
{
    constexpr float hoverTime = 5, hoverSpread = 2, restTime = 2, restSpread = 1;

    // The order matters: count, then each time followed by its spread.
    const Spot zone = PutFlock(in, Bees, place, size, { static_cast<float>(count), hoverTime, hoverSpread, restTime, restSpread });
    for (const Vec3f& perch : perches)
        zone.Mark("PERCH", perch);
    // Put beside the zone and not into it, so it takes the place as it was given.
    PutAir(in, place, Air::Bees, 1);
    return zone;
}

Spot PutGrouse(Spot in, const Vec3f& place, const Vec3f& size, const std::vector<Roost>& roosts, bool areHens)
{
    const Spot zone = PutFlock(in, areHens ? Hens : Grouse, place, size, {});
    // Home and refuge both count from the place of the zone. The refuge is marked within its
    // roost, so the home is taken off: home { 1, 0, 0 } and refuge { 4, 2, 0 } give { 3, 2, 0 }.
    for (const Roost& roost : roosts)
        zone.Mark("ROOST", roost.Home).Mark("REFUGE", roost.Refuge - roost.Home);
    return zone;
}

Spot PutMussels(Spot in, const Vec3f& place, const Vec3f& size, int count)
{
    OfferShards(in.GetLevel(), "FX_BreakClams", { 0.2f, 0.25f, 0.5f });
    return PutFlock(in, Mussels, place, size, { static_cast<float>(count) }).Define("REACH_UP 0.08");
}

Spot PutAnts(Spot in, const Vec3f& place, const Vec3f& size, int count)
{
    // Rounded down, so an odd one carries something: 7 ants are 4 laden and 3 unladen, handed over
    // in that order.
    const int unladen = count / 2;
    OfferCrushedInsects(in.GetLevel());
    return PutFlock(in, Ants, place, size, { static_cast<float>(count - unladen), static_cast<float>(unladen) });
}

Spot PutTicks(Spot in, const Vec3f& place, const Vec3f& size, int count)
{
    constexpr Vec3f roomToFlee{ 1, 0, 1 };

    OfferCrushedInsects(in.GetLevel());
    const Spot zone = PutFlock(in, Ticks, place, size, { static_cast<float>(count) });
    // The room is 1 wider in all, which leaves 0.5 on each side of the patch, and no higher. It
    // lies in the zone, so its offset is zero.
    zone.PutVolume({ .Boxes = { PatchOf(size + roomToFlee) }, .Id = "FleeCollisionVolumeAgent_G" }, {});
    return zone;
}
