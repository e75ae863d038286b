#include "Pieces/Missions.h"

#include "Craft/Attach.h"
#include "Craft/Noise.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Pieces/Carriables.h"
#include "Pieces/Enemies.h"
#include "Pieces/Guidance.h"
#include "Pieces/Pickups.h"
#include "Pieces/Rocks.h"
#include "Pieces/Waypoints.h"

namespace {

/// Not beside a game of the shop: it would be announced and timed in that game's place.
constexpr char WithTheLevel[] = "AUTOSTART;ONLYINSTORYMODE";

constexpr Vec3f Yellow{ 1, 0.85f, 0.25f }, Orange{ 0.95f, 0.5f, 0.1f }, White{ 1, 0.98f, 0.93f }, Glass{ 1, 0.72f, 0.3f };

// ---- Finds -----------------------------------------------------------------------------------------------------------

Shape MakePane()
{
    constexpr Vec3f corners[] = { { -0.045f, -0.06f, 0 }, { 0.045f, -0.06f, 0 }, { 0.03f, 0.06f, 0 }, { -0.03f, 0.06f, 0 } };

    constexpr Vec3f amber{ 0.72f, 0.4f, 0.1f }, shine{ 0.95f, 0.75f, 0.42f };

    Shape pane;
    pane.Use("GLOW")  // it catches the light, before water too
        .Tint(amber, 1)
        .Quad(corners[0], corners[1], corners[2], corners[3])
        .Quad(corners[3], corners[2], corners[1], corners[0])
        .Tint(shine, 1);
    for (const auto& [left, width] : { std::pair{ -0.026f, 0.02f }, { 0.004f, 0.008f } })  // the sky's, aslant
        for (const float front : { 0.001f, -0.001f }) {
            const Vec3f foot{ left, -0.05f, front }, head{ left + 0.018f, 0.05f, front }, across{ front > 0 ? width : -width, 0, 0 };
            const Vec3f start = front > 0 ? Vec3f{} : Vec3f{ width, 0, 0 };
            pane.Quad(foot + start, foot + start + across, head + start + across, head + start);
        }
    pane.Use("METAL").Tint(Yellow, 0.6f);
    for (size_t i = 0; i < 4; ++i)
        pane.Beam(corners[i], corners[(i + 1) % 4], 0.006f);
    return pane;
}

Shape MakeSneezewort()
{
    constexpr int   petals = 7, heads = 3;
    constexpr float lean = 1;  // outwards: from every side, one is seen in full
    constexpr Vec3f green{ 0.25f, 0.55f, 0.18f };

    Shape head;
    head.Use("PAINT")
        .Tint(green, 1)
        .Beam({}, { 0, 0.03f, 0 }, 0.004f)
        .Tint(Yellow, 1)
        .Ball({ 0, 0.032f, 0 }, { 0.016f, 0.012f, 0.016f }, 8);
    head.Use("PETALS").Tint(White, 1);
    for (int i = 0; i < petals; ++i)
        head.At({}, 2 * K_Pi * static_cast<float>(i) / petals).Ball({ 0, 0.03f, 0.031f }, { 0.013f, 0.006f, 0.02f }, 6);

    Shape flower;
    flower.Use("PAINT").Tint(green, 1).Beam({ 0, -0.07f, 0 }, {}, 0.005f).Ball({ 0.024f, -0.035f, 0 }, { 0.024f, 0.004f, 0.009f }, 6);
    for (int i = 0; i < heads; ++i)
        Attach(flower, head, {}, TurnedTo(2 * K_Pi * static_cast<float>(i) / heads) * Quat::SetAxisAngle(lean, { 1, 0, 0 }));
    return flower;
}

Spot PutOwnFind(Spot in, const Vec3f& place, const std::string& name, Shape (*make)(), const Vec3f& sparkle, const Synth& sound,
                const std::string& keys = "", float reach = TouchReach)
{
    if (in.GetLevel().IsFirst(name))
        AddPickup(in.GetLevel(), name, make(), sparkle, sound.Once(), "VISION;" + keys, reach);
    return in.Put(name, place);
}

std::string IconOf(Find what)
{
    constexpr const char* names[] = { "STAR", "APPLE", "PLUM", "CHICK", "PANE", "FLOWER" };
    return std::string("ICON_") + names[static_cast<size_t>(what)];
}

/// What it is good for, when the first one is taken.
std::string TellAtFirst(int text)
{
    return "FIRSTFIND " + std::to_string(text);
}

Spot PutGathering(Spot in, const Vec3f& place, MissionKind kind, Find what, const Places& finds, const Terms& terms)
{
    kind.Icons         = { IconOf(what) };
    const Spot mission = PutMission(in, place, kind, terms);
    for (const Vec3f& find : finds)
        PutFind(mission, find - place, what);
    return mission;
}

/// As long as they are there his nose leads to the one that he reaches first.
void PutScented(Spot mission, const std::string& name, Find what, std::span<const Vec3f> finds)
{
    for (size_t i = 0; i < finds.size(); ++i) {
        const Spot find = PutFind(mission, finds[i] - mission->Position, what).Named(name + std::to_string(i + 1));
        PutScentOf(find, K_UpAxis * -FloatHeight, find->OwnName);
    }
}

// ---- Scenery ---------------------------------------------------------------------------------------------------------

Shape MakeCoop()
{
    constexpr float half = 0.15f, eaves = 0.17f, ridge = 0.3f, roof = half + 0.03f;

    Shape coop;
    coop.Use("PLANKS", 0.35f).Box({ -half, 0, -half }, { half, eaves, half });
    coop.Use("PAINT").Tint({ 0.06f, 0.04f, 0.03f }, 1).Box({ -0.04f, 0.01f, -half - 0.002f }, { 0.04f, 0.12f, -half });
    for (const float heading : { 0.0f, K_Pi }) {
        coop.At({}, heading).Use("PLANKS", 0.35f).Tint({}, 0);
        coop.Quad({ -half, eaves, half }, { half, eaves, half }, { 0, ridge - 0.01f, half }, { 0, ridge - 0.01f, half });
        coop.Use("TILES", 0.4f)
            .Quad({ roof, eaves - 0.02f, roof }, { roof, eaves - 0.02f, -roof }, { 0, ridge, -roof }, { 0, ridge, roof });
    }
    return coop;
}

Shape MakeBasket()
{
    constexpr int   rounds = 5;
    constexpr float wicker = 0.016f;

    Shape basket;
    basket.Use("PLANKS", 0.15f);
    for (int i = 0; i < rounds; ++i) {
        const float up = static_cast<float>(i) * wicker, radius = 0.06f + up * 0.3f;
        basket.Tint({ 0.85f, 0.65f, 0.32f }, i % 2 == 0 ? 0.7f : 0.35f).At({ 0, up, 0 }).Cylinder(radius, radius + 0.008f, wicker);
    }
    constexpr float rim = rounds * wicker;
    basket.Use("PAINT").Tint({ 0.12f, 0.07f, 0.03f }, 1).At({ 0, rim, 0 }).Cylinder(0.07f, 0.07f, 0.001f);  // it is empty
    basket.Use("PLANKS", 0.15f).Tint({ 0.85f, 0.65f, 0.32f }, 0.7f);
    const auto onHandle = [](int i) {
        return Vec3f{ 0.08f * std::cos(K_Pi * static_cast<float>(i) / 6), 0.08f + 0.08f * std::sin(K_Pi * static_cast<float>(i) / 6), 0 };
    };
    for (int i = 0; i < 6; ++i)
        basket.At({}).Beam(onHandle(i), onHandle(i + 1), 0.005f);
    basket.Mesh.IsSolid = false;  // he runs against its middle, and not into the handle
    return basket.At({}).Core({ -0.075f, 0, -0.075f }, { 0.075f, rim, 0.075f });
}

Shape MakeBrought(Find what)
{
    return Unsolid(what == Find::Sneezewort ? MakeSneezewort() : MakeFruit(what == Find::Plum ? Fruit::Plum : Fruit::Apple));
}

/// In the basket, up to its rim.
Vec3f GetPlaceInBasket(size_t which, size_t count)
{
    constexpr float rim = 0.08f, apart = 0.042f;
    return Around(2 * K_Pi * (static_cast<float>(which) + 0.5f) / static_cast<float>(count), apart) + K_UpAxis * rim;
}

Shape MakeBasketful(Find what, size_t count)
{
    Shape heap;
    for (size_t i = 0; i < count; ++i)
        Attach(heap, MakeBrought(what), GetPlaceInBasket(i, count));
    heap.Mesh.IsSolid = false;
    return heap;
}

/// As he brings them they leap into the basket, one after the other, each with a higher note, and fill it.
void PutLeaps(Spot in, Spot mission, Find what, size_t count, const Vec3f& basket)
{
    constexpr float leap = 0.4f, apart = 0.17f, height = 0.35f, away = 0.3f;  // seconds, and lengths
    constexpr int   notes[] = { 72, 76, 79, 84, 88 };
    constexpr Vec3f unseen{ 0, -3, 0 };

    Level&                   level  = in.GetLevel();
    const std::string        isFull = "M_WONCLOSED " + mission->OwnName;
    std::vector<std::string> leaps;
    count = std::min(count, std::size(notes));
    for (size_t i = 0; i < count; ++i) {
        const std::string note = "HARVEST_NOTE" + std::to_string(i);
        if (level.IsFirst(note))
            writer::AddSound(level.File, note, Synth().Bell(0.9f, PitchOf(notes[i]), 0.35f).Once());

        const float       begin = 0.02f + apart * static_cast<float>(i), end = begin + leap;
        const Vec3f       from = basket + Around(2.4f * static_cast<float>(i), away), to = basket + GetPlaceInBasket(i, count);
        writer::AnimFrame flight{ .Duration = apart * static_cast<float>(count) + leap, .AutoStart = false, .PlaysOnce = true };
        flight.Position = { { 0, basket + unseen }, { begin - 0.01f, basket + unseen } };
        for (float share = 0; share <= 1; share += 0.125f)
            flight.Position.push_back(
                { begin + leap * share, Vec3f::Lerp(from, to, share) + K_UpAxis * (4 * height * share * (1 - share)) });
        flight.Messages = { SoundKey(end, note) };
        leaps.push_back(HideWhile(in.Build(MakeBrought(what), basket + unseen), isFull).Animate(flight));
    }
    ShowWhile(in.Build(MakeBasketful(what, count), basket), isFull);
    mission.PutVolume({ .Boxes = { { {}, {} } }, .Anims = leaps }, {}).Named("WIN");
}

Shape MakeCairn()
{
    constexpr int   stones = 5;
    constexpr float sunk   = 0.035f;  // the lowest stone to its middle, or it would seem to hover

    Shape cairn;
    float height = -sunk;
    for (int i = 0; i < stones; ++i) {
        const float radius = 0.11f - 0.019f * static_cast<float>(i), half = 0.02f + radius * 0.2f;
        cairn.At({}, 3 * Random(i, 0, 5));
        AddRock(cairn, { 0.012f * Random(i, 1, 5), height + half * 0.8f, 0 }, { radius, half, radius * 0.85f }, 0.35f,
                static_cast<uint32_t>(i), 0.3f);
        height += half * 1.6f;
    }
    return cairn;
}

/// Neither a thing that is put down nor an enemy can be steered as well as the hero.
float GetGoalWidth(Errand what)
{
    switch (what) {
    case Errand::Lure:
    case Errand::LureNamed: return 2.2f;  // a pen, with its gateways
    case Errand::Deliver: return 0.8f;
    case Errand::Press:
    case Errand::UseNamed: return UseGoal;
    default: return NarrowGoal;
    }
}

/// On its counter, and beside its words.
std::string IconOf(Errand what, const Level& level)
{
    switch (what) {
    case Errand::Defeat: return "ICON_BEETLE";
    case Errand::Deliver: return "ICON_SACK";
    case Errand::Lure: return "ICON_RAM";
    default: return GetLampIcon(level.Name);
    }
}

constexpr float HalfGate = 0.5f;

/// Two flags across z.
Shape MakeGate(const Vec3f& color)
{
    Shape gate;
    for (const float side : { -HalfGate, HalfGate })
        Attach(gate, MakeFlag(color), { side, 0, 0 });
    return Unsolid(gate);
}

/// Between them where he is to run through next.
Shape MakeTape(const Vec3f& color)
{
    constexpr int   stripes = 10;
    constexpr float low = 0.2f, high = 0.27f;

    Shape tape;
    for (int stripe = 0; stripe < stripes; ++stripe) {
        const auto  at = [&](int end) { return HalfGate * (2 * static_cast<float>(end) / stripes - 1); };
        const Vec3f a{ at(stripe), low, 0 }, b{ at(stripe + 1), low, 0 }, up{ 0, high - low, 0 };
        tape.Use("GLOW").Tint(stripe % 2 ? White : color, 1).Quad(a, b, b + up, a + up).Quad(b, a, a + up, b + up);
    }
    return Unsolid(tape);
}

/// Above it, to be seen from everywhere.
Shape MakeGateArrow(const Vec3f& color)
{
    constexpr float tip = 0.62f, head = 0.24f, shaft = 0.22f;

    Shape arrow;
    arrow.Use("GLOW").Tint(color * 0.55f, 1).At({ 0, tip, 0 }).Cylinder(0, 0.19f, head);  // deeper than the sky
    arrow.At({ 0, tip + head, 0 }).Cylinder(0.075f, 0.075f, shaft);
    return Unsolid(arrow);
}

writer::AnimFrame Beckon()
{
    constexpr float period = 0.8f, reach = 0.05f;
    return { .Duration = period, .Position = { { 0, {} }, { period / 2, K_UpAxis * reach }, { period, {} } } };
}

/// Bits of paper, and a note that rises from gate to gate.
std::string PutCheer(Level& level, const Vec3f& place, const Vec3f& color, size_t gate)
{
    constexpr int notes[] = { 72, 74, 76, 79, 81, 84 };

    const std::string name = "GATE_CHEER" + std::to_string(gate);
    const Spray       bits{
              .Looks = Spray::Look::Chip, .Color = color, .Count = 40, .Size = 0.022f, .Speed = 1.3f, .Lifetime = 0.9f, .Gravity = 1.6f
    };
    const float pitch = PitchOf(notes[std::min(gate, std::size(notes) - 1)]);
    writer::AddParticles(level.File, name, { .Emitters = { bits.Burst(level) } });
    writer::AddSound(level.File, name + "_NOTE", Synth().Bell(1.2f, pitch, 0.4f).At(0.07f).Bell(1, 2 * pitch, 0.2f).Once());
    const Vec3f above = place + K_UpAxis * 0.25f;
    return level.Put(name, above)
        .Animate({ .Duration  = 0.1f,
                   .Position  = { { 0, above } },
                   .Messages  = { { 0.01f, MsgRestartEmitter }, SoundKey(0.01f, name + "_NOTE") },
                   .AutoStart = false,
                   .PlaysOnce = true });
}

/// Flags that are only to be seen while the mission runs.
void ShowWhileItRuns(Spot mission, const std::vector<Spot>& flags)
{
    PutLinks(mission, "MISSIONUNHIDE", flags);
}

}  // namespace

