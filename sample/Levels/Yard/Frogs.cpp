#include "Levels/Yard/Frogs.h"

#include "Animation/KeyMessages.h"
#include "Craft/Bearings.h"
#include "Craft/Repertoire.h"
#include "Craft/Scene.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Levels/Story.h"
#include "Levels/Yard/YardPlan.h"
#include "Pieces/Guidance.h"
#include "Pieces/Leaps.h"
#include "Pieces/MissionFrame.h"
#include "Pieces/Pickups.h"
#include "Pieces/Struck.h"
#include "Pieces/Waypoints.h"
#include "Writer/Effects.h"

#include <numeric>

namespace {

constexpr float ToadstoolTop = 0.1f;  ///< above the ground
constexpr float OnApple      = FloatHeight + 0.085f;
constexpr int   FrogShowsWay = 1534;  ///< a line

void AddFrogSounds(Level& yard)
{
    writer::AddSound(yard.File, "FROG_CROAK",
                     Synth().Tone(0.1f, 420, 330, 0.45f, 0.7f).At(0.13f).Tone(0.16f, 470, 300, 0.45f, 0.7f).Once());
    writer::AddSound(yard.File, "FROG_BOING", Synth().Tone(0.35f, 200, 760, 0.4f, 0.35f).At(0.1f).Tone(0.3f, 620, 500, 0.12f).Once());
    writer::AddSound(
        yard.File, "FROG_FLIES",
        Synth().Tone(0.35f, 200, 760, 0.4f, 0.35f).At(0.1f).Tone(0.6f, 700, 1900, 0.22f).At(0.7f).Tone(1, 1900, 500, 0.2f).Once());
    writer::AddSound(yard.File, "FROG_LANDS", Synth().Tone(0.18f, 220, 90, 0.5f).Hiss(0.12f, 900, 300, 0.3f).Once());
    writer::AddSound(yard.File, "FROG_PLOP", Synth().Hiss(0.25f, 1900, 600, 0.4f).At(0.05f).Tone(0.1f, 300, 750, 0.4f).Once());
    writer::AddSound(yard.File, "APPLE_HOPS", Synth().Tone(0.07f, 330, 240, 0.4f, 0.3f).Hiss(0.03f, 1800, 900, 0.2f).Once());
}

/// Drops and rings on the water, so long after something has started it.
std::string PutSplash(Level& yard, const Vec3f& place, float time)
{
    const Spray drops{ .Looks    = Spray::Look::Chip,
                       .Color    = { 0.75f, 0.9f, 1 },
                       .Count    = 26,
                       .Size     = 0.014f,
                       .Speed    = 0.9f,
                       .Spread   = 0.6f,
                       .Lifetime = 0.5f,
                       .Gravity  = 3 };
    const Spray ring{ .Looks = Spray::Look::Ring, .Count = 3, .Size = 0.06f, .Growth = 5, .Speed = 0.001f, .Lifetime = 1, .Opacity = 0.7f };

    if (yard.IsFirst("FROG_SPLASH"))
        writer::AddParticles(yard.File, "FROG_SPLASH", { .Emitters = { drops.Burst(yard), ring.Burst(yard) } });
    return yard.Put("FROG_SPLASH", place)
        .Animate({ .Duration   = time + 0.1f,
                   .Position   = { { 0, place } },
                   .Messages   = { { time, MsgRestartEmitter }, SoundKey(time, "FROG_PLOP") },
                   .AutoStart  = false,
                   .PlaysOnce  = true,
                   .NeverAgain = true });
}

/// When he comes there it goes that way.
struct Flight {
    Vec3f             Place, Size;
    std::vector<Leap> Leaps;
};

/// One that sits there while the condition holds, and flees once or twice.
void PutFrog(Level& yard, Vec3f seat, float heading, const std::vector<Flight>& flights, const std::string& condition)
{
    const Spot frog = ShowWhile(yard.Build(MakeLittleFrog(), seat, heading), condition);
    for (const auto& [place, size, leaps] : flights) {
        ShowWhile(PutEvent(yard, place, size, 0, { frog.Animate(Hop(seat, leaps)) }), condition);
        seat = leaps.back().To;
    }
}

/// From the first apple over both toadstools, which shows what they are for. The second one throws it out of the yard as soon as he
/// flies over the first himself.
void PutTumbler(Level& yard, const std::string& runs)
{
    const Vec3f top = K_UpAxis * ToadstoolTop, apple = GetApplePlaces()[0];
    const Vec3f first = OnGround(Trampoline.x, Trampoline.y) + top, second = OnGround(SecondTrampoline.x, SecondTrampoline.y) + top;
    const Vec3f beyondWall = second + Vec3f{ 1.9f, 0, -5 };

    PutFrog(
        yard, apple + K_UpAxis * OnApple, HeadingOf(apple - first),
        { { apple,
            { 0.8f, 0.6f, 0.8f },
            { { first, 0.35f, 0.6f, 0, 0.15f, "FROG_CROAK" }, { second, 0.6f, 0.75f, 1, 0, "FROG_BOING", "FROG_LANDS" } } },
          { first, { 0.4f, 0.8f, 0.4f }, { { beyondWall, 1.1f, 2, 5, 0, "FROG_FLIES", "FROG_LANDS" }, { beyondWall + Gone, 0, 0.1f } } } },
        runs);
}

/// Off the spoon by the gate, before who comes: it shows what that is for.
void PutFlyer(Level& yard, const std::string& runs)
{
    const Vec3f onSpoon = OnGround(PondSpoon.x, PondSpoon.y) + K_UpAxis * ToadstoolTop;
    const Vec3f onPad{ LilyPads[1].x, WaterLevel + 0.04f, LilyPads[1].y }, water{ onPad.x, WaterLevel, onPad.z - 0.8f };

    PutFrog(yard, onSpoon, HeadingOf(onPad - onSpoon) + K_Pi,
            { { onSpoon,
                { 2.4f, 0.8f, 2.4f },
                { { onSpoon, 0.07f, 0.24f, 0, 0.3f, "FROG_CROAK", "FROG_LANDS" },
                  { onPad, 1.5f, 1.7f, 4, 0.2f, "FROG_FLIES", "FROG_BOING" },
                  { water, 0.6f, 0.75f, 1, 0, "", "FROG_PLOP" },
                  { water + Gone, 0, 0.1f } } } },
            runs);
}

/// Into the pond, one after the other, off a lily pad, which shows what those are for; and the last one thinks twice.
void PutDivers(Level& yard, const std::string& runs)
{
    constexpr float places[] = { 0.3f, 0.41f, 0.5f, 0.62f }, rhythm = 0.28f, doubt = 0.9f;  // shares of the log; seconds
    constexpr float toPad = 0.35f, leap = 0.75f, beyondPad = -0.8f, onApple = OnApple;

    std::vector<std::string> anims;
    for (size_t i = 0; i < std::size(places); ++i) {
        const bool  isLast = i + 1 == std::size(places), sitsOnApple = places[i] == 0.5f;
        const float begin = 0.05f + rhythm * static_cast<float>(i) + (isLast ? doubt : 0);
        const Vec3f seat  = Vec3f::Lerp(LogFrom, LogTo, places[i]) + K_UpAxis * (sitsOnApple ? onApple : 0);
        const Vec2f pad =
            *std::ranges::min_element(LilyPads, {}, [&](const Vec2f& at) { return std::hypot(at.x - seat.x, at.y - seat.z); });
        const Vec3f onPad{ (pad.x + seat.x) / 2, WaterLevel + 0.04f, pad.y }, water{ seat.x, WaterLevel, pad.y + beyondPad };

        const Spot frog = ShowWhile(yard.Build(MakeLittleFrog(), seat, QuarterTurn), runs);  // they look at who comes
        anims.push_back(frog.Animate(Hop(seat, { { onPad, 0.15f, toPad, 0, begin, isLast ? "FROG_CROAK" : "", "FROG_BOING" },
                                                 { water, 0.6f, leap, isLast ? 2 : 1 },
                                                 { water + Gone, 0, 0.05f } })));
        anims.push_back(PutSplash(yard, water, begin + toPad + leap));
    }
    // From whichever side he comes, or drops onto it.
    ShowWhile(PutEvent(yard, (LogFrom + LogTo) / 2, { std::abs(LogTo.x - LogFrom.x), 0.6f, 0.3f }, 0, anims), runs);
}

/// Out of the full basket, and home.
void PutStowaway(Level& yard, const std::string& won)
{
    constexpr float fromFlag = 0.42f, inBasket = 0.03f, onApples = 0.13f, besideHandle = 0.045f, ready = 1.1f;

    const Vec3f foot = OnGround(AppleBasket.x - fromFlag, AppleBasket.y), top = foot + Vec3f{ 0, onApples, -besideHandle };
    const Vec3f water{ PondPlace.x + 0.85f, WaterLevel, PondPlace.z + 0.2f };

    PutFrog(yard, foot + K_UpAxis * inBasket, -QuarterTurn,
            { { foot,
                { 1.2f, 0.8f, 1.2f },
                { { top, 0.1f, 0.25f, 0, ready, "FROG_CROAK" },
                  { OnGround(-0.35f, 1.25f), 0.3f, 0.6f, 0, 0.9f, "FROG_CROAK", "FROG_LANDS" },
                  { OnGround(-1, 1.2f), 0.25f, 0.5f, 0, 0.1f, "", "FROG_LANDS" },
                  { water, 0.35f, 0.6f, 1, 0.1f, "FROG_CROAK", "FROG_PLOP" },
                  { water + Gone, 0, 0.1f } } } },
            won);
}

/// Off the terrace, before whoever comes along it from the steps.
void LetAppleRunAway(Level& yard, Spot breakfast, const std::string& runs)
{
    const std::vector<Vec3f> apples = GetApplePlaces();
    const Vec3f              from   = apples.back();
    const Spot               apple  = yard.Find("HARVEST" + std::to_string(apples.size()));
    const Vec3f              floats = K_UpAxis * FloatHeight - breakfast->Position;

    const std::string leaps = apple.Animate(Hop(from + floats, { { from + floats, 0.07f, 0.24f, 0, 0, "APPLE_HOPS" },
                                                                 { OnGround(-1.72f, 2.62f) + floats, 0.22f, 0.55f, 0, 0, "APPLE_HOPS" },
                                                                 { OnGround(-2, 2.74f) + floats, 0.12f, 0.36f, 0, 0, "APPLE_HOPS" },
                                                                 { OnGround(-2.16f, 2.81f) + floats, 0.04f, 0.22f, 0, 0, "APPLE_HOPS" } }));
    // Not before he is past the steps, and turns to it: else he sees neither that it runs nor where it goes.
    const float nearest = from.x + 0.15f, farthest = StepsWidth.x - 0.05f;
    ShowWhile(PutEvent(yard, { (nearest + farthest) / 2, from.y, from.z + 0.1f }, { farthest - nearest, 0.3f, 0.5f }, 0, { leaps }), runs);
}

/// Upside down, and so high that somebody can look out below its rim.
Shape MakeFlowerpot()
{
    constexpr Vec3f clay{ 1, 0.5f, 0.3f };
    constexpr float lifted = 0.028f, height = 0.12f, hair = 0.002f;  // the last between its bottom and its rim's

    Shape pot;
    pot.Use("PLASTER", 0.2f)
        .Tint(clay, 1)
        .At({ 0, lifted, 0 })
        .Barrel(
            height, [](float up) { return 0.078f - 0.026f * up; }, 16);
    pot.Tint(clay * 0.85f, 1)
        .At({ 0, lifted - hair, 0 })
        .Barrel(
            0.03f, [](float) { return 0.086f; }, 16);
    pot.Tint(clay * 0.2f, 1).At({ 0, lifted + height, 0 }).Cylinder(0.012f, 0.012f, 0.002f, 10);
    return Unsolid(pot.At({}));
}

/// What looks out below such a pot.
Shape MakeTenant()
{
    constexpr Vec3f blue{ 0.25f, 0.62f, 0.95f }, white{ 0.95f, 0.95f, 0.85f }, dark{ 0.05f, 0.05f, 0.08f };

    Shape frog;
    frog.Use("PAINT");
    for (const float side : { -1.0f, 1.0f }) {
        frog.Tint(blue, 1).Ball({ side * 0.045f, 0.008f, 0.06f }, { 0.02f, 0.008f, 0.026f }, 8);
        frog.Ball({ side * 0.045f, 0.008f, -0.05f }, { 0.02f, 0.008f, 0.024f }, 8);
        frog.Ball({ side * 0.028f, 0.024f, 0.085f }, { 0.02f, 0.02f, 0.014f }, 10);
        frog.Tint(white, 1).Ball({ side * 0.029f, 0.026f, 0.092f }, { 0.015f, 0.015f, 0.011f }, 10);
        frog.Tint(dark, 1).Ball({ side * 0.029f, 0.025f, 0.101f }, { 0.007f, 0.009f, 0.004f }, 8);
    }
    return Unsolid(frog);
}

/// In short steps; then it looks round.
std::vector<Leap> Scuttle(const Vec3f& from, const Vec3f& to)
{
    constexpr float stride = 0.13f, lookBack = 0.01f;

    std::vector<Leap> steps{ { from, 0.07f, 0.25f, 0, 0, "FROG_CROAK" } };
    const float       count = std::ceil(Vec3f::Distance(from, to) / stride);
    for (float step = 1; step <= count; ++step) {
        const Vec3f place = Vec3f::Lerp(from, to, step / count);
        steps.push_back({ OnGround(place.x, place.z), 0.025f, 0.085f, 0, 0, "POT_PATTERS" });
    }
    steps.push_back({ steps.back().To + (from - to) * lookBack, 0.02f, 0.2f, 0, 0.5f });
    return steps;
}

/// With a pennant, and larger than the others: to be seen from behind and from afar.
Shape MakeRacingFrog()
{
    constexpr float size = 1.6f;
    constexpr Vec3f foot{ 0, 0.045f, -0.012f }, top{ 0, 0.24f, -0.03f };
    constexpr Vec3f cloth[]{ top, { 0, 0.215f, -0.16f }, { 0, 0.2f, -0.16f }, { 0, 0.165f, -0.023f } };

    Shape frog = MakeLittleFrog();
    frog.Tint({ 0.95f, 0.92f, 0.8f }, 1).Beam(foot, top, 0.003f);
    frog.Tint({ 1, 0.8f, 0.1f }, 1).Quad(cloth[0], cloth[1], cloth[2], cloth[3]).Quad(cloth[3], cloth[2], cloth[1], cloth[0]);
    for (writer::MeshVertex& vertex : frog.Mesh.Vertices)
        vertex.Position *= size;
    return Unsolid(frog);
}

constexpr size_t OnSpoon = 2;  ///< on the racing frog's way: it flies from there

/// From there to the outer lane, where the frog and who runs behind it don't hide each other.
Vec3f ToOuterLane(const Vec3f& place)
{
    constexpr Vec3f inside{ -1.7f, 0, -0.8f };
    constexpr float outer = 0.24f;

    return Vec3f{ place.x - inside.x, 0, place.z - inside.z }.Normalize() * outer;
}

std::vector<Vec3f> GetFrogsWay()
{
    std::vector<Vec3f> way = GetRaceFlags();
    for (Vec3f& flag : way)
        if (&flag != &way[OnSpoon - 1])
            flag += ToOuterLane(flag);
    way.insert(way.begin(), OnGround(RaceRing.x + 0.2f, RaceRing.y + 0.8f));
    return way;
}

/// From flag to flag, when it runs for its life: a little faster than who dashes.
constexpr float FrogsTimes[] = { 0.75f, 1.75f, 1.7f, 1.4f, 2.2f };
constexpr float FrogsRound   = std::accumulate(std::begin(FrogsTimes), std::end(FrogsTimes), 0.0f);

/// From one of those places to the next, so much slower than that.
std::vector<Leap> LeapOn(size_t part, float slower)
{
    constexpr float stride = 0.42f, height = 0.13f;

    const std::vector<Vec3f> way  = GetFrogsWay();
    const float              time = FrogsTimes[part] * slower;
    if (part == OnSpoon)
        return { { way[part + 1], 1.3f, time, 3, 0, "FROG_FLIES", "FROG_LANDS" } };
    std::vector<Leap> leaps;
    const float       count = std::ceil(Vec3f::Distance(way[part], way[part + 1]) / stride);
    // Only its last leap takes it from its lane onto the spoon.
    const Vec3f end = way[part + 1], beside = part + 1 == OnSpoon ? end + ToOuterLane(end) : end;
    for (float leap = 1; leap <= count; ++leap) {
        const Vec3f to = Vec3f::Lerp(way[part], leap < count ? beside : end, leap / count);
        leaps.push_back({ OnGround(to.x, to.z), height, time / count });
    }
    leaps.front().Sound = "FROG_CROAK";
    return leaps;
}

/// Before the first race it leaps ahead, from gate to gate.
std::string AddFrogsLap(Level& yard, Spot frog)
{
    constexpr float seconds = 5.6f, joy = 1;

    Scene                    scene(yard, "FROGSLAP");
    const Actor              leaper = scene.Bring(frog->Object, GetFrogsWay().front());
    const std::vector<Vec3f> flags  = GetRaceFlags();
    scene.Show(scene.Cast("RACE_SPOON"));
    for (size_t gate = 1; gate <= flags.size(); ++gate) {
        scene.Show(scene.Cast("GATE" + std::to_string(gate)));
        scene.Hide(scene.Cast("GATE_ARROW" + std::to_string(gate)));  // the eye flies right past them
    }
    scene.Shot({ { { 1.5f, 0.95f, -4.6f }, OnGround(0.1f, -1.7f) },
                 { { 0.9f, 1.2f, -2.8f }, OnGround(-0.25f, 0.2f) },
                 { { 0.7f, 1.25f, -0.7f }, { -1.2f, 0.5f, 1.1f } },
                 { { -0.2f, 1.5f, 0.4f }, { -3.9f, 0.3f, 2.1f } },
                 { { -2.4f, 1.3f, 1.3f }, OnGround(-4.3f, -0.2f) },
                 { { -3, 1.2f, 0 }, OnGround(-2.7f, -2) },
                 { { -2.3f, 1, -1.7f }, OnGround(-1.55f, -3.2f) } },
               seconds + joy);
    scene.SayOver(FrogShowsWay, seconds + joy);
    for (size_t flag = 0; flag < flags.size(); ++flag) {
        for (const Leap& leap : LeapOn(flag, seconds / FrogsRound))
            scene.Face(leaper, leap.To).Move(leaper, leap.To, leap.Time, leap.Height).Wait(leap.Time);
        scene.StartMotion(scene.Cast("GATE_CHEER" + std::to_string(flag)));
    }
    scene.Wait(joy).Finish();
    return "FROGSLAP";
}

/// Whoever crosses the yard is called, once. Until he has won, the frog waits beside its ring.
void CallToRace(Level& yard, Spot race)
{
    constexpr int   call = 2040;  // a text
    constexpr Vec3f acrossYard{ 6, 0.6f, 0.9f };
    const Vec3f     seat = OnGround(RaceRing.x + 0.45f, RaceRing.y + 0.3f), crossing = OnGround(1.2f, -1.3f);

    const std::string isWon = "M_WON " + race->OwnName;
    const Spot        frog  = HideWhile(ShowWhileOffered(yard.Build(MakeRacingFrog(), seat, HeadingOf(crossing - seat)), race), isWon);
    std::vector<Leap> leaps;
    for (int leap = 0; leap < 5; ++leap)
        leaps.push_back({ seat, 0.25f, 0.45f, 0, 0.1f, "FROG_CROAK" });
    const std::string calls = frog.Animate(Hop(seat, leaps));
    const Spot event = HideWhile(ShowWhileOffered(PutEvent(yard, crossing, acrossYard, call, { calls }).Define(ToldOnce), race), isWon);
    HideWhile(event, Story::NewWick.IsRunning());  // he may be after somebody else there
    const Answer croaks{
        Synth().Tone(0.1f, 420, 330, 0.45f, 0.7f).At(0.13f).Tone(0.2f, 520, 300, 0.45f, 0.7f),
        { .Looks = Spray::Look::Chip, .Color = { 0.75f, 0.9f, 1 }, .Count = 9, .Size = 0.014f, .Speed = 0.8f, .Gravity = 3 }
    };
    HideWhile(ShowWhileOffered(PutStruck(yard, "BLUE_FROG", seat, { 0.15f, 0.25f, 0.15f }, croaks), race), isWon);
}

}  // namespace

