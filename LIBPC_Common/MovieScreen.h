#pragma once

#include "Services/MovieManipulator_K.h"

#include <vector>

class Bitmap_K;
class Material_K;

/// Brings the pictures of a movie into a texture, and that onto the screen.
class MovieScreen {
public:
    /// Takes the picture that the file is at.
    void Take(platform::MovieFile& file);
    /// Nothing before the first picture.
    void Draw(const Viewport_K& viewport, const Vec4f& color, bool keepsHeight = false) const;
    void Release();
    void MarkUsed() const;

private:
    HandleTo<Bitmap_K>     Bitmap;
    HandleTo<Material_K>   Material;
    std::vector<std::byte> Pixels;
};
