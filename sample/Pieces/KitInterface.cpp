// What menus and pages are made of: night-blue panels with a brass rim, and the sounds of a music box.

#include "Craft/Easel.h"
#include "Craft/Synth.h"
#include "Pieces/Kit.h"

namespace {

constexpr Vec4f Night{ 0.15f, 0.14f, 0.31f, 0.94f }, Midnight{ 0.07f, 0.06f, 0.17f, 0.94f };
constexpr Vec4f Brass{ 0.98f, 0.80f, 0.42f, 1 }, OldBrass{ 0.66f, 0.44f, 0.18f, 1 };
constexpr Vec4f Ink{ 0.07f, 0.04f, 0.10f, 1 }, Shadow{ 0, 0, 0, 0.5f }, Chalk{ 1, 0.98f, 0.92f, 1 };
constexpr Vec4f AnyColor{ 0.5f, 0.5f, 0.5f, 1 };  // comes out in the colour that it is drawn with

/// Its rounded corners lie within `radius` and a little more of the picture's own, unless it keeps a margin.
Easel PaintPanel(int width, int height, float radius, const Vec2f& margin = {})
{
    const Vec2f centre = Vec2f{ static_cast<float>(width), static_cast<float>(height) } / 2;
    // Line widths follow the corner radius, so small panels get thin rims: 44 gives 2 pixels, 26
    // about 1.2. The box keeps 6 rims free on each side, so a 256 panel of radius 44 spans 12 to
    // 244.
    const float rim    = radius / 22;
    const auto  panel  = Easel::RoundBox(centre, centre - margin - Vec2f{ 6, 6 } * rim, radius);

    Easel easel(width, height);
    // The shadow goes first, one rim larger and one rim lower than the panel, because the panel
    // and then its outline are painted over it.
    easel.Paint(Easel::Moved(Easel::Grown(panel, rim), { 0, rim }), Shadow, 5 * rim);
    easel.Paint(panel, Easel::Shading(0, Night, 2 * centre.y, Midnight));
    easel.Paint(Easel::Outline(panel, 1.3f * rim), Easel::Shading(0, Brass, 2 * centre.y, OldBrass));
    return easel;
}

Easel PaintPlate()
{
    // 3 pixels stay free around the plate, so that the outline painted on its edge isn't cut off
    // by the picture.
    const auto plate = Easel::RoundBox({ 64, 64 }, { 61, 61 }, 24);
    return Easel(128, 128, OldBrass.ToVec3())
        .Paint(plate, Easel::Shading(0, { 0.80f, 0.41f, 0.10f, 1 }, 128, { 0.58f, 0.22f, 0.07f, 1 }))
        .Paint(Easel::Outline(plate, 1.6f), Brass);
}

Easel PaintBar()
{
    return Easel(64, 64, AnyColor.ToVec3())
        .Paint(Easel::RoundBox({ 32, 32 }, { 31, 31 }, 15), Easel::Shading(0, { 0.56f, 0.56f, 0.56f, 1 }, 64, { 0.38f, 0.38f, 0.38f, 1 }));
}

Easel PaintEdged(const Easel::Form& form, const Easel::Ink& ink, int size, float edge)
{
    // The grown form in ink goes under the form itself, so that only a border of `edge` pixels is
    // left of it. The size has to leave room for that: in a mark of 64 with an edge of 4, a disc
    // of 25 reaches 29 of 32.
    return Easel(size, size, Ink.ToVec3()).Paint(Easel::Grown(form, edge), Ink).Paint(form, ink);
}

Easel PaintMark(const Easel::Form& form, const Vec4f& color)
{
    // A shading between two equal colours is a plain one.
    return PaintEdged(form, Easel::Shading(0, color, 1, color), 64, 4);
}

/// A dot with a wedge in it that points up, or down.
Easel PaintFloorDot(float up)
{
    // A form is negative inside, and `max` keeps what lies inside both: under two slopes from a
    // tip at (32, 12), and above y = 42, where it is 17 pixels wide to each side. With `up` = -1
    // the wedge is mirrored about the middle row, and the tip lies at y = 52.
    const auto wedge = [=](const Vec2f& place) {
        const float y = 32 + up * (place.y - 32);
        return std::max(0.87f * std::abs(place.x - 32) - 0.5f * (y - 12), y - 42);
    };
    return PaintMark(Easel::Disc({ 32, 32 }, 25), AnyColor).Paint(wedge, Ink);
}

Easel PaintHeart(bool isFull)
{
    const auto lobe = [](float side) { return Easel::Line({ { 64 + side * 23, 46 }, { 64 + side * 21, 50 } }, 27); };
    // The slopes meet at (64, 112) and touch the lobes: 27 along (0.73, 0.68) from a lobe's lower
    // end, 21 aside at y = 50, lies the point 40.7 aside at y = 68.4, where the first term is
    // about 0. The second term cuts the tip off along that radius.
    const auto tip  = [](const Vec2f& place) {  // from where its sides leave the lobes
        const float aside = std::abs(place.x - 64);
        return std::max({ 0.73f * aside + 0.68f * (place.y - 112), 0.68f * (aside - 21) - 0.73f * (place.y - 50), 48 - place.y });
    };
    const auto core  = Easel::Joined(tip, Easel::Disc({ 64, 68 }, 20));
    const auto heart = Easel::Joined(Easel::Joined(lobe(-1), lobe(1)), core);

    if (!isFull)  // a pale line in a dark one: it is seen on any ground
        return Easel(128, 128, Ink.ToVec3())
            .Paint(Easel::Grown(heart, 6), Vec4f{ 0.1f, 0.06f, 0.16f, 0.8f })
            .Paint(heart, Vec4f{ 0.98f, 0.8f, 0.82f, 0.95f })
            .Paint(Easel::Grown(heart, -6), Vec4f{ 0.2f, 0.1f, 0.22f, 0.85f });
    return PaintEdged(heart, Easel::Shading(20, { 1, 0.38f, 0.36f, 1 }, 110, { 0.72f, 0.06f, 0.18f, 1 }), 128, 6)
        .Paint(Easel::Line({ { 28, 47 }, { 31, 38 }, { 39, 33 } }, 4.5f), Vec4f{ 1, 1, 1, 0.75f }, 2);
}

Easel PaintRadar()
{
    constexpr Vec2f centre{ 128, 128 };
    constexpr Vec4f faint{ 0.7f, 0.7f, 1, 0.2f };
    // Inside the disc, what lies above the centre within about 37 degrees to either side: 30 aside
    // and 40 up is on its edge, as 0.8 * 30 - 0.6 * 40 = 0. Its shading fades to nothing towards
    // the top.
    const auto      ahead = [=](const Vec2f& place) {
        return std::max(0.8f * std::abs(place.x - centre.x) + 0.6f * (place.y - centre.y), Easel::Disc(centre, 118)(place));
    };

    Easel easel(256, 256);
    easel.Paint(Easel::Disc(centre, 120), Vec4f{ 0.08f, 0.07f, 0.2f, 0.62f }).Paint(ahead, Easel::Shading(0, {}, 128, faint));
    for (const float radius : { 40.0f, 80.0f })
        easel.Paint(Easel::Outline(Easel::Disc(centre, radius), 1.2f), faint);
    return easel.Paint(Easel::Outline(Easel::Disc(centre, 120), 2.5f), Easel::Shading(0, Brass, 256, OldBrass));
}

void AddSounds(Bundle& kit)
{
    // Strikes the keys one after another: `exchange` hands over the old time and moves it on by a
    // step, so { 79, 86 } with 0.07 ring at 0 and 0.07 s. The lengths used below are greater than
    // the steps, so the bells overlap.
    const auto chime = [](std::initializer_list<int> keys, float step, float length) {
        Synth synth;
        float time = 0;
        for (const int key : keys)
            synth.At(std::exchange(time, time + step)).Bell(length, PitchOf(key), 0.3f);
        return synth.Once();
    };
    const auto count = Synth().Tone(0.3f, PitchOf(69), PitchOf(69), 0.45f, 0.3f).Once();

    const std::pair<const char*, writer::Sound> sounds[] = {
        { "I_Me_change", Synth().Tone(0.07f, PitchOf(79), PitchOf(78), 0.3f).Hiss(0.02f, 3000, 2000, 0.1f).Once() },
        { "I_Me_valid", chime({ 79, 86 }, 0.07f, 0.4f) },
        { "I_Me_Invalid", Synth().Tone(0.1f, 180, 170, 0.4f, 0.7f).At(0.11f).Tone(0.18f, 150, 130, 0.4f, 0.7f).Once() },
        { "I_Me_Back", chime({ 79, 74 }, 0.07f, 0.3f) },
        { "I_Me_Shift", Synth().Tone(0.06f, PitchOf(83), PitchOf(86), 0.3f).Once() },
        { "I_Me_TurnPage", Synth().Whoosh(0.22f, 1800, 3800, 0.1f).Once() },
        { "I_It_3", count },
        { "I_It_2", count },
        { "I_It_1", count },
        { "I_It_GO", Synth().Tone(0.7f, PitchOf(81), PitchOf(81), 0.45f, 0.4f).Bell(0.8f, PitchOf(88), 0.2f).Once() },
        { "_ring", chime({ 93, 93, 93, 93, 93, 93 }, 0.06f, 0.5f) },
        { "_timerheist", Synth().Hiss(0.04f, 2600, 2200).At(0.25f).Hiss(0.04f, 1800, 1500).At(0.49f).Hiss(0.01f, 1800, 1500, 0).Once() },
    };
    for (const auto& [name, sound] : sounds)
        writer::AddSound(kit.File, std::string("DB:>SOUNDS>SFX>MENU>") + name + ".WAV", sound);
}

}  // namespace

