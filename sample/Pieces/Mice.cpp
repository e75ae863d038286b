/*
 * Sets up a mouse that runs from one hole to another when its event box is entered. PutMouse
 * builds a hole at both ends of the way, lengthens the way into the walls, and turns its corners
 * into timed keys with stops and squeaks. The finished run is bound to the mouse and handed to the
 * event.
 */
#include "Pieces/Mice.h"

#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Synth.h"
#include "Pieces/Larder.h"
#include "Pieces/Waypoints.h"

namespace {

/// In a wall that looks along z, lined with straw.
Shape MakeHole()
{
    constexpr Vec3f edge{ 0.16f, 0.1f, 0.05f }, darkness{ 0.015f, 0.01f, 0.008f }, straw{ 0.9f, 0.7f, 0.34f };
    constexpr Vec3f half{ 0.05f, 0.075f, 0.018f };
    constexpr int   stalks = 22;

    Shape hole = Painted(edge).Ball({}, half, 16);
    // Its front reaches 0.006 + 0.018 = 0.024, past the edge's 0.018, so the dark shows and the
    // edge is left as a rim around it.
    hole.Tint(darkness, 1).Ball({ 0.004f, -0.006f, 0.006f }, { 0.04f, 0.063f, 0.018f }, 16);
    // One stalk to each of 22 equal slices of the upper half, from 0 to pi; the roll shifts it
    // within its slice. It leans up to 1.4 radians to either side of straight outwards.
    for (int i = 0; i < stalks; ++i) {
        const auto  roll  = [&](int which) { return Random(i, which, 5); };
        const float angle = K_Pi * (static_cast<float>(i) + roll(0)) / stalks, lean = angle + 2.8f * roll(1) - 1.4f;
        const Vec3f root{ half.x * std::cos(angle), half.y * std::sin(angle), 0.012f + 0.01f * roll(2) };
        const Vec3f along = Vec3f{ std::cos(lean), std::sin(lean), 0.3f * roll(3) } * (0.014f + 0.016f * roll(4));
        hole.Tint(straw * (0.7f + 0.3f * roll(5)), 1).Beam(root - along * 0.5f, root + along, 0.0022f);
    }
    return Unsolid(hole);
}

}  // namespace

Shape MakeMouse()
{
    constexpr Vec3f fur{ 0.45f, 0.38f, 0.33f }, skin{ 0.9f, 0.6f, 0.58f }, black{ 0.02f, 0.02f, 0.02f }, cheese{ 1, 0.8f, 0.2f };

    Shape mouse = Painted(fur);
    mouse.Ball({ 0, 0.03f, 0 }, { 0.027f, 0.028f, 0.042f }).Ball({ 0, 0.04f, 0.044f }, { 0.019f, 0.019f, 0.027f });
    for (const float side : { -1.0f, 1.0f }) {
        mouse.Tint(skin, 1).Ball({ 0.018f * side, 0.062f, 0.033f }, { 0.015f, 0.016f, 0.005f });
        mouse.Tint(black, 1).Ball({ 0.013f * side, 0.047f, 0.06f }, { 0.004f, 0.005f, 0.004f }, 6);
    }
    mouse.Tint(skin, 1).Beam({ 0, 0.02f, -0.035f }, { 0.01f, 0.012f, -0.12f }, 0.003f);
    // The head ends at 0.044 + 0.027 = 0.071 and the cheese begins at 0.067, so it touches the
    // nose.
    return Unsolid(mouse.Tint(cheese, 1).Ball({ 0, 0.033f, 0.078f }, { 0.014f, 0.012f, 0.011f }, 6));
}

// The way needs at least two points, and the two at either end must differ, since their difference
// gives a direction. It is taken by value because it is lengthened here.
Spot PutMouse(Spot in, const Vec3f& place, const Vec3f& size, std::vector<Vec3f> way, int stops, float deep)
{
    constexpr float pace = 1.6f, looks = 0.6f;  // units a second, and seconds

    Level& level = in.GetLevel();
    if (level.IsFirst("MOUSE_SQUEAKS"))
        writer::AddSound(
            level.File, "MOUSE_SQUEAKS",
            Synth().Tone(0.07f, 2300, 3300, 0.25f).At(0.1f).Tone(0.05f, 2700, 3500, 0.2f).At(0.2f).Tone(0.09f, 3300, 2400, 0.2f).Once());

    // Each hole faces the point next to it. This must come before the way is lengthened, while its
    // ends still lie on the walls.
    for (const auto& [hole, out] : { std::pair{ way.front(), way[1] }, { way.back(), way[way.size() - 2] } })
        in.Build(MakeHole(), hole, HeadingOf(out - hole));
    way.insert(way.begin(), way.front() + Vec3f(way[0] - way[1]).Normalize() * deep);
    way.push_back(way.back() + Vec3f(way.back() - way[way.size() - 2]).Normalize() * deep);

    writer::AnimFrame run{ .AutoStart = false, .PlaysOnce = true };
    float             time = 0;
    int               stop = 1;
    for (size_t corner = 0; corner < way.size(); ++corner) {
        // From the corner before to the corner after, so the heading at a bend lies between both
        // stretches. At the ends the corner itself stands in for the missing neighbour.
        const Vec3f along   = way[std::min(corner + 1, way.size() - 1)] - way[corner > 0 ? corner - 1 : 0];
        const Quat  heading = TurnedTo(HeadingOf(along));
        time += corner > 0 ? Vec3f::Distance(way[corner], way[corner - 1]) / pace : 0;
        run.Position.push_back({ time, way[corner] });
        run.Rotation.push_back({ time, heading });
        // Whole-number division spreads the stops: four given points make six corners, so one stop
        // falls on corner 3, and two on 2 and 4. Keep the stops fewer than the corners, or two
        // would share one.
        if (stop <= stops && corner == way.size() * stop / (stops + 1)) {
            ++stop;
            run.Messages.push_back(SoundKey(time, "MOUSE_SQUEAKS"));
            const Quat towardsHim = TurnedTo(HeadingOf(place - way[corner]));
            // A tenth of a second to turn to the middle of the box, and as much to turn back. The
            // second position key holds the mouse still meanwhile, and everything later shifts by
            // the pause.
            run.Rotation.push_back({ time + 0.1f, towardsHim });
            run.Rotation.push_back({ time + looks - 0.1f, towardsHim });
            time += looks;
            run.Position.push_back({ time, way[corner] });
            run.Rotation.push_back({ time, heading });
        }
    }
    run.Duration     = time;
    // Stands where the run's first key is, deep in the wall, so it doesn't jump when the run
    // starts.
    const Spot mouse = in.Build(MakeMouse(), way.front()).Named("MOUSE");
    PutEvent(in, place, size, 0, { mouse.Animate(run) }).Define("ALWAYS_ACTIVE");
    return mouse;
}
