/*
 * Writes occluders and camera zones, both built on a map of rooms whose corners and sides are
 * shared. The Map's constructor finds each point and edge once and counts how many times an edge
 * is used; Write then makes a cell for each room, links between neighbours through shared edges,
 * and a grid of squares to find rooms by place. AddMap puts the head and the map into a record and
 * returns its data, to which the two public functions append their own ends.
 */
#include "Writer/Zone.h"

#include <algorithm>
#include <cmath>

namespace writer {

namespace {

enum : uint16_t { OccluderType = 10, CameraZoneType = 11 };

struct Edge {
    uint16_t From = 0, To = 0;
    int      Rooms = 0;  ///< that it belongs to
};

// Handed over whole as an array, so the order and size of the members are the layout. FirstEdge
// and FirstLink are places in lists that the cells share.
struct Cell {
    float    Height;
    uint16_t EdgeCount, FirstEdge, FirstLink, Directions, EdgeCodes, Flags;
};

struct Link {
    float    X, Z;
    uint16_t Cell, Reserved;
};

struct Rect {
    float MinX = 1e10f, MinZ = 1e10f, MaxX = -1e10f, MaxZ = -1e10f;

    void Add(const Vec3f& p)
    {
        MinX = std::min(MinX, p.x), MinZ = std::min(MinZ, p.z), MaxX = std::max(MaxX, p.x), MaxZ = std::max(MaxZ, p.z);
    }
};

/// Points and sides that rooms share, each once.
class Map {
public:
    explicit Map(const Zone& zone) : Rooms(zone.Rooms)
    {
        for (const Zone::Room& room : Rooms) {
            std::vector<uint16_t>& sides = Sides.emplace_back();
            Rect&                  rect  = Rects.emplace_back();
            for (size_t i = 0; i < room.Corners.size(); ++i) {
                sides.push_back(FindEdge(FindPoint(room.Corners[i]), FindPoint(room.Corners[(i + 1) % room.Corners.size()])));
                rect.Add(room.Corners[i]);
                Whole.Add(room.Corners[i]);
            }
        }
    }

    void Write(Block& block, float squareSize) const
    {
        std::vector<Cell>     cells;
        std::vector<Link>     links;
        std::vector<uint16_t> edgeList;
        for (size_t room = 0; room < Rooms.size(); ++room)
            cells.push_back(MakeCell(room, links, edgeList));

        block.AddRecord<16>(Whole).AddArray(std::span<const Vec3f>(Points));
        block.Add(static_cast<uint32_t>(Edges.size()));
        for (const Edge& edge : Edges)
            block.Add(edge.From).Add(edge.To);
        block.AddArray(std::span<const Cell>(cells)).AddArray(std::span<const uint16_t>(edgeList)).AddArray(std::span<const Link>(links));
        WriteGrid(block, squareSize);
    }

    Bounds GetBounds() const
    {
        Bounds bounds;
        for (const Vec3f& point : Points)
            bounds.Add(point);
        return bounds;
    }
    uint16_t GetSide(int room, int side) const { return Sides[room][side]; }
    // A shared edge keeps the direction of the room that came first, so a later room may find its
    // corner at the other end.
    uint16_t GetCorner(int room, int corner) const
    {
        const Edge& edge = Edges[Sides[room][corner]];
        return Vec3f::Distance(Points[edge.From], Rooms[room].Corners[corner]) < 0.001f ? edge.From : edge.To;
    }
    Vec3f GetWay(uint16_t edge) const { return Points[Edges[edge].To] - Points[Edges[edge].From]; }

private:
    uint16_t FindPoint(const Vec3f& point)
    {
        const auto same  = [&](const Vec3f& p) { return Vec3f::Distance(p, point) < 0.001f; };
        const auto found = std::find_if(Points.begin(), Points.end(), same);
        if (found == Points.end())
            Points.push_back(point);
        // Adding a point can make the found iterator invalid, hence the second search.
        return static_cast<uint16_t>(std::find_if(Points.begin(), Points.end(), same) - Points.begin());
    }

    uint16_t FindEdge(uint16_t from, uint16_t to)
    {
        // Two rooms walk a shared side in opposite directions when both turn the same way, so
        // either direction counts as the same edge. Two squares side by side give 6 points and 7
        // edges, one of them with Rooms 2.
        auto found = std::find_if(Edges.begin(), Edges.end(), [&](const Edge& edge) {
            return (edge.From == from && edge.To == to) || (edge.From == to && edge.To == from);
        });
        if (found == Edges.end())
            found = Edges.insert(Edges.end(), { from, to });
        ++found->Rooms;
        return static_cast<uint16_t>(found - Edges.begin());
    }

    Cell MakeCell(size_t room, std::vector<Link>& links, std::vector<uint16_t>& edgeList) const
    {
        const Zone::Room& source = Rooms[room];
        Cell              cell{ source.Height,
                   static_cast<uint16_t>(Sides[room].size()),
                   static_cast<uint16_t>(edgeList.size()),
                   static_cast<uint16_t>(links.size()),
                   0,
                   0,
                   static_cast<uint16_t>(source.IsSolid ? 3 : 0) };
        for (size_t i = 0; i < Sides[room].size(); ++i) {
            const Edge&  edge = Edges[Sides[room][i]];
            const Vec3f& from = source.Corners[i];
            edgeList.push_back(Sides[room][i]);
            // Bit i tells that the edge is stored in the direction in which this room walks it; 16
            // bits leave room for 16 sides.
            if (Vec3f::Distance(Points[edge.From], from) < 0.001f)
                cell.Directions |= static_cast<uint16_t>(1 << i);
            if (edge.Rooms > 1) {
                const Vec3f middle = (Points[edge.From] + Points[edge.To]) * 0.5f;
                links.push_back({ middle.x, middle.z, FindNeighbour(room, Sides[room][i]), 0 });
            }
            // Two bits for each of the first 8 sides: 1 leads to a neighbour, 2 is a closed
            // border, 0 an open one. Closed, shared, open, closed gives 2 | 1 << 2 | 2 << 6 = 134.
            if (i < 8 && (edge.Rooms > 1 || !(source.OpenSides >> i & 1)))
                cell.EdgeCodes |= static_cast<uint16_t>((edge.Rooms > 1 ? 1 : 2) << 2 * i);
        }
        return cell;
    }

