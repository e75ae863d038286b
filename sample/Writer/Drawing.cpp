#include "Writer/Drawing.h"

#include "Base/Assert_K.h"

#include <array>
#include <cmath>
#include <map>
#include <tuple>

namespace writer {

namespace {

constexpr uint16_t TriangleList = 4;
constexpr uint16_t TargetStride = 12;

}  // namespace

void AddDrawing(Block& data, const Drawing& drawing)
{
    const auto vertexCount    = static_cast<uint16_t>(drawing.Vertices.GetSize() / drawing.Stride);
    const auto primitiveCount = static_cast<uint32_t>(drawing.Primitives.size());

    data.Add(uint32_t{ 0 });  // records that nothing reads
    data.Add(primitiveCount);
    for (const Drawing::Primitive& primitive : drawing.Primitives)
        data.Add(primitive.Material);
    data.Add(static_cast<uint32_t>(1 + drawing.Targets.size()));
    data.Add(vertexCount).Add(drawing.Stride).AddBytes(drawing.Vertices.Bytes);
    for (const Block& target : drawing.Targets)
        data.Add(vertexCount).Add(TargetStride).AddBytes(target.Bytes);
    data.Add(primitiveCount);
    for (const Drawing::Primitive& primitive : drawing.Primitives) {
        K_Assert(primitive.Indices.size() <= 0xFFFF, "too many triangles for one primitive");
        data.Add(static_cast<uint16_t>(primitive.Indices.size()));
        for (size_t i = 0; i + 2 < primitive.Indices.size(); i += 3)  // the device wants them the other way round
            data.Add(primitive.Indices[i]).Add(primitive.Indices[i + 2]).Add(primitive.Indices[i + 1]);
    }
    data.Add(primitiveCount);
    for (uint32_t i = 0; i < primitiveCount; ++i) {
        data.Add(uint32_t{ 0 }).Add(i).Add(uint32_t{ 0 });  // buffers, no constants
        data.Add(TriangleList).Add(drawing.Kind).Add(uint16_t{ 0 }).Add(uint16_t{ 0 }).Add(vertexCount);
        data.Add(uint16_t{ 0 }).Add(static_cast<uint16_t>(drawing.Primitives[i].Indices.size() / 3));
        data.Add(uint16_t{ 0 }).Add(uint16_t{ 0 }).Add(drawing.Stride).Add(uint32_t{ 0 });
    }
}

uint32_t PackBytes(float first, float second, float third, float fourth)
{
    const auto byte = [](float value) { return static_cast<uint32_t>(std::lround(K_Clamp(value, 0, 255))); };
    return byte(first) | byte(second) << 8 | byte(third) << 16 | byte(fourth) << 24;
}

void AddVertexHead(Block& vertices, const MeshVertex& vertex)
{
    const Vec4f color = vertex.Color * 255;
    vertices.AddRecord<12>(vertex.Position);
    vertices.Add(PackBytes(color.z, color.y, color.x, color.w));
    vertices.Add(PackBytes(vertex.Normal.z * 127 + 128, vertex.Normal.y * 127 + 128, vertex.Normal.x * 127 + 128, 0));
}

std::vector<uint32_t> CloseForShadow(std::span<const uint32_t> indices, const std::function<Vec3f(uint32_t vertex)>& placeOf,
                                     const std::function<uint32_t(uint32_t vertex, const Vec3f& normal)>& addVertex)
{
    using Place = std::tuple<float, float, float>;
    std::multimap<std::pair<Place, Place>, std::pair<uint32_t, uint32_t>> open;  // edges that wait for their other side
    std::vector<uint32_t>                                                 closed;
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        const std::array<Vec3f, 3> at     = { placeOf(indices[i]), placeOf(indices[i + 1]), placeOf(indices[i + 2]) };
        const Vec3f                normal = (at[1] - at[0]).Cross(at[2] - at[0]).Normalize();
        std::array<uint32_t, 3>    own;
        for (size_t corner = 0; corner < 3; ++corner)
            own[corner] = addVertex(indices[i + corner], normal);
        closed.insert(closed.end(), own.begin(), own.end());
        for (size_t corner = 0; corner < 3; ++corner) {
            const size_t next = (corner + 1) % 3;
            const Place  from(at[corner].x, at[corner].y, at[corner].z), to(at[next].x, at[next].y, at[next].z);
            const auto   other = open.find({ to, from });
            if (other == open.end()) {
                open.insert({ { from, to }, { own[corner], own[next] } });
                continue;
            }
            const auto [otherFrom, otherTo] = other->second;
            closed.insert(closed.end(), { own[next], own[corner], otherFrom, otherFrom, own[corner], otherTo });
            open.erase(other);
        }
    }
    return closed;
}

}  // namespace writer
