#pragma once

#include "Scene/Geometry/SplineZone_K.h"

#include <cstddef>
#include <vector>

/// Stored data, written piece by piece.
struct Block {
    template <class T>
    Block& Add(const T& value)
    {
        const auto* const bytes = reinterpret_cast<const std::byte*>(&value);
        Bytes.insert(Bytes.end(), bytes, bytes + sizeof(T));
        return *this;
    }
    template <class T>
    Block& AddList(const std::vector<T>& list)
    {
        Add(static_cast<uint32_t>(list.size()));
        for (const T& value : list)
            Add(value);
        return *this;
    }
    std::vector<std::byte> Bytes;
};

/// The stored map of three square rooms of 10 x 10 in a row along X, each with a ceiling at 3. Edges 4 i to 4 i + 3 run
/// around room i, beginning with the side at z = 0. The edge codes say what a room's sides are.
inline Block MakeRooms(float wallHeight = 0, uint16_t edgeCodes = 0, const std::vector<SplineZone_K::Link>& links = {})
{
    std::vector<Vec3f>              vertices;
    std::vector<SplineZone_K::Edge> edges;
    std::vector<SplineZone_K::Cell> cells;
    std::vector<uint16_t>           edgeList;
    for (uint16_t i = 0; i < 3; ++i) {
        const float x = 10.0f * i;
        for (const Vec3f corner :
             { Vec3f{ x, wallHeight, 0 }, Vec3f{ x + 10, wallHeight, 0 }, Vec3f{ x + 10, wallHeight, 10 }, Vec3f{ x, wallHeight, 10 } })
            vertices.push_back(corner);
        for (uint16_t edge = 0; edge < 4; ++edge)
            edges.push_back({ { static_cast<uint16_t>(4 * i + edge), static_cast<uint16_t>(4 * i + (edge + 1) % 4) } });
        for (uint16_t edge = 4; edge-- > 0;)  // walked against their own sense
            edgeList.push_back(static_cast<uint16_t>(4 * i + edge));
        cells.push_back({ 3, 4, static_cast<uint16_t>(4 * i), 0, 0, edgeCodes, 0 });
    }
    Block block;
    block.Add(Vec4f{ 0, 0, 30, 10 });
    block.AddList(vertices).AddList(edges).AddList(cells).AddList(edgeList).AddList(links);
    block.Add(Vec4f{ 0, 0, 30, 10 }).Add(1 / 30.0f).Add(1 / 10.0f).Add(2u).Add(1).Add(1);
    block.Add(uint16_t{ 3 }).Add(uint16_t{ 0 }).AddList(std::vector<uint16_t>{ 0, 1, 2 });
    return block;
}
