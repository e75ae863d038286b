#pragma once

#include "Collision/PatchGrid.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"

/// Ground given by heights, that things collide with. It isn't drawn: what is seen there are surfaces and meshes.
/// One lies under its whole world, so that it works in world space and carries its own node.
class HField_K : public Object_K {
public:
    /// The first one also makes the cache that all share.
    HField_K();
    ~HField_K() override { LeaveCaches(); }

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void ReleaseData() override;
    bool MarkUsed() override;

    Node_K* GetOwnNode() override { return &OwnNode; }

    // The masks don't matter: a height field has no surface flags. Its hits have the kind HeightField; contacts and
    // triangles carry what the query asked for.

    bool QueryRay(Node_K& node, ObjectDatas_K* datas, const Segment& ray, CollisionHit_K& hit, CollisionMask include,
                  CollisionMask exclude) override;
    bool QuerySphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include,
                     CollisionMask exclude) override;
    int  CollectTriangles(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, DynArray_K<QueryFace>& faces, CollisionMask include,
                          CollisionMask exclude) override;

    /// Another cell needed the entry more.
    void ForgetCacheEntry(uint32_t cell) { Cells[cell].CacheEntry = NoCacheEntry; }

    /// As stored.
    struct GridHeader {
        uint32_t Reserved;
        float    BlockSize;  ///< of a cell's side
        uint32_t Reserved2[11];
        int32_t  Subdivision;              ///< a cell has 1, 2, 4 or 8 quads along each side
        int32_t  OriginRow, OriginColumn;  ///< the cell whose middle is the origin
        int32_t  Rows, Columns;
    };
    struct CellRange {
        int FirstColumn, FirstRow, EndColumn, EndRow;
    };

    /// Cells of equal size, rows along z. There may be several, one over the other.
    struct HFieldGrid {
        GridHeader              Header;
        int                     FirstCell = 0;  ///< of the field's cells; row by row
        LinkArray<BaseObject_K> Links;          ///< kept with the field

        int GetQuads() const { return 1 << Header.Subdivision; }
        /// Those that a rectangle seen from above touches.
        CellRange GetCellRange(const Vec2f& min, const Vec2f& max) const;
    };

    DynArray_K<HFieldGrid, 4> Grids;

private:
    static constexpr uint16_t NoCacheEntry = 0xFFFF;

    struct Cell {
        Vec4f    BSphere;
        int32_t  FirstHeight = -1;  ///< of its lattice; -1: there is no ground
        uint16_t CacheEntry  = NoCacheEntry;
    };
    struct HFieldBlock;

    bool LoadGrid(ReadCursor_K& cursor, HFieldGrid& grid);
    void LeaveCaches();
    template <class Visit>
    void      VisitCells(const Vec2f& min, const Vec2f& max, Visit&& visit);
    PatchGrid GetCellGrid(const HFieldGrid& grid, int row, int column);
    int       CollectCellTriangles(const HFieldGrid& grid, int row, int column, const Vec4f& sphere, DynArray_K<QueryFace>& faces,
                                   uint32_t flags);

    Node_K            OwnNode;
    DynArray_K<Cell>  Cells;
    DynArray_K<float> Heights;
};
