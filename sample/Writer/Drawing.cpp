#include "Writer/Drawing.h"

#include "Base/Assert_K.h"

#include <array>
#include <cmath>
#include <map>
#include <numeric>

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

namespace {

/// From one corner of a triangle to the next.
struct Side {
    size_t Triangle, Corner;
};

/// Finds the sides that lie on each other, and answers those that are left over: the rims of sheets.
std::vector<Side> PairSides(std::span<const uint32_t> indices, const std::function<Vec3f(uint32_t vertex)>& placeOf,
                            const std::function<void(const Side& side, const Side& other)>& onPair)
{
    constexpr float finest = 1e4f;  // steps in a unit: a seam needn't meet to the last bit

    using Place        = std::array<long, 3>;
    const auto roundly = [&](uint32_t vertex) {
        const Vec3f place = placeOf(vertex) * finest;
        return Place{ std::lround(place.x), std::lround(place.y), std::lround(place.z) };
    };
    std::multimap<std::pair<Place, Place>, Side> open;
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        const std::array<Place, 3> at{ roundly(indices[i]), roundly(indices[i + 1]), roundly(indices[i + 2]) };
        for (size_t corner = 0; corner < 3; ++corner) {
            const Place &from = at[corner], &to = at[(corner + 1) % 3];
            const Side   side{ i / 3, corner };
            if (from == to)
                continue;
            if (const auto other = open.find({ to, from }); other != open.end()) {
                onPair(side, other->second);
                open.erase(other);
            } else {
                open.insert({ { from, to }, side });
            }
        }
    }
    std::vector<Side> rims;
    for (const auto& [ends, side] : open)
        rims.push_back(side);
    return rims;
}

/// A sheet has no inside. With its back turned to itself it has one, and its shadow is closed at the rims.
std::vector<uint32_t> WithBacksOfSheets(std::span<const uint32_t> indices, const std::function<Vec3f(uint32_t vertex)>& placeOf)
{
    std::vector<size_t> neighbour(indices.size() / 3);  // one that hangs together with it; itself: it stands for all of them
    std::iota(neighbour.begin(), neighbour.end(), size_t{ 0 });
    const auto find = [&](size_t triangle) {
        while (neighbour[triangle] != triangle)
            triangle = neighbour[triangle] = neighbour[neighbour[triangle]];
        return triangle;
    };
    std::vector<bool> isSheet(neighbour.size());
    for (const Side& rim :
         PairSides(indices, placeOf, [&](const Side&side, const Side&other) { neighbour[find(side.Triangle)] = find(other.Triangle); }))
        isSheet[find(rim.Triangle)] = true;

    std::vector<uint32_t> all(indices.begin(), indices.end());
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        if (isSheet[find(i / 3)])
            all.insert(all.end(), { indices[i + 2], indices[i + 1], indices[i] });
    }
    return all;
}

}  // namespace

std::vector<uint32_t> CloseForShadow(std::span<const uint32_t> indices, const std::function<Vec3f(uint32_t vertex)>& placeOf,
                                     const std::function<uint32_t(uint32_t vertex, const Vec3f& normal)>& addVertex)
{
    const std::vector<uint32_t> all = WithBacksOfSheets(indices, placeOf);
    std::vector<uint32_t>       closed;
    for (size_t i = 0; i + 2 < all.size(); i += 3) {
        const Vec3f at     = placeOf(all[i]);
        const Vec3f normal = (placeOf(all[i + 1]) - at).Cross(placeOf(all[i + 2]) - at).Normalize();
        for (size_t corner = 0; corner < 3; ++corner)
            closed.push_back(addVertex(all[i + corner], normal));
    }
    PairSides(all, placeOf, [&](const Side& side, const Side& other) {
        const auto     ownCorner = [&](const Side& of, size_t next) { return closed[3 * of.Triangle + (of.Corner + next) % 3]; };
        const uint32_t from = ownCorner(side, 0), to = ownCorner(side, 1), otherFrom = ownCorner(other, 0), otherTo = ownCorner(other, 1);
        closed.insert(closed.end(), { to, from, otherFrom, otherFrom, from, otherTo });
    });
    return closed;
}

}  // namespace writer
