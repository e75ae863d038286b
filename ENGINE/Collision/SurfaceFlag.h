#pragma once

#include <cstdint>

/// What a primitive is to those who meet it: the flags of a shape, a hit or a contact, and the low word of a CollisionMask.
namespace SurfaceFlag {
inline constexpr uint32_t Solid        = 0x2;
inline constexpr uint32_t StopsCamera  = 0x4;
inline constexpr uint32_t Water        = 0x8;
inline constexpr uint32_t Flows        = 0x10;
inline constexpr uint32_t StartsAnim   = 0x20;  ///< of its node, when somebody steps on it
inline constexpr uint32_t ShadowClass1 = 0x40;
inline constexpr uint32_t ShadowClass2 = 0x80;
inline constexpr uint32_t NoShadow     = 0x200;  ///< none falls on it
inline constexpr uint32_t Pickable     = 0x8000;
inline constexpr uint32_t Swings       = 0x10000;  ///< gives way to who brushes past
inline constexpr uint32_t Collectable  = 0x20000;

// Small numbers that the game keeps in the word.
inline constexpr uint32_t FloorKindMask   = 0x3C0000;
inline constexpr uint32_t BehaviourMask   = 0x3C00000;
inline constexpr uint32_t GroundCoverMask = 0xC000000;
}  // namespace SurfaceFlag
