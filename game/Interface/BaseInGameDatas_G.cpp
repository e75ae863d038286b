#include "Interface/BaseInGameDatas_G.h"

#include "Base/EnumTable.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/ClassManager_K.h"
#include "Progress/GameMgr_G.h"
#include "Rendering/MaterialAnim_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Geometry/Mesh_K.h"
#include "Scene/Geometry/RotShape_K.h"

namespace {

constexpr EnumTable<HudPicture, const char*> PictureNames{
    { HudPicture::Panel, "HUD_PANEL" },
    { HudPicture::Plate, "HUD_PLATE" },
    { HudPicture::Bar, "HUD_BAR" },
    { HudPicture::Arrow, "HUD_ARROW" },
    { HudPicture::Pointer, "HUD_POINTER" },
    { HudPicture::Heart, "HUD_HEART" },
    { HudPicture::EmptyHeart, "HUD_EMPTY_HEART" },
    { HudPicture::Radar, "HUD_RADAR" },
    { HudPicture::Dot, "HUD_DOT" },
    { HudPicture::DotAbove, "HUD_DOT_ABOVE" },
    { HudPicture::DotBelow, "HUD_DOT_BELOW" },
    { HudPicture::Title, "TITLE" },
    { HudPicture::Splash, "SPLASH" },
};

Material_K* FindFirstMaterial(BaseObject_K* object)
{
    if (const auto* const lod = dynamic_cast<Lod_K*>(object))
        object = lod->SubObjects.GetCount() > 0 ? lod->SubObjects[0].Get() : nullptr;
    if (const auto* const mesh = dynamic_cast<Mesh_K*>(object))
        return mesh->Materials.GetCount() > 0 ? mesh->Materials[0].Get() : nullptr;
    if (const auto* const shape = dynamic_cast<RotShape_K*>(object); shape && shape->Anims.GetCount() > 0)
        return shape->Anims[0].Get() ? shape->Anims[0].Get()->Material.Get() : nullptr;
    return nullptr;
}

}  // namespace

bool BaseInGameDatas_G::MarkUsed()
{
    if (!InGameDatas_K::MarkUsed())
        return false;
    for (const Handle_K picture : Pictures)
        if (BaseObject_K* const object = picture.GetObject())
            object->MarkUsed();
    return true;
}

bool BaseInGameDatas_G::IsHudHidden() const
{
    return Hidden || ScriptMgr().Debug.NoInterface || Fade::AreBandsOpen();
}

// ---- Pictures --------------------------------------------------------------------------------------

void BaseInGameDatas_G::LookUpMaterials()
{
    for (const auto& [picture, name] : PictureNames)
        Pictures[static_cast<size_t>(picture)] = gData.SystemDatas->FindMaterial(K_NameCrc(name));
}

Material_K* BaseInGameDatas_G::GetPicture(HudPicture picture)
{
    return ResolveIcon(Pictures[static_cast<size_t>(picture)]);
}

Material_K* BaseInGameDatas_G::ResolveIcon(Handle_K icon)
{
    BaseObject_K* const object = icon.GetObject();
    if (auto* const material = dynamic_cast<Material_K*>(object))
        return material;
    if (auto* const bitmap = dynamic_cast<Bitmap_K*>(object))
        return GetScratchMaterial(*bitmap);
    if (const auto* const anim = dynamic_cast<MaterialAnim_K*>(object)) {
        Bitmap_K* const first = anim->TextureTrack.GetCount() > 0 ? anim->TextureTrack[0].Texture.Get() : nullptr;
        return first ? GetScratchMaterial(*first) : anim->Material.Get();
    }
    return FindFirstMaterial(object);
}

/// Quads wait for the end of the viewport with their materials, so two bitmaps can't share one.
Material_K* BaseInGameDatas_G::GetScratchMaterial(Bitmap_K& bitmap)
{
    std::erase_if(ScratchMaterials, [](HandleTo<Material_K> material) { return !material; });
    for (const HandleTo<Material_K> material : ScratchMaterials)
        if (material->Textures[Material_K::Diffuse].Get() == &bitmap)
            return material.Get();

    const auto material = gData.ClassMgr->New<Material_K>("Material_K");
    if (!material)
        return nullptr;
    material->Flags.Set({ MaterialFlag::ClampU, MaterialFlag::ClampV });
    material->SetTexture(Material_K::Diffuse, &bitmap);
    material->UpdateRenderFlags();
    ScratchMaterials.push_back(material);
    return material.Get();
}

// ---- Drawing ---------------------------------------------------------------------------------------

Canvas BaseInGameDatas_G::GetCanvas() const
{
    Canvas canvas(gData.MainRdr->GetViewport(gData.MainRdr->GetCurrentViewport()));
    canvas.Opacity = DrawOpacity;
    return canvas;
}

void BaseInGameDatas_G::DrawPanel(const Canvas& canvas, const Rect2D& box, float opacity)
{
    constexpr float corner = 22, plainOpacity = 0.7f;

    if (Material_K* const panel = GetPicture(HudPicture::Panel))
        canvas.DrawFrame(panel, box, corner, Faded(Colors::Neutral, opacity));
    else
        canvas.Fill(box, Faded(Colors::Black, plainOpacity * opacity));
}

void BaseInGameDatas_G::DrawBar(const Canvas& canvas, const Rect2D& box, float fraction, const Color4f& color)
{
    constexpr float   rim = 1.5f;
    constexpr Color4f troughColor{ 0.05f, 0.04f, 0.1f, 0.8f };

    Material_K* const picture = GetPicture(HudPicture::Bar);
    const auto        draw    = [&](const Rect2D& part, const Color4f& shade) {
        if (picture)
            canvas.DrawFrame(picture, part, part.Height / 2, shade);
        else
            canvas.Fill(part, shade);
    };
    draw(box.Grown(rim * canvas.GetSquareWidth(), rim), troughColor);
    if (fraction > 0)
        draw(box.Part({ 0, 0, K_MinFloat(fraction, 1), 1 }), color);
}

void BaseInGameDatas_G::DimPicture(const Canvas& canvas)
{
    if (const float brightness = ScriptMgr().GameMgr->GetPictureBrightness(); brightness < 1)
        canvas.Fill(canvas.GetViewportBox(), Faded(Colors::Black, 1 - brightness));
}

void DrawRingGauge(const BaseInGameDatas_G& hud, const RingGauge& ring)
{
    hud.GetCanvas().DrawRing(ring);
}
