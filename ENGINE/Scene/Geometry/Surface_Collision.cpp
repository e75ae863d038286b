// What a curved surface answers to collision queries: its patches, its fences and its ledges.

#include "Collision/ColShapes.h"
#include "Collision/ColSurfaceCache_K.h"
#include "Collision/ColTriangleCache_K.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/CurveHit_K.h"
#include "Collision/Primitives.h"
#include "Collision/QueryShapes.h"
#include "Collision/Sphere.h"
#include "Collision/SphereCasts.h"
#include "Kernel/Globals_K.h"
#include "Scene/Geometry/Surface_K.h"
#include "Scene/Node_K.h"

namespace {

constexpr int Quads       = ColSurfaceCache_K::Level;
constexpr int CurvePieces = Quads + 1;
// GetPatchCache lays its grid straight over the items of one cache entry, so a finer level needs
// larger entries too.
static_assert(PatchGrid::SizeOf(Quads) <= ColSurfaceCache_K::PointsPerEntry);

bool IsExcluded(CollisionMask exclude, uint32_t what)
{
    // Every bit of `what` has to be excluded: excluding 01 out of a group 11 leaves the group in,
    // and the single kinds are sorted out later.
    return (exclude.Kinds & what) == what;
}

}  // namespace

// ---- Patches -----------------------------------------------------------------------------------------

PatchGrid Surface_K::GetPatchCache(int index)
{
    ColSurfaceCache_K& cache = *gData.ColSurfaceCache;
    SurfacePatch&      patch = Patches[index];
    // The patch remembers its cache entry between queries. Only a patch without one is
    // tessellated; otherwise the grid in the entry is used as it was left.
    const bool         isNew = patch.CacheEntry == NoCacheEntry;
    if (isNew)
        patch.CacheEntry = cache.TakeLeastRecent(*this, static_cast<uint16_t>(index));
    cache.Touch(patch.CacheEntry);
    // The grid works on the cache's own memory, which is how points set once are still there at
    // the next call. Use it before asking for other patches, which may take over entries.
    PatchGrid grid(cache.GetItems(patch.CacheEntry), Quads);
    if (isNew) {
        std::array<Vec3f, (Quads + 1) * (Quads + 1)> points;
        TessellatePatchGrid(index, Quads, Quads, points);
        // The points lie row by row, so i / (Quads + 1) is the row and the remainder the column.
        // Prepare comes after the last of them has been set.
        for (int i = 0; i < static_cast<int>(points.size()); ++i)
            grid.SetPoint(i / (Quads + 1), i % (Quads + 1), points[i]);
        grid.Prepare();
    }
    return grid;
}

Vec3f Surface_K::GetPatchPoint(int patch, const Vec2f& uv)
{
    const PatchGrid grid = GetPatchCache(patch);
    // Stops just short of Quads, so that a uv of 1 falls into the last cell and column + 1 and row
    // + 1 stay on the grid. With 4 quads a side, uv.x = 0.6 gives x = 2.4, which is column 2 and u
    // = 0.4.
    const float     x = K_Clamp(uv.x * Quads, 0, Quads - 0.0001f), y = K_Clamp(uv.y * Quads, 0, Quads - 0.0001f);
    const int       column = static_cast<int>(x), row = static_cast<int>(y);
    const float     u = x - static_cast<float>(column), v = y - static_cast<float>(row);
    const Vec3f     right = grid.GetPoint(row, column + 1), below = grid.GetPoint(row + 1, column);
    // Each cell is two flat triangles that share the diagonal from `right` to `below`. This one
    // holds the cell's first corner, and the code after it measures back from the opposite corner.
    // On the diagonal both give the same point.
    if (u + v < 1) {
        const Vec3f corner = grid.GetPoint(row, column);
        return corner + u * (right - corner) + v * (below - corner);
    }
    const Vec3f corner = grid.GetPoint(row + 1, column + 1);
    return corner + (1 - u) * (below - corner) + (1 - v) * (right - corner);
}

