/*
 * Holds a curved surface whose patches are bounded by shared cubic edges, and works out its shape.
 * Load reads the tables, checks their indices and builds the flat wall tree that the collision
 * queries walk; PostLoad1 then resolves the material animations, from which PostLoad2 takes each
 * patch's material. For its shape, a patch is turned into a net of 16 control points, which
 * NetRows evaluates for single points and whole grids, while TessellatePatch treats triangles by a
 * formula of their own. The last methods convert between distance and parameter along a ledge.
 * Patches remember places in the collision cache, so the surface leaves the cache before they are
 * replaced or cleared.
 */
#include "Scene/Geometry/Surface_K.h"

#include "Base/ReadCursor_K.h"
#include "Collision/ColSurfaceCache_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/Geometry/SurfaceDatas_K.h"

#include <algorithm>
#include <vector>

// A patch just as it lies in the data, so the order and size of the members must not change.
// LoadPatch leaves out the stored Material and CacheEntry: materials come from the animation in
// PostLoad2.
struct Surface_K::StoredPatch {
    uint16_t                Flags, Conditions;
    std::array<uint16_t, 4> Edges;
    uint32_t                Material;
    float                   Sphere[4], Cone[8], Box[15];
    uint32_t                Reserved[5];
    std::array<uint16_t, 4> Normals, TexCoords, TexCoords2;
    uint16_t                CacheEntry, Reserved2;
};

// A sphere of the stored wall tree with up to two children. Bits 0 and 1 of Flags say that a child
// is a curve, bits 2 and 3 that it is missing. Flags of 9 therefore mean that child 0 is a curve
// and child 1 isn't there.
struct Surface_K::EdgeTreeNode {
    Vec4f    BSphere;
    uint32_t Flags;
    uint16_t Children[2];
    uint32_t Reserved[2];

    bool IsCurve(int child) const { return Flags & (1u << child); }
    bool IsMissing(int child) const { return Flags & (4u << child); }
};

// ---- Loading -----------------------------------------------------------------------------------------

void Surface_K::Load(ReadCursor_K& cursor)
{
    // These are read as raw bytes, so a change of layout has to stop the build.
    static_assert(sizeof(StoredPatch) == 172 && sizeof(EdgeTreeNode) == 32 && sizeof(CollisionEdge) == 32 && sizeof(SurfaceEdge) == 8);

    // Has to come before the patches are resized, as the cache still refers to the old ones.
    LeaveCache();
    Points_K::Load(cursor);
    CollisionEdges.Load(cursor);
    ClingSplines.Load(cursor);
    // Patches come before the edges, normals and other tables that they point into. They wait here
    // until those have been read and LoadPatch can check them; only the animation goes straight
    // into the patch.
    std::vector<StoredPatch> stored(cursor.ReadCount(sizeof(StoredPatch) + sizeof(Name_K)));
    Patches.SetSize(static_cast<int>(stored.size()));
    for (size_t i = 0; i < stored.size(); ++i) {
        stored[i] = cursor.Read<StoredPatch>();
        Patches[i].Anim.Load(cursor);
    }
    Edges.Load(cursor);
    Normals.Load(cursor);
    AuxVectors.Load(cursor);
    TexCoords.Load(cursor);
    ConditionLists.Load(cursor);
    DynArray_K<EdgeTreeNode> wallTree;
    wallTree.Load(cursor);
    CollisionTree.reset();
    if (cursor.Read<bool>()) {
        CollisionTree = std::make_unique<SurfaceCollisionTree>();
        if (!CollisionTree->Load(cursor, Patches.GetCount()))
            CollisionTree.reset();  // queries look at every patch then
    }

    // LoadPatch sends bad indices to entry 0, so that entry must exist once there are patches.
    if (!Patches.IsEmpty() && Normals.IsEmpty())
        Normals.Add(K_UpAxis);
    if (!Patches.IsEmpty() && TexCoords.IsEmpty())
        TexCoords.Add({});
    if (!AreIndicesSound() || !ArrangeWalls(wallTree))
        return cursor.Fail();
    for (size_t i = 0; i < stored.size(); ++i)
        if (!LoadPatch(stored[i], Patches[i]))
            return cursor.Fail();
}

