/*
 * Writes whole worlds into a BigFile: node trees, the world and sub-world records that refer to
 * them, lights, cameras, trigger boxes, sky boxes, libraries and texts. Records refer to each
 * other by the hash of a name, with 0 for none, so a name must be spelt the same wherever it's
 * used. Node trees are written from the root down, because each node's place in the world is
 * derived from its father's. The small helpers at the top append to a block and return it, so
 * nested calls write from the inside out.
 */
#include "Writer/Scene.h"

#include <algorithm>

namespace writer {

namespace {

Name_K Id(std::string_view name)
{
    return K_NameCrc(name);  // no name gives 0
}

Block& AddId(Block& block, std::string_view name)
{
    // Returning the block allows nesting: AddId(AddId(block, a), b) writes a, then b.
    return block.Add(Id(name));
}

Block& AddIds(Block& block, const std::vector<std::string>& names)
{
    block.Add(static_cast<uint32_t>(names.size()));
    for (const std::string& name : names)
        AddId(block, name);
    return block;
}

Block& AddVector(Block& block, const Vec3f& v)
{
    // Twelve bytes without padding; callers often add a fourth value to fill a row of 16.
    return block.Add(v.x).Add(v.y).Add(v.z);
}

/// 64 bytes: the axes with the centre in the fourth column, half extents, radius.
void AddBoxShape(Block& block, const Box& box)
{
    const Mat4x4 axes = box.Rotation.ToMat4x4();
    const float  centre[] = { box.Centre.x, box.Centre.y, box.Centre.z };
    // Three rows of 16 bytes, then 12 for the half extents and 4 for the radius make the 64.
    for (int i = 0; i < 3; ++i)
        AddVector(block, axes.GetRow(i)).Add(centre[i]);
    AddVector(block, box.HalfExtents).Add(box.HalfExtents.GetNorm());
}

/// A closed line on the ground: its bounds, two words, the points, no boxes.
void AddOutline(Block& block, const std::vector<Vec2f>& points)
{
    Vec2f low, high;
    if (!points.empty())
        low = high = points.front();
    for (const Vec2f& point : points) {
        low  = Vec2f::Min(low, point);
        high = Vec2f::Max(high, point);
    }
    block.Add(low.x).Add(low.y).Add(high.x).Add(high.y).Add(uint64_t{ 0 });
    block.AddArray(std::span(points)).Add(uint32_t{ 0 });
}

// Where a node stands in the world, gathered on the way down its tree. Rotation and scale are kept
// beside the matrix so that they needn't be taken out of it again; this works because scales are
// uniform. A default one serves as the father of a root.
struct Place {
    Mat4x4 Matrix = Mat4x4::FromTRUniform({}, {}, 1);
    Quat   Rotation;
    float  Scale = 1;
};

/// The four relatives are those of the node in its tree.
void AddNodeAt(BigFile& file, const Node& node, const Place& father, std::array<Name_K, 3> fatherAndBrothers)
{
    Place place;
    // The node's own matrix goes on the left, so it's applied first. Without rotation, a node at x
    // = 1 under a father at x = 10 with scale 2 stands at x = 12.
    place.Matrix   = Mat4x4::FromTRUniform(node.Position, node.Rotation, node.Scale) * father.Matrix;
    place.Rotation = father.Rotation * node.Rotation;  // the right one turns first
    // Scales multiply down the tree: 3 under 2 gives 6.
    place.Scale    = node.Scale * father.Scale;

    // The links list just the resources that are named, while the data below has a slot for each
    // of the four, with 0 where there's none.
    std::vector<Name_K> links;
    for (const std::string* link : { &node.Object, &node.UserDefine, &node.Links[0], &node.Links[1] })
        if (!link->empty())
            links.push_back(Id(*link));

    // This record is filled completely before the sons add theirs, so the reference isn't used
    // after a later Add.
    Block& data = file.Add("Node_K", Id(node.Name), links).Data;
    // The tree is stored as a chain: father, first son, then the previous and the next brother.
    // The other sons are reached through the first.
    data.Add(fatherAndBrothers[0]).Add(node.Sons.empty() ? 0u : Id(node.Sons.front().Name));
    data.Add(fatherAndBrothers[1]).Add(fatherAndBrothers[2]);
    AddId(AddId(AddId(AddId(data, node.Object), node.UserDefine), node.Links[0]), node.Links[1]);

    const Mat4x4 inverse  = place.Matrix.InvertAffine();
    const Mat4x4 rotation = place.Rotation.ToMat4x4();
    data.AddRecord<64>(inverse);
    for (int i = 0; i < 3; ++i)
        AddVector(data, rotation.GetRow(i)).Add(0.0f);
    // For a pure rotation the transpose is the inverse. That's why the rotation is kept without
    // the scale.
    for (int i = 0; i < 3; ++i)
        AddVector(data, rotation.Transpose().GetRow(i)).Add(0.0f);
    data.AddRecord<16>(place.Rotation);
    AddVector(data, node.Position).Add(node.Flags);
    // The node's own rotation and scale, then the scale in the world and its reciprocal. No scale
    // on the way down may be 0, since neither the reciprocal nor the inverse matrix would exist.
    data.AddRecord<16>(node.Rotation).Add(node.Scale).Add(place.Scale).Add(1 / place.Scale).Add(uint32_t{ 0 });
    data.AddRecord<16>(node.Color);
    data.AddRecord<16>(Vec4f{ 0, 0, 0, -1 });             // the sphere isn't known yet
    data.Add(int64_t{ -1 }).Add(int64_t{ -1 });           // in no cell of the display grid, nor of the collision grid
    data.AddRecord<64>(place.Matrix);
    data.Add(int32_t{ -1 }).Add(int32_t{ -1 }).Add(int16_t{ -1 });
    data.Add(uint32_t{ 0 }).Add(uint32_t{ 0 });

    for (size_t i = 0; i < node.Sons.size(); ++i) {
        // Of the sons A, B and C, A gets 0 and B, B gets A and C, and C gets B and 0.
        const Name_K previous = i == 0 ? 0 : Id(node.Sons[i - 1].Name);
        const Name_K next     = i + 1 == node.Sons.size() ? 0 : Id(node.Sons[i + 1].Name);
        AddNodeAt(file, node.Sons[i], place, { Id(node.Name), previous, next });
    }
}

/// Empty cells and one free entry: the first update files the nodes.
void AddGrid(Block& block, const World& world)
{
    const Vec2f size  = world.High - world.Low;
    const int   cells = world.CellsX * world.CellsZ;
    block.Add(world.Low.x).Add(world.Low.y).Add(world.High.x).Add(world.High.y);
    // Reciprocals turn a position into a share of the grid by multiplying: a width of 100 is
    // stored as 0.01. High must therefore differ from low along both axes.
    block.Add(1 / size.x).Add(1 / size.y).Add(int32_t{ world.CellsX }).Add(int32_t{ world.CellsZ });
    block.Add(int32_t{ 0 }).Add(int32_t{ 1 });
    // One -1 for each cell, so 4 by 4 cells give 16 of them.
    block.AddArray(std::span<const int32_t>(std::vector<int32_t>(static_cast<size_t>(cells), -1)));
    // The list of entries holds a single one, linked to nothing.
    block.Add(uint32_t{ 1 });
    block.Add(int32_t{ -1 }).Add(int32_t{ -1 }).Add(int32_t{ -1 }).Add(int32_t{ -1 }).Add(uint32_t{ 0 });
}

} // namespace

// ---- Geometry ------------------------------------------------------------------------------------

Box Box::Between(const Vec3f& low, const Vec3f& high)
{
    Box box;
    // From (0, 0, 0) to (2, 4, 6) both the centre and the half extents are (1, 2, 3). Low must not
    // exceed high, or the half extents turn negative. The rotation keeps its default.
    box.Centre      = (low + high) * 0.5f;
    box.HalfExtents = (high - low) * 0.5f;
    return box;
}

void AddSpheres(Block& block, const std::vector<Sphere>& spheres)
{
    block.Add(static_cast<uint32_t>(spheres.size()));
    for (const Sphere& sphere : spheres)
        AddId(AddVector(block, sphere.Centre).Add(sphere.Radius).Add(sphere.Flags), sphere.Name);
}

void AddBoxes(Block& block, const std::vector<Box>& boxes)
{
    block.Add(static_cast<uint32_t>(boxes.size()));
    for (const Box& box : boxes) {
        // The same 64 bytes as in the head of a geometry, followed here by flags and name.
        AddBoxShape(block, box);
        AddId(block.Add(box.Flags), box.Name);
    }
}

void AddCylinders(Block& block, const std::vector<Cylinder>& cylinders)
{
    block.Add(static_cast<uint32_t>(cylinders.size()));
    for (const Cylinder& cylinder : cylinders) {
        // Length and radius each fill the fourth place behind a vector.
        AddVector(AddVector(block, cylinder.Base).Add(cylinder.Length), cylinder.Axis).Add(cylinder.Radius).Add(1.0f);
        AddId(block.Add(cylinder.Flags), cylinder.Name);
    }
}

Record& AddGeometry(BigFile& file, std::string_view className, std::string_view name, const Geometry& geometry,
                    std::span<const Name_K> links)
{
    // The common head goes into the links of the record, not its data. The data is left empty for
    // the caller to fill through the returned record.
    Record& record = file.Add(className, Id(name), links);
    AddId(record.Links, geometry.Datas);
    // The sphere around the box: its radius is half the diagonal, which doesn't depend on the
    // rotation.
    AddVector(record.Links, geometry.Bounds.Centre).Add(geometry.Bounds.HalfExtents.GetNorm());
    AddBoxShape(record.Links, geometry.Bounds);
    record.Links.Add(geometry.FarFade).Add(geometry.Flags).Add(geometry.Type);
    return record;
}

Record& AddObjectDatas(BigFile& file, std::string_view className, std::string_view name, uint32_t flags, const Vec4f& color)
{
    Record& record = file.Add(className, name);
    // Callers append what their class needs behind these 20 bytes.
    record.Data.Add(flags).AddRecord<16>(color);
    return record;
}

// ---- Nodes and worlds ------------------------------------------------------------------------------

void AddNode(BigFile& file, const Node& root)
{
    AddNodeAt(file, root, {}, {});
}

void AddWorld(BigFile& file, const World& world)
{
    AddNode(file, world.Root);

    Block& data = file.Add("World_K", world.Name).Data;
    // The objects with their count come first, then the root, as the inner call runs first.
    AddId(AddIds(data, world.Objects), world.Root.Name);
    // Two grids of the same shape, matching the two cell numbers that AddNodeAt leaves at -1 in
    // every node.
    AddGrid(data, world);
    AddGrid(data, world);
    AddIds(data, world.Anims);
    AddIds(data, world.CameraZones);
    AddIds(data, world.Graphs);
    AddIds(data, world.Occluders);
    AddIds(data, world.Extras);
    // Each sub-level has a variable length, because of its outline, name and three lists, so they
    // can only be read one after another.
    data.Add(static_cast<uint32_t>(world.SubLevels.size()));
    for (const SubLevel& level : world.SubLevels) {
        data.Add(int32_t{ level.Kind }).Add(int32_t{ level.IncludedBy }).Add(int32_t{ level.Id });
        data.Add(int32_t{ -1 }).Add(int32_t{ -1 }).Add(int32_t{ -1 });
        AddOutline(data, level.Outline);
        data.AddText(level.Name);
        data.AddArray(std::span(level.Links)).AddArray(std::span(level.List1)).AddArray(std::span(level.List2));
    }
    // Names left empty give 0, so the four slots are there in any case.
    AddId(AddId(AddId(AddId(data, world.Warp), world.Library), world.HeightField), world.PreDraw);
}

void AddSubWorld(BigFile& file, const SubWorld& world)
{
    // All trees are added before the record that names their roots.
    for (const SubWorld::Item& item : world.Items)
        AddNode(file, item.Root);

    Block& data = file.Add("SubWorld_K", world.Name).Data;
    data.Add(int32_t{ 0 }).Add(int32_t{ 0 }).Add(int32_t{ -1 }).Add(int32_t{ -1 }).Add(int32_t{ -1 });
    data.Add(static_cast<uint32_t>(world.Items.size()));
    for (const SubWorld::Item& item : world.Items) {
        // Written as parent, root, the counted links, then the word.
        AddIds(AddId(AddId(data, item.Parent), item.Root.Name), item.Links).Add(item.Word);
        AddOutline(data, item.Outline);
    }
    AddIds(data, world.Anims);
}

void AddLight(BigFile& file, const Light& light)
{
    constexpr uint32_t enabled = 0x100000;

    // This name joins the two records: the geometry below carries its hash.
    const std::string datas = light.Name + "_DATA";
    // A light without rotation shines along +z.
    const Vec3f direction = light.Rotation.RotateVec3({ 0, 0, 1 });
    Block& data = AddObjectDatas(file, "LightData_K", datas).Data;
    // The shared data gets the product and the light itself keeps the factors: colour (1, 0.5, 0)
    // at intensity 2 is stored here as (2, 1, 0).
    AddVector(AddVector(AddVector(data, direction), light.Color * light.Intensity), light.Position).Add(enabled);
    AddVector(data, light.Ambient);

    const Geometry geometry{ .Type = 12, .Flags = 0x000FFE30 | 0x10005C, .Datas = datas };
    Block& lightData = AddGeometry(file, "Light_K", light.Name, geometry).Data;
    AddVector(lightData.AddRecord<16>(light.Rotation), direction);
    AddVector(AddVector(AddVector(lightData, light.Color).Add(light.Intensity), light.Ambient), light.Position);
}

void AddCamera(BigFile& file, const Camera& camera)
{
    const Geometry geometry{ .Type = 7 };
    AddId(AddGeometry(file, "Camera_K", camera.Name, geometry).Data.Add(camera.FieldOfView).Add(camera.Roll), camera.Target);
}

void AddCollisionVolume(BigFile& file, const CollisionVolume& volume)
{
    Vec3f low, high;
    for (const Box& box : volume.Boxes) {
        // The distance to a corner, taken along each axis, covers every rotation of the box: half
        // extents 2, 3 and 6 reach 7.
        const Vec3f reach = Vec3f{ 1, 1, 1 } * box.HalfExtents.GetNorm();
        low  = Vec3f::Min(low, box.Centre - reach);
        high = Vec3f::Max(high, box.Centre + reach);
    }
    const Geometry geometry{ .Type = 14, .Bounds = Box::Between(low, high) };
    Block& data = AddGeometry(file, "CollisionVol_K", volume.Name, geometry).Data;
    data.Add(static_cast<uint32_t>(volume.Boxes.size()));
    for (const Box& box : volume.Boxes) {  // places a cube of size 1
        // Twice the half extents, as the cube spans -0.5 to 0.5 about its centre. The inverse
        // brings a point into that cube, so no half extent may be 0.
        const Mat4x4 matrix = Mat4x4::FromTRS(box.Centre, box.Rotation, box.HalfExtents * 2);
        data.AddRecord<64>(matrix).AddRecord<64>(matrix.InvertAffine());
    }
    data.Add(volume.Words[0]).Add(volume.Words[1]);
    // No count goes before these, unlike the animations below.
    for (const std::string& link : volume.Links)
        AddId(data, link);
    data.AddRecord<48>(volume.Parameters);
    AddId(AddIds(AddIds(data, volume.Anims), volume.MaterialAnims), volume.Id).Add(volume.StartDelay);
}

void AddWarp(BigFile& file, const Warp& warp)
{
    // A root without a name stands for no tree; its hash further down is then 0.
    if (!warp.Root.Name.empty())
        AddNode(file, warp.Root);

    Block& data = file.Add("Warp_K", warp.Name).Data;
    data.Add(warp.Flags);
    for (const float y : { -1.0f, 1.0f })  // below, then above, each time round
        for (const Vec2f& corner : { Vec2f{ 1, -1 }, Vec2f{ -1, -1 }, Vec2f{ -1, 1 }, Vec2f{ 1, 1 } })
            AddVector(data, Vec3f{ corner.x, y, corner.y } * warp.HalfSize);
    data.Add(1.0f).Add(0.0f).Add(50.0f);
    for (const std::string& face : warp.Faces)
        AddId(data, face);
    AddIds(AddId(data, warp.Root.Name), warp.Anims);
}

// ---- Libraries and texts ---------------------------------------------------------------------------

void AddObjectLibrary(BigFile& file, std::string_view path, const std::vector<Node>& nodes)
{
    std::vector<std::string> names;
    for (const Node& node : nodes) {
        AddNode(file, node);
        // Just the roots are listed; their sons are reached through the nodes.
        names.push_back(node.Name);
    }
    AddIds(file.Add("GameObj_K", path).Data, names);
}

void AddMaterialLibrary(BigFile& file, std::string_view path, const std::vector<std::string>& materials)
{
    // Writes names alone; the materials themselves aren't added here.
    AddIds(file.Add("MaterialObj_K", path).Data, materials);
}

void AddText(BigFile& file, std::string_view path, std::string_view text)
{
    file.Add("Txt_K", path).Data.AddText(text);
}

void AddUserDefine(BigFile& file, std::string_view name, std::string_view text)
{
    file.Add("UserDefine_K", name).Data.AddText(text);
}

} // namespace writer