void AddInterface(Bundle& kit)
{
    // The table paints all pictures before the first sprite is added; the loop then hands what
    // AddSprite returns straight to OfferMaterial.
    const std::pair<const char*, Easel> pictures[] = {
        { "HUD_PANEL", PaintPanel(256, 256, 44) },
        { "HUD_PLATE", PaintPlate() },
        { "HUD_BAR", PaintBar() },
        { "HUD_ARROW", PaintMark(Easel::Line({ { 22, 12 }, { 44, 32 }, { 22, 52 } }, 6), Chalk) },
        { "HUD_POINTER",
          PaintMark(Easel::Joined(Easel::Line({ { 10, 40 }, { 10, 10 }, { 40, 10 } }, 5), Easel::Line({ { 12, 12 }, { 48, 48 } }, 6)),
                    Chalk) },
        { "HUD_DOT", PaintMark(Easel::Disc({ 32, 32 }, 25), AnyColor) },
        { "HUD_DOT_ABOVE", PaintFloorDot(1) },
        { "HUD_DOT_BELOW", PaintFloorDot(-1) },
        { "HUD_HEART", PaintHeart(true) },
        { "HUD_EMPTY_HEART", PaintHeart(false) },
        { "HUD_RADAR", PaintRadar() },
        { "HUD_00", PaintPanel(128, 128, 30) },
        { "HUD_15", PaintPanel(512, 256, 52, { 60, 48 }) },  // behind the stopwatch
        { "HUD_16", PaintPanel(512, 128, 28) },              // behind a row of dishes
        { "HUD_17", PaintPanel(96, 400, 26) },               // behind a gauge
    };
    for (const auto& [name, easel] : pictures)
        kit.OfferMaterial(kit.AddSprite(name, easel.Picture));
    AddSounds(kit);
}