/// False when its shape can't be known. What only looks wrong is put right.
bool Surface_K::LoadPatch(const StoredPatch& stored, SurfacePatch& patch) const
{
    patch.Flags      = FlagSet<PatchFlag>::FromWord(stored.Flags);
    patch.Edges      = stored.Edges;
    patch.Normals    = stored.Normals;
    patch.TexCoords  = stored.TexCoords;
    patch.TexCoords2 = stored.TexCoords2;
    for (int i = 0; i < 4; ++i) {
        // An edge that the patch needs can't be replaced, so the load fails. A spare one becomes
        // NoEdge, which GetCorner and GetPatchNet know how to treat.
        if (patch.Edges[i] >= Edges.GetCount()) {
            if (i < patch.GetEdgeCount())
                return false;
            patch.Edges[i] = SurfacePatch::NoEdge;
        }
        if (patch.Normals[i] >= Normals.GetCount())
            patch.Normals[i] = 0;
        if (patch.TexCoords[i] >= TexCoords.GetCount())
            patch.TexCoords[i] = 0;
        if (patch.TexCoords2[i] >= TexCoords.GetCount())
            patch.TexCoords2[i] = 0;
    }
    const int  list    = stored.Conditions;
    // A list begins with its own count. One at 4 with a count of 3 takes the places 4 to 7, so
    // there must be at least 8 entries; otherwise the patch falls back to 0.
    const bool hasList = list < ConditionLists.GetCount() && list + ConditionLists[list] < ConditionLists.GetCount();
    patch.Conditions   = hasList ? stored.Conditions : uint16_t{ 0 };

    const float *const sphere = stored.Sphere, *const cone = stored.Cone, *const box = stored.Box;
    patch.BSphere         = { sphere[0], sphere[1], sphere[2], sphere[3] };
    patch.BackCone.Apex   = { cone[0], cone[1], cone[2] };
    patch.BackCone.Start  = cone[3];
    patch.BackCone.Axis   = { cone[4], cone[5], cone[6] };
    patch.BackCone.Cosine = cone[7];
    patch.Box.Row0        = { box[0], box[1], box[2], box[3] };
    patch.Box.Row1        = { box[4], box[5], box[6], box[7] };
    patch.Box.Row2        = { box[8], box[9], box[10], box[11] };
    patch.Box.HalfExtents = { box[12], box[13], box[14] };
    // Comes last because it needs the half extents just set.
    patch.Box.UpdateRadius();
    return true;
}

bool Surface_K::AreIndicesSound() const
{
    // Once this has passed, GetEdgeCurve and the patch methods read points and edges without
    // checking. The edges of the patches themselves are checked in LoadPatch.
    const auto hasPoints = [&](const SurfaceEdge& edge) {
        const int count = Points.GetCount();
        return edge.Ends[0] < count && edge.Ends[1] < count && edge.Controls[0] < count && edge.Controls[1] < count;
    };
    const auto hasEdge = [&](const CollisionEdge& curve) { return curve.Edge < static_cast<uint32_t>(Edges.GetCount()); };
    return std::all_of(Edges.begin(), Edges.end(), hasPoints) && std::all_of(CollisionEdges.begin(), CollisionEdges.end(), hasEdge)
        && std::all_of(ClingSplines.begin(), ClingSplines.end(), hasEdge);
}