// The lower triangle has a at the cell's first corner, b below it and c to its right. The other
// one has a at the right, b below and c at the opposite corner, so its shares count backward.
// These are the two triangles that GetPatchPoint uses.
Vec2f K_CellPointToPatchUV(const Vec3f& point, const Vec3f& a, const Vec3f& b, const Vec3f& c, int n, int row, int column, bool isLower)
{
    // The point as s and t along two sides, seen along the triangle's normal
    const Vec3f origin = isLower ? a : c, across = isLower ? c - a : b - c, down = isLower ? b - a : a - c;
    const Vec3f normal = across.Cross(down), way = point - origin;
    // A triangle without area gets 0 here, which makes s and t 0 and so answers with the origin
    // corner.
    const float inverse = K_InverseOrZero(normal.GetNorm2());
    const float s = way.Cross(down).DotProduct(normal) * inverse, t = across.Cross(way).DotProduct(normal) * inverse;
    const Vec2f cell{ static_cast<float>(column), static_cast<float>(row) };
    // With n = 4, row 1, column 2, s = 0.5 and t = 0.25, the lower triangle gives (2.5, 1.25) / 4
    // = (0.625, 0.3125) and the other one (2.5, 1.75) / 4 = (0.625, 0.4375).
    return (isLower ? cell + Vec2f{ s, t } : cell + Vec2f{ 1 - s, 1 - t }) / static_cast<float>(n);
}

/// Calls visit(index, patch, surface flags) for those of the patches near a query, or for all without a collision tree, until it
/// answers false.
template <class Visit>
void Surface_K::VisitPatches(std::span<const uint16_t> near, Visit&& visit)
{
    // Without a tree `near` isn't read, so callers pass an empty span then. With a tree, an empty
    // span means that no patch is near.
    const int count = CollisionTree ? static_cast<int>(near.size()) : Patches.GetCount();
    for (int i = 0; i < count; ++i) {
        const int index = CollisionTree ? near[i] : i;
        if (!visit(index, Patches[index], Material_K::GetCollisionWord(Patches[index].Material.Get())))
            return;
    }
}

// ---- Walls -------------------------------------------------------------------------------------------

/// The curve as straight pieces: visit(from, to).
template <class Visit>
void Surface_K::VisitPieces(const CubicCurve& curve, Visit&& visit)
{
    Vec3f from = curve.D;
    // Pieces are equal in the curve's parameter and not in length. Each starts exactly where the
    // last one ended, so the wall has no gaps.
    for (int i = 1; i <= CurvePieces; ++i) {
        const Vec3f to = curve.PositionAt(static_cast<float>(i) / CurvePieces);
        visit(from, to);
        from = to;
    }
}

/// Calls visit(curve) for the wall curves whose spheres a query meets, until it answers false.
template <class Meets, class Visit>
void Surface_K::VisitWalls(Meets&& meets, Visit&& visit) const
{
    // The tree lies flat, each sphere directly followed by what it holds. A miss jumps to Next,
    // behind the whole branch, while a hit steps on to the first child, so no stack is needed. If
    // a root at 0 holds curves at 1 and 2, its Next is 3, and missing the root ends the walk.
    for (int i = 0; i < EdgeTree.GetCount();) {
        const WallNode& node = EdgeTree[i];
        if (!meets(node.BSphere)) {
            i = node.Next;
            continue;
        }
        // Spheres that only hold others have Curve = -1 and aren't visited.
        if (node.Curve >= 0 && !visit(node.Curve))
            return;
        ++i;
    }
}

bool Surface_K::FindWallByRay(const Segment& ray, CollisionMask include, ShapeHit_K& nearest, CollisionHit_K& found) const
{
    bool answer = false;
    VisitWalls([&](const Vec4f& sphere) { return K_SphereTouchesSegment2D(sphere, ray); },
               [&](int index) {
                   bool isHit = false;
                   // The call stands before `|| isHit`, so the later pieces are still tested after
                   // a hit and can bring `nearest` closer.
                   VisitPieces(GetEdgeCurve(CollisionEdges[index].Edge, {}),
                               [&](const Vec3f& from, const Vec3f& to) { isHit = K_RayWall(ray, from, to, nearest) || isHit; });
                   if (isHit) {
                       found.TakePrimitive(index, 0, HitKind::WallCurve);
                       answer = true;
                   }
                   return !(isHit && include.Kinds & CollisionMask::AnyHit);
               });
    return answer;
}

