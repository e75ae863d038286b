#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"
#include "Scene/Node_K.h"

#include <cmath>
#include <iterator>

/// A bounding sphere seen from above.
struct GroundCircle {
    GroundCircle() = default;
    explicit GroundCircle(const Vec4f& sphere) : Centre{ sphere.x, sphere.z }, Radius(sphere.w) {}

    Vec2f Centre;
    float Radius = 0;
};

/// A ray or the way of a sphere seen from above: what doesn't reach it can't be met.
class GroundTrack {
public:
    explicit GroundTrack(const Segment& way)
        : From{ way.Origin.x, way.Origin.z }, Step{ way.Direction.x, way.Direction.z }, Radius(way.Radius),
          PerStep(K_InverseOrZero(Step.x * Step.x + Step.y * Step.y))
    {
    }

    /// On the first part of the way, as long as `reach`.
    bool Meets(const GroundCircle& circle, float reach) const
    {
        const Vec2f toCentre = circle.Centre - From;
        const float nearest  = K_Clamp((toCentre.x * Step.x + toCentre.y * Step.y) * PerStep, 0, reach);
        const Vec2f gap      = toCentre - Step * nearest;
        const float together = Radius + circle.Radius;
        return gap.x * gap.x + gap.y * gap.y < together * together;
    }

    Vec2f From, Step;  ///< step: for one unit of the way

private:
    float Radius;
    float PerStep;
};

/// A grid over the ground plane of a world. It knows, for each of its square cells, the nodes whose bounding sphere
/// lies over it, so that a search looks only at what is near.
///
/// A node may be filed in many cells; every search meets it once. Filing allocates only when the pool of entries is
/// used up. Nothing outside the rectangle is ever found.
class SeadHandle_K {
public:
    /// Empty cells over a rectangle (x and z). No cells: a grid that files nothing.
    void Init(int cellsX, int cellsZ, const Vec2f& min, const Vec2f& max);
    /// Reads the rectangle and the number of cells of a stored grid. The stored entries are passed over: the nodes of
    /// a loaded world are filed anew. False when the data can't be a grid.
    bool Load(ReadCursor_K& cursor);

    /// Cells over a rectangle of the ground, the upper ones excluded. Not filed (all -1) when there is none.
    CellRect GetCellRange(const Vec2f& min, const Vec2f& max) const;

    /// Files the node by its bounding sphere. `cells` is its place in this grid, which the node keeps.
    void Update(Node_K& node, CellRect& cells);
    void Remove(Node_K& node, CellRect& cells);

    /// Calls visit(node) once for each node that is filed in these cells, until it answers false.
    /// The stamp belongs to this search alone. The grid must not change meanwhile.
    template <class Visitor>
    void VisitCells(const CellRect& cells, uint32_t stamp, Visitor&& visit) const
    {
        for (int z = cells.MinZ; z < cells.MaxZ; ++z)
            for (int x = cells.MinX; x < cells.MaxX; ++x)
                if (!VisitCell(
                        z * CellsX + x, stamp, [](const GroundCircle&) { return true; }, visit))
                    return;
    }

    /// Calls visit(node) once for each node that a ray or a moving sphere passes, as seen from above, roughly the near
    /// ones first. `reach` is how far along the way the search still goes: the visitor may shorten it.
    template <class Visitor>
    void VisitSegment(const Segment& way, const float& reach, uint32_t stamp, Visitor&& visit) const;

    Vec2f GetMin() const { return Min; }
    Vec2f GetMax() const { return Max; }

private:
    /// Three nodes of a cell, in one line of the processor's cache. It repeats where they are, so that a search
    /// touches only those that it may want.
    struct alignas(64) Block {
        static constexpr int Size = 3;

        Node_K*      Nodes[Size] = {};  ///< filled from the front
        GroundCircle Circles[Size];
        int32_t      Next = -1;  ///< more nodes of the cell, or the next free block
    };
    struct Place {
        int32_t Block;
        int     Index;
    };

