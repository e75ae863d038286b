// He has nodded off on the raft: the beck once more, in milk blue under the moon, and from the pages of a book.

#include "Levels/Sheepwash/Sheepwash.h"

#include "Cast/Hero/Hero.h"
#include "Craft/Dice.h"
#include "Craft/Noise.h"
#include "Craft/Repertoire.h"
#include "Craft/Scene.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Craft/Tune.h"
#include "Levels/Sheepwash/DreamPlan.h"
#include "Levels/Story.h"
#include "Pieces/Bodies.h"
#include "Pieces/Daylight.h"
#include "Pieces/DeathStage.h"
#include "Pieces/Ground.h"
#include "Pieces/Guidance.h"
#include "Pieces/Rides.h"
#include "Pieces/Trails.h"
#include "Pieces/Waypoints.h"

namespace {

constexpr int DreamText = 2250, AboutHole = 2251, FellIntoHole = 2252, AllCounted = 2253, AboutLeap = 2254, LeaptTooLate = 2255,
              FirstCounted = 2256, AboutSwap = 2257, AboutThree = 2258, FallsAsleep = 1528;
constexpr Vec3f Milk{ 0.8f, 0.9f, 1 };
constexpr float LeapRing = 0.42f;  ///< so high above the water is the middle of a ring that one leaps through

// Horizon, ground and haze share one colour, so that distant land melts into the sky without an
// edge. Change the three together.
constexpr Daylight Moonlight{ .SunWay    = { -0.9f, -0.36f, -0.15f },
                              .Sun       = { 0.55f, 0.6f, 0.68f },
                              .Ambient   = { 0.52f, 0.6f, 0.72f },
                              .Heaven    = { .Horizon = { 0.42f, 0.52f, 0.78f },
                                             .Zenith  = { 0.04f, 0.06f, 0.22f },
                                             .Clouds  = { 0.3f, 0.36f, 0.6f },
                                             .Glow    = {},  // the moon itself sleeps above the beck's end
                                             .Ground  = { 0.42f, 0.52f, 0.78f } },
                              .Haze      = { 0.42f, 0.52f, 0.78f },
                              .HazeDepth = 35 };

constexpr Tune Lullaby{ .Melody    = "e-- g-e | d-- B-- | c-- e-c | B-- G-- | A-c f-e | e-c G-c | d-- B-d | c-- ... |",
                        .Chords    = "CGAE FCGC",
                        .Eighth    = 0.36f,
                        .Transpose = 5,
                        .Lead      = Tune::Voice::Bells };

Land MakeLand()
{
    // Within 2 of the beck the land keeps to the bank's height. Hills grow in over the next 5, and
    // Carve then cuts the stream into the result.
    const auto height = [](float x, float z) {
        const float wild = DreamBeck.DistanceTo(x, z) - 2;
        return DreamBeck.Carve(x, z, BeckLine::BankHeight + Smooth(0, 5, wild) * 3 * Patches(x, z, 6, 91));
    };
    const auto color = [](float x, float z) { return Mix(Milk, { 0.82f, 0.74f, 0.92f }, Smooth(0.4f, 0.65f, Patches(x, z, 3, 92))); };
    return { height,
             color,
             { { -40, 0 }, { -19, 3 }, { 43, 0.4f }, { 70, 3 } },
             { { -28, 0 }, { -7, 3 }, { -3, 0.6f }, { 6, 0.25f }, { 10, 0.6f }, { 31, 3 } } };
}

/// As tall as a tree, with bells that shine.
Shape MakeHarebell()
{
    constexpr int joints = 8;

    // The height follows a sine past its top, so the stalk rises, leans forward and nods: it is
    // highest at about four fifths, and the tip ends at a height of 1.18, 0.75 ahead of the root.
    const auto stalk = [](int joint) {
        const float share = static_cast<float>(joint) / joints;
        return Vec3f{ 0, 1.3f * std::sin(2 * share), 0.75f * share * share };
    };
    Shape flower;
    for (int i = 0; i < joints; ++i)
        flower.Use("PAINT").Tint({ 0.45f, 0.7f, 0.7f }, 1).Beam(stalk(i), stalk(i + 1), 0.012f);
    // Bells hang at the tip and three joints before it, a little below the stalk.
    for (const int joint : { joints - 3, joints }) {
        const Vec3f bell = stalk(joint) - K_UpAxis * 0.1f;
        flower.At({}).Use("GLOW").Tint({ 0.4f, 0.5f, 1 }, 1).Ball(bell, { 0.07f, 0.1f, 0.07f });
        flower.At(bell - K_UpAxis * 0.13f).Cylinder(0.11f, 0.065f, 0.11f, 10);
    }
    flower.Mesh.IsSolid = false;
    return flower;
}

// A fleece with a dark head, ears and legs. The feet end about 0.25 below the middle, and the
// functions that place this sheep lift it by 0.25 times its size; change the legs here and those
// numbers must follow.
Shape MakeCountedSheep()
{
    constexpr Vec3f dark{ 0.2f, 0.2f, 0.3f };

    Shape sheep = MakeFleece();
    sheep.Tint(dark, 1).Ball({ 0, 0.06f, 0.27f }, { 0.055f, 0.06f, 0.085f });
    for (const float side : { -1.0f, 1.0f }) {
        sheep.Ball({ side * 0.08f, 0.09f, 0.23f }, { 0.045f, 0.015f, 0.022f }, 6);
        for (const float end : { -1.0f, 1.0f })
            sheep.Beam({ side * 0.07f, -0.1f, end * 0.1f }, { side * 0.07f, -0.24f, end * 0.24f }, 0.014f);
    }
    return sheep;
}

/// Out of the night it hops to the beck, leaps over it at that place, and hops on into the night.
void PutLeapingSheep(Level& level, const Land& land, const BeckLine& line, const Vec2f& place, float phase, float size = 1)
{
    // Twelve keys a second for a round of 7 seconds. The phase shifts the whole round, so copies
    // of one leap can follow each other.
    constexpr int   keys  = 84;
    constexpr float round = 7, reach = 2.6f, height = 1.4f, leapTime = 1.5f;  // from its highest point, the last three
    constexpr float hop = 0.8f, hopHeight = 0.2f, hopTime = 0.7f, nodding = 0.6f;
    const float     legs  = 0.25f * size;
    // Seconds from the highest point: full size until 2.2, shrunk away by 2.9. That must stay
    // below half a round, 3.5, where the sheep jumps from the far side back to the near one and
    // must not be seen.
    constexpr float clear = leapTime + hopTime, gone = clear + hopTime, unseen = 0.001f;

    const auto [along, left] = place;
    // Ground beside the beck, but nowhere lower than the bank, so that the stream's bed does not
    // count.
    const auto groundAt      = [&](float aside) {
        const Vec3f at = line.At(along, left + aside);
        return K_MaxFloat(land.Height(at.x, at.z), BeckLine::BankHeight);
    };
    writer::AnimFrame leap{ .Duration = round };
    for (int key = 0; key <= keys; ++key) {
        // In whole turns. The first and last keys lie exactly one turn apart, which closes the
        // loop.
        const float time = round * static_cast<float>(key) / keys, turns = time / round + phase + 0.5f;
        // Seconds before (negative) or after the highest point. With phase 0 the sheep is at the
        // top at time 0; with phase 0.5 it starts at -3.5 and gets there half a round later. The
        // copysign gives a side even at 0.
        const float sinceTop = round * (turns - std::floor(turns) - 0.5f), away = std::abs(sinceTop), side = std::copysign(1.0f, sinceTop);

        const bool  leaps = away < leapTime;
        const float hops = (away - leapTime) / hopTime, inHop = hops - std::floor(hops);
        // The leap covers 2.6 to either side in 1.5 seconds, and hops of 0.8 go on from there, so
        // the two formulas meet at 2.6.
        const float aside = side * (leaps ? reach * away / leapTime : reach + hop * hops);
        // Two parabolas: the leap is 1.4 high over the middle and 0 at 2.6, a hop is 0.2 high at
        // its half and 0 at both ends.
        const float above = leaps ? height * (1 - aside * aside / (reach * reach)) : 4 * hopHeight * inHop * (1 - inHop);
        // Derivative of the height above by the way aside. It tilts the sheep along its path,
        // softened by the nodding factor; a change to either parabola has to be made here too.
        const float slope = leaps ? -2 * height * aside / (reach * reach) : side * 4 * hopHeight * (1 - 2 * inHop) / hop;

        const Vec3f at     = line.At(along, left + aside);
        // During the leap the ground is a straight line between take-off and landing, so that
        // uneven land below does not dent the arc.
        const float ground = leaps ? std::lerp(groundAt(-reach), groundAt(reach), (aside / reach + 1) / 2) : groundAt(aside);
        leap.Position.push_back({ time, { at.x, ground + legs + above, at.z } });
        leap.Rotation.push_back({ time, Quat::SetAxisAngle(line.HeadingAt(along) + K_Pi / 2, K_UpAxis)
                                            * Quat::SetAxisAngle(-nodding * std::atan(slope), { 1, 0, 0 }) });
        // Scale hides the sheep at the ends of its way; it stops at 0.001 and does not reach zero.
        leap.Scale.push_back({ time, Vec3f{ 1, 1, 1 } * K_MaxFloat(size * Smooth(gone, clear, away), unseen) });
    }
    level.Put("COUNTED_SHEEP", line.At(along)).Animate(leap);
}

/// They hop on both banks, one after the other, and look at who leaps there.
void PutCountingSheep(Level& level, const BeckLine& line, float along)
{
    constexpr float apart = 0.62f, size = 1.3f, stands = 0.25f * size, height = 0.3f, round = 1.4f;
    constexpr int   keys = 14, each = 5;

    for (int number = 0; number < each; ++number)
        for (const float side : { -1.0f, 1.0f }) {
            // The whole-number division gives 2, so the five stand at -2 to 2 times the distance,
            // with the middle one at the given place.
            const float       there = along + apart * static_cast<float>(number - each / 2);
            writer::AnimFrame hop{ .Duration = round };
            for (int key = 0; key <= keys; ++key) {
                // Each sheep is a fifth of a round, 0.28 seconds, behind the one before.
                const float share = static_cast<float>(key) / keys, turns = share - static_cast<float>(number) / each;
                // Only the upper half of the sine counts: half a round in the air, half a round on
                // the ground.
                const float up = K_MaxFloat(std::sin(2 * K_Pi * turns), 0);
                hop.Position.push_back({ round * share, line.OnBank(there, side) + K_UpAxis * (stands + height * up) });
            }
            // Turned towards the water, whichever bank it is on.
            const Spot sheep = level.Put("COUNTED_SHEEP", line.OnBank(there, side), line.HeadingAt(there) - side * K_Pi / 2);
            sheep->Scale     = size;
            sheep.Animate(hop);
        }
}

/// With its feet on both banks: the beck runs out between its legs, and it bows its head to see who comes.
void PutGiantSheep(Level& level, const BeckLine& line, float along)
{
    constexpr float size = 3.2f, belly = 1.5f, footAhead = 0.7f, hipAhead = 0.4f, hipAside = 0.35f, girth = 0.07f;
    constexpr float headAhead = 1.25f, headAside = 0.62f, headHeight = 0.95f, neck = 0.2f;
    constexpr Vec3f dark{ 0.2f, 0.2f, 0.3f }, shine{ 1, 0.95f, 0.7f };

    Shape sheep;
    sheep.Use("PAINT").Tint(dark, 1);
    // Legs and head are given in places of the level, as the feet have to meet the two banks. The
    // fleece is a mesh of its own, put in their midst and scaled.
    for (const float side : { -1.0f, 1.0f })
        for (const float end : { -1.0f, 1.0f })
            sheep.Beam(line.At(along + end * hipAhead, side * hipAside) + K_UpAxis * belly,
                       line.At(along + end * footAhead, side * (BeckLine::HalfWidth + 0.4f)) + K_UpAxis * BeckLine::BankHeight, girth);
    // The head is upstream of the body and to one side, on the side from which the raft comes.
    const Vec3f head = line.At(along - headAhead, headAside) + K_UpAxis * headHeight, chest = line.At(along - hipAhead) + K_UpAxis * belly;
    sheep.Tint({ 1, 1, 1 }, 1);
    // Three balls make the neck, thinner towards the head: from about 0.3 to 0.24.
    for (const float share : { 0.2f, 0.45f, 0.7f })
        sheep.Ball(Vec3f::Lerp(chest, head, share), Vec3f{ 1, 1, 1 } * std::lerp(1.6f * neck, neck, share));
    // Half a turn against the stream's heading, so that the face looks at who drifts near.
    sheep.At(head, line.HeadingAt(along - headAhead) + K_Pi).Tint(dark, 1).Ball({}, { 0.2f, 0.27f, 0.24f });
    for (const float side : { -1.0f, 1.0f })
        sheep.Ball({ side * 0.27f, 0.12f, -0.05f }, { 0.16f, 0.05f, 0.07f });
    for (const float side : { -1.0f, 1.0f }) {
        sheep.Use("GLOW").Tint(shine, 1).Ball({ side * 0.1f, 0.07f, 0.19f }, { 0.07f, 0.08f, 0.05f });
        sheep.Tint({}, 1).Ball({ side * 0.09f, 0.04f, 0.235f }, { 0.028f, 0.035f, 0.02f });
    }
    BuildInPlace(level, Unsolid(sheep.At({})));
    writer::AddMesh(level.File, "GIANT_FLEECE", MakeFleece().Mesh);
    level.Put("GIANT_FLEECE", line.At(along) + K_UpAxis * belly, line.HeadingAt(along))->Scale = size;
}

/// It sleeps low above the beck's end, and comes out of the haze as he comes near.
void PutSleepingMoon(Level& level)
{
    constexpr Vec3f place{ 60, 6, 0 }, cream{ 1, 0.94f, 0.72f }, ink{ 0.45f, 0.4f, 0.6f };
    constexpr float radius = 5;
    constexpr int   steps  = 8;

    Shape moon;
    moon.Use("GLOW").Tint(cream, 1).Ball({}, { radius, radius, 0.4f }, 40).Tint(ink, 1);
    // Middle and size are shares of the moon's radius. The angle runs through half a turn with the
    // sine taken downwards, which gives closed eyes and a smile; the lines lie at 0.45, just in
    // front of the disc's 0.4.
    const auto draw = [&](const Vec2f& middle, const Vec2f& size) {  // the lower half of a ring
        for (int step = 0; step < steps; ++step) {
            const auto at = [&](int number) {
                const float angle = K_Pi * static_cast<float>(number) / steps;
                return Vec3f{ radius * (middle.x + size.x * std::cos(angle)), radius * (middle.y - size.y * std::sin(angle)), 0.45f };
            };
            moon.Beam(at(step), at(step + 1), 0.03f * radius);
        }
    };
    for (const float side : { -1.0f, 1.0f })
        draw({ 0.36f * side, 0.1f }, { 0.17f, 0.1f });
    draw({ 0, -0.3f }, { 0.2f, 0.1f });
    // A quarter turn faces it back along the beck, towards who comes.
    level.Build(Unsolid(moon), place, -K_Pi / 2);
}

/// Moonlight on the water below a leap, around a green arrow: who passes through it is counted, and it goes with the arrow.
void PutRingOfLight(Level& level, const Vec3f& place, const std::string& arrow)
{
    constexpr int   corners = 64;
    constexpr float radius = 0.34f, stroke = 0.018f, aboveWaves = 0.012f;

    // The mesh goes into the file at the first ring, and later rings use it again.
    if (level.IsFirst("RING_OF_LIGHT")) {
        Shape ring;
        // A strip one cell wide, bent into a circle: u runs round it and v across the stroke.
        ring.Use("GLOW").Tint({ 0.6f, 0.8f, 1 }, 1).Sheet(corners, 1, { 1, 1 }, [](float u, float v) {
            return Vec3f{ -Wave(u), 0, Swell(u) } * (radius + stroke * (v - 0.5f));
        });
        ring.Mesh.IsSolid = false;
        writer::AddMesh(level.File, "RING_OF_LIGHT", ring.Mesh);
    }
    // The arrow must bear this very name, or the ring does not go with it; Furnish makes the name
    // and hands it to both.
    HideWhile(level.Put("RING_OF_LIGHT", place + K_UpAxis * aboveWaves), "O_HIDDEN " + arrow);
}

/// The same, upright: it is for who leaps.
void PutHoopOfLight(Level& level, const Vec3f& place, float heading, const std::string& arrow)
{
    constexpr int   corners = 40;
    constexpr float radius = 0.45f, stroke = 0.012f;

    if (level.IsFirst("HOOP_OF_LIGHT")) {
        Shape      hoop;
        const auto at = [](int corner) {
            const float round = static_cast<float>(corner) / corners;
            return Vec3f{ Wave(round), Swell(round), 0 } * radius;
        };
        hoop.Use("GLOW").Tint({ 0.6f, 0.8f, 1 }, 1);
        // The last beam ends at corner 40, a whole turn from corner 0, which closes the hoop.
        for (int corner = 0; corner < corners; ++corner)
            hoop.Beam(at(corner), at(corner + 1), stroke);
        writer::AddMesh(level.File, "HOOP_OF_LIGHT", Unsolid(hoop).Mesh);
    }
    HideWhile(level.Put("HOOP_OF_LIGHT", place, heading), "O_HIDDEN " + arrow);
}

/// Its stars circle down into the dark. The rim shines, and runs out softly into the colour of the milk: none is seen through, for the
/// water would be drawn over that.
writer::Bitmap PaintHole()
{
    constexpr int   size = 512, arms = 3, stars = 110;
    constexpr float winding = 1.3f;  // turns, from the middle to the rim
    constexpr Vec3f depths{ 0.005f, 0.005f, 0.03f }, mist{ 0.2f, 0.12f, 0.42f }, glow{ 0.72f, 0.5f, 0.95f }, star{ 0.85f, 0.92f, 1 };
    constexpr Vec3f milk{ 0.08f, 0.24f, 0.43f };

    writer::Bitmap picture(size, size);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            const float u = (static_cast<float>(x) + 0.5f) / size, v = (static_cast<float>(y) + 0.5f) / size;
            // Distance from the middle, 1 at the nearest points of the picture's edge, and the
            // angle in turns.
            const float away = 2 * std::hypot(u - 0.5f, v - 0.5f), angle = std::atan2(v - 0.5f, u - 0.5f) / (2 * K_Pi);
            // The angle jumps by one turn where atan2 changes sign. With a whole number of arms
            // that is a whole number of waves, so no seam shows; a fractional number would draw
            // one.
            const float streak = Smooth(0.1f, 1, Wave(arms * (angle + winding * std::sqrt(away)) + 0.4f * Cloud(u, v, 8, 94, 4)));
            const Vec3f inside = Mix(depths, mist, Smooth(0.1f, 0.9f, away) * (0.35f + 0.65f * streak));
            // From the inside out: stars' dark, a shining rim from 0.78 on, and plain milk from
            // 0.98 on, so the sheet's outer edge has the colour of the milk alone.
            const Vec3f color  = Mix(Mix(inside, glow, Smooth(0.78f, 0.9f, away)), milk, Smooth(0.9f, 0.98f, away));
            picture.At(x, y)   = { color.x, color.y, color.z, 1 };
        }
    // A fixed seed, to get the same stars in every run.
    Dice dice(17);
    for (int i = 0; i < stars; ++i) {
        // The root spreads the stars evenly over the disc; without it they would crowd in the
        // middle. Those farther out are bigger.
        const float angle = dice.Roll(0, 2 * K_Pi), out = 0.4f * std::sqrt(dice.Roll()), girth = dice.Roll(0.8f, 1.2f) + 3 * out;
        const float column = size * (0.5f + out * std::cos(angle)), row = size * (0.5f + out * std::sin(angle));
        // No clipping is needed: a star's middle is at most 0.4 * 512 = 205 pixels from the
        // picture's, and it reaches 3 more, which stays within rows and columns 48 to 463. A wider
        // spread would have to keep within the picture too.
        const int   reach = static_cast<int>(girth) + 1;
        for (int y = static_cast<int>(row) - reach; y <= static_cast<int>(row) + reach; ++y)
            for (int x = static_cast<int>(column) - reach; x <= static_cast<int>(column) + reach; ++x) {
                auto&       pixel = picture.At(x, y);
                const Vec3f color = Mix({ pixel.x, pixel.y, pixel.z }, star,
                                        Smooth(girth, 0, std::hypot(static_cast<float>(x) - column, static_cast<float>(y) - row)));
                pixel             = { color.x, color.y, color.z, pixel.w };
            }
    }
    return picture;
}

