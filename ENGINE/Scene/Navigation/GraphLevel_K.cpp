/*
 * Holds a navigation graph with a grid for finding vertices near a place, and computes the
 * cheapest distances over it. A graph is loaded or built up by hand; either way each vertex knows
 * where it leads and from where it is reached. Distances spread from a source like a flood that
 * stops when the question is answered and goes on from there for the next one. Changes to
 * vertices, edges, costs or flags forget the distances, as these would no longer fit.
 */
#include "Scene/Navigation/GraphLevel_K.h"

#include "Base/Random_K.h"
#include "Base/ReadCursor_K.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>
#include <utility>

namespace {

// Vertices about 316000 units away or more are not found by distance.
constexpr float FarthestVertex = 1e11f;  // squared

}  // namespace

// ---- Loading -----------------------------------------------------------------------------------------

bool GraphLevel_K::Load(ReadCursor_K& cursor)
{
    *this                  = {};
    const auto vertexCount = cursor.Read<uint32_t>();
    cursor.Skip(4);
    const auto edgeCount = cursor.Read<uint32_t>();
    cursor.Skip(4);

    // A vertex takes at least 23 bytes: flags, neighbour count, id, saved flags and position. Its
    // neighbours come on top.
    constexpr size_t smallestVertex = 4 + 1 + 2 + 4 + 12, storedEdge = 16;
    // Checked before anything is allocated, so that a damaged count cannot ask for huge arrays:
    // 2300 bytes left allow 100 vertices at most.
    if (vertexCount > cursor.Left() / smallestVertex || edgeCount > cursor.Left() / storedEdge)
        return false;
    Vertices.SetSize(static_cast<int>(vertexCount));
    // Sized before the vertices are read, because LoadVertices checks edge numbers against this
    // count.
    Edges.SetSize(static_cast<int>(edgeCount));
    if (!LoadVertices(cursor))
        return false;

    const auto gridDim = cursor.Read<uint32_t>();
    cursor.Skip(8);
    if (!LoadEdges(cursor))
        return false;
    cursor.Skip(4);
    BoundsMin = cursor.Read<Vec3f>();
    BoundsMax = cursor.Read<Vec3f>();
    cursor.Skip(4);
    if (vertexCount > 0 && gridDim > 0 && !LoadGrid(cursor, gridDim))
        return false;
    cursor.Skip(4);
    // Needs the neighbours and the edges, so it comes after both.
    CollectSources();
    return !cursor.Failed();
}

bool GraphLevel_K::LoadVertices(ReadCursor_K& cursor)
{
    // Without vertices the words before and after the list are not stored either, so nothing may
    // be skipped.
    if (Vertices.IsEmpty())
        return true;
    cursor.Skip(4);
    for (Vertex& vertex : Vertices) {
        vertex.Flags = FlagSet<VertexFlag>::FromWord(cursor.Read<uint32_t>());
        vertex.Neighbours.SetSize(cursor.Read<uint8_t>());
        // All edge numbers are stored first, then all vertex numbers, hence two loops.
        for (Neighbour& neighbour : vertex.Neighbours)
            neighbour.Edge = static_cast<int>(cursor.Read<uint32_t>());
        for (Neighbour& neighbour : vertex.Neighbours)
            neighbour.Vertex = static_cast<int>(cursor.Read<uint32_t>());
        vertex.Id         = cursor.Read<int16_t>();
        vertex.SavedFlags = FlagSet<VertexFlag>::FromWord(cursor.Read<uint32_t>());
        vertex.Position   = cursor.Read<Vec3f>();
        // Later code uses these numbers as indices without checking them.
        for (const Neighbour& neighbour : vertex.Neighbours)
            if (!IsVertex(neighbour.Vertex) || neighbour.Edge < 0 || neighbour.Edge >= Edges.GetCount())
                return false;
    }
    cursor.Skip(4);
    return true;
}

bool GraphLevel_K::LoadEdges(ReadCursor_K& cursor)
{
    for (Edge& edge : Edges) {
        edge.Word  = cursor.Read<uint32_t>();
        edge.Flags = cursor.Read<uint32_t>();
        edge.A     = static_cast<int>(cursor.Read<uint32_t>());
        edge.B     = static_cast<int>(cursor.Read<uint32_t>());
        if (!IsVertex(edge.A) || !IsVertex(edge.B))
            return false;
    }
    return true;
}

