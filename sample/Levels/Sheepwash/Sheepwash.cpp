// The moor above the farm: heather and peat under a low sun.

#include "Levels/Sheepwash/Sheepwash.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Attach.h"
#include "Craft/Bearings.h"
#include "Craft/Dice.h"
#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Tune.h"
#include "Levels/Inn/InnSign.h"
#include "Levels/Sheepwash/Fells.h"
#include "Levels/Sheepwash/SheepwashPlan.h"
#include "Pieces/Ambience.h"
#include "Pieces/Daylight.h"
#include "Pieces/Greenery.h"
#include "Pieces/Ground.h"
#include "Pieces/Hazards.h"
#include "Pieces/Rocks.h"

namespace sheepwash {

namespace {

constexpr Daylight Evening{ .SunWay    = { -0.68f, -0.5f, 0.2f },
                            .Sun       = { 0.82f, 0.66f, 0.46f },
                            .Ambient   = { 0.56f, 0.54f, 0.62f },
                            .Heaven    = { .Horizon = { 0.93f, 0.76f, 0.64f },
                                           .Zenith  = { 0.32f, 0.4f, 0.66f },
                                           .Clouds  = { 1, 0.8f, 0.7f },
                                           .Glow    = { 1, 0.7f, 0.35f },
                                           .Ground  = { 0.85f, 0.72f, 0.66f } },
                            .Haze      = { 0.86f, 0.73f, 0.68f },
                            .HazeDepth = 90 };

constexpr Tune Song{ .Melody = "A-B c-e | d-B G-- | A-B c-A | E-- E-G | A-B c-e | g-e d-B | c-A B-G | A-- ... |"
                               "e-g a-g | e-d B-G | c-d e-c | d-- B-G | A-c e-d | c-B G-B | c-A B-G | A-- ... |",
                     .Chords = "AGAE AGFA AECG AGFA",
                     .Eighth = 0.28f,
                     .Lead   = Tune::Voice::Fiddle };

void PutPlants(Level& level)
{
    constexpr writer::Bounds field{ { -12, 0, -14 }, { 32, 0, 42 } };

    constexpr float reach = 6;  // beyond the walls
    constexpr Vec3f shortGrass{ 0.5f, 0.62f, 0.26f };

    const Land drawn{ GetHeightOfMesh(GetLand()), GetLand().Color, {}, {} };

    const auto room = [](float x, float z) {
        const float wild     = std::min(DistanceOutside(GetPasture(), x, z), Beck.DistanceTo(x, z) - 2);
        const bool  isInArch = std::min(std::abs(x - Beck.From), std::abs(x - Beck.To)) < 0.9f && std::abs(z - Beck.MiddleAt(x)) < 1;
        return wild > reach || isInArch || IsInStoneRow(x, z) ? 0 : (1 - GetBareness(x, z)) * Smooth(reach, -2, wild);
    };
    Sow(level, drawn, { "HEATHER", HeatherColor, 0.12f, 26, [&](float x, float z) { return GetHeather(x, z) * room(x, z); }, field });
    Sow(level, drawn, { "BENTS", BentsColor, 0.1f, 7, [&](float x, float z) { return (1 - GetHeather(x, z)) * room(x, z); }, field });
    // Between the heather, where the peat would be bare.
    Sow(level, drawn, { "BENTS", shortGrass, 0.05f, 22, [&](float x, float z) { return GetHeather(x, z) * room(x, z); }, field });

    writer::AddMesh(level.File, "ROWAN", MakeTree().Mesh);
    for (const auto& [x, z, scale] : { Vec3f{ 6.2f, -7, 0.9f },
                                       { 6, -2.5f, 1 },
                                       { 5.3f, -0.2f, 1 },
                                       { -1.9f, -11.8f, 0.8f },
                                       { -10.2f, 9, 0.9f },
                                       { 10.3f, 17, 1 },
                                       { -6.1f, 28, 1.2f },
                                       { -4.4f, 33.6f, 1 },
                                       { 6, 31, 1.1f },
                                       { 3, 38.4f, 1.2f },
                                       { 9, 34.2f, 1 },
                                       { 15.5f, 38.2f, 1.1f },
                                       { 22, 34.2f, 1.2f },
                                       { 27, 39.8f, 1 } })
        level.Put("ROWAN", GetLand().On(x, z) - K_UpAxis * 0.05f, x + z)->Scale = scale;
}

/// Most of them between the heather.
void StrewPebbles(Level& level)
{
    constexpr float bed = 4, perBed = 110, seenUpTo = 12, fromWalls = 0.3f;
    constexpr Vec3f quartz{ 1, 0.97f, 0.92f };

    Dice dice;
    for (const writer::Bounds& field : { writer::Bounds{ { -9, 0, -11 }, { 6, 0, WallZ } }, { { -6, 0, SlideTo }, { 6, 0, BeckGate.z } } })
        for (float left = field.Min.x; left < field.Max.x; left += bed)
            for (float front = field.Min.z; front < field.Max.z; front += bed) {
                Shape pebbles;
                pebbles.Use("GRIT", GritRepeat);
                for (float pebble = 0; pebble < perBed; ++pebble) {
                    const float x = left + bed * dice.Roll(), z = front + bed * dice.Roll(), size = dice.Roll(0.012f, 0.035f);
                    if (DistanceOutside(GetPasture(), x, z) > -fromWalls || GetBareness(x, z) == 1 || dice.Roll() > 0.3f + GetHeather(x, z))
                        continue;
                    pebbles.Tint(Mix(GritColor, quartz, dice.Roll()) * dice.Roll(0.6f, 1), 1)
                        .Ball(GetLand().On(x, z), { size * dice.Roll(1, 1.6f), 0.6f * size, size }, 6);
                }
                pebbles.Mesh.FarCut = seenUpTo;
                if (!pebbles.Mesh.Vertices.empty())
                    BuildInPlace(level, Unsolid(std::move(pebbles)));
            }
}

/// The yard's path, of grey gravel and peat.
writer::Bitmap PaintTrack()
{
    constexpr Vec3f gravel{ 1.22f, 1.1f, 0.94f };
    constexpr float faded = 0.8f, bright = 0.45f, dulled = 0.5f;  // the stones would glare

    writer::Bitmap track = PaintEarth();
    for (int y = 0; y < track.Height; ++y)
        for (int x = 0; x < track.Width; ++x) {
            Vec4f&      pixel = track.At(x, y);
            const float light = (pixel.x + pixel.y + pixel.z) / 3, dull = light - dulled * std::max(light - bright, 0.0f);
            const Vec3f grey = Mix(pixel.ToVec3(), gravel * dull, faded);
            pixel            = { grey.x, grey.y, grey.z, pixel.w };
        }
    return track;
}

constexpr float TrackHalf = 0.38f, TrackRepeat = 1.1f;  ///< what a picture of it covers: half across, and along

/// Its last picture, where it ends round, and as frayed as along its sides.
writer::Bitmap PaintTrackEnd(writer::Bitmap track)
{
    for (int y = 0; y < track.Height; ++y)
        for (int x = 0; x < track.Width; ++x) {
            const float u      = static_cast<float>(x) / static_cast<float>(track.Width),
                        v      = static_cast<float>(y) / static_cast<float>(track.Height);
            const float beyond = std::max(TrackHalf - (1 - u) * TrackRepeat, 0.0f) / TrackHalf;
            const float inside = 1 - std::hypot(beyond, 2 * v - 1);
            float&      cover  = track.At(x, y).w;
            cover = std::min(cover, K_Clamp(3.2f * inside - 0.9f * Cloud(u, v, 8, 68) - 0.6f * (Noise(u, v, 64, 64, 69) - 0.5f), 0, 1));
        }
    return track;
}

/// Stony. At the slide they are under its mud.
void PutPaths(Level& level)
{
    constexpr float step = 0.2f, aboveGround = 0.005f, rounding = 0.8f;  // his feet are seen on it
    constexpr int   along = 6, across = 4;                               // parts of a picture

    const auto isMuddy = [](const Vec3f& place) { return place.z > SlideFrom - 0.9f && place.z < SlideTo + 1; };

    const writer::Bitmap track = PaintTrack();
    AddPainted(level, "TRACK", track);
    AddPainted(level, "TRACK_END", PaintTrackEnd(track),
               { .Flags = writer::Material().Flags | static_cast<uint32_t>(MaterialFlag::ClampU) });
    for (float height = aboveGround; const Outline& path : GetPaths()) {
        std::vector<float> reached{ 0 };
        for (size_t i = 1; i < path.size(); ++i)
            reached.push_back(reached.back() + Vec3f::Distance(path[i - 1], path[i]));
        const float length = reached.back();
        const auto  onLine = [&](float way) {
            const auto next = static_cast<size_t>(std::ranges::upper_bound(reached.begin() + 1, reached.end() - 1, way) - reached.begin());
            return Vec3f::Lerp(path[next - 1], path[next], (way - reached[next - 1]) / (reached[next] - reached[next - 1]));
        };
        const auto at = [&](float way) {
            const float round = std::min({ rounding / 2, way, length - way });
            return (onLine(way - round) + onLine(way - round / 2) + onLine(way) + onLine(way + round / 2) + onLine(way + round)) / 5;
        };
        float from = 0, to = length;
        while (isMuddy(at(from)))
            from += step;
        while (isMuddy(at(to)))
            to -= step;
        const float pictures = std::round((to - from) / TrackRepeat);
        Shape       stones;
        for (float picture = 0; picture < pictures; ++picture) {
            const bool isFirst = picture == 0, isLast = picture + 1 == pictures;
            stones.Use(isFirst || isLast ? "TRACK_END" : "TRACK").Sheet(along, across, { 1, 1 }, [&](float u, float v) {
                const float reach  = std::lerp(from, to, (picture + u) / pictures);
                const Vec3f middle = at(reach), way = at(std::min(reach + step, length)) - at(std::max(reach - step, 0.0f));
                const Vec3f on = middle + Vec3f(way).Normalize().Cross(K_UpAxis) * (TrackHalf * (1 - 2 * v));
                return GetLand().On(on.x, on.z) + K_UpAxis * height;
            });
            for (writer::MeshVertex& vertex : stones.Mesh.Vertices)
                if (isFirst)
                    vertex.Uv.x = 1 - vertex.Uv.x;  // it ends there, too
        }
        level.Build(Unsolid(stones));
        height += 0.0007f;  // where they meet, one lies on the other
    }
}

/// Thorn behind the walls, as high as he leaps from the tors and from the hut.
void PutThorn(Level& level)
{
    constexpr float                   apart = 0.55f, lift = 0.4f;
    constexpr std::pair<Vec2f, Vec2f> hedges[] = { { { 5.72f, -9.4f }, { 5.72f, -1.3f } },
                                                   { { 5.42f, 29 }, { 5.42f, 32.6f } },
                                                   { { 1.8f, 32.62f }, { 4.9f, 32.62f } } };

    Dice dice;
    for (const auto& [from, to] : hedges) {
        const float bushes = std::ceil(std::hypot(to.x - from.x, to.y - from.y) / apart);
        for (float bush = 0; bush <= bushes; ++bush) {
            const float share = bush / bushes;
            const Vec3f foot  = GetLand().On(std::lerp(from.x, to.x, share), std::lerp(from.y, to.y, share));
            level.Build(MakeBush(dice.Roll(0.42f, 0.55f), static_cast<uint32_t>(bush)), foot + K_UpAxis * lift);
        }
    }
}

void PutRocks(Level& level)
{
    constexpr int tries = 420;

    const Land& land = GetLand();
    // On a slope what counts is the lowest ground below it.
    const auto foot = [&](float x, float z, float reach) {
        Vec3f place = land.On(x, z);
        for (const auto& [dx, dz] : { std::pair{ reach, 0.0f }, { -reach, 0.0f }, { 0.0f, reach }, { 0.0f, -reach } })
            place.y = std::min(place.y, land.Height(x + dx, z + dz));
        return place;
    };
    for (int i = 0; i < tries; ++i) {
        const float x = -14 + 48 * Random(3 * i, 0, 87), z = -16 + 60 * Random(3 * i + 1, 0, 87);
        const float wild = std::min(DistanceOutside(GetPasture(), x, z), Beck.DistanceTo(x, z) - 1.8f);
        if (wild > 0.7f && wild < 6) {
            const float size = 0.2f + 0.13f * wild * Random(3 * i + 2, 0, 87);
            PutRock(level, foot(x, z, 0.8f * size), size);
        }
    }
    for (const float z : { SlideFrom, SlideTo }) {
        for (const float x : { -1.0f, 1.0f })
            PutRock(level, OnSlide(z) + Vec3f{ x, 0, 0 }, 0.3f);
    }
    for (const auto& [x, z, size] : Boulders)
        PutRock(level, land.On(x, z), size);
    // Around the green by the beck: else nobody would see why he stops there. The eye looks over them. There is a gap before the jetty.
    for (const auto& [x, z, size] : { Vec3f{ 1, 0.3f, 0.2f }, { 1.02f, 0.68f, 0.2f }, { 0.75f, 1, 0.17f }, { 0.6f, 1.4f, 0.13f } })
        for (const float side : { -1.0f, 1.0f })
            PutRock(level, land.On(side * x, BeckGate.z + z), size);
    for (const auto& [x, z, height] : Tors) {
        const Vec3f low = foot(x, z, 1.2f) - K_UpAxis * 0.25f;
        PutTor(level, low, { 1.6f, height + land.Height(x, z) - 0.8f - low.y, 1.3f });
    }
}

/// Where the walls end beside a gate.
struct Gatepost {
    static constexpr float Inner = GateHalf - DryStoneWall::HalfFoot - 0.005f, Outer = GateHalf + 0.17f, Half = 0.13f;
    static constexpr float Height = 0.76f, Slab = 0.06f, Top = Height + 1.6f * Slab;
};

/// They are one thing: a small one would turn to glass right before the eye.
Shape MakeGateposts()
{
    constexpr float inner = Gatepost::Inner, outer = Gatepost::Outer, half = Gatepost::Half, height = Gatepost::Height;
    constexpr float over = 0.025f, slab = Gatepost::Slab, plinth = 0.07f, eyesRoom = 0.06f;

    Shape posts;
    for (const float side : { -1.0f, 1.0f }) {
        const auto add = [&](float bottom, float top, float wider) {
            const float a = side * (inner - std::max(wider, 0.0f)), b = side * (outer + wider);
            posts.Box({ std::min(a, b), bottom, -half - wider }, { std::max(a, b), top, half + wider });
        };
        posts.Use("DRY_STONE", 0.9f).Tint(GritColor, 1);
        add(-0.1f, height, 0);
        posts.Use("GRIT", GritRepeat).Tint(GritColor * 0.9f, 1);
        add(height, height + slab, over);
        add(height + slab, Gatepost::Top, -over);
        add(-0.1f, plinth, 0.4f * over);
        const float a = side * (inner - eyesRoom), b = side * outer;  // right before the eye it would bar half the picture
        posts.Mesh.Boxes.push_back(
            { { { std::min(a, b), 0, -half - eyesRoom }, { std::max(a, b), height, half + eyesRoom } }, SurfaceFlag::StopsCamera });
    }
    return Unsolid(posts);
}

/// There is no room for heather: he stops right before the stones, also on the wall that runs up to them.
void PutGateposts(Level& level, float z)
{
    constexpr float ears = 0.05f, reach = DryStoneWall::HalfFoot + ears;

    level.Build(MakeGateposts(), GetLand().On(0, z));
    for (const float side : { -1.0f, 1.0f }) {
        const Vec3f post = GetLand().On(side * (GateHalf - reach + ViewsRoom), z), half{ 0, 0, side * reach };
        KeepOffWall(level, post - half, post + half, DryStoneWall::Top);
        const float a = side * Gatepost::Inner, b = side * Gatepost::Outer;
        level.Build(
            Shape().Use(OfferUnseen(level)).Box({ std::min(a, b), 0, -Gatepost::Half }, { std::max(a, b), Gatepost::Top, Gatepost::Half }),
            GetLand().On(0, z));
    }
}

/// The landing before the jetty isn't within them.
void PutBanksBounds(Level& level)
{
    Outline bounds = Beck.GetOutline();
    std::erase_if(bounds, [](const Vec3f& place) { return place.z < Beck.Z && std::abs(place.x) < LandingHalf; });
    std::ranges::rotate(bounds, std::ranges::find_if(bounds, [](const Vec3f& place) { return place.z < Beck.Z && place.x > 0; }));
    const float bank = bounds.back().z;
    bounds.insert(bounds.end(), { { -LandingHalf, 0, bank },
                                  { -LandingHalf, 0, LandingEnd },
                                  { -JettyHalf, 0, LandingEnd },
                                  { -JettyHalf, 0, JettyEnd },
                                  { JettyHalf, 0, JettyEnd },
                                  { JettyHalf, 0, LandingEnd },
                                  { LandingHalf, 0, LandingEnd },
                                  { LandingHalf, 0, bank } });
    PutBounds(level, bounds);
}

/// All around, but for the green beyond the gate to the beck.
void PutWalls(Level& level)
{
    constexpr float doubled = 0.1f;  // sides that run back along a wall have the same one

    const Outline& pasture = GetPasture();
    const auto     isGreen = [](const Vec3f& a, const Vec3f& b) { return std::max(a.z, b.z) > BeckGate.z; };
    // Between the tops and the slide there is one for two sides. The shorter ones begin at the gate.
    const auto isTwin = [](const Vec3f& a, const Vec3f& b) {
        return std::abs(a.x) == GateHalf && a.z == b.z && std::abs(a.z - WallZ) < doubled / 2;
    };
    std::vector<Outline> walls;
    for (size_t i = 1; i < pasture.size(); ++i) {
        const Vec3f &a = pasture[i - 1], &b = pasture[i];
        if (Vec3f::Distance(a, b) <= doubled || isGreen(a, b) || isTwin(a, b))
            continue;
        if (walls.empty() || !walls.back().back().IsEqual(a))
            walls.push_back({ a });
        walls.back().push_back(b);
    }
    for (const Outline& wall : walls)
        PutDryStoneWall(level, GetLand(), wall);
    const auto isNarrow = [](const Vec3f& a, const Vec3f& b) { return std::max(std::abs(a.x), std::abs(b.x)) < 0.6f; };
    PutWallFeet(level, GetLand(), pasture, isNarrow);
    for (const float z : { WallZ, BeckGate.z })
        PutGateposts(level, z);
    PutBounds(level, pasture);
    PutBanksBounds(level);
}

/// Side by side from corner to corner, each with worn edges and some with moss. They lie up to the height of the place.
void LayFlags(Shape& paving, const Vec3f& from, const Vec3f& to, float width, Dice& dice)
{
    constexpr float usual = 0.34f, gap = 0.008f, worn = 0.016f, thickness = 0.014f, filled = 0.005f;

    const Vec3f way = Vec3f(to - from).Normalize(), side = K_UpAxis.Cross(way) * (width / 2);
    const float length = Vec3f::Distance(from, to), count = std::round(length / usual);
    const Vec3f near = from - K_UpAxis * filled, far = to - K_UpAxis * filled;
    paving.Tint(GritColor * 0.75f, 1).Quad(near - side, far - side, far + side, near + side);
    float begin = 0;
    for (float flag = 1; flag <= count; ++flag) {
        const float end = flag == count ? length : length * (flag + dice.Roll(-0.22f, 0.22f)) / count;
        const auto  at  = [&](float along, float across, float inwards, float down) {
            const float half = 1 - 2 * inwards / width;
            return from + way * (along > 0 ? end - gap - inwards : begin + inwards) + side * (across * half) - K_UpAxis * down;
        };
        const float                sunk = dice.Roll(0, 0.004f);
        const std::array<Vec2f, 4> corners{ { { -1, -1 }, { 1, -1 }, { 1, 1 }, { -1, 1 } } };
        const auto                 top  = [&](size_t i) { return at(corners[i % 4].x, corners[i % 4].y, worn, sunk); };
        const auto                 rim  = [&](size_t i) { return at(corners[i % 4].x, corners[i % 4].y, 0, thickness); };
        const float                moss = dice.Roll(0, 1) > 0.7f ? dice.Roll(0.2f, 0.7f) : 0;
        paving.Tint(Mix(GritColor, MossColor, moss) * dice.Roll(0.72f, 1), 1).Quad(top(0), top(1), top(2), top(3));
        for (size_t i = 0; i < corners.size(); ++i)
            paving.Quad(rim(i), rim(i + 1), top(i + 1), top(i));
        begin = end;
    }
}

void PutPool(Level& level)
{
    constexpr float kerb = 0.3f, top = Bottom + 0.015f, bed = top - 0.008f, over = 0.015f;

    const Vec3f &min = Pool.Min, &max = Pool.Max;
    Shape        sides, paving;
    Dice         dice;
    sides.Use("DRY_STONE", 0.9f).Tint(GritColor * 0.6f, 1);
    paving.Use("GRIT", GritRepeat);
    for (const float x : { min.x - kerb, max.x }) {
        sides.Box({ x, min.y, min.z }, { x + kerb, bed, max.z });
        const float middle = x + kerb / 2 + (x < min.x ? over : -over) / 2;
        LayFlags(paving, { middle, top, min.z + over }, { middle, top, max.z - over }, kerb + over, dice);
    }
    for (const float z : { min.z - kerb, max.z }) {
        sides.Box({ min.x - kerb, min.y, z }, { max.x + kerb, bed, z + kerb });
        const float middle = z + kerb / 2 + (z < min.z ? over : -over) / 2;
        LayFlags(paving, { min.x - kerb, top, middle }, { max.x + kerb, top, middle }, kerb + over, dice);
    }
    level.Build(sides);
    level.Build(Unsolid(paving));
    PutDeepWater(level, min, max);
    // Whoever runs along the rim doesn't graze the water: he has to jump for that.
    constexpr float beforeFeet = 0.12f;
    PutFender(level, { { min.x, top, max.z }, { max.x, top, max.z }, { max.x, top, min.z }, { min.x, top, min.z }, { min.x, top, max.z } },
              beforeFeet);
}

/// So far eaves reach out: who drops off them comes down clear of the heather along the walls.
constexpr float EavesReach = ViewsRoom + 0.01f;

/// Around hut and peat, but for the door.
void PutHutFoot(Level& level)
{
    constexpr Vec2f door{ -0.08f, 0.3f };

    const float half = HutHalf - DryStoneWall::HalfFoot, front = Hut.z - half, left = Hut.x + half, right = Hut.x - half;
    const float wall = PeatStack.Max.z, peat = PeatStack.Min.x + EavesReach + DryStoneWall::HalfFoot,
                step = PeatStack.Min.z + EavesReach + DryStoneWall::HalfFoot;
    const Outline corners{
        { peat, 0, wall },   { left, 0, wall },  { left, 0, front }, { Hut.x + door.y, 0, front }, { Hut.x + door.x, 0, front },
        { right, 0, front }, { right, 0, step }, { peat, 0, step }
    };
    PutWallFeet(level, GetLand(), corners,
                [&](const Vec3f& from, const Vec3f& to) { return (from.z == wall && to.z == wall) || from.x == Hut.x + door.y; });
    const Vec3f threshold = Hut - K_ForwardAxis * HutHalf;  // as deep as the doorstep
    KeepOffWall(level, threshold + Vec3f{ door.y, 0, 0 }, threshold + Vec3f{ door.x, 0, 0 }, DryStoneWall::Top);
}

/// Nobody leaps off the roof into the heather before the walls, where the view has no room.
void GuardHeatherBelowRoof(Level& level)
{
    constexpr float high = 3, leap = 2, east = 5 - DryStoneWall::HalfFoot;

    const float north = PeatStack.Max.z - DryStoneWall::HalfFoot;
    KeepOffWall(level, { east, Bottom, north }, { PeatStack.Min.x - leap / 2, Bottom, north }, high);
    KeepOffWall(level, { east, Bottom, Hut.z - leap }, { east, Bottom, north }, high);
}

/// Sods in courses, none cut like the next, under boards with turf on top.
void PutPeatStack(Level& level)
{
    constexpr float sod = 0.14f, layer = 0.1f, ragged = 0.02f, lid = 0.012f, depth = 0.1f;
    constexpr Vec3f peat{ 0.42f, 0.28f, 0.18f }, turf{ 0.6f, 0.62f, 0.26f };

    constexpr Vec3f eaves{ EavesReach, 0, EavesReach };

    const Vec3f roof = PeatStack.Max - PeatStack.Min, size = roof - eaves;
    Shape       stack;
    Dice        dice;
    for (float bottom = 0; bottom < size.y - 3 * lid; bottom += layer) {
        const float top = std::min(bottom + layer, size.y - 3 * lid) - 0.004f;
        const auto  lay = [&](float length, const std::function<writer::Bounds(float from, float to, float out)>& at) {
            for (float from = 0, to = 0; from < length; from = to) {
                to                         = from + sod * dice.Roll(0.8f, 1.2f);
                const writer::Bounds place = at(from, std::min(to, length) - 0.004f, dice.Roll(0, ragged));
                stack.Use("CUT_PEAT", 0.45f).Tint(peat * dice.Roll(0.7f, 1.2f), 0.6f).Box(place.Min, place.Max);
            }
        };
        lay(size.x, [&](float from, float to, float out) { return writer::Bounds{ { from, bottom, out }, { to, top, depth } }; });
        lay(size.z, [&](float from, float to, float out) { return writer::Bounds{ { out, bottom, from }, { depth, top, to } }; });
    }
    stack.Tint(peat * 0.3f, 1).Box({ 2 * ragged, 0, 2 * ragged }, { size.x, size.y - lid, size.z });  // what is seen between them
    stack.Use("PLANKS", 0.5f).Tint(peat, 0.4f).Box({ -eaves.x, size.y - 3 * lid, -eaves.z }, { size.x, size.y - lid, size.z });
    stack.Use("MOOR", 0.9f).Tint(turf, 1).Box({ -eaves.x, size.y - lid, -eaves.z }, size);
    stack.Use("BENTS");
    for (int tuft = 0; tuft < 45; ++tuft) {
        const float height = dice.Roll(0.04f, 0.09f);
        stack.Tint(BentsColor * dice.Roll(0.7f, 1), 1);
        AddTuft(stack.At({ dice.Roll(-eaves.x, size.x), size.y - 0.005f, dice.Roll(-eaves.z, size.z) }, dice.Roll(0, 6)), height, height);
    }
    stack.Mesh.IsSolid = false;
    stack.Mesh.Boxes   = { { { {}, size } }, { { { -eaves.x, size.y - 3 * lid, -eaves.z }, size } } };
    level.Build(stack, PeatStack.Min + eaves);
}

/// Dressed stones at its corners and around door and windows, boards along the gables, and grass on the roof.
Shape MakeHutTrim(float half, float eaves, float ridge, float roof, float back)
{
    constexpr float proud = 0.018f, course = 0.104f, board = 0.016f;
    constexpr Vec3f oak{ 0.42f, 0.32f, 0.24f };

    Shape       trim;
    Dice        dice;
    const auto  stone = [&](const Vec3f& min, const Vec3f& max) { trim.Tint(GritColor * dice.Roll(0.75f, 1), 1).Box(min, max); };
    const float out   = half + proud;

    trim.Use("GRIT", 0.6f);
    for (const float x : { -1.0f, 1.0f })
        for (int row = 0; row < 6; ++row) {  // long and short by turns
            const float alongX = row % 2 ? 0.1f : 0.06f, alongZ = row % 2 ? 0.11f : 0.2f, bottom = course * static_cast<float>(row);
            const Vec3f corner{ x * out, bottom, -out }, inner{ x * (out - alongX), bottom + course - 0.006f, alongZ - out };
            stone(Vec3f::Min(corner, inner), Vec3f::Max(corner, inner));
        }
    for (const float heading : { 0.0f, QuarterTurn }) {  // windows
        trim.At({}, heading);
        stone({ -0.48f, 0.5f, -out }, { -0.16f, 0.58f, -half });
        stone({ -0.47f, 0.225f, -out - 0.02f }, { -0.17f, 0.26f, -half });
    }
    trim.At({});
    stone({ -0.11f, 0.5f, -out }, { 0.33f, 0.6f, -half });
    stone({ -0.08f, -0.02f, -half - ViewsRoom }, { 0.3f, 0.02f, -half });

    trim.Use("TIMBER", 0.4f).Tint(oak, 0.6f);
    for (const float x : { -roof, roof })
        trim.Beam({ x, eaves - board, -roof }, { 0, ridge - board, -roof }, board)
            .Beam({ x, eaves - board, -roof }, { x, eaves - board, back }, board);
    for (float z = -0.5f; z < back; z += 0.25f)  // rafters
        for (const float x : { -1.0f, 1.0f })
            trim.Beam({ x * half, eaves - 0.03f, z }, { x * (roof + 0.02f), eaves - 0.045f, z }, 0.014f);

    trim.Use("BENTS");
    for (int tuft = 0; tuft < 150; ++tuft) {
        const float x = dice.Roll(-roof, roof), size = dice.Roll(0.04f, 0.09f);
        trim.Tint(BentsColor * dice.Roll(0.7f, 1), 1);
        AddTuft(trim.At({ x, std::lerp(ridge, eaves, std::abs(x) / roof) - 0.005f, dice.Roll(-roof, back) }, dice.Roll(0, 6)), size, size);
    }
    return Unsolid(trim);
}

/// The shepherd's, with a roof of turf that is flat enough to stand on.
void PutHut(Level& level)
{
    constexpr float half = HutHalf, eaves = 0.62f, ridge = 0.85f, roof = half + EavesReach;
    constexpr float back = PeatStack.Max.z - DryStoneWall::HalfFoot - Hut.z;
    constexpr Vec3f paint{ 0.35f, 0.55f, 0.6f };
    constexpr Spray smoke{
        .Looks = Spray::Look::Puff, .Count = 5, .Size = 0.12f, .Growth = 5, .Speed = 0.22f, .Spread = 0.15f, .Lifetime = 5, .Opacity = 0.25f
    };

    Shape hut;
    hut.Use("DRY_STONE", 0.9f).Tint({ 0.95f, 0.88f, 0.78f }, 1).Box({ -half, 0, -half }, { half, eaves, back });
    const Vec3f front{ 0, 0, -roof }, end{ 0, 0, back }, top = K_UpAxis * ridge;
    for (const float side : { -1.0f, 1.0f }) {
        const Vec3f eave{ side * roof, eaves, 0 }, level0{ 0, eaves, 0 };
        // Seen from both sides; the sides differ in which way round that is.
        const auto quad = [&](const Vec3f& a, const Vec3f& b, const Vec3f& c, const Vec3f& d) {
            side > 0 ? hut.Quad(a, b, c, d) : hut.Quad(d, c, b, a);
        };
        hut.Use("PLANKS", 0.5f).Tint({}, 0.2f);
        quad(front + top, front + top, front + eave, front + level0);
        quad(end + level0, end + eave, end + top, end + top);
        quad(front + level0, front + eave, end + eave, end + level0);
        hut.Use("MOOR", 0.9f).Tint({ 0.6f, 0.62f, 0.26f }, 1);
        quad(end + eave, front + eave, front + top, end + top);
    }
    hut.At({}).Use("PLANKS", 0.4f).Tint(paint, 0.8f).Box({ -0.05f, 0, -half - 0.015f }, { 0.27f, 0.5f, -half });
    for (const float heading : { 0.0f, QuarterTurn }) {  // windows
        hut.At({}, heading).Use("PLANKS", 0.4f).Tint(paint, 0.8f).Box({ -0.44f, 0.26f, -half - 0.01f }, { -0.2f, 0.5f, -half });
        hut.Beam({ -0.32f, 0.26f, -half - 0.008f }, { -0.32f, 0.5f, -half - 0.008f }, 0.008f)
            .Beam({ -0.44f, 0.38f, -half - 0.007f }, { -0.2f, 0.38f, -half - 0.007f }, 0.008f);
        AddLitPane(hut.Use("GLOW"), { -0.415f, 0.285f, -half - 0.012f }, { -0.225f, 0.475f, -half });
    }
    Shape chimney;  // by itself: it fades before the eye
    chimney.Use("DRY_STONE", 0.9f).Tint({ 0.95f, 0.88f, 0.78f }, 1).Box({ 0.3f, eaves, 0.25f }, { 0.52f, ridge + 0.18f, 0.47f });
    chimney.Use("GRIT", 0.6f).Tint(GritColor * 0.9f, 1).Box({ 0.28f, ridge + 0.17f, 0.23f }, { 0.54f, ridge + 0.2f, 0.49f });

    const Spot built = level.Build(hut, Hut);
    built.Build(chimney, {});
    built.Build(MakeHutTrim(half, eaves, ridge, roof, back));
    PutHutFoot(level);
    PutPeatStack(level);
    GuardHeatherBelowRoof(level);
    OfferEffect(level, "FX_PEAT_SMOKE", { smoke.Steady(level) });
    built.Put("FX_PEAT_SMOKE", { 0.41f, ridge + 0.2f, 0.36f });
}

/// The beck runs on to the inn's cellar: its sign and two lanterns stand on the last bridge.
void SignLastBridge(Level& level)
{
    constexpr float parapet = 0.63f, beside = 0.92f, post = 0.42f;

    const BeckLine line = Beck.GetLine();
    const float    end  = line.GetLength() - BeckLine::BehindArch;
    Shape          lanterns;
    for (const float x : { -beside, beside }) {
        lanterns.At({ x, 0, 0 }).Use("TIMBER", 0.4f).Cylinder(0.025f, 0.02f, post, 6);
        AddLampGlass(lanterns.Use("GLOW").At({ x, post, 0 }), 0.045f, 0.06f, 0.13f);
        lanterns.Use("METAL").Tint({ 0.15f, 0.14f, 0.15f }, 0.9f).At({ x, post + 0.13f, 0 }).Cylinder(0.09f, 0, 0.07f, 8);
    }
    const Spot bridge = level.Mark("LAST_BRIDGE", line.At(end) + K_UpAxis * parapet, line.HeadingAt(end));
    bridge.Build(Unsolid(lanterns), {});
    bridge.Build(Unsolid(MakeInnSign(level, false)), { 0, 0.03f, 0 });
}

}  // namespace

void BuildScenery(Level& level)
{
    constexpr Vec3f mist{ 1, 0.92f, 0.9f };

    LightLevel(level, Evening);
    AddMoorMaterials(level);
    AddFells(level);
    PutLand(level, GetLand());
    PutFellWalls(level);
    PutPaths(level);
    PutPlants(level);
    StrewPebbles(level);
    PutThorn(level);
    PutRocks(level);
    PutWalls(level);
    PutPool(level);
    PutHut(level);
    SignLastBridge(level);
    Beck.DressBanks(level, "BENTS", { 0.55f, 0.66f, 0.28f }, JettyAt);
    PutMist(level, Stack - K_UpAxis * (GullyDepth - 0.6f), GullyRadius - 0.6f, mist);
    for (const float x : { 5.0f, 13.0f, 21.0f, 28.0f })
        PutMist(level, { x, 0.45f, Beck.MiddleAt(x) }, 2, mist, 0.6f);
    PutAir(level, Air::Wind, 0.8f);
    for (const float x : { 0.0f, 8.0f, 16.0f, 24.0f })
        PutAir(level, { x, 0, Beck.MiddleAt(x) }, Air::Water, 0.7f);
    level.World.Room = { { -46, -2, -46 }, { 62, 30, 71 } };
}

}  // namespace sheepwash

bool WriteSheepwash(const std::string& folder)
{
    Level level("SW");
    sheepwash::BuildScenery(level);
    sheepwash::Furnish(level);
    sheepwash::Populate(level);
    sheepwash::PutDryingLine(level);
    sheepwash::PutFrogChoir(level);
    sheepwash::PutStoneRow(level);
    sheepwash::AddScenes(level);
    level.Declare("AddMUSIC % SW");
    return level.Save(folder) && SaveTune(folder, "SW", PlayTune(sheepwash::Song));
}
