/*
 * Builds a level's hazards and moving platforms, along with the shapes, sounds, effects and
 * animations they need. Pits, nettles, fires, updrafts and reeds pair something visible with an
 * unseen volume that holds the rules, and the caller gets the volume back; water gives back its
 * surface. Platforms are figures with a fixed and a moving bone: the first call in a level
 * registers the figure, and later ones only put it again. A hoist's sails turn by the figure's
 * animation while its node travels by another, and both last HoistRound.
 */
#include "Pieces/Hazards.h"

#include "Agents/Messages.h"
#include "Collision/SurfaceFlag.h"
#include "Craft/Noise.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Pieces/Ground.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"
#include "Writer/Surface.h"

namespace {

using Look = Spray::Look;

constexpr float          HalfPlatform = 0.2f, PlatformThickness = 0.03f;
// The sails' loop and the ride in PutHoist both take their length from this, so they start over
// together.
constexpr float          HoistRound = 6;                     // seconds
constexpr float          Foothold   = HalfPlatform + 0.03f;  ///< whoever nearly misses it stands on its edge
constexpr writer::Bounds PlatformRoom{ { -Foothold, -PlatformThickness, -Foothold }, { Foothold, 0, Foothold } };

/// Plants all over a disc, evenly as the seeds of a sunflower are. Each is told its height, up to 1: neighbours grow in clumps.
Shape Sow(float radius, float distance, float lowest, const std::function<void(Shape&, float height)>& plant)
{
    constexpr float goldenAngle = 2.39996f, clump = 0.35f;

    // One plant for each square of the given distance, and one more, so that even a tiny bed has a
    // plant. Radius 0.2 and distance 0.13 give 7.4, cut to 7, plus 1: 8 plants.
    const int count = static_cast<int>(K_Pi * radius * radius / (distance * distance)) + 1;
    Shape     bed;
    bed.Use("PAINT");
    for (int i = 0; i < count; ++i) {
        // The root spreads the plants evenly over the area; without it they would crowd in the
        // middle. The first stands at the centre, and the last stays inside the rim: of 8 plants
        // in a radius of 0.2, it is 0.187 out.
        const float angle = goldenAngle * static_cast<float>(i),
                    away  = radius * std::sqrt(static_cast<float>(i) / static_cast<float>(count));
        const Vec3f place{ away * std::sin(angle), 0, away * std::cos(angle) };
        // Half of the growth is each plant's own, half comes from patches that neighbours share.
        // Places are counted from the bed's centre, so the pattern doesn't depend on where in the
        // level the bed stands.
        const float grown = 0.5f * Random(i, 0, 31) + 0.5f * Smooth(0.3f, 0.7f, Patches(place.x, place.z, clump, 32));
        plant(bed.At(place, angle), std::lerp(lowest, 1.0f, grown));
    }
    // Plants must not block the hero: he has to get in among them to reach the volume that stings
    // or sheds leaves.
    bed.Mesh.IsSolid = false;
    return bed;
}

// The height of a full-grown nettle. PutNettles scales it for each plant, and AddNettle measures
// brightness against it.
constexpr float NettleHeight = 0.34f;

// Sown with a lowest share of 0.7, reeds are 0.29 to 0.42 high.
void GrowReed(Shape& bed, float share)
{
    const float height = 0.42f * share;
    AddTuft(bed.Use("REED").Tint({ 1, 1, 1 }, 1), 0.6f * height, height);
}

// Everything is set out around the origin by turning about the upright axis, so the whole hearth
// scales with the radius, except for the thickness of stones and logs and the height at which the
// logs meet.
Shape MakeHearth(float radius)
{
    constexpr int stones = 9, logs = 5, embers = 26;

    Shape hearth;
    hearth.Use("STONE", 0.3f).Tint({}, 0.25f);
    for (int i = 0; i < stones; ++i)
        hearth.At({}, 2 * K_Pi * static_cast<float>(i) / stones)
            .Ball({ 0, 0.005f, radius }, { 0.045f, 0.022f + 0.012f * Random(i, 0, 32), 0.03f }, 6);
    hearth.Use("PLANKS", 0.3f).Tint({ 0.08f, 0.05f, 0.04f }, 0.75f);
    // Each log lies with its foot at three quarters of the radius and leans inwards to a height of
    // 0.08. The 0.01 aside keeps the tips from all ending in one point.
    for (int i = 0; i < logs; ++i)
        hearth.At({}, 2 * K_Pi * static_cast<float>(i) / logs).Beam({ 0, 0, radius * 0.75f }, { 0.01f, 0.08f, 0 }, 0.011f);
    hearth.Use("GLOW");
    for (int i = 0; i < embers; ++i) {  // from a dull red to orange
        const float heat = Random(i, 1, 32), size = radius * (0.14f + 0.08f * Random(i, 2, 32));
        // Turn and root spread the embers over the disc as Sow does with plants, here out to 0.65
        // of the radius, which keeps them within the ring of stones.
        hearth.At({}, 2.4f * static_cast<float>(i))
            .Tint(Mix({ 0.25f, 0.015f, 0.005f }, { 0.8f, 0.12f, 0.01f }, heat), 1)
            .Ball({ 0, 0.004f, radius * 0.65f * std::sqrt(static_cast<float>(i) / embers) }, { size, 0.6f * size, size }, 6);
    }
    // The hearth stops nobody; what burns is the volume that PutFire adds.
    hearth.Mesh.IsSolid = false;
    return hearth;
}

Shape MakeBoards(const Vec3f& tint, float gap)
{
    constexpr int   count = 4;
    constexpr float width = 2 * HalfPlatform / count;

    Shape boards;
    boards.Use("PLANKS", 0.4f);
    for (int i = 0; i < count; ++i) {
        // Each board is 4 gaps shorter than the platform and is shifted by a random part of that,
        // so the ends look uneven but don't stick out. With a gap of 0.008 a board is 0.368 long
        // and moves by up to 0.032.
        const float z = -HalfPlatform + width * static_cast<float>(i), ragged = 4 * gap * Random(i, 1, 33);
        boards.Tint(tint, 0.3f + 0.3f * Random(i, 0, 33))
            .Box({ -HalfPlatform + ragged, -PlatformThickness / 2, z + gap }, { HalfPlatform - 4 * gap + ragged, 0, z + width - gap });
    }
    // Two joists hold the boards together from below. They run across them, along z.
    for (const float x : { -0.7f * HalfPlatform, 0.7f * HalfPlatform })
        boards.Beam({ x, -PlatformThickness, -HalfPlatform }, { x, -PlatformThickness, HalfPlatform }, PlatformThickness / 2);
    return boards;
}

/// What moves goes with the bone "DECK". It is solid where it stands at rest, whatever that bone does.
Figure MakePlatform(const Shape& moving, const Shape& fixed = {})
{
    Figure platform;
    platform.Skeleton.Bones   = { { "SOL", "", {} }, { "DECK", "SOL", {} } };
    // The box hangs on SOL, not on DECK, which is why the animations below can't tilt or turn it.
    platform.Skeleton.Boxes   = { { "TOP", "SOL", PlatformRoom, SurfaceOf(FloorKind::Wood) } };
    platform.Skeleton.Spheres = { { "AROUND", "SOL", { 0, 0, 0, 2.5f * HalfPlatform }, 0 } };
    platform.AddRigid(moving, "DECK");
    platform.AddRigid(fixed, "SOL");
    return platform;
}

void AddPlatform(Level& level, const std::string& name, const Figure& platform, const std::vector<writer::Lod::Sphere>& below = {})
{
    level.AddFigure(name, platform, { .Spheres = below, .Boxes = { { PlatformRoom, SurfaceOf(FloorKind::Wood) } } });
}

using Posture = std::pair<Vec3f, Quat>;

// Samples a movement into keys for the bone DECK, 30 a second, with one at each end: 0.2 seconds
// give 7 keys. The duration must be at least a thirtieth of a second, or there would be no step to
// divide by. A looping movement has to end in the posture in which it begins.
writer::Animation MoveDeck(float duration, bool loops, const std::function<Posture(float time)>& postureAt)
{
    constexpr float keysASecond = 30;

    writer::Animation::Bone deck{ .Name = "DECK" };
    const int               keys = static_cast<int>(duration * keysASecond);
    for (int key = 0; key <= keys; ++key) {
        // Scaled by the count of keys, so that the last one falls exactly on the duration even
        // where the count was rounded down.
        const float time         = duration * static_cast<float>(key) / static_cast<float>(keys);
        const auto [place, turn] = postureAt(time);
        deck.Position.push_back({ time, place });
        deck.Rotation.push_back({ time, turn });
    }
    return { .Duration = duration, .Loops = loops, .Bones = { deck } };
}

/// It hangs by one edge, as a trapdoor does.
Posture Hinged(float tilt)
{
    // The deck turns about its middle, so the middle has to move as well for the edge at x = -0.2
    // to stay put. At a quarter turn the middle is at (-0.2, -0.2), and the far edge hangs 0.4
    // below the hinge.
    return { { HalfPlatform * (std::cos(tilt) - 1), -HalfPlatform * std::sin(tilt), 0 }, Quat::SetAxisAngle(-tilt, K_ForwardAxis) };
}

// Registers the board with three movements: lying level, swinging shut again within 0.2 seconds,
// and giving way.
void AddRottenBoard(Level& level)
{
    constexpr float holds = 1, open = K_Pi / 2;

    Figure board                           = MakePlatform(MakeBoards({ 0.25f, 0.3f, 0.18f }, 0.008f));
    board.Animations[Anim::Default]        = MoveDeck(1, true, [](float) { return Hinged(0); });
    board.Animations[Anim::PlatformReturn] = MoveDeck(0.2f, false, [](float time) { return Hinged(open * (1 - Smooth(0, 0.2f, time))); });
    // Until 0.9 seconds the board only trembles, about 7 times a second and ever more strongly, up
    // to 0.04 radians; then the swing to a quarter turn sets in.
    writer::Animation& falls = board.Animations[Anim::Fall] = MoveDeck(holds, false, [](float time) {
        return Hinged(0.04f * time * std::sin(45 * time) + open * Smooth(holds - 0.1f, holds + 0.1f, time));
    });
    // Two creaks while the board still holds, then a hiss one second into the sound, about when it
    // drops. The key below starts the sound at 0.15, so all of them come that much later in the
    // movement.
    writer::AddSound(
        level.File, "BOARD_CREAKS",
        Synth().Tone(0.45f, 140, 210, 0.3f, 1).At(0.5f).Tone(0.4f, 180, 290, 0.35f, 1).At(holds).Hiss(0.12f, 1600, 600, 0.7f).Once());
    falls.Bones[0].Messages.push_back(SoundKey(0.15f, "BOARD_CREAKS"));
    AddPlatform(level, "IT_ROTTEN_BOARD", board);
}

/// Laths between a spar and a rail, aslant to the wind.
void AddSail(Shape& sails)
{
    // The laths divide the sail from 0.06 to 0.26 into five equal parts, 0.04 apart, with one lath
    // at each end.
    constexpr int   laths = 6;
    constexpr float root = 0.06f, tip = 1.3f * HalfPlatform;
    constexpr Vec3f rail{ 0.065f, -0.022f, 0 };

    sails.Use("PLANKS", 0.4f).Tint({ 0.3f, 0.19f, 0.1f }, 0.6f).Beam({}, { 0, 0, tip }, 0.007f);
    sails.Beam(rail + K_ForwardAxis * root, rail + K_ForwardAxis * tip, 0.004f);
    for (int lath = 0; lath < laths; ++lath) {
        const Vec3f along = K_ForwardAxis * (root + (tip - root) * static_cast<float>(lath) / (laths - 1));
        sails.Beam(along, along + rail, 0.004f);
    }
}

/// A deck that a windmill's sails keep aloft.
void AddHoist(Level& level)
{
    constexpr int   sailCount = 4, turns = 6;
    constexpr float hub = -0.1f, round = 0.235f;

    Shape deck = MakeBoards({ 0.7f, 0.5f, 0.28f }, 0.002f);
    deck.Use("METAL").Tint({}, 0.7f).Beam({ 0, hub - 0.02f, 0 }, { 0, -0.02f, 0 }, 0.012f);
    for (const float x : { -HalfPlatform, HalfPlatform })
        deck.Beam({ x, -0.016f, -HalfPlatform }, { x, -0.016f, HalfPlatform }, 0.014f);
    Shape sails;
    for (int i = 0; i < sailCount; ++i)
        AddSail(sails.At({ 0, hub, 0 }, 2 * K_Pi * static_cast<float>(i) / sailCount));

    // The sails are the part that moves here, and the deck is fixed: the bone DECK carries the
    // sails. Swapped, the boards would spin under the hero's feet.
    Figure hoist                    = MakePlatform(sails, deck);
    // Six turns in six seconds. The number of turns must be whole, or the sails would jump each
    // time the loop starts over.
    hoist.Animations[Anim::Default] = MoveDeck(HoistRound, true, [](float time) {
        return Posture{ {}, Quat::SetAxisAngle(2 * K_Pi * turns * time / HoistRound, K_UpAxis) };
    });
    // The time from one sail to the next: 6 / 6 / 4 = 0.25 seconds. A whoosh lasts 0.4, longer
    // than that, so one runs into the next.
    constexpr float swish           = HoistRound / turns / sailCount;
    writer::AddSound(level.File, "HOIST_TURNS", Synth().Whoosh(1.6f * swish, 500, 800, 0.12f).Loop(swish));
    hoist.Animations[Anim::Default].Bones[0].Messages.push_back(SoundKey(0.02f, "HOIST_TURNS"));
    // The sails push aside whoever stands where it comes down.
    AddPlatform(level, "IT_HOIST", hoist, { { "SAILS", { 0, -round - PlatformThickness, 0, round }, SurfaceFlag::Solid } });
}

}  // namespace

