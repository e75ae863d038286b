/*
 * Answers ray, sphere and triangle queries against ground stored as heights on grids of square
 * cells. Loading puts the cells and heights of all grids into two arrays, where a cell finds its
 * lattice by an index. A query takes the rectangle it covers seen from above, walks the cells with
 * ground there and gets their points from GetCellGrid, which builds them in a cache shared by the
 * fields if they aren't there yet. Triangles go through a second cache, keyed by field and cell.
 * Both caches are left before the arrays are cleared.
 */
#include "Scene/Geometry/HField_K.h"

#include "Base/ReadCursor_K.h"
#include "Collision/ColTriangleCache_K.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/HFieldCellCache.h"
#include "Collision/QueryShapes.h"
#include "Collision/Sphere.h"
#include "Kernel/Globals_K.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int MaxSubdivision = 3;
// GetCellGrid lays a patch over the items of one cache entry, so an entry must hold the finest
// cell, 8 by 8 quads.
static_assert(PatchGrid::SizeOf(1 << MaxSubdivision) == HFieldCellCache::PointsPerEntry);

struct HFieldBlockRef {
    uint32_t Block;  ///< counted from 1; 0: none
    uint32_t Reserved;
    uint16_t CacheEntry, Reserved2;
};
static_assert(sizeof(HFieldBlockRef) == 12);

}  // namespace

// A block has room for the finest cell, 9 * 9 = 81 heights. Coarser grids use only the first
// points * points of them.
struct HField_K::HFieldBlock {
    float    Heights[81];  ///< row by row
    uint32_t Reserved[3];
};

HField_K::HField_K() : Object_K(GeometryType::HeightField)
{
    OwnNode.Object = this;
    if (!gData.HFieldCache)
        gData.HFieldCache = new HFieldCellCache;
}

// ---- Loading -----------------------------------------------------------------------------------------

void HField_K::Load(ReadCursor_K& cursor)
{
    static_assert(sizeof(GridHeader) == 72 && sizeof(HFieldBlock) == 336);
    constexpr size_t smallestGrid = 92;

    ReleaseData();
    Grids.LoadCount(cursor, smallestGrid);
    for (HFieldGrid& grid : Grids)
        if (!LoadGrid(cursor, grid))
            return cursor.Fail();
}

/// False when the cells don't fit together.
bool HField_K::LoadGrid(ReadCursor_K& cursor, HFieldGrid& grid)
{
    grid.Header    = cursor.Read<GridHeader>();
    grid.FirstCell = Cells.GetCount();
    DynArray_K<HFieldBlock>    blocks;
    DynArray_K<HFieldBlockRef> cells;
    blocks.Load(cursor);
    cells.Load(cursor);

    const GridHeader& header   = grid.Header;
    // Multiplied in 64 bits, since 65536 rows of 65536 columns would wrap to 0 in 32. Two negative
    // counts give a positive product, so the signs are checked as well.
    const int64_t     expected = int64_t{ header.Rows } * header.Columns;
    if (header.Subdivision < 0 || header.Subdivision > MaxSubdivision || header.Rows < 0 || header.Columns < 0
        || expected != cells.GetCount() || !(header.BlockSize > 0 && std::isfinite(header.BlockSize)))
        return false;

    // Subdivision 2 gives 4 quads and 5 points a side, thus 25 heights a block. A cell that refers
    // to block 3 then starts 50 after firstHeight, as blocks are counted from 1.
    const int points = grid.GetQuads() + 1, firstHeight = Heights.GetCount();
    Heights.SetSize(firstHeight + blocks.GetCount() * points * points);
    for (int i = 0; i < blocks.GetCount(); ++i)
        std::copy_n(blocks[i].Heights, points * points, &Heights[firstHeight + i * points * points]);
    Cells.SetSize(grid.FirstCell + cells.GetCount());
    for (int i = 0; i < cells.GetCount(); ++i) {
        Cell& cell   = Cells[grid.FirstCell + i];
        cell.BSphere = cursor.Read<Vec4f>();
        if (cells[i].Block > static_cast<uint32_t>(blocks.GetCount()))
            return false;
        // Block 0 leaves FirstHeight at -1, by which VisitCells knows to skip the cell.
        if (cells[i].Block != 0)
            cell.FirstHeight = firstHeight + static_cast<int>(cells[i].Block - 1) * points * points;
    }

    constexpr int moreLinks = 2;
    // The stored count leaves out two links that are there in any case.
    grid.Links.SetSize(static_cast<int>(cursor.ReadCount(sizeof(Name_K))) + moreLinks);
    for (LinkTo<BaseObject_K>& link : grid.Links)
        link.Load(cursor);
    return true;
}