void PutRival(Level& yard, Spot race, float time)
{
    constexpr float joy = 0.16f, countIn = 3, back = 0.01f;
    constexpr int   taunts = 3, toGoal = 2;

    const std::vector<Vec3f> way = GetFrogsWay();
    std::vector<Leap>        leaps;
    for (size_t part = 0; part + 1 < way.size(); ++part)
        std::ranges::copy(LeapOn(part, 1), std::back_inserter(leaps));
    // So sure of itself that it turns round before the goal, and dances: there he catches up with it.
    for (int taunt = 0; taunt < taunts; ++taunt) {
        const auto  rest   = leaps.end() - toGoal;
        const Vec3f before = std::prev(rest)->To;
        leaps.insert(rest, { Vec3f::Lerp(before, way.end()[-2], back), joy, (time - FrogsRound) / taunts, 0, 0, "FROG_CROAK" });
    }
    leaps.front().Rest = countIn;
    const Vec3f goal = leaps.back().To, start = way.front();
    for (const float aside : { 0.02f, -0.02f, 0.02f, -0.02f, 0.02f, -0.02f })  // who comes later sees him dance
        leaps.push_back({ goal + Vec3f{ aside, 0, 0 }, joy, 0.45f });

    writer::AnimFrame run = Hop(start, leaps);
    run.NeverAgain        = false;
    const Spot frog = ShowWhile(yard.Build(MakeRacingFrog(), start, HeadingOf(leaps.front().To - start)), "M_RUNNING " + race->OwnName)
                          .Named("RACING_FROG");
    race.PutVolume({ .Boxes = { { {}, {} } }, .Anims = { frog.Animate(run) } }, {}).Named("START");
    race.Define(Rules(Rule::StartScene, AddFrogsLap(yard, frog)));
    CallToRace(yard, race);
}

