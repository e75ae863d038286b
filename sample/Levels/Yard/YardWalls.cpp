/*
 * Builds the brick walls round the yard as one mesh, and hangs flat painted patches of old plaster
 * and a sign on their inner faces. MakeWalls lays each stretch as two weathered brick faces under
 * a stone coping, then sets stone where a lane or the gate breaks the wall. DressWalls paints two
 * masked pictures, adds them to the level under their names, and gathers the patches that use them
 * in a second shape. The two share no state, only the measures WallFoot, WallHeight and HalfYard,
 * so a change to these moves bricks and patches together.
 */
#include "Levels/Yard/YardWalls.h"

#include "Craft/Attach.h"
#include "Craft/Bearings.h"
#include "Craft/Dice.h"
#include "Craft/Easel.h"
#include "Craft/Noise.h"
#include "Craft/Scenery.h"
#include "Levels/Yard/YardPlan.h"

#include <cmath>

namespace {

// Brick faces start this far below zero. The stone boxes in MakeWalls repeat the -0.3 as a number,
// so change them together.
constexpr float WallFoot = -0.3f;

/// Moss at their foot, soot and rain below the coping, and no stretch as bright as the next one.
Vec4f WeatherBricks(const Vec3f& place)
{
    constexpr Vec3f pale{ 1, 0.95f, 0.84f }, dark{ 0.62f, 0.55f, 0.52f }, moss{ 0.42f, 0.56f, 0.3f }, rain{ 0.5f, 0.48f, 0.46f };

    // A wall runs along x or z while the other coordinate stays fixed on a face, so the sum grows
    // steadily along either kind.
    const float along   = place.x + place.z;
    const float mossy   = Smooth(0.34f, 0.02f, place.y - 0.3f * Patches(along, 7, 0.7f, 342));
    // The noise here depends on the place along the wall and not on height, which makes upright
    // streaks; the first factor lets them fade out downwards, to nothing at 0.42.
    const float streaks = Smooth(0.42f, WallHeight, place.y) * Smooth(0.35f, 0.65f, Patches(along, 3, 0.45f, 343));
    Vec3f       color   = Mix(pale, dark, Smooth(0.36f, 0.64f, Patches(along, 2 * place.y, 1.7f, 341)));
    color               = Mix(color, rain, 0.8f * streaks);
    return Vec4f::FromVec3(Mix(color, moss, 0.85f * mossy));
}

/// The two faces of a wall, in small pieces: each corner is weathered by itself. Its ends and its top lie under stones.
void AddBricks(Shape& walls, const Vec3f& from, const Vec3f& to)
{
    constexpr float piece = 0.25f, repeat = 1.2f;
    constexpr int   rows = 5;

    // The longer side decides the direction, and the lengths are signed, so from must be the lower
    // corner in both x and z.
    const bool  runsAlongX = to.x - from.x > to.z - from.z;
    const float length     = runsAlongX ? to.x - from.x : to.z - from.z;
    for (const bool isFar : { false, true }) {
        // The shape already holds earlier walls. An index marks where the new corners begin, as it
        // stays good when the vector grows and moves.
        const size_t first = walls.Mesh.Vertices.size();
        // Rounding up keeps pieces no longer than 0.25: a length of 2.6 gives 11 columns of about
        // 0.236.
        walls.Use("BRICKS").Sheet(static_cast<int>(std::ceil(length / piece)), rows, { 1, 1 }, [&](float u, float v) {
            // Opposite faces run opposite ways, and walls along z the other way from walls along
            // x, so that each sheet turns its front outwards.
            const float along  = length * (isFar == runsAlongX ? u : 1 - u);
            const float height = std::lerp(WallFoot, WallHeight, v);
            return runsAlongX ? Vec3f{ from.x + along, height, isFar ? to.z : from.z }
                              : Vec3f{ isFar ? to.x : from.x, height, from.z + along };
        });
        for (writer::MeshVertex& vertex : std::span(walls.Mesh.Vertices).subspan(first)) {
            // Taken from the position and not from the sheet, so courses run on from one wall to
            // the next in line.
            vertex.Uv    = Vec2f{ runsAlongX ? vertex.Position.x : vertex.Position.z, -vertex.Position.y } / repeat;
            vertex.Color = WeatherBricks(vertex.Position);
        }
    }
}

/// What is left of a coat of limewash: damp has eaten it from below, its ends crumble, and there are bricks in its holes.
writer::Bitmap PaintOldPlaster()
{
    constexpr int   width = 1024, height = 256;
    constexpr Vec3f lime{ 0.95f, 0.87f, 0.7f }, stain{ 0.72f, 0.62f, 0.44f }, broken{ 0.42f, 0.34f, 0.26f };

    writer::Bitmap plaster(width, height);
    plaster.Kind = Transparency::Masked;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const float u = (static_cast<float>(x) + 0.5f) / width, v = (static_cast<float>(y) + 0.5f) / height;
            const float ends = 3.2f * std::min(u, 1 - u), foot = 1.3f * (1 - v);
            const float holes  = 0.5f * Smooth(0.56f, 0.7f, Cloud(u, v, 8, 351, 5));
            // Coat is left where this is above zero. With both clouds at 0.5 the middle gets 0.6 -
            // 0.42 = 0.18, an end gets -0.42, and the coat begins at u = 0.42 / 3.2, about 0.13. A
            // full hole takes off 0.5, enough to bare the middle.
            const float cover  = std::min({ ends, foot, 0.6f }) - 0.42f - holes + 0.9f * (Cloud(u, v, 6, 344, 6) - 0.5f);
            const Vec3f coat   = Mix(lime, stain, Smooth(0.35f, 0.7f, Cloud(u, v, 5, 346))) * (0.93f + 0.14f * Noise(u, v, 300, 75, 347));
            plaster.At(x, y)   = Vec4f::FromVec3(Mix(broken, coat, Smooth(0, 0.04f, cover)));
            // Alpha passes 0.5 just where cover is zero and runs from 0 to 1 within about 0.04 on
            // either side, which keeps the masked edge crisp.
            plaster.At(x, y).w = K_Clamp(0.5f + 12 * cover, 0, 1);
        }
    return plaster;
}