/// False when a sphere holds itself, or something that isn't there.
bool Surface_K::ArrangeWalls(std::span<const EdgeTreeNode> stored)
{
    EdgeTree.Clear();
    // A curve has nothing below it, so its Next is the place right after its own.
    const auto addCurve = [&](int curve) { EdgeTree.Add({ CollisionEdges[curve].BSphere, EdgeTree.GetCount() + 1, curve }); };
    // Without a stored tree the curves form a plain list, and VisitWalls tests each sphere in
    // turn.
    if (stored.empty()) {
        for (int i = 0; i < CollisionEdges.GetCount(); ++i)
            addCurve(i);
        return true;
    }

    // Stands in for recursion: a list of what is still to be placed, worked off from the back.
    struct Open {
        int Index;  ///< of a node, a curve or, at the end of a node, its place in the tree
        enum { Node, Curve, End } Kind;
    };
    std::vector<bool> isPlaced(stored.size());
    std::vector<Open> open{ { 0, Open::Node } };
    while (!open.empty()) {
        const Open next = open.back();
        open.pop_back();
        if (next.Kind == Open::End) {
            // By now the whole branch has been added, so the tree's current size is the first
            // place behind it. A root over two curves ends as the root with Next 3, then the
            // curves with Next 2 and 3.
            EdgeTree[next.Index].Next = EdgeTree.GetCount();
            continue;
        }
        const int count = next.Kind == Open::Curve ? CollisionEdges.GetCount() : static_cast<int>(stored.size());
        if (next.Index >= count)
            return false;
        if (next.Kind == Open::Curve) {
            addCurve(next.Index);
            continue;
        }
        // Coming to a node twice means a loop or a shared branch. Without this check a loop would
        // never end.
        if (isPlaced[next.Index])
            return false;
        isPlaced[next.Index] = true;

        const EdgeTreeNode& node = stored[next.Index];
        // The end mark goes in before the children and so comes out after them. Next stays 0 until
        // then.
        open.push_back({ EdgeTree.Add({ node.BSphere, 0, -1 }), Open::End });
        for (const int child : { 1, 0 })  // the first one is taken next
            if (!node.IsMissing(child))
                open.push_back({ node.Children[child], node.IsCurve(child) ? Open::Curve : Open::Node });
    }
    return true;
}

void Surface_K::PostLoad1()
{
    Points_K::PostLoad1();
    for (SurfacePatch& patch : Patches)
        patch.Anim.Resolve(*this);
}

void Surface_K::PostLoad2()
{
    // Needs the animations that PostLoad1 resolved. A patch without one gets an empty material.
    for (SurfacePatch& patch : Patches)
        patch.Material = patch.Anim ? patch.Anim->Material.GetHandle() : HandleTo<Material_K>();
}

bool Surface_K::MarkUsed()
{
    if (!Points_K::MarkUsed())
        return false;
    // Skipped when the base class answers false, so the animations are marked only together with
    // the surface.
    for (const SurfacePatch& patch : Patches)
        patch.Anim.MarkUsed();
    return true;
}

void Surface_K::LeaveCache()
{
    // The cache may not exist, and then there is nothing to leave.
    if (gData.ColSurfaceCache)
        gData.ColSurfaceCache->Leave(*this);
}

void Surface_K::ReleaseData()
{
    Points_K::ReleaseData();
    // Must come before Patches.Clear, for the same reason as in Load.
    LeaveCache();
    ReleaseCollisionData();
    Edges.Clear();
    Patches.Clear();
    Normals.Clear();
    AuxVectors.Clear();
    TexCoords.Clear();
    ConditionLists.Clear();
    Flags.Clear(FlagSet<ObjectFlag>::FromWord(0x800000));
}

void Surface_K::ReleaseCollisionData()
{
    // Without the tree, patch queries fall back to looking at every patch, so the patches still
    // collide. Walls and ledges are gone.
    CollisionTree.reset();
    CollisionEdges.Clear();
    ClingSplines.Clear();
    EdgeTree.Clear();
}

void SurfaceDatas_K::CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object)
{
    // Makes the new object under this one's name first, so that the base class has a target to
    // copy to.
    target = HandleTo<ObjectDatas_K>(gData.ClassMgr->NewObjectNamed(K_NameCrc("SurfaceDatas_K"), GetNameId()));
    ObjectDatas_K::CopyTo(target, object);
}

// ---- Shape -------------------------------------------------------------------------------------------

namespace {

/// Points of a net along v = const, made of one curve for each column.
class NetRows {
public:
    // The four columns are set up once, after which a row at any v costs four evaluations and one
    // conversion. The net lies row by row, so a column takes every fourth point.
    explicit NetRows(const Surface_K::PatchNet& net)
    {
        for (int column = 0; column < 4; ++column)
            Columns[column] = CubicCurve::FromBezier(net[column], net[4 + column], net[8 + column], net[12 + column]);
    }
    CubicCurve GetRow(float v) const
    {
        return CubicCurve::FromBezier(Columns[0].PositionAt(v), Columns[1].PositionAt(v), Columns[2].PositionAt(v),
                                      Columns[3].PositionAt(v));
    }

private:
    CubicCurve Columns[4];
};

float Share(int part, int whole)
{
    return static_cast<float>(part) / static_cast<float>(whole);
}

}  // namespace

