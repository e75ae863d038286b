/*
 * Holds a map of cells seen from above and finds the cell at a position or the group of cells
 * around a box. Grid squares first narrow the choice to a few cells, then tests against their
 * outlines decide. Cells name their edges through runs of a shared list, and edges name vertices.
 * Load checks these indices once, and the queries rely on that when they index the lists.
 */
#include "Scene/Geometry/SplineZone_K.h"

#include "Base/ReadCursor_K.h"
#include "Collision/Primitives.h"
#include "Kernel/Console_K.h"
#include "Rendering/Bitmap_K.h"

#include <algorithm>
#include <bit>

void SplineZone_K::Load(ReadCursor_K& cursor)
{
    Object_K::Load(cursor);
    // Reads within braces run from left to right, so the four floats keep their stored order.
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
    // The qualified name calls this class's own version, even if a derived class overrides it.
    SplineZone_K::ReleaseData();
    cursor.Fail();
}

void SplineZone_K::LoadGrid(ReadCursor_K& cursor)
{
    CellGrid.MinX = cursor.Read<float>();
    CellGrid.MinZ = cursor.Read<float>();
    CellGrid.MaxX = cursor.Read<float>();
    CellGrid.MaxZ = cursor.Read<float>();
    // These values aren't needed, as the grid works out its scale from its bounds at each query.
    cursor.Skip(12);  // both inverse sizes, and the highest cell
    CellGrid.Columns      = cursor.Read<int32_t>();
    CellGrid.Rows         = cursor.Read<int32_t>();
    const int64_t squares = int64_t{ CellGrid.Columns } * CellGrid.Rows;
    // The squares must fit in what is left of the stream before memory is taken for them: 100 by
    // 50 squares of 4 bytes need 20000 bytes.
    if (CellGrid.Columns < 0 || CellGrid.Rows < 0
        || squares * static_cast<int64_t>(sizeof(Grid::Square)) > static_cast<int64_t>(cursor.Left()))
        return cursor.Fail();
    CellGrid.Squares.SetSize(static_cast<int>(squares));
    cursor.ReadInto(std::span(CellGrid.Squares.Data(), static_cast<size_t>(squares)));
    CellGrid.CellList.Load(cursor);
}

/// Everything that names a place in one of the lists names one that is there.
bool SplineZone_K::IsSound() const
{
    // Sums of two 16-bit numbers are made as int here, so a run near 65535 can't wrap round and
    // pass. A cell's FirstLink isn't tested; GetLinks limits it instead.
    const auto all = [](const auto& list, auto&& test) { return std::all_of(list.begin(), list.end(), test); };
    return all(Edges, [&](const Edge& edge) { return std::max(edge.Vertex[0], edge.Vertex[1]) < Vertices.GetCount(); })
        && all(EdgeList, [&](uint16_t edge) { return edge < Edges.GetCount(); })
        && all(Links, [&](const Link& link) { return link.Cell < Cells.GetCount(); })
        && all(Cells,
               [&](const Cell& cell) { return cell.EdgeCount <= MaxEdges && cell.FirstEdge + cell.EdgeCount <= EdgeList.GetCount(); })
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
    for (Cell& cell : Cells)
        if (cell.Flags & SolidByDefault)
            cell.Flags |= Solid;
    return Cells.GetCount();
}

void SplineZone_K::DrawToBitmap(Bitmap_K& bitmap, const Vec4f& view, float scale) const
{
    // With a centre at x = 100, a radius of 50 and a scale of 2, a point at x = 75 lands at (75 -
    // 100 + 50) * 2 = 50.
    const auto place = [&](uint16_t vertex) {
        const Vec3f& point = Vertices[vertex];
        return Vec2f{ (point.x - view.x + view.w) * scale, (point.z - view.z + view.w) * scale };
    };
    for (const Edge& edge : Edges)
        bitmap.DrawLine(place(edge.Vertex[0]), place(edge.Vertex[1]), { 0, 0, 0, 1 });
}

