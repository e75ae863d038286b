#include "Collision/BoxContacts.h"

#include "Collision/CollisionFace.h"

#include <algorithm>
#include <initializer_list>
#include <utility>

// Both generators look for the direction in which the shapes overlap least. When there's one in which they don't
// overlap at all, they are apart; otherwise that direction is the normal, and its kind says where the contacts are:
// a face of one shape cut to the size of the other's, or the point where two edges cross.

namespace {

float Get(const Vec3f& v, int axis)
{
    return axis == 0 ? v.x : axis == 1 ? v.y : v.z;
}

int LargestComponent(const Vec3f& v)
{
    const float x = std::abs(v.x), y = std::abs(v.y), z = std::abs(v.z);
    if (y > x)
        return y > z ? 1 : 2;
    return x > z ? 0 : 2;
}

/// Components along the box's axes.
Vec3f ToBox(const OrientedBox& box, const Vec3f& v)
{
    return { box.Axes[0].DotProduct(v), box.Axes[1].DotProduct(v), box.Axes[2].DotProduct(v) };
}

/// A convex outline in space, cut by one plane after the other.
class Outline {
public:
    Outline(std::initializer_list<Vec3f> corners) : Count(static_cast<int>(corners.size())) { std::ranges::copy(corners, Points.begin()); }

    void Move(const Vec3f& way)
    {
        for (int i = 0; i < Count; ++i)
            Points[i] += way;
    }

    /// Keeps what lies where normal . p + offset >= 0.
    void Cut(const Vec3f& normal, float offset)
    {
        const auto old      = Points;
        const int  oldCount = std::exchange(Count, 0);
        for (int i = 0; i < oldCount; ++i) {
            const Vec3f& from = old[i];
            const Vec3f& to   = old[(i + 1) % oldCount];
            const float  here = normal.DotProduct(from) + offset, there = normal.DotProduct(to) + offset;
            if (here >= 0.0f)
                Add(from);
            if (here * there < 0.0f)
                Add(Vec3f::Lerp(from, to, here / (here - there)));
        }
    }

    const Vec3f* begin() const { return Points.data(); }
    const Vec3f* end() const { return Points.data() + Count; }

private:
    void Add(const Vec3f& point)
    {
        if (Count < static_cast<int>(Points.size()))
            Points[Count++] = point;
    }