/// A byte for each row tells whether it has cells at all, then one for each cell of such rows whether it has vertices.
bool GraphLevel_K::LoadGrid(ReadCursor_K& cursor, uint32_t dim)
{
    constexpr std::byte none{ 0 };
    constexpr uint32_t  longest = 1024;
    if (dim > longest)
        return false;
    // The row bytes decide how many cell bytes follow: of 4 rows with 2 in use, 2 * 4 cell bytes
    // are stored.
    const auto rows     = cursor.Take(dim);
    const auto fullRows = static_cast<size_t>(rows.end() - rows.begin() - std::count(rows.begin(), rows.end(), none));
    const auto flags    = cursor.Take(fullRows * dim);
    // Both tables are indexed below, so they must have been read whole.
    if (cursor.Failed())
        return false;

    GridDim = static_cast<int>(dim);
    Cells.SetSize(GridDim * GridDim);
    size_t flag = 0;
    // An empty row ends its inner loop at once and uses up no cell byte; the flag counter runs
    // over used rows only.
    for (uint32_t x = 0; x < dim; ++x)
        for (uint32_t z = 0; rows[x] != none && z < dim; ++z, ++flag)
            if (flags[flag] != none) {
                DynArray_K<int, 4>& cell = Cells[x * dim + z];
                cell.Load(cursor);
                if (!std::all_of(cell.begin(), cell.end(), [this](int vertex) { return IsVertex(vertex); }))
                    return false;
            }
    return true;
}

// Gathers for each vertex those that lead to it, which lets AStar_K walk back from the goal. A
// one-way edge gives a source at one end only.
void GraphLevel_K::CollectSources()
{
    const auto addSources = [&](int to, int from) {
        for (const Neighbour& neighbour : Vertices[from].Neighbours)
            if (neighbour.Vertex == to)
                Vertices[to].Sources.Add(from);
    };
    for (const Edge& edge : Edges) {
        addSources(edge.A, edge.B);
        // For an edge from a vertex to itself, the second call would add the same sources again.
        if (edge.A != edge.B)
            addSources(edge.B, edge.A);
    }
}

// ---- Building ----------------------------------------------------------------------------------------

int GraphLevel_K::AddVertex(const Vec3f& position)
{
    const int index          = Vertices.Add({});
    Vertices[index].Position = position;
    Vertices[index].Id       = static_cast<int16_t>(index);
    // The first vertex sets the bounds; widening the default ones would draw in a point that no
    // vertex has.
    BoundsMin                = index == 0 ? position : Vec3f::Min(BoundsMin, position);
    BoundsMax                = index == 0 ? position : Vec3f::Max(BoundsMax, position);
    ForgetDistances();
    return index;
}

bool GraphLevel_K::AddEdge(int a, int b, bool bothWays)
{
    const auto hasRoom = [&](int vertex) { return IsVertex(vertex) && Vertices[vertex].Neighbours.GetCount() < MaxNeighbours; };
    // The room checks come first because they also validate the numbers that FindEdge uses as
    // indices. An edge in either direction counts, so after a one-way edge from a to b, one from b
    // to a is refused.
    if (!hasRoom(a) || !hasRoom(b) || FindEdge(a, b) >= 0)
        return false;

    const int edge = Edges.Add({ a, b, 0, 0 });
    Vertices[a].Neighbours.Add({ b, edge });
    Vertices[b].Sources.Add(a);
    if (bothWays) {
        // Both directions share one edge number but have costs of their own.
        Vertices[b].Neighbours.Add({ a, edge });
        Vertices[a].Sources.Add(b);
    }
    ForgetDistances();
    return true;
}

int GraphLevel_K::FindEdge(int a, int b) const
{
    for (const auto& [from, to] : { std::pair(a, b), std::pair(b, a) })
        for (const Neighbour& neighbour : Vertices[from].Neighbours)
            if (neighbour.Vertex == to)
                return neighbour.Edge;
    return -1;
}

void GraphLevel_K::SetCost(int from, int to, CostSet set, float cost)
{
    // Changes this direction only, and nothing when the two are not neighbours.
    for (Neighbour& neighbour : Vertices[from].Neighbours)
        if (neighbour.Vertex == to)
            neighbour.Costs[static_cast<int>(set)] = cost;
    ForgetDistances();
}

float GraphLevel_K::GetCost(int from, int to, CostSet set) const
{
    for (const Neighbour& neighbour : Vertices[from].Neighbours)
        if (neighbour.Vertex == to)
            return neighbour.Costs[static_cast<int>(set)];
    // Reads like a free step, so the caller has to know that the two are neighbours.
    return 0;
}

void GraphLevel_K::ResetCosts()
{
    for (Vertex& vertex : Vertices)
        for (Neighbour& neighbour : vertex.Neighbours)
            neighbour.Costs[0] = neighbour.Costs[1] = 1;
    ForgetDistances();
}

