/*
 * Writes worlds, parts of worlds and libraries as records that refer to each other by names or
 * their checksums. Trees are flattened: AddNode makes one record for each node, links it to
 * father, neighbours and first son, and hands the combined transform down to the sons. AddWorld
 * and AddSubWorld write the nodes first and then a record that names the top of each tree, with
 * helpers for name lists, grids and outlines.
 */
#include "Writer/World.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace writer {

namespace {

Name_K IdOf(const std::string& name)
{
    return name.empty() ? 0 : K_NameCrc(name);
}

/// A node's place in the tree, as its neighbours know it.
struct Place {
    // A root keeps these defaults: 0 stands for no neighbour, and the transform must be one that
    // changes nothing.
    Name_K Father = 0, Previous = 0, Next = 0;
    Mat4x4 World;  ///< of the father
    Quat   Rotation;
    float  Scale = 1;
};

void AddRotationRows(Block& block, const Mat4x4& matrix)
{
    for (int row = 0; row < 3; ++row)
        block.AddRecord<16>(Vec4f{ matrix.m[row][0], matrix.m[row][1], matrix.m[row][2], 0 });
}

void AddNode(BigFile& file, const Node& node, const Place& place)
{
    const Mat4x4 local    = Mat4x4::FromTRUniform(node.Position, node.Rotation, node.Scale);
    // Matrices multiply with the father on the right, quaternions with the father on the left;
    // don't bring them into line. Scales multiply: 0.5 under a father of 2 ends at 1.
    const Mat4x4 world    = local * place.World;
    const Quat   rotation = place.Rotation * node.Rotation;
    const float  scale    = place.Scale * node.Scale;
    const Mat4x4 turned   = rotation.ToMat4x4();

    Record& record = file.Add("Node_K", node.Name);
    // The links use checksums of Name, so an OwnName that several nodes share does not mix them
    // up.
    if (!node.OwnName.empty())
        record.SetObjectName(node.OwnName);
    Block& data = record.Data;
    // Only the first son is named here; the others are reached through the Next of the one before.
    data.Add(place.Father).Add(node.Sons.empty() ? Name_K{ 0 } : K_NameCrc(node.Sons.front().Name));
    data.Add(place.Previous).Add(place.Next);
    data.Add(IdOf(node.Object)).Add(node.UserDefine.empty() ? Name_K{ 0 } : K_NameCrc(node.Name + "_DEFINE"));
    data.Add(Name_K{ 0 }).Add(Name_K{ 0 });

    data.AddRecord<64>(world.InvertAffine());
    AddRotationRows(data, turned);
    AddRotationRows(data, turned.Transpose());
    data.AddRecord<16>(rotation).AddRecord<12>(node.Position).Add(node.Flags);
    // The product of the scales down to this node must not be 0, since its inverse is stored.
    data.AddRecord<16>(node.Rotation).Add(node.Scale).Add(scale).Add(1 / scale).Add(uint32_t{ 0 });
    data.AddRecord<16>(node.Color).AddRecord<16>(Vec4f{ 0, 0, 0, -1 });
    for (int i = 0; i < 8; ++i)
        data.Add(int16_t{ -1 });  // cells: the grids file the node when the world is loaded
    data.AddRecord<64>(world);
    data.Add(int32_t{ -1 }).Add(int32_t{ -1 }).Add(int16_t{ -1 }).Add(uint32_t{ 0 }).Add(uint32_t{ 0 });

    if (!node.UserDefine.empty())
        file.Add("UserDefine_K", node.Name + "_DEFINE").Data.AddText(node.UserDefine);

    // Among sons A, B and C, B gets previous A and next C, A has previous 0 and C next 0. The
    // record above is finished before these records are added.
    for (size_t i = 0; i < node.Sons.size(); ++i) {
        const Name_K previous = i > 0 ? K_NameCrc(node.Sons[i - 1].Name) : 0;
        const Name_K next     = i + 1 < node.Sons.size() ? K_NameCrc(node.Sons[i + 1].Name) : 0;
        AddNode(file, node.Sons[i], { K_NameCrc(node.Name), previous, next, world, rotation, scale });
    }
}

void AddNames(Block& block, const std::vector<std::string>& names)
{
    block.Add(static_cast<uint32_t>(names.size()));
    for (const std::string& name : names)
        block.AddName(name);
}

/// An empty grid: the game files every node by itself.
void AddGrid(Block& block, const World& world)
{
    const Vec3f size  = world.Room.Max - world.Room.Min;
    // Rounded up, at least one: a room 10 long with cells of 4 gets 3 cells, and max moves out to
    // 12 past min, so that cells keep their full size. CellSize must be above 0.
    const auto  cells = [&](float length) { return std::max(1, static_cast<int>(std::ceil(length / world.CellSize))); };
    const int   x = cells(size.x), z = cells(size.z);
    const Vec2f min{ world.Room.Min.x, world.Room.Min.z };
    const Vec2f max{ min.x + static_cast<float>(x) * world.CellSize, min.y + static_cast<float>(z) * world.CellSize };
    block.AddRecord<8>(min).AddRecord<8>(max).Add(1 / (max.x - min.x)).Add(1 / (max.y - min.y));
    block.Add(x).Add(z).Add(int32_t{ 0 }).Add(int32_t{ 1 });
    block.Add(static_cast<uint32_t>(x * z));
    for (int i = 0; i < x * z; ++i)
        block.Add(int32_t{ -1 });
    // One free entry: no grid is stored without.
    block.Add(uint32_t{ 1 });
    block.Add(int32_t{ -1 }).Add(int32_t{ -1 }).Add(int32_t{ -1 }).Add(int32_t{ -1 }).Add(Name_K{ 0 });
}

/// Its bounds and two words, the points, no boxes.
void AddOutline(Block& block, const Outline& outline)
{
    Vec2f min, max;
    // Starting from the first point keeps the default value out of the bounds; an empty outline
    // keeps the defaults.
    if (!outline.empty())
        min = max = outline.front();
    for (const Vec2f& point : outline) {
        min = Vec2f::Min(min, point);
        max = Vec2f::Max(max, point);
    }
    block.AddRecord<8>(min).AddRecord<8>(max).Add(uint64_t{ 0 });
    block.AddArray(std::span<const Vec2f>(outline)).Add(uint32_t{ 0 });
}

}  // namespace