/// An innkeeper had it painted there long ago; bricks look through it.
writer::Bitmap PaintOldSign()
{
    constexpr Vec3f blue{ 0.16f, 0.25f, 0.36f }, cream{ 0.88f, 0.8f, 0.6f };
    constexpr int   width = 1024, height = 256;
    constexpr float room = 800;  // for the words

    const auto paint = [](const Vec3f& color, float from) {
        // Captured by copy, because the painter is called after paint has returned and its
        // parameters are gone.
        return [=](const Vec2f& place) {
            const float u = place.x / width, v = place.y / height;
            const float worn = Cloud(u, v, 8, 348, 6) + 0.25f * Noise(u, v, 200, 50, 349);
            Vec4f       ink  = Vec4f::FromVec3(color * (0.85f + 0.3f * Noise(u, v, 24, 6, 350)));
            // Ink is whole up to from and gone 0.06 above it. The cream has lower limits than the
            // blue, so border and letters wear away before the ground under them.
            ink.w            = Smooth(from + 0.06f, from, worn);
            return ink;
        };
    };
    const Lettering words("The Knowe Inn");
    Easel           easel(width, height, blue);
    easel.Paint(Easel::RoundBox({ width / 2, height / 2 }, { width / 2 - 12, height / 2 - 12 }, 30), paint(blue, 0.75f));
    easel.Paint(Easel::Outline(Easel::RoundBox({ width / 2, height / 2 }, { width / 2 - 34, height / 2 - 34 }, 20), 5),
                paint(cream, 0.72f));
    // Dividing by the words' own width makes them fill 800 of the 1024 pixels, whatever the text.
    easel.Paint(Easel::Words(words, { width / 2, height / 2 }, room / words.GetWidth() * Lettering::CapitalHeight, 1.5f),
                paint(cream, 0.74f));
    easel.Picture.Kind = Transparency::Masked;
    return easel.Picture;
}

/// On a wall's face, which looks that way.
void AddPatch(Shape& patches, const Vec3f& middle, float facing, const Vec2f& size, bool isMirrored = false)
{
    // Keeps the patch just in front of the bricks, as two faces in one plane would flicker.
    constexpr float hair = 0.004f;

    const Vec3f out = Around(facing), left = out.Cross(K_UpAxis);
    patches.Sheet(1, 1, { 1, 1 },
                  [&](float u, float v) { return middle + out * hair + left * (size.x * (u - 0.5f)) + K_UpAxis * (size.y * (0.5f - v)); });
    // The plain patch is the one whose u gets turned round; the sign relies on this default to be
    // readable. A sheet of one piece has four corners, and they must still be the last in the
    // mesh.
    if (!isMirrored)
        for (writer::MeshVertex& vertex : std::span(patches.Mesh.Vertices).last(4))
            vertex.Uv.x = 1 - vertex.Uv.x;
}

}  // namespace

