#include "Pieces/Rides.h"

#include "Agents/Messages.h"
#include "Cast/Critters/Wisp.h"
#include "Cast/Gander/Gander.h"
#include "Collision/SurfaceFlag.h"
#include "Craft/Bearings.h"
#include "Craft/Pictures.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Pieces/Beck.h"
#include "Pieces/Ground.h"
#include "Pieces/Guidance.h"
#include "Pieces/Pickups.h"
#include "Pieces/Slides.h"
#include "Pieces/Waypoints.h"
#include "Vocabulary/Sounds.h"
#include "Writer/Rtc.h"

#include <limits>

namespace {

constexpr float GoalWidth   = 1.6f;
constexpr float AcrossBeck  = 2 * (BeckLine::HalfWidth + 0.22f);  ///< its flags stand on the banks, where no raft runs into them
constexpr float StaysBright = 0.9f;                               ///< so far beyond them a ride ends: he is seen to cross the line
constexpr Vec3f WispHeight{ 0, 0.25f, 0 };
constexpr Vec3f WispColor{ 0.6f, 1, 0.8f }, Brass{ 1, 0.78f, 0.25f }, White{ 0.97f, 0.96f, 0.92f };

Places Moved(Places way, const Vec3f& by)
{
    for (Vec3f& point : way)
        point += by;
    return way;
}

Vec3f Direction(const Vec3f& from, const Vec3f& to)
{
    return (to - from).Normalize();
}

/// A flag to each side of a way.
std::vector<Spot> PutFlagPair(Spot in, const Vec3f& place, const Vec3f& direction, float width, const Vec3f& color = GoalColor)
{
    const Vec3f side = K_UpAxis.Cross(direction) * (width / 2);
    return { PutFlag(in, place + side, color), PutFlag(in, place - side, color) };
}

/// They are waved at who comes near the line between them.
void WaveAtFinish(Spot in, const std::vector<Spot>& flags, float width)
{
    constexpr int   swings = 10;
    constexpr float swing = 0.22f, angle = 0.4f, near = 1.6f;

    writer::AnimFrame wave{ .Duration = swing * swings, .AutoStart = false, .PlaysOnce = true };
    for (int i = 0; i <= swings; ++i) {
        const float lean = i == 0 || i == swings ? 0 : i % 2 ? angle : -angle;
        wave.Rotation.push_back({ swing * static_cast<float>(i), Quat::SetAxisAngle(lean, K_ForwardAxis) });
    }
    std::vector<std::string> anims;
    for (const Spot& flag : flags)
        anims.push_back(flag.Animate(wave));
    PutEvent(in, K_ForwardAxis * (-near / 2), { width, width, near }, 0, anims).Define("ALWAYS_ACTIVE");
}

/// With a start point, and a goal that begins at the way's very end. The way counts from the mission.
Spot PutEnds(Spot mission, const Places& way, float width)
{
    constexpr float girth = 0.12f;  // what he touches it with, all around

    PutStartPoint(mission, way[0], way[1]);
    const float                   half = width / 2 - girth, heading = HeadingOf(way.back() - way[way.size() - 2]);
    const writer::CollisionVolume behindLine{ .Boxes = { { { 0, width / 2, half + girth }, { half, width / 2, half } } },
                                              .Id    = "EndMissionVolumeAgent_G" };
    return mission.PutVolume(behindLine, way.back() - K_UpAxis * (width / 4), heading).Named("GOAL");
}

/// A ride on the water ends a little beyond two flags on the banks.
void PutEndsOfRide(Spot mission, const Places& way)
{
    const Spot goal = PutEnds(mission, way, AcrossBeck);
    WaveAtFinish(goal, PutFlagPair(goal, K_UpAxis * (AcrossBeck / 4) - K_ForwardAxis * StaysBright, K_ForwardAxis, AcrossBeck), AcrossBeck);
}

/// On a raft his keys do other things.
std::string GetRaftDefines()
{
    return "DONTASKFORSAVE;KEYS " + std::to_string(MissionText::RaftKeys);
}

Spot PutWisp(Spot in, const Vec3f& place)
{
    Level&      level = in.GetLevel();
    const Spray sparks{ .Color = WispColor, .Count = 40, .Size = 0.06f, .Growth = 0.1f, .Speed = 0.08f, .Spread = K_Pi, .Lifetime = 0.9f };
    if (level.IsFirst("GUIDING_WISP")) {
        level.AddFigure("GUIDING_WISP", MakeWisp(), { .CastsShadow = false });
        OfferEffect(level, "FX_DORPIPE", { sparks.Steady(level) });
    }
    return in.Put("GUIDING_WISP", place);
}

Spot PutClock(Spot in, const Vec3f& place)
{
    if (Level& level = in.GetLevel(); level.IsFirst("IT_TIMER")) {
        Shape clock;
        clock.Use("PAINT").Tint(Brass, 1).Ball({}, { 0.09f, 0.09f, 0.02f }, 18).Ball({ 0, 0.102f, 0 }, { 0.018f, 0.018f, 0.018f }, 8);
        clock.Tint(White, 1).Ball({}, { 0.07f, 0.07f, 0.026f }, 18);
        clock.Tint({}, 1).Box({ -0.004f, 0, -0.028f }, { 0.004f, 0.052f, 0.028f }).Box({ 0, -0.004f, -0.028f }, { 0.038f, 0.004f, 0.028f });
        AddPickup(level, "IT_TIMER", clock, Brass,
                  Synth().Bell(0.15f, PitchOf(93)).At(0.15f).Bell(0.15f, PitchOf(88)).At(0.3f).Bell(0.6f, PitchOf(93)).Once());
    }
    return in.Put("IT_TIMER", place + K_UpAxis * 0.12f);
}

// ---- The gander ------------------------------------------------------------------------------------------------------

// Units a second, until the hero gets too far ahead: he can't outrun the gander without a dash now and then.
constexpr float GanderSpeed = 1.5f;
// Who has just come back to where a stage begins has about three seconds to look round: at first the gander has no room
// farther away, and puffs itself up before it sets off.
constexpr float FirstHeadStart = 1.9f, HeadStart = 2.8f;
constexpr float PuffingUp = 1.8f;  // seconds

constexpr float BenchHeight = 0.13f, BenchDepth = 0.38f;

/// Of benches that somebody has kicked over. Their seats slope away from who comes: he has to jump, and slides down behind.
Shape MakeBenches(float left, float right)
{
    constexpr float usualLength = 1.3f, height = BenchHeight, depth = BenchDepth, lean = 0.02f;

    const float count = std::round((left + right) / usualLength), half = (left + right) / count / 2;
    const Vec3f aside{ 1, 0, 0 }, foot{ 0, 0, -depth / 2 }, top{ 0, height, lean - depth / 2 }, back{ 0, 0, depth / 2 };
    Shape       benches;
    benches.Use("PLANKS", 0.4f).Tint({ 0.55f, 0.4f, 0.25f }, 0.45f);
    for (float middle = half - left; middle < right; middle += 2 * half) {
        const Vec3f low = aside * (middle - half), high = aside * (middle + half);
        benches.Quad(low + foot, low + top, high + top, high + foot).Quad(low + back, high + back, high + top, low + top);
        benches.Quad(high + foot, high + top, high + back, high + back).Quad(low + foot, low + back, low + top, low + top);
    }
    return benches;
}

/// Pennants along their upper edge, red and cream, which shine a little: they are seen from far away in the dark.
Shape MakeBenchPennants(float left, float right)
{
    constexpr float apart = 0.13f, cord = 0.012f, drop = 0.085f, front = -BenchDepth / 2 - 0.004f;
    constexpr Vec3f red{ 0.5f, 0.09f, 0.07f }, cream{ 0.5f, 0.48f, 0.5f };

    Shape       pennants;
    const float count = std::round((left + right) / apart);
    const auto  at = [&](float number, float down) { return Vec3f{ std::lerp(-left, right, number / count), BenchHeight - down, front }; };
    pennants.Use("GLOW").Tint(cream, 1).Quad(at(0, cord), at(0, 0), at(count, 0), at(count, cord));
    for (float number = 0; number < count; ++number) {
        const Vec3f tip = at(number + 0.5f, drop);
        pennants.Tint(std::fmod(number, 2) == 0 ? red : cream, 1).Quad(tip, at(number + 0.05f, cord), at(number + 0.95f, cord), tip);
    }
    return Unsolid(pennants);
}

/// In chalk across the way: a jump that begins on these lines leads over the benches, at a run and in a dash.
Shape MakeTakeOffLines(float left, float right)
{
    constexpr float stroke = 0.02f, above = 0.005f;
    constexpr int   lines = 4;

    Shape chalk;
    chalk.Use("GLOW").Tint({ 0.26f, 0.27f, 0.4f }, 1);
    for (int line = 0; line < lines; ++line) {
        const float from = -std::lerp(TakeOffFrom, TakeOffTo, static_cast<float>(line) / (lines - 1)), to = from + stroke;
        chalk.Quad({ -left, above, from }, { -left, above, to }, { right, above, to }, { right, above, from });
    }
    return Unsolid(chalk);
}

/// Too high for a jump.
Shape MakeCrates(float left, float right)
{
    constexpr float height = 0.27f, depth = 0.3f, batten = 0.012f;

    Shape      crates;
    const auto crate = [&](const Vec3f& foot, float width, float turn) {
        const Vec3f half{ width / 2, 0, depth / 2 };
        crates.At(foot, turn).Use("PLANKS", 0.35f).Tint({ 0.75f, 0.6f, 0.4f }, 0.4f).Box(half * -1, half + K_UpAxis * height);
        crates.Use("TIMBER", 0.4f).Tint({ 0.3f, 0.2f, 0.12f }, 0.5f);
        for (const float side : { -1.0f, 1.0f })
            for (const float y : { batten, height - batten })
                crates.Beam({ -half.x, y, side * half.z }, { half.x, y, side * half.z }, batten);
    };
    const float middle = (right - left) / 2, width = (left + right) / 2;
    crate({ middle - width / 2, 0, 0 }, width - 0.02f, 0.05f);
    crate({ middle + width / 2, 0, 0.02f }, width - 0.02f, -0.08f);
    crate({ middle, height, 0 }, width, 0.2f);
    return crates;
}

constexpr Vec3f DarkOak{ 0.32f, 0.22f, 0.14f };

/// Boards of dark oak between two short posts.
Shape MakeHoarding(float half, float foot, float height)
{
    constexpr float thick = 0.018f, gap = 0.006f;
    constexpr int   boards = 3;

    Shape       hoarding;
    const float board = (height - foot) / boards;
    hoarding.Use("PLANKS", 0.5f).Tint(DarkOak, 0.6f);
    for (int number = 0; number < boards; ++number) {
        const float low = foot + board * static_cast<float>(number);
        hoarding.Box({ -thick, low + gap, -half }, { thick, low + board, half });
    }
    for (const float post : { -half, half })
        hoarding.Use("TIMBER", 0.4f).Tint(DarkOak, 0.5f).Beam({ 0, 0, post }, { 0, height + 0.03f, post }, 0.028f);
    return hoarding;
}

/// With a blanket over it, which somebody has hung out to air.
Shape MakeBoard(float half)
{
    constexpr float height = 0.33f, foot = 0.1f, off = 0.026f, hangs = 0.13f, sag = 0.05f, over = 0.004f;

    Shape board = MakeHoarding(half, foot, height);
    // From its edge on one side over the top to the edge on the other.
    const auto blanket = [=](float u, float v) {
        const float along = (2 * u - 1) * 0.82f, drop = hangs + sag * (1 - along * along) + 0.012f * std::sin(9 * u);
        const float down = std::max(std::abs(2 * v - 1) - 0.1f, 0.0f) / 0.9f * drop;
        return Vec3f{ off * K_Clamp(10 * (2 * v - 1), -1, 1), height + over - down, along * half };
    };
    return board.Use("CLOTH", 0.3f)
        .Tint(WaypointColor, 0.9f)
        .Sheet(8, 10, { 4 * half, 1 }, blanket)
        .Sheet(8, 10, { 4 * half, 1 }, [&](float u, float v) { return blanket(1 - u, v); });
}

/// With arrows in cream paint, and a paper lantern on each post. So low that one looks over it.
Shape MakeArrowBoard(float half)
{
    constexpr float foot = 0.06f, height = 0.34f, margin = 0.05f, apart = 0.5f, stroke = 0.014f;
    constexpr float outside = 0.033f;  // on the boards: through the gaps one would see what lies deeper
    constexpr float room    = 0.06f;   // for the eye
    constexpr float middle = (foot + height) / 2, tall = (height - foot) / 2 - margin;
    constexpr Vec3f cream{ 0.85f, 0.78f, 0.6f };

    Shape       board = MakeHoarding(half, foot, height);
    const float count = std::floor(2 * half / apart);
    board.Use("GLOW").Tint(cream, 1);
    for (float arrow = 0; arrow < count; ++arrow) {
        const float tip = (2 * arrow + 1 - count) * half / count + tall / 2;
        for (const float side : { -outside, outside })
            for (const float end : { -tall, tall })
                board.Beam({ side, middle + end, tip - tall }, { side, middle, tip }, stroke);
    }
    for (const float post : { -half, half })
        AddLampGlass(board.At({ 0, height + 0.03f, post }), 0.034f, 0.046f, 0.09f);
    board.Mesh.Boxes.push_back({ { { -room, 0, -half - room }, { room, height, half + room } }, SurfaceFlag::StopsCamera });
    return board.At({});
}

/// Around something that reaches so far ahead and back, and so far to either side. Whoever runs against it slides past, whatever sticks
/// out of it, and round its ends. Nobody jumps over it.
Spot PutFenderAround(Spot in, const Vec3f& place, float heading, float half, float girth, float nose)
{
    constexpr float unclimbable = 1.2f;

    Places outline;
    for (const auto& [x, z] : { Vec2f{ -girth, -half },
                                { -girth, half },
                                { 0, half + nose },
                                { girth, half },
                                { girth, -half },
                                { 0, -half - nose },
                                { -girth, -half } })
        outline.push_back(place + TurnedTo(heading).RotateVec3({ x, 0, z }));
    return PutFender(in, outline, unclimbable);
}

/// They are so short that the one right before the eye fades as a whole.
void PutBoards(Spot in, Shape (*makeBoard)(float half), const Hurdle& hurdle, float heading, const std::string& condition)
{
    constexpr float girth = 0.06f, nose = 0.12f;

    const float count = std::round(hurdle.Left + hurdle.Right), half = (hurdle.Left + hurdle.Right) / count / 2;
    for (float board = 0; board < count; ++board) {
        const Vec3f place  = hurdle.Place + Around(heading, (2 * board + 1) * half - hurdle.Left);
        const Spot  fender = ShowWhile(PutFenderAround(in, place, heading, half, girth, nose), condition);  // what is seen fades with it
        ShowWhile(fender.Build(Unsolid(makeBoard(half)), place, heading), condition);
    }
}

/// From their left end, where a wall holds them up.
void PutTopplingBenches(Spot mission, const Vec3f& place, float heading, float length)
{
    constexpr float upright = 1.42f, ahead = 1.9f, near = 0.4f, width = 3;

    const std::string running = "M_RUNNING " + mission->OwnName;
    if (Level& level = mission.GetLevel(); level.IsFirst("BENCHES_CRASH"))
        writer::AddSound(level.File, "BENCHES_CRASH",
                         Synth().Tone(0.2f, 150, 70, 0.8f).Hiss(0.12f, 1400, 500, 0.5f).At(0.12f).Tone(0.12f, 190, 90, 0.5f).Once());
    const Spot site    = mission.Mark("TOPPLING", place, heading);
    const Spot benches = ShowWhile(site.Build(MakeBenches(0, length), {}), running);
    benches->Rotation  = Quat::SetAxisAngle(upright, K_ForwardAxis);
    ShowWhile(benches.Build(MakeBenchPennants(0, length), {}), running);
    ShowWhile(site.Build(MakeTakeOffLines(0, length), {}), running);
    writer::AnimFrame fall{ .Duration = 0.85f, .Messages = { SoundKey(0.56f, "BENCHES_CRASH") }, .AutoStart = false, .PlaysOnce = true };
    for (const auto& [time, lean] :
         { Vec2f{ 0, upright }, { 0.15f, 1.33f }, { 0.35f, 0.9f }, { 0.55f, 0 }, { 0.68f, 0.07f }, { 0.85f, 0 } })
        fall.Rotation.push_back({ time, Quat::SetAxisAngle(lean, K_ForwardAxis) });
    ShowWhile(PutEvent(site, { length / 2, 0, -ahead }, { width, 1, near }, 0, { benches.Animate(fall) }).Define("ALWAYS_ACTIVE"), running);
}

Vec3f GetGanderStart(const Places& stage, float headStart)
{
    return stage[0] - Direction(stage[0], stage[1]) * headStart;
}

/// At which the way's nearest stretch ends.
size_t GetCornerAhead(const Vec3f& place, const Places& way)
{
    size_t nearest  = 1;
    float  shortest = std::numeric_limits<float>::max();
    for (size_t corner = 1; corner < way.size(); ++corner) {
        const float detour =
            Vec3f::Distance(way[corner - 1], place) + Vec3f::Distance(place, way[corner]) - Vec3f::Distance(way[corner - 1], way[corner]);
        if (detour < shortest) {
            shortest = detour;
            nearest  = corner;
        }
    }
    return nearest;
}

/// That of the same stretch.
float HeadingAt(const Vec3f& place, const Places& way)
{
    const size_t ahead = GetCornerAhead(place, way);
    return HeadingOf(way[ahead] - way[ahead - 1]);
}

/// How high the gander is at a place: it flutters over what lies in the way.
float GetFlutter(const Vec3f& at, const Places& hurdles)
{
    constexpr float reach = 0.55f, height = 0.3f;

    float flutter = 0;
    for (const Vec3f& hurdle : hurdles)
        flutter = std::max(flutter, height * Bump(0, reach, Vec3f::Distance(hurdle, at)));
    return flutter;
}

/// They fly ahead of the gander: who has it at his heels sees them all around him, though it is behind the eye.
void PutFeathers(Spot gander)
{
    constexpr Spray feathers{ .Looks    = Spray::Look::Leaf,
                              .Color    = White,
                              .Count    = 26,
                              .Size     = 0.035f,
                              .Speed    = 2.6f,
                              .Spread   = 0.35f,
                              .Lifetime = 0.7f,
                              .EndSpeed = 0.5f };
    OfferEffect(gander.GetLevel(), "FX_GANDER_FEATHERS", { feathers.Steady(gander.GetLevel()) });
    gander.Put("FX_GANDER_FEATHERS", { 0, 0.05f, 0 })->Rotation = Quat::SetAxisAngle(K_Pi / 2, { 1, 0, 0 });
}

/// Thrown far ahead by the lamps behind it: the head reaches for the heels of who is just out of its reach, and the wings close in from
/// both sides when it gains on him.
void PutShade(Spot gander)
{
    constexpr float height = 0.02f, wingspan = 1.9f, tail = 0.5f, bill = 2.6f;  // the last two ahead of it

    Level& level = gander.GetLevel();
    if (level.IsFirst("GANDER_SHADE")) {
        writer::Material shade = Cutout();
        shade.SecondColor      = {};
        shade.Flags |= FlagSet(MaterialFlag::FirstBlendLayer).ToWord();
        AddPainted(level, "GANDER_SHADE", PaintBirdShade(), shade);
    }
    gander.Build(Unsolid(Shape()
                             .Use("GANDER_SHADE")
                             .Sheet(1, 1, { 1, 1 },
                                    [](float u, float v) {
                                        return Vec3f{ wingspan * (v - 0.5f), height, std::lerp(tail, bill, u) };
                                    })),
                 {});
}

/// The cut-scene that leads the marker, and the gander with it, through a stage. Answers its name.
std::string AddPursuit(Level& level, const std::string& name, Spot pursuer, const Places& stage, const Places& hurdles, bool isFirst)
{
    constexpr float  stride = 0.25f, wingbeats = 0.9f;
    constexpr float  creeps         = 0.35f;  // already while it puffs itself up: the bar shows that it comes
    constexpr size_t stridesForHonk = 6;

    writer::Rtc::Actor marker{ .Name = "KILL", .MapName = pursuer->Name };
    Vec3f              at   = GetGanderStart(stage, isFirst ? FirstHeadStart : HeadStart);
    float              time = 0;
    if (isFirst) {
        marker.Messages.push_back(SoundKey(0.1f, name + "_HONK"));
        marker.Position.push_back({ 0, at });
        at += Direction(at, stage[0]) * creeps;
        time = PuffingUp + creeps / GanderSpeed;
    }
    for (const Vec3f& corner : stage) {
        for (; Vec3f::Distance(at, corner) > stride; time += stride / GanderSpeed) {
            if (marker.Position.size() % stridesForHonk == 0)
                marker.Messages.push_back(SoundKey(time + stride, name + "_HONK"));
            else  // it is behind the eye, and he hears how near
                marker.Messages.push_back(SoundKey(time + stride, name + "_WINGS", wingbeats));
            marker.Position.push_back({ time, at + K_UpAxis * GetFlutter(at, hurdles) });
            marker.Rotation.push_back({ time, Quat::SetAxisAngle(HeadingOf(corner - at), K_UpAxis) });
            at += Direction(at, corner) * stride;
        }
    }

    writer::BigFile& file = level.AddFile("RTC/" + name + ".DPC").File;
    writer::AddSound(file, name + "_HONK", MakeHonk());
    writer::AddSound(file, name + "_WINGS", MakeWingbeat());
    writer::AddRtc(file, "DB:>RTC>" + name + "_RTC.TRTC", { .Duration = time, .Cast = { marker } }).SetObjectName(name);
    level.Declare("AddRTC % " + name + " INGAMEACTIVPLAYER NONE");
    return name;
}

/// Across z: striped posts, a garland of pennants between them, and lamps on top, which are seen from far away in the dark.
Shape MakeGoalArch(float width)
{
    constexpr float radius = 0.035f, height = 1.2f, sag = 0.12f;
    constexpr int   stripes = 8, pennants = 9;

    Shape      arch;
    const auto cord = [=](float share) { return Vec3f{ width * (share - 0.5f), height - sag * 4 * share * (1 - share), 0 }; };
    for (const float side : { -0.5f, 0.5f }) {
        for (int stripe = 0; stripe < stripes; ++stripe)
            arch.Use("PAINT")
                .Tint(stripe % 2 ? White : GoalColor, 1)
                .At({ side * width, height * static_cast<float>(stripe) / stripes, 0 })
                .Cylinder(radius, radius, height / stripes);
        AddLampGlass(arch.Use("GLOW").At({ side * width, height, 0 }), 0.045f, 0.065f, 0.13f);
    }
    arch.At({}).Use("PAINT");
    for (int pennant = 0; pennant < pennants; ++pennant) {
        const float from = static_cast<float>(pennant) / pennants, to = static_cast<float>(pennant + 1) / pennants;
        const Vec3f left = cord(from), right = cord(to), tip = Vec3f::Lerp(left, right, 0.5f) - K_UpAxis * 0.2f;
        arch.Tint(White, 1).Beam(left, right, 0.006f).Tint(pennant % 2 ? White : GoalColor, 1);
        arch.Quad(left, right, tip, tip).Quad(right, left, tip, tip);
    }
    arch.Mesh.IsSolid = false;
    return arch;
}

/// On an earlier lap.
bool IsPassedBefore(const Places& way, size_t corner)
{
    constexpr float near = 0.01f;

    return std::any_of(way.begin(), way.begin() + static_cast<ptrdiff_t>(corner),
                       [&](const Vec3f& earlier) { return Vec3f::Distance(earlier, way[corner]) < near; });
}

/// An arch stands across the way's very end, as soon as that is next.
Spot PutFinish(Spot mission, const Places& way)
{
    constexpr float width = 1.3f, depth = 0.3f;

    const float heading = HeadingOf(way.back() - way[way.size() - 2]);
    const Spot  goal = mission.PutVolume("EndMissionVolumeAgent_G", way.back(), { 2 * GoalWidth, GoalWidth, depth }, heading).Named("GOAL");
    goal.Build(MakeGoalArch(width));
    return goal;
}

}  // namespace