Spot PutPit(Spot in, const Vec3f& place, const Vec3f& size, const std::string& death)
{
    // Nobody falls where there is no ground below him.
    const Vec3f min{ -size.x / 2, -0.1f, -size.z / 2 }, max{ size.x / 2, 0, size.z / 2 };
    in.Build(Shape().Use("PAINT").Tint({}, 1).Block(min, max), place);
    return in
        .PutVolume({ .Boxes        = { { { 0, size.y / 2, 0 }, size / 2 } },
                     .EnterMessage = MsgDispose,  // what is thrown in comes back to its place
                     .Id           = "FallVolumeAgent_G" },
                   place)
        .Named("PIT")
        .Define("RTC " + death);
}

// Adds one plant wherever the bed was last moved to with At, and shades it dark below and bright
// above.
Shape& AddNettle(Shape& bed, float height)
{
    constexpr float deepest = 0.25f;  // or a bed of them would be a flat pattern

    // Taken before the tuft is added, so that only the new vertices are coloured and earlier
    // plants keep their shade. The tuft must add at least one vertex, since the search for the top
    // needs one.
    const size_t first = bed.Mesh.Vertices.size();
    AddTuft(bed.Use("NETTLE").Tint({ 1, 1, 1 }, 1), 0.95f * height, height);
    const auto  leaves = std::span(bed.Mesh.Vertices).subspan(first);
    const float top    = std::ranges::max(leaves, {}, [](const writer::MeshVertex& vertex) { return vertex.Position.y; }).Position.y;
    // The upper half gets brighter with the plant's size: 1.1 at full height, 0.9 at half of it.
    // The lower half is 0.25 throughout.
    for (writer::MeshVertex& vertex : leaves)
        vertex.Color =
            Vec4f::FromVec3(Vec3f{ 1, 1, 1 } * (vertex.Position.y > top - height / 2 ? 0.7f + 0.4f * height / NettleHeight : deepest));
    return bed;
}

