/*
 * Turns a surface, given as a function of column and row, into file records: points, curved edges,
 * patches, normals, walls, ledges and, for larger surfaces, a grid to find patches by place. The
 * Builder's constructor samples the function and numbers points and edges once; its other methods
 * only read these lists, and some append to a Block. Patches and curves name edges by number, so
 * GetCrossing and GetEdgeIndex must match the order in which the constructor fills the lists.
 */
#include "Writer/Surface.h"

#include "Base/Assert_K.h"

#include <algorithm>
#include <array>

namespace writer {

namespace {

constexpr uint32_t SurfaceFlags = 0xFFE30;
constexpr uint16_t SurfaceType  = 1;

/// The points, edges and patches of a surface, as the file numbers them.
class Builder {
public:
    // Crossings go in first, row by row, so that a crossing's number is also the place of its
    // point and its normal; the controls of the edges follow behind them. The surface must outlive
    // the builder, which keeps a reference.
    explicit Builder(const Surface& surface) : Source(surface)
    {
        // Each crossing has a point and a normal; each edge two more points.
        for (int row = 0; row <= surface.Rows; ++row)
            for (int column = 0; column <= surface.Columns; ++column)
                Points.push_back(At(column, row));
        for (int row = 0; row <= surface.Rows; ++row)
            for (int column = 0; column <= surface.Columns; ++column) {
                Normals.push_back(Slope(column, row, false).Cross(Slope(column, row, true)).Normalize());
                AddEdge({ column, row, true });
                AddEdge({ column, row, false });
            }
    }

    void Write(Record& record) const;

    Bounds GetBounds() const
    {
        Bounds room;
        for (int row = 0; row < Source.Rows; ++row)
            for (int column = 0; column < Source.Columns; ++column)
                for (const Vec3f& corner : GetCorners(GetPatchRoom(column, row)))
                    room.Add(corner);
        return room;
    }

private:
    struct Edge {
        std::array<uint16_t, 4> Points;  ///< both ends, then the controls near them
    };

    static std::array<Vec3f, 2> GetCorners(const Bounds& room) { return { room.Min, room.Max }; }

    Vec3f At(float column, float row) const { return Source.Place(column, row); }
    Vec3f At(int column, int row) const { return At(static_cast<float>(column), static_cast<float>(row)); }
    /// Change of place from one patch to the next.
    Vec3f Slope(int column, int row, bool alongRow) const
    {
        // Samples lie 0.01 to either side, so at the border Place is asked for -0.01 or Columns +
        // 0.01. Dividing by the distance between them gives the change over one whole patch.
        constexpr float step = 0.01f;
        const auto      x = static_cast<float>(column), y = static_cast<float>(row);
        const float     dx = alongRow ? step : 0, dy = alongRow ? 0 : step;
        return (At(x + dx, y + dy) - At(x - dx, y - dy)) / (2 * step);
    }

    int GetCrossing(int column, int row) const { return row * (Source.Columns + 1) + column; }
    // Two edges for each crossing, the one along the row first. With 3 columns, column 1 of row 2
    // is crossing 2 * 4 + 1 = 9, with edges 18 and 19.
    int GetEdgeIndex(const Surface::Line& line) const { return 2 * GetCrossing(line.Column, line.Row) + (line.AlongRow ? 0 : 1); }

    void AddEdge(const Surface::Line& line)
    {
        const int column = line.Column + (line.AlongRow ? 1 : 0), row = line.Row + (line.AlongRow ? 0 : 1);
        // An edge beyond the border still takes its place in the list, or the numbers of later
        // edges would slip. Its points are all 0, so walls and ledges must not name it.
        if (column > Source.Columns || row > Source.Rows) {
            Edges.push_back({});  // beyond the border: named by nobody
            return;
        }
        const auto first = static_cast<uint16_t>(Points.size());
        // A cubic curve starts with three times the way to its first control, hence a third of the
        // slope: an edge from 0 to 6 with slope 6 at both ends gets controls at 2 and 4.
        Points.push_back(At(line.Column, line.Row) + Slope(line.Column, line.Row, line.AlongRow) / 3);
        Points.push_back(At(column, row) - Slope(column, row, line.AlongRow) / 3);
        // Point numbers have 16 bits. 113 by 113 patches need 12996 crossings and 51528 controls,
        // 64524 points in all, and fit; 114 by 114 need 65665.
        K_Assert(Points.size() <= 0xFFFF, "too many patches for one surface");
        Edges.push_back({ { static_cast<uint16_t>(GetCrossing(line.Column, line.Row)), static_cast<uint16_t>(GetCrossing(column, row)),
                            first, static_cast<uint16_t>(first + 1) } });
    }