/// In the milk, with the night sky below.
void BuildHole(Level& level, const BeckLine& line, const DreamHole& hole)
{
    // The sheet is 1.12 times as large as the hole, so the hole's true edge lies at 1 / 1.12 =
    // 0.89 of the picture, where the shining rim turns into milk. Keep this in step with
    // PaintHole.
    constexpr float aboveWaves = 0.012f, rim = 1.12f;

    if (level.IsFirst("HOLE_IN_MILK")) {
        writer::Material unlit = Cutout();
        unlit.Color            = {};
        unlit.SecondColor      = { 1, 1, 1 };
        AddPainted(level, "HOLE_IN_MILK", PaintHole(), unlit);
    }
    const float half = (hole.To - hole.From) / 2;
    Shape       night;
    // An ellipse in the beck's own measures, along and aside, so it bends with the stream.
    night.Use("HOLE_IN_MILK").Sheet(96, 4, { 1, 1 }, [&](float round, float out) -> Vec3f {
        return line.At(hole.From + half * (1 + rim * out * Swell(round)),
                       hole.Side * hole.Middle - hole.HalfWidth * rim * out * Wave(round))
             + K_UpAxis * aboveWaves;
    });
    // The sheet's coordinates are turn and distance from the middle; they become places in the
    // square picture. The binding is a copy, so the vertex can be overwritten: turn 0 at the edge
    // becomes { 0.5, 1 }.
    for (writer::MeshVertex& vertex : night.Mesh.Vertices) {
        const auto [round, out] = vertex.Uv;
        vertex.Uv               = { 0.5f + 0.5f * out * Wave(round), 0.5f + 0.5f * out * Swell(round) };
    }
    BuildInPlace(level, Unsolid(night));
}

