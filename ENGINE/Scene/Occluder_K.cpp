/*
 * Works on the ground plan (x, z) to tell what a camera sees between walls, which cells stay
 * hidden and how far a sound must go round them. ComputeVisibility finds the eye's cell, makes a
 * fan of the camera's footprint, goes from cell to cell collecting walls, and cuts the fan at the
 * nearest wall in each direction. IsNodeHidden then compares the resulting bits with the cell list
 * that BuildNodeCells or the loaded level gave a node. The Solid flag of the cells is shared by
 * the view and the sound search, so opening a cell changes later answers of both.
 */
#include "Scene/Occluder_K.h"

#include "Base/ReadCursor_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Node_K.h"

#include <algorithm>
#include <limits>
#include <queue>

namespace {

Vec2f OnGround(const Vec3f& point)
{
    return { point.x, point.z };
}

// Negative when b is turned from a in the sense from x to z: (1, 0) and (0, 1) give -1. WrapAround
// and the test for walls that face the eye rely on this sign.
float Cross(const Vec2f& a, const Vec2f& b)
{
    return a.y * b.x - a.x * b.y;
}

/// The points on the outside, beginning with the first one and going on in one sense. Their number.
size_t WrapAround(std::span<const Vec2f> points, std::span<Vec2f> outside)
{
    // Gift wrapping: from each corner it takes the point that leaves no other with a positive
    // Cross, which gives the sense that OcclusionPolygon::Set accepts. Coming back to point 0
    // closes the ring. A walk of as many steps as there are points that never comes back is
    // circling round point 0.
    size_t count = 0;
    for (size_t at = 0; count < points.size();) {
        outside[count++] = points[at];
        size_t next      = at == 0 ? 1 : 0;
        for (size_t i = 0; i < points.size(); ++i)
            if (i != at && Cross(points[next] - points[at], points[i] - points[at]) > 0)
                next = i;
        if (next == 0)
            return count;
        at = next;
    }
    return 0;  // the first one lies inside
}

/// Where the line from a to b is met by a ray from the eye: its length in units of the ray, infinite when it misses.
float MeetRay(const Vec2f& eye, const Vec2f& ray, const Vec2f& a, const Vec2f& b)
{
    // Solves eye + ray * length = a + side * s. With the eye at (0, 0), ray (0, 1) and a wall from
    // (-1, 4) to (1, 4) the length is 8 / 2 = 4. The wall counts as an endless line, so the caller
    // must make sure by the bearings that the ray falls between its ends.
    const Vec2f side   = b - a;
    const float across = Cross(ray, side);
    const float length = Cross(a - eye, side) / across;
    return std::abs(across) > 1e-9f && length > 0 ? length : std::numeric_limits<float>::infinity();
}

/// The points of a view from the eye on, without those that it doesn't need.
class OutlineOfView {
public:
    explicit OutlineOfView(const Vec2f& eye) : Points{ eye } {}

    void Add(const Vec2f& point)
    {
        // Count begins at 1 for the eye, so the first border point is kept however near it is.
        if (Count > 1 && !IsApart(Points[Count - 1], point))
            return;
        // Needs two border points before the new one, as the eye is no part of the border. A bend
        // of less than about 0.8 degrees is dropped by overwriting its middle point.
        if (Count > 2 && IsStraight(Points[Count - 2], Points[Count - 1], point))
            --Count;
        // Stays set once a point found no room, so that Fill refuses a border with a gap.
        IsFull = IsFull || Count == Points.size();
        if (!IsFull)
            Points[Count++] = point;
    }
    /// False when there were too many.
    bool Fill(OcclusionPolygon& view) const { return !IsFull && view.Set({ Points.data(), Count }); }

private:
    static bool IsApart(const Vec2f& a, const Vec2f& b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y) > 1e-3f; }
    static bool IsStraight(const Vec2f& a, const Vec2f& b, const Vec2f& c)
    {
        Vec2f last = b - a, next = c - b;
        last.Normalize();
        next.Normalize();
        return last.x * next.x + last.y * next.y > 0.9999f;
    }

    std::array<Vec2f, OcclusionPolygon::MaxPoints> Points;
    size_t                                         Count  = 1;
    bool                                           IsFull = false;
};

