#pragma once

#include "LIBPC_Common/Renderer/RenderPrimitive.h"
#include "LIBPC_Common/Renderer/UserObject3DPc_K.h"
#include "Scene/Warp_K.h"

class D3D_Renderer_K;
class VertexBuffer_K;

/// Draws the sky around the camera, and has the renderer mirror it in what shines.
class WarpPc_K final : public Warp_K {
public:
    ~WarpPc_K() override;

    void            PostLoad1() override;
    void            Prepare(DrawContext_K& context) override;
    UserObject3D_K* GetUserObject(int viewport) override;

private:
    void BuildBox();
    void DrawFaces(D3D_Renderer_K& renderer, const DrawContext_K& context);
    void FillCubeMap(D3D_Renderer_K& renderer);

    VertexBuffer_K*                        Vertices = nullptr;  ///< the renderer's
    std::array<RenderPrimitive, FaceCount> Faces;
    std::array<UserObject3DPc_K, 4>        UserObjects;    ///< one for each viewport
    bool                                   IsNew = false;  ///< the mirror image doesn't know it yet
};