bool Surface_K::FindWallByCast(Node_K& node, const Segment& cast, ShapeHit_K& nearest, CollisionHit_K& found) const
{
    // Brings the world's up into the surface's own space, so the walls rise upright in the world
    // even when the node is tilted.
    const Vec3f up     = node.GetInvRotationMatrix().TransformVector(K_UpAxis);
    const auto  isNear = [&](const Vec4f& sphere) {
        // Measures against an upright line through the sphere's centre, because a wall rises above
        // its curve and may be met far over the sphere.
        const Segment upright{ sphere.ToVec3(), 0, up, 0 };
        return K_LineLineDistance(cast, upright) < sphere.w + cast.Radius;
    };
    if (!isNear(BSphere))
        return false;

    bool answer = false;
    // Goes through the curves themselves and not through EdgeTree, testing each by its own sphere.
    for (int i = 0; i < CollisionEdges.GetCount(); ++i) {
        if (!isNear(CollisionEdges[i].BSphere))
            continue;
        bool       isHit           = false;
        const auto castAgainstPost = [&](const Vec3f& foot) {
            isHit = K_CastSphereHalfLine(cast, { foot, CollisionEdges[i].BSphere.w, up, 0 }, nearest) || isHit;
        };
        const CubicCurve curve = GetEdgeCurve(CollisionEdges[i].Edge, {});
        // The pieces only bring their far ends, so the post at the curve's start is cast against
        // first. Posts at the joints let the sphere touch the upright line where two flat pieces
        // meet.
        castAgainstPost(curve.D);
        VisitPieces(curve, [&](const Vec3f& from, const Vec3f& to) {
            castAgainstPost(to);
            isHit = K_CastSphereWall(cast, from, to, up, nearest) || isHit;
        });
        if (isHit) {
            found.TakePrimitive(i, 0, HitKind::WallCurve);
            answer = true;
        }
    }
    return answer;
}

// ---- Queries -----------------------------------------------------------------------------------------

bool Surface_K::QueryRay(Node_K& node, ObjectDatas_K* datas, const Segment& ray, CollisionHit_K& hit, CollisionMask include,
                         CollisionMask exclude)
{
    if (IsExcluded(exclude, HitKind::Surfaces))
        return false;
    const Segment  local = node.RayToLocal(ray);
    ShapeHit_K     nearest;
    CollisionHit_K found;
    if (!IsExcluded(exclude, HitKind::Patch) && Sphere::IntersectsSegment(ray, node.BSphere)) {
        const auto near = CollisionTree ? CollisionTree->QueryRay(local) : std::span<const uint16_t>();
        VisitPatches(near, [&](int index, const SurfacePatch& patch, uint32_t flags) {
            // The cheap tests come first, as GetPatchCache may have to tessellate the patch.
            // `nearest` is shared by the patches and the walls, so what is found later competes
            // with what was found before.
            if (!Sphere::IntersectsSegment(local, patch.BSphere) || !patch.Box.MeetsSegment(local)
                || !K_TakesSurface(flags, include, exclude) || !GetPatchCache(index).IntersectRay(local, nearest))
                return true;
            found.TakePrimitive(index, flags, HitKind::Triangle);
            return !(include.Kinds & CollisionMask::AnyHit);
        });
    }
    // An upright ray runs along the walls and has no side to meet them from, so they are left out.
    const bool isVertical = ray.Direction.x == 0 && ray.Direction.z == 0;
    // Walls must be asked for through `include`, whereas patches are taken unless they are
    // excluded.
    if (include.Kinds & HitKind::WallCurve && !isVertical)
        FindWallByRay(local, include, nearest, found);
    return found.Found && TakeHit(node, datas, nearest, found, hit);
}

bool Surface_K::QuerySphereCast(Node_K& node, ObjectDatas_K* datas, const Segment& cast, CollisionHit_K& hit, CollisionMask include,
                                CollisionMask exclude)
{
    if (IsExcluded(exclude, HitKind::Surfaces))
        return false;
    const Segment  local = node.SphereCastToLocal(cast);
    ShapeHit_K     nearest;
    CollisionHit_K found;
    if (include.Kinds & HitKind::WallCurve)
        FindWallByCast(node, local, nearest, found);
    if (!IsExcluded(exclude, HitKind::Patch) && K_SphereTouchesCapsule(BSphere, local)) {
        // One sphere around the whole sweep picks the patches; the exact cast against the grid
        // follows only for those it touches.
        const Vec4f around = local.GetBoundingSphere();
        const auto  near   = CollisionTree ? CollisionTree->QuerySphere(around) : std::span<const uint16_t>();
        VisitPatches(near, [&](int index, const SurfacePatch& patch, uint32_t flags) {
            if (K_TakesSurface(flags, include, exclude) && Sphere::IntersectsBox(around, patch.Box)
                && GetPatchCache(index).CastSphere(local, nearest))
                found.TakePrimitive(index, flags, HitKind::Triangle);
            // Goes on even when any hit would do, so the cast ends with the nearest patch among
            // those near.
            return true;
        });
    }
    return found.Found && TakeHit(node, datas, nearest, found, hit);
}

