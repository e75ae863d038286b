#pragma once

#include <cstdint>

/// Kind of the primitive that a query met. The values lie where CollisionMask::Kinds asks for them.
namespace HitKind {
inline constexpr uint32_t Triangle     = 0;  ///< of a patch or a mesh
inline constexpr uint32_t WallCurve    = 0x2;
inline constexpr uint32_t VolumeBox    = 0x4;
inline constexpr uint32_t Particles    = 0x10;  ///< without a point, a normal or a distance
inline constexpr uint32_t MeshCylinder = 0x20;
inline constexpr uint32_t MeshBox      = 0x40;
inline constexpr uint32_t MeshSphere   = 0x80;
inline constexpr uint32_t LodCylinder  = 0x100;  ///< also every primitive of a LOD object that a swept sphere meets
inline constexpr uint32_t LodBox       = 0x200;
inline constexpr uint32_t LodSphere    = 0x400;
inline constexpr uint32_t BoneBox      = 0x800;
inline constexpr uint32_t BonePoint    = 0x1000;
inline constexpr uint32_t BoneSphere   = 0x2000;
inline constexpr uint32_t MergedPush   = 0x8000;  ///< added to a contact that several were merged into
inline constexpr uint32_t HeightField  = 0x40000;
} // namespace HitKind
