#pragma once

#include "Scene/Object_K.h"

#include <span>
#include <vector>

class Bitmap_K;

/// A flat map of a region, seen from above and divided into cells. Cells have a height, so that rooms may lie one over
/// the other.
class SplineZone_K : public Object_K {
public:
    SplineZone_K() : Object_K(GeometryType::SplineZone) {}

    void Load(ReadCursor_K& cursor) override;
    void ReleaseData() override;
    void Prepare(DrawContext_K& context, ObjectDatas_K* datas) override {}

    /// Back to the start state of the level. The number of cells.
    virtual int ResetCells();

    /// Its edges as black lines: places are moved by the sphere's radius less its centre, then scaled.
    void DrawToBitmap(Bitmap_K& bitmap, const Vec4f& view, float scale) const;

    /// The cell under a position: among several, the nearest one above it. False outside all of them.
    bool FindCell(const Vec3f& position, int& cell) const;
    /// The cells under a box that hang together and hold all of it, seen from above. None when it reaches out of the zone.
    std::vector<uint16_t> FindEnclosingCells(const ColBox_K& box) const;

    struct Edge {
        uint16_t Vertex[2] = { 0, 0 };
    };
    enum CellFlag : uint16_t { SolidByDefault = 0x1, Solid = 0x2, SoundProof = 0x4 };
    struct Cell {
        float    Height     = 0;
        uint16_t EdgeCount  = 0;  ///< at most MaxEdges
        uint16_t FirstEdge  = 0;  ///< in the edge list
        uint16_t FirstLink  = 0;
        uint16_t Directions = 0;  ///< bit i: edge i is walked from its first vertex to its second
        uint16_t EdgeCodes  = 0;  ///< two bits for each of the first eight: leads to a neighbour, is an outer wall
        uint16_t Flags      = 0;
    };
    static_assert(sizeof(Cell) == 16);
    static constexpr int MaxEdges = 16;

    /// A way into a neighbouring cell.
    struct Link {
        float    X = 0, Z = 0;  ///< a point of the edge between them
        uint16_t Cell     = 0;
        uint16_t Reserved = 0;
    };
    static_assert(sizeof(Link) == 12);

    // Vertices of a cell's edge in the order in which the cell's outline is walked.
    const Vec3f& GetEdgeStart(const Cell& cell, int edge) const
    {
        return Vertices[EdgeOf(cell, edge).Vertex[IsForward(cell, edge) ? 0 : 1]];
    }
    const Vec3f& GetEdgeEnd(const Cell& cell, int edge) const { return Vertices[EdgeOf(cell, edge).Vertex[IsForward(cell, edge) ? 1 : 0]]; }
    bool         ContainsPoint(const Cell& cell, float x, float z) const { return Surround(GetEdges(cell), x, z); }
    /// All of the cell's outline.
    bool CellInBox(const Cell& cell, const ColBox_K& box) const;
    /// The ways that lead out of a cell.
    std::span<const Link> GetLinks(const Cell& cell) const;

    Vec4f                Rect;  ///< x, z of the smaller and of the larger corner
    DynArray_K<Vec3f>    Vertices;
    DynArray_K<Edge>     Edges;
    DynArray_K<Cell>     Cells;
    DynArray_K<uint16_t> EdgeList;  ///< each cell owns a run of it
    DynArray_K<Link>     Links;     ///< each cell owns a run of them

protected:
    /// Cells by squares of the ground.
    struct Grid {
        struct Square {
            uint16_t Count = 0;
            uint16_t First = 0;
        };
        float                MinX = 0, MinZ = 0, MaxX = 0, MaxZ = 0;
        int32_t              Columns = 0, Rows = 0;
        DynArray_K<Square>   Squares;
        DynArray_K<uint16_t> CellList;

        std::span<const uint16_t> GetSquareCells(float x, float z) const;
        /// Those of all squares under a rectangle, each once and in their order.
        std::vector<uint16_t> GetCellsInRect(const Vec2f& min, const Vec2f& max) const;
    };
    Grid CellGrid;

private:
    const Edge& EdgeOf(const Cell& cell, int edge) const { return Edges[EdgeList[cell.FirstEdge + edge]]; }
    static bool IsForward(const Cell& cell, int edge) { return (cell.Directions >> edge & 1) != 0; }
    void        LoadGrid(ReadCursor_K& cursor);
    bool        IsSound() const;

    // Outlines as edges in any order.
    using EdgeRun = std::span<const uint16_t>;
    EdgeRun               GetEdges(const Cell& cell) const { return { EdgeList.Data() + cell.FirstEdge, cell.EdgeCount }; }
    bool                  Surround(EdgeRun edges, float x, float z) const;
    bool                  HaveCornerIn(EdgeRun edges, std::span<const Vec2f> outline) const;
    bool                  Touches(const Cell& cell, std::span<const Vec2f> outline) const;
    bool                  CellsShareEdge(const Cell& a, const Cell& b) const;
    std::vector<uint16_t> TakeGroup(std::vector<uint16_t>& cells) const;
    std::vector<uint16_t> MergeCells(std::span<const uint16_t> group) const;
};
