/*
 * Ties drawing to running: ActivateDraw enters the object in its viewport's draw list and then
 * activates it, DeactivateDraw undoes both. An index outside the viewports skips the draw list,
 * but the object still runs.
 */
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

void ManipulatorDraw_K::ActivateDraw(int viewport)
{
    if (IsActive())
        return;
    // Comes before Refresh, which can then read the new viewport.
    ViewportIndex = viewport;
    Refresh();
    ActivateDraw();
}

void ManipulatorDraw_K::ActivateDraw()
{
    if (IsActive())
        return;
    AddToViewport();
    Activate();
}

void ManipulatorDraw_K::DeactivateDraw()
{
    if (!IsActive())
        return;
    RemoveFromViewport();
    Deactivate();
}