Shape MakeStrayChick()
{
    Shape chick;
    chick.Use("PLUMAGE", 0.12f)
        .Tint(Yellow, 1)
        .Ball({ 0, 0.04f, 0 }, { 0.034f, 0.03f, 0.04f })
        .Ball({ 0, 0.08f, 0.02f }, { 0.023f, 0.023f, 0.023f });
    chick.Ball({ 0, 0.055f, -0.04f }, { 0.01f, 0.012f, 0.014f }, 6);
    chick.Tint(Orange, 1).Ball({ 0, 0.077f, 0.045f }, { 0.007f, 0.005f, 0.012f }, 6);
    for (const float side : { -1.0f, 1.0f }) {
        chick.Tint(Yellow * 0.9f, 1).Ball({ side * 0.032f, 0.042f, -0.004f }, { 0.008f, 0.016f, 0.024f }, 6);
        chick.Tint(Orange, 1).Beam({ side * 0.012f, 0.015f, 0 }, { side * 0.013f, 0, 0.008f }, 0.003f);
        chick.Tint({}, 1).Ball({ side * 0.013f, 0.087f, 0.037f }, { 0.004f, 0.004f, 0.004f }, 6);
    }
    return chick;
}

Spot PutFind(Spot in, const Vec3f& place, Find what)
{
    constexpr Vec3f floats{ 0, 0.12f, 0 };
    constexpr float noticesHim = 0.4f;  // a chick, who only runs past it, or leaps over it
    switch (what) {
    case Find::Star: return PutStar(in, place);
    case Find::Apple: return PutFruit(in, place, Fruit::Apple);
    case Find::Plum: return PutFruit(in, place, Fruit::Plum);
    case Find::Chick:
        return PutOwnFind(in, place, "IT_CHICK", MakeStrayChick, Yellow, Synth().Tone(0.08f, 2600, 3600).At(0.12f).Tone(0.12f, 2700, 3900),
                          "NEEDSAVE;STARTANIM", noticesHim);
    case Find::Pane:
        return PutOwnFind(in, place + floats, "IT_PANE", MakePane, Glass,
                          Synth().Bell(0.7f, PitchOf(96)).At(0.05f).Bell(0.7f, PitchOf(103), 0.2f), "NEEDSAVE;FARCOLLECT 0.5");
    case Find::Sneezewort: break;
    }
    if (Level& level = in.GetLevel(); level.IsFirst("PETALS"))
        writer::AddMaterial(level.File, "PETALS", { .SecondColor = { 0.68f, 0.68f, 0.62f } });  // white in the shade, too
    return PutOwnFind(in, place + floats, "IT_SNEEZEWORT", MakeSneezewort, White,
                      Synth().Tone(0.2f, 600, 950, 0.25f).At(0.24f).Hiss(0.25f, 4500, 1800), "FARCOLLECT 0.35");
}

