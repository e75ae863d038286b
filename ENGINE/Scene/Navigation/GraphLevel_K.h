#pragma once

#include "Base/DynArray_K.h"
#include "Base/FlagSet.h"
#include "Base/Maths_K.h"

#include <cstdint>
#include <span>
#include <vector>

enum class VertexFlag : uint32_t {
    Blocked      = 0x1,  ///< no way leads through it
    NeverBlocked = 0x2,
};

enum class EdgeFlag : uint32_t {
    Sheltered = 0x1,  ///< who isn't to be seen makes a detour for it
};

/// Every way costs its own price; most searches use the first set.
enum class CostSet : uint8_t { Ordinary = 0, Other = 1 };

/// One storey of a navigation graph: places, the ways between them, and how far each place is from another.
///
/// Vertices are known by their number; -1 stands for none. Distances are computed outwards from a source, only as far
/// as they are asked for, and kept until the source changes or a flag or cost does.
class GraphLevel_K {
public:
    static constexpr float Unreached     = 1e10f;
    static constexpr int   MaxNeighbours = 255;

    struct Neighbour {
        int   Vertex   = -1;
        int   Edge     = -1;
        float Costs[2] = { 1, 1 };
    };
    struct Vertex {
        Vec3f                    Position;
        FlagSet<VertexFlag>      Flags;
        FlagSet<VertexFlag>      SavedFlags;  ///< come back when the world begins again
        int16_t                  Id = -1;
        DynArray_K<Neighbour, 4> Neighbours;
        DynArray_K<int, 4>       Sources;  ///< vertices that have this one as a neighbour, in the order of the edges
    };
    /// Where one comes into the graph, and what it costs to get there.
    struct Entry {
        int   Vertex = -1;
        float Cost   = 0;
    };
    struct Edge {
        int      A     = -1;
        int      B     = -1;
        uint32_t Word  = 0;  ///< kept for tools
        uint32_t Flags = 0;  ///< see EdgeFlag
    };

    /// False when the data can't be a level.
    bool Load(ReadCursor_K& cursor);

    // ---- Building ------------------------------------------------------------------------------------

    int AddVertex(const Vec3f& position);
    /// False when there is such a way already, in either direction, or a vertex has no room for it.
    bool AddEdge(int a, int b, bool bothWays);
    void SetCost(int from, int to, CostSet set, float cost);
    void ResetCosts();
    /// Looks up near vertices by square cells from now on. After the last vertex.
    void BuildGrid(int cellsPerSide);

    // ---- Looking up ------------------------------------------------------------------------------------

    int           GetVertexCount() const { return Vertices.GetCount(); }
    const Vertex& GetVertex(int vertex) const { return Vertices[vertex]; }
    int           GetEdgeCount() const { return Edges.GetCount(); }
    const Edge&   GetEdge(int edge) const { return Edges[edge]; }
    int           FindEdge(int a, int b) const;  ///< in either direction
    /// What it costs to go to a neighbour; 0 when it isn't one.
    float GetCost(int from, int to, CostSet set = CostSet::Ordinary) const;

    /// The nearest vertex that isn't blocked, if there is one. -1 only in an empty level.
    int FindNearestVertex(const Vec3f& position) const;
    int RandomVertex() const;
    /// Is there a way of at most so many steps?
    bool IsWithinSteps(int from, int to, int steps) const;

    // ---- Flags -------------------------------------------------------------------------------------------

    /// With `save` they outlast the next beginning.
    void SetFlags(int vertex, FlagSet<VertexFlag> flags, bool save);
    void ClearFlags(int vertex, FlagSet<VertexFlag> flags, bool save);
    void SetFlagsAll(FlagSet<VertexFlag> flags);  ///< saved, as the next
    void ClearFlagsAll(FlagSet<VertexFlag> flags);
    void RestoreFlags();

    // ---- Distances -----------------------------------------------------------------------------------------

    /// Cheapest way from the source, Unreached when there is none.
    float GetDistance(int source, int target, CostSet set = CostSet::Ordinary);
    /// Makes sure that every distance up to a limit is known; of the source that was asked for last.
    void FloodUpTo(float limit);
    /// From now on distances are those from whichever entry is the best one for each vertex ...
    void FloodFrom(std::span<const Entry> entries, CostSet set = CostSet::Ordinary);
    /// ... and known only when they have been asked for. Unreached when no way leads there.
    float FloodTo(int target);
    /// As far as it is known by now; too high for what lies beyond the last limit.
    float GetKnownDistance(int vertex) const { return Distances[vertex]; }
    /// The vertex before this one on a cheapest way from the source; -1 for the source and for what isn't reached.
    int GetVertexBefore(int vertex) const { return Before[vertex]; }

private:
    struct Open {
        float       Distance;
        int         Vertex;
        friend bool operator>(Open a, Open b) { return a.Distance > b.Distance; }
    };

    // Parts of Load, into arrays of the right size.
    bool LoadVertices(ReadCursor_K& cursor);
    bool LoadEdges(ReadCursor_K& cursor);
    bool LoadGrid(ReadCursor_K& cursor, uint32_t dim);

    bool                      IsVertex(int vertex) const { return vertex >= 0 && vertex < Vertices.GetCount(); }
    void                      CollectSources();
    void                      StartFlood(int source, CostSet set);
    void                      ClearFlood(CostSet set);
    void                      ForgetDistances() { Source = -1; }
    const DynArray_K<int, 4>* FindCell(const Vec3f& position) const;
    template <class Numbers>
    int FindNearestOf(const Numbers& vertices, const Vec3f& position) const;

    DynArray_K<Vertex, 64> Vertices;
    DynArray_K<Edge, 64>   Edges;

    Vec3f                          BoundsMin, BoundsMax;
    int                            GridDim = 0;  ///< cells per side; 0: no grid
    DynArray_K<DynArray_K<int, 4>> Cells;        ///< x * GridDim + z

    DynArray_K<float> Distances;
    DynArray_K<int>   Before;
    std::vector<Open> Frontier;  ///< a heap, the nearest first
    int               Source = -1;
    CostSet           Costs  = CostSet::Ordinary;
};
