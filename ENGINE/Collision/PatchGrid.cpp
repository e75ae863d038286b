/*
 * Keeps a grid of points and answers rays, resting spheres and moving spheres against its quads.
 * SetPoint fills the points, then Prepare derives a bounding sphere and two normals for each quad
 * into the same span, and only then may the queries run. VisitTriangles hands the prepared
 * triangles to IntersectRay and AddContacts. CastSphere reads just the bounding spheres and the
 * points, as it splits the quads differently.
 */
#include "Collision/PatchGrid.h"

#include "Collision/ContactList_K.h"
#include "Collision/Primitives.h"
#include "Collision/Sphere.h"
#include "Collision/SphereCasts.h"

#include <algorithm>
#include <array>

namespace {

// The length of the cross product stays in w, twice the area: legs of 3 and 4 at a right angle
// give 12. Written as a negated test, the check also sends NaN to the result without area.
Vec4f NormalOf(const Vec3f& v0, const Vec3f& v1, const Vec3f& v2)
{
    const Vec3f cross  = (v1 - v0).Cross(v2 - v0);
    const float length = cross.GetNorm();
    if (!(length > K_Epsilon))
        return {};
    return { cross.x / length, cross.y / length, cross.z / length, length };
}

}  // namespace

void PatchGrid::Prepare()
{
    for (int row = 0; row < Quads; ++row)
        for (int column = 0; column < Quads; ++column) {
            const Vec3f corners[] = { GetPoint(row, column), GetPoint(row, column + 1), GetPoint(row + 1, column),
                                      GetPoint(row + 1, column + 1) };
            // The mean of the corners with the distance to the farthest one encloses the quad's
            // triangles whichever diagonal divides it, so CastSphere can use the same sphere.
            const Vec3f centre    = (corners[0] + corners[1] + corners[2] + corners[3]) * 0.25f;
            float       radius2   = 0;
            for (const Vec3f& corner : corners)
                radius2 = std::max(radius2, Vec3f::DistanceSq(corner, centre));

            // Its members are references, so the assignments below write into Items although the
            // quad itself is const.
            const Quad quad = GetQuad(row, column);
            quad.Sphere     = { centre.x, centre.y, centre.z, std::sqrt(radius2) };
            // These corner orders must match those in VisitTriangles, or a triangle would be
            // visited with the normal of another winding.
            quad.NormalA    = NormalOf(corners[0], corners[2], corners[3]);
            quad.NormalB    = NormalOf(corners[0], corners[3], corners[1]);
        }
}

template <class Visit>
void PatchGrid::VisitTriangles(Visit&& visit) const
{
    for (int row = 0; row < Quads; ++row)
        for (int column = 0; column < Quads; ++column) {
            const Quad  quad  = GetQuad(row, column);
            const Vec3f first = GetPoint(row, column), opposite = GetPoint(row + 1, column + 1);
            // Visitors can count on a unit normal, as triangles without area never reach them.
            if (quad.NormalA.w != 0)
                visit(quad, first, GetPoint(row + 1, column), opposite, quad.NormalA.ToVec3());
            if (quad.NormalB.w != 0)
                visit(quad, first, opposite, GetPoint(row, column + 1), quad.NormalB.ToVec3());
        }
}

bool PatchGrid::IntersectRay(const Segment& ray, ShapeHit_K& hit) const
{
    bool answer = false;
    VisitTriangles([&](const Quad&, const Vec3f& v0, const Vec3f& v1, const Vec3f& v2, const Vec3f& normal) {
        // The call stands before the ||, so the triangles after a hit are still tested; one of
        // them may be nearer.
        answer = K_RayTriangle(ray, v0, v1, v2, normal, hit) || answer;
    });
    return answer;
}