void HField_K::PostLoad1()
{
    Object_K::PostLoad1();
    for (HFieldGrid& grid : Grids)
        grid.Links.Resolve(*this);
}

bool HField_K::MarkUsed()
{
    if (!Object_K::MarkUsed())
        return false;
    for (const HFieldGrid& grid : Grids)
        grid.Links.MarkUsed();
    return true;
}

void HField_K::ReleaseData()
{
    LeaveCaches();
    Grids.Clear();
    Cells.Clear();
    Heights.Clear();
}

// Runs from the destructor too, at a time when either cache may not exist.
void HField_K::LeaveCaches()
{
    if (gData.HFieldCache)
        gData.HFieldCache->Leave(*this);
    if (gData.ColTriangleCache)
        gData.ColTriangleCache->Forget(GetHandle().GetWord());
}

// ---- Cells -------------------------------------------------------------------------------------------

HField_K::CellRange HField_K::HFieldGrid::GetCellRange(const Vec2f& min, const Vec2f& max) const
{
    // The middle of a cell is a whole number, so that it reaches half a number to both sides.
    const auto first = [&](float place, int origin, int count) {
        // With cells of 10 and origin column 2, column 2 reaches from -5 to 5. A rectangle from -4
        // to 6 gives first = floor(-0.4 + 2.5) = 2 and end = floor(0.6 + 3.5) = 4, so columns 2
        // and 3. Clamping comes before the cast, which couldn't take a huge number; a rectangle
        // beside the grid gets an empty range, as both ends are clamped to the same value.
        return static_cast<int>(
            K_Clamp(std::floor(place / Header.BlockSize + static_cast<float>(origin) + 0.5f), 0, static_cast<float>(count)));
    };
    const auto end = [&](float place, int origin, int count) {
        return static_cast<int>(
            K_Clamp(std::floor(place / Header.BlockSize + static_cast<float>(origin) + 1.5f), 0, static_cast<float>(count)));
    };
    return { first(min.x, Header.OriginColumn, Header.Columns), first(min.y, Header.OriginRow, Header.Rows),
             end(max.x, Header.OriginColumn, Header.Columns), end(max.y, Header.OriginRow, Header.Rows) };
}

/// Calls visit(grid, row, column, sphere) for the cells with ground over which a rectangle lies, until it answers false.
template <class Visit>
void HField_K::VisitCells(const Vec2f& min, const Vec2f& max, Visit&& visit)
{
    for (const HFieldGrid& grid : Grids) {
        const CellRange range = grid.GetCellRange(min, max);
        for (int row = range.FirstRow; row < range.EndRow; ++row)
            for (int column = range.FirstColumn; column < range.EndColumn; ++column) {
                const Cell& cell = Cells[grid.FirstCell + row * grid.Header.Columns + column];
                // Leaves the whole walk, not just this grid, once the visitor has had enough.
                if (cell.FirstHeight >= 0 && !visit(grid, row, column, cell.BSphere))
                    return;
            }
    }
}

// The patch lies in the shared cache. Use it before asking for another cell, which may take over
// the entry.
PatchGrid HField_K::GetCellGrid(const HFieldGrid& grid, int row, int column)
{
    HFieldCellCache& cache = *gData.HFieldCache;
    const int        index = grid.FirstCell + row * grid.Header.Columns + column;
    Cell&            cell  = Cells[index];
    const bool       isNew = cell.CacheEntry == NoCacheEntry;
    if (isNew)
        cell.CacheEntry = cache.TakeLeastRecent(*this, static_cast<uint32_t>(index));
    cache.Touch(cell.CacheEntry);
    const int quads = grid.GetQuads();
    PatchGrid shape(cache.GetItems(cell.CacheEntry), quads);
    if (!isNew)
        return shape;

    const float size = grid.Header.BlockSize, step = size / static_cast<float>(quads);
    // The corner is half a cell before the middle: with cells of 10 and origin column 2, column 3
    // starts at (1 - 0.5) * 10 = 5. This must agree with GetCellRange, or queries would visit the
    // wrong cells.
    const float left = (static_cast<float>(column - grid.Header.OriginColumn) - 0.5f) * size;
    const float near = (static_cast<float>(row - grid.Header.OriginRow) - 0.5f) * size;
    for (int z = 0; z <= quads; ++z)
        for (int x = 0; x <= quads; ++x)
            shape.SetPoint(z, x,
                           { left + step * static_cast<float>(x), Heights[cell.FirstHeight + z * (quads + 1) + x],
                             near + step * static_cast<float>(z) });
    shape.Prepare();
    return shape;
}