bool Surface_K::QuerySphere(Node_K& node, ObjectDatas_K*, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include,
                            CollisionMask exclude)
{
    if (IsExcluded(exclude, HitKind::Surfaces))
        return false;
    const Vec4f local  = node.SphereToLocal(sphere);
    // The list may already hold contacts of other objects. Counting from here keeps those out of
    // the any-hit test and out of the change to world space at the end.
    const int   first  = contacts.GetCount();
    const auto  goesOn = [&] { return !(include.Kinds & CollisionMask::AnyHit) || contacts.GetCount() == first; };

    if (include.Kinds & HitKind::WallCurve) {
        const auto overlaps = [&](const Vec4f& wall) {
            // Walls have no height limit in this test, so only the distance in the ground plane
            // counts. Radii of 2 and 0.5 reach 2.5, compared squared as 6.25.
            const float reach = wall.w + local.w;
            return Vec3f::GetDist2XZ(wall.ToVec3(), local.ToVec3()) < reach * reach;
        };
        VisitWalls(overlaps, [&](int index) {
            VisitPieces(GetEdgeCurve(CollisionEdges[index].Edge, {}), [&](const Vec3f& from, const Vec3f& to) {
                // Made anew for each piece, so one curve can give several contacts; the ray and
                // cast queries keep a single nearest hit instead.
                ShapeHit_K touch;
                if (!K_SphereWallHit(local, from, to, touch))
                    return;
                Contact_K contact;
                contact.Point    = touch.Point.ToVec3();
                contact.Normal   = touch.Normal.ToVec3();
                contact.Distance = touch.Distance;
                contact.Kind     = HitKind::WallCurve;
                contacts.Add(contact);
            });
            return goesOn();
        });
    }
    if (!IsExcluded(exclude, HitKind::Patch) && Sphere::Intersects(local, BSphere)) {
        const auto near = CollisionTree ? CollisionTree->QuerySphere(local) : std::span<const uint16_t>();
        VisitPatches(near, [&](int index, const SurfacePatch& patch, uint32_t flags) {
            if (!Sphere::IntersectsBox(local, patch.Box) || !K_TakesSurface(flags, include, exclude))
                return true;
            GetPatchCache(index).AddContacts(local, contacts, flags, HitKind::Triangle);
            return goesOn();
        });
    }
    return contacts.ToWorld(first, node);
}

bool Surface_K::QueryClosestPoint(Node_K& node, ObjectDatas_K*, const Segment& probe, CurveHit_K& hit)
{
    constexpr float nearEnough2 = 0.0005207524f;  // a hand's width of 0.0228 units

    const Mat4x4& world  = node.GetWorldMatrix();
    const Vec4f   sphere = Sphere::Transform(world, BSphere);
    const Vec3f&  origin = probe.Origin;
    if (!Sphere::Intersects({ origin.x, origin.y, origin.z, probe.Length }, sphere) || !Sphere::IntersectsSegment(probe, sphere))
        return false;

    bool answer = false;
    for (int i = 0; i < ClingSplines.GetCount(); ++i) {
        Vec4f around = Sphere::Transform(world, ClingSplines[i].BSphere);
        // Takes the height out of this first test. The gap between the nearest points further down
        // still counts it.
        around.y     = origin.y;
        if (!Sphere::IntersectsSegment(probe, around))
            continue;
        float start = 0;  // of the piece, as a share of the curve
        VisitPieces(GetEdgeCurve(ClingSplines[i].Edge, world), [&](const Vec3f& from, const Vec3f& to) {
            constexpr float pieceShare = 1.0f / CurvePieces;
            const float     before     = start;
            // Moves on before any of the returns below, or the pieces after a rejected one would
            // get the wrong share.
            start += pieceShare;
            Segment piece;
            piece.Set(from, to);

            // Nearest points of the two lines; a piece along the probe has none.
            const Vec3f gap   = origin - from;
            const float along = gap.DotProduct(piece.Direction), cosine = piece.Direction.DotProduct(probe.Direction);
            const float ahead = gap.DotProduct(probe.Direction), inverse = 1 / (1 - cosine * cosine);
            // For a piece from the origin along x and a probe at (1, 0, 2) looking along -z, along
            // is 1, cosine 0 and ahead -2. That gives 1 on the piece and 2 on the probe, which
            // both mean the point (1, 0, 0).
            const float onPiece = (along - cosine * ahead) * inverse;
            // A piece parallel to the probe makes `inverse` infinite and onPiece infinite or NaN.
            // The negated test turns both away.
            if (!(onPiece >= 0 && onPiece <= piece.Length))
                return;
            const Vec3f point    = from.AddScaled(onPiece, piece.Direction);
            const Vec3f reached  = origin.AddScaled(K_Clamp((cosine * along - ahead) * inverse, 0, probe.Length), probe.Direction);
            const float distance = Vec3f::Distance(point, origin);
            // `hit` may come with an earlier find, which stays unless this point is closer to the
            // probe's origin. The answer is true only when this surface has replaced it.
            if (!(Vec3f::DistanceSq(point, reached) < nearEnough2) || (hit.Found && distance >= hit.Distance))
                return;
            hit.Point    = point;
            hit.Distance = distance;
            // The cross product with up lies level; bit 0 of the flags chooses the side of the
            // curve it points to.
            hit.Normal   = ClingSplines[i].Flags & 1 ? K_UpAxis.Cross(piece.Direction) : piece.Direction.Cross(K_UpAxis);
            // With five pieces, half way along the third gives 0.4 + 0.2 * 0.5 = 0.5.
            // GetSplineLengthAt cuts the curve the same way and can take this parameter.
            hit.Param    = before + pieceShare * onPiece / piece.Length;
            hit.Node     = &node;
            hit.Object   = this;
            hit.Index    = i;
            hit.Found = answer = true;
        });
    }
    return answer;
}

