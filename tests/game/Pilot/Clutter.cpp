/*
 * Builds a cluttered closed room from one table of boxes and answers questions about it. The
 * constructor places the boxes as solid blocks, and Contains tests points against the same table,
 * so the built room and the test cannot drift apart. IsInSight does not use the table but casts a
 * ray through the world itself.
 */
#include "game/Pilot/Clutter.h"

#include "Collision/CollisionHit_K.h"
#include "Creatures/Player_G.h"
#include "Pieces/Ground.h"
#include "Scene/World_K.h"
#include "game/Pilot/Pilot.h"

namespace {

struct Block {
    Vec3f       Min, Max;
    const char* Material;

    // Clamping into the box leaves a point as it was only if it lies inside or on a face: in Room
    // an x of 1.0 becomes 0.9, so that point is outside.
    bool Contains(const Vec3f& point) const { return Vec3f::Min(Vec3f::Max(point, Min), Max).IsEqual(point); }
};

constexpr Block Room{ { -0.9f, 0, -1.5f }, { 0.9f, 1.2f, 1.5f }, "" };
// The first six overlap no part of Room but close it on all sides, 0.3 thick. A change to Room's
// bounds needs the same change here.
constexpr Block Solids[] = {
    { { -1.2f, -0.3f, -1.8f }, { 1.2f, 0, 1.8f }, "STONE" },  // floor, ceiling and walls
    { { -1.2f, 1.2f, -1.8f }, { 1.2f, 1.5f, 1.8f }, "PLASTER" },
    { { -1.2f, 0, -1.8f }, { -0.9f, 1.2f, 1.8f }, "BRICKS" },
    { { 0.9f, 0, -1.8f }, { 1.2f, 1.2f, 1.8f }, "BRICKS" },
    { { -0.9f, 0, -1.8f }, { 0.9f, 1.2f, -1.5f }, "BRICKS" },
    { { -0.9f, 0, 1.5f }, { 0.9f, 1.2f, 1.8f }, "BRICKS" },
    { { 0.25f, 0, 0.4f }, { 0.45f, 1.2f, 0.6f }, "STONE" },  // pillars
    { { -0.5f, 0, -0.8f }, { -0.3f, 1.2f, -0.6f }, "STONE" },
    { { -0.9f, 0.35f, 0.7f }, { -0.1f, 0.42f, 1.5f }, "PLANKS" },  // a low roof
    { { 0.4f, 0, -1.5f }, { 0.9f, 0.2f, -0.9f }, "PLANKS" },       // crates
    { { 0.6f, 0, -0.4f }, { 0.9f, 0.45f, -0.1f }, "PLANKS" },
    { { 0.45f, 0, 0.95f }, { 0.55f, 0.8f, 1.5f }, "METAL" },  // leaves a slot to the wall
};

}  // namespace

Clutter::Clutter(Spot in)
{
    for (const Block& block : Solids)
        PutBlock(in, block.Min, block.Max, block.Material);
}

bool Clutter::Contains(const Vec3f& point) const
{
    return !Room.Contains(point) || std::ranges::any_of(Solids, [&](const Block& block) { return block.Contains(point); });
}

bool IsInSight(const Pilot& pilot)
{
    Segment sight;
    // Starts 0.15 above his position, so that the floor he stands on does not block the ray.
    sight.Set(pilot.GetPosition() + K_UpAxis * 0.15f, pilot.GetEye());
    CollisionHit_K hit;
    return !pilot.GetHero().GetNode()->GetWorld()->QueryRay(sight, hit, { SurfaceFlag::Solid, HitKind::Patch | HitKind::MeshShapes }, {});
}
