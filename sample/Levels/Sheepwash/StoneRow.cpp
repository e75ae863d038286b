// Beside the way to the slide. Whoever touches one of these stones topples all that stand behind it, up to a sheep that thinks of nothing.

#include "Levels/Sheepwash/Sheepwash.h"

#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Synth.h"
#include "Levels/Sheepwash/SheepwashPlan.h"
#include "Pieces/Flocks.h"
#include "Pieces/Leaps.h"
#include "Pieces/Rocks.h"
#include "Pieces/Waypoints.h"

namespace sheepwash {
namespace {

/// A jig, one note from each stone.
constexpr int Jig[] = { 67, 71, 74, 79, 74, 71, 72, 76, 79, 76, 72, 76, 74, 78, 81, 78, 74, 72, 71, 74, 69, 72, 66, 69 };

constexpr Vec3f HalfStone{ 0.05f, 0.085f, 0.017f };
constexpr float Apart = 0.14f;
constexpr float Beat  = 0.1f;  ///< seconds from one to the next: whoever runs beside them sees the sheep leap

constexpr float From = -8.7f;  ///< z

/// It begins on the path, where whoever sets off brushes against it, and winds, so that one sees them all from there.
Vec3f OnRow(float z)
{
    constexpr float aside = 0.42f, length = 1.2f;

    return GetLand().On(-0.5f - 0.14f * Wave((z - From) / 2.2f) + aside * Smooth(length, 0, z - From), z);
}

Shape MakeStone(uint32_t seed)
{
    constexpr float buried = 0.01f;

    Shape stone;
    AddRock(stone, { 0, HalfStone.y - buried, 0 }, HalfStone, 0.85f, seed, 0.4f);
    return Unsolid(stone);
}

/// Onto the one behind it, which falls, too. After a while it stands up again by itself.
writer::AnimFrame Topple(const Quat& stands, const std::string& sound, float flat, const std::string& next)
{
    constexpr int   steps = 8;
    constexpr float falls = 0.17f, lies = 7, rises = 0.9f;

    writer::AnimFrame topple{ .Duration = lies + rises, .Messages = { SoundKey(0, sound) }, .AutoStart = false, .PlaysOnce = true };
    const auto        lean = [&](float time, float share) {
        topple.Rotation.push_back({ time, stands * Quat::SetAxisAngle(flat * share, { 1, 0, 0 }) });
    };
    for (int step = 0; step <= steps; ++step) {
        const float share = static_cast<float>(step) / steps;
        lean(falls * share, share * share);
    }
    for (int step = 0; step <= steps; ++step) {
        const float share = static_cast<float>(step) / steps;
        lean(lies + rises * share, 1 - Ease(0, 1, share));
    }
    topple.Links.push_back({ Beat, next });
    return topple;
}

}  // namespace

bool IsInStoneRow(float x, float z)
{
    constexpr float room = 0.15f, length = Apart * std::size(Jig);

    return z > From - room && z < From + length + room && std::abs(x - OnRow(z).x) < room;
}

void PutStoneRow(Level& level)
{
    constexpr float ontoNext = 1.1f, step = 0.01f;  // the first in radians
    constexpr float leap = 0.65f, time = 1.1f;

    for (const int key : Jig)
        if (const std::string note = "STONE_NOTE" + std::to_string(key); level.IsFirst(note))
            writer::AddSound(level.File, note, Synth().Hiss(0.04f, 2600, 1500, 0.3f).Bell(0.5f, PitchOf(key), 0.5f).Once());
    writer::AddSound(level.File, "SHEEP_LEAPS", Synth().Tone(0.5f, 260, 900, 0.3f, 0.4f).At(0.1f).Tone(0.9f, 430, 380, 0.5f, 0.9f).Once());

    std::vector<Vec3f> row{ OnRow(From) };
    for (float z = From; row.size() <= std::size(Jig); z += step)
        if (const Vec3f place = OnRow(z); Vec3f::Distance(place, row.back()) >= Apart)
            row.push_back(place);

    // The last place is the sheep's.
    const Vec3f ahead = Vec3f(row.back() - row[row.size() - 2]).Normalize(), sheep = row.back() + ahead * 0.12f;
    const float heading = HeadingOf(ahead);
    std::string next    = [&] {
        writer::AnimFrame somersault = Hop(sheep, { { sheep + ahead * 0.001f, leap, time, 1, 0, "SHEEP_LEAPS" } });
        somersault.NeverAgain        = false;
        return PutSheep(level, sheep, heading).Named("STARTLED_SHEEP").Animate(somersault);
    }();
    for (size_t i = std::size(Jig); i-- > 0;) {
        const float towards = HeadingOf(row[i + 1] - row[i]);
        const Spot  stone   = level.Build(MakeStone(static_cast<uint32_t>(i)), row[i], towards).Named("TOPPLING_STONE");
        next                = stone.Animate(Topple(TurnedTo(towards), "STONE_NOTE" + std::to_string(Jig[i]), ontoNext, next));
        PutEvent(level, row[i], { 0.24f, 0.3f, 0.24f }, 0, { next }).Define("ALWAYS_ACTIVE");
    }
}

}  // namespace sheepwash
