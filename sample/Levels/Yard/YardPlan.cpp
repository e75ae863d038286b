/*
 * Turns the plan's flat coordinates into places in space. GroundHeight is the base: OnGround lifts
 * an x and z onto it, OnFarHills joins the distant hills to it, and the lists below take most of
 * their places from OnGround, so those follow when the ground changes. What lies on the terrace,
 * the log or the wood pile has a height of its own instead. A Vec2f of the plan holds x and z, so
 * its y is passed on as z.
 */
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
    // The larger of the two makes the hills begin along a square: none up to 7 from the middle, in
    // full from 14.
    const float outside = std::max(std::abs(x), std::abs(z));
    const float waves   = 0.035f * (std::sin(x * 1.7f + 1) * std::cos(z * 1.3f) + 0.6f * std::sin(x * 0.6f - z * 0.9f));
    const float hills   = Smooth(HalfYard + 2, HalfYard + 9, outside) * (1.6f + std::sin(x * 0.5f) + std::cos(z * 0.4f));
    const float pond    = -0.35f * (1 - Smooth(PondRadius * 0.75f, PondRadius, DistanceToPond(x, z)));  // deep up to the stones
    // 1 from z = 2.6 on, 0 up to z = 1.8. It fades out the waves alone, at any x.
    const float house   = 1 - Smooth(0, 0.8f, z < 2.6f ? 2.6f - z : 0);                                 // flat below the house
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
    // Whole multiples of the heading, so that the hills meet without a step after a full turn.
    const float swell = 1.2f + std::sin(heading * 3 + away * 0.11f) + 0.6f * std::sin(heading * 7 - away * 0.2f);
    // At FarHillsFrom this alone counts: the hills' inner edge lies 0.4 below the ground there,
    // and leaves no gap.
    const float near  = GroundHeight(K_Clamp(place.x, -lawnEnds, lawnEnds), K_Clamp(place.z, -lawnEnds, lawnEnds)) - 0.4f;
    return place + K_UpAxis * std::lerp(near, (0.5f + swell) * (1 + away * 0.045f), Smooth(FarHillsFrom, risenAt, away));
}

float PathMiddle(float z)
{
    // 0 at z = -5, in the middle of the gate, and about 0.08 at the steps, whose middle is at 0.1.
    return 0.35f * std::sin((z + HalfYard) * 0.87f);
}

std::vector<Vec3f> GetApplePlaces()
{
    constexpr float overTrampoline = 0.5f;   // in sight of who stands before the first of the two
    // On the line from PondSpoon to LilyPads[1], about 0.15 of the way: x = -0.45 - 0.15 * 1.91 =
    // -0.73. If either moves, this apple must too.
    constexpr float inFlight       = 0.82f;  // no jump reaches it

    // The order counts: YardPlay.cpp takes the third by its index, and names HARVEST3 and
    // HARVEST4.
    return { OnGround(-0.35f, 0.75f),
             OnGround((Trampoline.x + SecondTrampoline.x) / 2, (Trampoline.y + SecondTrampoline.y) / 2) + K_UpAxis * overTrampoline,
             { -0.73f, inFlight, -2.63f },
             (LogFrom + LogTo) / 2,
             { -1.1f, TerraceHeight, 2.7f } };
}

std::vector<Vec3f> GetRaceFlags()
{
    // In the order of the race. DARING_SPOON throws him to the last.
    return { OnGround(0.6f, -1.75f), OnGround(RaceSpoon.x, RaceSpoon.y), OnGround(BeyondPond.x, BeyondPond.y), OnGround(-4.3f, -0.3f),
             OnGround(-1.55f, -3.2f) };
}

std::vector<Vec3f> GetChickPlaces()
{
    // The fourth must stay the one on the terrace: a text about the stars waits for CHICK4.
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
    // A quarter along the log, at its top: OnGround would sink it into the pond.
    std::vector<Vec3f> places{ (LogFrom * 3 + LogTo) / 4, OnGround(BeyondPond.x, BeyondPond.y) };
    for (const auto& [x, z] :
         { Vec2f{ -0.4f, 0.9f }, { 1.9f, 1.1f },   { 2.5f, 1.1f },   { 4.4f, -0.4f }, { 4.5f, -2.6f },  { 2.1f, -1.6f },  { 0.9f, -2.5f },
           { 3.9f, -4.1f },      { 1.3f, -3.6f },  { -0.1f, -4.2f }, { -1, -1.2f },   { -2.3f, -0.7f }, { -2.5f, -2.9f }, { -4.5f, -1.4f },
           { -4.6f, -3.3f },     { -3.9f, -0.3f }, { -4.5f, 1.2f },  { -4.3f, 3.1f }, { -2.5f, 3.3f },  { 4.4f, 2.4f },   { -3, -4 },
           { 2.6f, -4.2f },      { -1.2f, -3.6f }, { 3.4f, -2.2f },  { -3.6f, -2 },   { 0.6f, -1.3f },  { 3.9f, -1.4f },  { -1.4f, 0 },
           { 1.8f, -0.2f },      { 4.2f, 1 },      { 0.6f, 1.7f },   { 3, 1.8f },     { -4.4f, 4.3f },  { 4.2f, 4 } })
        places.push_back(OnGround(x, z));
    return places;
}

std::vector<Vec3f> GetPlumPerches()
{
    constexpr float terrace = HouseFront - 0.3f, overToadstool = 0.6f;

    // HensToadstool is left out below, as it shows only once StrayChicks is over.
    std::vector<Vec3f> perches{ { WoodPile.x + 0.2f, 2 * WoodPileStep, WoodPile.y }, { 2, TerraceHeight, terrace } };
    for (const auto& [x, z] : { Trampoline, SecondTrampoline, TreeToadstool })
        perches.push_back(OnGround(x, z) + K_UpAxis * overToadstool);
    return perches;
}
