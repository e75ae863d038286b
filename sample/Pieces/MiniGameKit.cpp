/*
 * Paints the icons of the cooking games and makes their sounds. Each public icon function answers
 * a list of sprite names in which the position counts: places are filled or left empty on purpose,
 * so that what follows keeps its index. Foods, gauge, bubble and halo come from shared helpers,
 * which paint a picture, store it through Add and append the name. The sounds travel on a tiny
 * prop that is offered once for each level.
 */
#include "Pieces/MiniGameKit.h"

#include "Craft/Synth.h"
#include "Pieces/Larder.h"
#include "Vocabulary/Sounds.h"

namespace {

constexpr Vec3f White{ 1, 0.98f, 0.92f }, Gold{ 1, 0.82f, 0.22f }, Red{ 0.88f, 0.18f, 0.12f }, Green{ 0.35f, 0.75f, 0.22f };
constexpr Vec3f Slate{ 0.36f, 0.37f, 0.48f }, Peel{ 0.72f, 0.53f, 0.30f }, Flesh{ 0.98f, 0.90f, 0.58f }, Steel{ 0.82f, 0.86f, 0.92f };

constexpr int GaugeSegments = 6;

// Turns run clockwise from the top, with y upwards: 0 gives (0, radius) and 0.25 gives (radius,
// 0).
Vec2f Around(float turns, float radius)
{
    return Vec2f{ std::sin(2 * K_Pi * turns), std::cos(2 * K_Pi * turns) } * radius;
}

// The answer is what goes into an icon list. Food 3 is stored as GAME_FOOD3.
std::string Add(Bundle& level, const std::string& name, const Sticker& icon)
{
    return level.AddSprite("GAME_" + name, icon.GetPicture());
}

std::string Add(Bundle& level, const std::string& name, const Easel& picture)
{
    return level.AddSprite("GAME_" + name, picture.Picture);
}

// The painter is passed in, so the same loop serves foods and juices: JUICE with a count of 6
// gives JUICE0 to JUICE5. The count must not exceed what the painter knows.
Icons AddFoods(Bundle& level, int count, const std::string& kind = "FOOD", Sticker (*paint)(int) = PaintFood)
{
    Icons icons;
    for (int food = 0; food < count; ++food)
        icons.push_back(Add(level, kind + std::to_string(food), paint(food)));
    return icons;
}

/// Its dish, then segments that ripen from one colour to another.
void AddGauge(Bundle& level, Icons& icons, const std::string& dish, const Vec3f& low, const Vec3f& high)
{
    // Only a name, with no picture painted for it here. Together with the segments a gauge takes
    // up 1 + 6 = 7 places in the list.
    icons.push_back("ICON_" + dish);
    for (int segment = 0; segment < GaugeSegments; ++segment) {
        // Divided by one less than the number of segments, so that the first has exactly the low
        // colour and the last exactly the high one.
        const Vec3f color = Vec3f::Lerp(low, high, static_cast<float>(segment) / (GaugeSegments - 1));
        const auto  ink   = Easel::Shading(0, Vec4f::FromVec3(color), 64, Vec4f::FromVec3(color * 0.75f));
        icons.push_back(
            Add(level, dish + std::to_string(segment), Easel(64, 64, color).Paint(Easel::RoundBox({ 32, 32 }, { 26, 30 }, 9), ink)));
    }
}

// The radius shrinks by width and softness, so the outer rim stays at 61 of the 64 pixels to the
// edge. For the halo that is 61 - 7 - 8 = 46, and a wider or softer ring still isn't cut off.
Easel PaintRing(const Vec3f& color, float halfWidth, float softness = 1)
{
    return Easel(128, 128, color)
        .Paint(Easel::Outline(Easel::Disc({ 64, 64 }, 61 - halfWidth - softness), halfWidth), Vec4f::FromVec3(color), softness);
}

/// What the cook has in mind.
std::string AddBubble(Bundle& level)
{
    // Painted from back to front: a dark disc 6 pixels larger, the shaded face, then a gold line.
    // That line is drawn 3 pixels inside with a half width of 3, so it ends just at the face's
    // edge.
    const auto disc = Easel::Disc({ 128, 128 }, 118);
    return Add(level, "BUBBLE",
               Easel(256, 256, { 0.3f, 0.2f, 0.1f })
                   .Paint(Easel::Grown(disc, 6), Vec4f{ 0.3f, 0.2f, 0.1f, 1 })
                   .Paint(disc, Easel::Shading(0, { 1, 0.98f, 0.9f, 1 }, 256, { 0.9f, 0.8f, 0.62f, 1 }))
                   .Paint(Easel::Outline(Easel::Grown(disc, -3), 3), Vec4f::FromVec3(Gold)));
}

/// Around what was pressed; the game gives it its colour.
std::string AddHalo(Bundle& level)
{
    return Add(level, "HALO", PaintRing(White / 2, 7, 8));
}

/// Clockwise, and nothing beside it: it is read at a glance.
Sticker PaintTurning()
{
    // The tip at 1.29 stops 0.12 turns short of the start, which comes round again at 1.41. Moving
    // any of these must leave that gap.
    constexpr float radius = 0.62f, start = 0.41f, end = 1.14f, tip = 1.29f, barb = 0.3f;  // clockwise from the top, in turns
    constexpr int   steps = 20;

    std::vector<Vec2f> circle;
    for (int step = 0; step <= steps; ++step)
        circle.push_back(Around(std::lerp(start, end, static_cast<float>(step) / steps), radius));
    // The head lies along the ring, and clear of where that begins: else it seems to point across.
    const Vec2f from = Around(end, radius), across = Around((end + tip) / 2, barb);
    // The barbs point along the radius midway between end and tip. A chord of a circle is at right
    // angles to that radius, so the head is symmetrical about its own direction.
    return Sticker().Ink(Gold).Stroke(circle, 0.1f).Polygon({ from - across, from + across, Around(tip, radius) });
}

Sticker PaintChopping()
{
    Sticker chopping;
    chopping.Ink(Flesh).Oval({ 0, -0.45f }, { 0.7f, 0.36f });
    chopping.Ink(Steel).Polygon({ { -0.85f, 0.15f }, { 0.3f, 0.62f }, { 0.42f, 0.2f }, { -0.4f, 0 } });
    return chopping.Ink(Peel).Stroke({ { 0.38f, 0.55f }, { 0.8f, 0.72f } }, 0.1f);
}

/// With so many helpings on it.
Sticker PaintServing(int helpings)
{
    // Five colours, so five helpings at most; one more would read past the array. They sit a fifth
    // of a turn apart, beginning at the top.
    constexpr Vec3f colors[] = { Red, Green, Gold, Peel, { 0.98f, 0.5f, 0.08f } };

    Sticker plate;
    plate.Ink(helpings > 0 ? White : White * 0.6f).Disc({}, 0.68f);
    for (int i = 0; i < helpings; ++i)
        plate.Ink(colors[i]).Disc(Around(static_cast<float>(i) / 5, 0.36f), 0.16f);
    return plate;
}

/// Reduced to half a picture's width and height.
Easel::Ink Halved(const writer::Bitmap& picture, const Vec2f& corner)
{
    // Captures by value, so the ink holds its own copy of the picture and may outlive a temporary
    // one, as PaintWithout passes. Each pixel is the mean of four: 5.5 from the corner reads
    // columns 10 and 11.
    return [=](const Vec2f& place) {
        const int x = 2 * static_cast<int>(place.x - corner.x), y = 2 * static_cast<int>(place.y - corner.y);
        return (picture.At(x, y) + picture.At(x + 1, y) + picture.At(x, y + 1) + picture.At(x + 1, y + 1)) * 0.25f;
    };
}

/// All that belongs into the soup, with a question mark for that food.
Easel PaintWithout(int missing, int foods)
{
    // The sheet has two by two quarters of 48 pixels. The question mark's middle, 1.5 * 48 = 72
    // both ways, is the middle of the last quarter.
    constexpr float half = 48;  // of a sticker, in pixels
    constexpr Vec2f question{ 1.5f * half, 1.5f * half };

    Easel sheet(static_cast<int>(2 * half), static_cast<int>(2 * half), { 0.16f, 0.1f, 0.07f });
    // The place advances only when a food is painted, so the gap closes: without food 1 of 4,
    // foods 0, 2 and 3 take places 0, 1 and 2, and the last is free for the question mark. More
    // than four foods wouldn't fit.
    for (int place = 0, food = 0; food < foods; ++food) {
        if (food == missing)
            continue;
        const Vec2f corner{ half * static_cast<float>(place % 2), half * static_cast<float>(place / 2) };
        sheet.Paint(Easel::RoundBox(corner + Vec2f{ half / 2, half / 2 }, { half / 2 - 1, half / 2 - 1 }, 0),
                    Halved(PaintFood(food).GetPicture(), corner));
        ++place;
    }
    // Painted twice: first 3 pixels larger in the dark of the background, so the red stands clear
    // of the food beside it.
    const auto mark = Easel::Words(Lettering("?"), question, 30, 1.4f);
    return sheet.Paint(Easel::Grown(mark, 3), Vec4f{ 0.16f, 0.1f, 0.07f, 1 }).Paint(mark, Vec4f::FromVec3(Red));
}

}  // namespace

