/*
 * Puts heaps of soil on the lawn, and in some of them a cub that peeps out when somebody comes
 * near. Everything placed here shows only while the given condition holds. The plain holes come
 * first; then each hole of the family gets a heap, a hidden cub, an event that starts its motion,
 * and an answer to being struck.
 */
#include "Levels/Yard/Burrows.h"

#include "Cast/Beasts/Moor.h"
#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Synth.h"
#include "Levels/Yard/YardPlan.h"
#include "Pieces/Guidance.h"
#include "Pieces/Struck.h"
#include "Pieces/Waypoints.h"

#include <span>

namespace {

/// Loose soil over a hole in the lawn, thrown up from below: whoever runs over it sinks in a little.
Shape MakeBurrow()
{
    constexpr float rim = 0.15f, mouth = 0.5f, heap = 0.05f, dip = 0.035f, sunk = -0.01f;  // the second: a share of the first

    // From the middle at v = 0 to the edge at v = 1: the height goes from 0.035 up to 0.05 at half
    // way, then down to -0.01, so that the edge lies below the lawn. The waves go round a whole
    // number of times, 3 and 7, which closes the seam where u = 1 meets u = 0.
    const auto at = [](float u, float v) {
        const float around = 2 * K_Pi * u, reach = rim * v * (1 + 0.08f * std::sin(3 * around) + 0.05f * std::sin(7 * around));
        const float height = v < mouth ? std::lerp(dip, heap, Smooth(0, mouth, v)) : std::lerp(heap, sunk, Smooth(mouth, 1, v));
        return Vec3f{ -reach * std::sin(around), height, reach * std::cos(around) };
    };
    // The damp soil in its middle, of a picture without ragged edges: those let the lawn through.
    constexpr float repeat = 0.35f, above = 0.003f;
    Shape           burrow;
    // It reaches a little past the crest, to 0.6, and lies 0.003 higher: at the same height the
    // two sheets would flicker through each other.
    burrow.Use("MUD").Tint({ 0.3f, 0.2f, 0.13f }, 0.5f).Sheet(20, 4, { 1, 1 }, [&](float u, float v) {
        return at(u, v * (mouth + 0.1f)) + K_UpAxis * above;
    });
    // Must come before the next sheet, as it goes over all vertices there are so far. A vertex at
    // x = 0.07 gets 0.2.
    for (writer::MeshVertex& vertex : burrow.Mesh.Vertices)
        vertex.Uv = Vec2f{ vertex.Position.x, -vertex.Position.z } / repeat;
    burrow.Use("EARTH").Tint({ 0.45f, 0.31f, 0.2f }, 0.7f).Sheet(20, 8, { 1, 1 }, at);
    return Unsolid(burrow);
}

/// It sits upright, with its tail down there.
Quat LookOut(float heading)
{
    constexpr float upright = 0.65f;

    return TurnedTo(heading) * Quat::SetAxisAngle(-upright, { 1, 0, 0 });
}

/// Up out of its hole; there it hops, looks round, and is gone again.
writer::AnimFrame PeepOut(const Vec3f& hides, float heading, int hops)
{
    constexpr float out = 0.13f, hop = 0.035f, rises = 0.18f, beat = 0.3f, looks = 0.5f;  // the last in radians

    const Vec3f       top  = hides + K_UpAxis * out;
    // Runs along as the keys are added. Four hops end at 0.18 + 4 * 0.3 = 1.38, and the cub is
    // down again at 1.56.
    float             time = rises;
    writer::AnimFrame peep{ .Position  = { { 0, hides }, { time, top } },
                            .Rotation  = { { 0, LookOut(heading) } },
                            .Messages  = { SoundKey(0, "CUB_CHEERS") },
                            .AutoStart = false,
                            .PlaysOnce = true };
    for (int i = 0; i < hops; ++i) {
        peep.Position.push_back({ time + beat / 2, top + K_UpAxis * hop });
        peep.Position.push_back({ time + beat, top });
        peep.Rotation.push_back({ time + beat / 2, LookOut(heading + (i % 2 == 0 ? looks : -looks)) });
        time += beat;
    }
    // It looks ahead again by its last landing, before it sinks. The motion ends where it began,
    // so it can be played again without a jump.
    peep.Rotation.push_back({ time, LookOut(heading) });
    peep.Position.push_back({ time + rises, hides });
    peep.Duration = time + rises;
    return peep;
}

}  // namespace

void PutBurrows(Level& yard, const std::string& runs)
{
    // More than the 0.13 it rises: even at the top of a hop the cub's origin stays 0.035 below the
    // ground, and only its raised front looks out.
    constexpr float hidden = 0.2f;  // below the ground
    constexpr Vec3f near{ 2.5f, 0.6f, 2.5f };

    for (const std::span<const Vec2f> holes : { std::span<const Vec2f>(StoatsWay), std::span<const Vec2f>(StoatsHoles) })
        for (const auto& [x, z] : holes)
            ShowWhile(yard.Build(MakeBurrow(), OnGround(x, z)), runs);

    yard.AddFigure("STOAT_CUB", MakeStoat().Body);
    writer::AddSound(
        yard.File, "CUB_CHEERS",
        Synth().Tone(0.08f, 1500, 2300, 0.3f).At(0.13f).Tone(0.08f, 1700, 2500, 0.3f).At(0.3f).Tone(0.2f, 1500, 2700, 0.3f).Once());
    const Answer squeals{
        Synth().Tone(0.09f, 2600, 1500, 0.4f).At(0.12f).Tone(0.14f, 2300, 1200, 0.35f).At(0.1f).Hiss(0.2f, 900, 300, 0.3f),
        { .Looks    = Spray::Look::Chip,
          .Color    = { 0.35f, 0.24f, 0.14f },
          .Count    = 16,
          .Size     = 0.018f,
          .Speed    = 1.1f,
          .Spread   = 0.6f,
          .Lifetime = 0.7f,
          .Gravity  = 3 }
    };
    // Each cub hops once more than the one before, so that those started together fall out of
    // step: the first is done after 1.56 seconds, the second after 1.86.
    for (int hops = 4; const auto& [x, z] : StoatsFamily) {
        const Vec3f hole    = OnGround(x, z);
        const float heading = HeadingOf(OnGround(0, z - 2) - hole);  // to who comes from the gate
        const Vec3f hides   = hole - K_UpAxis * hidden;
        ShowWhile(yard.Build(MakeBurrow(), hole), runs);
        const Spot cub = ShowWhile(yard.Put("STOAT_CUB", hides, heading), runs);
        ShowWhile(PutEvent(yard, hole, near, 0, { cub.Animate(PeepOut(hides, heading, hops++)) }).Define("ALWAYS_ACTIVE"), runs);
        ShowWhile(PutStruck(yard, "BURROW", hole, { 0.3f, 0.25f, 0.3f }, squeals), runs);
    }
}