Spot PutStarHunt(Spot in, const Places& stars, const Terms& terms)
{
    return PutGathering(in, {}, { MissionType::Collect, WithTheLevel }, Find::Star, stars, terms)
        .Define(TellAtFirst(MissionText::FirstStar));
}

Spot PutColony(Spot in, const Vec3f& coop, const Places& chicks, const Terms& terms)
{
    constexpr Vec3f aroundChick{ 2.4f, 1, 2.4f };

    BuildWithShadow(in, MakeCoop(), coop);
    const Spot mission = PutMission(in, coop, { MissionType::Colony, WithTheLevel, 0, { IconOf(Find::Chick) } }, terms)
                             .Define(TellAtFirst(MissionText::FirstChick))
                             .Define("ASIDETT " + std::to_string(MissionText::Colony));
    PutGateHint(in, coop + Vec3f{ 0.3f, 0, -0.22f }, K_Pi, { "CHICK", MissionText::Colony }, MissionText::AllHome,
                "M_WON " + mission->OwnName);
    for (int number = 0; const Vec3f& chick : chicks) {
        const std::string name = "CHICK" + std::to_string(++number);
        PutFind(mission, chick - coop, Find::Chick).Named(name);
        PutEvent(in, chick, aroundChick, MissionText::Colony).Define(ToldOnce + ";CONDITION_OBJECT;UNHIDE_O_HIDDEN " + name);
    }
    return mission;
}