// The ingredients come first, then seven places of gauge, then bubble and halo. The gauge
// therefore begins at the index that equals the number of ingredients.
Icons AddSoupIcons(Bundle& level, int ingredients)
{
    Icons icons = AddFoods(level, ingredients);
    AddGauge(level, icons, "SOUP", { 0.95f, 0.5f, 0.12f }, { 0.55f, 0.85f, 0.25f });
    icons.push_back(AddBubble(level));
    icons.push_back(AddHalo(level));
    return icons;
}

// Laid out like the soup's list, with one juice for each fruit, so here the gauge begins at 6.
Icons AddPunchIcons(Bundle& level)
{
    Icons icons = AddFoods(level, FruitCount, "JUICE", PaintJuice);
    AddGauge(level, icons, "PUNCH", { 1, 0.75f, 0.2f }, { 0.9f, 0.15f, 0.3f });
    icons.push_back(AddBubble(level));
    icons.push_back(AddHalo(level));
    return icons;
}

Icons AddSoupChoiceIcons(Bundle& level)
{
    constexpr int foods = 4, placesBeforeGauge = 9;

    // Asks for nine foods just to make the gauge begin at place 9. The first four are then
    // overwritten by the choices, and places 4 to 8 keep their plain foods.
    Icons icons = AddSoupIcons(level, placesBeforeGauge);
    for (int food = 0; food < foods; ++food)
        icons[food] = Add(level, "ALL_BUT" + std::to_string(food), PaintWithout(food, foods));
    return icons;
}

