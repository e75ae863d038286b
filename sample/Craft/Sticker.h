#pragma once

#include "Craft/Easel.h"

/// Paints an icon out of flat forms, each with a dark edge, later ones over earlier ones.
/// Places run from -1 to 1, to the right and up.
class Sticker {
public:
    Sticker();

    /// What follows has that colour.
    Sticker& Ink(const Vec3f& color, bool edged = true);

    Sticker& Disc(const Vec2f& centre, float radius) { return Oval(centre, { radius, radius }); }
    Sticker& Oval(const Vec2f& centre, const Vec2f& radii);
    /// Through the points, with round ends.
    Sticker& Stroke(const std::vector<Vec2f>& points, float halfWidth);
    Sticker& Polygon(const std::vector<Vec2f>& corners);

    const writer::Bitmap& GetPicture() const { return Sheet.Picture; }

private:
    Sticker& Fill(const Easel::Form& form);

    Easel Sheet;
    Vec3f Color{ 1, 1, 1 };
    bool  Edged = true;
};
