#pragma once

#include "Base/DynArray_K.h"
#include "Scene/Geometry/PointsDatas_K.h"

#include <array>
#include <span>

/// A mesh's data for one node, and the closed shape whose outline can be asked for.
class MeshData_K : public PointsDatas_K {
public:
    struct SilhouetteFace {
        std::array<uint32_t, 3> Vertices;  ///< of the silhouette
        std::array<uint32_t, 4> Reserved;
        float                   Side;  ///< above 0: turned along the last direction that was asked for
    };
    struct SilhouetteEdge {
        std::array<uint32_t, 2> Faces;
        std::array<uint32_t, 2> Vertices;
    };

    void Load(ReadCursor_K& cursor) override;
    void CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object) override;

    virtual bool Query() { return false; }

    /// The edges between what is turned along a direction and what is turned against it, as far as there is room for them.
    /// Their number.
    int FindSilhouette(const Vec3f& direction, std::span<const SilhouetteEdge*> edges);

    struct {
        DynArray_K<Vec4f>          Vertices;
        DynArray_K<Vec4f>          Vertices2;  ///< stored, read by nothing
        DynArray_K<SilhouetteFace> Faces;
        DynArray_K<SilhouetteEdge> Edges;
    } Silhouette;
};