/// Gives each wall its bearings, and answers all at which another wall may become the nearest, in order. The last
/// `borderCount` walls are the far border of the view.
template <class Walls>
DynArray_K<float, 256> FindBearings(const OcclusionPolygon& view, Walls& walls, int borderCount)
{
    // An end beside or behind the eye: the wall goes on past that side of the view to which it runs.
    const auto bearingOf = [&](const Vec2f& end, float side) {
        // A NaN bearing fails both comparisons and so takes the side as well.
        const float bearing = view.GetBearing(end);
        return bearing >= 0 && bearing <= 1 ? bearing : side;
    };

    DynArray_K<float, 256> bearings{ 0, 1 };
    const int              border = walls.GetCount() - borderCount;
    for (int i = 0; i < walls.GetCount(); ++i) {
        auto&      wall     = walls[i];
        const bool runsDown = i < border;  // as all that face the eye; the border runs the other way
        wall.Begin          = bearingOf(runsDown ? wall.To : wall.From, 0);
        wall.End            = bearingOf(runsDown ? wall.From : wall.To, 1);
        if (wall.Begin > wall.End)
            std::swap(wall.Begin, wall.End);
        bearings.Add(wall.Begin);
        bearings.Add(wall.End);
    }

    for (int i = 0; i < border; ++i)  // walls that leave the view at its far end
        for (int j = border; j < walls.GetCount(); ++j) {
            // The border piece counts as an endless line here, so a bearing may be added where the
            // two don't really meet; that merely splits a span in two. Parallel lines give an
            // infinite or NaN t, which fails the test.
            const Vec2f side  = walls[i].To - walls[i].From;
            const Vec2f limit = walls[j].To - walls[j].From;
            const float t     = Cross(walls[j].From - walls[i].From, limit) / Cross(side, limit);
            if (t > 0 && t < 1) {
                const float bearing = view.GetBearing(walls[i].From + side * t);
                if (bearing > 0 && bearing < 1)
                    bearings.Add(bearing);
            }
        }
    std::sort(bearings.begin(), bearings.end());
    return bearings;
}

}  // namespace

void Occluder_K::Load(ReadCursor_K& cursor)
{
    SplineZone_K::Load(cursor);
    NodeCells.Load(cursor);
    cursor.Skip(cursor.ReadCount(1));
}

float Occluder_K::ComputeVisibility(const Camera_K& camera, OcclusionPolygon& visible, BitArray& hiddenCells) const
{
    // With no bits, AreAllHidden fails for every list that isn't empty, so after an early return
    // no listed cell passes as hidden.
    visible = {};
    hiddenCells.SetNbBits(0);
    const Vec3f& eye  = camera.GetPosition();
    int          cell = -1;
    if (!FindCell(eye, cell))
        return -1;
    std::array<Vec2f, Camera_K::MaxOutline> outline;
    const int                               count = camera.GetFootprintOutline(outline) - 1;  // without the point that closes it
    std::array<Vec2f, Camera_K::MaxOutline> around;
    OcclusionPolygon                        view;
    if (!view.Set({ around.data(), WrapAround({ outline.data(), static_cast<size_t>(count) }, around) }))
        return 0;

    DynArray_K<Wall, 64> walls;
    const BitArray       reached = CollectWalls(cell, eye, view, walls);
    const bool           isCut   = !walls.IsEmpty() && CutView(view, walls, visible);
    if (!isCut)
        visible = view;
    // Must follow the assignments above: Set and the copy of the view both leave it false.
    visible.IsApplied = true;

    // Everything starts as hidden; only cells that were reached and lie in the view are cleared,
    // and NeverSeenBit stays set. With 3 cells there are 5 bits, and cell 2 owns bit 4.
    hiddenCells.SetNbBits(FirstCellBit + Cells.GetCount());
    hiddenCells.SetAll();
    hiddenCells.Clear(AlwaysSeenBit);
    for (int i = reached.FindNext(true, 0); i >= 0; i = reached.FindNext(true, i + 1))
        if (!isCut || IsCellVisible(visible, Cells[i]))
            hiddenCells.Clear(FirstCellBit + i);

    // Depth is measured on the ground along the flattened direction, then stretched to the slanted
    // one. With direction.y = -0.6, flat is 0.8, and a deepest point at 40 gives (40 + 1) / 0.8 =
    // 51.25. The lower limit under the root keeps the divisions finite for a steep camera.
    const Vec3f& direction = camera.GetDirection();
    const float  flat      = std::sqrt(K_MaxFloat(1 - direction.y * direction.y, 1e-6f));
    float        deepest   = 0;
    for (int i = 1; i < visible.Count; ++i) {
        const Vec2f way = visible.Points[static_cast<size_t>(i)] - visible.Points[0];
        deepest         = std::max(deepest, (way.x * direction.x + way.y * direction.z) / flat);
    }
    return (deepest + 1) / flat;
}

