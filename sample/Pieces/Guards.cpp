/*
 * Puts guards and drovers into a level. Each kind of figure is added once, by name, and then
 * either put there itself, as maltster and drover are, or offered and named by a spawn point, as
 * watchman, collie and thrower are. A patrol along a given way also gets a spline. For guards
 * WithWard comes last, as it hangs the watched box on the node that stands for them.
 */
#include "Pieces/Guards.h"

#include "Cast/Badgers/Guards.h"
#include "Cast/Cries.h"
#include "Cast/Critters/Critter.h"
#include "Craft/Sticker.h"
#include "Pieces/Bodies.h"

namespace {

constexpr Vec3f Soot{ 0.12f, 0.11f, 0.12f }, Ivory{ 0.97f, 0.95f, 0.90f };
constexpr Vec3f OffTheFloor{ 0, 0.01f, 0 };  ///< those who come from a spawn point look from their feet

const std::vector<writer::Lod::Sphere> BadgerLegs = { { "DURL", { 0, 0.2f, 0, 0.22f } } };

Sticker BadgerIcon()
{
    Sticker face;
    face.Ink(Soot).Disc({ -0.58f, 0.58f }, 0.24f).Disc({ 0.58f, 0.58f }, 0.24f).Ink(Ivory).Oval({ 0, -0.05f }, { 0.78f, 0.75f });
    for (const float x : { -1.0f, 1.0f })
        face.Ink(Soot, false)
            .Stroke({ { 0.2f * x, -0.35f }, { 0.42f * x, 0.42f } }, 0.16f)
            .Ink(Ivory, false)
            .Disc({ 0.31f * x, 0.05f }, 0.09f);
    return face.Ink(Soot).Oval({ 0, -0.62f }, { 0.2f, 0.14f });
}

Sticker CollieIcon()
{
    Sticker face;
    face.Ink(Soot * 2).Polygon({ { -0.75f, 0.9f }, { 0, 0.35f }, { 0.75f, 0.9f }, { 0.55f, -0.1f }, { -0.55f, -0.1f } }).Disc({}, 0.62f);
    face.Ink(Ivory).Oval({ 0, -0.45f }, { 0.34f, 0.38f }).Ink(Ivory, false).Stroke({ { 0, -0.2f }, { 0, 0.5f } }, 0.07f);
    return face.Disc({ -0.3f, 0.12f }, 0.1f).Disc({ 0.3f, 0.12f }, 0.1f).Ink(Soot).Oval({ 0, -0.5f }, { 0.17f, 0.12f });
}

/// As the only son of a post, which it answers.
Spot WithWard(Spot post, const Ward& ward, const std::string& icon = "ICON_BADGER", Sticker (*paint)() = BadgerIcon)
{
    // A ward is given in the space around the post, but its volume hangs on the post, so the
    // post's place and turn are taken out again. An unturned post at { 2, 0, 0 } and a ward from {
    // 0, 0, 0 } to { 6, 2, 4 } give a centre of { 1, 1, 2 } and half sizes of { 3, 1, 2 }.
    const Quat  back   = post->Rotation.Conjugate();
    const Vec3f centre = back.RotateVec3((ward.Min + ward.Max) / 2 - post->Position);
    post.PutVolume({ .Boxes         = { { centre, (ward.Max - ward.Min) / 2, back } },
                     .MaterialAnims = { post.GetLevel().AddSprite(icon, paint().GetPicture()) },
                     .Id            = "HumanSeenVolumeAgent_G" },
                   {});
    return post;
}

void OfferGuard(Level& level, const std::string& kind, Figure (*make)(), Traits traits)
{
    // The first call settles the traits of a kind; later ones change nothing.
    if (!level.IsFirst(kind))
        return;
    traits.Defines += ";NO_PUNCH_IMPACT;NO_STICK_IMPACT";
    AddFigureWithCries(level, kind, make(), traits);
    level.Offer(kind);
}

Spot PutSpawnPoint(Spot in, const std::string& kind, const Vec3f& place, float heading)
{
    // `kind` must be the very name under which OfferGuard offered the figure.
    return in.Mark(kind + "_POST", place + OffTheFloor, heading)
        .Define("GEN_NMY " + kind + ";DONTSAVE;DISTANCEALWAYSVISIBLE 4;SNDRANGE 0 2 7");
}

std::string PatrolAt(float pace, float height)
{
    std::string keys = "WANDERINGSPLINE;SEE_GUARD;SEE_DIST 2;HEIGHT " + std::to_string(height);
    // One pace goes into all three keys, so the animations change along with the speed. A pace of
    // 0.5 is written as 0.500000.
    for (const char* key : { ";SPEED ", ";RUN_ANIM_SPEED ", ";WALK_ANIM_SPEED " })
        keys += key + std::to_string(pace);
    return keys;
}

/// Answers the heading in which it begins.
float PutLane(Spot in, std::vector<Vec3f> way)
{
    for (Vec3f& point : way)
        point += OffTheFloor;
    in.PutSpline(way).Define("WANDERING;START;ANIM 0;END;ANIM 0");
    // Heading 0 looks along z, so a first stretch along x gives a quarter turn. The way needs at
    // least two points.
    return std::atan2(way[1].x - way[0].x, way[1].z - way[0].z);
}

}  // namespace

