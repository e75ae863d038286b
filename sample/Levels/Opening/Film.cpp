/*
 * Paints and scores a short film entirely from code. WriteOpeningFilm paints the moor once by
 * night and once by morning; its Paint callback then makes a frame by blending the two, lets the
 * four painters draw over it, and dims the result at both ends. Whatever moves is worked out from
 * the time in seconds alone, so no state passes from one frame to the next. The time constants tie
 * picture and sound together, and RoadAt and WagonAt keep the wagon, the pony and Pako on the
 * painted road.
 */
#include "Levels/Opening/Film.h"

#include "Craft/Noise.h"
#include "Craft/Repertoire.h"
#include "Craft/Synth.h"
#include "Writer/Movie.h"

namespace {

// Places are pixels from the top left, times seconds.
constexpr float Duration = 12.6f, Gale = 3.6f, Jolt = 5, Landing = 5.9f, Dawn = 8.4f, Sunrise = 11.2f;
constexpr Vec2f Beacon{ 520, 146 };
constexpr Vec3f Ink{ 0.03f, 0.025f, 0.06f }, Flame{ 1, 0.66f, 0.26f }, Mist{ 0.42f, 0.42f, 0.58f };

// Row of the road's edge at a column, between 290 and 310. PaintMoor draws the heath from it and
// the moving figures stand on it, so both must ask here or the wheels leave the ground.
float RoadAt(float x)
{
    return 300 + 7 * std::sin(x * 0.011f) + 3 * std::sin(x * 0.031f);
}

float WagonAt(float time)
{
    return -70 + 72 * time + 60 * std::pow(std::max(time - Jolt, 0.0f), 1.4f);
}

/// Soft shapes on a picture.
class Brush {
public:
    // Only a reference is kept, so the picture must outlive the brush.
    explicit Brush(writer::Bitmap& picture) : Picture(picture) {}

    /// Between two discs.
    void Stroke(const Vec2f& from, const Vec2f& to, float fromRadius, float toRadius, const Vec3f& color = Ink)
    {
        const Vec2f way = to - from;
        Over(from, to, std::max(fromRadius, toRadius) + 1, color, [&](const Vec2f& at) {
            const Vec2f out   = at - from;
            // How far along the stroke the nearest point lies, from 0 to 1. The tiny addend keeps
            // a Disc, whose ends coincide, from dividing by zero: it gets 0.
            const float along = K_Clamp((out.x * way.x + out.y * way.y) / (way.x * way.x + way.y * way.y + 1e-6f), 0, 1);
            // Coverage falls from 1 to 0 across one pixel around the edge: with radius 5, a pixel
            // 4.5 away is full, 5 away is half and 5.5 away is bare. A radius of -0.5 covers
            // nothing, which lets a stroke taper out.
            return std::lerp(fromRadius, toRadius, along) + 0.5f - std::hypot(out.x - way.x * along, out.y - way.y * along);
        });
    }
    void Disc(const Vec2f& centre, float radius, const Vec3f& color = Ink) { Stroke(centre, centre, radius, radius, color); }
    void Box(const Vec2f& from, const Vec2f& to, const Vec3f& color = Ink)
    {
        Over(from, to, 1, color, [&](const Vec2f& at) {
            return 0.5f + std::min({ at.x - from.x, to.x - at.x, at.y - from.y, to.y - at.y });
        });
    }
    void Glow(const Vec2f& centre, float radius, const Vec3f& color, float strength)
    {
        Over(centre, centre, radius, color, [&](const Vec2f& at) {
            // Falls with the third power, so halfway out an eighth of the strength is left. A
            // strength above 1 widens the solid core, as Over clamps the result: at 4, the inner
            // 37 percent of the radius are full.
            const float left = std::max(1 - std::hypot(at.x - centre.x, at.y - centre.y) / radius, 0.0f);
            return left * left * left * strength;
        });
    }

private:
    // Mixes the colour into the pixels of the box around a and b, by what cover returns for their
    // place. The box is clipped to the picture, so shapes may lie partly or wholly outside, as the
    // wagon does at the start.
    template <class Cover>
    void Over(const Vec2f& a, const Vec2f& b, float margin, const Vec3f& color, Cover cover)
    {
        const Vec2f low = Vec2f::Min(a, b), high = Vec2f::Max(a, b);
        for (int y = std::max(static_cast<int>(low.y - margin), 0); y < std::min(static_cast<int>(high.y + margin) + 1, Picture.Height);
             ++y)
            for (int x = std::max(static_cast<int>(low.x - margin), 0); x < std::min(static_cast<int>(high.x + margin) + 1, Picture.Width);
                 ++x) {
                const Vec3f mixed =
                    Mix(Picture.At(x, y).ToVec3(), color, K_Clamp(cover({ static_cast<float>(x), static_cast<float>(y) }), 0, 1));
                Picture.At(x, y) = { mixed.x, mixed.y, mixed.z, 1 };
            }
    }