void GraphLevel_K::BuildGrid(int cellsPerSide)
{
    // The longer side sets the size, so the cells are square: 100 by 40 with 10 cells a side gives
    // 10. FindCell must use the same formula.
    const float cellSize = K_MaxFloat(BoundsMax.x - BoundsMin.x, BoundsMax.z - BoundsMin.z) / static_cast<float>(cellsPerSide);
    // Fewer than two distinct places on the ground leave no extent; lookups then go without a
    // grid.
    if (!(cellSize > 0)) {
        GridDim = 0;
        return;
    }
    GridDim = cellsPerSide;
    Cells.Clear();
    Cells.SetSize(GridDim * GridDim);
    // The full diagonal, twice the way from centre to corner. A cell thus lists vertices a little
    // outside it too, and one vertex may stand in several cells.
    const float reach = cellSize * 1.4142135f;
    for (int x = 0; x < GridDim; ++x)
        for (int z = 0; z < GridDim; ++z) {
            const Vec3f centre =
                BoundsMin + Vec3f{ (static_cast<float>(x) + 0.5f) * cellSize, 0, (static_cast<float>(z) + 0.5f) * cellSize };
            for (int i = 0; i < Vertices.GetCount(); ++i)
                if (Vec3f::GetDist2XZ(centre, Vertices[i].Position) < reach * reach)
                    Cells[x * GridDim + z].Add(i);
        }
}

// ---- Looking up --------------------------------------------------------------------------------------

const DynArray_K<int, 4>* GraphLevel_K::FindCell(const Vec3f& position) const
{
    if (GridDim == 0)
        return nullptr;
    const auto  dim      = static_cast<float>(GridDim);
    const float cellSize = K_MaxFloat(BoundsMax.x - BoundsMin.x, BoundsMax.z - BoundsMin.z) / dim;
    const float x = (position.x - BoundsMin.x) / cellSize, z = (position.z - BoundsMin.z) / cellSize;
    // A place outside the grid, or exactly on its far border, has no cell. If the cell size is 0,
    // the quotients are infinite or NaN and fail these comparisons as well.
    return x >= 0 && x < dim && z >= 0 && z < dim ? &Cells[static_cast<int>(x) * GridDim + static_cast<int>(z)] : nullptr;
}

template <class Numbers>
int GraphLevel_K::FindNearestOf(const Numbers& vertices, const Vec3f& position) const
{
    int   nearest = -1;
    float best    = FarthestVertex;
    for (const int i : vertices) {
        const float distance = Vec3f::DistanceSq(Vertices[i].Position, position);
        // Strictly less, so the first of equally near vertices stays.
        if (distance < best && !Vertices[i].Flags.Has(VertexFlag::Blocked)) {
            best    = distance;
            nearest = i;
        }
    }
    return nearest;
}

int GraphLevel_K::FindNearestVertex(const Vec3f& position) const
{
    if (const DynArray_K<int, 4>* const cell = FindCell(position)) {
        // A lone candidate is taken without measuring or looking at its flags.
        if (cell->GetCount() == 1)
            return (*cell)[0];
        // A cell that is empty or has only blocked vertices falls through to the search over all.
        if (const int nearest = FindNearestOf(*cell, position); nearest >= 0)
            return nearest;
    }
    std::vector<int> all(static_cast<size_t>(Vertices.GetCount()));
    std::iota(all.begin(), all.end(), 0);
    const int nearest = FindNearestOf(all, position);
    // When none qualifies, vertex 0 stands in; -1 means that the graph is empty.
    return nearest < 0 && !Vertices.IsEmpty() ? 0 : nearest;
}

int GraphLevel_K::RandomVertex() const
{
    // With 10 vertices, 0.37 picks number 3. The random number has to stay below 1 for the index
    // to be valid.
    return Vertices.IsEmpty() ? -1 : static_cast<int>(K_FastRand() * static_cast<float>(Vertices.GetCount()));
}

// Spreads one step per round, regardless of costs and blocked flags. Fewer than 1 step counts as
// 1, and a vertex reaches itself only by a way that leads back to it.
bool GraphLevel_K::IsWithinSteps(int from, int to, int steps) const
{
    std::vector<bool> seen(static_cast<size_t>(Vertices.GetCount()));
    std::vector<int>  now{ from }, next;
    for (int step = 0; step < std::max(steps, 1) && !now.empty(); ++step, now.swap(next)) {
        next.clear();
        for (const int vertex : now)
            for (const Neighbour& neighbour : Vertices[vertex].Neighbours) {
                if (neighbour.Vertex == to)
                    return true;
                if (!seen[neighbour.Vertex])
                    next.push_back(neighbour.Vertex);
                seen[neighbour.Vertex] = true;
            }
    }
    return false;
}

// ---- Flags -------------------------------------------------------------------------------------------

