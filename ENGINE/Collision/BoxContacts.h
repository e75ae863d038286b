#pragma once

#include "Collision/OrientedBox.h"

#include <array>

struct CollisionFace;

/// Where a box touches another box or a face. All contacts of a pair share the normal, which points from the
/// first shape to the second.
struct BoxContacts {
    static constexpr int Capacity = 8;

    Vec3f                       Normal;  ///< unit
    int                         Count = 0;
    std::array<Vec3f, Capacity> Positions;
    std::array<float, Capacity> Depths;

    void Add(const Vec3f& position, float depth)
    {
        if (Count < Capacity) {
            Positions[Count] = position;
            Depths[Count++]  = depth;
        }
    }
};

// Both answer the number of contacts, 0 when the shapes are apart. Without `contacts` they only answer whether
// the shapes overlap, which is quicker.

int K_BoxBoxContacts(const OrientedBox& a, const OrientedBox& b, BoxContacts* contacts);
int K_BoxTriangleContacts(const OrientedBox& box, const CollisionFace& face, BoxContacts* contacts);