Icons AddPotatoIcons(Bundle& level)
{
    Sticker slices;
    for (const Vec2f& place : { Vec2f{ -0.2f, 0.2f }, Vec2f{ 0.2f, 0.05f }, Vec2f{ -0.05f, -0.22f } })
        slices.Ink(Flesh).Oval(place, { 0.4f, 0.3f });
    // A braced list is evaluated from left to right, so the pictures are also added in the order
    // in which their names are answered.
    return { Add(level, "TURNING", PaintTurning()), Add(level, "CHOPPING", PaintChopping()),
             Add(level, "HOLLOW", Sticker().Ink(Slate * 0.8f, false).Oval({}, { 0.55f, 0.42f })), Add(level, "SLICES", slices),
             Add(level, "POTATO",
                 Sticker()
                     .Ink(Peel)
                     .Oval({}, { 0.64f, 0.5f })
                     .Ink(Peel * 0.6f, false)
                     .Disc({ -0.25f, 0.12f }, 0.06f)
                     .Disc({ 0.2f, -0.1f }, 0.06f)) };
}

// The places are: foods 0 to 9, yes 10, no 11, bubble 12, servings 13 to 18, the present serving
// 19, two empty names 20 and 21, halo 22, and the foods again from 23 to 32. Anything put in
// between moves all that follows.
Icons AddPlateIcons(Bundle& level)
{
    Icons icons = AddFoods(level, FoodCount);
    icons.push_back(Add(level, "YES", Sticker().Ink(Green).Stroke({ { -0.5f, 0 }, { -0.12f, -0.42f }, { 0.52f, 0.5f } }, 0.15f)));
    // One stroke draws the whole cross. It goes back through the middle, {}, since straight from
    // one upper corner to the other it would draw a bar along the top.
    icons.push_back(Add(
        level, "NO", Sticker().Ink(Red).Stroke({ { -0.45f, -0.45f }, { 0.45f, 0.45f }, {}, { -0.45f, 0.45f }, { 0.45f, -0.45f } }, 0.15f)));
    icons.push_back(AddBubble(level));
    // From none to five helpings: the empty plate is a picture too, and five is as many as
    // PaintServing has colours for.
    for (int helpings = 0; helpings < GaugeSegments; ++helpings)
        icons.push_back(Add(level, "SERVING" + std::to_string(helpings), PaintServing(helpings)));
    icons.push_back(Add(level, "SERVING_NOW", Sticker().Ink(Gold, false).Disc({ 0, 0.03f }, 0.8f)));
    icons.insert(icons.end(), 2, {});  // no pictures of the two buttons: the player reads what his own are called
    icons.push_back(AddHalo(level));
    std::ranges::copy(AddFoods(level, FoodCount), std::back_inserter(icons));  // from the animals' other side
    return icons;
}

