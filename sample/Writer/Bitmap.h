#pragma once

#include "Base/Maths_K.h"
#include "Rendering/Bitmap_K.h"
#include "Writer/BigFile.h"

#include <vector>

namespace writer {

/// A picture with 32 bits a pixel, rows from the top.
class Bitmap {
public:
    Bitmap(int width, int height) : Width(width), Height(height), Pixels(static_cast<size_t>(width) * height) {}

    Vec4f&       At(int x, int y) { return Pixels[static_cast<size_t>(y) * Width + x]; }
    const Vec4f& At(int x, int y) const { return Pixels[static_cast<size_t>(y) * Width + x]; }

    int                Width, Height;
    std::vector<Vec4f> Pixels;  ///< R, G, B, A from 0 to 1
    Transparency       Kind          = Transparency::None;
    int                SmallerLevels = 0;  ///< copies for when it is drawn small, each half as wide and high as the one before
};

Record& AddBitmap(BigFile& file, std::string_view name, const Bitmap& bitmap);

}  // namespace writer
