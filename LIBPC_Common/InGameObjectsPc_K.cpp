/*
 * Brackets the small scene with the renderer's BeginInset and EndInset; when there is no renderer,
 * both calls do nothing.
 */
#include "LIBPC_Common/InGameObjectsPc_K.h"

#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"

void InGameObjectsPc_K::BeginScene(const Viewport_K& view)
{
    if (D3D_Renderer_K* const renderer = D3D_Renderer_K::Get())
        renderer->BeginInset(view);
}

void InGameObjectsPc_K::EndScene()
{
    if (D3D_Renderer_K* const renderer = D3D_Renderer_K::Get())
        renderer->EndInset();
}