/// Part of a hole, as far as the bank, so long and so high above the water: whoever drifts into it dreams on from the last flag.
void PutFall(Level& level, const BeckLine& line, const DreamHole& hole, float along, float length, float height, int text)
{
    constexpr float bank = 1.1f, body = 0.06f, deep = 0.3f;

    // Where this part lies in the hole, from -1 at its start to 1 at its end. It must stay in that
    // range, or the root below is of a negative number.
    const float half = (hole.To - hole.From) / 2, share = (along - hole.From) / half - 1;
    // Inner edge of the ellipse at that place, drawn in a little so that the rim may be grazed.
    // For the three parts of PutHole the shares are -2/3, 0 and 2/3, and the outer two get 0.75 of
    // the half width.
    const float from = hole.Middle - hole.HalfWidth * std::sqrt(1 - share * share) + body;
    level
        .PutVolume("FallVolumeAgent_G", line.At(along, hole.Side * (from + bank) / 2) - K_UpAxis * deep,
                   { bank - from, deep + height, length }, line.HeadingAt(along))
        .Define("ONLYWARNS " + std::to_string(text));
}

/// To be steered round.
void PutHole(Level& level, const BeckLine& line, const DreamHole& hole)
{
    constexpr int   parts  = 3;
    constexpr float height = 0.7f;

    BuildHole(level, line, hole);
    const float length = (hole.To - hole.From) / parts;
    // Three boxes side by side follow the ellipse in steps.
    for (int part = 0; part < parts; ++part)
        PutFall(level, line, hole, hole.From + length * (0.5f + static_cast<float>(part)), length, height, FellIntoHole);
}

