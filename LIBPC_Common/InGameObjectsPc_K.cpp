#include "LIBPC_Common/InGameObjectsPc_K.h"

#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"

void InGameObjectsPc_K::BeginScene(const Viewport_K& view)
{
    static_cast<D3D_Renderer_K*>(gData.MainRdr)->BeginInset(view);
}

void InGameObjectsPc_K::EndScene()
{
    static_cast<D3D_Renderer_K*>(gData.MainRdr)->EndInset();
}
