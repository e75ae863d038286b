/*
 * Writes meshes and the shadows they cast. AddMeshBody makes the shared data and the object with
 * its points, parts and collision shapes, and for a solid mesh CollisionTree adds a tree of boxes
 * over the triangles. AddMesh and AddShadowMesh build on this body and append a drawing at its
 * end, so nothing else may be written to the record in between. All of it relies on vertex numbers
 * that fit 16 bits, which AddMeshBody asserts before it writes.
 */
#include "Writer/Mesh.h"

#include "Base/Assert_K.h"
#include "Writer/Drawing.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace writer {

namespace {

constexpr uint32_t MeshFlags = 0x3FFE30;
constexpr uint16_t MeshType  = 6;

// Each word is the count of an array that has no entries, which keeps its place in the layout.
void AddEmptyArrays(Block& block, int count)
{
    for (int i = 0; i < count; ++i)
        block.Add(uint32_t{ 0 });
}

/// Sorts triangles into a tree of boxes, each halved along its longest side.
class CollisionTree {
public:
    // Four 16-bit numbers without gaps, 8 bytes in all, since Write hands over the whole list at
    // once. Material is the number of the part.
    struct Triangle {
        std::array<uint16_t, 3> Vertices;
        uint16_t                Material;
    };

    // Gathers the triangles of all parts into one list, which Split then reorders in place. The
    // mesh is kept by reference and must outlive the tree.
    CollisionTree(const Mesh& mesh) : Source(mesh)
    {
        for (size_t part = 0; part < mesh.Parts.size(); ++part) {
            const auto& indices = mesh.Parts[part].Indices;
            // One or two indices left over at the end are dropped: of seven, the first six are
            // used. Adding to i, rather than subtracting from the size, keeps an empty part from
            // wrapping around.
            for (size_t i = 0; i + 2 < indices.size(); i += 3)
                Triangles.push_back(
                    { { static_cast<uint16_t>(indices[i]), static_cast<uint16_t>(indices[i + 1]), static_cast<uint16_t>(indices[i + 2]) },
                      static_cast<uint16_t>(part) });
        }
        // First and Count in a node have 16 bits. Node numbers fit too: 65,535 triangles make
        // 32,767 nodes.
        K_Assert(Triangles.size() <= 0xFFFF, "too many triangles for one mesh");
        // Without triangles there is no root either, and Write puts down 0 nodes.
        if (!Triangles.empty())
            Split(0, Triangles.size());
    }

    // Triangles go out in the order that Split left them in, because leaves refer to ranges of it.
    void Write(Block& block) const
    {
        block.AddArray(std::span<const Triangle>(Triangles));
        block.Add(static_cast<uint32_t>(Nodes.size()));
        for (const Node& node : Nodes) {
            block.AddRecord<12>(node.Room.Min).Add(node.Right).Add(node.Left);
            block.AddRecord<12>(node.Room.Max).Add(node.First).Add(node.Count);
        }
        block.Add(static_cast<uint32_t>(Source.Vertices.size()));
        for (const MeshVertex& vertex : Source.Vertices)
            for (const float value : { vertex.Position.x, vertex.Position.y, vertex.Position.z }) {
                K_Assert(std::abs(value) < 32, "a solid mesh must lie between -32 and 32: scale its node");
                // Fixed point with 1024 steps to a unit: 1.5 becomes 1536, and 32 would need
                // 32768, one more than the type holds.
                block.Add(static_cast<int16_t>(std::lround(value * 1024)));
            }
    }

private:
    // The most triangles in a leaf: six stay together, seven are split into three and four.
    static constexpr size_t LeafSize = 6;

    // An inner node has children and a Count of 0; a leaf has a range of triangles and 0 for both
    // children. Counting from 1 leaves 0 free to mean none.
    struct Node {
        Bounds   Room;
        uint16_t Right = 0, Left = 0;  ///< counted from 1
        uint16_t First = 0, Count = 0;
    };