/// Whoever still sits on the book falls in when that is more than halfway over.
void PutLeap(Level& level, const BeckLine& line, const DreamHole& hole)
{
    // A thin, low bar just behind the middle, unlike the high boxes of PutHole: who is in the air
    // by then passes over it, and who still sits runs into it.
    constexpr float length = 0.1f, height = 0.1f, late = 0.15f;

    BuildHole(level, line, hole);
    PutFall(level, line, hole, (hole.From + hole.To) / 2 + late, length, height, LeaptTooLate);
    PutCountingSheep(level, line, (hole.From + hole.To) / 2);
}

void BuildScenery(Level& level, const BeckLine& line)
{
    constexpr Spray motes{
        .Color = { 0.8f, 0.9f, 1 }, .Count = 14, .Size = 0.04f, .Speed = 0.12f, .Spread = 0.4f, .Lifetime = 5, .Radius = 2
    };

    const Land land = MakeLand();
    LightLevel(level, Moonlight);
    AddMoorMaterials(level);
    PutLand(level, land);
    // How thickly heather grows at a place: none on the stream or behind the bridges at its ends,
    // thickest about 2 from the beck, and thinning out to nothing at 5.
    const auto besideBeck = [start = line.OnBank(DreamStart, 1)](float x, float z) {
        const bool  isBehindBridge = std::abs(z - DreamBeck.MiddleAt(x)) < 2 && (x < DreamBeck.From + 0.5f || x > DreamBeck.To - 0.5f);
        const float room           = Smooth(0.9f, 1.1f, std::hypot(x - start.x, z - start.z));  // after a cup, two stand there
        return isBehindBridge ? 0 : room * Smooth(1.6f, 1.8f, DreamBeck.DistanceTo(x, z)) * Smooth(5, 2, DreamBeck.DistanceTo(x, z));
    };
    Sow(level, land, { "HEATHER", { 0.78f, 0.76f, 1 }, 0.2f, 12, besideBeck, { { -18, 0, -5 }, { 42, 0, 7 } } });
    DreamBeck.DressBanks(level, "BENTS", Milk);
    PutBounds(level, DreamBeck.GetOutline());

    writer::AddMesh(level.File, "HAREBELL", MakeHarebell().Mesh);
    writer::AddMesh(level.File, "COUNTED_SHEEP", MakeCountedSheep().Mesh);
    OfferEffect(level, "FX_MOTES", { motes.Steady(level) });
    // The sides alternate at steps of 1.5, so flowers on one bank are 3 apart. They grow taller
    // from the fourth sheep on towards the giant.
    for (float along = 3, side = 1; along < line.GetLength(); along += 1.5f, side = -side)
        level.Put("HAREBELL", line.OnBank(along, side), line.HeadingAt(along) - side * K_Pi / 2)->Scale =
            0.7f + 0.6f * Patches(along, 0, 1, 93) + 0.6f * Smooth(DreamSheep[3].x, DreamGiant.x, along);
    // The same place as the end of the way in Furnish.
    const float goal = line.GetLength() - DreamStart;
    for (float along = 5.5f; along < goal; along += 4.5f)
        level.Put("FX_MOTES", line.At(along));
    for (const float phase : { 0.0f, 0.5f }) {  // one or the other is always seen: also behind him when he falls asleep
        // The place along the beck shifts the phase, so that neighbours do not leap in step. The
        // size grows with the square of the number: 1 for the first, 1.22 for the third, 1.88 for
        // the fifth.
        for (size_t number = 0; number < DreamLeapers; ++number)
            PutLeapingSheep(level, land, line, DreamSheep[number], DreamSheep[number].x / 10 + phase,
                            1 + 0.055f * static_cast<float>(number * number));
        PutLeapingSheep(level, land, line, { goal + 0.5f, 0 }, phase);
    }
    PutGiantSheep(level, line, DreamGiant.x);
    PutSleepingMoon(level);
    // One unit beyond the outer numbers in MakeLand; widen both together.
    level.World.Room = { { -41, -2, -29 }, { 71, 30, 32 } };
}