void PatchGrid::AddContacts(const Vec4f& sphere, ContactList_K& contacts, uint32_t flags, uint32_t kind) const
{
    const Vec3f centre = sphere.ToVec3();
    VisitTriangles([&](const Quad& quad, const Vec3f& v0, const Vec3f& v1, const Vec3f& v2, const Vec3f& normal) {
        // Signed distance from the triangle's plane, positive in front. It is compared before the
        // bounding sphere and the nearest point are looked at.
        const float height = normal.DotProduct(centre - v0);
        if (!(std::abs(height) <= sphere.w) || !Sphere::Intersects(quad.Sphere, sphere))
            return;
        const Vec3f nearest  = K_ClosestPointOnTriangle(centre, v0, v1, v2);
        float       distance = Vec3f::Distance(nearest, centre);
        if (height < 0) {  // sunk in: only where the surface is right above
            // The centre moved by -height along the normal is its foot on the plane. If that isn't
            // the nearest point, the foot lies outside the triangle.
            if (Vec3f::DistanceSq(nearest, centre.AddScaled(-height, normal)) > K_Epsilon)
                return;
            // A centre 0.5 behind the surface gets -0.5, so the sign tells a sunken sphere from
            // one resting in front.
            distance = height;
        }
        // Being near the plane isn't enough: with radius 1, a centre 0.6 above it and 0.9 beside
        // the edge is about 1.08 away.
        if (distance > sphere.w)
            return;
        Contact_K contact;
        contact.Point    = nearest;
        contact.Normal   = normal;
        contact.Distance = distance;
        contact.Flags    = flags;
        contact.Kind     = kind;
        contacts.Add(contact);
    });
}

/// A moving sphere also meets edges and corners. It takes the quads divided along the other diagonal.
bool PatchGrid::CastSphere(const Segment& cast, ShapeHit_K& hit) const
{
    // Room for 8 x 8 quads, the most this method can take.
    constexpr int               maxPoints = 9 * 9;
    std::array<bool, maxPoints> isNear{};
    const int                   stride = Quads + 1;

    bool answer = false;
    for (int row = 0; row < Quads; ++row)
        for (int column = 0; column < Quads; ++column) {
            if (!K_SphereTouchesCapsule(GetQuad(row, column).Sphere, cast))
                continue;
            const int first = row * stride + column;
            // Marks the four corners for the second pass. With 4 quads a row the stride is 5, so
            // the quad at row 1, column 2 marks 7, 8, 12 and 13.
            isNear[first] = isNear[first + 1] = isNear[first + stride] = isNear[first + stride + 1] = true;
            const Vec3f right = GetPoint(row, column + 1), below = GetPoint(row + 1, column);
            answer = K_CastSphereTriangle(cast, GetPoint(row, column), below, right, hit) || answer;
            answer = K_CastSphereTriangle(cast, right, below, GetPoint(row + 1, column + 1), hit) || answer;
        }
    // Edges and corners wait until all quads are done, because the far end of an edge may be
    // marked only by a later quad. Neighbouring quads share them, and this way each is cast
    // against once.
    for (int row = 0; row <= Quads; ++row)
        for (int column = 0; column <= Quads; ++column) {
            const int  place           = row * stride + column;
            const auto castAgainstEdge = [&](int toRow, int toColumn) {
                // Without the lower bound, column -1 would read the last point of the row above.
                if (toRow <= Quads && toColumn <= Quads && toColumn >= 0 && isNear[toRow * stride + toColumn])
                    answer = K_CastSphereSegment(cast, GetPoint(row, column), GetPoint(toRow, toColumn), hit) || answer;
            };
            if (!isNear[place])
                continue;
            answer = K_CastSpherePoint(cast, GetPoint(row, column), hit) || answer;
            castAgainstEdge(row, column + 1);
            castAgainstEdge(row + 1, column);
            // The diagonal between the two triangles of the first pass. Edges to the left and
            // upwards are left to the points at their other ends.
            castAgainstEdge(row + 1, column - 1);
        }
    return answer;
}
