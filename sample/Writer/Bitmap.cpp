#include "Writer/Bitmap.h"

#include <cmath>

namespace writer {

Record& AddBitmap(BigFile& file, std::string_view name, const Bitmap& bitmap)
{
    constexpr uint8_t  bgra     = 12;
    constexpr uint16_t filtered = 20;

    Record& record = file.Add("Bitmap_K", name);
    record.Data.Add(bitmap.Width).Add(bitmap.Height).Add(uint32_t{ 0 });
    for (const int value : { int{ bgra }, int{ bgra }, 3, bitmap.Transparency, 0, 4 })
        record.Data.Add(static_cast<uint8_t>(value));
    record.Data.Add(filtered);
    for (const Vec4f& pixel : bitmap.Pixels)
        for (const float value : { pixel.z, pixel.y, pixel.x, pixel.w })
            record.Data.Add(static_cast<uint8_t>(std::lround(K_Clamp(value, 0, 1) * 255)));
    return record;
}

}  // namespace writer
