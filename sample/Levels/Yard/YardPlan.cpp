#include "Levels/Yard/YardPlan.h"

#include "Craft/Bearings.h"
#include "Craft/Noise.h"

#include <algorithm>
#include <cmath>

float DistanceToPond(float x, float z)
{
    return std::hypot(x - PondPlace.x, z - PondPlace.z);
}

float GroundHeight(float x, float z)
{
    const float outside = std::max(std::abs(x), std::abs(z));
    const float waves   = 0.035f * (std::sin(x * 1.7f + 1) * std::cos(z * 1.3f) + 0.6f * std::sin(x * 0.6f - z * 0.9f));
    const float hills   = Smooth(HalfYard + 2, HalfYard + 9, outside) * (1.6f + std::sin(x * 0.5f) + std::cos(z * 0.4f));
    const float pond    = -0.35f * (1 - Smooth(PondRadius * 0.5f, PondRadius, DistanceToPond(x, z)));
    const float house   = 1 - Smooth(0, 0.8f, z < 2.6f ? 2.6f - z : 0);  // flat below the house
    return waves * (1 - house) + hills + pond;
}

Vec3f OnGround(float x, float z)
{
    return { x, GroundHeight(x, z), z };
}

Vec3f OnFarHills(float heading, float away)
{
    constexpr float lawnEnds = 16, risenAt = 22;

    const Vec3f place = Around(heading, away);
    const float swell = 1.2f + std::sin(heading * 3 + away * 0.11f) + 0.6f * std::sin(heading * 7 - away * 0.2f);
    const float near  = GroundHeight(K_Clamp(place.x, -lawnEnds, lawnEnds), K_Clamp(place.z, -lawnEnds, lawnEnds)) - 0.4f;
    return place + K_UpAxis * std::lerp(near, (0.5f + swell) * (1 + away * 0.045f), Smooth(FarHillsFrom, risenAt, away));
}

float PathMiddle(float z)
{
    return 0.35f * std::sin((z + HalfYard) * 0.87f);
}

std::vector<Vec3f> GetApplePlaces()
{
    constexpr float overTrampoline = 0.65f;

    return { OnGround(-0.35f, 0.75f),
             OnGround(Trampoline.x, Trampoline.y) + K_UpAxis * overTrampoline,
             OnGround(0.9f, -2.4f),
             (LogFrom + LogTo) / 2,
             { -0.95f, TerraceHeight, 2.75f } };
}

std::vector<Vec3f> GetChickPlaces()
{
    return { OnGround(3.1f, -4.4f), OnGround(-4.5f, 4.4f), OnGround(4.45f, 4.2f), { 3.4f, TerraceHeight, 2.85f }, OnGround(-4.4f, -3.2f) };
}

std::vector<Stash> GetStashes()
{
    return { { OnGround(2.5f, 1.9f), { 0, 0, -0.35f }, 0.3f },
             { OnGround(2.95f, 1.75f), { 0, 0, -0.35f }, -0.2f },
             { OnGround(1.4f, -4.45f), { 0, 0, 0.35f }, 0.7f },
             { .Place = OnGround(-1.7f, 3.6f), .Star = { -0.3f, 0, 0 }, .IsPot = true } };
}

std::vector<Vec3f> GetPlumPlaces()
{
    constexpr int   count = 12;
    constexpr Vec3f middle{ 0.5f, 0, -1.4f };

    std::vector<Vec3f> places;
    for (int plum = 0; plum < count; ++plum) {
        const Vec3f place = middle + Around(2 * K_Pi * static_cast<float>(plum) / count, plum % 2 ? 1.5f : 0.8f);
        places.push_back(OnGround(place.x, place.z));
    }
    return places;
}