    std::array<Vec3f, 12> Points;  // four corners and five cuts at most, each of which adds one
    int                   Count;
};

/// The face of a box that looks most along a direction, seen from the box's centre.
Outline FaceTowards(const OrientedBox& box, const Vec3f& direction)
{
    const Vec3f along = ToBox(box, direction);
    const int   axis  = LargestComponent(along);
    const int   a = axis == 0 ? 1 : 0, b = axis == 2 ? 1 : 2;
    const Vec3f centre = box.Axes[axis] * (Get(along, axis) < 0.0f ? -Get(box.HalfExtents, axis) : Get(box.HalfExtents, axis));
    const Vec3f u = box.Axes[a] * Get(box.HalfExtents, a), v = box.Axes[b] * Get(box.HalfExtents, b);
    return { centre - u - v, centre - u + v, centre + u + v, centre + u - v };
}

/// Cuts what lies beside a box, seen along one of its axes. The outline is relative to the box's centre.
void CutToSides(const OrientedBox& box, int axis, Outline& outline)
{
    for (int i = 0; i < 3; ++i) {
        if (i == axis)
            continue;
        outline.Cut(box.Axes[i], Get(box.HalfExtents, i));
        outline.Cut(-box.Axes[i], Get(box.HalfExtents, i));
    }
}

/// The corner that lies farthest in a direction.
Vec3f FarthestCorner(const OrientedBox& box, const Vec3f& direction)
{
    Vec3f corner = box.Centre;
    for (int i = 0; i < 3; ++i)
        corner += box.Axes[i] * (box.Axes[i].DotProduct(direction) > 0.0f ? Get(box.HalfExtents, i) : -Get(box.HalfExtents, i));
    return corner;
}

/// How far along each of two lines their nearest points lie. Directions are unit.
std::pair<float, float> K_LineClosestApproach(const Vec3f& pa, const Vec3f& ua, const Vec3f& pb, const Vec3f& ub)
{
    const float cosine = ua.DotProduct(ub), sine2 = 1.0f - cosine * cosine;
    if (!(sine2 > 0.0001f))
        return { 0.0f, 0.0f };
    const float qa = ua.DotProduct(pb - pa), qb = -ub.DotProduct(pb - pa);
    return { (qa + cosine * qb) / sine2, (cosine * qa + qb) / sine2 };
}

/// The direction in which two shapes overlap least.
struct Overlap {
    float Depth = 0;
    Vec3f Normal;
    int   Code = 0;  ///< what gave the direction; 0: the shapes are apart
};

// ---- Two boxes -----------------------------------------------------------------------------------------

/// Codes 1 to 3: a face of a; 4 to 6: a face of b; from 7 on: an edge of each.
Overlap FindOverlap(const OrientedBox& a, const OrientedBox& b)
{
    const Vec3f between = b.Centre - a.Centre, offset = ToBox(a, between);
    float       turn[3][3], size[3][3];  // b's axes in a's, and without sign
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j) {
            turn[i][j] = a.Axes[i].DotProduct(b.Axes[j]);
            size[i][j] = std::abs(turn[i][j]);
        }
    }

    float      best = -1e14f;  // least overlap so far, below 0
    Vec3f      normal;
    int        code    = 0;
    const auto tryFace = [&](float distance, float reach, const Vec3f& axis, int axisCode) {
        const float gap = std::abs(distance) - reach;
        if (gap > best) {
            best   = gap;
            normal = distance < 0.0f ? -axis : axis;
            code   = axisCode;
        }
        return gap <= 0.0f;
    };
    for (int i = 0; i < 3; ++i) {
        const float reach =
            Get(a.HalfExtents, i) + b.HalfExtents.x * size[i][0] + b.HalfExtents.y * size[i][1] + b.HalfExtents.z * size[i][2];
        if (!tryFace(Get(offset, i), reach, a.Axes[i], 1 + i))
            return {};
    }
    for (int j = 0; j < 3; ++j) {
        const float reach =
            Get(b.HalfExtents, j) + a.HalfExtents.x * size[0][j] + a.HalfExtents.y * size[1][j] + a.HalfExtents.z * size[2][j];
        if (!tryFace(b.Axes[j].DotProduct(between), reach, b.Axes[j], 4 + j))
            return {};
    }
    for (int i = 0; i < 3; ++i) {
        const int i1 = (i + 1) % 3, i2 = (i + 2) % 3;
        for (int j = 0; j < 3; ++j) {
            const int j1 = (j + 1) % 3, j2 = (j + 2) % 3;
            // Nearly parallel edges have no direction of their own: rounding alone would part the boxes.
            const float length = std::hypot(turn[i1][j], turn[i2][j]);
            if (!(length > 0.001f))
                continue;
            const float distance = Get(offset, i2) * turn[i1][j] - Get(offset, i1) * turn[i2][j];
            const float reach    = Get(a.HalfExtents, i1) * size[i2][j] + Get(a.HalfExtents, i2) * size[i1][j]
                              + Get(b.HalfExtents, j1) * size[i][j2] + Get(b.HalfExtents, j2) * size[i][j1];
            const float gap = (std::abs(distance) - reach) / length;
            if (gap > 0.0f)
                return {};
            if (10.0f * gap > best) {  // faces give steadier contacts
                best   = gap;
                normal = (a.Axes[i2] * turn[i1][j] - a.Axes[i1] * turn[i2][j]) / (distance < 0.0f ? -length : length);
                code   = 7 + i * 3 + j;
            }
        }
    }
    return { -best, normal, code };
}