Vec3f Surface_K::GetCorner(const SurfacePatch& patch, int corner) const
{
    // A side without an edge has shrunk to a point at corner 0. Edge 0 must therefore be there, or
    // this would call itself without end.
    if (patch.Edges[corner] == SurfacePatch::NoEdge)
        return GetCorner(patch, 0);
    // Bit corner + 1 says that the patch runs along this edge backward. Flags of 6 turn edges 0
    // and 1 round, so those corners are read from Ends[1].
    const int reversed = patch.Flags.ToWord() >> (corner + 1) & 1;
    return Points[Edges[patch.Edges[corner]].Ends[reversed]];
}

Surface_K::PatchNet Surface_K::GetPatchNet(const SurfacePatch& patch) const
{
    // Around the patch: each edge gives its first three points
    constexpr int places[4][3] = { { 0, 1, 2 }, { 3, 7, 11 }, { 15, 14, 13 }, { 12, 8, 4 } };
    PatchNet      net;
    for (int i = 0; i < 4; ++i) {
        const int* const place = places[i];
        // All points of the missing side fall on corner 0, so a three-sided patch can be evaluated
        // as a four-sided one with one side closed up.
        if (patch.Edges[i] == SurfacePatch::NoEdge) {
            net[place[0]] = net[place[1]] = net[place[2]] = GetCorner(patch, 0);
            continue;
        }
        const SurfaceEdge& edge     = Edges[patch.Edges[i]];
        const int          reversed = patch.Flags.ToWord() >> (i + 1) & 1;
        net[place[0]]               = Points[edge.Ends[reversed]];
        // A reversed edge swaps its controls as well as its ends, so the first control is the one
        // near the corner where the side begins.
        net[place[1]]               = Points[edge.Controls[reversed]];
        net[place[2]]               = Points[edge.Controls[1 - reversed]];
    }
    // The inner ones make a parallelogram at each corner.
    net[5]  = net[1] + net[4] - net[0];
    // With net[3] at (3, 0), net[2] at (2, 0) and net[7] at (3, 1), this gives (2, 1). It reads
    // the border points, so it has to follow the loop.
    net[6]  = net[2] + net[7] - net[3];
    net[10] = net[11] + net[14] - net[15];
    net[9]  = net[13] + net[8] - net[12];
    return net;
}

Vec3f Surface_K::EvaluatePatch(int patch, const Vec2f& uv, Vec3f* alongU, Vec3f* alongV) const
{
    const PatchNet net = GetPatchNet(Patches[patch]);
    *alongU            = NetRows(net).GetRow(uv.y).TangentAt(uv.x);

    PatchNet turned;
    // Swaps rows and columns, so that NetRows yields the curve along v at a fixed u. Place 6, for
    // example, is filled from net[9]. Both tangents come out as rates of change and not as unit
    // vectors.
    for (int i = 0; i < 16; ++i)
        turned[i] = net[i % 4 * 4 + i / 4];
    const CubicCurve column = NetRows(turned).GetRow(uv.x);
    *alongV                 = column.TangentAt(uv.y);
    return column.PositionAt(uv.y);
}

void Surface_K::TessellatePatchGrid(int patch, int columns, int rows, std::span<Vec3f> points) const
{
    const NetRows net(GetPatchNet(Patches[patch]));
    size_t        next = 0;
    for (int row = 0; row <= rows; ++row) {
        // Writes (columns + 1) * (rows + 1) points, row by row, and the span must have room for
        // them. With 4 by 4 quads, row 1 and column 2 is place 7, at u = 0.5 and v = 0.25. Neither
        // count may be 0.
        const CubicCurve curve = net.GetRow(Share(row, rows));
        for (int column = 0; column <= columns; ++column)
            points[next++] = curve.PositionAt(Share(column, columns));
    }
}

