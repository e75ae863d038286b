/*
 * Samples a height function over a grid of square cells and writes the result as one record. A
 * single pass, row by row, fills separate blocks for heights, cell entries and bounding spheres.
 * The record is put together only afterwards, because its head needs the bounds of the whole field
 * and the number of height blocks comes before the blocks.
 */
#include "Writer/HField.h"

#include <array>
#include <vector>

namespace writer {

Record& AddHField(BigFile& file, std::string_view name, const HField& field)
{
    constexpr uint32_t fieldFlags = 0xFFE30;
    constexpr uint16_t fieldType  = 20;
    constexpr int      quads      = 8;

    Block    blocks, cells, spheres;
    Bounds   whole;
    uint32_t blockCount = 0;
    for (int row = 0; row < field.Rows; ++row)
        for (int column = 0; column < field.Columns; ++column) {
            // The origin cell lies around the world's origin: with a CellSize of 8, it reaches
            // from -4 to 4.
            const float left      = (static_cast<float>(column - field.OriginColumn) - 0.5f) * field.CellSize;
            const float near      = (static_cast<float>(row - field.OriginRow) - 0.5f) * field.CellSize;
            const bool  hasGround = field.HasGround(column, row);
            Bounds      room;
            // Eight quads need nine samples each way, so a block has 81 heights, and neighbouring
            // cells both store those of their shared edge.
            for (int z = 0; z <= quads && hasGround; ++z)
                for (int x = 0; x <= quads; ++x) {
                    Vec3f point{ left + field.CellSize * static_cast<float>(x) / quads, 0,
                                 near + field.CellSize * static_cast<float>(z) / quads };
                    point.y = field.Height(point.x, point.z);
                    blocks.Add(point.y);
                    room.Add(point);
                    whole.Add(point);
                }
            if (hasGround) {
                blocks.AddBytes(std::array<std::byte, 12>{});
                ++blockCount;
            }
            // The count has already gone up for this cell, so blocks are numbered from 1 and 0
            // marks a cell without ground.
            cells.Add(hasGround ? blockCount : 0).Add(uint32_t{ 0 }).Add(uint16_t{ 0xFFFF }).Add(uint16_t{ 0 });
            const Vec3f centre = room.GetCentre();
            spheres.AddRecord<16>(Vec4f{ centre.x, centre.y, centre.z, room.GetHalfSize().GetNorm() });
        }

    Record& record = file.Add("HField_K", name);
    AddObjectHead(record, { 0, whole, 0, fieldFlags, fieldType });
    Block& data = record.Data;
    data.Add(uint32_t{ 1 });
    data.Add(uint32_t{ 0 }).Add(field.CellSize).AddBytes(std::array<std::byte, 44>{});
    data.Add(int32_t{ 3 }).Add(field.OriginRow).Add(field.OriginColumn).Add(field.Rows).Add(field.Columns);
    data.Add(blockCount).AddBytes(blocks.Bytes);
    // One count serves cells and spheres: each cell adds one of both, even without ground.
    data.Add(static_cast<uint32_t>(field.Rows * field.Columns)).AddBytes(cells.Bytes).AddBytes(spheres.Bytes);
    data.Add(uint32_t{ 0 }).Add(Name_K{ 0 }).Add(Name_K{ 0 });  // links
    return record;
}

}  // namespace writer