Spot PutHarvest(Spot in, const Vec3f& place, Find what, const Places& finds, const Vec3f& basket, const Terms& terms)
{
    const Spot mission =
        PutGathering(in, place, { MissionType::Tutorial, "NEEDALLCOLLECT;MISSIONINSMELLO", MissionText::Harvest }, what, {}, terms);
    PutScented(mission, "HARVEST", what, finds);
    if (terms.GetNumber() == 1)
        mission.Define(TellAtFirst(MissionText::HowToFollow));

    constexpr float aside = 0.42f;  // with the goal between it and the flag: who cheers there doesn't hide it
    constexpr float reach = 0.45f;
    const Terms     atBasket{ .Beyond = { { { -aside, 0.25f, 0 }, { 0.36f, 0.25f, 0.36f } } } };  // touched from whichever side
    const Vec3f     beside = basket - Vec3f{ aside, 0, 0 };
    BuildWithShadow(in, MakeBasket(), beside);
    PutLeaps(in, mission, what, finds.size(), beside);
    ShowWhileItRuns(mission, { PutFlag(PutGoalAtFlag(mission, basket - place, reach, atBasket), { 0.13f, 0, 0 }, GoalColor) });
    return mission;
}

Spot PutTrail(Spot in, const Vec3f& place, Find what, const Places& finds, const Terms& terms)
{
    const Spot mission = PutGathering(
        in, place, { MissionType::Tutorial, "NEEDALLCOLLECT;MISSIONINSMELLO;VISIBLECOLLECT 1", MissionText::Harvest }, what, {}, terms);
    PutScented(mission, "HARVEST", what, finds);
    PutGoal(mission, finds.back() - place);
    return mission;
}

