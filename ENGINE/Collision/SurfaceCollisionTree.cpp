/*
 * Finds the patches near a sphere or ray with a box cut into a regular grid, whose cells list
 * patches by number. Load must succeed before the first query, as it also sizes the scratch lists.
 * A query moves its shape into the grid's space, walks the cells in its way and gathers their
 * patches without repeats; a patch it returns may still miss the shape. Queries share Visited and
 * Candidates, so two can't run at once on one tree, and each overwrites the result of the last.
 */
#include "Collision/SurfaceCollisionTree.h"

#include "Base/ReadCursor_K.h"
#include "Collision/Aabb.h"

#include <algorithm>
#include <cmath>

namespace {

struct StoredGeometry {
    float   Unused[12];
    float   Frame[4][4];
    float   HalfSize[4], Bounds[4], Centre[4], CellSize[4], CellsPerUnit[4];
    int32_t LayerSize, CellCounts[3];
};
// The block is read from the cursor in one piece, so its field order and size must match the
// stored data.
static_assert(sizeof(StoredGeometry) == 208);

std::array<float, 3> ToArray(const Vec3f& v)
{
    return { v.x, v.y, v.z };
}

}  // namespace

bool SurfaceCollisionTree::Load(ReadCursor_K& cursor, int patchCount)
{
    Cells.Load(cursor);
    Items.Load(cursor);
    const auto stored        = cursor.Read<StoredGeometry>();
    const auto storedPatches = cursor.Read<int32_t>();

    for (int row = 0; row < 3; ++row)
        Frame.SetRow(row, { stored.Frame[row][0], stored.Frame[row][1], stored.Frame[row][2] });
    Centre   = { stored.Centre[0], stored.Centre[1], stored.Centre[2] };
    HalfSize = { stored.HalfSize[0], stored.HalfSize[1], stored.HalfSize[2] };
    std::copy_n(stored.CellsPerUnit, 3, CellsPerUnit.begin());
    std::copy_n(stored.CellCounts, 3, CellCounts.begin());

    // On failure the members above are already overwritten and the scratch lists not sized, so the
    // tree must not be queried.
    if (!IsSound(patchCount, storedPatches))
        return false;
    Visited.SetNbBits(patchCount);
    // A patch enters the list at most once per query, so this is the most room one needs.
    Candidates.SetSize(patchCount);
    Candidates.SetSize(0, true);
    return true;
}

bool SurfaceCollisionTree::IsSound(int patchCount, int storedPatches) const
{
    int64_t cells = 1;
    for (const int count : CellCounts) {
        if (count <= 0 || count > 0xFFFF)
            return false;
        cells *= count;
    }
    // The queries index Cells, Items and Visited without range checks and rely on these. A cell
    // with a count of 0 is fine.
    return storedPatches == patchCount && cells == Cells.GetCount()
        && std::all_of(Cells.begin(), Cells.end(),
                       [&](const Cell& cell) { return cell.Count >= 0 && cell.First + cell.Count <= Items.GetCount(); })
        && std::all_of(Items.begin(), Items.end(), [&](int patch) { return patch < patchCount; });
}

void SurfaceCollisionTree::AddCellItems(int index)
{
    const Cell& cell = Cells[index];
    for (int i = cell.First; i < cell.First + cell.Count; ++i)
        if (!Visited.IsSet(Items[i])) {
            Visited.Set(Items[i]);
            Candidates.Add(Items[i]);
        }
}

std::span<const uint16_t> SurfaceCollisionTree::TakeCandidates()
{
    // Clears only the bits this query set, which leaves Visited empty for the next one without a
    // pass over all patches.
    for (const uint16_t patch : Candidates)
        Visited.Clear(patch);
    return { Candidates.Data(), static_cast<size_t>(Candidates.GetCount()) };
}