void PutFrogs(Level& yard, Spot breakfast)
{
    const std::string runs = "M_RUNNING " + breakfast->OwnName;

    AddFrogSounds(yard);
    PutTumbler(yard, runs);
    PutFlyer(yard, runs);
    PutDivers(yard, runs);
    LetAppleRunAway(yard, breakfast, runs);
    PutStowaway(yard, "M_WON " + breakfast->OwnName);
}

void PutHermit(Level& yard)
{
    constexpr char  pots[] = "HERMITS_POT";
    constexpr Vec3f near{ 1.5f, 0.6f, 1.5f };
    constexpr float moment = 0.02f;
    // Beside the way to the barn: what is left lying there would hang before the gate when that is shown.
    const Vec3f stops[] = { OnGround(2.15f, -1.75f), OnGround(3.35f, -3.3f), OnGround(4.02f, -3.6f) };

    writer::AddSound(yard.File, "POT_PATTERS", Synth().Tone(0.035f, 900, 700, 0.16f, 0.3f).Hiss(0.02f, 3000, 1800, 0.12f).Once());
    const std::string broken = std::string("O_HIDDEN ") + pots;
    const float       back   = HeadingOf(stops[0] - stops[1]);
    // A node for each leg: when a level begins anew, each is back where its own motion begins.
    const Spot start  = yard.Mark("HERMIT", stops[0], back);
    const Spot walker = start.Mark("WALKING_POT", {});
    const Spot pot    = HideWhile(PutPot(walker, {}, "IT_FLOWERPOT", MakeFlowerpot()), Story::YardPlums.IsRunning()).Named(pots);
    const Spot tenant = HideWhile(walker.Build(MakeTenant()), broken);
    PutGoldenPlum(pot, { 0, 0, 0.15f });

    // He looks back at who comes: so the wall is behind him, and a tree.
    const Vec3f       beyondWall = Around(1.25f * K_Pi, 5);
    const Spot        frog       = HideWhile(walker.Build(MakeLittleFrog()), Story::YardPlums.IsRunning());
    const std::string flees      = frog.Animate(Hop({}, { { {}, 0.1f, 0.3f, 0, 0, "FROG_CROAK" },
                                                          { {}, 0.06f, 0.3f, 0, 0.4f, "FROG_CROAK" },
                                                          { beyondWall, 1.5f, 1.6f, 4, 0.1f, "FROG_FLIES" },
                                                          { beyondWall + Gone, 0, 0.1f } }));
    pot.PutVolume({ .Boxes = { { {}, {} } }, .Anims = { flees } }, {});

    const std::vector<Leap> first  = Scuttle(stops[0], stops[1]);
    const Vec3f             rest   = first.back().To;
    std::vector<Leap>       second = Scuttle(rest, stops[2]);
    const Vec3f             end    = second.back().To;
    for (Leap& leap : second)
        leap.To = TurnedTo(-back).RotateVec3(leap.To - rest);
    HideWhile(PutEvent(yard, stops[0], near, 0, { start.Animate(Hop(stops[0], first)) }), broken);
    HideWhile(PutEvent(yard, rest, near, 0, { walker.Animate(Hop({}, second)) }), broken);
    HideWhile(PutEvent(yard, end, near, 0,
                       { tenant.Animate(Hop({}, { { Gone, 0, moment } })),
                         pot.Animate(Hop({}, { { {}, 0, moment }, { { 0.16f, 0, 0.1f }, 0.5f, 0.8f, 2, 0, "FROG_BOING", "FROG_LANDS" } })),
                         flees }),
              broken);
}
