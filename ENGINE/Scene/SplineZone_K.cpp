/*
 * Loads a zone of flat cells bounded by shared edges, and finds the cell at a position. Cells,
 * edges, links and grid squares refer to each other by index, so Load checks these once and
 * empties the zone when one is out of range; the lookups then index without checking. FindCell
 * takes the few candidates of one grid square, tests their outlines, and chooses among the hits by
 * height.
 */
#include "Scene/SplineZone_K.h"

#include "Kernel/Console_K.h"
#include "Kernel/ReadCursor_K.h"
#include "Rendering/Bitmap_K.h"

#include <algorithm>
#include <bit>

void SplineZone_K::Load(ReadCursor_K& cursor)
{
    Object_K::Load(cursor);
    Rect = { cursor.Read<float>(), cursor.Read<float>(), cursor.Read<float>(), cursor.Read<float>() };
    Vertices.Load(cursor);
    Edges.Load(cursor);
    Cells.Load(cursor);
    EdgeList.Load(cursor);
    Links.Load(cursor);
    LoadGrid(cursor);
    if (cursor.Failed() || IsSound())
        return;
    Console_K::PrintError("? Zone %s names cells, edges or points that it hasn't got", GetName().c_str());
    // The cursor isn't marked as failed: loading goes on with a zone in which no cell is found.
    SplineZone_K::ReleaseData();
}

void SplineZone_K::LoadGrid(ReadCursor_K& cursor)
{
    CellGrid.MinX = cursor.Read<float>();
    CellGrid.MinZ = cursor.Read<float>();
    CellGrid.MaxX = cursor.Read<float>();
    CellGrid.MaxZ = cursor.Read<float>();
    cursor.Skip(12);  // both inverse sizes, and the highest cell
    CellGrid.Columns = cursor.Read<int32_t>();
    CellGrid.Rows    = cursor.Read<int32_t>();
    // Multiplied in 64 bits, as 65536 x 65536 would wrap to 0 in 32. The size is held against the
    // bytes left before anything is allocated.
    const int64_t squares = int64_t{ CellGrid.Columns } * CellGrid.Rows;
    if (CellGrid.Columns < 0 || CellGrid.Rows < 0 || squares * static_cast<int64_t>(sizeof(Grid::Square)) > static_cast<int64_t>(cursor.Left()))
        return cursor.Fail();
    CellGrid.Squares.SetSize(static_cast<int>(squares));
    cursor.ReadInto(std::span(CellGrid.Squares.Data(), static_cast<size_t>(squares)));
    CellGrid.CellList.Load(cursor);
}

/// Everything that names a place in one of the lists names one that is there.
bool SplineZone_K::IsSound() const
{
    const auto all = [](const auto& list, auto&& test) { return std::all_of(list.begin(), list.end(), test); };
    return all(Edges, [&](const Edge& edge) { return std::max(edge.Vertex[0], edge.Vertex[1]) < Vertices.GetCount(); })
        && all(EdgeList, [&](uint16_t edge) { return edge < Edges.GetCount(); })
        && all(Links, [&](const Link& link) { return link.Cell < Cells.GetCount(); })
        && all(Cells, [&](const Cell& cell) { return cell.EdgeCount <= MaxEdges && cell.FirstEdge + cell.EdgeCount <= EdgeList.GetCount(); })
        && all(CellGrid.CellList, [&](uint16_t cell) { return cell < Cells.GetCount(); })
        && all(CellGrid.Squares, [&](const Grid::Square& square) { return square.First + square.Count <= CellGrid.CellList.GetCount(); });
}

void SplineZone_K::ReleaseData()
{
    Object_K::ReleaseData();
    Vertices.Clear(true);
    Edges.Clear(true);
    Cells.Clear(true);
    EdgeList.Clear(true);
    Links.Clear(true);
    CellGrid = {};
}

int SplineZone_K::ResetCells()
{
    // Only adds Solid: cells without the default keep the state they have.
    for (Cell& cell : Cells)
        if (cell.Flags & SolidByDefault)
            cell.Flags |= Solid;
    return Cells.GetCount();
}