    /// The curve lies within the points that control it.
    Bounds GetLineRoom(const Surface::Line& line) const
    {
        Bounds room;
        for (const uint16_t point : Edges[GetEdgeIndex(line)].Points)
            room.Add(Points[point]);
        return room;
    }
    Bounds GetPatchRoom(int column, int row) const
    {
        constexpr float margin = 0.05f;
        Bounds          room;
        for (const Surface::Line& line :
             { Surface::Line{ column, row, true }, { column, row + 1, true }, { column, row, false }, { column + 1, row, false } })
            for (const Vec3f& corner : GetCorners(GetLineRoom(line)))
                room.Add(corner);
        // Each side moves out by 5 percent of the half size plus 0.05: a patch 4 wide grows by
        // 0.15 each way. The fixed part gives thickness to a flat patch.
        const Vec3f more = room.GetHalfSize() * margin + Vec3f{ margin, margin, margin };
        return { room.Min - more, room.Max + more };
    }
    static Vec4f SphereAround(const Bounds& room)
    {
        const Vec3f centre = room.GetCentre();
        return { centre.x, centre.y, centre.z, room.GetHalfSize().GetNorm() };
    }

    void AddPatch(Block& data, int column, int row) const;
    void AddCurves(Block& data, const std::vector<Surface::Line>& lines, bool areLedges) const;
    void AddWallTree(Block& data) const;
    void AddGrid(Block& data) const;

