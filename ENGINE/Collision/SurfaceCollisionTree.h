#pragma once

#include "Base/BitArray.h"
#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"

#include <array>
#include <span>

/// A box of cells laid over a large surface. Each cell knows the patches that reach into it, so that a query tests only
/// those nearby. An answer is good until the next question.
class SurfaceCollisionTree : public EngineAllocated {
public:
    /// False when the cells don't fit together or name patches that aren't there. The block is read to its end either way.
    bool Load(ReadCursor_K& cursor, int patchCount);

    // In the surface's space. No patch twice.
    std::span<const uint16_t> QuerySphere(const Vec4f& sphere);
    std::span<const uint16_t> QueryRay(const Segment& ray);

private:
    struct Cell {
        uint16_t First;
        int16_t  Count;
    };
    using Indices = std::array<int, 3>;

    bool                      IsSound(int patchCount, int storedPatches) const;
    Vec3f                     ToGrid(const Vec3f& point) const { return Frame.TransformVector(point - Centre); }
    int                       GetCellIndex(const Indices& at) const { return (at[1] * CellCounts[2] + at[2]) * CellCounts[0] + at[0]; }
    void                      AddCellItems(int cell);
    std::span<const uint16_t> TakeCandidates();
    bool                      ClipRay(const Segment& ray, Segment& inGrid) const;

    DynArray_K<Cell>     Cells;  ///< x varies fastest, then z, then y
    DynArray_K<uint16_t> Items;
    Mat4x4               Frame;  ///< turns a point into the box's axes
    Vec3f                Centre;
    Vec3f                HalfSize;
    std::array<float, 3> CellsPerUnit{};  ///< along each axis; 0 for a flat one
    Indices              CellCounts{};

    BitArray             Visited;
    DynArray_K<uint16_t> Candidates;
};