Shape MakeWalls()
{
    constexpr float outer = HalfYard + 0.25f, gate = GateHalf, over = 0.05f;
    constexpr float quoin = 0.3f, hair = 0.012f;
    Shape           walls;
    const auto      wall = [&](const Vec3f& from, const Vec3f& to) {
        AddBricks(walls, from, to);
        // The side walls have the corners: where the others end, those stand out.
        const float beside = to.x - from.x > to.z - from.z ? -over : over;
        // Copings along x stop 0.05 short at each end, just where those of the side walls jut out
        // by 0.05, so the two meet without overlapping.
        walls.Use("STONE", 0.6f).Box({ from.x - beside, WallHeight, from.z - over }, { to.x + beside, WallHeight + 0.08f, to.z + over });
    };
    // Each side wall is 0.25 thick and comes in two stretches, with a gap of twice LaneHalf around
    // the lane's z.
    for (const auto& [from, to, lane] : { Vec3f{ -outer, -HalfYard, MoorLane }, { HalfYard, outer, BarnLane } }) {
        wall({ from, 0, -outer }, { to, 0, lane - LaneHalf });
        wall({ from, 0, lane + LaneHalf }, { to, 0, outer });
        for (const float z : { lane - LaneHalf - quoin, lane + LaneHalf })  // where they end they are of stone
            walls.Use("STONE", 0.4f).Box({ from - hair, -0.3f, z - hair }, { to + hair, WallHeight, z + quoin + hair });
        // The low lane walls start at the outer face and lead 1.1 away from the yard, towards -x
        // on the left and +x on the right.
        const float near = from < 0 ? from - 1.1f : to;
        for (const float z : { lane - LaneHalf - 0.15f, lane + LaneHalf })
            walls.Use("STONE", 0.4f).Box({ near, -0.3f, z }, { near + 1.1f, 0.4f, z + 0.15f });
    }
    wall({ -HalfYard, 0, HalfYard }, { HalfYard, 0, outer });
    wall({ -HalfYard, 0, -outer }, { -gate, 0, -HalfYard });
    wall({ gate, 0, -outer }, { HalfYard, 0, -HalfYard });
    for (const float side : { -1.0f, 1.0f }) {
        // Each pillar is 0.4 wide around gate + 0.1, so it covers the wall's end and narrows the
        // opening by 0.1 on its side.
        walls.Use("STONE", 0.6f)
            .Block({ side * (gate + 0.1f) - 0.2f, -0.3f, -outer - 0.1f }, { side * (gate + 0.1f) + 0.2f, 1.0f, -HalfYard + 0.1f });
        walls.Ball({ side * (gate + 0.1f), 1.12f, -outer + 0.12f }, { 0.16f, 0.16f, 0.16f }, 12);
    }
    return walls;
}

void DressWalls(Level& yard)
{
    writer::Material flat = Cutout();
    flat.Flags &= ~static_cast<uint32_t>(MaterialFlag::TwoSided);  // it is wall, and no plant that gives way before him
    AddPainted(yard, "OLD_PLASTER", PaintOldPlaster(), flat);
    AddPainted(yard, "OLD_SIGN", PaintOldSign(), flat);

    // All patches lie equally far off the wall, so those on one wall must not overlap, the sign
    // included.
    constexpr struct {
        float Facing, Along, Width;
    } coats[] = {
        { 0, -3.4f, 2.2f },
        { 0, 3.9f, 1.8f },
        { QuarterTurn, -3.9f, 2 },
        { QuarterTurn, 2.9f, 2.6f },
        { -QuarterTurn, -4.1f, 1.6f },
        { -QuarterTurn, -0.4f, 2.4f },
        { -QuarterTurn, 3.3f, 1.9f },
        { K_Pi, -3.1f, 2.7f },
    };
    Shape      dress;
    const auto at = [](float facing, float along, float height) {
        const Vec3f out = Around(facing);
        // A wall that looks towards +x stands at x = -HalfYard, hence the minus. The absolute
        // values make along count towards +x or +z, whichever way the wall looks.
        return out * -HalfYard + Vec3f{ std::abs(out.z), 0, std::abs(out.x) } * along + K_UpAxis * height;
    };
    dress.Use("OLD_PLASTER");
    // Every second coat is mirrored, so that the one picture is less easily recognised.
    for (bool isMirrored = false; const auto& [facing, along, width] : coats) {
        AddPatch(dress, at(facing, along, WallHeight / 2), facing, { width, WallHeight }, isMirrored);
        isMirrored = !isMirrored;
    }
    // Four to one, like the picture of 1024 by 256, so the letters aren't stretched. Around 0.7 it
    // reaches from -0.05 to 1.45, clear of the coat that begins at 1.6.
    constexpr Vec2f sign{ 1.5f, 0.375f };
    AddPatch(dress.Use("OLD_SIGN"), at(QuarterTurn, 0.7f, 0.46f), QuarterTurn, sign);
    BuildInPlace(yard, Unsolid(dress));
}