    Vec3f Corner(const Triangle& triangle, int i) const { return Source.Vertices[triangle.Vertices[i]].Position; }

    // Makes the node for the triangles from first up to but not including end, then those below
    // it, and returns its index. A parent comes before its children and the left branch before the
    // right one, so the root is node 0.
    uint16_t Split(size_t first, size_t end)
    {
        // Write moves a coordinate by up to 1/2048 when it rounds; this is four times as much, so
        // the corners stay inside the box.
        constexpr float margin = 1 / 512.0f;  // corners are rounded
        const auto      index  = static_cast<uint16_t>(Nodes.size());
        // Takes the parent's place before the children take theirs. It is filled in later through
        // its index, as a reference would dangle once the calls below make the vector grow.
        Nodes.emplace_back();
        Bounds room, middles;
        for (size_t i = first; i < end; ++i) {
            for (int corner = 0; corner < 3; ++corner)
                room.Add(Corner(Triangles[i], corner));
            middles.Add(Middle(Triangles[i]));
        }
        room.Min -= Vec3f{ margin, margin, margin };
        room.Max += Vec3f{ margin, margin, margin };
        if (end - first <= LeafSize) {
            Nodes[index] = { room, 0, 0, static_cast<uint16_t>(first), static_cast<uint16_t>(end - first) };
            return index;
        }
        // The spread of the triangles' middles decides, not the box around their corners. On a tie
        // x goes before y and y before z: half sizes of 2, 5 and 5 choose y.
        const Vec3f size         = middles.GetHalfSize();
        float Vec3f::*const axis = size.x >= size.y && size.x >= size.z ? &Vec3f::x : size.y >= size.z ? &Vec3f::y : &Vec3f::z;
        // Halving by number rather than by place leaves neither side empty, even if all middles
        // coincide, so the recursion ends.
        const size_t        half = (first + end) / 2;
        // A full sort isn't needed: it is enough that no middle in the first half lies beyond one
        // in the second. Triangles outside the range stay put, so leaves made earlier keep theirs.
        std::nth_element(Triangles.begin() + static_cast<ptrdiff_t>(first), Triangles.begin() + static_cast<ptrdiff_t>(half),
                         Triangles.begin() + static_cast<ptrdiff_t>(end),
                         [&](const Triangle& a, const Triangle& b) { return Middle(a).*axis < Middle(b).*axis; });
        const auto left  = static_cast<uint16_t>(Split(first, half) + 1);
        const auto right = static_cast<uint16_t>(Split(half, end) + 1);
        Nodes[index]     = { room, right, left, 0, 0 };
        return index;
    }

    Vec3f Middle(const Triangle& triangle) const { return (Corner(triangle, 0) + Corner(triangle, 1) + Corner(triangle, 2)) / 3; }

    const Mesh&           Source;
    std::vector<Triangle> Triangles;
    std::vector<Node>     Nodes;
};

void AddShapes(Block& block, const Mesh& mesh)
{
    const auto addTail = [&](uint32_t flags, const std::string& name) {
        block.Add(flags).Add(name.empty() ? Name_K{ 0 } : K_NameCrc(name));
    };
    block.Add(static_cast<uint32_t>(mesh.Spheres.size()));
    for (const Mesh::Sphere& sphere : mesh.Spheres) {
        block.AddRecord<16>(sphere.Place);
        addTail(sphere.Flags, sphere.Name);
    }
    block.Add(static_cast<uint32_t>(mesh.Boxes.size()));
    for (const Mesh::Box& box : mesh.Boxes)
        AddCollisionBox(block, box);
    block.Add(static_cast<uint32_t>(mesh.Cylinders.size()));
    for (const Mesh::Cylinder& cylinder : mesh.Cylinders) {
        Vec3f       axis   = cylinder.Top - cylinder.Base;
        const float length = axis.GetNorm();
        // The cylinder is stored as base, length and direction: from (0, 0, 0) to (0, 3, 0) that
        // is a length of 3 along (0, 1, 0).
        block.AddRecord<12>(cylinder.Base).Add(length).AddRecord<12>(axis.Normalize()).Add(0.0f).Add(cylinder.Radius);
        addTail(cylinder.Flags, cylinder.Name);
    }
}

}  // namespace