void GraphLevel_K::SetFlags(int vertex, FlagSet<VertexFlag> flags, bool save)
{
    // Flags are those in force; SavedFlags are what RestoreFlags brings back. A change without
    // save lasts until then.
    Vertices[vertex].Flags.Set(flags);
    if (save)
        Vertices[vertex].SavedFlags.Set(flags);
    ForgetDistances();
}

void GraphLevel_K::ClearFlags(int vertex, FlagSet<VertexFlag> flags, bool save)
{
    Vertices[vertex].Flags.Clear(flags);
    if (save)
        Vertices[vertex].SavedFlags.Clear(flags);
    ForgetDistances();
}

void GraphLevel_K::SetFlagsAll(FlagSet<VertexFlag> flags)
{
    // Saves as well, so RestoreFlags does not undo it.
    for (int vertex = 0; vertex < GetVertexCount(); ++vertex)
        SetFlags(vertex, flags, true);
}

void GraphLevel_K::ClearFlagsAll(FlagSet<VertexFlag> flags)
{
    for (int vertex = 0; vertex < GetVertexCount(); ++vertex)
        ClearFlags(vertex, flags, true);
}

void GraphLevel_K::RestoreFlags()
{
    for (Vertex& vertex : Vertices)
        vertex.Flags = vertex.SavedFlags;
    ForgetDistances();
}

// ---- Distances ---------------------------------------------------------------------------------------

void GraphLevel_K::StartFlood(int source, CostSet set)
{
    // The same question again keeps the flood and what it has reached so far.
    if (source == Source && set == Costs)
        return;
    ClearFlood(set);
    // Must follow ClearFlood, which sets the source to -1.
    Source            = source;
    Distances[source] = 0;
    Frontier.assign(1, { 0, source });
}

void GraphLevel_K::ClearFlood(CostSet set)
{
    Source = -1;
    Costs  = set;
    Distances.SetSize(Vertices.GetCount(), true);
    Before.SetSize(Vertices.GetCount(), true);
    std::fill(Distances.begin(), Distances.end(), Unreached);
    std::fill(Before.begin(), Before.end(), -1);
    Frontier.clear();
}

// Starts from several vertices at once, each with a cost already on it. The source stays -1, so a
// later StartFlood from a vertex begins anew.
void GraphLevel_K::FloodFrom(std::span<const Entry> entries, CostSet set)
{
    ClearFlood(set);
    for (const Entry& entry : entries) {
        Distances[entry.Vertex] = entry.Cost;
        Frontier.push_back({ entry.Cost, entry.Vertex });
    }
    // The entries come in any order; with std::greater the heap keeps the smallest distance in
    // front.
    std::make_heap(Frontier.begin(), Frontier.end(), std::greater());
}

float GraphLevel_K::FloodTo(int target)
{
    // Once the nearest open vertex is no nearer than the target, no way through it can be shorter,
    // provided that costs are not negative. An unreachable target lets the flood run until nothing
    // is open.
    while (!Frontier.empty() && Frontier.front().Distance < Distances[target])
        FloodUpTo(Frontier.front().Distance);
    return Distances[target];
}

void GraphLevel_K::FloodUpTo(float limit)
{
    const int set = static_cast<int>(Costs);
    while (!Frontier.empty() && Frontier.front().Distance <= limit) {
        const Open open = Frontier.front();
        std::pop_heap(Frontier.begin(), Frontier.end(), std::greater());
        Frontier.pop_back();
        // A vertex is pushed again for each shorter way instead of being moved in the heap. Pushed
        // at 7 and then at 5, it is handled at 5, and the entry of 7 is dropped here.
        if (open.Distance > Distances[open.Vertex])
            continue;  // a shorter way was found since
        for (const Neighbour& neighbour : Vertices[open.Vertex].Neighbours) {
            const float distance = open.Distance + neighbour.Costs[set];
            // Blocked vertices are never entered and stay Unreached. Only the target of a step is
            // checked, so a flood may still start on a blocked vertex.
            if (distance < Distances[neighbour.Vertex] && !Vertices[neighbour.Vertex].Flags.Has(VertexFlag::Blocked)) {
                Distances[neighbour.Vertex] = distance;
                Before[neighbour.Vertex]    = open.Vertex;
                Frontier.push_back({ distance, neighbour.Vertex });
                std::push_heap(Frontier.begin(), Frontier.end(), std::greater());
            }
        }
    }
}

float GraphLevel_K::GetDistance(int source, int target, CostSet set)
{
    // Leaves the flood in place, so AStar_K can read the known distances and the vertices before
    // each one afterwards.
    StartFlood(source, set);
    return FloodTo(target);
}