// Either span may be empty when its values aren't wanted; the count is answered all the same. For
// n = 4 it is 25 for a four-sided patch and 15 for a triangle.
int Surface_K::TessellatePatch(int n, int index, std::span<Vec3f> points, std::span<Vec2f> texCoords) const
{
    const SurfacePatch& patch = Patches[index];
    const Vec2f         uv[]  = { GetTexCoord(patch, 0), GetTexCoord(patch, 1), GetTexCoord(patch, 2), GetTexCoord(patch, 3) };
    if (!patch.Flags.Has(PatchFlag::Triangle)) {
        if (!points.empty())
            TessellatePatchGrid(index, n, n, points);
        if (!texCoords.empty())
            for (int i = 0; i < (n + 1) * (n + 1); ++i) {
                const float u = Share(i % (n + 1), n), v = Share(i / (n + 1), n);
                texCoords[i] = (1 - u) * (1 - v) * uv[0] + u * (1 - v) * uv[1] + u * v * uv[2] + (1 - u) * v * uv[3];
            }
        return (n + 1) * (n + 1);
    }

    // Of the fourth degree, its edges raised from the third
    struct Side {
        Vec3f Corner, Near, Far;  ///< the controls near both ends
        Vec3f Points[3];
    } sides[3];
    for (int i = 0; i < 3; ++i) {
        const SurfaceEdge& edge     = Edges[patch.Edges[i]];
        const int          reversed = patch.Flags.ToWord() >> (i + 1) & 1;
        sides[i].Corner             = Points[edge.Ends[reversed]];
        sides[i].Near               = Points[edge.Controls[reversed]];
        sides[i].Far                = Points[edge.Controls[1 - reversed]];
    }
    Vec3f inner[3];
    for (int i = 0; i < 3; ++i) {
        Side& side     = sides[i];
        // Raising the degree doesn't change the curve, so a triangle still meets its neighbours
        // along their common cubic edge. On one axis the controls 0, 3, 6, 9 become 0, 2.25, 4.5,
        // 6.75, 9.
        side.Points[0] = Vec3f::Lerp(side.Corner, side.Near, 0.75f);
        side.Points[1] = Vec3f::Lerp(side.Near, side.Far, 0.5f);
        // Reads the corner of the next side, which is why the sides are filled in a loop of their
        // own before this one.
        side.Points[2] = Vec3f::Lerp(side.Far, sides[(i + 1) % 3].Corner, 0.25f);
        // Completes a parallelogram from the corner and the two controls next to it, one on this
        // side and one on the side that ends here.
        inner[i]       = side.Near + sides[(i + 2) % 3].Far - side.Corner;
    }
    int count = 0;
    for (int row = 0; row <= n; ++row)
        for (int column = 0; column <= row; ++column, ++count) {
            // The weights of the three corners, which add up to 1. Row 0 is corner 0 alone, and
            // the last row runs from corner 2 to corner 1. With n = 4, row 2 and column 1 give
            // 0.5, 0.25 and 0.25.
            const float weights[3] = { 1 - Share(row, n), Share(column, n), Share(row - column, n) };
            if (!texCoords.empty())
                texCoords[count] = weights[0] * uv[0] + weights[1] * uv[1] + weights[2] * uv[2];
            if (points.empty())
                continue;
            Vec3f point;
            for (int i = 0; i < 3; ++i) {
                const float a = weights[i], b = weights[(i + 1) % 3], c = weights[(i + 2) % 3];
                // Each turn of the loop covers one corner, the three points of the side after it
                // and one inner point, 15 controls in all. Their factors add up to (a + b + c)^4 =
                // 1.
                point += a * a * a * a * sides[i].Corner + 4 * a * a * a * b * sides[i].Points[0] + 6 * a * a * b * b * sides[i].Points[1]
                       + 4 * a * b * b * b * sides[i].Points[2] + 12 * a * a * b * c * inner[i];
            }
            points[count] = point;
        }
    return count;
}

int Surface_K::GetOuterCorners(std::span<Vec3f> corners) const
{
    // A corner of the whole surface belongs to one patch, and so to two edges.
    std::vector<int> uses(Points.GetCount());
    for (const SurfacePatch& patch : Patches)
        for (int i = 0; i < patch.GetEdgeCount(); ++i)
            for (const uint16_t end : Edges[patch.Edges[i]].Ends)
                ++uses[end];
    size_t count = 0;
    // Two four-sided patches side by side count 4 at their two common corners and 2 at the outer
    // four, so only the outer ones are taken. The search also stops when the span is full.
    for (int i = 0; i < Points.GetCount() && count < corners.size(); ++i)
        if (uses[i] == 2)
            corners[count++] = Points[i];
    return static_cast<int>(count);
}