// The rules go to the bed and to its stings alike. Given to one alone, a condition could leave
// plants that don't sting, or stings without plants. Plants are 0.17 to 0.34 high.
Spot PutNettles(Spot in, const Vec3f& place, float radius, const std::string& rules)
{
    in.Build(Sow(radius, 0.13f, 0.5f, [](Shape& bed, float share) { AddNettle(bed, share * NettleHeight); }), place).Define(rules);
    return PutStings(in, place, radius, rules);
}

// With a radius of 0.2 the box is 0.32 wide, and its corners are 0.226 from the middle.
Spot PutStings(Spot in, const Vec3f& place, float radius, const std::string& rules)
{
    constexpr float share = 0.8f;  // one box hurts, whose corners lie where the leaves end

    return in.PutVolume("ImpactVolumeAgent_G", place, { 2 * share * radius, 0.18f, 2 * share * radius }).Named("NETTLES").Define(rules);
}

Spot PutFire(Spot in, const Vec3f& place)
{
    constexpr float radius = 0.14f;
    // More than the hearth's radius of 0.14, so he is burnt a little before he stands on the
    // stones.
    constexpr float burns  = 0.2f;  // as far as the flames lick at whoever stands there
    constexpr Spray flames{ .Color    = { 1, 0.42f, 0.1f },
                            .Count    = 55,
                            .Size     = 0.15f,
                            .Growth   = 0.25f,
                            .Speed    = 0.38f,
                            .Spread   = 0.05f,
                            .Lifetime = 0.65f,
                            .Radius   = 0.06f };
    // Speed times lifetime tells how high each layer gets: flames about 0.25, embers 0.65, smoke
    // 0.9.
    constexpr Spray embers{ .Color = { 1, 0.7f, 0.3f }, .Count = 6, .Size = 0.016f, .Speed = 0.5f, .Spread = 0.35f, .Lifetime = 1.3f };
    constexpr Spray smoke{ .Looks    = Look::Puff,
                           .Color    = { 0.35f, 0.33f, 0.32f },
                           .Count    = 5,
                           .Size     = 0.1f,
                           .Growth   = 4,
                           .Speed    = 0.35f,
                           .Spread   = 0.15f,
                           .Lifetime = 2.6f,
                           .Opacity  = 0.3f };

    Level& level = in.GetLevel();
    OfferEffect(level, "FX_CAMP_FIRE", { smoke.Steady(level), flames.Steady(level), embers.Steady(level) });
    in.Build(MakeHearth(radius), place);
    in.Put("FX_CAMP_FIRE", place + K_UpAxis * 0.03f);
    // The caller gets the volume, so rules added to the result don't reach the hearth or the
    // flames.
    return in.PutVolume("ImpactVolumeAgent_G", place, { 2 * burns, 0.15f, 2 * burns }).Named("FIRE").Define("FIRE");
}