std::span<const uint16_t> SurfaceCollisionTree::QuerySphere(const Vec4f& sphere)
{
    Candidates.Clear(true);
    const auto centre = ToArray(ToGrid(sphere.ToVec3()) + HalfSize);
    Indices    low{}, high{};
    for (int axis = 0; axis < 3; ++axis) {
        const auto  most = static_cast<float>(CellCounts[axis]);
        // Both are in cells, with `to` one past the last. At 0.5 cells per unit, a centre at 5 and
        // a radius of 1.5 give 1.75 and 4.25, so cells 1 to 3 are visited.
        const float from = (centre[axis] - sphere.w) * CellsPerUnit[axis], to = (centre[axis] + sphere.w) * CellsPerUnit[axis] + 1;
        if (!(to >= 0) || !(from < most))
            return {};
        low[axis]  = static_cast<int>(K_Clamp(from, 0, most));
        high[axis] = static_cast<int>(K_Clamp(to, 0, most));
    }
    for (int x = low[0]; x < high[0]; ++x)
        for (int z = low[2]; z < high[2]; ++z)
            for (int y = low[1]; y < high[1]; ++y)
                AddCellItems(GetCellIndex({ x, y, z }));
    return TakeCandidates();
}

/// The part of the ray that lies within the box.
bool SurfaceCollisionTree::ClipRay(const Segment& ray, Segment& inGrid) const
{
    const auto origin = ToArray(ToGrid(ray.Origin)), direction = ToArray(Frame.TransformVector(ray.Direction)), half = ToArray(HalfSize);
    float      enter = 0, leave = ray.Length;
    for (int axis = 0; axis < 3; ++axis) {
        if (direction[axis] == 0) {
            if (std::abs(origin[axis]) > half[axis])
                return false;
            continue;
        }
        // Travel to the two faces across this axis. With a half size of 4, an origin at -10 and
        // direction 1 they are 6 and 14, so a ray of length 10 is kept from 6 to 10.
        const float a = (-half[axis] - origin[axis]) / direction[axis], b = (half[axis] - origin[axis]) / direction[axis];
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
    if (!(enter <= leave))
        return false;
    inGrid.Direction = { direction[0], direction[1], direction[2] };
    inGrid.Origin    = Vec3f{ origin[0], origin[1], origin[2] }.AddScaled(enter, inGrid.Direction) + HalfSize;
    inGrid.Length    = leave - enter;
    return true;
}

std::span<const uint16_t> SurfaceCollisionTree::QueryRay(const Segment& ray)
{
    Candidates.Clear(true);
    Segment inGrid;
    if (!ClipRay(ray, inGrid))
        return {};

    // From cell to cell: always over the boundary that comes next
    const auto           start = ToArray(inGrid.Origin), end = ToArray(inGrid.GetEnd()), direction = ToArray(inGrid.Direction);
    Indices              at{}, step{}, left{};
    std::array<float, 3> next{}, between{};  // travel to the next boundary, and from one to the next
    for (int axis = 0; axis < 3; ++axis) {
        const auto cellOf = [&](float place) {
            // Keeps a point on the far face in the last cell: of 8 cells, a place of 8 is held at
            // 7.5 and becomes 7.
            return static_cast<int>(K_Clamp(place * CellsPerUnit[axis], 0, static_cast<float>(CellCounts[axis]) - 0.5f));
        };
        at[axis]      = cellOf(start[axis]);
        const int way = cellOf(end[axis]) - at[axis];
        left[axis]    = std::abs(way);
        step[axis]    = (way > 0) - (way < 0);
        next[axis]    = INFINITY;
        if (way != 0) {
            // Going up, the next boundary is the cell's high side; going down, its low one. From
            // cell 3 at 0.5 cells per unit that is 8 or 6.
            const float boundary = static_cast<float>(at[axis] + (way > 0)) / CellsPerUnit[axis];
            next[axis]           = (boundary - start[axis]) / direction[axis];
            between[axis]        = 1 / std::abs(CellsPerUnit[axis] * direction[axis]);
        }
    }
    AddCellItems(GetCellIndex(at));
    // Counting moves between the first and last cell ends the walk in the right one, however the
    // travels round: (0, 0, 0) to (2, 1, 0) takes three. An axis with no moves left gets an
    // infinite travel, so it isn't chosen again.
    for (int moves = left[0] + left[1] + left[2]; moves > 0; --moves) {
        const auto axis = static_cast<int>(std::min_element(next.begin(), next.end()) - next.begin());
        at[axis] += step[axis];
        next[axis] = --left[axis] > 0 ? next[axis] + between[axis] : INFINITY;
        AddCellItems(GetCellIndex(at));
    }
    return TakeCandidates();
}