Spot PutSweep(Spot in, const Vec3f& place, Find what, const Places& finds, const Terms& terms)
{
    return PutGathering(in, place, { MissionType::CollectTrigger, "", MissionText::Sweep }, what, finds, terms);
}

Spot PutPlumHunt(Spot in, const Vec3f& place, const Places& plums, Terms terms)
{
    constexpr size_t most = 20;

    terms.IsPart    = true;
    const Spot hunt = PutGathering(in, place + Below,
                                   { MissionType::CollectTrigger, "KEYS " + std::to_string(MissionText::MatchKeys), MissionText::Match },
                                   Find::Plum, {}, terms);
    PutScented(hunt, "PLUM", Find::Plum, std::span(plums).first(std::min(plums.size(), most)));
    if (plums.size() <= most)
        return hunt;
    for (const Vec3f& plum : plums)
        hunt.Mark("PLACE", plum - hunt->Position + K_UpAxis * FloatHeight);
    const Spot prize = PutPrizePlum(hunt, plums[most] - hunt->Position).Named("PRIZE");
    PutScentOf(prize, K_UpAxis * -FloatHeight, prize->OwnName);
    return hunt;
}

Spot PutMatch(Spot in, const Vec3f& place, const Places& plums, const Terms& terms)
{
    const Spot hunt = PutPlumHunt(in, place, plums, { .Number = terms.GetNumber() + 1 });
    PutMission(in, place + Below, { MissionType::MiniGame, "AUTOSTARTFORREPLAY;STARTMISSION " + hunt->OwnName }, terms);
    return hunt;
}