std::span<const uint16_t> SplineZone_K::Grid::GetSquareCells(float x, float z) const
{
    // From 0 to 100 in 10 columns, x = 37 gives 3.7 and so column 3. A grid without width gives
    // column 0.
    const float column = (x - MinX) * (K_InverseOrZero(MaxX - MinX) * static_cast<float>(Columns));
    const float row    = (z - MinZ) * (K_InverseOrZero(MaxZ - MinZ) * static_cast<float>(Rows));
    // The cast below cuts towards zero, so values between -1 and 0 fall into the first square. The
    // test is written as a negation so that a NaN is turned away too.
    if (!(column > -1 && column < static_cast<float>(Columns) && row > -1 && row < static_cast<float>(Rows)) || Squares.IsEmpty())
        return {};
    const Square& square = Squares[static_cast<int>(row) * Columns + static_cast<int>(column)];
    return { CellList.Data() + square.First, square.Count };
}

std::vector<uint16_t> SplineZone_K::Grid::GetCellsInRect(const Vec2f& min, const Vec2f& max) const
{
    if (Squares.IsEmpty())
        return {};
    const auto squareAt = [](float place, float first, float last, int count) {
        // Places outside the grid go to the nearest border square, so the loops below stay within
        // the list.
        return static_cast<int>(
            K_Clamp((place - first) * K_InverseOrZero(last - first) * static_cast<float>(count), 0, static_cast<float>(count - 1)));
    };
    std::vector<uint16_t> cells;
    for (int row = squareAt(min.y, MinZ, MaxZ, Rows); row <= squareAt(max.y, MinZ, MaxZ, Rows); ++row)
        for (int column = squareAt(min.x, MinX, MaxX, Columns); column <= squareAt(max.x, MinX, MaxX, Columns); ++column) {
            const Square& square = Squares[row * Columns + column];
            cells.insert(cells.end(), CellList.begin() + square.First, CellList.begin() + square.First + square.Count);
        }
    // A cell that spans several squares has been added once for each; sorting brings the copies
    // together for unique.
    std::ranges::sort(cells);
    cells.erase(std::unique(cells.begin(), cells.end()), cells.end());
    return cells;
}

bool SplineZone_K::Surround(EdgeRun edges, float x, float z) const
{
    // Counts the edges crossed to the left of the point: an odd number means inside, whatever the
    // order of the edges.
    bool inside = false;
    for (const uint16_t edge : edges) {
        const Vec3f& a = Vertices[Edges[edge].Vertex[0]];
        const Vec3f& b = Vertices[Edges[edge].Vertex[1]];
        // The lower end is left out and the upper one counted, so a corner shared by two edges
        // isn't counted twice where the outline passes through it. Level edges never pass, which
        // also avoids a division by zero. From (0, 0) to (4, 8), z = 2 crosses at x = 1.
        if (z > std::min(a.z, b.z) && z <= std::max(a.z, b.z) && a.x + (z - a.z) / (b.z - a.z) * (b.x - a.x) < x)
            inside = !inside;
    }
    return inside;
}

bool SplineZone_K::CellInBox(const Cell& cell, const ColBox_K& box) const
{
    // In a closed outline the start points of the edges are all its corners.
    for (int i = 0; i < cell.EdgeCount; ++i)
        if (!box.ContainsPoint(GetEdgeStart(cell, i)))
            return false;
    return true;
}

std::span<const SplineZone_K::Link> SplineZone_K::GetLinks(const Cell& cell) const
{
    constexpr unsigned neighbours = 0x5555;  // the lower of each two bits
    // Codes of binary 1001 mean that edge 0 leads to a neighbour and edge 1 is a wall; the mask
    // leaves 0001, so one link.
    const int          count      = std::popcount(cell.EdgeCodes & neighbours);
    const int          first      = std::min<int>(cell.FirstLink, Links.GetCount());
    return { Links.Data() + first, static_cast<size_t>(std::min(count, Links.GetCount() - first)) };
}

bool SplineZone_K::FindCell(const Vec3f& position, int& cell) const
{
    cell          = -1;
    float nearest = 1e11f;
    for (const uint16_t candidate : CellGrid.GetSquareCells(position.x, position.z)) {
        if (!ContainsPoint(Cells[candidate], position.x, position.z))
            continue;
        const float above    = Cells[candidate].Height - position.y;
        const bool  isNearer = above > 0 && above < nearest;
        // The first cell that holds the point is kept even if it lies below, until one above turns
        // up. For y = 5 and heights 3, 12 and 8 the choice goes from 3 to 12 to 8.
        if (cell >= 0 && !isNearer)
            continue;
        cell = candidate;
        if (isNearer)
            nearest = above;
    }
    return cell >= 0;
}