void AddEdgeContact(const OrientedBox& a, const OrientedBox& b, const Overlap& overlap, BoxContacts& contacts)
{
    const Vec3f edgeA = a.Axes[(overlap.Code - 7) / 3], edgeB = b.Axes[(overlap.Code - 7) % 3];
    const Vec3f cornerA = FarthestCorner(a, overlap.Normal), cornerB = FarthestCorner(b, -overlap.Normal);
    const auto [alongA, alongB] = K_LineClosestApproach(cornerA, edgeA, cornerB, edgeB);
    const Vec3f middle          = ((cornerA + edgeA * alongA) + (cornerB + edgeB * alongB)) * 0.5f;
    contacts.Add(middle + overlap.Normal * (overlap.Depth * 0.5f), overlap.Depth);
}

/// The other box's face is cut to the sides of the face that gave the normal; what lies beneath it touches.
void AddFaceContacts(const OrientedBox& a, const OrientedBox& b, const Overlap& overlap, BoxContacts& contacts)
{
    const bool         fromA     = overlap.Code <= 3;
    const OrientedBox& reference = fromA ? a : b;
    const OrientedBox& incident  = fromA ? b : a;
    const Vec3f        outwards  = fromA ? overlap.Normal : -overlap.Normal;
    const int          axis      = (overlap.Code - 1) % 3;
    Outline            outline   = FaceTowards(incident, -outwards);
    outline.Move(incident.Centre - reference.Centre);
    CutToSides(reference, axis, outline);
    for (const Vec3f& point : outline) {
        const float depth = Get(reference.HalfExtents, axis) - outwards.DotProduct(point);
        if (depth >= 0.0f)
            contacts.Add(reference.Centre + point + outwards * (depth * 0.5f), depth);
    }
}

// ---- A box and a face ----------------------------------------------------------------------------------

/// Codes 1: the face; 2 to 4: a face of the box; from 5 on: an edge of each.
Overlap FindOverlap(const OrientedBox& box, const CollisionFace& face)
{
    constexpr float apart = -1e-10f;
    const Vec3f     toV0 = face.V0 - box.Centre, normalInBox = ToBox(box, face.N);

    float best = 1e30f;  // least overlap so far
    Vec3f normal;
    int   code = 0;

    const float reach = K_AbsDot(box.HalfExtents, Vec4f::FromVec3(normalInBox)), height = -face.N.DotProduct(toV0);
    if (std::abs(height) > reach)
        return {};
    if (face.NLength > 0.0f) {
        best   = (reach - height) / face.NLength;
        normal = -face.Plane;
        code   = 1;
    }

    for (int i = 0; i < 3; ++i) {
        const Vec3f& axis = box.Axes[i];
        const float  p0 = axis.DotProduct(toV0), p1 = p0 + axis.DotProduct(face.E0), p2 = p0 + axis.DotProduct(face.E1);
        const float  ahead  = Get(box.HalfExtents, i) - std::min({ p0, p1, p2 });  // overlap with the triangle in front
        const float  behind = Get(box.HalfExtents, i) + std::max({ p0, p1, p2 });
        if (ahead * behind < apart)
            return {};
        if (std::min(ahead, behind) < best) {
            best   = std::min(ahead, behind);
            normal = behind < ahead ? -axis : axis;
            code   = 2 + i;
        }
    }

    const Vec3f edges[3] = { face.E0, face.E1, face.E2 };
    for (int i = 0; i < 3; ++i) {
        const int i1 = (i + 1) % 3, i2 = (i + 2) % 3;
        for (int j = 0; j < 3; ++j) {
            const Vec3f axis = box.Axes[i].Cross(edges[j]);
            const float p0 = axis.DotProduct(toV0), p1 = j == 0 ? p0 + Get(normalInBox, i) : p0 - Get(normalInBox, i);
            const float size = Get(box.HalfExtents, i2) * std::abs(box.Axes[i1].DotProduct(edges[j]))
                             + Get(box.HalfExtents, i1) * std::abs(box.Axes[i2].DotProduct(edges[j]));
            const float ahead = size - std::min(p0, p1), behind = size + std::max(p0, p1);
            if (ahead * behind < apart)
                return {};
            const float length = axis.GetNorm();
            if (!(length > 0.00001f))
                continue;
            const float depth = std::min(ahead, behind) / length;
            if (best > 1.5f * depth) {  // faces give steadier contacts
                best   = depth;
                normal = axis / (behind < ahead ? -length : length);
                code   = 5 + i * 3 + j;
            }
        }
    }
    return { best, normal, code };
}

