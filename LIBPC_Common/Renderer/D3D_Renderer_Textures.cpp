// Textures of bitmaps: made when they are first drawn, known by a number that the bitmap keeps.

#include "Kernel/Console_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"

#include <algorithm>
#include <cstring>

using platform::Image;
using platform::TextureFormat;

namespace {

/// In the place of a texture's number: it was tried, and isn't again until the bitmap changes.
constexpr int16_t Unusable = -2;

std::optional<TextureFormat> FormatOf(PixelFormat format)
{
    switch (format) {
    case PixelFormat::A1R5G5B5: return TextureFormat::A1R5G5B5;
    case PixelFormat::R5G6B5: return TextureFormat::R5G6B5;
    case PixelFormat::A4R4G4B4: return TextureFormat::A4R4G4B4;
    case PixelFormat::BGRA: return TextureFormat::A8R8G8B8;
    case PixelFormat::BGR: return TextureFormat::X8R8G8B8;
    default: return std::nullopt;
    }
}

/// Three bytes a pixel become four.
std::vector<std::byte> Widen(std::span<const std::byte> pixels)
{
    std::vector<std::byte> out;
    out.reserve(pixels.size() / 3 * 4);
    for (size_t i = 0; i + 3 <= pixels.size(); i += 3)
        out.insert(out.end(), { pixels[i], pixels[i + 1], pixels[i + 2], std::byte{ 255 } });
    return out;
}

std::unique_ptr<platform::Texture> FromFile(platform::GraphicsDevice& device, const Bitmap_K& bitmap, int dropped)
{
    const auto image   = platform::ReadImage(bitmap.GetLevel(0));
    auto       texture = image ? device.CreateTexture(image->WithLevels(bitmap.MipCount + 1).Reduced(dropped)) : nullptr;
    if (!texture)
        Console_K::PrintError("D3DRenderer : unable to create a new packed texture.");
    return texture;
}

/// The smallest levels of a narrow picture hold less than a row each: they would be black.
int CountFilledLevels(const Bitmap_K& bitmap, TextureFormat format)
{
    const auto isFilled = [&](int level) {
        const size_t stored = bitmap.GetLevel(level).size();
        const size_t bytes  = bitmap.GetFormat() == PixelFormat::BGR ? stored / 3 * 4 : stored;
        return bytes >= platform::LevelBytes(format, std::max(bitmap.GetWidth() >> level, 1), std::max(bitmap.GetHeight() >> level, 1));
    };
    int count = 1;
    while (count <= bitmap.MipCount && isFilled(count))
        ++count;
    return count;
}

std::unique_ptr<platform::Texture> FromPixels(platform::GraphicsDevice& device, const Bitmap_K& bitmap)
{
    const auto format = FormatOf(bitmap.GetFormat());
    if (!format)
        return nullptr;
    auto texture = device.CreateTexture(bitmap.GetWidth(), bitmap.GetHeight(), CountFilledLevels(bitmap, *format), *format);
    if (!texture) {
        Console_K::PrintError("D3DRenderer : unable to create a new texture x(%d)y(%d) %s", bitmap.GetWidth(), bitmap.GetHeight(),
                              bitmap.GetName().c_str());
        return nullptr;
    }
    for (int level = 0; level < texture->GetLevelCount(); ++level) {
        auto                   pixels = bitmap.GetLevel(level);
        std::vector<std::byte> wide;
        if (bitmap.GetFormat() == PixelFormat::BGR)
            pixels = wide = Widen(pixels);

        if (pixels.size() >= platform::LevelBytes(*format, texture->GetWidth(level), texture->GetHeight(level)))
            texture->Write(level, pixels.data());
    }
    return texture;
}

}  // namespace

platform::Texture* D3D_Renderer_K::GetBitmapTexture(Bitmap_K& bitmap)
{
    if (bitmap.Texture >= 0)
        return Textures[bitmap.Texture].Texture.get();
    const bool isResource = !bitmap.GetHandle().IsNull();
    if (bitmap.Texture == Unusable || bitmap.GetWidth() <= 0 || (isResource && !bitmap.IsLoaded(static_cast<int>(PacketDepth))))
        return nullptr;
    auto texture = bitmap.IsPacked ? FromFile(*Device, bitmap, TextureQuality) : FromPixels(*Device, bitmap);
    if (!texture) {
        bitmap.Texture = Unusable;
        return nullptr;
    }

    auto entry = std::find_if(Textures.begin(), Textures.end(), [](const TextureEntry& e) { return !e.Texture; });
    if (entry == Textures.end())
        entry = Textures.emplace(entry);
    entry->Owner   = HandleTo<Bitmap_K>(bitmap.GetHandle());
    entry->Texture = std::move(texture);
    bitmap.Texture = static_cast<int16_t>(entry - Textures.begin());
    return entry->Texture.get();
}

void D3D_Renderer_K::ReleaseTexture(int texture)
{
    if (texture >= 0 && texture < static_cast<int>(Textures.size()))
        Textures[texture] = {};
}

void D3D_Renderer_K::SetTexture(Bitmap_K* bitmap, int stage)
{
    Bitmaps[stage] = bitmap && bitmap->IsLoaded(static_cast<int>(PacketDepth)) ? bitmap : nullptr;
}

void D3D_Renderer_K::WriteTexture(Bitmap_K& bitmap, const std::byte* pixels)
{
    if (platform::Texture* const texture = GetBitmapTexture(bitmap))
        texture->WriteRgba(pixels);
}

void D3D_Renderer_K::FillCubeMap(const std::array<Bitmap_K*, 6>& faces)
{
    constexpr int order[] = { 2, 3, 0, 1, 4, 5 };  // +X, -X, +Y, -Y, +Z, -Z
    const int     size    = Surface.SkyCube->GetWidth();
    auto          scaled  = Device->CreateTexture(size, size, 1, TextureFormat::X8R8G8B8);
    for (int face = 0; scaled && face < 6; ++face) {
        Bitmap_K* const                    bitmap  = faces[order[face]];
        platform::Texture*                 texture = bitmap ? GetBitmapTexture(*bitmap) : nullptr;
        std::unique_ptr<platform::Texture> expanded;  // the device can't scale blocks
        if (texture && platform::IsBlockFormat(texture->GetFormat())) {
            expanded = Device->CreateTexture(texture->Read());
            texture  = expanded.get();
        }
        if (texture) {
            Device->Copy(texture, nullptr, *scaled);
            Surface.SkyCube->WriteFace(face, scaled->Read().Levels[0].data());
        } else {
            WritePlainSky(face);
        }
    }
    IsCubeMapPending = false;
}