// ---- Queries -----------------------------------------------------------------------------------------

bool HField_K::QueryRay(Node_K& node, ObjectDatas_K*, const Segment& ray, CollisionHit_K& hit, CollisionMask, CollisionMask)
{
    const Vec3f end = ray.GetEnd(), min = Vec3f::Min(ray.Origin, end), max = Vec3f::Max(ray.Origin, end);
    ShapeHit_K  nearest;
    bool        isHit = false;
    VisitCells({ min.x, min.z }, { max.x, max.z }, [&](const HFieldGrid& grid, int row, int column, const Vec4f& sphere) {
        // The cell is tested before isHit is looked at; the other way round, the first hit would
        // keep later cells from being tested, though one may be nearer. The sphere test comes
        // first because it saves building a patch.
        isHit = (Sphere::IntersectsSegment(ray, sphere) && GetCellGrid(grid, row, column).IntersectRay(ray, nearest)) || isHit;
        return true;
    });
    // A hit that the caller already has stays untouched unless this one beats it.
    if (!isHit || !hit.IsBeatenBy(nearest.Distance))
        return false;
    hit.Clear();
    hit.Point    = nearest.Point;
    hit.Normal   = nearest.Normal;
    hit.Distance = nearest.Distance;
    hit.Kind     = HitKind::HeightField;
    hit.Node     = &node;
    hit.Object   = this;
    hit.Found    = true;
    return true;
}

bool HField_K::QuerySphere(Node_K&, ObjectDatas_K*, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include, CollisionMask)
{
    const int first = contacts.GetCount();
    VisitCells({ sphere.x - sphere.w, sphere.z - sphere.w }, { sphere.x + sphere.w, sphere.z + sphere.w },
               [&](const HFieldGrid& grid, int row, int column, const Vec4f&) {
                   GetCellGrid(grid, row, column).AddContacts(sphere, contacts, include.Surface, include.Kinds);
                   // The list may come with contacts of other objects, so the count is compared
                   // with first, not with 0. AnyHit ends the walk at the first cell that adds one.
                   return !(include.Kinds & CollisionMask::AnyHit) || contacts.GetCount() == first;
               });
    return contacts.ToWorld(first, OwnNode);
}

int HField_K::CollectTriangles(Node_K&, ObjectDatas_K*, const Vec4f& sphere, DynArray_K<QueryFace>& faces, CollisionMask include,
                               CollisionMask)
{
    int count = 0;
    VisitCells({ sphere.x - sphere.w, sphere.z - sphere.w }, { sphere.x + sphere.w, sphere.z + sphere.w },
               [&](const HFieldGrid& grid, int row, int column, const Vec4f& around) {
                   if (Sphere::Intersects(sphere, around))
                       count += CollectCellTriangles(grid, row, column, sphere, faces, include.Surface);
                   return true;
               });
    return count;
}

int HField_K::CollectCellTriangles(const HFieldGrid& grid, int row, int column, const Vec4f& sphere, DynArray_K<QueryFace>& faces,
                                   uint32_t flags)
{
    ColTriangleCache_K&           cache = *gData.ColTriangleCache;
    // The index counts through all grids of the field, so cells lying one over the other get
    // different keys.
    const ColTriangleCache_K::Key key{ GetHandle().GetWord(), static_cast<uint32_t>(grid.FirstCell + row * grid.Header.Columns + column) };
    const Mat4x4&                 world  = OwnNode.GetWorldMatrix();
    ColTriangleCache_K::Record*   record = cache.Find(key, world);
    if (!record) {
        const PatchGrid shape = GetCellGrid(grid, row, column);
        const int       quads = shape.GetQuads();
        // Room for two triangles a quad, 128 at 8 quads a side; the loops below fill exactly that
        // many.
        record                = &cache.Insert(key, world, 2 * quads * quads);
        int next              = record->First;
        for (int z = 0; z < quads; ++z)
            for (int x = 0; x < quads; ++x) {
                // Both triangles share the edge from right to far, and their corners run in the
                // same sense, so they face the same side.
                const Vec3f right = shape.GetPoint(z, x + 1), far = shape.GetPoint(z + 1, x);
                next = cache.Fill(next, shape.GetPoint(z, x), far, right);
                next = cache.Fill(next, right, far, shape.GetPoint(z + 1, x + 1));
            }
    }
    return cache.CollectTouching(*record, sphere, faces, flags, OwnNode);
}
