#pragma once

#include "LIBPC_Common/Renderer/ObjConstant_K.h"
#include "Scene/Geometry/Skin_K.h"

#include <array>

class D3D_Renderer_K;
class MeshPc_K;
class SkelPc_K;
struct RenderPrimitive;
struct ActiveMorphs;

/// Draws a character. A draw call has room for seven bones; each primitive of the meshes names those that it needs.
class SkinPc_K final : public Skin_K {
public:
    void Load(ReadCursor_K& cursor) override;
    void ReleaseData() override;
    void Prepare(DrawContext_K& context, ObjectDatas_K* datas) override;
    void Hook12(DrawContext_K& context, ObjectDatas_K* datas) override;

private:
    /// A morph target of one primitive: its points lie in a vertex buffer of the mesh.
    struct MorphTarget {
        uint32_t Buffer = 0;
        Name_K   Name   = 0;
    };
    struct MatrixRecord {
        static constexpr int SameBone  = -1;  ///< what the last primitive had at this place
        static constexpr int SameBones = -2;  ///< what the last primitive had at this place and all that follow

        int                                    Material = 0;  ///< index of its name, among the skeleton's
        std::array<int, BlendRegisters::Bones> Bones{};
        DynArray_K<MorphTarget>                Morphs;
    };
    using Group = DynArray_K<MatrixRecord>;

    static void                    LoadRecord(ReadCursor_K& cursor, MatrixRecord& record);
    static const BlendMatPacket_K& FillMatrixBlock(D3D_Renderer_K& renderer, const SkelPc_K& skeleton, const MatrixRecord& record,
                                                   const BlendMatPacket_K* previous);
    template <class Visitor>
    void        VisitPrimitives(D3D_Renderer_K& renderer, const DrawContext_K& context, const SkelPc_K& skeleton, Visitor&& visit);
    static void SetMorphs(D3D_Renderer_K& renderer, const MeshPc_K& mesh, const MatrixRecord& record, const ActiveMorphs& active);
    void QueuePrimitive(D3D_Renderer_K& renderer, const DrawContext_K& context, RenderPrimitive& primitive, bool isTranslucent) const;

    DynArray_K<Group> Groups;  ///< one for each mesh, with a record for each of its primitives
};