namespace {

// The surface lies at max.y and the bed's top at min.y, so the difference is the water's depth.
// The corners must differ in x and z, or the grid would have no cells.
Spot PutWater(Spot in, const Vec3f& min, const Vec3f& max, const std::string& look)
{
    const Vec3f size    = max - min;
    // Rounded up, so that no cell is longer than 1: a length of 2.5 gets 3 cells of 0.83.
    const int   columns = static_cast<int>(std::ceil(size.x)), rows = static_cast<int>(std::ceil(size.z));

    writer::Surface water{ .Columns = columns, .Rows = rows };
    // The grid is laid out around its own middle, which is why it is put at the middle of the two
    // corners below.
    water.Place = [&](float column, float row) {
        return Vec3f{ size.x * (column / static_cast<float>(columns) - 0.5f), 0, size.z * (row / static_cast<float>(rows) - 0.5f) };
    };
    water.Material         = [&](int, int) { return look; };
    // Each water has a size of its own, so each needs a surface with a name of its own.
    const std::string name = in.GetLevel().MakeName("WATER");
    writer::AddSurface(in.GetLevel().File, name, water);

    PutBlock(in, { min.x, min.y - 0.1f, min.z }, { max.x, min.y, max.z }, "WET_STONE");
    return in.Put(name, { (min.x + max.x) / 2, max.y, (min.z + max.z) / 2 });
}

}  // namespace

