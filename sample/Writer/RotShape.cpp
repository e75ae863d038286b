/*
 * Writes a set of upright pictures as two records: shared data with the flags, places and spots,
 * and the object itself with sizes and materials. The object refers to the shared data by the hash
 * of its name. Values are stored as parallel lists, one whole list after another, so every loop
 * must run over the shapes in the same order.
 */
#include "Writer/RotShape.h"

#include <algorithm>

namespace writer {

Record& AddRotShape(BigFile& file, std::string_view name, const RotShape& shapes)
{
    constexpr uint32_t shapeFlags = 0xFFE30, drawsItself = 0x100;
    constexpr uint16_t shapeType = 4, hasSpot = 0x20;
    const std::string  dataName = std::string(name) + "_DATA";
    const auto         count    = static_cast<uint32_t>(shapes.Shapes.size());

    std::vector<std::string> materials;
    Bounds                   room;
    for (const RotShape::Shape& shape : shapes.Shapes) {
        // Each material is kept once, in order of first use, and shapes refer to it by index: A,
        // B, A gives the list A, B and the indices 0, 1, 0.
        if (std::find(materials.begin(), materials.end(), shape.Material) == materials.end())
            materials.push_back(shape.Material);
        // A picture may turn any way about its upright axis, so half its width counts along both x
        // and z.
        const float side = shape.Width / 2;
        room.Add(shape.Place - Vec3f{ side, 0, side });
        room.Add(shape.Place + Vec3f{ side, shape.Height, side });
    }

    Record&    datas = file.Add("RotShapeData_K", dataName);
    const bool hasSpots =
        std::any_of(shapes.Shapes.begin(), shapes.Shapes.end(), [](const RotShape::Shape& shape) { return shape.Spot > 0; });
    // One shape with a spot is enough to set the flag for the whole set.
    AddObjectDatas(datas, hasSpots ? drawsItself : 0);
    datas.Data.Add(count);
    for (const RotShape::Shape& shape : shapes.Shapes)
        datas.Data.Add(shape.Spot > 0 ? hasSpot : uint16_t{ 0 });
    for (const RotShape::Shape& shape : shapes.Shapes)
        datas.Data.AddRecord<12>(shape.Place).AddRecord<12>(K_UpAxis).Add(shape.Spot);

    Record& record = file.Add("RotShape_K", name);
    AddObjectHead(record, { K_NameCrc(dataName), room, shapes.FarFadeStart, shapeFlags, shapeType });
    Block& data = record.Data;
    data.Add(count);
    for (const RotShape::Shape& shape : shapes.Shapes)
        data.AddRecord<12>(shape.Place);
    data.Add(uint32_t{ 0 }).Add(uint32_t{ 0 }).Add(uint32_t{ 0 });  // records and groups of points
    data.Add(count);
    // The search always succeeds, because the first loop entered every material.
    for (const RotShape::Shape& shape : shapes.Shapes)
        data.Add(static_cast<uint32_t>(std::find(materials.begin(), materials.end(), shape.Material) - materials.begin()));
    // Two opposite corners for each shape, relative to its place: width 2 and height 3 give (1, 3,
    // 0) and (-1, 0, 0).
    data.Add(2 * count);
    for (const RotShape::Shape& shape : shapes.Shapes)
        data.AddRecord<12>(Vec3f{ shape.Width / 2, shape.Height, 0 }).AddRecord<12>(Vec3f{ -shape.Width / 2, 0, 0 });
    data.Add(uint32_t{ 0 });  // pairs
    data.Add(static_cast<uint32_t>(materials.size()));
    for (const std::string& material : materials)
        data.AddName(material);
    data.Add(shapes.NearFade).Add(static_cast<uint16_t>(shapes.IsOriented));
    return record;
}

}  // namespace writer