// ---- Triangles for bodies ----------------------------------------------------------------------------

int Surface_K::CollectTriangles(Node_K& node, ObjectDatas_K*, const Vec4f& sphere, DynArray_K<QueryFace>& faces, CollisionMask,
                                CollisionMask exclude)
{
    const Vec4f local = node.SphereToLocal(sphere);
    if (IsExcluded(exclude, HitKind::Patch) || !Sphere::Intersects(local, BSphere))
        return 0;
    int        count = 0;
    const auto near  = CollisionTree ? CollisionTree->QuerySphere(local) : std::span<const uint16_t>();
    VisitPatches(near, [&](int index, const SurfacePatch& patch, uint32_t flags) {
        // Tests the sphere in the surface's own space but hands on the one in world space, as the
        // cached triangles are in world space.
        if (!(flags & exclude.Surface) && Sphere::Intersects(local, patch.BSphere) && Sphere::IntersectsBox(local, patch.Box))
            count += CollectPatchTriangles(node, sphere, faces, index, flags);
        return true;
    });
    return count;
}

int Surface_K::CollectPatchTriangles(Node_K& node, const Vec4f& sphere, DynArray_K<QueryFace>& faces, int index, uint32_t flags) const
{
    ColTriangleCache_K&           cache = *gData.ColTriangleCache;
    const Mat4x4&                 world = node.GetWorldMatrix();
    // The node is part of the key because one surface may hang under several nodes. The matrix
    // goes along with it, since the stored points fit only that placement.
    const ColTriangleCache_K::Key key{ node.GetHandle().GetWord(), static_cast<uint32_t>(index) };
    ColTriangleCache_K::Record*   record = cache.Find(key, world);
    if (!record) {
        // The array holds 25 points, so a patch may have no more than 4 columns and 4 rows here.
        constexpr int                                        mostQuads = 4;
        const int                                            columns = Patches[index].GetColumns(), rows = Patches[index].GetRows();
        std::array<Vec3f, (mostQuads + 1) * (mostQuads + 1)> points;
        TessellatePatchGrid(index, columns, rows, points);
        for (Vec3f& point : std::span(points).first(static_cast<size_t>((columns + 1) * (rows + 1))))
            point = world.TransformPoint(point);

        // Two triangles for each quad: 3 columns and 2 rows have 12 points and ask for 12
        // triangles. The loops below must fill exactly that many.
        record   = &cache.Insert(key, world, 2 * columns * rows);
        int next = record->First;
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column) {
                // In a patch of 3 columns, row 1 and column 2 give the place 1 * 4 + 2 = 6, with
                // the point below it at 10.
                const Vec3f *const above = &points[row * (columns + 1) + column], *const below = above + columns + 1;
                // Cuts the quad along the same diagonal as GetPatchPoint, and both triangles turn
                // the same way round.
                next = cache.Fill(next, below[0], below[1], above[1]);
                next = cache.Fill(next, below[0], above[1], above[0]);
            }
    }

    return cache.CollectTouching(*record, sphere, faces, flags, node);
}
