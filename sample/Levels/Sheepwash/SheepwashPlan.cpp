#include "Levels/Sheepwash/SheepwashPlan.h"

#include "Craft/Noise.h"
#include "Pieces/Slides.h"

namespace sheepwash {

namespace {

/// How far to the left of the hill's middle the slide runs.
float GetBend(float z)
{
    constexpr float rounder = 0.05f;  // are its turns than those of a wave
    constexpr Vec2f bends[] = { { SlideFrom + 0.3f, 0 }, { 5.4f, 6 }, { 12.5f, -7 }, { 19.6f, 6 }, { SlideTo - 0.4f, 0 } };

    const auto  next = std::ranges::upper_bound(std::begin(bends) + 1, std::end(bends) - 1, z, {}, &Vec2f::x), last = next - 1;
    const float half  = K_Pi * K_Clamp((z - last->x) / (next->x - last->x), 0, 1);
    const float swing = (std::cos(half) - rounder * std::cos(3 * half)) / (1 - rounder);
    return std::lerp(next->y, last->y, (1 + swing) / 2);
}

/// A way down the hill is asked for so often that it is kept, for a place every so far along z.
constexpr float KeptStep = 0.025f;

Vec3f FindKept(const std::vector<Vec3f>& places, float z)
{
    const float last = static_cast<float>(places.size() - 1), at = K_Clamp((z - places[0].z) / KeptStep, 0, last);
    const auto  from  = static_cast<size_t>(std::min(at, last - 1));
    const Vec3f place = Vec3f::Lerp(places[from], places[from + 1], at - static_cast<float>(from));
    return { place.x, place.y, z };
}

float GetSlope(float z)
{
    return OnSlide(z).y;
}

/// Down to the lip of the leap and up again to it; beyond it he lands deeper.
float GetDip(float z)
{
    constexpr float runUp = 2.4f, dip = 0.15f, lip = 0.5f, edge = 0.2f, deep = 0.35f, landing = 1.4f, back = 2.8f;

    const float on = z - LeapLip;
    if (on < 0)
        return -dip * Smooth(-runUp, -runUp / 2, on) * Smooth(-lip, -runUp / 2, on);
    return -deep * Smooth(0, edge, on) * Smooth(back, landing, on);
}

/// Where the two ways of the slide part and meet, no turf grows between them.
float GetBareFork(float x, float z)
{
    constexpr float between = 0.8f, near = 1.8f, far = 3;

    if (z < LeapFrom || z > LeapTo)
        return 0;
    const auto [toSlide, slideZ] = FindNearest(OnSlide, x, z);
    const auto [toLeap, leapZ]   = FindNearest(OnLeap, x, z);
    const float apart            = std::hypot(OnSlide(slideZ).x - OnLeap(leapZ).x, slideZ - leapZ);
    return Smooth(between, between / 2, toSlide + toLeap - apart) * Smooth(far, near, apart);
}

/// The slide lies in a groove, as level across as that. Its rims run into the turf.
float GetShoulders(float x, float z)
{
    constexpr float deepest = 0.25f, ending = 0.3f, rim = 0.42f, shoulder = 0.34f;
    constexpr float between = 0.75f;  // its two ways it is so much lower, as their sides are there

    // Only below the slide: who stands before its ends would stand in it.
    const float sunk    = deepest * Smooth(SlideFrom, SlideFrom + ending, z) * Smooth(SlideTo, SlideTo - ending, z);
    const auto  getRise = [](float at) {
        return Smooth(SlideFrom - 0.3f, SlideFrom + 0.9f, at) * Smooth(SlideTo + 0.3f, SlideTo - 0.9f, at);
    };
    if (z < SlideFrom - 1 || z > SlideTo + 1)
        return 0;
    const auto [toSlide, slideZ] = FindNearest(OnSlide, x, z);
    const auto [toLeap, leapZ]   = FindNearest(OnLeap, x, z);
    const float away             = std::min(toSlide, toLeap);
    const float along = std::lerp(getRise(z), getRise(slideZ), Smooth(1.3f, 0.9f, away));  // at its ends they rise with the slide
    const float floor = std::lerp(OnSlide(slideZ).y, OnLeap(leapZ).y, toSlide / std::max(toSlide + toLeap, K_Epsilon)) - GetSlope(z);
    const float turf  = shoulder + 0.3f * Patches(x, z, 3, 81) * Smooth(1, 2.5f, away);
    const float top   = rim * (1 - between * GetBareFork(x, z));
    return along * std::lerp(floor - sunk + (top + sunk) * Smooth(0.6f, 0.85f, away), turf, Smooth(0.8f, 1.15f, away));
}

float GetGully(float x, float z)
{
    const float away = std::hypot(x - Stack.x, z - Stack.z) + 0.2f * (Patches(x, z, 1, 82) - 0.5f);
    return Smooth(StackRadius, StackRadius + 0.55f, away) * Smooth(GullyRadius, GullyRadius - 0.55f, away);
}

float GetHeight(float x, float z)
{
    constexpr float underKerb = 0.15f;  // its sides slope there, where nobody sees them

    const Vec3f middle = Pool.GetCentre(), half = Pool.GetHalfSize();
    if (std::abs(x - middle.x) < half.x + underKerb && std::abs(z - middle.z) < half.z + underKerb)
        return Pool.Min.y - 0.1f;
    const float wild  = GetWayOut(x, z);
    const float hills = Smooth(0.3f, 7, wild) * 3.4f * Patches(x, z, 9, 83) + Smooth(6, 25, wild) * 9 * Patches(x, z, 20, 84);
    return Beck.Carve(x, z, GetSlope(z) + GetShoulders(x, z) + hills - GullyDepth * GetGully(x, z));
}

float GetWear(float x, float z)
{
    float wear = 0;
    for (const Outline& path : GetPaths()) {
        for (size_t i = 1; i < path.size(); ++i)
            wear = std::max(wear, Smooth(0.42f, 0.1f, std::abs(DistanceOutside({ path[i - 1], path[i] }, x, z))));
    }
    return wear * Smooth(2.25f, 3, Beck.DistanceTo(x, z));  // its bank is green
}

Vec3f GetColor(float x, float z)
{
    constexpr Vec3f bents{ 0.78f, 0.66f, 0.32f };
    constexpr Vec3f peat{ 0.44f, 0.38f, 0.28f }, heather{ 0.46f, 0.32f, 0.44f };  // where its plants are seen, and from afar
    constexpr Vec3f moss{ 0.44f, 0.5f, 0.24f };
    constexpr Vec3f wet{ 0.2f, 0.165f, 0.13f };  // right between two slides, whose floors it touches
    constexpr Vec3f earth{ 0.6f, 0.5f, 0.36f }, rock{ 0.72f, 0.64f, 0.56f }, depths{ 0.1f, 0.08f, 0.12f };

    const float lush    = Smooth(SlideTo - 4, SlideTo + 2, z) * Smooth(5, 2, Beck.DistanceTo(x, z) - 8 * Smooth(7, 4, x));
    const Vec3f turf    = Mix(TurfColor, bents, Smooth(0.4f, 0.7f, Patches(x, z, 2, 85)) * (1 - 0.7f * lush));
    const Vec3f mossy   = Mix(peat, moss, Smooth(0.3f, 0.6f, Patches(x, z, 1.1f, 79)));
    const Vec3f heath   = Mix(mossy, heather, Smooth(1, 6, DistanceOutside(GetPasture(), x, z)));
    const Vec3f trodden = Mix(Mix(turf, heath, GetHeather(x, z)), earth, GetWear(x, z) * 0.85f);
    // What the spout washes off the heap runs on from there.
    const Vec3f run{ x - Mud.x - 0.35f * Smooth(0, 0.8f, x - Mud.x), 0, z - Mud.z };
    const Vec3f moor  = Mix(trodden, 0.6f * peat, 0.9f * Smooth(0.62f, 0.3f, run.GetNorm()));
    const float gully = GetGully(x, z);
    float       shade = 1;
    for (const Vec3f& tor : Tors)
        shade = std::min(shade, 0.45f + 0.55f * Smooth(0.7f, 1.9f, std::hypot(x - tor.x, z - tor.y)));
    const Vec3f land = Mix(Mix(Mix(moor, rock, 12 * gully), depths, Smooth(0, 0.45f, gully)) * shade, TurfColor,
                           Smooth(3.2f, 2.3f, Beck.DistanceTo(x, z)));
    const float bare = GetBareFork(x, z);
    return Mix(land, Mix(peat, wet, Smooth(0.2f, 0.7f, bare)), bare);
}

}  // namespace

float GetWayOut(float x, float z)
{
    return std::min(DistanceOutside(GetPasture(), x, z), Beck.DistanceTo(x, z) - 2);
}

float GetRaftWay(float along, bool isWild)
{
    constexpr float arm = 0.54f;

    const Vec2f marks[] = { { 0, 0 },
                            { 4.5f, 0 },
                            { 6.9f, 0.42f },
                            { 9.4f, -0.4f },
                            { 14, -0.4f },
                            { 15.9f, -0.45f },
                            { 17.6f, 0.45f },
                            { BeckForksAt - 0.6f, isWild ? -arm : arm },
                            { BeckMeetsAt, isWild ? -arm : arm },
                            { 24.3f, 0.4f },
                            { 26.2f, -0.35f },
                            { 28.6f, 0.2f },
                            { 31, 0 },
                            { 99, 0 } };
    const auto  next = std::ranges::upper_bound(std::begin(marks) + 1, std::end(marks) - 1, along, {}, &Vec2f::x), last = next - 1;
    return std::lerp(last->y, next->y, Smooth(last->x, next->x, along));
}

/// Where it runs across the hill that is steeper, so that the slide is as steep everywhere. But he gets going at once, and is fastest at
/// its end.
Vec3f OnSlide(float z)
{
    constexpr float top = 4.5f, atTop = 0.7f, atEnd = 0.3f;

    static const std::vector<Vec3f> places = [] {
        std::vector<Vec3f> all{ { 0, 0, SlideFrom } };
        while (all.back().z < SlideTo) {
            const Vec3f& last = all.back();
            const float  down = last.z - SlideFrom, next = GetBend(last.z + KeptStep);
            const float  steepness = 1 + atTop * Smooth(top, 0, down) + atEnd * down / (SlideTo - SlideFrom);
            all.push_back({ next, last.y - steepness * std::hypot(KeptStep, next - last.x), last.z + KeptStep });
        }
        for (const float drop = all.back().y; Vec3f & place : all)
            place.y = std::lerp(Tops, Bottom, place.y / drop);
        return all;
    }();
    return FindKept(places, z);
}

/// It runs on straight where the slide swings out, and never crosses it. Where they lie side by side it is as high as that.
Vec3f OnLeap(float z)
{
    constexpr float middle = -2, rounding = 4, near = 0.5f, far = 1.6f;

    static const std::vector<Vec3f> places = [=] {
        std::vector<Vec3f> all;
        for (float at = LeapFrom; at < LeapTo; at += KeptStep) {
            const Vec3f slide         = OnSlide(at);
            const float early         = std::max(1 - std::abs(slide.x - middle) / rounding, 0.0f);
            const float x             = std::max(slide.x, middle) + rounding / 4 * early * early;
            const auto [apart, there] = FindNearest(OnSlide, x, at);
            all.push_back({ x, std::lerp(GetSlope(there), slide.y, Smooth(near, far, apart)) + GetDip(at), at });
        }
        return all;
    }();
    return z > LeapFrom && z < LeapTo - KeptStep ? FindKept(places, z) : OnSlide(z);
}

Vec2f FindNearest(SlideWay way, float x, float z)
{
    constexpr float reach = 2, step = 0.05f;

    Vec2f      nearest{ 2 * reach, z };
    const auto visit = [&](float at) {
        if (const float away = std::hypot(way(at).x - x, at - z); away < nearest.x)
            nearest = { away, at };
    };
    for (float at = z - reach; at <= z + reach; at += step)
        visit(at);
    const float from = nearest.y, slope = (way(from + step).x - way(from - step).x) / (2 * step);
    visit(from + (z - from + slope * (x - way(from).x)) / (1 + slope * slope));
    return nearest;
}

float GoDown(SlideWay way, float z, float length)
{
    const float step = std::copysign(0.02f, length);

    for (float left = std::abs(length); left > 0; z += step)
        left -= std::hypot(step, way(z + step).x - way(z).x);
    return z;
}

Vec3f Across(SlideWay way, float z, float across)
{
    constexpr float step = 0.05f;

    const Vec3f left = K_UpAxis.Cross(way(z + step) - way(z - step)).Normalize();
    return way(z) + left * (across * SlideWidth / 2) + K_UpAxis * (GetSideShare(way, z, across) * GetSlideRise(across));
}

float GetSideShare(SlideWay way, float z, float side)
{
    constexpr float lowest = 0.3f;

    const Vec3f bottom        = way(z);
    const auto  other         = way == OnSlide ? OnLeap : OnSlide;
    const auto [apart, there] = FindNearest(other, bottom.x, z);
    return side * (other(there).x - bottom.x) <= 0 ? 1 : 1 - (1 - lowest) * Smooth(0.4f, 1, apart) * Smooth(2.8f, 1.3f, apart);
}

float GetFloor(SlideWay way, float x, float z)
{
    const auto [away, at] = FindNearest(way, x, z);
    const float across    = 2 * away / SlideWidth;
    return across < 1 ? way(at).y + GetSideShare(way, at, x - way(at).x) * GetSlideRise(across) : std::numeric_limits<float>::max();
}

float GetWayToSlide(float x, float z)
{
    return std::min(FindNearest(OnSlide, x, z).x, FindNearest(OnLeap, x, z).x);
}

float GetSlideRise(float across)
{
    return SlideWidth * GetTroughRise(across);
}

Vec3f OnSlideWay(float z)
{
    constexpr float belowStars = 0.7f;

    // Their z, and how far across.
    static const std::vector<Vec2f> marks = [] {
        std::vector<Vec2f> all{ { SlideFrom, 0 }, { SlideTo, 0 } };
        for (const SlideBog& bog : SteeredBogs)
            for (const float end : { -bog.HalfLength, bog.HalfLength })
                all.push_back({ GoDown(bog.Way, bog.Z, end), bog.GetWayPast() });
        for (const SlideStep& step : SlideSteps)
            all.push_back({ step.Z, 0 });
        for (const Vec2f& star : SlideStars)
            all.push_back({ star.x, K_Clamp(star.y, -belowStars, belowStars) });
        std::ranges::sort(all, {}, &Vec2f::x);
        return all;
    }();
    const auto  next = std::ranges::upper_bound(marks.begin() + 1, marks.end() - 1, z, {}, &Vec2f::x), last = next - 1;
    const float across = std::lerp(last->y, next->y, Smooth(last->x + 0.2f, next->x - 0.3f, z));
    return Across(OnSlide, z, across);
}

Vec3f GetSlideStar(const SlideStep& step)
{
    constexpr float above = 0.3f;  // out of reach for who lies before it

    return OnSlideWay(step.Z) + K_UpAxis * (SlideStepHeight + above);
}

Vec3f GetLeapStar(const Vec2f& star)
{
    return { OnLeap(LeapLip + star.x).x, OnLeap(LeapLip).y + star.y, LeapLip + star.x };
}

float GetBareness(float x, float z)
{
    const bool isSlide = z > SlideFrom - 0.3f && z < SlideTo + 0.3f && GetWayToSlide(x, z) < 0.9f;
    const bool isPool  = x > Pool.Min.x - 0.4f && x < Pool.Max.x + 0.4f && z > Pool.Min.z - 0.4f && z < Pool.Max.z + 0.4f;
    const bool isPaved = std::min(std::hypot(x - Lantern.x, z - Lantern.z), std::hypot(x - TopLantern.x, z - TopLantern.z)) < 0.36f;
    const bool isGate  = std::abs(x) < 1.3f && std::abs(z - WallZ) < 0.9f;  // who stops at its sign is seen
    return isSlide || isPool || isPaved || isGate || Beck.DistanceTo(x, z) < 1.65f || GetGully(x, z) > 0.01f
             ? 1
             : std::min(3 * GetWear(x, z), 1.0f);
}

float GetHeather(float x, float z)
{
    const float grazed = Smooth(0, -2, DistanceOutside(GetPasture(), x, z)) * (z > SlideTo ? 0.3f : 0.06f);
    return Smooth(0.42f, 0.56f, Patches(x, z, 3.5f, 86) - grazed);
}

const Outline& GetPasture()
{
    constexpr float south = LaneZ - LaneHalf, north = LaneZ + LaneHalf, gate = BeckGate.z, green = 0.8f;
    constexpr float mouth = 0.4f;  // of the lane: who comes a little askew slips into it

    // clang-format off
    static const Outline pasture = {
        { 0.5f, Tops, -11.6f }, { 0.5f, Tops, -10.8f }, { 5.3f, Tops, -10.8f }, { 5.3f, Tops, WallZ - 0.02f }, { GateHalf, Tops, WallZ - 0.02f },
        { GateHalf, Tops, WallZ + 0.02f }, { 3.8f, Tops, WallZ + 0.02f }, { 3.8f, Tops, SlideFrom }, { HillHalf, GetSlope(3), 3 },
        { HillHalf, GetSlope(22), 22 }, { 6.2f, Bottom, SlideTo }, { 5, Bottom, 26.5f }, { 5, Bottom, gate }, { GateHalf, Bottom, gate }, { GateHalf, Bottom, gate + 0.04f }, { green, Bottom, gate + 0.04f },
        { green, Bottom, gate + 0.85f }, { LandingHalf, Bottom, gate + 0.85f }, { LandingHalf, Bottom, LandingEnd }, { JettyHalf, Bottom, LandingEnd }, { JettyHalf, Bottom, JettyEnd },
        { -JettyHalf, Bottom, JettyEnd }, { -JettyHalf, Bottom, LandingEnd }, { -LandingHalf, Bottom, LandingEnd },
        { -LandingHalf, Bottom, gate + 0.85f }, { -green, Bottom, gate + 0.85f },
        { -green, Bottom, gate + 0.04f }, { -GateHalf, Bottom, gate + 0.04f }, { -GateHalf, Bottom, gate }, { -5.2f, Bottom, gate },
        { -6.2f, Bottom, SlideTo }, { -HillHalf, GetSlope(22), 22 }, { -HillHalf, GetSlope(3), 3 }, { -3.8f, Tops, SlideFrom }, { -3.8f, Tops, WallZ + 0.02f }, { -GateHalf, Tops, WallZ + 0.02f },
        { -GateHalf, Tops, WallZ - 0.02f }, { -3, Tops, WallZ - 0.02f }, { -3, Tops, north }, { -6.2f + mouth, Tops, north }, { -6.2f, Tops, north + mouth },
        { -6.2f, Tops, WallZ }, { -8.4f, Tops, WallZ }, { -8.4f, Tops, -4.3f }, { -6.2f, Tops, -4.3f }, { -6.2f, Tops, south - mouth }, { -6.2f + mouth, Tops, south },
        { -3, Tops, south }, { -3, Tops, -4.6f }, { -8.3f, Tops, -4.6f }, { -8.3f, Tops, -11 }, { -0.5f, Tops, -11 },
        { -0.5f, Tops, -11.6f },
    };
    // clang-format on
    return pasture;
}

const std::vector<Outline>& GetPaths()
{
    // clang-format off
    static const std::vector<Outline> paths = {
        { { 0, Tops, -11.4f }, { 0, Tops, -9 }, { 0.25f, Tops, -7.4f }, { -0.1f, Tops, -4.6f }, { 0, Tops, -3 }, { 0, Tops, SlideFrom } },
        { { 0, Tops, -9 }, { 2, Tops, -9.9f }, { TorsX, Tops, -9.7f } },
        { { 0.25f, Tops, -7.4f }, { -2.1f, Tops, Stack.z } },
        { { 0, Tops, LaneZ }, { -2.6f, Tops, LaneZ } },
        { { 0, Bottom, SlideTo }, { 0.3f, Bottom, 28 }, { 0, Bottom, 31 }, { 0, Bottom, BeckGate.z + 0.55f } },  // up to the turf of the bank
        { { 0.3f, Bottom, 28 }, { 1.9f, Bottom, 29.7f }, { Hut.x, Bottom, 29.9f } },
    };
    // clang-format on
    return paths;
}

const Land& GetLand()
{
    static const Land land{ .Height = GetHeight,
                            .Color  = GetColor,
                            .AlongX = { { -45, 0 }, { -15, 2 }, { -8.6f, 0.8f }, { 8.6f, 0.2f }, { 31, 0.4f }, { 37, 1 }, { 61, 2 } },
                            .AlongZ = { { -45, 0 }, { -18, 2 }, { -11.7f, 0.8f }, { 40.1f, 0.2f }, { 46, 0.8f }, { 70, 2 } },
                            .Far    = { "FELLS", FellsRoom, [](float x, float z) { return GetWayOut(x, z) > FellsFrom; } } };
    return land;
}

}  // namespace sheepwash
