#pragma once

#include <cstdint>

// What the surface flags of a floor or wall mean to those who walk on it.

/// What it is made of: chooses sounds and dust.
enum class FloorKind : uint32_t { Plain = 0, Water = 1, Earth = 2, Grass = 3, Wood = 4, Metal = 5, Dust = 10 };

/// What it does to a creature.
enum class GroundBehaviour : uint32_t {
    Plain     = 0,
    Slide     = 1,
    SlowSlide = 2,  ///< no jumps, little steering
    DeepWater = 3,
    Climbable = 4,
    Skid      = 5,
    Sticky    = 6,
    Hurts     = 7,
    Smooth    = 8,  ///< a dash neither bumps into it nor takes off from it
    Repels    = 9,  ///< throws back as what hurts does, and takes no energy
};

inline constexpr int FloorKindShift       = 18;
inline constexpr int GroundBehaviourShift = 22;

constexpr FloorKind FloorKindOf(uint32_t surface)
{
    return static_cast<FloorKind>(surface >> FloorKindShift & 0xF);
}
constexpr GroundBehaviour BehaviourOf(uint32_t surface)
{
    return static_cast<GroundBehaviour>(surface >> GroundBehaviourShift & 0xF);
}
/// Feet that walked here leave prints for a while.
constexpr bool IsMarkingGround(uint32_t surface)
{
    return (surface >> 28 & 0x3) == 2;
}

constexpr uint32_t ToSurfaceFlags(FloorKind kind)
{
    return static_cast<uint32_t>(kind) << FloorKindShift;
}
constexpr uint32_t ToSurfaceFlags(GroundBehaviour behaviour)
{
    return static_cast<uint32_t>(behaviour) << GroundBehaviourShift;
}