// Takes in the collision shapes as well as the vertices, so a shape that sticks out of the mesh
// widens its bounds.
Bounds Mesh::GetBounds() const
{
    Bounds room;
    for (const MeshVertex& vertex : Vertices)
        room.Add(vertex.Position);
    for (const Sphere& sphere : Spheres) {
        const Vec3f reach{ sphere.Place.w, sphere.Place.w, sphere.Place.w };
        room.Add(sphere.Place.ToVec3() - reach);
        room.Add(sphere.Place.ToVec3() + reach);
    }
    for (const Box& box : Boxes) {
        room.Add(box.Room.Min);
        room.Add(box.Room.Max);
    }
    for (const Cylinder& cylinder : Cylinders) {
        // A cube about each end holds the cylinder however it is tilted, with some room to spare:
        // with radius 1 and ends at heights 0 and 3, the bounds reach from -1 to 4.
        const Vec3f reach{ cylinder.Radius, cylinder.Radius, cylinder.Radius };
        for (const Vec3f& end : { cylinder.Base, cylinder.Top }) {
            room.Add(end - reach);
            room.Add(end + reach);
        }
    }
    return room;
}

// Writes everything but the drawing, which callers append to the returned record. Solidity is a
// parameter of its own, apart from mesh.IsSolid, so that AddShadowMesh can do without a tree.
Record& AddMeshBody(BigFile& file, std::string_view name, const Mesh& mesh, bool isSolid, std::span<const std::string> morphs)
{
    K_Assert(mesh.Vertices.size() <= 0xFFFF, "too many vertices for one mesh");
    const std::string dataName = std::string(name) + "_DATA";
    Record&           datas    = file.Add("MeshData_K", dataName);
    AddObjectDatas(datas);
    AddEmptyArrays(datas.Data, 4);  // silhouette

    Record&        record = file.Add("Mesh_K", name);
    const uint32_t flags  = mesh.TakesRoomLamps ? MeshFlags & ~RoomLampFlag : MeshFlags;
    AddObjectHead(record, { K_NameCrc(dataName), mesh.GetBounds(), mesh.FarFadeStart, flags, MeshType });
    Block& data = record.Data;
    data.Add(static_cast<uint32_t>(mesh.Vertices.size()));
    for (const MeshVertex& vertex : mesh.Vertices)
        data.AddRecord<12>(vertex.Position);
    AddEmptyArrays(data, 2);  // records of points
    data.Add(static_cast<uint32_t>(morphs.size()));
    for (const std::string& morph : morphs)
        data.AddName(morph).Add(uint32_t{ 0 });
    data.Add(static_cast<uint32_t>(mesh.Vertices.size()));
    for (const MeshVertex& vertex : mesh.Vertices)
        data.AddRecord<8>(vertex.Uv);
    data.Add(static_cast<uint32_t>(mesh.Vertices.size()));
    for (const MeshVertex& vertex : mesh.Vertices)
        data.AddRecord<12>(vertex.Normal);

    data.Add(static_cast<uint32_t>(mesh.Parts.size()));
    for (const Mesh::Part& part : mesh.Parts) {
        // Narrowed to 16 bits, which the limit on vertices above allows as long as each index
        // names a vertex.
        const std::vector<uint16_t> indices(part.Indices.begin(), part.Indices.end());
        data.AddArray(std::span<const uint16_t>(indices)).Add(uint64_t{ 0 });
    }
    AddEmptyArrays(data, 1);  // pairs
    data.Add(static_cast<uint32_t>(mesh.Parts.size()));
    for (const Mesh::Part& part : mesh.Parts)
        data.AddName(part.Material);
    data.Add(mesh.NearFade).Add(mesh.FarCut).AddBytes(std::array<std::byte, 16>{});
    AddShapes(data, mesh);
    // A tree consists of three arrays, triangles, nodes and points, so a mesh without one gets as
    // many empty ones.
    if (isSolid)
        CollisionTree(mesh).Write(data);
    else
        AddEmptyArrays(data, 3);
    return record;
}