void PutArrows(Spot mission, const Places& way)
{
    // Long, and drawn in one piece: from a mouse's height all that lies on the ground looks short.
    constexpr float apart = 0.8f, half = 0.085f, length = 0.34f, head = 0.19f, notch = 0.03f, shaft = 0.026f, above = 0.005f;

    Shape arrows;
    arrows.Use("GLOW").Tint(WaypointColor * 0.6f, 1);
    float  next = apart;
    Places tips;
    for (size_t corner = 1; corner < way.size(); ++corner) {
        if (IsPassedBefore(way, corner - 1) && IsPassedBefore(way, corner))
            continue;
        const Vec3f ahead = Direction(way[corner - 1], way[corner]), side = K_UpAxis.Cross(ahead);
        const float end = Vec3f::Distance(way[corner - 1], way[corner]);
        for (; next < end; next += apart) {
            const Vec3f tip = way[corner - 1] + ahead * next + K_UpAxis * above, neck = tip - ahead * (head - notch);
            // Where one lap joins another, that of the first one does for both.
            if (std::ranges::any_of(tips, [&](const Vec3f& other) { return Vec3f::Distance(other, tip) < length + notch; }))
                continue;
            tips.push_back(tip);
            const Vec3f tail = tip - ahead * length, barbs = tip - ahead * head;
            arrows.Quad(tail + side * shaft, tail - side * shaft, neck - side * shaft, neck + side * shaft);
            arrows.Quad(barbs + side * half, neck, tip, tip).Quad(neck, barbs - side * half, tip, tip);
        }
        next -= end;
    }
    arrows.Mesh.IsSolid = false;
    ShowWhile(mission.Build(arrows, {}).Named("WAY_ARROWS"), "M_RUNNING " + mission->OwnName);
}