/// The stream takes him along, and the sheep leap on without him.
void AddSleep(Level& level, const Vec3f& goal)
{
    // The waits below add up to 0.4 + 3 + 2.8 = 6.2 seconds, as long as the spoken text is shown;
    // the first shot takes 3.4 of them and the second 2.8.
    constexpr float rests = 0.4f, settles = 3, rises = 2.8f;  // the first: until his paddle is still

    // Both ends of the first shot share this eye, so the camera stays where it is and only turns
    // after the raft.
    const Vec3f       eye = goal + Vec3f{ 0.75f, 0.42f, 0.8f };
    const Scene::View comes{ eye, goal + Vec3f{ 0.1f, 0.1f, 0 } }, drifts{ eye, goal + Vec3f{ 0.9f, 0.1f, 0 } };
    const Scene::View sheep{ goal + Vec3f{ -1.5f, 1.5f, 1.6f }, goal + Vec3f{ 2, 1.4f, 0 } };
    // Furnish names this scene in SceneBeforeClose, so the two names must agree.
    Scene             scene(level, "COUNTED");
    const Actor       hero = scene.Cast("P_PAKO");
    scene.Shot(comes, drifts, rests + settles).Sound(Synth().Bell(0.9f, PitchOf(79), 0.2f).Once());
    scene.SayOver(FallsAsleep, rests + settles + rises).Wait(rests).Play(hero, DozeOff(3, true)).Wait(settles);
    scene.Shot({ goal + Vec3f{ -1.3f, 0.7f, 1 }, goal + Vec3f{ 1, 0.3f, 0 } }, sheep, rises);
    scene.Wait(rises).Finish();
}

