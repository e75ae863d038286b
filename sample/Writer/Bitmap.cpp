#include "Writer/Bitmap.h"

#include <cmath>

namespace writer {

namespace {

Bitmap Halve(const Bitmap& bitmap)
{
    Bitmap half(bitmap.Width / 2, bitmap.Height / 2);
    for (int y = 0; y < 2 * half.Height; ++y)
        for (int x = 0; x < 2 * half.Width; ++x)
            half.At(x / 2, y / 2) += bitmap.At(x, y) / 4;
    half.Kind = bitmap.Kind;
    if (bitmap.Kind == Transparency::Masked)  // or what is masked would thin out
        for (Vec4f& pixel : half.Pixels)
            pixel.w = std::min(1.6f * pixel.w, 1.0f);
    return half;
}

void AddPixels(Block& data, const Bitmap& bitmap, int smallerLevels, bool isFilledUp)
{
    constexpr size_t levelAlignment = 128;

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