void SplineZone_K::DrawToBitmap(Bitmap_K& bitmap, const Vec4f& view, float scale) const
{
    const auto place = [&](uint16_t vertex) {
        const Vec3f& point = Vertices[vertex];
        // The view's x and z are the centre and w is half the width: with w 50 and scale 2, the
        // centre lands on 100 and the left edge on 0.
        return Vec2f{ (point.x - view.x + view.w) * scale, (point.z - view.z + view.w) * scale };
    };
    for (const Edge& edge : Edges)
        bitmap.DrawLine(place(edge.Vertex[0]), place(edge.Vertex[1]), { 0, 0, 0, 1 });
}

std::span<const uint16_t> SplineZone_K::Grid::GetSquareCells(float x, float z) const
{
    const float column = (x - MinX) * (K_InverseOrZero(MaxX - MinX) * static_cast<float>(Columns));
    const float row    = (z - MinZ) * (K_InverseOrZero(MaxZ - MinZ) * static_cast<float>(Rows));
    // The cast below cuts towards zero, so anything above -1 falls in the first square: -0.5 gives
    // 0. Written so that a value that is no number fails too.
    if (!(column > -1 && column < static_cast<float>(Columns) && row > -1 && row < static_cast<float>(Rows)) || Squares.IsEmpty())
        return {};
    const Square& square = Squares[static_cast<int>(row) * Columns + static_cast<int>(column)];
    return { CellList.Data() + square.First, square.Count };
}

bool SplineZone_K::ContainsPoint(const Cell& cell, float x, float z) const
{
    bool inside = false;
    for (int i = 0; i < cell.EdgeCount; ++i) {
        const Vec3f& a = GetEdgeStart(cell, i);
        const Vec3f& b = GetEdgeEnd(cell, i);
        // Counts the edges crossed on the side of lower x; an odd number means inside. In a square
        // from 0 to 10, the point (5, 5) crosses one and (15, 5) two. Leaving out the lower end in
        // z counts a shared corner once, and skips edges of constant z, which would divide by
        // zero.
        if (z > std::min(a.z, b.z) && z <= std::max(a.z, b.z) && a.x + (z - a.z) / (b.z - a.z) * (b.x - a.x) < x)
            inside = !inside;
    }
    return inside;
}

bool SplineZone_K::CellInBox(const Cell& cell, const ColBox_K& box) const
{
    for (int i = 0; i < cell.EdgeCount; ++i)
        if (!box.ContainsPoint(GetEdgeStart(cell, i)))
            return false;
    return true;
}

std::span<const SplineZone_K::Link> SplineZone_K::GetLinks(const Cell& cell) const
{
    constexpr unsigned neighbours = 0x5555;  // the lower of each two bits
    // Each pair with its lower bit set stands for one link: codes 0x13 give 2. The count is then
    // cut to what the list still holds.
    const int count = std::popcount(cell.EdgeCodes & neighbours);
    const int first = std::min<int>(cell.FirstLink, Links.GetCount());
    return { Links.Data() + first, static_cast<size_t>(std::min(count, Links.GetCount() - first)) };
}

bool SplineZone_K::FindCell(const Vec3f& position, int& cell) const
{
    cell = -1;
    float nearest = 1e11f;
    for (const uint16_t candidate : CellGrid.GetSquareCells(position.x, position.z)) {
        if (!ContainsPoint(Cells[candidate], position.x, position.z))
            continue;
        const float above   = Cells[candidate].Height - position.y;
        const bool isNearer = above > 0 && above < nearest;
        // The first hit is kept whatever its height, and gives way only to a cell higher than the
        // position by a smaller gap. For y = 5 and heights 3, 20 and 8, the choice goes from 3 to
        // 20 to 8.
        if (cell >= 0 && !isNearer)
            continue;
        cell = candidate;
        if (isNearer)
            nearest = above;
    }
    return cell >= 0;
}