    const Surface&     Source;
    std::vector<Vec3f> Points, Normals;
    std::vector<Edge>  Edges;
};

void Builder::AddPatch(Block& data, int column, int row) const
{
    constexpr uint16_t lastTwoReversed = 0x18;  // they come back on the other side
    constexpr float    noCone          = 10001;

    // One to four quads are stored as 0 to 3, in two bits for each direction. BodyQuads 2 gives
    // 0x18 | 0x80 | 0x200 = 0x298.
    const auto quads = static_cast<uint16_t>(std::clamp(Source.BodyQuads, 1, 4) - 1);
    data.Add(static_cast<uint16_t>(lastTwoReversed | quads << 7 | quads << 9)).Add(uint16_t{ 0 });
    // Round the patch: the last two edges are stored with growing column and row, against the way
    // round, which the flag bits tell. The corners below go the same way, so corner i is where
    // edge i begins.
    for (const Surface::Line& line :
         { Surface::Line{ column, row, true }, { column + 1, row, false }, { column, row + 1, true }, { column, row, false } })
        data.Add(static_cast<uint16_t>(GetEdgeIndex(line)));
    data.Add(uint32_t{ 0 });
    const Bounds room = GetPatchRoom(column, row);
    data.AddRecord<16>(SphereAround(room));
    data.AddRecord<16>(Vec4f{ 0, 0, 0, noCone }).AddRecord<16>(Vec4f{ 0, 1, 0, 0 });
    AddBox(data, room);
    data.AddBytes(std::array<std::byte, 20>{});
    for (const int corner :
         { GetCrossing(column, row), GetCrossing(column + 1, row), GetCrossing(column + 1, row + 1), GetCrossing(column, row + 1) })
        data.Add(static_cast<uint16_t>(corner));
    for (int set = 0; set < 2; ++set)
        for (uint16_t corner = 0; corner < 4; ++corner)
            data.Add(static_cast<uint16_t>(set * 4 + corner));
    data.Add(uint16_t{ 0xFFFF }).Add(uint16_t{ 0 });
    data.AddName(Source.Material(column, row));
}

void Builder::AddCurves(Block& data, const std::vector<Surface::Line>& lines, bool areLedges) const
{
    data.Add(static_cast<uint32_t>(lines.size()));
    for (const Surface::Line& line : lines) {
        // Marked are ledges along row 0 and those across the rows at a column above 0: at the
        // border, seen from the front, their outside lies to the right of the edge's direction.
        // The others have it on the left.
        const bool isReversed = areLedges && (line.AlongRow ? line.Row == 0 : line.Column > 0);  // who hangs there is outside
        data.AddRecord<16>(SphereAround(GetLineRoom(line)))
            .Add(uint32_t{ isReversed })
            .Add(static_cast<uint32_t>(GetEdgeIndex(line)))
            .Add(uint64_t{ 0 });
    }
}

/// A chain: each node holds one wall, and a node around the rest.
void Builder::AddWallTree(Block& data) const
{
    constexpr uint32_t firstIsWall = 0x1, noSecond = 0x8;
    const size_t       count = Source.Walls.size();
    data.Add(static_cast<uint32_t>(count));
    for (size_t i = 0; i < count; ++i) {
        Bounds room;
        for (size_t j = i; j < count; ++j)
            for (const Vec3f& corner : GetCorners(GetLineRoom(Source.Walls[j])))
                room.Add(corner);
        data.AddRecord<16>(SphereAround(room)).Add(firstIsWall | (i + 1 == count ? noSecond : 0));
        data.Add(static_cast<uint16_t>(i)).Add(static_cast<uint16_t>(i + 1)).Add(uint64_t{ 0 });
    }
}

/// Cells over the whole surface, about as many as it has patches.
void Builder::AddGrid(Block& data) const
{
    const Bounds room     = GetBounds();
    const int    cells[3] = { Source.Columns, 1, Source.Rows };
    const Vec3f  half = room.GetHalfSize(), centre = room.GetCentre(), size = half * 2;
    const Vec3f  cellSize{ size.x / static_cast<float>(cells[0]), size.y, size.z / static_cast<float>(cells[2]) };

    std::vector<uint16_t> items, cellWords;
    for (int z = 0; z < cells[2]; ++z)
        for (int x = 0; x < cells[0]; ++x) {
            const float  left = room.Min.x + cellSize.x * static_cast<float>(x), near = room.Min.z + cellSize.z * static_cast<float>(z);
            const size_t first = items.size();
            // Patches count row by row, as Write adds them: with 3 columns, patch 5 is column 2 of
            // row 1. One that touches several cells is listed in each.
            for (int patch = 0; patch < Source.Columns * Source.Rows; ++patch) {
                const Bounds own = GetPatchRoom(patch % Source.Columns, patch / Source.Columns);
                if (own.Max.x >= left && own.Min.x <= left + cellSize.x && own.Max.z >= near && own.Min.z <= near + cellSize.z)
                    items.push_back(static_cast<uint16_t>(patch));
            }
            cellWords.push_back(static_cast<uint16_t>(first));
            cellWords.push_back(static_cast<uint16_t>(items.size() - first));
        }
    K_Assert(items.size() <= 0xFFFF, "too many patches for one surface");

    const auto vector = [&](const Vec3f& v, float w) { data.AddRecord<16>(Vec4f{ v.x, v.y, v.z, w }); };
    data.Add(static_cast<uint32_t>(cellWords.size() / 2)).AddBytes(std::as_bytes(std::span(cellWords)));
    data.AddArray(std::span<const uint16_t>(items));
    for (int i = 0; i < 3; ++i)
        vector({}, 0);
    vector({ 1, 0, 0 }, 0);
    vector({ 0, 1, 0 }, 0);
    vector({ 0, 0, 1 }, 0);
    vector(size, 1);
    vector(half, 0);
    // A hair below the number of cells, so that the whole part is the last index: 3 cells give
    // 2.9999, thus 2.
    vector(Vec3f{ static_cast<float>(cells[0]), 1, static_cast<float>(cells[2]) } - Vec3f{ 0.0001f, 0.0001f, 0.0001f }, 0);
    vector(centre, 1);
    vector(cellSize, 0);
    vector({ K_InverseOrZero(cellSize.x), K_InverseOrZero(cellSize.y), K_InverseOrZero(cellSize.z) }, 0);
    data.Add(cells[0] * cells[2]).Add(cells[0]).Add(cells[1]).Add(cells[2]);
    data.Add(static_cast<uint32_t>(Source.Columns * Source.Rows));
}

void Builder::Write(Record& record) const
{
    Block& data = record.Data;
    data.AddArray(std::span<const Vec3f>(Points));
    data.Add(uint32_t{ 0 }).Add(uint32_t{ 0 }).Add(uint32_t{ 0 });  // records and groups of points
    AddCurves(data, Source.Walls, false);
    AddCurves(data, Source.Ledges, true);
    data.Add(static_cast<uint32_t>(Source.Columns * Source.Rows));
    for (int row = 0; row < Source.Rows; ++row)
        for (int column = 0; column < Source.Columns; ++column)
            AddPatch(data, column, row);
    data.AddArray(std::span<const Edge>(Edges));
    data.AddArray(std::span<const Vec3f>(Normals));
    data.Add(uint32_t{ 0 });

    const auto  repeats   = static_cast<float>(Source.TextureRepeats);
    const Vec2f texture[] = { {}, { repeats, 0 }, { repeats, repeats }, { 0, repeats }, {}, { 1, 0 }, { 1, 1 }, { 0, 1 } };
    data.AddArray(std::span<const Vec2f>(texture));
    data.Add(uint32_t{ 0 });  // conditions
    AddWallTree(data);
    // 2 by 2 patches go without a grid, 5 by 1 get one; the byte before it tells which.
    const bool hasGrid = Source.Columns * Source.Rows > 4;
    data.Add(static_cast<uint8_t>(hasGrid));
    if (hasGrid)
        AddGrid(data);
}

}  // namespace

Record& AddSurface(BigFile& file, std::string_view name, const Surface& surface)
{
    // The surface refers to its data by the checksum of this name, so the record and the head must
    // use the same string.
    const std::string dataName = std::string(name) + "_DATA";
    AddObjectDatas(file.Add("SurfaceDatas_K", dataName));

    const Builder builder(surface);
    Record&       record = file.Add("Surface_K", name);
    AddObjectHead(record, { K_NameCrc(dataName), builder.GetBounds(), 0, SurfaceFlags, SurfaceType });
    builder.Write(record);
    return record;
}

}  // namespace writer