Icons AddCakeIcons(Bundle& level)
{
    // Painted once but listed twice, at places 0 and 3; the gauge follows from 4.
    const std::string marker =
        Add(level, "DOILY", Easel(128, 128).Paint(Easel::Disc({ 64, 64 }, 50), Vec4f{ 0.08f, 0.07f, 0.2f, 0.7f }, 14));
    // Half sizes of 252 and 9, grown by 3 for the border, make 255 and 12, which still fits into
    // 512 by 32 pixels.
    const auto ribbon = Easel::RoundBox({ 256, 16 }, { 252, 9 }, 9);

    Icons icons = {
        marker,
        Add(level, "RIBBON",
            Easel(512, 32).Paint(Easel::Grown(ribbon, 3), Vec4f{ 0.3f, 0.1f, 0.15f, 1 }).Paint(ribbon, Vec4f{ 1, 0.72f, 0.8f, 1 })),
        Add(level, "ZONE", PaintRing(White, 5)), marker
    };
    AddGauge(level, icons, "CAKE", { 0.95f, 0.35f, 0.5f }, { 1, 0.9f, 0.75f });
    return icons;
}

void OfferMiniGameSounds(Bundle& level)
{
    // Several games may ask for the sounds in the same level; after the first there is nothing
    // left to do.
    if (!level.IsFirst("SOUND_SOUP"))
        return;

    Synth rattle, fanfare;
    // Clicks 0.055 seconds apart, the last at 0.385. The remainder is taken before the doubling,
    // so the first pitch goes round 76, 78 and 80.
    for (int click = 0; click < 8; ++click)
        rattle.At(0.055f * static_cast<float>(click)).Tone(0.04f, PitchOf(76 + click % 3 * 2), PitchOf(74), 0.25f);
    // The exchange hands over the old time and stores the next, so the four notes begin at 0,
    // 0.09, 0.18 and 0.27 and ring into each other.
    for (float time = 0; const int key : { 72, 76, 79, 84 })
        fanfare.At(std::exchange(time, time + 0.09f)).Bell(0.6f, PitchOf(key), 0.3f);

    const SoundSet sounds = {
        { Sound::CookPress, Synth().Tone(0.07f, 260, 120, 0.6f, 0.3f).Hiss(0.04f, 2400, 1200, 0.4f).Once() },
        { Sound::CookServe, Synth().Tone(0.09f, 420, 760, 0.3f).Once() },
        { Sound::CookCut, Synth().Whoosh(0.14f, 2500, 4800, 0.32f).Once() },
        { Sound::CookSplash, Synth().Tone(0.14f, 240, 640, 0.45f).Hiss(0.3f, 2000, 600, 0.4f).Once() },
        { Sound::GameLoop, rattle.Once() },
        { Sound::GameThrow, Synth().Whoosh(0.4f, 600, 1600, 0.3f).Once() },
        { Sound::GameTurn, Synth().Bell(0.3f, PitchOf(88), 0.25f).Once() },
        { Sound::GameRight, Synth().Bell(0.2f, PitchOf(79), 0.3f).At(0.05f).Bell(0.25f, PitchOf(84), 0.3f).Once() },
        { Sound::GameWrong, Synth().Tone(0.25f, 170, 120, 0.4f, 0.7f).Once() },
        { Sound::GameWon, fanfare.Once() },
    };
    // Sounds are handed over as part of a prop, so there has to be a shape. This one is a speck of
    // a thousandth, without a shadow.
    level.AddProp("SOUND_SOUP", Shape().Use("SPRIGS").Ball({}, { 0.001f, 0.001f, 0.001f }, 4), { .Sounds = sounds, .CastsShadow = false });
    level.Offer("SOUND_SOUP");
}