void PutArrowBoard(Spot mission, const Vec3f& place, float heading)
{
    PutBoards(mission.GetLevel(), MakeArrowBoard, { .Place = place, .Left = 0.5f, .Right = 0.5f }, heading,
              "M_RUNNING " + mission->OwnName);
}

Spot PutGlide(Spot in, const Vec3f& place, const Places& way, const Terms& terms)
{
    constexpr float ahead = 0.85f, aside = 0.36f;  // before the eyes of who starts, and beside his way
    constexpr Vec3f around{ 1.4f, 1, 1.4f };

    const float       time    = terms.Time.value_or(23);
    const std::string defines = "DONTASKFORSAVE;STARTEVENIFWON;KEYS " + std::to_string(MissionText::GlideKeys);
    const MissionKind kind{ MissionType::Glissade, defines, MissionText::Glide, {}, { time, time } };
    const Spot        mission = PutMissionWithRules(in, place, kind, terms, "ICON_ARCH");
    const Places      own     = Moved(way, -place);
    PutEnds(mission, own, GoalWidth);
    mission.Build(MakeGoalArch(GoalWidth), own.back(), HeadingOf(own.back() - own[own.size() - 2]));
    mission.PutSpline(Moved(own, WispHeight)).Named("S_DORPIPE");
    PutWisp(mission, own[0] + WispHeight).Named("F_DORPIPE");
    const Vec3f down = Direction(own[0], own[1]), beside = own[0] + down * ahead + K_UpAxis.Cross(down) * aside;
    // There as long as a second run lasts: nobody else can do anything with it.
    HideWhile(ShowWhile(PutClock(mission, beside), "M_WON " + mission->OwnName), "M_WONCLOSED " + mission->OwnName);
    HideWhile(PutEvent(mission, own[0], around, MissionText::AboutClock).Define(ToldOnce), "O_HIDDEN IT_TIMER");
    return mission;
}