void PutPerches(Spot hunt, const Places& plums)
{
    for (const Vec3f& plum : plums)
        hunt.Mark("PERCH", plum - hunt->Position + K_UpAxis * FloatHeight);
}

void PutMischief(Spot in, Spot hunt, const Vec3f& ram, const Places& puffballs)
{
    const std::string runs = "M_RUNNING " + hunt->OwnName;
    ShowWhile(PutTup(in, ram).Named("MATCH_TUP").Define("DONTSAVE;FORCED;SPEED 1.1;SEE_DIST 20;CHASE 1"), runs);
    for (const Vec3f& puffball : puffballs)  // they reach farther than others, and the rules have told of them
        ShowWhile(PutCarriable(in, Carriable::Puffball, puffball).Define("CHILI 0 0.8;TT 0"), runs);
}

Spot PutCairnTour(Spot in, const Vec3f& place, const Places& cairns, const Terms& terms)
{
    const Spot mission = PutMission(in, place, { MissionType::Goto, "", MissionText::Cairns, { "ICON_CAIRN" } }, terms);
    for (const Vec3f& cairn : cairns)
        PutGoal(mission, cairn - place).Build(MakeCairn());
    return mission;
}

Spot PutLap(Spot in, const Vec3f& place, const Places& flags, const Terms& terms)
{
    constexpr float ring = 0.34f, clearOfRing = 0.55f, depth = 0.4f;  // who comes running can stop in it
    constexpr Vec3f aroundRing{ 0.6f, 0.6f, 0.6f };

    const std::string defines = "STARTEVENIFWON;ASKFORSAVE;ASKBEFORELAUNCH " + std::to_string(MissionText::AskToRace);
    MissionKind       lap{ MissionType::TimeCount, defines, MissionText::Lap, { "ICON_CLOCK" } };
    lap.RingRadius      = ring;
    const Spot  mission = PutMission(in, place, lap, terms);
    const Vec3f first   = flags.front() - place;
    // Clear of it on every side, as its volume has corners: else the race would begin anew for ever.
    PutStartPoint(mission, Vec3f{ first.x, 0, first.z } * (clearOfRing / std::max(std::abs(first.x), std::abs(first.z))), first);

    // It asks nobody who only runs across, but tells him once how he gets it.
    const Spot told = PutEvent(in, place, aroundRing, MissionText::StopToRace);
    HideWhile(ShowWhileOffered(told.Define(ToldOnce), mission), "M_WON " + mission->OwnName);

    const auto along = [&](size_t flag) {  // the way that leads to it
        const Vec3f way = flags[flag] - (flag > 0 ? flags[flag - 1] : place);
        return Vec3f{ way.x, 0, way.z }.Normalize();
    };
    std::vector<Spot> shown;
    for (size_t flag = 0; flag < flags.size(); ++flag) {
        const bool  isLast  = flag + 1 == flags.size();
        const Vec3f color   = isLast ? GoalColor : WaypointColor;
        const float heading = HeadingOf(along(flag) + along(isLast ? flag : flag + 1));  // half-way round the bend
        // Who touches a flag has passed it, too.
        const Spot gate = mission
                              .PutVolume({ .Boxes = { { K_UpAxis * 0.5f, { HalfGate, 0.5f, depth / 2 } } },
                                           .Anims = { PutCheer(in.GetLevel(), flags[flag], color, flag) },
                                           .Id    = "EndMissionVolumeAgent_G" },
                                         flags[flag] - place, heading)
                              .Named(isLast ? "GOAL" : "INTER");
        shown.push_back(gate.Build(MakeGate(color), {}).Named("GATE" + std::to_string(flag + 1)));
        const Spot next = shown.back().Build(MakeTape(color), {}).Named("NEXT_GATE");
        next.Animate(Beckon());
        next.Build(MakeGateArrow(color), {}).Named("GATE_ARROW" + std::to_string(flag + 1));
    }
    ShowWhileItRuns(mission, shown);
    return mission;
}