    uint16_t FindNeighbour(size_t room, uint16_t side) const
    {
        // The lowest other room that has the side wins. MakeCell asks just for edges used more
        // than once.
        for (size_t other = 0; other < Sides.size(); ++other)
            if (other != room && std::find(Sides[other].begin(), Sides[other].end(), side) != Sides[other].end())
                return static_cast<uint16_t>(other);
        return 0;
    }

    void WriteGrid(Block& block, float squareSize) const
    {
        // Rounded up and then spread evenly, so that squares are at most squareSize: a map 10 wide
        // at 4 gets 3 columns of 3.33. There is at least one column and one row.
        const auto  count   = [&](float size) { return std::max(1, static_cast<int>(std::ceil(size / squareSize))); };
        const int   columns = count(Whole.MaxX - Whole.MinX), rows = count(Whole.MaxZ - Whole.MinZ);
        const float width = (Whole.MaxX - Whole.MinX) / static_cast<float>(columns),
                    depth = (Whole.MaxZ - Whole.MinZ) / static_cast<float>(rows);

        Block                 squares;
        std::vector<uint16_t> list;
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column) {
                const float  x = Whole.MinX + static_cast<float>(column) * width, z = Whole.MinZ + static_cast<float>(row) * depth;
                const size_t first = list.size();
                for (size_t room = Rooms.size(); room-- > 0;)  // the last one comes first
                    if (Rects[room].MaxX >= x && Rects[room].MinX <= x + width && Rects[room].MaxZ >= z && Rects[room].MinZ <= z + depth)
                        list.push_back(static_cast<uint16_t>(room));
                squares.Add(static_cast<uint16_t>(list.size() - first)).Add(static_cast<uint16_t>(first));
            }
        // The map must have a width and a depth above 0 for these inverses, and at least one room
        // for the last room's number below.
        block.AddRecord<16>(Whole).Add(1 / (Whole.MaxX - Whole.MinX)).Add(1 / (Whole.MaxZ - Whole.MinZ));
        block.Add(static_cast<uint32_t>(Rooms.size() - 1)).Add(int32_t{ columns }).Add(int32_t{ rows });
        block.AddBytes(squares.Bytes).AddArray(std::span<const uint16_t>(list));
    }

    const std::vector<Zone::Room>&     Rooms;
    std::vector<Vec3f>                 Points;
    std::vector<Edge>                  Edges;
    std::vector<std::vector<uint16_t>> Sides;  ///< edges of each room
    std::vector<Rect>                  Rects;
    Rect                               Whole;
};

}  // namespace

namespace {

Block& AddMap(BigFile& file, std::string_view className, std::string_view name, uint16_t type, const Map& map, float squareSize)
{
    Record& record = file.Add(className, name);
    AddObjectHead(record, { .Room = map.GetBounds(), .Type = type });
    map.Write(record.Data, squareSize);
    return record.Data;
}

}  // namespace

void AddOccluder(BigFile& file, std::string_view name, const Zone& zone)
{
    AddMap(file, "Occluder_K", name, OccluderType, Map(zone), zone.SquareSize).Add(uint32_t{ 0 }).Add(uint32_t{ 0 });
}

void AddCameraZone(BigFile& file, std::string_view name, const CameraZone& zone)
{
    const Map map(zone.Map);
    Block&    data = AddMap(file, "CameraZone_K", name, CameraZoneType, map, zone.Map.SquareSize);

    data.Add(static_cast<uint32_t>(zone.Views.size()));
    for (const CameraZone::View& view : zone.Views) {
        const uint16_t side   = map.GetSide(view.Room, view.Side);
        Vec3f          way    = map.GetWay(side);
        // Taken before the vector is made a unit: a way of (3, 0, 4) is stored as length 5 and
        // (0.6, 0, 0.8). It follows the stored edge, which may run against the room's side.
        const float    length = way.GetNorm();
        way.Normalize();
        data.Add(view.Yaw).Add(view.Fov).Add(view.Height).Add(view.Distance).Add(0.0f).Add(view.Far);
        data.AddRecord<20>(std::array<float, 5>{});
        data.Add(view.Flags).Add(side).Add(map.GetCorner(view.Room, view.Side)).Add(uint16_t{ 0 }).Add(length).AddRecord<12>(way);
    }
    // One flat list of view numbers, and for each room a count and a start. Rooms with views {0,
    // 2}, {} and {1} give (2, 0), (0, 2), (1, 2) and the list 0, 2, 1.
    std::vector<uint16_t> indices;
    data.Add(static_cast<uint32_t>(zone.ViewsOfRooms.size()));
    for (const std::vector<int>& views : zone.ViewsOfRooms) {
        data.Add(static_cast<uint16_t>(views.size())).Add(static_cast<uint16_t>(indices.size()));
        indices.insert(indices.end(), views.begin(), views.end());
    }
    data.AddArray(std::span<const uint16_t>(indices));
}

}  // namespace writer
