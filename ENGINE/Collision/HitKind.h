#pragma once

#include <cstdint>

/// Kind of the primitive that a query met. The values lie where CollisionMask::Kinds asks for them.
namespace HitKind {
inline constexpr uint32_t Triangle     = 0;    ///< of a patch or a mesh
inline constexpr uint32_t Patch        = 0x1;  ///< only in masks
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
inline constexpr uint32_t OnPatch      = 0x80000;  ///< its place on the surface is known

// Sets of them, for masks.
inline constexpr uint32_t Surfaces         = Patch | WallCurve;
inline constexpr uint32_t MeshShapes       = MeshCylinder | MeshBox | MeshSphere;  ///< a mesh answers only when one of these is asked for
inline constexpr uint32_t LodShapes        = LodCylinder | LodBox | LodSphere;
inline constexpr uint32_t BoneShapes       = BoneBox | BonePoint | BoneSphere;
inline constexpr uint32_t Shapes           = MeshShapes | LodShapes;
inline constexpr uint32_t Floors           = MeshCylinder | MeshBox | LodCylinder | LodBox;  ///< shapes with a flat top
inline constexpr uint32_t Scenery          = Patch | MeshShapes | LodBox;
inline constexpr uint32_t SceneryAndFences = Scenery | WallCurve;
inline constexpr uint32_t Solids           = Surfaces | Shapes;
inline constexpr uint32_t SolidsAndBones   = Solids | BoneBox | BonePoint;
}  // namespace HitKind
