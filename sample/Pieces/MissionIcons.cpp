#include "Craft/Sticker.h"
#include "Pieces/Kit.h"

namespace {

constexpr Vec3f White{ 1, 0.98f, 0.92f }, Black{ 0.1f, 0.08f, 0.08f }, Gold{ 1, 0.82f, 0.22f }, Orange{ 0.98f, 0.55f, 0.12f };
constexpr Vec3f Red{ 0.88f, 0.18f, 0.12f }, Green{ 0.35f, 0.72f, 0.22f }, Wood{ 0.55f, 0.37f, 0.2f }, Grey{ 0.66f, 0.66f, 0.62f };

Vec2f Around(float turns, float radius)
{
    return Vec2f{ std::sin(2 * K_Pi * turns), std::cos(2 * K_Pi * turns) } * radius;
}

Sticker Star()
{
    std::vector<Vec2f> corners;
    for (int i = 0; i < 10; ++i)
        corners.push_back(Around(static_cast<float>(i) / 10, i % 2 == 0 ? 0.9f : 0.42f) - Vec2f{ 0, 0.06f });
    return Sticker().Ink(Gold).Polygon(corners);
}

Sticker Fruit(const Vec3f& color, const Vec2f& radii)
{
    Sticker fruit;
    fruit.Ink(Wood).Stroke({ { 0, 0.4f }, { -0.06f, 0.82f } }, 0.05f).Ink(color).Oval({ 0, -0.17f }, radii);
    return fruit.Ink(Green).Oval({ 0.32f, 0.68f }, { 0.28f, 0.13f }).Ink(White, false).Oval({ -0.28f, 0.1f }, { 0.09f, 0.15f });
}

Sticker Chick()
{
    Sticker chick;
    chick.Ink(Orange).Stroke({ { -0.05f, -0.5f }, { -0.05f, -0.85f }, { 0.2f, -0.85f } }, 0.04f);
    chick.Polygon({ { 0.55f, 0.55f }, { 0.9f, 0.38f }, { 0.55f, 0.25f } });
    chick.Ink(Gold).Oval({ -0.15f, -0.2f }, { 0.62f, 0.48f }).Disc({ 0.25f, 0.42f }, 0.38f).Oval({ -0.25f, -0.18f }, { 0.3f, 0.18f });
    return chick.Ink(Black, false).Disc({ 0.38f, 0.5f }, 0.07f);
}

/// Angry, with its bill open, and looking to the right.
Sticker Gander()
{
    Sticker gander;
    gander.Ink(Orange).Polygon({ { 0.25f, 0.5f }, { 0.95f, 0.42f }, { 0.3f, 0.18f } });
    gander.Polygon({ { 0.2f, 0.15f }, { 0.82f, -0.12f }, { 0.2f, -0.08f } });
    gander.Ink(White).Stroke({ { -0.05f, 0.25f }, { -0.35f, -0.3f }, { -0.3f, -0.85f } }, 0.25f).Disc({ 0, 0.28f }, 0.42f);
    gander.Ink(White, false).Stroke({ { -0.1f, 0.1f }, { -0.35f, -0.3f } }, 0.25f);
    return gander.Ink(Black, false).Disc({ 0.14f, 0.32f }, 0.09f).Stroke({ { -0.12f, 0.62f }, { 0.3f, 0.44f } }, 0.05f);
}

/// The hero's head: all ears, and looking to the right.
Sticker Pako()
{
    constexpr Vec3f fur{ 0.85f, 0.55f, 0.28f }, pink{ 0.96f, 0.7f, 0.58f };

    Sticker pako;
    pako.Ink(fur).Oval({ -0.5f, 0.45f }, { 0.3f, 0.46f }).Oval({ 0.28f, 0.52f }, { 0.25f, 0.42f });
    pako.Ink(pink, false).Oval({ -0.5f, 0.47f }, { 0.17f, 0.31f }).Oval({ 0.29f, 0.54f }, { 0.13f, 0.27f });
    pako.Ink(Red).Oval({ -0.1f, -0.72f }, { 0.5f, 0.18f });
    pako.Ink(fur).Oval({ 0, -0.22f }, { 0.62f, 0.5f }).Ink({ 1, 0.9f, 0.75f }, false).Oval({ 0.32f, -0.38f }, { 0.28f, 0.2f });
    return pako.Ink(Black, false).Disc({ 0.16f, -0.08f }, 0.12f).Disc({ 0.6f, -0.26f }, 0.09f);
}

Sticker Sheep()
{
    Sticker sheep;
    for (const float x : { -0.4f, 0.25f })
        sheep.Ink(Black).Stroke({ { x, -0.3f }, { x, -0.8f } }, 0.08f);
    for (int curl = 0; curl < 7; ++curl)
        sheep.Ink(White).Disc(Around(static_cast<float>(curl) / 7, 0.36f) - Vec2f{ 0.12f, 0.02f }, 0.28f);
    sheep.Ink(White, false).Disc({ -0.12f, -0.02f }, 0.4f);
    return sheep.Ink(Black).Oval({ 0.6f, 0.22f }, { 0.25f, 0.3f }).Ink(White, false).Disc({ 0.66f, 0.3f }, 0.06f);
}

/// His head, from the front: all horns.
Sticker Ram()
{
    constexpr int   bends = 10;
    constexpr Vec3f horn{ 0.86f, 0.62f, 0.3f }, fleece{ 0.95f, 0.9f, 0.78f };

    Sticker ram;
    for (const float side : { -1.0f, 1.0f }) {
        std::vector<Vec2f> curl;
        for (int i = 0; i <= bends; ++i) {
            const float share = static_cast<float>(i) / bends;
            const Vec2f place = Around(0.9f * share - 0.2f, 0.36f - 0.2f * share);
            curl.push_back({ side * (0.52f + place.x), 0.2f + place.y });
        }
        ram.Ink(horn).Stroke(curl, 0.11f);
    }
    ram.Ink(Black).Oval({ 0, -0.2f }, { 0.32f, 0.6f }).Ink(fleece).Oval({ 0, 0.45f }, { 0.34f, 0.2f });
    for (const float side : { -0.14f, 0.14f })
        ram.Ink(Gold, false).Disc({ side, 0.05f }, 0.08f);
    return ram.Ink(fleece, false).Oval({ 0, -0.62f }, { 0.17f, 0.11f });
}

Sticker Pane()
{
    Sticker pane;
    pane.Ink({ 1, 0.72f, 0.3f }).Polygon({ { -0.4f, 0.8f }, { 0.4f, 0.8f }, { 0.62f, -0.8f }, { -0.62f, -0.8f } });
    return pane.Ink(White, false).Stroke({ { -0.3f, 0 }, { 0.15f, 0.55f } }, 0.07f).Stroke({ { -0.3f, -0.4f }, { 0.27f, 0.28f } }, 0.03f);
}

Sticker Flower()
{
    Sticker flower;
    for (int petal = 0; petal < 7; ++petal)
        flower.Ink(White).Disc(Around(static_cast<float>(petal) / 7, 0.56f), 0.28f);
    return flower.Ink(Gold).Disc({}, 0.32f);
}

Sticker Flag()
{
    Sticker flag;
    flag.Ink(Gold).Polygon({ { -0.5f, 0.8f }, { 0.85f, 0.38f }, { -0.5f, -0.05f } });
    return flag.Ink(Wood).Stroke({ { -0.55f, -0.83f }, { -0.55f, 0.83f } }, 0.07f);
}

/// With bunting, as where slides and chases end.
Sticker Arch()
{
    Sticker arch;
    for (const float x : { -0.45f, 0.0f, 0.45f })
        arch.Ink(Orange).Polygon({ { x - 0.2f, 0.58f }, { x + 0.2f, 0.58f }, { x, 0.12f } });
    arch.Ink(Gold).Stroke({ { -0.78f, 0.58f }, { 0.78f, 0.58f } }, 0.07f);
    for (const float x : { -0.78f, 0.78f })
        arch.Stroke({ { x, -0.83f }, { x, 0.6f } }, 0.09f).Disc({ x, 0.72f }, 0.15f);
    return arch;
}

Sticker Beetle()
{
    Sticker beetle;
    for (const float y : { -0.5f, -0.1f, 0.3f })
        beetle.Ink(Black).Stroke({ { -0.85f, y + 0.12f }, { -0.5f, y }, { 0.5f, y }, { 0.85f, y + 0.12f } }, 0.05f);
    beetle.Disc({ 0, 0.5f }, 0.32f).Ink(Red).Oval({ 0, -0.17f }, { 0.6f, 0.65f });
    beetle.Ink(Black, false).Stroke({ { 0, 0.42f }, { 0, -0.75f } }, 0.035f);
    for (const float side : { -1.0f, 1.0f })
        beetle.Disc({ side * 0.3f, 0.05f }, 0.11f).Disc({ side * 0.28f, -0.42f }, 0.11f);
    return beetle;
}

Sticker Tick()
{
    constexpr Vec3f body{ 0.5f, 0.36f, 0.56f };

    Sticker tick;
    for (const float y : { -0.4f, -0.1f, 0.2f, 0.45f })
        tick.Ink(Black).Stroke({ { -0.9f, y + 0.2f }, { -0.5f, y }, { 0.5f, y }, { 0.9f, y + 0.2f } }, 0.05f);
    tick.Disc({ 0, 0.55f }, 0.22f).Ink(body).Oval({ 0, -0.12f }, { 0.62f, 0.66f });
    return tick;
}

Sticker Sack()
{
    constexpr Vec3f hessian{ 0.86f, 0.72f, 0.46f };

    Sticker sack;
    sack.Ink(hessian).Polygon({ { -0.38f, 0.85f }, { 0.38f, 0.85f }, { 0.16f, 0.4f }, { -0.16f, 0.4f } });
    sack.Oval({ 0, -0.2f }, { 0.72f, 0.62f });
    return sack.Ink(Wood, false).Stroke({ { -0.2f, 0.42f }, { 0.2f, 0.42f } }, 0.07f);
}

Sticker Cairn()
{
    constexpr Vec3f pale{ 0.82f, 0.83f, 0.82f }, dark{ 0.48f, 0.52f, 0.58f };

    Sticker cairn;  // flat slabs with corners, each of its own grey
    cairn.Ink(dark).Polygon({ { -0.88f, -0.85f }, { 0.84f, -0.85f }, { 0.9f, -0.58f }, { 0.7f, -0.42f }, { -0.78f, -0.46f } });
    cairn.Ink(pale).Polygon({ { -0.6f, -0.42f }, { 0.66f, -0.42f }, { 0.6f, -0.08f }, { -0.5f, -0.02f }, { -0.7f, -0.2f } });
    cairn.Ink(Grey).Polygon({ { -0.46f, 0 }, { 0.42f, -0.04f }, { 0.52f, 0.2f }, { 0.3f, 0.34f }, { -0.38f, 0.3f } });
    return cairn.Ink(pale).Polygon({ { -0.2f, 0.34f }, { 0.28f, 0.34f }, { 0.2f, 0.72f }, { -0.02f, 0.86f }, { -0.26f, 0.62f } });
}

Sticker Clock()
{
    Sticker clock;
    clock.Ink(Gold).Disc({ 0, 0.72f }, 0.17f).Disc({ 0, -0.14f }, 0.76f).Ink(White).Disc({ 0, -0.14f }, 0.56f);
    return clock.Ink(Black, false).Stroke({ { 0, 0.28f }, { 0, -0.14f }, { 0.26f, -0.3f } }, 0.05f);
}

Sticker Soup()
{
    Sticker soup;
    for (const float x : { -0.35f, 0.0f, 0.35f })
        soup.Ink(White).Stroke({ { x, 0.35f }, { x + 0.08f, 0.55f }, { x, 0.8f } }, 0.035f);
    soup.Ink({ 0.8f, 0.42f, 0.22f })
        .Polygon({ { -0.82f, 0 }, { 0.82f, 0 }, { 0.66f, -0.55f }, { 0.35f, -0.8f }, { -0.35f, -0.8f }, { -0.66f, -0.55f } });
    return soup.Ink(Green).Oval({}, { 0.8f, 0.2f });
}

Sticker Punch()
{
    constexpr Vec3f glass{ 0.75f, 0.88f, 0.95f }, punch{ 0.92f, 0.25f, 0.25f };

    Sticker bowl;
    bowl.Ink({ 1, 0.88f, 0.15f }).Disc({ 0.42f, 0.4f }, 0.24f).Ink({ 0.98f, 0.5f, 0.08f }).Disc({ -0.2f, 0.42f }, 0.28f);
    bowl.Ink(glass).Polygon(
        { { -0.85f, 0.2f }, { 0.85f, 0.2f }, { 0.6f, -0.45f }, { 0.25f, -0.62f }, { -0.25f, -0.62f }, { -0.6f, -0.45f } });
    bowl.Polygon({ { -0.14f, -0.6f }, { 0.14f, -0.6f }, { 0.4f, -0.85f }, { -0.4f, -0.85f } });
    return bowl.Ink(punch).Oval({ 0, 0.2f }, { 0.83f, 0.2f });
}

Sticker Potatoes()
{
    Sticker potatoes;
    potatoes.Ink({ 0.78f, 0.6f, 0.34f })
        .Oval({ -0.15f, 0.2f }, { 0.72f, 0.5f })
        .Ink({ 0.98f, 0.9f, 0.6f })
        .Oval({ 0.35f, -0.4f }, { 0.5f, 0.38f });
    return potatoes.Ink(Wood, false).Disc({ -0.45f, 0.3f }, 0.05f).Disc({ 0.05f, 0.42f }, 0.05f).Disc({ -0.3f, -0.02f }, 0.04f);
}

Sticker Cake()
{
    Sticker cake;
    cake.Ink({ 0.85f, 0.62f, 0.32f }).Polygon({ { -0.75f, 0.15f }, { 0.75f, 0.15f }, { 0.75f, -0.7f }, { -0.75f, -0.7f } });
    cake.Ink(Red, false).Stroke({ { -0.7f, -0.35f }, { 0.7f, -0.35f } }, 0.06f);
    return cake.Ink(White).Oval({ 0, 0.2f }, { 0.82f, 0.27f }).Ink(Red).Disc({ 0, 0.48f }, 0.19f);
}

Sticker Plate()
{
    Sticker plate;
    plate.Ink(White).Oval({}, { 0.9f, 0.66f }).Ink(Wood).Oval({ -0.22f, 0.05f }, { 0.36f, 0.26f });
    return plate.Ink(Orange)
        .Stroke({ { 0.25f, 0.3f }, { 0.55f, 0.1f } }, 0.07f)
        .Ink(Green)
        .Disc({ 0.3f, -0.25f }, 0.1f)
        .Disc({ 0.5f, -0.17f }, 0.1f);
}

Sticker Cup()
{
    Sticker cup;
    for (const float side : { -1.0f, 1.0f })
        cup.Ink(Gold).Stroke({ { side * 0.5f, 0.62f }, { side * 0.85f, 0.55f }, { side * 0.75f, 0.15f }, { side * 0.35f, 0.02f } }, 0.08f);
    cup.Polygon({ { -0.6f, 0.8f }, { 0.6f, 0.8f }, { 0.5f, 0.1f }, { 0.2f, -0.2f }, { -0.2f, -0.2f }, { -0.5f, 0.1f } });
    cup.Polygon({ { -0.09f, -0.15f }, { 0.09f, -0.15f }, { 0.09f, -0.55f }, { -0.09f, -0.55f } });
    return cup.Ink(Wood).Polygon({ { -0.42f, -0.5f }, { 0.42f, -0.5f }, { 0.5f, -0.82f }, { -0.5f, -0.82f } });
}

/// With jewels, and a star on its lid.
Sticker GrandCup()
{
    Sticker cup;
    for (const float side : { -1.0f, 1.0f })
        cup.Ink(Gold).Stroke({ { side * 0.5f, 0.42f }, { side * 0.93f, 0.45f }, { side * 0.86f, 0 }, { side * 0.35f, -0.1f } }, 0.09f);
    cup.Polygon({ { -0.64f, 0.5f }, { 0.64f, 0.5f }, { 0.54f, -0.05f }, { 0.2f, -0.34f }, { -0.2f, -0.34f }, { -0.54f, -0.05f } });
    cup.Polygon({ { -0.09f, -0.3f }, { 0.09f, -0.3f }, { 0.09f, -0.6f }, { -0.09f, -0.6f } });
    cup.Ink(Wood).Polygon({ { -0.5f, -0.56f }, { 0.5f, -0.56f }, { 0.6f, -0.88f }, { -0.6f, -0.88f } });
    for (const auto& [x, color] : { std::pair(-0.32f, Red), { 0.0f, Vec3f{ 0.3f, 0.55f, 0.95f } }, { 0.32f, Green } })
        cup.Ink(color).Disc({ x, 0.2f }, 0.12f);

    std::vector<Vec2f> star;
    for (int corner = 0; corner < 10; ++corner)
        star.push_back(Around(static_cast<float>(corner) / 10, corner % 2 == 0 ? 0.3f : 0.13f) + Vec2f{ 0, 0.68f });
    return cup.Ink({ 1, 0.95f, 0.6f }).Polygon(star);
}

// ---- What signposts speak of ----

Sticker Spoon()
{
    Sticker spoon;
    spoon.Ink(Wood).Oval({ -0.1f, -0.68f }, { 0.4f, 0.2f }).Ink({ 0.82f, 0.6f, 0.36f });
    spoon.Stroke({ { -0.35f, 0.2f }, { 0.72f, -0.62f } }, 0.09f).Oval({ -0.52f, 0.36f }, { 0.38f, 0.3f });
    return spoon.Ink(Wood, false).Oval({ -0.54f, 0.42f }, { 0.24f, 0.15f });
}

Sticker Toadstool()
{
    Sticker toadstool;
    toadstool.Ink(White).Polygon({ { -0.2f, 0.1f }, { 0.2f, 0.1f }, { 0.28f, -0.82f }, { -0.28f, -0.82f } });
    toadstool.Ink(Red).Polygon({ { -0.85f, 0 },
                                 { -0.7f, 0.45f },
                                 { -0.35f, 0.75f },
                                 { 0.35f, 0.75f },
                                 { 0.7f, 0.45f },
                                 { 0.85f, 0 },
                                 { 0.4f, -0.1f },
                                 { -0.4f, -0.1f } });
    return toadstool.Ink(White, false).Disc({ -0.38f, 0.25f }, 0.13f).Disc({ 0.05f, 0.47f }, 0.15f).Disc({ 0.45f, 0.18f }, 0.12f);
}

Sticker Rope()
{
    constexpr Vec3f hemp{ 0.9f, 0.74f, 0.45f };

    Sticker rope;
    for (const float x : { -0.8f, 0.8f })
        rope.Ink(Wood).Stroke({ { x, -0.8f }, { x, 0.7f } }, 0.1f);
    return rope.Ink(hemp).Stroke({ { -0.8f, 0.5f }, { -0.4f, 0.28f }, { 0, 0.2f }, { 0.4f, 0.28f }, { 0.8f, 0.5f } }, 0.09f);
}

/// To swing on: someone all ears hangs from its bar.
Sticker Pole()
{
    Sticker pole;
    for (const float x : { -0.85f, 0.85f })
        pole.Ink(Wood).Stroke({ { x, -0.85f }, { x, 0.85f } }, 0.07f);
    pole.Stroke({ { -0.85f, 0.72f }, { 0.85f, 0.72f } }, 0.06f);
    pole.Ink(Gold).Stroke({ { -0.35f, 0.72f }, { -0.1f, 0.1f }, { 0.25f, -0.4f }, { 0.6f, -0.55f } }, 0.1f);
    pole.Disc({ -0.42f, 0.2f }, 0.14f).Disc({ -0.14f, 0.46f }, 0.14f).Disc({ -0.12f, 0.18f }, 0.2f);
    return pole.Ink(Black, false).Disc({ -0.02f, 0.2f }, 0.05f);
}

Sticker Flask()
{
    Sticker flask;
    flask.Ink({ 0.72f, 0.86f, 0.8f })
        .Polygon({ { -0.16f, 0.6f }, { 0.16f, 0.6f }, { 0.16f, 0.1f }, { -0.16f, 0.1f } })
        .Disc({ 0, -0.3f }, 0.54f);
    return flask.Ink(Gold, false).Oval({ 0, -0.42f }, { 0.45f, 0.36f }).Ink(Wood).Oval({ 0, 0.7f }, { 0.19f, 0.13f });
}

Sticker Raft()
{
    constexpr Vec3f water{ 0.35f, 0.62f, 0.82f };

    Sticker raft;
    raft.Ink(Wood)
        .Stroke({ { 0.1f, 0 }, { 0.1f, 0.85f } }, 0.06f)
        .Ink(White)
        .Polygon({ { 0.05f, 0.82f }, { 0.05f, 0.12f }, { -0.62f, 0.12f } });
    raft.Ink({ 0.82f, 0.6f, 0.36f }).Stroke({ { -0.7f, -0.14f }, { 0.7f, -0.14f } }, 0.13f);
    return raft.Ink(water).Stroke({ { -0.85f, -0.5f }, { -0.42f, -0.38f }, { 0, -0.5f }, { 0.42f, -0.38f }, { 0.85f, -0.5f } }, 0.1f);
}

Sticker Thistledown()
{
    Sticker down;
    for (int ray = -3; ray <= 3; ++ray) {
        const Vec2f tip = Around(static_cast<float>(ray) / 16, 0.85f) - Vec2f{ 0, 0.1f };
        down.Ink(White).Stroke({ { 0, -0.25f }, tip }, 0.035f).Disc(tip, 0.11f);
    }
    return down.Ink(Wood).Oval({ 0, -0.52f }, { 0.12f, 0.3f });
}

Sticker Log()
{
    Sticker log;
    log.Ink(Wood).Stroke({ { -0.5f, 0 }, { 0.6f, 0.12f } }, 0.3f);
    return log.Ink({ 0.9f, 0.74f, 0.5f }).Oval({ -0.55f, 0 }, { 0.24f, 0.32f }).Ink(Wood, false).Oval({ -0.55f, 0 }, { 0.1f, 0.14f });
}

Sticker Crate()
{
    Sticker crate;
    crate.Ink({ 0.82f, 0.6f, 0.36f }).Polygon({ { -0.7f, 0.7f }, { 0.7f, 0.7f }, { 0.7f, -0.7f }, { -0.7f, -0.7f } });
    return crate.Ink(Wood, false)
        .Stroke({ { -0.55f, -0.55f }, { 0.55f, 0.55f } }, 0.1f)
        .Stroke({ { -0.6f, 0.6f }, { 0.6f, 0.6f }, { 0.6f, -0.6f }, { -0.6f, -0.6f }, { -0.6f, 0.6f } }, 0.08f);
}

Sticker Leaf()
{
    Sticker leaf;
    leaf.Ink(Green).Polygon({ { 0, 0.88f },
                              { 0.2f, 0.42f },
                              { 0.52f, 0.4f },
                              { 0.42f, 0.02f },
                              { 0.66f, -0.22f },
                              { 0.22f, -0.5f },
                              { 0, -0.6f },
                              { -0.22f, -0.5f },
                              { -0.66f, -0.22f },
                              { -0.42f, 0.02f },
                              { -0.52f, 0.4f },
                              { -0.2f, 0.42f } });
    return leaf.Ink(White, false).Stroke({ { 0, 0.5f }, { 0, -0.88f } }, 0.05f);
}

/// In the red triangle that warns everywhere: nobody takes it for a way up.
Sticker Nettle()
{
    Sticker nettle;
    nettle.Ink(Red).Polygon({ { 0, 0.92f }, { 0.9f, -0.72f }, { -0.9f, -0.72f } });
    nettle.Ink(White, false).Polygon({ { 0, 0.58f }, { 0.62f, -0.55f }, { -0.62f, -0.55f } });
    nettle.Ink({ 0.16f, 0.4f, 0.1f }, false);
    nettle.Polygon({ { 0, 0.36f },
                     { 0.12f, 0.06f },
                     { 0.28f, 0.04f },
                     { 0.2f, -0.14f },
                     { 0.34f, -0.26f },
                     { 0.1f, -0.38f },
                     { -0.1f, -0.38f },
                     { -0.34f, -0.26f },
                     { -0.2f, -0.14f },
                     { -0.28f, 0.04f },
                     { -0.12f, 0.06f } });
    return nettle.Stroke({ { 0, -0.3f }, { 0, -0.48f } }, 0.04f);
}

Sticker Drop(const Vec3f& color = { 0.35f, 0.62f, 0.82f })
{
    Sticker drop;
    drop.Ink(color).Polygon({ { 0, 0.88f }, { 0.48f, 0.02f }, { 0.3f, -0.1f }, { -0.3f, -0.1f }, { -0.48f, 0.02f } });
    return drop.Disc({ 0, -0.25f }, 0.53f)
        .Ink(color, false)
        .Disc({ 0, -0.2f }, 0.47f)
        .Ink(White, false)
        .Oval({ -0.2f, -0.3f }, { 0.09f, 0.17f });
}

Sticker Flame()
{
    Sticker flame;
    flame.Ink(Orange).Polygon({ { 0.05f, 0.9f },
                                { 0.3f, 0.35f },
                                { 0.5f, 0.45f },
                                { 0.62f, -0.2f },
                                { 0.35f, -0.75f },
                                { -0.35f, -0.75f },
                                { -0.62f, -0.2f },
                                { -0.38f, 0.25f },
                                { -0.2f, 0.1f } });
    return flame.Ink(Gold, false).Polygon({ { 0.02f, 0.25f }, { 0.3f, -0.3f }, { 0.14f, -0.66f }, { -0.18f, -0.66f }, { -0.32f, -0.3f } });
}

/// The wisp that shows the way.
Sticker Wisp()
{
    constexpr Vec3f blue{ 0.35f, 0.75f, 1 }, pale{ 0.85f, 1, 1 };

    Sticker wisp;
    wisp.Ink(blue).Polygon({ { 0.12f, 0.95f }, { 0.34f, 0.4f }, { 0.1f, 0.1f }, { -0.35f, 0.2f }, { -0.08f, 0.5f } });
    wisp.Ink(pale).Disc({ 0, -0.2f }, 0.6f);
    for (const float side : { -0.24f, 0.24f })
        wisp.Ink(Black, false).Oval({ side, -0.12f }, { 0.09f, 0.16f });
    return wisp;
}

Sticker House()
{
    Sticker house;
    house.Ink(White).Polygon({ { -0.6f, 0.1f }, { 0.6f, 0.1f }, { 0.6f, -0.75f }, { -0.6f, -0.75f } });
    house.Ink(Red).Polygon({ { 0, 0.82f }, { 0.85f, 0.05f }, { -0.85f, 0.05f } });
    return house.Ink(Wood, false).Polygon({ { -0.17f, -0.15f }, { 0.17f, -0.15f }, { 0.17f, -0.72f }, { -0.17f, -0.72f } });
}

/// Up and over.
Sticker Leap()
{
    Sticker leap;
    leap.Ink(Grey).Polygon({ { 0.05f, 0 }, { 0.85f, 0 }, { 0.85f, -0.8f }, { 0.05f, -0.8f } });
    leap.Ink(Gold).Stroke({ { -0.72f, -0.72f }, { -0.66f, 0.05f }, { -0.35f, 0.5f }, { 0.1f, 0.56f } }, 0.09f);
    return leap.Polygon({ { 0.02f, 0.84f }, { 0.55f, 0.42f }, { -0.02f, 0.22f } });
}

Sticker Lantern()
{
    Sticker lantern;
    lantern.Ink(Wood).Stroke({ { -0.3f, 0.55f }, { 0, 0.85f }, { 0.3f, 0.55f } }, 0.06f);
    lantern.Ink(Gold).Polygon({ { -0.4f, 0.45f }, { 0.4f, 0.45f }, { 0.5f, -0.6f }, { -0.5f, -0.6f } });
    for (const float y : { 0.5f, -0.68f })
        lantern.Ink(Wood).Stroke({ { -0.5f, y }, { 0.5f, y } }, 0.1f);
    return lantern.Ink(White, false).Oval({ 0, -0.12f }, { 0.13f, 0.24f });
}

/// The beacon's lamp, as far as the story is: what was found is there, what is looked for is gold, the rest a shade.
/// First the wick, then the oil, the panes and the flame.
Sticker Lamp(int found)
{
    constexpr Vec3f shade{ 0.4f, 0.42f, 0.5f }, glass{ 0.7f, 0.86f, 0.92f }, oil{ 0.85f, 0.62f, 0.2f }, string{ 0.96f, 0.94f, 0.86f };

    const auto ink = [&](int part, const Vec3f& own) { return part < found ? own : part == found ? Gold : shade; };
    Sticker    lamp;
    lamp.Ink(Grey).Polygon({ { -0.5f, 0.52f }, { 0, 0.88f }, { 0.5f, 0.52f } });
    lamp.Ink(ink(2, glass)).Polygon({ { -0.42f, 0.5f }, { 0.42f, 0.5f }, { 0.55f, -0.35f }, { -0.55f, -0.35f } });
    lamp.Ink(ink(1, oil)).Polygon({ { -0.62f, -0.38f }, { 0.62f, -0.38f }, { 0.45f, -0.8f }, { -0.45f, -0.8f } });
    lamp.Ink(ink(0, string)).Stroke({ { 0, -0.3f }, { 0, -0.02f } }, 0.07f);
    return found < 3 ? lamp : lamp.Ink(Orange).Polygon({ { 0, 0.44f }, { 0.2f, 0.08f }, { 0, -0.08f }, { -0.2f, 0.08f } });
}

Sticker Done(Sticker dish)
{
    return dish.Ink(Green).Stroke({ { -0.15f, -0.4f }, { 0.2f, -0.75f }, { 0.78f, 0.1f } }, 0.12f);
}

}  // namespace