bool Occluder_K::IsCellVisible(const OcclusionPolygon& visible, const Cell& cell) const
{
    // A cell's own wall may be the very border of the view: it is tested a little nearer to the eye.
    const Vec2f& eye    = visible.Points[0];
    const auto   nearer = [&](const Vec3f& corner) { return eye + (OnGround(corner) - eye) * 0.99f; };
    for (int i = 0; i < cell.EdgeCount; ++i) {
        const Vec2f a = nearer(GetEdgeStart(cell, i)), b = nearer(GetEdgeEnd(cell, i));
        if (visible.ContainsPoint(a) || visible.CrossesBorder(a, b))
            return true;
    }
    // A cell that encloses the whole view has no corner in it and crosses no border, but it holds
    // the eye.
    return ContainsPoint(cell, eye.x, eye.y);
}

void Occluder_K::BuildNodeCells(Node_K& node)
{
    // 0 stands for unknown: a node that leaves by one of the returns below never counts as hidden.
    node.VisibilityIndex = 0;
    if (!node.Object || node.Flags.Has({ NodeFlag::WorldAnimated, NodeFlag::NotInDisplayGrid }))
        return;
    const std::vector<uint16_t> cells = FindEnclosingCells(node.Object->Box.Transform(node.GetWorldMatrix()));
    if (cells.empty())
        return;
    if (NodeCells.IsEmpty())
        NodeCells.Add(0);
    // Cells 3 and 7 in an empty list make the words 0, 2, 5, 9 and the index 1. Words are only
    // appended, so another call for the same node leaves its former ones in place.
    node.VisibilityIndex = static_cast<uint32_t>(NodeCells.Add(static_cast<uint32_t>(cells.size())));
    for (const uint16_t cell : cells)
        NodeCells.Add(FirstCellBit + cell);
}

bool Occluder_K::IsNodeHidden(const Node_K& node, const BitArray& hiddenCells) const
{
    // The node and the list may come from different files: nothing proves that they fit.
    const std::span<const uint32_t> list(NodeCells);
    const size_t                    at = node.VisibilityIndex;
    // The count must leave room for its bits: in 0, 2, 5, 9 index 1 passes, as 2 < 4 - 1, while
    // index 2 would take 5 for a count and is refused. The size is tested first, so the
    // subtraction can't wrap round.
    if (at == 0 || at >= list.size() || list[at] >= list.size() - at)
        return false;
    return AreAllHidden(list.subspan(at + 1, list[at]), hiddenCells);
}

/// From cell to cell, as far as the view and open ways lead. Answers the cells that it came to.
BitArray Occluder_K::CollectWalls(int startCell, const Vec3f& eye, const OcclusionPolygon& view, DynArray_K<Wall, 64>& walls) const
{
    // Each edge has two bits in EdgeCodes: the low one announces a neighbour, the high one makes
    // an edge without a neighbour a wall. Edge 3 has bits 6 and 7.
    constexpr int codedEdges = 8;

    BitArray            seenCells(Cells.GetCount()), seenEdges(Edges.GetCount());
    DynArray_K<int, 64> open{ startCell };
    seenCells.Set(startCell);
    while (!open.IsEmpty()) {
        const Cell& cell = Cells[open[open.GetCount() - 1]];
        open.Remove(open.GetCount() - 1);
        int link = cell.FirstLink;
        for (int i = 0; i < std::min<int>(cell.EdgeCount, codedEdges); ++i) {
            const int  code       = cell.EdgeCodes >> (2 * i);
            const bool toNeighbor = (code & 1) != 0;
            const int  neighbor   = toNeighbor && link < Links.GetCount() ? Links[link].Cell : -1;
            // Links stand in the order of the edges that have a neighbour. The index must move on
            // before any `continue` below, or later edges would get the wrong cell.
            link += toNeighbor;

            const Vec3f& from = GetEdgeStart(cell, i);
            const Vec3f& to   = GetEdgeEnd(cell, i);
            const Vec2f  a = OnGround(from), b = OnGround(to);
            const int    edge = EdgeList[cell.FirstEdge + i];
            if (seenEdges.IsSet(edge) || !(view.ContainsPoint(a) || view.ContainsPoint(b) || view.CrossesBorder(a, b)))
                continue;
            // A marked edge isn't examined again from its other side; the edges of a
            // SolidByDefault cell stay unmarked, so the cell beyond can still examine them.
            if (!(cell.Flags & SolidByDefault))
                seenEdges.Set(edge);
            if (neighbor >= 0) {
                // A solid neighbour is entered too, so what lies behind a wall that proves too low
                // still counts as reached. CutView and IsCellVisible sort out the rest.
                if (!seenCells.IsSet(neighbor)) {
                    seenCells.Set(neighbor);
                    open.Add(neighbor);
                }
                if (!(Cells[neighbor].Flags & Solid))
                    continue;
            } else if (!(code & 2)) {
                continue;
            }
            const Vec2f middle   = (a + b) * 0.5f - OnGround(eye);
            const float distance = std::sqrt(middle.x * middle.x + middle.y * middle.y);
            // Lets in only walls whose From has the higher bearing, the order that FindBearings
            // expects.
            const bool  facesEye = Cross(b - a, OnGround(eye) - b) > 0;
            // The lower end counts as the wall's top. At a distance of 20, a top 3 above the eye
            // hides (0.15), one 1.5 above doesn't (0.075).
            if (facesEye && Hides(distance, std::min(from.y, to.y) - eye.y))
                walls.Add({ a, b });
        }
    }
    return seenCells;
}