ErrandSpots PutErrand(Spot in, const Vec3f& place, Errand what, const Vec3f& goal, const Terms& terms, const std::string& object)
{
    constexpr const char* keys[] = { "ENTER",           "LANDPOINTJUMP",         "ACTION",      "CARRYOBJECT",
                                     "CARRYOBJECTNAME", "CARRYOBJECTNAMEACTION", "DROPOBJECTS", "KILLENEMIES",
                                     "ENEMYENTER",      "ENEMYNAMEENTER" };

    constexpr float toFlag = 0.28f;  // he is there, and not only in sight of it

    const std::string defines = "MISSIONINSMELLO;SWITCH_" + std::string(keys[static_cast<size_t>(what)]) + " " + object;
    const int         text    = MissionText::FirstErrand + static_cast<int>(what);
    const Spot        mission = PutMission(in, place, { MissionType::Switch, defines, text, { IconOf(what, in.GetLevel()) } }, terms);
    const bool        brings  = what == Errand::CarryOwn || what == Errand::CarryNamed;
    const Spot end = brings ? PutGoalAtFlag(mission, goal - place, toFlag, terms) : PutGoal(mission, goal - place, GetGoalWidth(what));
    if (what == Errand::Defeat)
        return { mission, end };

    const float       aside    = what == Errand::UseNamed ? 0.3f * UseGoal : 0.08f;
    const float       toGround = what == Errand::Perch ? 1 : 0;  // beside a post its pole begins at the foot, or below
    std::vector<Spot> shown{ PutFlag(end, terms.Flag.value_or(Vec3f{ aside, 0, aside }), GoalColor, toGround) };
    if (what == Errand::Press || what == Errand::UseNamed)
        shown.push_back(mission.Mark("ACTIONHELPER", goal - place + K_UpAxis * 0.3f));  // the button, below what hangs higher
    ShowWhileItRuns(mission, shown);
    return { mission, end };
}

Spot PutErrands(Spot in, const Vec3f& place, const Terms& terms)
{
    return PutMission(in, place, { MissionType::Container, "SUCCESSIVEOPEN;AUTOSTARTSUBMISSIONS" }, terms);
}

Spot PutCheck(Spot in, const Vec3f& place, const Vec3f& size, int number, const std::string& defines)
{
    return in.PutVolume("MissionVolumeAgent_G", place, size).Named("MISSION_CHECK" + std::to_string(number)).Define(defines);
}