    writer::Bitmap& Picture;
};

struct Light {
    Vec3f Zenith, Horizon, Haze, FarRidge, NearRidge, Heath;
    bool  IsNight;
};
constexpr Light Night{
    { 0.05f, 0.06f, 0.20f }, { 0.62f, 0.38f, 0.44f }, Mist, { 0.17f, 0.15f, 0.30f }, { 0.10f, 0.10f, 0.21f }, Ink, true
};
constexpr Light Morning{ { 0.30f, 0.56f, 0.88f },
                         { 1.00f, 0.86f, 0.62f },
                         { 0.92f, 0.90f, 0.86f },
                         { 0.46f, 0.40f, 0.56f },
                         { 0.34f, 0.40f, 0.26f },
                         { 0.13f, 0.17f, 0.07f },
                         false };

/// Sky, moon or sun, three ridges and the inn on its knoll.
writer::Bitmap PaintMoor(int width, int height, const Light& light)
{
    // Layers go from back to front: sky, clouds, stars, far ridge, near ridge, heath. A later one
    // hides the earlier ones, so their order matters.
    writer::Bitmap picture(width, height);
    for (int row = 0; row < height; ++row)
        for (int column = 0; column < width; ++column) {
            const float x = static_cast<float>(column), y = static_cast<float>(row), u = x / static_cast<float>(width);
            Vec3f       color = Mix(light.Zenith, light.Horizon, Smooth(20, 290, y));
            color             = Mix(color, light.Haze, 0.5f * Smooth(0.5f, 0.8f, Cloud(u, y / 400, 4, 3)));
            color             = Mix(color, { 1, 1, 0.9f }, light.IsNight && Random(column, row, 4) > 0.9985f ? Smooth(200, 0, y) : 0);
            // Row of the far ridge's top. The noise is held off within 40 pixels of the beacon, so
            // there the ridge peaks at 232 - 52 = 180, and the tower, whose foot is at 146 + 38 =
            // 184, stands sunk into it.
            const float far   = 232 - 52 * Bump(Beacon.x, 170, x) - 22 * Noise(u, 0, 5, 1, 8) * Smooth(40, 140, std::abs(x - Beacon.x));
            color             = Mix(color, Mix(light.FarRidge, light.Haze, Smooth(190, 330, y)), K_Clamp(y - far, 0, 1));
            color = Mix(color, Mix(light.NearRidge, light.Haze, Smooth(250, 400, y)), K_Clamp(y - 278 + 36 * Noise(u, 0, 4, 1, 21), 0, 1));
            // The eighth power leaves most columns nearly flat and lets a few tufts stand out: a
            // random 0.5 raises the edge by 0.04 pixels, 1 raises it by 9.
            color = Mix(color, light.Heath, K_Clamp(y - RoadAt(x) + 9 * std::pow(Random(column, 0, 2), 8.0f), 0, 1));
            picture.At(column, row) = { color.x, color.y, color.z, 1 };
        }
    Brush           brush(picture);
    constexpr Vec2f moon{ 130, 74 }, sun{ 360, 150 };
    // Derived from the ridge, so that the inn stays a silhouette in either light.
    const Vec3f     inn = light.FarRidge * 0.8f;
    if (light.IsNight) {
        brush.Glow(moon, 110, { 0.8f, 0.85f, 1 }, 0.6f);
        brush.Disc(moon, 21, { 0.96f, 0.95f, 0.86f });
    } else {
        brush.Glow(sun, 260, { 1, 0.95f, 0.75f }, 0.9f);
        brush.Disc(sun, 20, { 1, 1, 0.92f });
    }
    brush.Box(Beacon + Vec2f{ -4, 5 }, Beacon + Vec2f{ 4, 38 }, inn);
    brush.Box(Beacon + Vec2f{ -30, 24 }, Beacon + Vec2f{ 0, 40 }, inn);
    brush.Stroke(Beacon + Vec2f{ -28, 24 }, Beacon + Vec2f{ -4, 24 }, 5, 5, inn);
    brush.Box(Beacon + Vec2f{ -20, 30 }, Beacon + Vec2f{ -16, 34 }, light.IsNight ? Flame : inn);
    return picture;
}

void PaintBeacon(Brush& brush, float time)
{
    // Flickers between 0.7 and 1 of its strength, and dies down from 3.9 to 4.6 seconds.
    const float burns = (1 - Ease(Gale + 0.3f, Gale + 1, time)) * (0.85f + 0.15f * Wave(time * 4.3f) * Wave(time * 1.7f));
    brush.Glow(Beacon, 90, Flame, burns);
    brush.Glow(Beacon, 14, { 1, 1, 0.8f }, 4 * burns);
    // Three glowing pieces fly off from 4.2 seconds on, the moment at which MakeSoundTrack rings
    // its two high bells. They rise first and then drop: the nearest is back at lamp height after
    // 31 / 22 = 1.4 seconds. After 3 seconds their strength is below zero, and they are no longer
    // seen.
    const float blown = time - Gale - 0.6f;
    for (int piece = 0; piece < 3 && blown > 0; ++piece) {  // wick, oil and glass
        const float far = static_cast<float>(piece + 1);
        brush.Glow(Beacon + Vec2f{ -48 * far * blown, (22 * blown - 22 - 9 * far) * blown }, 13, Flame, 3 - blown);
    }
}

void PaintWagon(Brush& brush, float time)
{
    // Wheels and hooves take their phase from this place and not from the time, so they keep their
    // grip when the wagon speeds up.
    const float x = WagonAt(time);
    const Vec2f at{ x, RoadAt(x) - 1.2f * Wave(time * 3) - 12 * Bump(Jolt, 0.2f, time) };
    brush.Box(at + Vec2f{ -46, -62 }, at + Vec2f{ 34, -18 });
    brush.Stroke(at + Vec2f{ -40, -62 }, at + Vec2f{ 28, -62 }, 10, 10);
    brush.Stroke(at + Vec2f{ -66, -21 }, at + Vec2f{ 80, -26 }, 2.5f, 1.2f);
    brush.Box(at + Vec2f{ -16, -54 }, at + Vec2f{ 4, -38 }, Flame);
    brush.Glow(at + Vec2f{ -6, -46 }, 46, Flame, 0.35f);
    for (const float axle : { -28.0f, 20.0f })
        for (int spoke = 0; spoke < 24; ++spoke) {
            // Point on the rim. A wheel of radius 15 rolls 2 * pi * 15, about 94 pixels, in a
            // turn. Number 24 falls on number 0 again, which closes the ring.
            const auto rim = [&](int i) {
                return at
                     + Vec2f{ axle + 15 * Swell(x / 94 + static_cast<float>(i) / 24),
                              -15 + 15 * Wave(x / 94 + static_cast<float>(i) / 24) };
            };
            brush.Stroke(rim(spoke), rim(spoke + 1), 1.5f, 1.5f);
            if (spoke % 3 == 0)
                brush.Stroke(at + Vec2f{ axle, -15 }, rim(spoke), 0.8f, 0.8f);
        }
    // The pony.
    brush.Stroke(at + Vec2f{ 72, -33 }, at + Vec2f{ 98, -34 }, 11, 10);
    brush.Stroke(at + Vec2f{ 100, -38 }, at + Vec2f{ 112, -56 }, 7, 4.5f);
    brush.Stroke(at + Vec2f{ 112, -56 }, at + Vec2f{ 124, -47 }, 5, 3);
    brush.Stroke(at + Vec2f{ 110, -58 }, at + Vec2f{ 109, -66 }, 2, 0.5f);
    // Hip and phase of the four legs, with a stride of 40 pixels. Hind and fore legs move in
    // nearly equal diagonal pairs, as in a trot; a foot is highest while it swings forward and
    // touches the road on its way back.
    for (const auto& [hip, late] : { Vec2f{ 68, 0 }, { 72, 0.5f }, { 98, 0.55f }, { 102, 0.05f } })
        brush.Stroke(at + Vec2f{ hip, -28 }, at + Vec2f{ hip + 9 * Wave(x / 40 + late), -2 - 2 * Swell(x / 40 + late) }, 3.5f, 1.8f);
}

void PaintPako(Brush& brush, float time)
{
    // Until the jolt he rides 58 pixels behind the wagon's place. From then on that place is held
    // at 290, so he flies from 232 to 206 while the wagon drives on.
    const float flown = K_Clamp((time - Jolt) / (Landing - Jolt), 0, 1), x = WagonAt(std::min(time, Jolt)) - 58 - 26 * flown;
    // He sits 30 pixels above the road and lands 6 above it; halfway he is 30 - 12 + 47.5 = 65.5
    // up.
    const Vec2f at{ x, RoadAt(x) - 30 + 24 * flown - 190 * flown * (1 - flown) };
    const float droop  = Ease(7.6f, 8.4f, time);
    // Turns a point of his body backwards about its middle. The flight is one whole turn, so he
    // lands upright and stays so.
    const auto  turned = [&](float right, float down) {
        return at + Vec2f{ right * Swell(-flown) - down * Wave(-flown), right * Wave(-flown) + down * Swell(-flown) };
    };
    brush.Stroke(turned(0, 2), turned(1, -5), 6, 4);
    brush.Stroke(turned(2, -12), turned(8, -11), 5.2f, 2);
    brush.Stroke(turned(0, -16), turned(-4 - 6 * droop, -24 + 8 * droop), 2, 4);
    brush.Stroke(turned(3, -16), turned(4 - 6 * droop, -26 + 5 * droop), 2, 3.6f);
    brush.Stroke(turned(-4, 5), turned(-14, 3), 1.2f, 0.9f);
    brush.Stroke(turned(-14, 3), turned(-18, -6 + 7 * droop), 0.9f, 2.2f);
    brush.Stroke(turned(-2.5f, -7), turned(4.5f, -6.5f), 1.3f, 1.3f, { 0.8f, 0.12f, 0.1f });
}

void PaintGale(Brush& brush, float time)
{
    const float strength = Bump(Gale + 1, 1.5f, time);
    for (int streak = 0; streak < 26 && strength > 0; ++streak) {
        // A streak runs leftwards, as the pieces of the beacon do, and starts again at the right
        // after 880 pixels.
        const Vec2f at{ 760 - 880 * Fraction(time * 1.1f + Random(streak, 0, 6)), 40 + 240 * Random(streak, 1, 6) };
        brush.Stroke(at, at + Vec2f{ 90 * strength, -7 }, strength - 0.4f, -0.5f, Mist * 1.5f);
    }
}

writer::Sound MakeSoundTrack()
{
    Synth sound;
    float time = 0.4f;
    // The exchange hands over the old time and moves on by 0.3, so the eleventh note falls at 3.4,
    // just before the gale.
    for (const int key : { 67, 72, 76, 72, 74, 77, 76, 72, 74, 71, 67 })  // the fair's barrel organ
        sound.At(std::exchange(time, time + 0.3f)).Tone(0.4f, PitchOf(key), PitchOf(key), 0.2f, 0.5f);
    for (time = 0.2f; time < 7; time += time < Jolt ? 0.28f : 0.17f)  // hooves
        sound.At(time).Tone(0.05f, 520 + 90 * Wave(time * 1.8f), 380, 0.2f * Smooth(7, Jolt, time));
    sound.At(Gale - 0.5f).Whoosh(3.2f, 300, 1100, 0.5f).At(Gale + 0.6f).Bell(0.8f, 2100, 0.25f).Bell(0.6f, 2900, 0.2f);
    sound.At(Jolt).Tone(0.2f, 140, 60, 0.7f).Tone(0.7f, 1300, 600, 0.2f).At(Landing).Tone(0.15f, 160, 70, 0.6f);
    for (const auto& [start, key] : { std::pair{ 7.3f, 64 }, { 7.8f, 62 }, { 8.3f, 57 } })
        sound.At(start).Bell(1.6f, PitchOf(key));
    for (const float start : { 9.9f, 10.6f, 10.85f, 11.6f })  // the first birds
        sound.At(start).Tone(0.07f, 2600, 3400, 0.1f).At(start + 0.09f).Tone(0.1f, 3300, 2500, 0.1f);
    return sound.Once();
}

}  // namespace

