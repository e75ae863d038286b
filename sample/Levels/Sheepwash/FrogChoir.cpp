// In the wash pool. Whoever leaps off a lily pad there doesn't leap alone.

#include "Levels/Sheepwash/Sheepwash.h"

#include "Craft/Bearings.h"
#include "Craft/Synth.h"
#include "Levels/Sheepwash/SheepwashPlan.h"
#include "Pieces/Leaps.h"
#include "Pieces/Pickups.h"
#include "Pieces/Springs.h"
#include "Pieces/Waypoints.h"

namespace sheepwash {
namespace {

constexpr Vec3f UnderWater{ 0, -0.3f, 0 };

/// Of a chord, from the lowest voice to the highest.
constexpr int Keys[] = { 60, 64, 67, 72 };
static_assert(std::size(Keys) == std::size(PoolPads));

std::string GetNote(size_t voice)
{
    return "FROG_NOTE" + std::to_string(voice + 1);
}

/// As large as those that race: one sees it beside him, from above.
Shape MakeSinger()
{
    constexpr float size = 1.5f;

    Shape frog = MakeLittleFrog();
    for (writer::MeshVertex& vertex : frog.Mesh.Vertices)
        vertex.Position *= size;
    return frog;
}

void AddNotes(Level& level)
{
    for (size_t voice = 0; voice < std::size(Keys); ++voice) {
        const float pitch = PitchOf(Keys[voice]);
        writer::AddSound(
            level.File, GetNote(voice),
            Synth().Tone(0.09f, 0.9f * pitch, pitch, 0.4f, 0.7f).At(0.1f).Tone(0.55f, pitch, 0.98f * pitch, 0.45f, 0.5f).Once());
    }
    writer::AddSound(level.File, "FROG_PLOP", Synth().Hiss(0.25f, 1900, 600, 0.3f).At(0.05f).Tone(0.1f, 300, 750, 0.3f).Once());
    writer::AddSound(level.File, "FROG_BOING", Synth().Tone(0.35f, 200, 760, 0.4f, 0.35f).At(0.1f).Tone(0.3f, 620, 500, 0.12f).Once());
}

/// Out of the water beside a pad, as high as who is thrown there, and in again. Answers what lets it.
std::string PutSinger(Level& level, const Vec3f& pad, float heading, size_t voice)
{
    constexpr float away = 0.36f, drifts = 0.05f, height = 1.1f, time = 0.95f;
    constexpr float thrown = 0.12f, apart = 0.07f;  // seconds

    const Vec3f       from = pad + Around(heading, away) + UnderWater, to = from + Around(heading, drifts);
    const Spot        frog = level.Build(MakeSinger(), from).Named("SINGING_FROG");
    writer::AnimFrame leap =
        Hop(from, { { to, height, time, 1, thrown + apart * static_cast<float>(voice), GetNote(voice), "FROG_PLOP" } });
    leap.NeverAgain = false;
    return frog.Animate(leap);
}

/// It sits on the pool's rim, and shows what the first pad is for to who comes from the slide.
void PutLeader(Level& level, const Vec3f& pad)
{
    constexpr Vec3f onPad{ 0, 0.04f, 0 }, seat{ -0.83f, Bottom + 0.015f, 27.64f };
    constexpr float hop = 0.2f, high = 0.95f;

    const Spot        frog = level.Build(MakeSinger(), seat, K_Pi).Named("SINGING_FROG");
    writer::AnimFrame show = Hop(seat, { { pad + onPad, hop, 0.45f, 0, 0.2f, GetNote(0), "FROG_BOING" },
                                         { pad + onPad, high, 0.95f, 2, 0, GetNote(3), "FROG_BOING" },
                                         { seat, hop, 0.5f, 0, 0, "", "" } });
    show.NeverAgain        = false;
    PutEvent(level, { -0.4f, Bottom, 26.2f }, { 3.4f, 1, 1.2f }, 0, { frog.Animate(show) }).Define("ALWAYS_ACTIVE");
}

}  // namespace

void PutFrogChoir(Level& level)
{
    constexpr float thrown = 0.93f;  // so high
    constexpr float apart  = 0.85f;  // radians: between them and the stones there is water

    AddNotes(level);
    size_t voices = 0;
    for (const auto& [x, z] : PoolPads) {
        const Vec3f pad{ x, Pool.Max.y, z };
        const float corner = HeadingOf(pad - Pool.GetCentre());
        ++voices;  // from pad to pad one more joins in
        std::vector<std::string> choir;
        for (size_t voice = 0; voice < voices; ++voice)
            choir.push_back(
                PutSinger(level, pad, corner + apart * (static_cast<float>(voice) - static_cast<float>(voices - 1) / 2), voice));
        PutLilyPad(level, pad, 5 * x, choir);
    }
    // For who holds on from the third one to the last.
    const Vec2f &third = PoolPads[2], &last = PoolPads[3];
    PutGoldenPlum(level, { (third.x + last.x) / 2, Pool.Max.y + thrown, (third.y + last.y) / 2 });
    PutLeader(level, { PoolPads[0].x, Pool.Max.y, PoolPads[0].y });
}

}  // namespace sheepwash
