#pragma once

#include "LIBPC_Common/Renderer/RenderPrimitive.h"
#include "Scene/Geometry/Mesh_K.h"

#include <span>

class D3D_Renderer_K;

/// A mesh with what the graphics device draws of it: buffers and primitives, ready in its file.
class MeshPc_K final : public Mesh_K {
public:
    ~MeshPc_K() override { ReleaseBuffers(); }

    void Load(ReadCursor_K& cursor) override;
    void ReleaseData() override;
    void Prepare(DrawContext_K& context, ObjectDatas_K* datas) override;
    void Hook12(DrawContext_K& context, ObjectDatas_K* datas) override;

    /// For skins, which draw the primitives of their meshes themselves.
    std::span<RenderPrimitive> GetPrimitives() { return { Primitives.Data(), static_cast<size_t>(Primitives.GetCount()) }; }
    Material_K*                GetPrimitiveMaterial(int primitive) const { return Materials[PrimitiveMaterials[primitive]].Get(); }
    /// Null for a number that isn't there.
    VertexBuffer_K* GetVertexBuffer(uint32_t index) const;

private:
    struct StoredBuffers;

    bool LoadPrimitives(ReadCursor_K& cursor, const StoredBuffers& stored);
    void ReleaseBuffers();

    DynArray_K<uint32_t, 4>        PrimitiveMaterials;  ///< index of each primitive's material
    DynArray_K<VertexBuffer_K*, 4> VertexBuffers;
    DynArray_K<IndexBuffer_K*, 4>  IndexBuffers;
    DynArray_K<RenderPrimitive, 4> Primitives;
};

/// By which an object's packets are sorted. What fades comes after the water behind it, and after what fades there. Spheres don't tell
/// such things apart where the eye is in several, like those of a cask right before it and of the wall behind that: their boxes do. In
/// several boxes, too, the larger thing is the farther one.
float K_GetPacketDepth(const DrawContext_K& context, bool isTranslucent);
/// Sets the state for one primitive by its material and queues it. `isTranslucent`: the whole object is.
void K_QueueMeshPrimitive(D3D_Renderer_K& renderer, const DrawContext_K& context, const Material_K* material, RenderPrimitive& primitive,
                          bool isTranslucent);
/// What every object does before it queues its shadow volumes. They end at a height.
void K_BeginShadowVolume(D3D_Renderer_K& renderer, DrawContext_K& context, const ColBox_K& box, float end = -1e6f);