/// What of the box's nearest face lies over the face.
void AddContactsOnFace(const OrientedBox& box, const CollisionFace& face, BoxContacts& contacts)
{
    Outline outline = FaceTowards(box, contacts.Normal);
    outline.Move(box.Centre - face.V0);
    for (const Vec4f& plane : face.ClipPlanes)
        outline.Cut(plane.ToVec3(), plane.w);
    for (const Vec3f& point : outline)
        contacts.Add(face.V0 + point, std::max(0.0f, contacts.Normal.DotProduct(point)));
}

/// What of the face lies under a side of the box.
void AddContactsOnSide(const OrientedBox& box, int axis, const CollisionFace& face, BoxContacts& contacts)
{
    const float half = Get(box.HalfExtents, axis);
    const Vec3f toV0 = face.V0 - box.Centre;
    Outline     outline{ toV0, toV0 + face.E0, toV0 + face.E1 };
    outline.Cut(-contacts.Normal, half);
    CutToSides(box, axis, outline);
    for (const Vec3f& point : outline)
        contacts.Add(box.Centre + point, std::max(0.0f, half - contacts.Normal.DotProduct(point)));
}

/// Where an edge of the box crosses one of the face, if they reach each other.
void AddContactOfEdges(const OrientedBox& box, int boxEdge, const CollisionFace& face, int faceEdge, float depth, BoxContacts& contacts)
{
    const Vec3f& axis   = box.Axes[boxEdge];
    const Vec3f& whole  = faceEdge == 0 ? face.E0 : faceEdge == 1 ? face.E1 : face.E2;
    const Vec3f  corner = FarthestCorner(box, contacts.Normal), start = faceEdge == 2 ? face.V1 : face.V0;
    const float  length              = whole.GetNorm();
    const Vec3f  edge                = whole / length;
    const auto [alongBox, alongFace] = K_LineClosestApproach(corner, axis, start, edge);
    const Vec3f onBox                = corner + axis * alongBox;
    if (std::abs(axis.DotProduct(onBox - box.Centre)) <= Get(box.HalfExtents, boxEdge) && alongFace >= 0.0f && alongFace <= length)
        contacts.Add((onBox + start + edge * alongFace) * 0.5f, depth);
}

}  // namespace

int K_BoxBoxContacts(const OrientedBox& a, const OrientedBox& b, BoxContacts* contacts)
{
    const Overlap overlap = FindOverlap(a, b);
    if (overlap.Code == 0 || !contacts)
        return overlap.Code != 0;

    contacts->Normal = overlap.Normal;
    contacts->Count  = 0;
    if (overlap.Code >= 7)
        AddEdgeContact(a, b, overlap, *contacts);
    else
        AddFaceContacts(a, b, overlap, *contacts);
    return contacts->Count;
}

int K_BoxTriangleContacts(const OrientedBox& box, const CollisionFace& face, BoxContacts* contacts)
{
    const Overlap overlap = FindOverlap(box, face);
    if (overlap.Code == 0 || !contacts)
        return overlap.Code != 0;

    BoxContacts found;
    found.Normal = overlap.Normal;
    if (overlap.Code == 1)
        AddContactsOnFace(box, face, found);
    else if (overlap.Code <= 4)
        AddContactsOnSide(box, overlap.Code - 2, face, found);
    else
        AddContactOfEdges(box, (overlap.Code - 5) / 3, face, (overlap.Code - 5) % 3, overlap.Depth, found);
    if (found.Count > 0)
        *contacts = found;
    return found.Count;
}
