#include "Writer/Bitmap.h"

#include <algorithm>
#include <cmath>

namespace writer {

namespace {

/// Of a square of pixels; what is clear has no colour of its own.
Vec4f Mix(const Bitmap& bitmap, int left, int top, int size)
{
    Vec4f color;
    float weights = 0, opacity = 0;
    for (int y = std::max(top, 0); y < std::min(top + size, bitmap.Height); ++y)
        for (int x = std::max(left, 0); x < std::min(left + size, bitmap.Width); ++x) {
            const Vec4f& pixel  = bitmap.At(x, y);
            const float  weight = bitmap.Kind == Transparency::None ? 1 : pixel.w;
            color += pixel * weight;
            weights += weight;
            opacity += pixel.w;
        }
    color *= K_InverseOrZero(weights);
    color.w = opacity / static_cast<float>(size * size);
    return color;
}

Bitmap Halve(const Bitmap& bitmap)
{
    Bitmap half(bitmap.Width / 2, bitmap.Height / 2);
    half.Kind = bitmap.Kind;
    for (int y = 0; y < half.Height; ++y)
        for (int x = 0; x < half.Width; ++x)
            half.At(x, y) = Mix(bitmap, 2 * x, 2 * y, 2);
    if (bitmap.Kind == Transparency::Masked)  // or what is masked would thin out
        for (Vec4f& pixel : half.Pixels)
            pixel.w = std::min(1.6f * pixel.w, 1.0f);
    return half;
}

/// What is clear gets the colours around it: drawn large, they run into each other, and leaves would have rims.
void SpreadColors(Bitmap& bitmap)
{
    if (bitmap.Width < 2 || bitmap.Height < 2)
        return;
    Bitmap half = Halve(bitmap);
    SpreadColors(half);
    const Bitmap before = bitmap;
    for (int y = 0; y < bitmap.Height; ++y)
        for (int x = 0; x < bitmap.Width; ++x)
            if (Vec4f& pixel = bitmap.At(x, y); pixel.w <= 0) {
                const Vec4f around = Mix(before, x - 1, y - 1, 3);
                pixel              = around.w > 0 ? around : half.At(std::min(x / 2, half.Width - 1), std::min(y / 2, half.Height - 1));
                pixel.w            = 0;
            }
}

void AddPixels(Block& data, Bitmap bitmap, int smallerLevels, bool isFilledUp)
{
    constexpr size_t levelAlignment = 128;

    if (bitmap.Kind != Transparency::None)
        SpreadColors(bitmap);
    const size_t start = data.Bytes.size();
    for (const Vec4f& pixel : bitmap.Pixels)
        for (const float value : { pixel.z, pixel.y, pixel.x, pixel.w })
            data.Add(static_cast<uint8_t>(std::lround(K_Clamp(value, 0, 1) * 255)));
    while (isFilledUp && (data.Bytes.size() - start) % levelAlignment != 0)
        data.Add(uint8_t{ 0 });
    if (smallerLevels > 0)
        AddPixels(data, Halve(bitmap), smallerLevels - 1, true);
}

}  // namespace

Record& AddBitmap(BigFile& file, std::string_view name, const Bitmap& bitmap)
{
    constexpr uint8_t  bgra     = 12;
    constexpr uint16_t filtered = 20;

    Record& record = file.Add("Bitmap_K", name);
    record.Data.Add(bitmap.Width).Add(bitmap.Height).Add(uint32_t{ 0 });
    for (const int value : { int{ bgra }, int{ bgra }, 3, static_cast<int>(bitmap.Kind), bitmap.SmallerLevels, 4 })
        record.Data.Add(static_cast<uint8_t>(value));
    record.Data.Add(filtered);
    AddPixels(record.Data, bitmap, bitmap.SmallerLevels, false);
    return record;
}

}  // namespace writer
