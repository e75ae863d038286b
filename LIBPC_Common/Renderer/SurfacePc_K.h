#pragma once

#include "LIBPC_Common/Renderer/SurfaceCache_K.h"
#include "Scene/Geometry/Surface_K.h"

class D3D_Renderer_K;

/// Draws a curved surface patch by patch: those in view, each with the lamps that reach it.
class SurfacePc_K final : public Surface_K {
public:
    SurfacePc_K() { Flags.Clear(ObjectFlag::DefaultAgent); }
    ~SurfacePc_K() override { FreeEntries(); }

    void Load(ReadCursor_K& cursor) override;
    void ReleaseData() override;
    void Prepare(DrawContext_K& context, ObjectDatas_K* datas) override;

    /// Nobody saw the patch for a while.
    void ForgetRenderEntry(uint16_t patch) { Entries[patch] = SurfaceCache_K::NoEntry; }

private:
    void             FreeEntries();
    bool             IsInView(const DrawContext_K& context, const SurfacePatch& patch, const Vec3f& camera, Vec4f& viewSphere) const;
    bool             IsPatchHidden(const DrawContext_K& context, const SurfacePatch& patch) const;
    RenderPrimitive& GetPrimitive(int patch, PatchDetail detail);
    void             FillPatch(RenderPrimitive& primitive, int patch, int quads) const;
    void             QueuePatch(D3D_Renderer_K& renderer, const DrawContext_K& context, int patch, const Material_K& material, float depth,
                                bool isTranslucent);

    DynArray_K<uint32_t> Entries;  ///< of the cache, for each patch
};
