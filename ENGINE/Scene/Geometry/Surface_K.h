#pragma once

#include "Base/ObjectCache_K.h"
#include "Collision/PatchGrid.h"
#include "Collision/SurfaceCollisionTree.h"
#include "Rendering/MaterialAnim_K.h"
#include "Scene/Geometry/Points_K.h"
#include "Scene/Geometry/Spline_K.h"

#include <array>
#include <memory>
#include <span>

enum class PatchFlag : uint16_t {
    Triangle      = 0x1,    ///< three edges
    Edge0Reversed = 0x2,    ///< runs from its second end to its first; the next three bits: edges 1 to 3
    ColumnsMask   = 0x180,  ///< of the triangles for bodies: quads in a row, less 1
    RowsMask      = 0x600,  ///< of the triangles for bodies: rows of quads, less 1
};

/// A cubic curve that patches share: both ends, then the controls near them. Points of the surface.
struct SurfaceEdge {
    std::array<uint16_t, 2> Ends;
    std::array<uint16_t, 2> Controls;
};

/// A piece of a surface between curved edges. Corner k is where edge k begins, on the way around the patch.
struct SurfacePatch {
    static constexpr uint16_t NoEdge = 0xFFFF;  ///< the fourth one of a triangle: a mere point

    FlagSet<PatchFlag>      Flags;
    uint16_t                Conditions = 0;  ///< first word of its list; 0: always drawn
    std::array<uint16_t, 4> Edges{};
    std::array<uint16_t, 4> Normals{};  ///< of its corners
    std::array<uint16_t, 4> TexCoords{};
    std::array<uint16_t, 4> TexCoords2{};         ///< of the radiosity map
    uint16_t                CacheEntry = 0xFFFF;  ///< of the tessellation for collisions
    LinkTo<MaterialAnim_K>  Anim;                 ///< its material comes with it
    HandleTo<Material_K>    Material;

    // In the surface's space
    Vec4f    BSphere;
    ColBox_K Box;
    /// From inside this cone only the patch's back is seen.
    struct {
        Vec3f Apex;
        float Start = 0;  ///< distance from the apex where it begins; 10001: there is none
        Vec3f Axis;
        float Cosine = 0;
    } BackCone;

    int GetEdgeCount() const { return Flags.Has(PatchFlag::Triangle) ? 3 : 4; }
    int GetColumns() const { return (Flags.ToWord() >> 7 & 3) + 1; }
    int GetRows() const { return (Flags.ToWord() >> 9 & 3) + 1; }
};

/// The curved ground and the walls of a world: patches that share their edges.
///
/// Beside the patches it has curves. On a wall curve stands an invisible fence, met by those who ask for it. A ledge can be
/// held by hand.
///
/// On a patch, u runs from corner 0 to corner 1 and v from corner 0 to corner 3, both from 0 to 1.
class Surface_K : public Points_K {
public:
    Surface_K() : Points_K(GeometryType::Surface) { Flags.Set(ObjectFlag::DefaultAgent); }
    ~Surface_K() override { LeaveCache(); }

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void PostLoad2() override;
    void ReleaseData() override;
    bool MarkUsed() override;

    /// Nothing will collide with its curves any more, and patches are found one by one.
    void ReleaseCollisionData();

    int GetNormalCount() const override { return Normals.GetCount(); }

    // ---- Shape -------------------------------------------------------------------------------------

    /// Control points of a patch: four rows of four, the first row from corner 0 to corner 1.
    using PatchNet = std::array<Vec3f, 16>;
    PatchNet GetPatchNet(const SurfacePatch& patch) const;
    /// The point, and the change of position with u and v.
    Vec3f EvaluatePatch(int patch, const Vec2f& uv, Vec3f* alongU, Vec3f* alongV) const;
    /// Rows and columns of quads: (rows + 1) x (columns + 1) points, row by row.
    void TessellatePatchGrid(int patch, int columns, int rows, std::span<Vec3f> points) const;
    /// n quads along each side; a triangle has one point less in each row. Each span may be empty. The number of points.
    int        TessellatePatch(int n, int patch, std::span<Vec3f> points, std::span<Vec2f> texCoords) const;
    CubicCurve GetEdgeCurve(uint32_t edge, const Mat4x4& matrix) const;

    /// The corners of the whole surface, as far as there is room for them. Their number.
    int GetOuterCorners(std::span<Vec3f> corners) const;
    /// How the texture of a patch flows, in units a second. False when it doesn't.
    bool GetUVFlowDirection(int patch, Vec3f* direction) const;

