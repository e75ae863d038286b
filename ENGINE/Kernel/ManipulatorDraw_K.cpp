#include "Kernel/Globals_K.h"
#include "Kernel/Manipulator_K.h"
#include "Rendering/Renderer_K.h"

void ManipulatorDraw_K::AddToViewport()
{
    if (ViewportIndex >= 0 && ViewportIndex < Renderer_K::ViewportCount)
        gData.MainRdr->GetViewport(ViewportIndex).AddDrawEntry(*this);
}

void ManipulatorDraw_K::RemoveFromViewport()
{
    if (ViewportIndex >= 0 && ViewportIndex < Renderer_K::ViewportCount)
        gData.MainRdr->GetViewport(ViewportIndex).RemoveDrawEntry(*this);
}

void ManipulatorDraw_K::SetViewport(int index)
{
    ViewportIndex = index;
    AddToViewport();
}