// Only the material and the name differ from shallow water, so the two must not be mixed up.
Spot PutDeepWater(Spot in, const Vec3f& min, const Vec3f& max)
{
    return PutWater(in, min, max, "DEEP_WATER_ANIM").Named("DEEP_WATER");
}

Spot PutShallowWater(Spot in, const Vec3f& min, const Vec3f& max)
{
    return PutWater(in, min, max, "WATER_ANIM").Named("SHALLOW_WATER");
}

Spot PutUpdraft(Spot in, const Vec3f& place, const Vec3f& size, float strength)
{
    constexpr float speed = 1.1f;

    Level&            level  = in.GetLevel();
    const std::string effect = level.MakeName("UPDRAFT");
    // Particles live just as long as they need to rise through the box: 2.2 high at a speed of 1.1
    // makes 2 seconds. The strength goes to the volume alone and doesn't speed them up.
    const float       radius = std::min(size.x, size.z) / 2, climb = size.y / speed;
    const Spray       seeds{ .Looks    = Look::Leaf,
                             .Color    = { 0.95f, 0.9f, 0.7f },
                             .Count    = 14,
                             .Size     = 0.03f,
                             .Speed    = speed,
                             .Spread   = 0.03f,
                             .Lifetime = climb,
                             .Radius   = radius };
    // Puffs are as big as the radius, so they start within half of it, to keep near the column.
    const Spray       air{ .Looks    = Look::Puff,
                           .Count    = 8,
                           .Size     = radius,
                           .Speed    = speed,
                           .Spread   = 0.03f,
                           .Lifetime = climb,
                           .Opacity  = 0.14f,
                           .Radius   = radius / 2 };
    writer::AddParticles(level.File, effect, { .Emitters = { air.Steady(level), seeds.Steady(level) } });
    in.Put(effect, place);
    return in.PutVolume({ .Boxes = { { { 0, size.y / 2, 0 }, size / 2 } }, .Parameters = { strength }, .Id = "FlyUpVolumeAgent_G" }, place)
        .Named("UPDRAFT");
}

