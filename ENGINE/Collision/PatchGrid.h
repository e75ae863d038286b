#pragma once

#include "Collision/ShapeHit_K.h"

#include <span>

class ContactList_K;

/// A curved patch or a cell of a height field as n x n quads, prepared for collisions. It lies in an entry of a cache:
/// (n + 1) x (n + 1) points, then three records for each quad, row by row.
///
/// Rays and spheres at rest meet each quad as two triangles that share the edge from its first corner to the opposite one.
class PatchGrid {
public:
    PatchGrid(std::span<Vec4f> items, int quads) : Items(items), Quads(quads) {}

    static constexpr int SizeOf(int quads) { return (quads + 1) * (quads + 1) + 3 * quads * quads; }

    int   GetQuads() const { return Quads; }
    Vec3f GetPoint(int row, int column) const { return Items[row * (Quads + 1) + column].ToVec3(); }
    void  SetPoint(int row, int column, const Vec3f& point) { Items[row * (Quads + 1) + column] = Vec4f::FromVec3(point); }
    /// When all points are set.
    void Prepare();

    bool IntersectRay(const Segment& ray, ShapeHit_K& hit) const;
    bool CastSphere(const Segment& cast, ShapeHit_K& hit) const;
    void AddContacts(const Vec4f& sphere, ContactList_K& contacts, uint32_t flags, uint32_t kind) const;

private:
    struct Quad {
        Vec4f& Sphere;   ///< around its corners
        Vec4f& NormalA;  ///< of its triangles, unit; w is 0 for one without area
        Vec4f& NormalB;
    };
    Quad GetQuad(int row, int column) const
    {
        Vec4f* const records = &Items[(Quads + 1) * (Quads + 1) + 3 * (row * Quads + column)];
        return { records[0], records[1], records[2] };
    }
    template <class Visit>
    void VisitTriangles(Visit&& visit) const;

    std::span<Vec4f> Items;
    int              Quads;
};