void Furnish(Level& level, const BeckLine& line)
{
    // Starts and ends equally far from the beck's ends. The book and its mooring are at the first
    // place, the goal at the last.
    const Places way = line.GetWay(DreamStart, line.GetLength() - DreamStart);
    for (const char* arrival : { "", "RAFT" })
        level.StartAt(line.OnBank(DreamStart, 1), line.HeadingAt(DreamStart), arrival);
    PutBeck(level, line, 0.6f, "MOOR");
    PutBook(level, way[0], line.HeadingAt(DreamStart));
    PutMooring(level, way[0]);
    const Vec3f goal = way.back();
    AddSleep(level, goal);
    const Spot dream = PutDream(level, way,
                                { .Task    = Story::Dream,
                                  .Defines = Rules{ Rule::InSmell,
                                                    Rule::AskForSaveAfter,
                                                    Rule::ReplayEndsInMenu,
                                                    { Rule::MostTime, 120 },
                                                    { Rule::TimeToBeat, 37 },  // who winds past all sheep, and leaps, is faster
                                                    { Rule::DestinationLevel, "KN P_PAKO CELLAR" },
                                                    { Rule::DreamWinScene, "WAKE" },
                                                    { Rule::DreamLoseScene, "WAKE" },
                                                    { Rule::SceneBeforeClose, "COUNTED" } },
                                  .Text    = DreamText,
                                  .Price   = 40 });
    dream.Define("TEXTFIRST " + std::to_string(FirstCounted) + ";TEXTALL " + std::to_string(AllCounted));
    for (const auto& [along, left] : DreamSheep) {
        // A sheep whose place lies within one of the leaps is counted in the air: its mark gets
        // OVERHOLE, its ring stands upright and its arrow hangs above the water.
        const bool isLeap = std::ranges::any_of(DreamLeaps, [&](const DreamHole& hole) { return hole.From < along && along < hole.To; });
        const Spot sheep  = dream.Mark("SHEEP", line.At(along, left));
        if (isLeap)
            sheep.Define("OVERHOLE");
        const Vec3f       place = line.At(along, left) + K_UpAxis * (isLeap ? LeapRing : 0);
        // A name of its own for the arrow, so that its ring vanishes with it and with no other.
        const std::string arrow = level.MakeName("SHEEP_ARROW");
        // Over a hole the arrow is 0.42 - 0.14 = 0.28 above the water, below the middle of the
        // hoop.
        PutRaftBonus(level, place - K_UpAxis * (isLeap ? 0.14f : 0), RaftBonus::Speed)
            .Named(arrow)
            .Define("FARCOLLECT 0.5");  // to who is counted
        isLeap ? PutHoopOfLight(level, place, line.HeadingAt(along), arrow) : PutRingOfLight(level, place, arrow);
    }

    for (const DreamRapid& rapid : DreamRapids)  // each faster than the last
        PutWhiteWater(level, line, rapid.From, rapid.To, GetDreamWay, rapid.Flow);
    for (const auto& [along, left] : DreamWhirlpools)
        PutWhirlpool(level, line.At(along, left), SmallWhirlpool, line.HeadingAt(along));
    for (const auto& [along, left] : DreamBladders)
        PutBladder(level, line.At(along, left));
    for (const DreamHole& hole : DreamHoles)
        PutHole(level, line, hole);
    for (const DreamHole& hole : DreamLeaps)
        PutLeap(level, line, hole);
    // As wide as the whole beck, so that no one drifts past a flag without touching it.
    constexpr Vec3f red{ 0.85f, 0.12f, 0.08f }, fromBankToBank{ 2 * BeckLine::HalfWidth, 1, 0.3f };
    for (const float along : DreamFlags) {
        level.PutVolume("CheckpointVolAgent_G", line.At(along), fromBankToBank, line.HeadingAt(along));
        for (const float side : { -1.0f, 1.0f })
            PutFlag(level, line.OnBank(along, side), red);
    }
    // The box is as wide as it is long and centred on the stretch, so its text comes up on
    // entering at the near end.
    const auto tellFrom = [&](float from, float to, int text) {
        PutEvent(level, line.At((from + to) / 2), { to - from, 2, to - from }, text)
            .Define("INGAME_TEXT_NO_DORVAUX;TEXT_ONCE;ALWAYS_ACTIVE");
    };
    tellFrom(DreamHoles[0].From - 2.4f, DreamHoles[0].From, AboutHole);
    // Needs at least one sheep before FirstBehindTurner, as does the loop over the arrows further
    // down.
    tellFrom(DreamSheep[FirstBehindTurner - 1].x, DreamHoles[1].From, AboutSwap);
    tellFrom(DreamLeaps[0].From - 3.2f, DreamLeaps[0].To, AboutLeap);
    tellFrom(DreamLeaps[2].From - 3.4f, DreamLeaps[2].To, AboutThree);
    // Between two neighbouring sheep, one arrow of the wrong way on either side of the middle.
    for (size_t sheep = FirstBehindTurner; sheep < DreamLeapers; ++sheep)
        for (const float side : { -DreamTurnersAside, DreamTurnersAside })
            PutRaftBonus(level, line.At((DreamSheep[sheep - 1].x + DreamSheep[sheep].x) / 2, side), RaftBonus::WrongWay);
    PutRaftBonus(level, line.At(line.GetLength() - DreamStart - 1.3f), RaftBonus::Speed);
    PutDeathStage(level);
    AddWays(level, { way });
}

}  // namespace

