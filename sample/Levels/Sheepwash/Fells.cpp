/*
 * Paints the far country around the moor into one picture, and sets walls and an inn upon it. Both
 * steps ask the same country for its heights and haze, so what stands there fits what is painted.
 * Near the moor the painting gives way to the land's own colours, so that no hard edge shows.
 */
#include "Levels/Sheepwash/Fells.h"

#include "Craft/Noise.h"
#include "Craft/Scenery.h"
#include "Levels/FarInn.h"
#include "Levels/Sheepwash/SheepwashPlan.h"
#include "Pieces/Country.h"
#include "Pieces/Ground.h"

namespace sheepwash {

namespace {

const Country& GetCountry()
{
    // Made at the first call and then kept. Height and noise together make it wild: at height 10,
    // a patch of 0.5 gives (10 + 4.5 - 5.5) / 10 = 0.9.
    static const Country country{ .Height   = GetHeightOfMesh(GetLand()),
                                  .Wildness = [](float x,
                                                 float z) { return (GetLand().Height(x, z) + 9 * Patches(x, z, 14, 97) - 5.5f) / 10; },
                                  .ToSun     = { 0.68f, 0.5f, -0.2f },
                                  .Haze      = { 0.52f, 0.46f, 0.52f },
                                  .Middle    = { 4, 12 },
                                  .HazeReach = { 14, 90 },
                                  .FieldSize = 5,
                                  .HasWalls  = true };
    return country;
}

/// Light and shade on what grows there.
float GetTussocks(float x, float z)
{
    // The 0.5 and the 2 cancel out: it is 0.7 plus the product of both noises, so 0.7 is the shade
    // between the tussocks.
    return 0.7f + 0.5f * Smooth(0.35f, 0.62f, Patches(x, z, 0.3f, 99)) * Patches(x, z, 1.2f, 96) * 2;
}

}  // namespace

void AddFells(Level& level)
{
    constexpr int   size  = 2048;
    constexpr float blend = 3, turf = 0.72f;  // as bright as its picture

    const auto place = [](float u, float v) {
        return Vec2f{ std::lerp(FellsRoom.Min.x, FellsRoom.Max.x, u), std::lerp(FellsRoom.Min.z, FellsRoom.Max.z, v) };
    };
    writer::Bitmap picture = PaintCountry(GetCountry(), size, size, place);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            // Taken at the pixel's middle, hence the half. The y of this point is the world's z.
            const Vec2f at  = place((static_cast<float>(x) + 0.5f) / size, (static_cast<float>(y) + 0.5f) / size);
            // Noise shifts the seam, so it doesn't run as a straight line.
            const float out = GetWayOut(at.x, at.y);
            if (out < FellsFrom + blend && out > FellsFrom - 1)  // where the turf begins that he walks on
                picture.At(x, y) =
                    Vec4f::FromVec3(Mix(GetLand().Color(at.x, at.y) * (turf * GetTussocks(at.x, at.y)), picture.At(x, y).ToVec3(),
                                        Smooth(FellsFrom, FellsFrom + blend, out + Patches(at.x, at.y, 1, 98) - 0.5f)));
        }
    AddPainted(level, "FELLS", picture, { .CollisionWord = SurfaceOf(FloorKind::Grass) });
}

void PutFellWalls(Level& level)
{
    constexpr float edge = 3, near = 7;
    constexpr float innZ = 56;  // over the shepherd's gate, the slide and the gate to the beck

    AddCountryMaterials(level);
    PutOnCountry(level, GetCountry(), 60, [](float x, float z) {
        return GetWayOut(x, z) > near && x > FellsRoom.Min.x + edge && x < FellsRoom.Max.x - edge && z > FellsRoom.Min.z + edge
            && z < FellsRoom.Max.z - edge;
    });
    PutFarInn(level, { 0, GetCountry().Height(0, innZ), innZ }, 0, 7.5f, GetCountry().Haze);
}

}  // namespace sheepwash
