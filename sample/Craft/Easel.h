#pragma once

#include "Craft/Lettering.h"
#include "Writer/Bitmap.h"

#include <functional>

/// Paints a flat picture coat by coat on a clear ground, with smooth edges. Places are pixels, from the top left.
class Easel {
public:
    /// A form is how far a place is from its outline: below 0 inside.
    using Form = std::function<float(const Vec2f&)>;
    using Ink  = std::function<Vec4f(const Vec2f&)>;

    /// Where nothing is painted the picture is clear, but has that colour: it seeps into edges that are drawn small.
    Easel(int width, int height, const Vec3f& ground = {});

    /// The edge is so many pixels wide: more than one makes a shadow or a glow.
    Easel& Paint(const Form& form, const Ink& ink, float softness = 1);
    Easel& Paint(const Form& form, const Vec4f& color, float softness = 1);

    static Form Everything();
    static Form Disc(const Vec2f& centre, float radius);
    static Form RoundBox(const Vec2f& centre, const Vec2f& halfSize, float radius);
    static Form Line(std::vector<Vec2f> points, float halfWidth);
    /// The capitals so high, and the whole around a centre.
    static Form Words(const Lettering& words, const Vec2f& centre, float capitalHeight, float boldness = 1);
    static Form Grown(Form form, float by);
    static Form Moved(Form form, const Vec2f& by);
    static Form Outline(Form form, float halfWidth);
    static Form Joined(Form a, Form b);

    /// From one colour at one height to another at another.
    static Ink Shading(float top, const Vec4f& above, float bottom, const Vec4f& below);

    writer::Bitmap Picture;
};