bool Occluder_K::CutView(const OcclusionPolygon& view, DynArray_K<Wall, 64>& walls, OcclusionPolygon& visible)
{
    const Vec2f& eye = view.Points[0];
    // The far border joins as walls, so that a ray past all real ones still meets something. Its
    // pieces must come last, since FindBearings knows them by their number, Count - 2.
    for (int i = 2; i < view.Count; ++i)
        walls.Add({ view.Points[static_cast<size_t>(i - 1)], view.Points[static_cast<size_t>(i)] });

    // Between two of these bearings the same wall is the nearest all the way.
    const DynArray_K<float, 256> bearings = FindBearings(view, walls, view.Count - 2);
    OutlineOfView                outline(eye);
    for (int i = 0; i + 1 < bearings.GetCount(); ++i) {
        const float from = bearings[i], to = bearings[i + 1];
        if (to - from < 1e-6f)
            continue;
        const Vec2f middle   = view.GetRay((from + to) / 2);
        const Wall* nearest  = nullptr;
        float       distance = std::numeric_limits<float>::infinity();
        for (const Wall& wall : walls) {
            // A wall takes part only when it covers the whole span; the middle ray then decides
            // for all of it.
            const float length = wall.Begin <= from && wall.End >= to ? MeetRay(eye, middle, wall.From, wall.To) : distance;
            if (length < distance) {
                distance = length;
                nearest  = &wall;
            }
        }
        if (!nearest)
            return false;
        // Where the nearest wall changes, two spans meet on one ray at different lengths, which
        // makes a step in the outline; equal points are dropped by Add. The limit replaces the
        // infinite length of a ray parallel to the wall.
        for (const float bearing : { from, to }) {
            const Vec2f ray = view.GetRay(bearing);
            outline.Add(eye + ray * K_MinFloat(MeetRay(eye, ray, nearest->From, nearest->To), 1e6f));
        }
    }
    return outline.Fill(visible);
}

int Occluder_K::OpenCellsInBox(const ColBox_K& box)
{
    int count = 0;
    for (Cell& cell : Cells)
        if (cell.Flags & Solid && CellInBox(cell, box)) {
            cell.Flags &= static_cast<uint16_t>(~Solid);
            ++count;
        }
    return count;
}

float Occluder_K::FindSoundPath(const Vec3f& listener, const Vec3f& source) const
{
    struct Step {
        float Length;
        int   Cell;
        Vec2f Place;
        bool  operator<(const Step& other) const { return Length > other.Length; }  // the shortest one first
    };
    int from = -1, to = -1;
    if (!FindCell(listener, to) || !FindCell(source, from) || from == to)
        return 1;

    const Vec2f               end      = OnGround(listener);
    const auto                distance = [](const Vec2f& a, const Vec2f& b) { return std::hypot(a.x - b.x, a.y - b.y); };
    BitArray                  done(Cells.GetCount());
    std::priority_queue<Step> open;
    // Dijkstra's search from the source, door by door.
    open.push({ 0, from, OnGround(source) });
    while (!open.empty()) {
        const Step step = open.top();
        open.pop();
        // The listener's cell is queued with its last leg included, so the first time it comes out
        // its length is the least. Legs of 6 and 8 against a straight 10 give 1.4. Legs are
        // measured on the ground but the straight way in space, hence the lower limit of 1.
        if (step.Cell == to)
            return K_MaxFloat(step.Length / K_MaxFloat(Vec3f::Distance(source, listener), K_Epsilon), 1);
        // A cell may be queued once for each door that leads to it; only its shortest entry goes
        // on.
        if (done.IsSet(step.Cell))
            continue;
        done.Set(step.Cell);
        for (const Link& link : GetLinks(Cells[step.Cell])) {
            const Vec2f door{ link.X, link.Z };
            const float length = step.Length + distance(step.Place, door);
            // Solid and SoundProof bar the cells on the way, but not the listener's own.
            if (link.Cell == to)
                open.push({ length + distance(door, end), to, end });
            else if (!done.IsSet(link.Cell) && !(Cells[link.Cell].Flags & (Solid | SoundProof)))
                open.push({ length, link.Cell, door });
        }
    }
    return 1;
}