Spot PutRaftRide(Spot in, const Vec3f& place, const Places& way, const Terms& terms)
{
    constexpr float time = 30, leftBehindAt = 5;

    const std::string defines = GetRaftDefines() + ";GUIDEWAITS 2;TEXTFAIL " + std::to_string(MissionText::RaftOnceMore);
    const MissionKind kind{ MissionType::Raft,
                            defines,
                            MissionText::Raft,
                            { "ICON_RAFT", "ICON_WISP", "ICON_PAKO" },
                            { time, terms.Time.value_or(0), 0, 0, leftBehindAt } };
    const Spot        mission = PutMissionWithRules(in, place, kind, terms, "ICON_RAFT");
    const Places      own     = Moved(way, -place);
    PutEndsOfRide(mission, own);
    Places on = own;  // it flies on where nobody sees it: else it would wait, and the bar fill up by itself
    on.push_back(own.back() + Direction(own[own.size() - 2], own.back()) * leftBehindAt);
    PutWisp(mission.PutSpline(Moved(on, WispHeight)), own[0] + WispHeight).Named(RaftGuide);
    return mission;
}

Spot PutDream(Spot in, const Places& way, const Terms& terms)
{
    const MissionKind kind{
        MissionType::Dream, GetRaftDefines() + ";AUTOSTART;STARTEVENIFWON;FORCEONNEARESTRAFT", MissionText::Dream, { "ICON_SHEEP" }
    };
    const Spot mission = PutMissionWithRules(in, {}, kind, terms, "ICON_SHEEP");
    PutEndsOfRide(mission, way);
    mission.PutSpline(way);
    return mission;
}