void AddMissionIcons(Bundle& kit)
{
    const auto offer = [&](const std::string& name, const Sticker& icon) {
        kit.OfferMaterial(kit.AddSprite("ICON_" + name, icon.GetPicture()));
    };

    offer("STAR", Star());
    offer("APPLE", Fruit(Red, { 0.72f, 0.66f }));
    offer("PLUM", Fruit({ 0.5f, 0.22f, 0.68f }, { 0.56f, 0.68f }));
    offer("GOLDENPLUM", Fruit(Gold, { 0.56f, 0.68f }));
    offer("CHICK", Chick());
    offer("PANE", Pane());
    offer("SHEEP", Sheep());
    offer("RAM", Ram());
    offer("GANDER", Gander());
    offer("PAKO", Pako());
    offer("FLOWER", Flower());
    offer("FLAG", Flag());
    offer("ARCH", Arch());
    offer("CAIRN", Cairn());
    offer("BEETLE", Beetle());
    offer("TICK", Tick());
    offer("SACK", Sack());
    offer("CLOCK", Clock());
    offer("CUP", Cup());
    offer("GRANDCUP", GrandCup());

    offer("SPOON", Spoon());
    offer("TOADSTOOL", Toadstool());
    offer("ROPE", Rope());
    offer("POLE", Pole());
    offer("FLASK", Flask());
    offer("RAFT", Raft());
    offer("THISTLEDOWN", Thistledown());
    offer("LOG", Log());
    offer("CRATE", Crate());
    offer("LEAF", Leaf());
    offer("NETTLE", Nettle());
    offer("DROP", Drop());
    offer("TREACLE", Drop({ 0.45f, 0.25f, 0.1f }));
    offer("FLAME", Flame());
    offer("WISP", Wisp());
    offer("HOUSE", House());
    offer("LEAP", Leap());
    offer("LANTERN", Lantern());
    for (int found = 0; found < 4; ++found)
        offer("LAMP" + std::to_string(found), Lamp(found));

    const std::pair<std::string, Sticker> dishes[] = {
        { "SOUP", Soup() }, { "PUNCH", Punch() }, { "POTATOES", Potatoes() }, { "CAKE", Cake() }, { "PLATE", Plate() }
    };
    for (const auto& [name, dish] : dishes) {
        offer(name, dish);
        offer(name + "_DONE", Done(dish));
    }
}