void AddNodes(BigFile& file, const Node& root)
{
    AddNode(file, root, {});
}

Record& AddWorld(BigFile& file, std::string_view name, const World& world)
{
    Node root;
    // The world's nodes get a common root made here, so that the record needs just one name to
    // reach them.
    root.Name = std::string(name) + "_ROOT";
    root.Sons = world.Nodes;
    AddNodes(file, root);

    Record& record = file.Add("World_K", name);
    Block&  data   = record.Data;
    AddNames(data, world.Objects);
    data.AddName(root.Name);
    AddGrid(data, world);
    AddGrid(data, world);
    for (const auto* names : { &world.Anims, &world.CameraZones, &world.Graphs, &world.Occluders, &world.Extras })
        AddNames(data, *names);
    data.Add(static_cast<uint32_t>(world.SubLevels.size()));
    for (const SubLevel& level : world.SubLevels) {
        data.Add(int32_t{ level.Kind }).Add(int32_t{ level.IncludedBy }).Add(int32_t{ level.Id });
        data.Add(int32_t{ -1 }).Add(int32_t{ -1 }).Add(int32_t{ -1 });
        AddOutline(data, level.Area);
        data.AddText(level.Name);
        for (const auto* ids : { &level.Links, &level.List1, &level.List2 })
            data.AddArray(std::span<const uint32_t>(*ids));
    }
    data.Add(IdOf(world.Warp)).Add(IdOf(world.Library)).Add(IdOf(world.HeightField)).Add(Name_K{ 0 });
    return record;
}

Record& AddSubWorld(BigFile& file, std::string_view name, const SubWorld& world)
{
    // Each tree is written as a root without father; the link to the world's node, 0 when Parent
    // is empty, stands in this record's items.
    for (const SubWorld::Item& item : world.Items)
        AddNodes(file, item.Tree);

    Record& record = file.Add("SubWorld_K", name);
    Block&  data   = record.Data;
    data.Add(int32_t{ 0 }).Add(int32_t{ 0 }).Add(int32_t{ -1 }).Add(int32_t{ -1 }).Add(int32_t{ -1 });
    data.Add(static_cast<uint32_t>(world.Items.size()));
    for (const SubWorld::Item& item : world.Items) {
        data.Add(IdOf(item.Parent)).AddName(item.Tree.Name).Add(uint32_t{ 0 }).Add(uint32_t{ 0 });
        AddOutline(data, {});
    }
    AddNames(data, world.Anims);
    return record;
}

Record& AddMaterialLibrary(BigFile& file, std::string_view name, const std::vector<std::string>& materials)
{
    Record& record = file.Add("MaterialObj_K", name);
    AddNames(record.Data, materials);
    return record;
}

Record& AddLibrary(BigFile& file, std::string_view name, const std::vector<std::string>& nodes)
{
    Record& record = file.Add("GameObj_K", name);
    AddNames(record.Data, nodes);
    return record;
}

}  // namespace writer