Spot PutReeds(Spot in, const Vec3f& place, float radius)
{
    constexpr Spray leaves{ .Looks    = Look::Leaf,
                            .Color    = { 0.65f, 0.7f, 0.3f },
                            .Count    = 30,
                            .Size     = 0.035f,
                            .Speed    = 0.9f,
                            .Spread   = 0.5f,
                            .Lifetime = 0.9f,
                            .Gravity  = 1.6f };

    OfferEffect(in.GetLevel(), "FX_REEDS", { leaves.Steady(in.GetLevel()) });
    in.Build(Sow(radius, 0.14f, 0.7f, GrowReed), place);
    // The rule names the effect offered above; the two names must stay alike. For a radius of 0.4
    // the box is 0.6 wide.
    return in.PutVolume("FXVolumeAgent_G", place, { 1.5f * radius, 0.3f, 1.5f * radius }).Named("REEDS").Define("MINSPEED 2;FX FX_REEDS");
}

Spot PutRottenBoard(Spot in, const Vec3f& place)
{
    // All boards of a level share one figure, which must be added once, before the first is put.
    if (in.GetLevel().IsFirst("IT_ROTTEN_BOARD"))
        AddRottenBoard(in.GetLevel());
    return in.Put("IT_ROTTEN_BOARD", place);
}

// From 0.5 to 2.5 seconds it goes out, from 3.5 to 5.5 it comes back, and it rests for a second at
// either end, the near rest being split between the end and the start of the round.
Spot PutHoist(Spot in, const Vec3f& place, const Vec3f& way)
{
    // One key each quarter of a second, so that keys fall exactly on 0.5, 2.5, 3.5 and 5.5, where
    // it starts and stops. Another count could miss these.
    constexpr int   keys = 24;
    constexpr float rest = 0.5f, half = HoistRound / 2;

    if (in.GetLevel().IsFirst("IT_HOIST"))
        AddHoist(in.GetLevel());
    writer::AnimFrame ride{ .Duration = HoistRound };
    for (int key = 0; key <= keys; ++key) {
        const float time = HoistRound * static_cast<float>(key) / keys;
        // The first term carries it out, the second takes it back. At 3 seconds they are 1 and 0,
        // at 6 both are 1, so it ends where it began.
        ride.Position.push_back({ time, place + way * (Smooth(rest, half - rest, time) - Smooth(half + rest, HoistRound - rest, time)) });
    }
    const Spot hoist = in.Put("IT_HOIST", place);
    hoist.Animate(ride);
    return hoist;
}