    template <class Test, class Visitor>
    bool VisitCell(int32_t cell, uint32_t stamp, Test&& test, Visitor&& visit) const
    {
        for (int32_t i = cell; i >= 0; i = Blocks[i].Next) {
            const Block& block = Blocks[i];
            for (int k = 0; k < Block::Size && block.Nodes[k]; ++k) {
                Node_K& node = *block.Nodes[k];
                if (!test(block.Circles[k]) || node.VisitStamp == stamp)
                    continue;
                node.VisitStamp = stamp;
                if (!visit(node))
                    return false;
            }
        }
        return true;
    }

    Place   Find(int32_t cell, const Node_K* node) const;
    int32_t TakeFreeBlock();
    void    InsertInCell(int32_t cell, Node_K& node);
    void    RemoveFromCell(int32_t cell, const Node_K& node);
    template <class Work>
    void ForEachCell(const CellRect& cells, Work&& work) const;

    Vec2f                 Min, Max;
    Vec2f                 PerUnit;  ///< cells a unit
    int                   CellsX = 0;
    int                   CellsZ = 0;
    DynArray_K<Block, 64> Blocks;  ///< the first one of each cell, row by row, then the further ones
    int32_t               FreeBlock = -1;
};

template <class Visitor>
void SeadHandle_K::VisitSegment(const Segment& way, const float& reach, uint32_t stamp, Visitor&& visit) const
{
    const GroundTrack track(way);
    const Vec2f       from = track.From, step = track.Step;
    const Vec2f       to = from + step * way.Length;
    const Vec2f       margin{ way.Radius, way.Radius };
    const CellRect    cells = GetCellRange(Vec2f::Min(from, to) - margin, Vec2f::Max(from, to) + margin);

    // Cells are fetched into the processor's cache some way ahead: waiting for each in turn takes longer than all
    // the rest.
    int32_t    ahead[16];
    size_t     waiting      = 0;
    const auto visitWaiting = [&] {
        const auto meets = [&](const GroundCircle& circle) { return track.Meets(circle, reach); };
        for (size_t i = 0; i < waiting; ++i)
            if (!VisitCell(ahead[i], stamp, meets, visit))
                return false;
        waiting = 0;
        return true;
    };

    const Vec2f cellSize{ 1 / PerUnit.x, 1 / PerUnit.y };
    const bool  upwards   = step.y >= 0;
    const bool  rightward = step.x >= 0;
    const float perZ      = std::abs(step.y) > 1e-6f ? 1 / step.y : 0;  // way for one unit of z

    for (int row = 0, rows = cells.MaxZ - cells.MinZ; row < rows; ++row) {
        const int z = upwards ? cells.MinZ + row : cells.MaxZ - 1 - row;

        // The part of the way that lies over this row. The outermost rows go on for ever: what lies beyond the
        // rectangle's edge is filed in them.
        float enter = 0, leave = way.Length;
        if (perZ != 0) {
            const float low  = z == 0 ? -1e30f : Min.y + static_cast<float>(z) * cellSize.y - way.Radius;
            const float high = z == CellsZ - 1 ? 1e30f : Min.y + static_cast<float>(z + 1) * cellSize.y + way.Radius;
            const float a = (low - from.y) * perZ, b = (high - from.y) * perZ;
            enter = K_MaxFloat(enter, K_MinFloat(a, b));
            leave = K_MinFloat(leave, K_MaxFloat(a, b));
        }
        if (enter > reach)
            break;
        if (enter > leave)
            continue;

        const float    x0 = from.x + step.x * enter, x1 = from.x + step.x * leave;
        const CellRect under = GetCellRange({ K_MinFloat(x0, x1) - way.Radius, Min.y }, { K_MaxFloat(x0, x1) + way.Radius, Min.y });
        for (int column = 0, columns = under.MaxX - under.MinX; column < columns; ++column) {
            const int32_t cell = z * CellsX + (rightward ? under.MinX + column : under.MaxX - 1 - column);
            __builtin_prefetch(&Blocks[cell]);
            ahead[waiting++] = cell;
            if (waiting == std::size(ahead) && !visitWaiting())
                return;
        }
    }
    visitWaiting();
}

/// The grid of what is drawn. Which of its nodes a camera sees is told by World_K::GatherView.
class OccludedSeadHandle_K : public SeadHandle_K {};