// The winding course through the sheep: how far left of the middle it runs at a place along the
// beck. The sheep must be sorted by their place, as upper_bound searches by halves. Between two it
// swings softly from one to the other: with sheep at 10 and 14, lying at -0.4 and 0.4, place 12
// gives 0. Before the first and from the last on it is 0.
float GetDreamWay(float along)
{
    const auto next = std::ranges::upper_bound(DreamSheep, along, {}, &Vec2f::x);
    if (next == std::begin(DreamSheep) || next == std::end(DreamSheep))
        return 0;
    const auto last = std::prev(next);
    return std::lerp(last->y, next->y, Smooth(last->x, next->x, along));
}

// The course that keeps clear of the holes, on the side away from them. For a hole from 20 to 23
// on side 1 it leaves the middle at 18, is at -0.62 from 19.6 to 23, and is back at 24.6. The
// shares of holes are added up, so those that lie close together influence each other.
float GetCalmDreamWay(float along)
{
    constexpr float aside = 0.62f, turns = 1.6f, early = 0.4f;

    float left = 0;
    // Spans, because the two arrays may differ in length and so in type.
    for (const std::span<const DreamHole> holes : { std::span<const DreamHole>(DreamHoles), std::span<const DreamHole>(DreamLeaps) })
        for (const DreamHole& hole : holes)
            left -=
                hole.Side * aside * Smooth(hole.From - early - turns, hole.From - early, along) * Smooth(hole.To + turns, hole.To, along);
    return left;
}

// Builds the level, saves it and then its tune. The tune is written only if the level could be
// saved, and true means that both were. The name DREAM links the level's music line to the saved
// tune, so it must be the same in both.
bool WriteDream(const std::string& folder)
{
    Level          level("DREAM");
    const BeckLine line = DreamBeck.GetLine();
    BuildScenery(level, line);
    Furnish(level, line);
    level.Declare("AddMUSIC % DREAM");
    return level.Save(folder) && SaveTune(folder, "DREAM", PlayTune(Lullaby));
}
