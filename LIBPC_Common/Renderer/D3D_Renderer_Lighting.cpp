// How objects are lit: the constants of lights, lamps and fog.

#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/Node_K.h"

#include <algorithm>

void D3D_Renderer_K::SetObjectLight(const Vec3f& way, const Vec3f& light, const Vec3f& ambient, const Vec4f& color)
{
    auto& block     = Constants.Acquire<LightConstant_K>(LightCst);
    block.Color     = color;
    block.Direction = { -way.x, -way.y, -way.z, 0 };
    block.Light     = { light.x * LightScale, light.y * LightScale, light.z * LightScale, 0 };
    block.Ambient   = { ambient.x * AmbientScale, ambient.y * AmbientScale, ambient.z * AmbientScale, 0 };
}

void D3D_Renderer_K::SetOmniLights(const DrawContext_K& context)
{
    const int count = std::min(context.SelectedCount, DrawContext_K::SelectedLights);
    for (int i = 0; i < DrawContext_K::SelectedLights; ++i) {
        if (i >= count) {
            Constants.SetCurrentConstant(OmniCst + i, &Constants.NoLight);
            continue;
        }
        const ObjectLightRecord& lamp = *context.Selected[i];
        auto& block     = Constants.Acquire<OmniConstant_K>(static_cast<ConstantKind>(OmniCst + i));
        const bool isSpot = lamp.SpotInvSine != 0;
        block.Position  = { lamp.Position.x, lamp.Position.y, lamp.Position.z, lamp.Attenuation };
        block.Direction = { lamp.Direction.x, lamp.Direction.y, lamp.Direction.z, 1 };
        block.Shape     = { lamp.StartSq, isSpot ? lamp.SpotScale : 0, isSpot ? lamp.SpotOffset : 1, 0 };
    }
    Constants.Current.LightCount = count;
}

bool D3D_Renderer_K::SetLightingWithColour(DrawContext_K& context, const Vec4f& color)
{
    SetOmniLights(context);
    return SetObjectLighting(context, color);
}

bool D3D_Renderer_K::SetObjectLighting(DrawContext_K& context, const Vec4f& color)
{
    SetObjectLight({ -0.4f, -0.75f, 0.5f }, { 0.7f, 0.7f, 0.7f }, { 0.4f, 0.4f, 0.4f }, { color.x, color.y, color.z, context.Alpha });
    return context.Alpha < 1;
}
