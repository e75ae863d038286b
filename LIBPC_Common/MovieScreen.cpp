/*
 * Copies a movie's current picture through a buffer in memory into a texture, and draws that as a
 * quad with black bands. Take makes the texture, material and buffer at the first picture, and
 * Draw does nothing until then. Release empties everything, so the next Take starts anew.
 */
#include "LIBPC_Common/MovieScreen.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "Rendering/Material_K.h"

void MovieScreen::Take(platform::MovieFile& file)
{
    constexpr int texelSize = 4, slack = 64;  // the converter writes whole runs of texels

    auto* const renderer = dynamic_cast<D3D_Renderer_K*>(gData.MainRdr);
    if (!renderer)
        return;
    const int pitch = file.GetWidth() * texelSize;
    // Made once, from the first picture's size: a movie of another size needs Release before it,
    // or the buffer and pitch no longer match.
    if (!Bitmap) {
        Bitmap   = gData.ClassMgr->New<Bitmap_K>("Bitmap_K");
        Material = gData.ClassMgr->New<Material_K>("Material_K");
        Bitmap->Create(file.GetWidth(), file.GetHeight(), PixelFormat::BGR);
        Material->Flags.Set({ MaterialFlag::ClampU, MaterialFlag::ClampV });
        Material->SetTexture(Material_K::Diffuse, Bitmap.Get());
        Pixels.resize(static_cast<size_t>(pitch) * file.GetHeight() + slack);
    }
    file.CopyPicture(Pixels.data(), pitch);
    renderer->WriteTexture(*Bitmap.Get(), Pixels.data());
}

void MovieScreen::Draw(const Viewport_K& viewport, const Vec4f& color, bool keepsHeight) const
{
    constexpr float inFront = 0;
    if (!Bitmap)
        return;
    // The fit uses the bitmap's size, so drawing doesn't need the movie file.
    const MovieFit fit = MovieFit::Into(viewport, Bitmap->GetWidth(), Bitmap->GetHeight(), keepsHeight);
    gData.MainRdr->BindMaterial(Material.Get());
    gData.MainRdr->DrawTexturedQuad2D(fit.Picture.From, fit.Picture.To, { 0, 0 }, { 1, 1 }, color, color, inFront);
    for (const MovieFit::Area& band : fit.Bands)
        gData.MainRdr->DrawRect2D(band.From, band.To, { 0, 0, 0, 1 }, inFront);
}

void MovieScreen::Release()
{
    if (Bitmap)
        Bitmap->Release();
    *this = {};
}

void MovieScreen::MarkUsed() const
{
    // Both handles are reported, as the material is held here apart from its texture.
    gData.ClassMgr->MarkUsedIfUnmarked(Bitmap);
    gData.ClassMgr->MarkUsedIfUnmarked(Material);
}