bool Surface_K::GetUVFlowDirection(int index, Vec3f* direction) const
{
    const SurfacePatch&         patch = Patches[index];
    const MaterialAnim_K* const anim  = patch.Anim.Get();
    if (!anim || anim->UVOffsetTrack.IsEmpty())
        return false;
    // A picture moves against the shift of its texture coordinates, hence the minus.
    const Vec2f flow = -anim->UVOffsetTrack.GetSlope(anim->Time);
    const Vec2f t1 = GetTexCoord(patch, 1) - GetTexCoord(patch, 0), t2 = GetTexCoord(patch, 2) - GetTexCoord(patch, 0);
    // Splits the flow into shares of the two texture sides and applies these to the same sides in
    // space. With t1 = (1, 0), t2 = (1, 1) and a flow of (0, 1), the shares are -1 and 1, which
    // leads from corner 1 to corner 2. The result isn't a unit vector.
    const float area = t1.x * t2.y - t2.x * t1.y;
    // Sides on one line, or a NaN, can't be solved; direction then stays as it was.
    if (!(std::abs(area) > K_Epsilon))
        return false;
    const Vec3f origin = GetCorner(patch, 0);
    *direction         = (flow.x * t2.y - t2.x * flow.y) / area * (GetCorner(patch, 1) - origin)
               + (t1.x * flow.y - flow.x * t1.y) / area * (GetCorner(patch, 2) - origin);
    return true;
}

CubicCurve Surface_K::GetEdgeCurve(uint32_t index, const Mat4x4& matrix) const
{
    const SurfaceEdge& edge = Edges[index];
    const auto         at   = [&](uint16_t point) { return matrix.TransformPoint(Points[point]); };
    // Runs in the edge's stored direction, whatever the patches say about reversing it. Wall
    // pieces and ledge parameters count from Ends[0].
    return CubicCurve::FromBezier(at(edge.Ends[0]), at(edge.Controls[0]), at(edge.Controls[1]), at(edge.Ends[1]));
}

// ---- ClingSplines ------------------------------------------------------------------------------------------

namespace {

// Must equal CurvePieces in Surface_Collision.cpp, so that the parameter of a ledge hit and the
// lengths measured here use the same pieces.
constexpr int LedgePieces = ColSurfaceCache_K::Level + 1;

}  // namespace

float Surface_K::GetSplineParameterAt(const Mat4x4& matrix, int ledge, float distance, Vec3f* point) const
{
    const CubicCurve curve    = GetEdgeCurve(ClingSplines[ledge].Edge, matrix);
    Vec3f            previous = curve.D;
    for (int i = 1; i <= LedgePieces; ++i) {
        const Vec3f next   = curve.PositionAt(Share(i, LedgePieces));
        const float length = Vec3f::Distance(previous, next);
        if (distance < length) {
            // With five pieces, each 2 long, a distance of 5 leaves 1 for the third piece and
            // gives 0.4 + 0.5 / 5 = 0.5. The point is then taken from the curve itself and not
            // from the chord.
            const float parameter = Share(i - 1, LedgePieces) + distance / length / LedgePieces;
            *point                = curve.PositionAt(parameter);
            return parameter;
        }
        distance -= length;
        previous = next;
    }
    *point = previous;
    // A distance past the end stops at the curve's last point.
    return 1;
}

float Surface_K::GetSplineLengthAt(const Mat4x4& matrix, int ledge, float parameter, Vec3f* point) const
{
    constexpr float  step     = 1.0f / LedgePieces;
    const CubicCurve curve    = GetEdgeCurve(ClingSplines[ledge].Edge, matrix);
    Vec3f            previous = curve.D;
    float            length = 0, left = parameter;
    for (int i = 1; i <= LedgePieces; ++i) {
        const Vec3f next  = curve.PositionAt(Share(i, LedgePieces));
        const float piece = Vec3f::Distance(previous, next);
        if (left < step) {
            if (point)
                *point = curve.PositionAt(parameter);
            // The way back from GetSplineParameterAt: with five pieces of length 2, a parameter of
            // 0.5 uses up two steps and leaves 0.1, so the length is 4 + 0.1 * 2 / 0.2 = 5.
            return length + left * piece / step;
        }
        length += piece;
        left -= step;
        previous = next;
    }
    if (point)
        *point = previous;
    return length;
}