Spot PutChase(Spot in, const Vec3f& place, const std::vector<Places>& stages, const Terms& terms, const std::vector<Hurdle>& hurdles)
{
    constexpr float beforeThePost = 0.6f;  // whoever starts again there sees the flag ahead, not over him, and no bench is so near
    constexpr float withinEnds    = 0.1f;  // of benches: between their flags there is room to jump

    std::string defines = "DONTASKFORSAVE;INORDER;TEXTTRIPS " + std::to_string(MissionText::GanderTrips) + ";TEXTHELPS "
                        + std::to_string(MissionText::ScramblesOver);
    for (const int told : { MissionText::CaughtInFlight, MissionText::CaughtUnderfoot, MissionText::CaughtInADance })
        defines += ";CATCH_COSTS 1 " + std::to_string(told) + " " + std::to_string(MissionText::CaughtForFree) + " "
                 + std::to_string(MissionText::OutOfHearts);
    const Spot mission =
        PutMission(in, place, { MissionType::Chase, defines, MissionText::Chase, { "ICON_ARCH", "ICON_GANDER", "ICON_PAKO" } }, terms);
    const Spot scenes  = mission.Mark("DEF_CheckPoint", {});
    const Spot pursuer = mission.Mark("KILL", GetGanderStart(stages[0], FirstHeadStart) - place, HeadingOf(stages[0][1] - stages[0][0]));
    in.GetLevel().AddFigure("CHASING_GANDER", MakeGander(GanderMood::Furious), { .Sounds = { { Sound::Cry, MakeHonk() } } });
    PutFeathers(pursuer.Put("CHASING_GANDER", {}));
    PutShade(pursuer);

    /// Of a stage. What is put there is there as soon as the stage begins.
    struct End {
        Spot  Volume;
        Vec3f Place;
        float Heading;
    };
    std::vector<End> ends;
    Places           obstacles, way;
    for (const Hurdle& hurdle : hurdles)
        if (hurdle.Is == Hurdle::Kind::Benches || hurdle.Is == Hurdle::Kind::Topples)
            obstacles.push_back(hurdle.Place - place);
    for (int number = 1; const Places& stage : stages) {
        const Places      own = Moved(stage, -place);
        const std::string scene =
            "RTC " + AddPursuit(in.GetLevel(), "GANDER" + std::to_string(number++), pursuer, own, obstacles, way.empty());
        scenes.Mark("STAGE", {}).Define(scene);
        if (way.empty()) {
            mission.Define(scene);
            way = own;
            continue;
        }
        const float heading = HeadingOf(own[1] - own[0]);
        const Spot inter = mission.PutVolume("EndMissionVolumeAgent_G", own[0], { 2 * GoalWidth, GoalWidth, 0.4f }, heading).Named("INTER");
        ends.push_back({ inter.Define(scene), own[0], heading });
        if (!IsPassedBefore(way, way.size() - 1))  // the mission alone says which one counts
            HideWhile(PutCheckpoint(in, stage[0], heading, 1, beforeThePost), "M_RUNNING " + mission->OwnName);
        way.insert(way.end(), own.begin() + 1, own.end());
        if (IsPassedBefore(way, way.size() - 1))
            inter.Define("UNAIDED");  // he knows the benches by now
    }
    PutStartPoint(mission, way[0], way[1]);
    ends.push_back({ PutFinish(mission, way), way.back(), HeadingOf(way.back() - way[way.size() - 2]) });
    PutArrows(mission, way);
    for (const Hurdle& hurdle : hurdles) {
        const Vec3f own     = hurdle.Place - place;
        const float heading = HeadingAt(own, way) + hurdle.Turn;
        switch (hurdle.Is) {
        case Hurdle::Kind::Benches:
            for (const auto& make : { MakeBenches, MakeBenchPennants, MakeTakeOffLines })
                ShowWhile(in.Build(make(hurdle.Left, hurdle.Right), hurdle.Place, heading), "M_RUNNING " + mission->OwnName);
            PutFlagPair(mission, own + Around(heading + K_Pi / 2, (hurdle.Right - hurdle.Left) / 2), Around(heading, 1),
                        hurdle.Left + hurdle.Right - 2 * withinEnds, WaypointColor);
            break;
        case Hurdle::Kind::Topples:
            PutTopplingBenches(mission, own - Around(heading + K_Pi / 2, hurdle.Left), heading, hurdle.Left + hurdle.Right);
            break;
        case Hurdle::Kind::Gander: {
            const End& end = ends[static_cast<size_t>(hurdle.FromStage)];
            end.Volume.Mark("CHARGE", Quat::SetAxisAngle(-end.Heading, K_UpAxis).RotateVec3(own - end.Place))
                .Define("TEXT " + std::to_string(MissionText::GanderAhead));
        } break;
        case Hurdle::Kind::Crates: {
            const End&  end   = ends[static_cast<size_t>(hurdle.FromStage)];
            const Vec3f aside = Quat::SetAxisAngle(-end.Heading, K_UpAxis).RotateVec3(own - end.Place);
            end.Volume.Build(MakeCrates(hurdle.Left, hurdle.Right), aside, heading - end.Heading);
            PutFenderAround(end.Volume, aside, heading - end.Heading + K_Pi / 2, (hurdle.Left + hurdle.Right) / 2, 0.2f, 0.2f);
        } break;
        case Hurdle::Kind::Treacle: {
            const End& end  = ends[static_cast<size_t>(hurdle.FromStage)];
            const Quat turn = Quat::SetAxisAngle(-end.Heading, K_UpAxis);
            PutTreacle(end.Volume, turn.RotateVec3(own - end.Place), hurdle.Left, heading - end.Heading, hurdle.Right / hurdle.Left);
            end.Volume.Mark("PAST", turn.RotateVec3(way[GetCornerAhead(own, way)] - end.Place));
        } break;
        case Hurdle::Kind::Boards: PutBoards(in, MakeBoard, hurdle, heading, "M_RUNNING " + mission->OwnName); break;
        case Hurdle::Kind::Arrows: PutBoards(in, MakeArrowBoard, hurdle, heading, "M_RUNNING " + mission->OwnName); break;
        }
    }
    return mission;
}