Spot PutMaltster(Spot in, const Vec3f& place, float heading, const Ward& ward)
{
    if (Level& level = in.GetLevel(); level.IsFirst("E_MALTSTER"))
        AddFigureWithCries(level, "E_MALTSTER", MakeMaltster(), { .Spheres = BadgerLegs, .Defines = "SEE_DIST 3" });
    return WithWard(in.Put("E_MALTSTER", place, heading), ward);
}

Spot PutWatchman(Spot in, const std::vector<Vec3f>& way, const Ward& ward)
{
    OfferGuard(in.GetLevel(), "E_WATCHMAN", MakeWatchman, { .Spheres = BadgerLegs, .Defines = PatrolAt(BadgerPace, 1.2f) });
    // PutLane raises its own copy of the way, so way[0] is still on the floor here and
    // PutSpawnPoint raises it just once.
    return WithWard(PutSpawnPoint(in, "E_WATCHMAN", way[0], PutLane(in, way)), ward);
}

Spot PutCollie(Spot in, const std::vector<Vec3f>& way, const Ward& ward)
{
    // Only the lane is added here; both sorts of collie share one figure and one set of traits.
    return PutRovingCollie(in, way[0], PutLane(in, way), ward);
}

Spot PutRovingCollie(Spot in, const Vec3f& place, float heading, const Ward& ward)
{
    OfferGuard(in.GetLevel(), "E_COLLIE", MakeCollie,
               { .Spheres = { { "DURL", { 0, 0.17f, 0, 0.16f } } }, .Defines = PatrolAt(ColliePace, 0.55f) + ";ISDOG" });
    return WithWard(PutSpawnPoint(in, "E_COLLIE", place, heading), ward, "ICON_COLLIE", CollieIcon);
}

Spot PutClodThrower(Spot in, const Vec3f& place, float heading, const Ward& ward)
{
    OfferClod(in.GetLevel());
    OfferGuard(in.GetLevel(), "E_THROWER", MakeClodThrower, { .Spheres = BadgerLegs, .Defines = "THROWINGGUARD;HEIGHT 1.2" });
    return WithWard(PutSpawnPoint(in, "E_THROWER", place, heading), ward);
}

Spot PutDrover(Spot in, const Vec3f& place, float heading, int outfit)
{
    // Numbers past the last outfit start over, but a negative one would stay negative, so count
    // from 0. Each outfit is a figure of its own, added when first used.
    outfit %= DroverOutfits;
    const std::string name = "E_DROVER" + std::to_string(outfit);
    if (Level& level = in.GetLevel(); level.IsFirst(name))
        AddFigureWithCries(level, name, MakeDrover(outfit), { .Spheres = BadgerLegs });
    return in.Put(name, place, heading);
}