    // ---- Collisions --------------------------------------------------------------------------------

    /// The patch as everything collides with it. Good until the next patches are asked for.
    PatchGrid GetPatchCache(int patch);
    /// A point of that.
    Vec3f GetPatchPoint(int patch, const Vec2f& uv);
    /// Another patch needed the entry more.
    void ForgetCacheEntry(uint32_t patch) { Patches[patch].CacheEntry = NoCacheEntry; }

    bool QueryRay(Node_K& node, ObjectDatas_K* datas, const Segment& ray, CollisionHit_K& hit, CollisionMask include,
                  CollisionMask exclude) override;
    bool QueryClosestPoint(Node_K& node, ObjectDatas_K* datas, const Segment& probe, CurveHit_K& hit) override;
    bool QuerySphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include,
                     CollisionMask exclude) override;
    bool QuerySphereCast(Node_K& node, ObjectDatas_K* datas, const Segment& cast, CollisionHit_K& hit, CollisionMask include,
                         CollisionMask exclude) override;
    int  CollectTriangles(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, DynArray_K<QueryFace>& faces, CollisionMask include,
                          CollisionMask exclude) override;

    // ---- ClingSplines. Lengths are those of a few straight pieces, through the matrix. --------------------

    /// Where a ledge has this length behind it: from 0 to 1, and the point there.
    float GetSplineParameterAt(const Mat4x4& matrix, int ledge, float distance, Vec3f* point) const;
    float GetSplineLengthAt(const Mat4x4& matrix, int ledge, float parameter, Vec3f* point) const;

    struct CollisionEdge {
        Vec4f    BSphere;
        uint32_t Flags;  ///< of a ledge: 1 turns its normal over; movers read the others
        uint32_t Edge;
        uint32_t Reserved[2];
    };
    using ClingSpline = CollisionEdge;

    DynArray_K<SurfacePatch>              Patches;
    DynArray_K<SurfaceEdge>               Edges;
    DynArray_K<Vec3f>                     Normals;
    DynArray_K<Vec3f>                     AuxVectors;  ///< stored, read by nothing
    DynArray_K<Vec2f>                     TexCoords;
    DynArray_K<uint16_t>                  ConditionLists;
    DynArray_K<CollisionEdge>             CollisionEdges;
    DynArray_K<ClingSpline>               ClingSplines;
    std::unique_ptr<SurfaceCollisionTree> CollisionTree;

protected:
    static constexpr uint16_t NoCacheEntry = 0xFFFF;

    Vec2f GetTexCoord(const SurfacePatch& patch, int corner) const { return TexCoords[patch.TexCoords[corner]]; }

private:
    struct StoredPatch;
    struct EdgeTreeNode;

    /// Spheres around wall curves, in the order in which a query visits them; each is followed by those within it.
    struct WallNode {
        Vec4f   BSphere;
        int32_t Next;   ///< behind all within it
        int32_t Curve;  ///< -1: a sphere around others
    };

    bool LoadPatch(const StoredPatch& stored, SurfacePatch& patch) const;
    bool AreIndicesSound() const;
    bool ArrangeWalls(std::span<const EdgeTreeNode> stored);
    void LeaveCache();

    Vec3f GetCorner(const SurfacePatch& patch, int corner) const;

    template <class Visit>
    void VisitPatches(std::span<const uint16_t> near, Visit&& visit);
    template <class Meets, class Visit>
    void VisitWalls(Meets&& meets, Visit&& visit) const;
    template <class Visit>
    static void VisitPieces(const CubicCurve& curve, Visit&& visit);
    bool        FindWallByRay(const Segment& ray, CollisionMask include, ShapeHit_K& nearest, CollisionHit_K& found) const;
    bool        FindWallByCast(Node_K& node, const Segment& cast, ShapeHit_K& nearest, CollisionHit_K& found) const;
    int         CollectPatchTriangles(Node_K& node, const Vec4f& sphere, DynArray_K<QueryFace>& faces, int patch, uint32_t flags) const;

    DynArray_K<WallNode> EdgeTree;
};

/// The inverse of Surface_K::GetPatchPoint for one triangle of one of n x n quads: the two corners that both triangles of
/// the quad share are its second and third for the lower triangle, its first and second for the upper one.
Vec2f K_CellPointToPatchUV(const Vec3f& point, const Vec3f& a, const Vec3f& b, const Vec3f& c, int n, int row, int column, bool isLower);