void AddCollisionBox(Block& block, const Mesh::Box& box)
{
    AddBox(block, box.Room);
    block.Add(box.Room.GetHalfSize().GetNorm()).Add(box.Flags).AddName(box.Name);
}

// Adds the picture to the body: one list of vertices for the whole mesh, and at least one
// primitive for each part that has indices.
Record& AddMesh(BigFile& file, std::string_view name, const Mesh& mesh)
{
    Record& record = AddMeshBody(file, name, mesh, mesh.IsSolid);
    if (!mesh.IsDrawn)
        return record;

    Drawing drawing;
    // Bytes for each vertex, which must match what the loop writes: the two texture coordinates
    // take 16 of them and leave 20 for AddVertexHead.
    drawing.Stride = 36;
    for (const MeshVertex& vertex : mesh.Vertices) {
        AddVertexHead(drawing.Vertices, vertex);
        drawing.Vertices.AddRecord<8>(vertex.Uv).AddRecord<8>(vertex.Uv2);
    }
    for (uint32_t part = 0; part < mesh.Parts.size(); ++part) {
        // A multiple of three, so that no triangle is torn apart between primitives: 90,000
        // indices become runs of 65,535 and 24,465.
        constexpr size_t mostIndices = 0xFFFF / 3 * 3;
        const auto&      indices     = mesh.Parts[part].Indices;
        for (size_t first = 0; first < indices.size(); first += mostIndices) {
            const auto some = std::span(indices).subspan(first, std::min(mostIndices, indices.size() - first));
            drawing.Primitives.push_back({ part, { some.begin(), some.end() } });
        }
    }
    AddDrawing(record.Data, drawing);
    return record;
}

// Joins the triangles of all parts, has CloseForShadow make a volume of them with vertices of its
// own, and writes that as the drawing of a mesh that isn't solid.
Record& AddShadowMesh(BigFile& file, std::string_view name, const Mesh& caster)
{
    // The stride of 24 is a place and a normal, 12 bytes each, as addVertex writes them.
    Drawing               drawing{ VolumeKind, 24, {}, {}, {} };
    std::vector<uint32_t> all;
    for (const Mesh::Part& part : caster.Parts)
        all.insert(all.end(), part.Indices.begin(), part.Indices.end());
    const auto placeOf   = [&](uint32_t vertex) { return caster.Vertices[vertex].Position; };
    const auto addVertex = [&](uint32_t vertex, const Vec3f& normal) {
        drawing.Vertices.AddRecord<12>(placeOf(vertex)).AddRecord<12>(normal);
        // The number of the vertex just added: after the first one, 24 / 24 - 1 is 0.
        return static_cast<uint32_t>(drawing.Vertices.GetSize() / drawing.Stride - 1);
    };
    const std::vector<uint32_t> closed = CloseForShadow(all, placeOf, addVertex);
    // Checked only now, as the number of vertices isn't known until the volume is closed.
    K_Assert(drawing.Vertices.GetSize() / drawing.Stride <= 0xFFFF, "too many triangles for one shadow");
    drawing.Primitives.push_back({ 0, { closed.begin(), closed.end() } });

    Mesh shadow;  // only its bounds matter
    shadow.Vertices = caster.Vertices;
    // The primitive above belongs to part 0, so the body needs one part, though without indices or
    // a material.
    shadow.Parts    = { { "", {} } };
    Record& record  = AddMeshBody(file, name, shadow, false);
    AddDrawing(record.Data, drawing);
    return record;
}

}  // namespace writer
