/*
 * Loads and copies a mesh's data for a node, and finds the outline of its silhouette shape as seen
 * along a direction. Load checks the indices that FindSilhouette later follows without a test.
 * Each search overwrites the Side of the faces, so searches on one object share that state.
 */
#include "Scene/Geometry/MeshData_K.h"

#include "Base/ReadCursor_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"

#include <algorithm>

void MeshData_K::Load(ReadCursor_K& cursor)
{
    static_assert(sizeof(SilhouetteFace) == 32 && sizeof(SilhouetteEdge) == 16);
    ObjectDatas_K::Load(cursor);
    Silhouette.Vertices.Load(cursor);
    Silhouette.Vertices2.Load(cursor);
    Silhouette.Faces.Load(cursor);
    Silhouette.Edges.Load(cursor);

    const auto areBelow = [](const auto& indices, int count) {
        return std::ranges::all_of(indices, [&](uint32_t index) { return index < static_cast<uint32_t>(count); });
    };
    for (const SilhouetteFace& face : Silhouette.Faces)
        if (!areBelow(face.Vertices, Silhouette.Vertices.GetCount()))
            return cursor.Fail();
    for (const SilhouetteEdge& edge : Silhouette.Edges)
        if (!areBelow(edge.Faces, Silhouette.Faces.GetCount()) || !areBelow(edge.Vertices, Silhouette.Vertices.GetCount()))
            return cursor.Fail();
}

void MeshData_K::CopyTo(HandleTo<ObjectDatas_K>& target, Object_K&)
{
    const HandleTo<MeshData_K> copy(gData.ClassMgr->NewObjectNamed(K_NameCrc("MeshData_K"), GetNameId()));
    target           = copy;
    copy->Flags      = Flags;  // the colour is the node's own
    copy->Silhouette = Silhouette;
    // Side is left over from the source's last search, so the copy starts without it.
    for (SilhouetteFace& face : copy->Silhouette.Faces)
        face.Side = 0;
}

int MeshData_K::FindSilhouette(const Vec3f& direction, std::span<const SilhouetteEdge*> edges)
{
    for (SilhouetteFace& face : Silhouette.Faces) {
        const auto corner = [&](int i) { return Silhouette.Vertices[face.Vertices[i]].ToVec3(); };
        // The dot product with the triangle's normal, whose length does not matter because only
        // the sign is used. Corners (0,0,0), (1,0,0), (0,1,0) have the normal (0,0,1), so the
        // direction (0,0,1) gives 1.
        face.Side         = direction.DotProduct((corner(0) - corner(1)).Cross(corner(1) - corner(2)));
    }
    size_t count = 0;
    for (const SilhouetteEdge& edge : Silhouette.Edges) {
        if (count == edges.size())
            break;
        // Sides of 2 and -3 multiply to -6, an outline edge. A face seen exactly edge-on has 0 and
        // yields none. The pointers lead into Silhouette.Edges and last only as long as that array
        // is unchanged.
        if (Silhouette.Faces[edge.Faces[0]].Side * Silhouette.Faces[edge.Faces[1]].Side < 0)
            edges[count++] = &edge;
    }
    return static_cast<int>(count);
}
