/*
 * Shows the yard outside the barn's door, cut down to what can be seen from inside. ShowOutside
 * first puts the daylight and hangs the yard's spot beneath it, then builds ground, walls, house
 * and hills there, each after CutToView has dropped the triangles that the doorway hides, and at
 * last adds trees and the lane's border. CutToView measures in the yard's own coordinates, so
 * shapes go through it before the spot turns them.
 */
#include "Levels/Barn/BarnParts.h"

#include "Craft/Attach.h"
#include "Craft/Bearings.h"
#include "Craft/Scenery.h"
#include "Levels/Yard/YardCountry.h"
#include "Levels/Yard/YardPlan.h"
#include "Levels/Yard/YardThings.h"
#include "Levels/Yard/YardWalls.h"
#include "Pieces/Daylight.h"
#include "Pieces/Greenery.h"

namespace barn {
namespace {

constexpr Vec3f YardsDoor{ HalfYard + 1.35f, 0, BarnLane };  ///< where the yard has this barn; there it looks along -x

/// Without what nobody sees through the door.
Shape CutToView(const Shape& shape)
{
    constexpr float sill = 0.35f, widening = 1.5f;

    // The view widens from the doorway like a wedge: at 2 before the door a corner counts as seen
    // up to DoorHalf + 1.5 * 2 = DoorHalf + 3 to either side. One such corner saves its triangle,
    // but a single corner farther in than the sill drops it.
    const auto isSeen = [&](uint32_t corner) {
        const Vec3f way = YardsDoor - shape.Mesh.Vertices[corner].Position;
        return way.x > 0 && std::abs(way.z) < DoorHalf + widening * way.x;
    };
    const auto isOutside = [&](uint32_t corner) { return shape.Mesh.Vertices[corner].Position.x < YardsDoor.x + sill; };

    Shape                        seen;
    // Leads from an old corner to its new index. One map serves all parts, so shared corners stay
    // shared, and corners of dropped triangles are not copied.
    std::map<uint32_t, uint32_t> corners;
    for (const writer::Mesh::Part& part : shape.Mesh.Parts) {
        writer::Mesh::Part& kept = seen.Mesh.Parts.emplace_back(part.Material == "MEADOW" ? "LAWN" : part.Material);
        for (auto corner = part.Indices.begin(); corner != part.Indices.end(); corner += 3) {
            if (!std::any_of(corner, corner + 3, isSeen) || !std::all_of(corner, corner + 3, isOutside))
                continue;
            for (const uint32_t old : std::span(corner, 3)) {
                const auto [entry, isNew] = corners.try_emplace(old, static_cast<uint32_t>(seen.Mesh.Vertices.size()));
                if (isNew)
                    seen.Mesh.Vertices.push_back(shape.Mesh.Vertices[old]);
                kept.Indices.push_back(entry->second);
            }
        }
    }
    std::erase_if(seen.Mesh.Parts, [](const writer::Mesh::Part& part) { return part.Indices.empty(); });
    return Unsolid(seen);
}

}  // namespace

void ShowOutside(Level& level)
{
    constexpr float    step = 0.03f;  // down from the barn's floor
    constexpr Vec3f    rose{ 0.92f, 0.3f, 0.42f }, blue{ 0.3f, 0.5f, 0.95f };
    constexpr Daylight morning{ .SunWay = { 0.5f, -0.7f, -0.5f }, .Sun = { 0.8f, 0.72f, 0.56f }, .Ambient = { 0.66f, 0.67f, 0.70f } };

    // The quarter turn makes (-z, x) of the yard's (x, z). Adding YardsDoor here the other way
    // round cancels that, so its door lands at DoorX and -PorchDepth, with the ground there one
    // step below the floor.
    const Vec3f corner{ DoorX + YardsDoor.z, -GroundHeight(YardsDoor.x, YardsDoor.z) - step, -PorchDepth - YardsDoor.x };
    const Spot  yard = PutDaylight(level, morning).Mark("YARD_OUTSIDE", corner, -QuarterTurn);
    AddFarHillsMaterial(level, 1024);
    for (const Shape& part : { MakeGround(), MakeMeadow(), MakeWalls(), MakeHouse(), MakeFarHills() })
        yard.Build(CutToView(part));

    writer::AddMesh(level.File, "YARD_TREE", Unsolid(MakeTree()).Mesh);
    for (const auto& [x, z, scale] :
         { Vec3f{ 4.2f, -3.9f, 1 }, { -3.8f, 3.4f, 1 }, { -7.2f, -5, 1.1f }, { -8, -1, 1 }, { -9.5f, 2, 0.8f } })
        yard.Put("YARD_TREE", OnGround(x, z), x * z)->Scale = scale;

    // Along the lane, from the door to the gap in the wall.
    Shape border;
    for (const float side : { -1.0f, 1.0f }) {
        const auto at = [&](float before, float beside) { return OnGround(YardsDoor.x - before, YardsDoor.z + side * beside); };
        Attach(border, InBloom(MakeBush(0.16f, side > 0), side > 0 ? rose : blue, 30), at(0.3f, 0.62f));
        Attach(border, InBloom(MakeBush(0.12f, side < 0), side > 0 ? blue : rose, 30), at(1.25f, 0.34f));
        for (const float before : { 0.62f, 0.75f, 0.9f })
            Attach(border, MakeSpire(side > 0 ? blue : rose, 0.26f, static_cast<uint32_t>(20 * before)), at(before, 0.36f));
    }
    yard.Build(Unsolid(border));
}

}  // namespace barn