// ---- Cells around a box --------------------------------------------------------------------------------

std::vector<uint16_t> SplineZone_K::FindEnclosingCells(const ColBox_K& box) const
{
    DynArray_K<Vec2f> outline;
    if (!K_BuildFootprintHull({ &box, 1 }, &outline))
        return {};
    Vec2f min = outline[0], max = min;
    for (const Vec2f& point : outline) {
        min = Vec2f::Min(min, point);
        max = Vec2f::Max(max, point);
    }

    std::vector<uint16_t> cells = CellGrid.GetCellsInRect(min, max);
    // The squares give cells near the outline's bounding rectangle; those that don't touch the
    // outline itself go.
    std::erase_if(cells, [&](uint16_t cell) { return !Touches(Cells[cell], outline); });
    while (!cells.empty()) {  // rooms that lie one over the other are several groups
        // TakeGroup removes what it returns, so the loop comes to an end.
        const std::vector<uint16_t> group = TakeGroup(cells), border = MergeCells(group);
        const auto                  isInside = [&](const Vec2f& point) { return Surround(border, point.x, point.y); };
        // Corners of the box inside the border aren't enough: a corner of the border within the
        // box means that the zone's edge cuts into it.
        if (border.size() <= MaxEdges && std::ranges::all_of(outline, isInside) && !HaveCornerIn(border, outline))
            return group;
    }
    return {};
}

bool SplineZone_K::HaveCornerIn(EdgeRun edges, std::span<const Vec2f> outline) const
{
    for (const uint16_t edge : edges)
        for (const uint16_t vertex : Edges[edge].Vertex)
            if (K_PointInPolygon2D({ Vertices[vertex].x, Vertices[vertex].z }, outline))
                return true;
    return false;
}

bool SplineZone_K::Touches(const Cell& cell, std::span<const Vec2f> outline) const
{
    for (size_t i = 0; i < outline.size(); ++i) {
        const Vec2f &from = outline[i], &to = outline[(i + 1) % outline.size()];
        if (ContainsPoint(cell, from.x, from.y))
            return true;
        for (int edge = 0; edge < cell.EdgeCount; ++edge) {
            const Vec3f &a = GetEdgeStart(cell, edge), &b = GetEdgeEnd(cell, edge);
            if (K_SegmentsCross2D(from, to, { a.x, a.z }, { b.x, b.z }))
                return true;
        }
    }
    // Still missing is a cell that lies wholly within the outline, where no lines cross and no
    // outline corner is inside the cell.
    return HaveCornerIn(GetEdges(cell), outline);
}

bool SplineZone_K::CellsShareEdge(const Cell& a, const Cell& b) const
{
    // Neighbours must name the same entry of Edges; cells that meet only in a corner don't count.
    return std::ranges::find_first_of(GetEdges(a), GetEdges(b)) != GetEdges(a).end();
}

/// Takes the first of the cells out, with all that hang together with it.
std::vector<uint16_t> SplineZone_K::TakeGroup(std::vector<uint16_t>& cells) const
{
    std::vector<uint16_t> group;
    const auto            joins = [&](uint16_t cell) {
        return std::ranges::any_of(group, [&](uint16_t member) { return CellsShareEdge(Cells[cell], Cells[member]); });
    };
    // The empty group takes the first cell. After each find the search starts over, since the new
    // member may join cells passed over before; this also renews the iterator that erase made
    // invalid.
    for (auto next = cells.begin(); next != cells.end(); next = std::ranges::find_if(cells, joins)) {
        group.push_back(*next);
        cells.erase(next);
    }
    return group;
}

/// The border of a group: what two of its cells share lies within it.
std::vector<uint16_t> SplineZone_K::MergeCells(std::span<const uint16_t> group) const
{
    std::vector<uint16_t> border;
    for (const uint16_t cell : group)
        for (const uint16_t edge : GetEdges(Cells[cell]))
            if (std::erase(border, edge) == 0)
                border.push_back(edge);
    return border;
}
