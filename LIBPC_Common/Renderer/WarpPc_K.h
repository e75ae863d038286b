#pragma once

#include "LIBPC_Common/Renderer/RenderPrimitive.h"
#include "Scene/Warp_K.h"

class D3D_Renderer_K;
class VertexBuffer_K;

/// Draws the sky around the camera, and has the renderer mirror it in what shines.
class WarpPc_K final : public Warp_K {
public:
    ~WarpPc_K() override;

    void PostLoad1() override;
    void Prepare(DrawContext_K& context) override;

private:
    void BuildBox();
    void DrawFaces(D3D_Renderer_K& renderer, const DrawContext_K& context);
    void FillCubeMap(D3D_Renderer_K& renderer);

    VertexBuffer_K*                        Vertices = nullptr;  ///< the renderer's
    std::array<RenderPrimitive, FaceCount> Faces;
    bool                                   IsNew = false;       ///< the mirror image doesn't know it yet
};