bool WriteOpeningFilm(const std::string& folder)
{
    writer::Movie        film{ .Duration = Duration, .Tracks = { MakeSoundTrack() } };
    const writer::Bitmap moor = PaintMoor(film.Width, film.Height, Night), morning = PaintMoor(film.Width, film.Height, Morning);
    film.Paint = [&](float time, writer::Bitmap& picture) {
        picture = moor;
        // Before dawn the plain copy of the night will do, and the blend over all pixels is
        // skipped.
        if (const float day = Ease(Dawn, Sunrise, time); day > 0)  // so long he sits there
            for (size_t i = 0; i < picture.Pixels.size(); ++i)
                picture.Pixels[i] = Vec4f::Lerp(moor.Pixels[i], morning.Pixels[i], day);
        Brush brush(picture);
        // Painted in this order, so Pako is in front of the wagon and the gale is over everything.
        // The four must keep the same signature to share this list.
        for (const auto paint : { PaintBeacon, PaintWagon, PaintPako, PaintGale })
            paint(brush, time);
        // Fades in over 0.7 seconds and out over the last one; in between the factor is 1 and the
        // loop is left out.
        if (const float light = Ease(0, 0.7f, time) - Ease(Duration - 1, Duration, time); light < 1)
            for (Vec4f& pixel : picture.Pixels)
                pixel = pixel * light;
    };
    return writer::SaveMovie(folder + "/VIDEOS/NTSC/INTRO.BIK", film);
}
