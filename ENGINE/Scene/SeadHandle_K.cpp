#include "Scene/SeadHandle_K.h"

#include "Base/ReadCursor_K.h"

#include <utility>

namespace {

constexpr int MaxCellsAcross = 0x7FFF;  // a node keeps its cells as 16-bit numbers

}  // namespace

void SeadHandle_K::Init(int cellsX, int cellsZ, const Vec2f& min, const Vec2f& max)
{
    Min     = min;
    Max     = max;
    CellsX  = cellsX;
    CellsZ  = cellsZ;
    PerUnit = { static_cast<float>(cellsX) / (max.x - min.x), static_cast<float>(cellsZ) / (max.y - min.y) };

    Blocks.Clear();
    Blocks.SetSize(cellsX * cellsZ);
    FreeBlock = -1;
}

bool SeadHandle_K::Load(ReadCursor_K& cursor)
{
    const auto min = cursor.Read<Vec2f>(), max = cursor.Read<Vec2f>();
    cursor.Skip(sizeof(Vec2f));  // 1 / size
    const auto cellsX = cursor.Read<int32_t>(), cellsZ = cursor.Read<int32_t>();
    cursor.Skip(2 * sizeof(int32_t));  // the free entries

    constexpr size_t storedEntry = 20;
    const size_t     cells       = cursor.ReadCount(sizeof(int32_t));
    cursor.Skip(cells * sizeof(int32_t));
    cursor.Skip(cursor.ReadCount(storedEntry) * storedEntry);

    if (cellsX == 0 || cellsZ == 0)
        return !cursor.Failed();
    const bool valid = !cursor.Failed() && cellsX > 0 && cellsX <= MaxCellsAcross && cellsZ > 0 && cellsZ <= MaxCellsAcross
                    && static_cast<size_t>(cellsX * cellsZ) == cells && K_HasRoomFor(cells * sizeof(Block)) && min.x < max.x
                    && min.y < max.y && std::isfinite(max.x - min.x) && std::isfinite(max.y - min.y);
    if (valid)
        Init(cellsX, cellsZ, min, max);
    return valid;
}

CellRect SeadHandle_K::GetCellRange(const Vec2f& min, const Vec2f& max) const
{
    // Up to one cell below the lower edge still belongs to the first cells.
    const float x0 = (min.x - Min.x) * PerUnit.x, x1 = (max.x - Min.x) * PerUnit.x;
    const float z0 = (min.y - Min.y) * PerUnit.y, z1 = (max.y - Min.y) * PerUnit.y;
    const auto  cellsX = static_cast<float>(CellsX), cellsZ = static_cast<float>(CellsZ);
    if (!(x1 > -1 && z1 > -1 && x0 < cellsX && z0 < cellsZ))  // also when one of them is no number
        return {};

    const auto toCell = [](float value, float cells) { return static_cast<int16_t>(K_Clamp(value, 0, cells - 1)); };
    return { toCell(x0, cellsX), toCell(z0, cellsZ), static_cast<int16_t>(toCell(x1, cellsX) + 1),
             static_cast<int16_t>(toCell(z1, cellsZ) + 1) };
}

// ---- Filing ------------------------------------------------------------------------------------------

template <class Work>
void SeadHandle_K::ForEachCell(const CellRect& cells, Work&& work) const
{
    for (int z = cells.MinZ; z < cells.MaxZ; ++z)
        for (int x = cells.MinX; x < cells.MaxX; ++x)
            work(z * CellsX + x);
}

/// Where the cell has the node; null looks for the first free place. The last block and Size when there is none.
SeadHandle_K::Place SeadHandle_K::Find(int32_t cell, const Node_K* node) const
{
    for (int32_t i = cell;; i = Blocks[i].Next) {
        for (int k = 0; k < Block::Size; ++k)
            if (Blocks[i].Nodes[k] == node)
                return { i, k };
        if (Blocks[i].Next < 0)
            return { i, Block::Size };
    }
}

int32_t SeadHandle_K::TakeFreeBlock()
{
    if (FreeBlock < 0) {  // growing copies all cells: a node as large as the world must not do that a thousand times
        const int first = Blocks.GetCount();
        Blocks.SetSize(first + first / 4 + 64);
        for (int i = Blocks.GetCount() - 1; i >= first; --i)
            Blocks[i].Next = std::exchange(FreeBlock, i);
    }
    const int32_t block = FreeBlock;
    FreeBlock           = std::exchange(Blocks[block].Next, -1);
    return block;
}

void SeadHandle_K::InsertInCell(int32_t cell, Node_K& node)
{
    Place place = Find(cell, nullptr);
    if (place.Index == Block::Size) {
        const int32_t block      = TakeFreeBlock();
        Blocks[place.Block].Next = block;
        place                    = { block, 0 };
    }
    Blocks[place.Block].Nodes[place.Index]   = &node;
    Blocks[place.Block].Circles[place.Index] = GroundCircle(node.BSphere);
}

void SeadHandle_K::RemoveFromCell(int32_t cell, const Node_K& node)
{
    const Place hole = Find(cell, &node);
    if (hole.Index == Block::Size)
        return;

    // The last node of the cell fills the hole.
    int32_t before = -1, last = hole.Block;
    while (Blocks[last].Next >= 0) {
        before = last;
        last   = Blocks[last].Next;
    }
    int end = Block::Size - 1;
    while (!Blocks[last].Nodes[end])
        --end;
    Blocks[hole.Block].Nodes[hole.Index]   = Blocks[last].Nodes[end];
    Blocks[hole.Block].Circles[hole.Index] = Blocks[last].Circles[end];
    Blocks[last].Nodes[end]                = nullptr;

    if (end == 0 && last != cell) {
        if (before < 0)  // the hole was in the last block: look for the one before it from the beginning
            for (before = cell; Blocks[before].Next != last;)
                before = Blocks[before].Next;
        Blocks[before].Next = -1;
        Blocks[last].Next   = FreeBlock;
        FreeBlock           = last;
    }
}

void SeadHandle_K::Remove(Node_K& node, CellRect& cells)
{
    ForEachCell(cells, [&](int32_t cell) { RemoveFromCell(cell, node); });
    cells                = {};
    node.VisibilityIndex = 0;
}

void SeadHandle_K::Update(Node_K& node, CellRect& cells)
{
    const Vec4f& sphere = node.BSphere;
    if (!(sphere.w > 0))
        return;
    node.VisibilityIndex = 0;

    const CellRect range = GetCellRange({ sphere.x - sphere.w, sphere.z - sphere.w }, { sphere.x + sphere.w, sphere.z + sphere.w });
    if (range == cells || range.MinX < 0) {  // a node that leaves the rectangle stays filed where it left
        ForEachCell(cells, [&](int32_t cell) {
            const Place place                        = Find(cell, &node);
            Blocks[place.Block].Circles[place.Index] = GroundCircle(sphere);
        });
        return;
    }
    Remove(node, cells);
    cells = range;
    ForEachCell(cells, [&](int32_t cell) { InsertInCell(cell, node); });
}
