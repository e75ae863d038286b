// What there is to do on the moor: climbing, flying, sliding, rafting.

#include "Levels/Sheepwash/Sheepwash.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Dice.h"
#include "Craft/Noise.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Levels/Sheepwash/Peat.h"
#include "Levels/Sheepwash/SheepwashPlan.h"
#include "Levels/Story.h"
#include "Pieces/Bodies.h"
#include "Pieces/Carriables.h"
#include "Pieces/Climbing.h"
#include "Pieces/DeathStage.h"
#include "Pieces/Greenery.h"
#include "Pieces/Ground.h"
#include "Pieces/Guidance.h"
#include "Pieces/Hazards.h"
#include "Pieces/Pickups.h"
#include "Pieces/Rides.h"
#include "Pieces/Rocks.h"
#include "Pieces/Slides.h"
#include "Pieces/Spouts.h"
#include "Pieces/Springs.h"
#include "Pieces/Struck.h"
#include "Pieces/Trails.h"
#include "Pieces/Waypoints.h"

namespace sheepwash {

namespace {

enum Text {
    Cairns = 2200,
    Panes,
    Ride,
    AboutIvy,
    AboutRope,
    AboutPoles,
    AboutGully,
    AboutBall,
    AboutGate,
    AboutCatapult,
    AboutSpout,
    AboutBeck,
    ToYard,
    AboutToadstool,
    AboutSundew,
    BackToTheTop,
    AboutPool,
    AboutTicks,
    AboutStep,
    FourPanes,
    AboutMussels,
    BeckGateIsOpen,
    SlideGateIsOpen,
    AboutAnts,
    AtFirstCairn,
    AboutFrog = AtFirstCairn + 3,
    AboutFork,
    AboutGreenArrow,
    AboutRaftTraps,
    AboutBog,
    ByFootpath,
    AboutSpoons,
    AfterBog,
    LongWayUp,
    AboutIslet,
    AskToBoard,
    AboutLeap,
    AboutBranches,
    AboutBogToLeap,
    AboutFirstSpoon,
    AboutWind,
};
enum Line { SlideIsOpen = 1526, BeckIsOpen };

// For signs: who passes is told no more when that is done; who stops there still is.
const std::string WhileCounting = Story::Cairns.OnlyMeanwhile();
const std::string WhileGlazing  = Story::Panes.OnlyMeanwhile();

constexpr Vec3f Start{ 0, Tops, -9.3f };

/// Behind the crag's first boulder, and so high: who has missed the second spoon gets up again there.
constexpr float CragStepSize = 0.34f;
constexpr Vec3f CragStep{ CragRocks[0].Landing.x, 0.2f, CragRocks[0].Landing.z - (CragRocks[0].Size.y + CragStepSize) / 2 };
constexpr float TorTop = Tops + TorHeight;

constexpr float GateWidth = 2 * GateHalf - 0.1f, GatepostHeight = 0.85f;
constexpr Vec3f BeforePosts{ 0, 0, 0.17f };  ///< there a gate has room to swing

Vec3f OnTops(float x, float z)
{
    return { x, Tops, z };
}

Vec3f AtBottom(float x, float z)
{
    return { x, Bottom, z };
}

/// Slabs, like the tors.
Spot PutRockLedge(Level& level, const Vec3f& foot, const Vec3f& size)
{
    constexpr int   slabs   = 3;
    constexpr float overlap = 1.1f;

    Shape       look;
    const float height = size.y / slabs, half = overlap * height / 2;
    for (int i = 1; i <= slabs; ++i)
        AddRock(look, foot + Vec3f{ 0, height * static_cast<float>(i) - half, size.z / 2 }, { size.x / 2, half, size.z / 2 }, 1,
                31 + static_cast<uint32_t>(i));
    BuildInPlace(level, Unsolid(look));
    return PutLedge(level, foot, size, 0, Shape().Use(OfferUnseen(level)));
}

/// Stones along a line: who runs on is stopped by them. He has to jump to fall there. They reach so far down where a cliff is seen.
Shape MakeParapet(const Places& line, float buried = 0)
{
    constexpr float apart = 0.16f, half = 0.11f;

    Shape parapet;
    float next = 0;
    for (size_t corner = 1; corner < line.size(); ++corner) {
        const float end = Vec3f::Distance(line[corner - 1], line[corner]);
        for (; next <= end; next += apart) {
            const auto  stone  = static_cast<int>(parapet.Mesh.Vertices.size());
            const Vec3f middle = Vec3f::Lerp(line[corner - 1], line[corner], next / end) - K_UpAxis * (buried / 2);
            AddRock(parapet, middle, { half, 0.17f + 0.05f * Random(stone, 2, 5) + buried / 2, half }, 0.2f, static_cast<uint32_t>(stone),
                    0);
        }
        next -= end;
    }
    return parapet;
}

/// Each cairn that isn't counted yet sends up smoke of its own colour, and flat stones with a spot of it stand where its way begins.
constexpr Vec3f SmokeColors[] = { { 1, 0.42f, 0.08f }, { 1, 1, 1 }, { 0.4f, 0.75f, 0.25f } };
constexpr int   ToTors = 0, ToGully = 1, BehindNettles = 2;  ///< in the order of their places

/// Whoever looks that way sees its face.
void PutWaymark(Level& level, const Vec3f& place, int where, float heading)
{
    constexpr Vec3f half{ 0.07f, 0.1f, 0.02f }, blaze{ 0.04f, 0.04f, 0.03f };
    constexpr float middle = 0.085f;

    Shape mark;
    AddRock(mark, K_UpAxis * middle, half, 0.7f, static_cast<uint32_t>(where), 0.3f);
    mark.Use("PAINT").Tint(SmokeColors[where], 1).Ball(K_UpAxis * (middle + 0.02f), blaze, 12);
    level.Build(Unsolid(mark), place, heading);
}

/// Ivy, a rope, two poles and a ledge.
void PutTors(Level& level)
{
    constexpr float poleHeight = TorHeight + 0.38f;

    // Where he climbs and swings they have no foot.
    const auto putTor = [&](float z, const Vec3f& size, bool isBareBefore, bool isBareBehind) {
        PutTor(level, OnTops(TorsX, z), size);
        PutFeetAround(level, GetLand(), OnTops(TorsX, z), { size.x, size.z }, isBareBefore, isBareBehind);
    };

    PutHint(level, OnTops(TorsX - 0.8f, -9.45f), QuarterTurn / 2, { "LEAF", AboutIvy }, State::WallClimbMove).Define(WhileCounting);
    // A little narrower than the rock: who climbs at either end stands safely up there, too.
    PutIvyWall(level, OnTops(TorsX, -9.1f), { 1.26f, TorHeight - 0.016f, 0.3f }).Named("Ivy");
    level.Build(MakeIvy(1.24f, TorHeight - 0.03f, 2, true), OnTops(TorsX, -9.1f));
    putTor(-8.4f, { 1.3f, TorHeight - 0.004f, 1.2f }, true, false);
    PutHint(level, { TorsX + 0.4f, TorTop, -8.2f }, 0, { "ROPE", AboutRope }, State::WalkRope);
    // He still pushes on after he has climbed, or was thrown up here, and would run off the far side. The rope passes over it.
    level.Build(MakeParapet({ { -0.64f, -0.08f, 0 }, { 0.58f, -0.08f, 0 }, { 0.58f, -0.08f, -0.95f } }), { TorsX, TorTop, -7.88f });
    PutCatapult(level, FirstSpoon, { TorsX - 0.1f, TorTop, -8.45f }, 1.1f).Named("FirstSpoon");
    PutHint(level, FirstSpoon + Vec3f{ 0.2f, 0, -0.42f }, K_Pi, { "SPOON", AboutFirstSpoon }).Define(WhileCounting);
    PutWaymark(level, FirstSpoon + Vec3f{ 0.15f, 0, 0.35f }, ToTors, QuarterTurn / 2);
    PutWaymark(level, OnTops(TorsX - 0.75f, -9.2f), ToTors, QuarterTurn);
    PutRope(level, { TorsX, TorTop, -8.05f }, { TorsX, TorTop, -5.85f }).Named("Rope");
    putTor(-5.55f, { 1.2f, TorHeight, 1.1f }, false, true);
    // Whom the toadstool beside it throws up here lands with the key still held, and so does who runs on from the rope.
    level.Build(MakeParapet({ { 0.54f, -0.08f, -0.42f }, { 0.54f, -0.08f, 0.52f }, { -0.54f, -0.08f, 0.52f } }), { TorsX, TorTop, -5.55f });
    PutCheckpoint(level, { TorsX, TorTop, -5.75f }, 0, 0.8f);
    PutHint(level, { TorsX + 0.42f, TorTop, -5.3f }, 0, { "POLE", AboutPoles }, State::PoleLoop);
    PutPole(level, { TorsX, Tops + poleHeight, -4.72f }, poleHeight).Named("FirstPole");
    PutPole(level, { TorsX, Tops + poleHeight, -4.05f }, poleHeight).Named("SecondPole");
    // The last one leans on the wall, with its heather: in a gap the eye would see nothing but rock.
    PutTor(level, OnTops(TorsX, -2.8f), { 1.3f, TorHeight, 1.9f });
    PutTor(level, OnTops(TorsX, -1.7f), { 1.24f, 0.6f, 0.34f });
    PutFeetAround(level, GetLand(), OnTops(TorsX, -2.6f), { 1.3f, 2.3f }, true, true);
    PutRockLedge(level, { TorsX, TorTop, -2.7f }, { 1.3f, LedgeHeight, 0.3f }).Named("Ledge");
    PutTor(level, { TorsX, TorTop, -2.25f }, { 1, LedgeHeight - 0.004f, 0.75f });
    // And behind the cairn.
    level.Build(MakeParapet({ { 0.42f, 0, -0.12f }, { 0.34f, 0, 0.03f }, { -0.34f, 0, 0.03f }, { -0.42f, 0, -0.12f } }),
                { TorsX, TorTop + LedgeHeight, -1.98f });

    level.PutVolume("PlatformCameraAgent_G", { TorsX, TorTop, -4.4f }, { 1.4f, 1, 1.4f });

    // Who falls after the rope needn't begin again at the ivy.
    constexpr float step = 0.12f;
    PutCheck(level, { TorsX, TorTop - 0.1f, -5.55f }, { 1.2f, 0.5f, 1.1f }, 2);
    for (const Spot& thing :
         { PutTor(level, WayBackUp, { 0.4f, step, 0.4f }), PutToadstool(level, WayBackUp + K_UpAxis * step).Named("WayBackUp"),
           PutEvent(level, WayBackUp, { 1.6f, 0.8f * TorHeight, 3 }, AboutToadstool, {}, State::BumpersJump).Define(ToldOnce) })
        ShowWhile(thing, "M_WON MISSION_CHECK2");
}

/// A rock with a plum for who looks about, and a toadstool so far beside it.
void PutLookout(Level& level, const Vec3f& foot, const Vec3f& aside)
{
    constexpr Vec3f buried{ 0, 0.15f, 0 };

    const Vec3f spring = GetLand().On(foot.x + aside.x, foot.z + aside.z);
    PutTor(level, foot - buried, LookoutSize + buried);
    PutFeetAround(level, GetLand(), foot, { LookoutSize.x, LookoutSize.z }, aside.z<0, aside.z> 0);
    PutToadstool(level, spring).Named("LookoutSpring");
    PutEvent(level, spring, { 1.2f, 0.5f, 1.4f }, AboutToadstool, {}, State::BumpersJump).Define(ToldOnce);
    PutGoldenPlum(level, foot + K_UpAxis * LookoutSize.y);
}

Shape MakePuffball(float radius)
{
    Shape puffball;
    puffball.Use("PAINT").Tint({ 0.93f, 0.88f, 0.76f }, 1).Ball({ 0, 0.75f * radius, 0 }, { radius, 0.9f * radius, radius }, 14);
    return puffball.Tint({ 0.42f, 0.33f, 0.22f }, 1).Ball({ 0, 1.63f * radius, 0 }, { 0.2f * radius, 0.05f * radius, 0.2f * radius }, 8);
}

/// They lean on the boulder that he sees first. One blow in their middle plays a little fanfare.
void PutPuffballs(Level& level)
{
    constexpr float apart = 0.5f, away = 0.1f;  // the first in radians
    constexpr float notes = 0.13f;              // seconds from one to the next

    struct Puffball {
        float Radius;
        int   Key;
    };
    const Vec3f boulder      = OnTops(Boulders[0].x, Boulders[0].y);
    const float towardsStart = HeadingOf(Start - boulder);
    for (int number = 0; const auto& [radius, key] : { Puffball{ 0.075f, 67 }, { 0.06f, 72 }, { 0.048f, 76 } }) {
        const Vec3f out   = Quat::SetAxisAngle(towardsStart + apart * static_cast<float>(number - 1), K_UpAxis).RotateVec3(K_ForwardAxis);
        const float pitch = PitchOf(key), note = notes * static_cast<float>(number);
        PutStruck(level, "PUFFBALL" + std::to_string(++number), MakePuffball(radius), boulder + out * (Boulders[0].z + away), 0,
                  { Synth().Hiss(0.2f, 900, 350, 0.3f).At(note).Tone(number == 3 ? 0.7f : 0.3f, 0.94f * pitch, pitch, 0.45f, 0.35f),
                    { .Looks    = Spray::Look::Puff,
                      .Color    = { 0.85f, 0.72f, 0.45f },
                      .Count    = 14,
                      .Size     = 0.06f,
                      .Growth   = 3,
                      .Speed    = 0.35f,
                      .Spread   = 0.8f,
                      .Lifetime = 1.5f,
                      .Opacity  = 0.9f },
                    0.3f });
    }
}

/// Pale stones all along it, no higher than a step: who runs there with his eyes on the radar sees them in time.
Shape MakeRim(float radius)
{
    constexpr int stones = 46;

    Shape rim;
    for (int i = 0; i < stones; ++i) {
        const auto  seed  = static_cast<uint32_t>(i);
        const float angle = 2 * K_Pi * (static_cast<float>(i) + 0.4f * Random(i, 0, 5)) / stones, size = 0.07f + 0.035f * Random(i, 1, 5);
        AddRock(rim, Vec3f{ std::cos(angle), 0, std::sin(angle) } * radius, { size, 0.45f * size, size }, 0.2f, seed, 0);
    }
    return Unsolid(rim);
}

/// Behind its cairn, in parts: what is before the eye fades.
void PutEdgeOfStack(Level& level)
{
    constexpr int   parts = 4, stones = 3;
    constexpr float radius = StackRadius - 0.13f, from = 0.55f * K_Pi, apart = 0.082f * K_Pi, buried = 0.3f;

    for (int part = 0; part < parts; ++part) {
        Places edge;
        for (int stone = 0; stone < stones; ++stone) {
            const float angle = from + apart * static_cast<float>(stones * part + stone);
            edge.push_back(Vec3f{ std::cos(angle), 0, std::sin(angle) } * radius);
        }
        level.Build(MakeParapet(edge, buried), Stack);
    }
}

/// There is thistledown on either side of it.
void PutGully(Level& level)
{
    constexpr float rim = Stack.x + GullyRadius, gap = GullyRadius - StackRadius, wallsMeet = 1.4f;

    const Vec3f flag = OnTops(rim + 1.3f, Stack.z + 0.1f);
    PutCheckpoint(level, flag, -QuarterTurn, 6.6f);  // from wall to wall: nobody falls back to the start
    // Who has flown past it, and falls off the stack, is back there, too.
    level.PutVolume({ .Boxes = { { { 0, 0.3f, flag.x - Stack.x }, { StackRadius, 0.6f, StackRadius } } }, .Id = "CheckpointVolAgent_G" },
                    flag, -QuarterTurn);
    PutHint(level, OnTops(rim + 0.55f, Stack.z - 0.5f), -QuarterTurn, { "THISTLEDOWN", AboutGully }, State::Fly);
    PutEvent(level, OnTops(rim + 1.1f, Stack.z), { 1, 1, 2.4f }, AboutGully, {}, State::Fly).Define(ToldOnce);  // before he is at the edge
    level.Build(MakeRim(GullyRadius + 0.17f), Stack);
    PutEdgeOfStack(level);
    PutCarriable(level, Carriable::Thistledown, OnTops(rim + 0.5f, Stack.z)).Named("NearDown");
    PutWaymark(level, OnTops(rim + 0.35f, Stack.z + 0.36f), ToGully, QuarterTurn);
    PutCarriable(level, Carriable::Thistledown, FarDown).Named("FarDown");
    const std::string untilCounted = ";TEXTWHILE CAIRN2";
    // He strikes a wall on his way down, which costs less than what pits take.
    level.PutVolume("ImpactVolumeAgent_G", Stack - K_UpAxis * wallsMeet, { 2 * GullyRadius, 0.4f, 2 * GullyRadius })
        .Define("NRJLOST 1;TEXT " + std::to_string(AboutGully) + untilCounted);
    PutPit(level, Stack - K_UpAxis * (GullyDepth + 0.02f), { 2 * GullyRadius, GullyDepth - wallsMeet, 2 * GullyRadius })
        .Define("ONLYWARNS " + std::to_string(AboutGully) + untilCounted);
    // All around the stack: who drifts past it is carried up, and sees its top.
    constexpr float middle = GullyRadius - gap / 2, width = 2.4f, height = 2.3f;
    for (const float side : { -middle, middle }) {
        PutUpdraft(level, { Stack.x + side, Tops - 1.5f, Stack.z }, { gap, height, width }, 7);
        PutUpdraft(level, { Stack.x, Tops - 1.5f, Stack.z + side }, { width, height, gap }, 7);
    }
}

/// They grow out of the joints of a wall, from below its coping to above it, in clumps. Before it is at a greater z.
Shape MakeNettlesOnWall(float length, uint32_t seed)
{
    constexpr float apart = 0.05f, joints = 0.14f, underCoping = 0.1f, lowest = 0.2f;

    Shape nettles;
    Dice  dice(seed);
    for (float along = 0; along < length; along += apart) {
        const float clump  = Smooth(0.35f, 0.65f, Patches(along, 0, 0.3f, seed)) * Smooth(0, 0.2f, std::min(along, length - along));
        const bool  isHigh = dice.Roll() < 0.6f;
        const float x      = isHigh ? joints * std::round(along / joints) + dice.Roll(-0.02f, 0.02f) : along;
        const float height = (isHigh ? 0.2f + 0.17f * clump : 0.1f + 0.08f * clump) * dice.Roll(0.85f, 1.1f);
        const float up     = isHigh ? DryStoneWall::Top - underCoping : dice.Roll(lowest, DryStoneWall::Top - underCoping);
        const float out    = isHigh ? dice.Roll(-0.05f, 0.05f) : std::lerp(DryStoneWall::HalfFoot, 0.06f, up / DryStoneWall::Top);
        AddNettle(nettles.At({ x, up, out }, dice.Roll(0, 6)), height);
    }
    return Unsolid(nettles);
}

/// ... and a ball at either end of this. Who has been at the cairn behind walks back: then the nettles are gone.
void PutNettleLane(Level& level)
{
    const std::string untilHeHasBeenThere = "CONDITION_OBJECT;UNHIDE_O_HIDDEN CAIRN3;HIDE_" + Story::Cairns.IsWon();
    constexpr float   wallTop = DryStoneWall::Top - 0.02f, tuft = 0.1f;

    // Told to who has the nettles before him, and not to who passes by.
    PutHint(level, OnTops(-2, LaneZ - 0.5f), -QuarterTurn, { "SHEEP", AboutBall }, State::BallWalking, -QuarterTurn).Define(WhileCounting);
    PutFleeceBall(level, OnTops(-2.4f, LaneZ)).Named("NearBall");
    PutWaymark(level, OnTops(-1.65f, LaneZ - 0.34f), BehindNettles, QuarterTurn);
    PutFleeceBall(level, OnTops(-7.1f, LaneZ + 0.85f)).Named("FarBall");
    const auto putNettles = [&](const Vec3f& place, float radius) {
        // He is thrown there, and not among the others. From there he sees the ball.
        const Vec3f clear    = OnTops(place.x < -5 ? -7.5f : -1.9f, LaneZ + 0.4f);
        const bool  isOnWall = place.y > Tops;
        (isOnWall ? PutStings : PutNettles)(level, place, radius, untilHeHasBeenThere).Mark("CLEAR", clear - place);
    };
    for (const float x : { -3.7f, -4.6f, -5.5f })
        putNettles(OnTops(x, LaneZ), LaneHalf - 0.1f);
    constexpr float first = -3.9f, last = -5.3f;
    for (const float side : { -1.0f, 1.0f }) {  // nobody balances or squeezes past them, or leaps so far
        for (float x = first; x > last; x -= 1.7f * tuft) {
            putNettles(OnTops(x, LaneZ + side * (LaneHalf - 0.04f)) + K_UpAxis * wallTop, tuft);
            putNettles(OnTops(x, LaneZ + side * (LaneHalf - 1.2f * tuft)), 1.2f * tuft);
        }
        const Vec3f end = OnTops(side < 0 ? last - tuft : first + tuft, LaneZ + side * LaneHalf);
        level.Build(MakeNettlesOnWall(first - last + 2 * tuft, side < 0 ? 5 : 6), end, side < 0 ? 0 : K_Pi).Define(untilHeHasBeenThere);
    }
    // For who rides. Who walks back would have the ones above the nettles right before his eyes.
    constexpr Vec3f aboveNettles{ 0, 0.15f, 0 };
    PutBallBonus(level, OnTops(-3.5f, LaneZ) + aboveNettles, BallBonus::Boost).Define(untilHeHasBeenThere);
    PutBallBonus(level, OnTops(-5.8f, LaneZ) + aboveNettles, BallBonus::Brake).Define(untilHeHasBeenThere);
    PutBallBonus(level, OnTops(-1.4f, -4.3f), BallBonus::Slide);
}

/// A flag comes out of it when he has been there; until then it smokes, and his nose leads to it.
void MarkCairn(Level& level, const Vec3f& place, int where)
{
    const std::string name = "CAIRN" + std::to_string(where + 1), smoke = "FX_SMOKE_OF_" + name;

    constexpr float seconds = 0.6f;
    constexpr Vec3f sunk{ 0, -0.56f, 0 }, size{ 0.5f, 0.5f, 0.5f };

    const Spot flag         = PutFlag(level, place + sunk, GoalColor);
    flag->Rotation          = Quat::SetAxisAngle(K_Pi, K_UpAxis);  // away from the eye of who stands there and looks back down the lane
    const std::string rises = flag.Animate({ .Duration   = seconds,
                                             .Position   = { { 0, place + sunk }, { seconds, place } },
                                             .AutoStart  = false,
                                             .PlaysOnce  = true,
                                             .NeverAgain = true });
    PutEvent(level, place, size, AtFirstCairn + where, { rises }).Named(name).Define("INGAME_TEXT_NO_DORVAUX;TEXT_ONCE");
    HideWhile(PutScentOf(level, place, name), Story::Cairns.IsWon());
    OfferEffect(level, smoke,
                { Spray{ .Looks    = Spray::Look::Puff,
                         .Color    = SmokeColors[where],
                         .Count    = 9,
                         .Size     = 0.2f,
                         .Growth   = 6,
                         .Speed    = 0.65f,
                         .Spread   = 0.12f,
                         .Lifetime = 5,
                         .Opacity  = 0.6f }
                      .Steady(level) });
    HideWhile(ShowWhile(level.Put(smoke, place + K_UpAxis * 0.2f), "O_HIDDEN " + name), Story::Cairns.IsWon());
}

void PutTops(Level& level)
{
    level.StartAt(Start);
    PutExit(level, OnTops(0, -10.9f), K_Pi, "YARD", "SW").Define("WITHMENU").Define(WhileCounting);
    PutHint(level, OnTops(0.65f, -10.5f), K_Pi, { "HOUSE", ToYard });
    PutSavePoint(level, TopLantern);
    PutLife(level, OnTops(-1.3f, -2.1f));  // where the gate doesn't swing through it

    PutLookout(level, Lookout, LookoutSpring - Lookout);
    PutPuffballs(level);
    PutTors(level);
    PutGully(level);
    PutNettleLane(level);
    PutCheckpoint(level, OnTops(2.1f, -8.7f), QuarterTurn, 4.6f);  // before the ivy, and the ants
    PutCheckpoint(level, OnTops(-0.9f, -4.2f), 0, 4.4f);           // before the gully, for who comes from the nettles or the gate
    PutCheck(level, Below, { 0.1f, 0.1f, 0.1f }, 1, Rules{ Rule::AutoStart, Rule::OnlyInStoryMode, { Rule::StartScene, "WISP" } });
    const std::string slideIsOpen = AddGlimpse(level, "SLIDEOPEN", { { -1.6f, Tops + 0.7f, -4.4f }, OnTops(0, WallZ) },
                                               { { 0, Tops + 0.6f, -2.8f }, OnSlide(3) }, SlideIsOpen);
    PutCairnTour(level, Below, { std::begin(CairnPlaces), std::end(CairnPlaces) },
                 { .Task    = Story::Cairns,
                   .Defines = Rules{ SavesByItself,
                                     Rule::AutoStartIfNotWon,
                                     Rule::OnlyInStoryMode,
                                     Rule::IntroducedOnce,
                                     Rule::InSmell,
                                     { Rule::SceneAfterClose, slideIsOpen } },
                   .Text    = Cairns });
    for (const int where : { ToTors, ToGully, BehindNettles })
        MarkCairn(level, CairnPlaces[where], where);
    const std::string whenCounted = Story::Cairns.IsOver();  // right before he is shown it
    PutSwingingGate(level, OnTops(0, WallZ) - BeforePosts, 0, whenCounted, GateWidth);
    PutGateHint(level, OnTops(1.25f, WallZ - 0.3f), 0, { "CAIRN", AboutGate }, SlideGateIsOpen, whenCounted).Define(WhileCounting);
    // Until then nobody flies over it either: a wall's bounds end at its gate.
    constexpr float high = 5, slips = 2 * GateHalf, before = WallZ - 0.36f;
    constexpr Vec3f above{ 0, GatepostHeight, 0 };
    HideWhile(PutFender(level,
                        { OnTops(slips, WallZ) + above, OnTops(GateHalf, before) + above, OnTops(-GateHalf, before) + above,
                          OnTops(-slips, WallZ) + above },
                        high),
              whenCounted);
    HideWhile(PutEvent(level, OnTops(-0.4f, before) + above, { 5.2f, 2, 0.8f }, AboutWind).Define("INGAME_TEXT_NO_DORVAUX;TEXT_ONCE"),
              whenCounted);
    // Whoever runs or rolls up to the wall beside the gap, and only pushes on, slips into it.
    constexpr float outer = 1.35f, widest = 1, inner = 0.36f, foot = WallZ - 0.27f, reach = WallZ - 0.42f;
    PutFender(level, { OnTops(outer, foot), OnTops(widest, reach), OnTops(inner, foot) }, GatepostHeight);
    PutFender(level, { OnTops(-inner, foot), OnTops(-widest, reach), OnTops(-outer, foot) }, GatepostHeight);
    // Who comes along the wall sees neither the gap nor what lies behind it; and who runs up to it is led in between others.
    for (const float side : { -0.47f, 0.47f })
        for (const Vec3f& place : { OnTops(side, WallZ) + K_UpAxis * GatepostHeight, OnTops(1.6f * side, WallZ - 1.1f) })
            ShowWhile(PutFlag(level, place, WaypointColor), whenCounted);
    for (const Vec4f& patch : { Vec4f{ 1.3f, -4.8f, 2.4f, -1.8f }, { -3, -5.2f, 1.3f, -4.8f } })
        PutReminder(level, OnTops((patch.x + patch.z) / 2, (patch.y + patch.w) / 2), { patch.z - patch.x, 0.8f, patch.w - patch.y },
                    Story::GetBriefing(Story::PeatSlide), Story::Cairns, Story::PeatSlide);
    PutHint(level, OnTops(-1.9f, -0.5f), -QuarterTurn, { "TICK", AboutTicks });  // a ball passes on either side
    // In time, whether he comes from between the tors or along the wall behind them.
    for (const Vec4f& patch : { Vec4f{ 2.6f, -7.9f, 5.4f, -6.1f }, { 3.4f, -6.1f, 5.4f, -3.9f }, { 4.4f, -10.8f, 5.4f, -7.9f } })
        PutEvent(level, OnTops((patch.x + patch.z) / 2, (patch.y + patch.w) / 2),
                 { patch.z - patch.x, 0.8f * TorHeight, patch.w - patch.y }, AboutAnts)
            .Define(ToldOnce);
}

/// A place every so far down it.
Places GetSlideWay(SlideWay on, float from = SlideFrom, float to = SlideTo, float step = 1)
{
    Places way;
    for (float z = from; z < to; z = GoDown(on, z, step))
        way.push_back(on(z));
    if (Vec3f::Distance(way.back(), on(to)) < step / 2)
        way.pop_back();
    way.push_back(on(to));
    return way;
}

/// How far down one comes to a z.
float GetRun(const Places& way, float z)
{
    float run = 0;
    for (size_t i = 1; i < way.size() && way[i - 1].z < z; ++i)
        run += Vec3f::Distance(way[i - 1], way[i]) * std::min((z - way[i - 1].z) / (way[i].z - way[i - 1].z), 1.0f);
    return run;
}

/// Where the leap lies beside the bend the picture of the peat is the same on both, along and across, so that one sees no edge between
/// them.
void JoinGrain(Slide& leap, const Places& way, const Places& bend)
{
    constexpr float step = 0.05f, apart = 2.2f;

    // So far along its picture, which has the same share of each piece of the way.
    const auto getPicture = [](const Places& on, float z) {
        const auto  next   = std::ranges::find_if(on.begin() + 1, on.end() - 1, [z](const Vec3f& place) { return place.z >= z; });
        const float pieces = static_cast<float>(next - on.begin() - 1) + (z - (next - 1)->z) / (next->z - (next - 1)->z);
        return GetRun(on, SlideTo) / SlidePicture * pieces / static_cast<float>(on.size() - 1);
    };
    const auto  getBend  = [&](float x, float z) { return getPicture(bend, FindNearest(OnSlide, x, z).y); };
    const auto  getApart = [](float z) { return FindNearest(OnSlide, OnLeap(z).x, z).x; };
    const auto  getShift = [&](float z) { return getBend(OnLeap(z).x, z) - getPicture(way, z); };
    const float middle   = (LeapFrom + LeapTo) / 2;
    float       parts = LeapFrom, meets = LeapTo;
    while (parts < middle && getApart(parts) < SlideWidth)
        parts += step;
    while (meets > middle && getApart(meets) < SlideWidth)
        meets -= step;
    const float whole = std::round(getShift(meets) - getShift(parts));  // whole pictures don't show
    for (writer::MeshVertex& vertex : std::span(leap.Looks.Mesh.Vertices).first(leap.FloorSize)) {
        const Vec3f at     = leap.Middle + vertex.Position;
        const float z      = FindNearest(OnLeap, at.x, at.z).y;
        const float shared = getBend(at.x, at.z) - vertex.Uv.x - (z > middle ? whole : 0);
        const float own    = std::lerp(getShift(parts), getShift(meets) - whole, Smooth(parts, meets, z));
        vertex.Uv.x += std::lerp(own, shared, Smooth(apart, SlideWidth, getApart(z)));

        const float across = std::min(2 * FindNearest(OnSlide, at.x, at.z).x / SlideWidth, 1.0f);  // of the bend
        const float isEdge = Smooth(0.62f, 0.35f, getApart(z)) * Smooth(1, 0.5f, across);
        vertex.Uv.y        = (1 + std::lerp(std::abs(2 * vertex.Uv.y - 1), GetWayAcross(across) / GetWayAcross(1), isEdge)) / 2;
    }
}

/// Where they part and meet the bend is seen, and not what the leap has below it. Answers how high they are.
Shape::Height PutSlides(Level& level)
{
    constexpr float apart = 0.01f, fine = 0.25f;

    const auto beside = [](SlideWay own, SlideWay other, float higher) {
        return Turf{ .Material = "MOOR",
                     .Repeat   = TurfRepeat,
                     .Color    = GetLand().Color,
                     .Other    = [=](float x, float z) { return GetFloor(other, x, z) + higher; },
                     .Side = [=](float z, float side) { return GetSideShare(own, z, side); } };
    };
    const Places       bend = GetSlideWay(OnSlide, SlideFrom, SlideTo, fine), leap = GetSlideWay(OnLeap, LeapFrom, LeapTo, fine);
    std::vector<Slide> slides{ MakeSlide(level, bend, SlideWidth, Slope::Peat, beside(OnSlide, OnLeap, apart)),
                               MakeSlide(level, leap, SlideWidth, Slope::Peat, beside(OnLeap, OnSlide, -apart)) };
    JoinGrain(slides[1], leap, bend);
    for (Slide& slide : slides) {
        for (writer::MeshVertex& vertex : std::span(slide.Looks.Mesh.Vertices).first(slide.FloorSize))
            vertex.Color = Vec4f::FromVec3(GetPeatColor(slide.Middle.x + vertex.Position.x, slide.Middle.z + vertex.Position.z));
        level.Build(slide.Looks, slide.Middle);
    }
    PutSpills(level);
    return GetHeightOfSlides(slides);
}

/// As seen from there: whoever gets onto it, past the '!' too, is in the race.
std::vector<writer::CollisionVolume::Box> GetHeadOfSlide(const Vec3f& from)
{
    constexpr float begins = 0.4f, length = 4, step = 0.4f, half = 0.4f;

    std::vector<writer::CollisionVolume::Box> boxes;
    for (const Vec3f& middle : GetSlideWay(OnSlide, SlideFrom + begins, GoDown(OnSlide, SlideFrom, length), step))
        boxes.push_back({ middle + K_UpAxis * half / 2 - from, { half, half, half } });
    return boxes;
}

/// On so much of it before a z, and not beside it; in a cup, too.
void TellOnSlide(Level& level, int text, float end, float length)
{
    constexpr float stretch = 1;  // so long it is straight enough

    for (float to = end; length > 0; length -= stretch) {
        const float from = GoDown(OnSlide, to, -std::min(length, stretch));
        const Vec3f a = OnSlide(from), b = OnSlide(to);
        PutEvent(level, Vec3f::Lerp(a, b, 0.5f) - K_UpAxis * 0.2f, { SlideWidth, 1.5f, Vec3f::Distance(a, b) }, text)
            .Define("INGAME_TEXT_NO_DORVAUX;TEXT_ONCE;ALWAYS_ACTIVE")
            ->Rotation = Quat::SetAxisAngle(HeadingOf(b - a), K_UpAxis);
        to             = from;
    }
}

/// Blue flags on either way. Those that keep his place are red, and no others are on the slide.
void SignFork(Level& level)
{
    constexpr float rim = 0.85f, round = 10.2f, straight = 10.4f;
    constexpr float beforeRest = 0.15f, early = 1.6f;  // behind the first bog; and who begins again at the flag first reads why

    for (const float side : { -rim, rim }) {
        for (const float z : { straight, LeapLip })
            PutFlag(level, Across(OnLeap, z, side), WaypointColor);
        PutFlag(level, Across(OnSlide, round, side), WaypointColor);
    }
    TellOnSlide(level, AboutFork, SlideRests[RestAtFork] - beforeRest, early);
}

void PutHillside(Level& level)
{
    const Shape::Height ground = PutSlides(level);
    DressSlide(level, ground);
    CloseGaps(level, ground);
    SignFork(level);
    // From the top one sees little more of it than a side of its first bend: flags tell that a way leads down there.
    for (const float z : { 1.0f, 2.1f, 3.2f })
        for (const float side : { -0.95f, 0.95f })
            PutFlag(level, Across(OnSlide, z, side), WaypointColor);
    constexpr float early     = 2.3f;  // a second before it, and where the fork's two ways have parted: only one has a step
    constexpr float beforeBog = 1.5f, inTime = 4.2f, beforeRest = 0.8f;  // the second: two seconds
    const Places    bend      = GetSlideWay(OnSlide);
    constexpr float beforeLip = 0.5f;
    PutTakeOff(level, OnLeap, LeapLip - beforeLip);
    for (const SlideStep& step : SlideSteps) {
        PutSlideStep(level, step);
        PutTakeOff(level, OnSlide, GoDown(OnSlide, step.Z, -SlideTakeOff));
        TellOnSlide(level, AboutStep, step.Z, early);
    }
    PutSlideBog(level, LeaptBog, ground, AfterBog);
    for (const SlideBog& bog : SteeredBogs) {
        const float begins = GoDown(OnSlide, bog.Z, -bog.HalfLength);
        PutSlideBog(level, bog, ground, AfterBog);
        if (bog.HasTakeOff)
            PutTakeOff(level, OnSlide, GoDown(OnSlide, begins, -SlideTakeOff));
        // But whoever begins again there first reads why.
        const float rest = *std::prev(std::ranges::upper_bound(SlideRests, begins));
        const float room = GetRun(bend, begins) - GetRun(bend, rest) - beforeRest;
        bog.HasTakeOff ? TellOnSlide(level, AboutBogToLeap, begins, std::min(inTime, room))
                       : TellOnSlide(level, AboutBog, begins, beforeBog);
    }
    PutLowBranches(level, AboutBranches);
    TellOnSlide(level, AboutBranches, GoDown(OnSlide, SlideRests[RestAtBranches], -beforeLip),
                beforeBog);  // who comes back to that flag reads why
    level.PutVolume("BehindCameraAgent_G", AtBottom(0, (SlideFrom + SlideTo) / 2), { 2 * HillHalf - 2, Tops + 1, SlideTo - SlideFrom - 2 });

    Places way = GetSlideWay(OnSlideWay, SlideFrom, SlideTo - 1.3f);
    way[0].z -= 0.4f;
    for (const float before : { 0.8f, 0.5f })  // straight between the flags, where he still slides without steering
        way.push_back({ 0, OnSlide(SlideTo - before).y, SlideTo - before });
    level.StartAt(OnTops(0, WallZ - 0.3f), 0, "SLIDE");  // who gives up
    const Vec3f ring = OnTops(0, WallZ + 0.8f);
    PutGlide(level, ring, way,
             { .Task    = Story::PeatSlide,
               .Defines = Rules{ SavesByItself,
                                 Rule::InSmell,
                                 { Rule::MissedText, ByFootpath },
                                 { Rule::LevelIfLost, "SW P_PAKO SLIDE" },
                                 { Rule::TimeToBeat, 26 },  // who neither leaps nor pushes on takes longer
                                 { Rule::MostTime, 60 } },  // in a cup: its clock runs on for who has been in some bogs
               .Time    = 40,
               .Price   = 0,
               .AlsoAt  = GetHeadOfSlide(ring) });
    PutCheckpoint(level, OnTops(0, WallZ + 0.5f));  // nobody is caught between its post and the wall
    // Whoever slides into a bog goes on from here or from further down. He passes them also on another try.
    constexpr float before = 0.35f, onSlide = 0.35f;
    level.PutVolume({ .Boxes = { { { 0, 0, before + onSlide }, { SlideWidth, 0.6f, 0.15f } } }, .Id = "CheckpointVolAgent_G" },
                    OnTops(0, SlideFrom - before));
    for (const float z : SlideRests)
        PutCheckpoint(level, OnSlide(z), HeadingOf(OnSlide(z + 0.1f) - OnSlide(z)), SlideWidth, 0.3f);

    HideWhile(PutReminder(level, AtBottom(0, SlideTo + 0.5f), { 10, 1, 2.4f }, BackToTheTop, Story::Cairns, Story::PeatSlide),
              Story::PeatSlide.IsRunning());  // who runs down beside it gets there, too
    PutCatapult(level, AtBottom(2.3f, 26.6f), OnTops(1.8f, -0.4f), 2.5f);
    for (const Vec3f& meadow : { GetLand().On(6.2f, 22), GetLand().On(-3.6f, 20.3f) })
        PutEvent(level, meadow - K_UpAxis * 0.3f, { 4, 1.5f, 0.8f }, LongWayUp).Define(ToldOnce);
    PutHint(level, AtBottom(2.9f, 26.8f), K_Pi, { "SPOON", AboutCatapult });  // elsewhere no spoon throws him so far back
    PutFlag(level, AtBottom(2.9f, 26.95f), { 1, 1, 0.95f });                  // the texts name it: another spoon stands as near
}

/// The last spoon throws him back to the pool.
void PutCrag(Level& level)
{
    constexpr float seat = 0.1f, buried = 0.4f;
    const auto& [first, next, crag] = CragRocks;

    for (const CragRock& rock : CragRocks) {
        const Vec3f middle = rock.Landing + rock.Middle, ground = GetLand().On(middle.x, middle.z);
        PutTor(level, ground - K_UpAxis * buried, { rock.Size.x, middle.y - ground.y + buried, rock.Size.y });
        PutFeetAround(level, GetLand(), ground, rock.Size, &rock == &first, false);
    }
    PutTor(level, GetLand().On(CragStep.x, CragStep.z) - K_UpAxis * buried, { CragStepSize, buried + CragStep.y, CragStepSize });

    PutCatapult(level, CragSpoon, first.Landing + K_UpAxis * seat);
    PutToadstool(level, first.Landing).Named("CragSpring");
    PutCatapult(level, next.Landing, crag.Landing, 1.5f).Named("CragSpoon");
    PutCatapult(level, crag.Landing + Vec3f{ -0.7f, 0, -0.45f }, AtBottom(-1.1f, 26.6f)).Named("LastSpoon");
    level.Build(MakeParapet({ { -0.8f, 0, 0.5f }, { -0.8f, 0, -0.7f }, { 0.8f, 0, -0.7f }, { 0.8f, 0, 0.5f } }),
                crag.Landing + crag.Middle);
    PutFlag(level, next.Landing + Vec3f{ -0.27f, 0, -0.5f }, WaypointColor);
    PutFlag(level, crag.Landing + Vec3f{ 0.55f, 0, -0.8f }, GoalColor);
    PutHint(level, CragSpoon + Vec3f{ 0.45f, 0, 0.35f }, K_Pi, { "SPOON", AboutSpoons });
}

/// From the stone in the middle of the pool towards three of its sides: he sees what lies there, and goes straight to it.
constexpr Vec3f PoolSteps[] = { { 0.76f, 0, 0 }, { 0, 0, -0.72f }, { 0, 0, 0.72f } };

/// One lies beyond stepping stones, one under mud, one on the hut and one in the reeds.
Places HidePanes(Level& level)
{
    constexpr float towardsRim = 0.7f;  // so long are the outer ones: who lets go too early in a jump still lands on one

    constexpr float overshoot = 0.3f;  // beyond the middle one there is only water
    constexpr float tooShort  = 0.1f;  // one jump from where he came down on the first one

    const Vec3f middle{ Pool.GetCentre().x, Pool.Min.y, Pool.GetCentre().z }, stone{ 0.46f, Bottom - Pool.Min.y, 0.6f };
    PutTor(level, middle + Vec3f{ (tooShort - overshoot) / 2, 0, 0 }, stone + Vec3f{ overshoot + tooShort, 0, 0 });
    for (const Vec3f& step : PoolSteps)
        PutTor(level, middle + step, step.x == 0 ? Vec3f{ stone.z, stone.y, towardsRim } : Vec3f{ towardsRim, stone.y, stone.z });
    // He sees what he leaps from, and onto. Who runs along the rim doesn't come into it.
    level.PutVolume("PlatformCameraAgent_G", { middle.x, Bottom, middle.z }, { 2.4f, 1.2f, 2.2f });
    // Nor but for where he leaps onto the first one.
    constexpr float kerb = 0.3f, along = 0.9f;
    const Vec3f     half = Pool.GetHalfSize();
    for (const Vec3f& step : PoolSteps) {
        const Vec3f way = Vec3f(step).Normalize();
        level.PutVolume("PlatformCameraAgent_G", Vec3f{ middle.x, Bottom, middle.z } + way * (std::abs(way.DotProduct(half)) + kerb),
                        way.x == 0 ? Vec3f{ along, 1.2f, 1.8f * kerb } : Vec3f{ 1.8f * kerb, 1.2f, along });
    }
    // Where nothing else bites, of which he is told: so each hint has its time.
    HideWhile(PutEvent(level, { middle.x + 0.55f, Bottom, middle.z }, { 3.5f, 1, 3.8f }, AboutPool).Define(ToldOnce), "O_HIDDEN PANE1");

    const Spot spout = PutSpout(level, AtBottom(-2.5f, 31.2f), 0.55f, 1.2f, K_Pi);
    PutMudHeap(level, Mud).Named("MUD_HEAP");
    // For the eye, which would be in it, and see what it hides. It slips over it: what is steeper sends it up above his head.
    constexpr float eyesRoom = 0.26f;
    Shape           around   = Unsolid(Shape().Use(OfferUnseen(level)).Ball({}, { eyesRoom, eyesRoom, eyesRoom }, 8));
    around.Mesh.Spheres      = { { { 0, 0, 0, eyesRoom }, SurfaceFlag::StopsCamera } };
    HideWhile(level.Build(around, Mud), "O_HIDDEN MUD_HEAP");
    const std::string washed = AddGlance(level, "WASHED", { Mud + Vec3f{ 0.1f, 0.75f, -1.75f }, Mud + Vec3f{ -0.1f, 0.2f, 0 } }, 2.7f);
    PutSpoutLever(level, Mud + Vec3f{ 0.42f, 0, -0.15f }, spout, HeadingOf(Mud - spout->Position)).Define("PLAYRTC " + washed);
    // The sign's words, also for who goes straight to the heap, or strikes it. There is nothing to do once the water runs there.
    for (const Spot& hint : { PutHint(level, AtBottom(-0.75f, 30.8f), -QuarterTurn / 2, { "DROP", AboutSpout }),
                              PutEvent(level, Mud, { 1.3f, 0.6f, 1.3f }, AboutSpout).Define(ToldOnce + ";TEXT_ON_SIGN;UNLABELLED") })
        HideWhile(hint.Define(WhileGlazing), "O_HIDDEN SPOUT_LEVER");

    PutToadstool(level, Hut + Vec3f{ -1.1f, 0, 0 });
    PutHint(level, Hut + Vec3f{ -1.65f, 0, 0.25f }, QuarterTurn / 2, { "TOADSTOOL", AboutToadstool }, State::BumpersJump);

    PutReeds(level, Reeds + Vec3f{ -0.47f, 0, 0.08f }, 0.5f);  // the pane gleams before them for who comes from the slide
    // In time for who dashes, from wherever he comes, and before he is told of the mussels.
    PutEvent(level, Sundew + K_ForwardAxis * 0.45f, { 4.7f, 1, 5.1f }, AboutSundew).Define("INGAME_TEXT_NO_DORVAUX;TEXT_ONCE");
    PutEvent(level, Mussels, { 2, 1, 3.4f }, AboutMussels).Define(ToldOnce);
    PutReeds(level, AtBottom(-4.6f, 30.6f));
    // Before it sees him, from wherever he comes.
    HideWhile(PutEvent(level, Frog + Vec3f{ 0.5f, 0, -0.1f }, { 4.2f, 1, 5 }, AboutFrog).Define(ToldOnce), Story::Panes.IsWon());
    return { { middle.x, Bottom, middle.z }, Mud, HutTop, Reeds };
}

void PutWash(Level& level)
{
    PutCheckpoint(level, AtBottom(0, SlideTo + 2.3f), 0, 10.6f, 0.9f);  // from wall to wall: nobody slides down twice
    PutSavePoint(level, Lantern);
    PutFullLife(PutPot(level, AtBottom(4.4f, 31.6f)), { 0, 0, -0.35f });
    const Vec3f       jetty      = BeckGate + Vec3f{ 0, 0, 2.5f };
    const std::string beckIsOpen = AddGlimpse(level, "BECKOPEN", { BeckGate + Vec3f{ 1, 0.7f, -2.2f }, BeckGate },
                                              { BeckGate + Vec3f{ 0, 0.6f, -0.9f }, jetty + K_UpAxis * 0.5f }, BeckIsOpen);
    const Spot        sweep      = PutSweep(level, AtBottom(0.25f, 27.8f), Find::Pane, {},
                                            { .Task    = Story::Panes,
                                              .Defines = Rules{ Rule::AutoStartIfNotWon,
                                                    Rule::LevelSuccess,
                                                    Rule::OnlyInStoryMode,
                                                    Rule::InSmell,
                                                    { Rule::SceneAfterClose, beckIsOpen } },
                                              .Text    = Panes,
                                              .Title   = FourPanes });
    for (int number = 0; const Vec3f& place : HidePanes(level)) {
        const float sunk = place.x == Mud.x ? 0.09f : 0;  // else its top would show through the mud
        PutScentOf(level, place,
                   PutFind(sweep, place - K_UpAxis * sunk - sweep->Position, Find::Pane).Named("PANE" + std::to_string(++number))->OwnName);
    }
    const std::string whenGlazed = Story::Panes.IsOver();
    PutSwingingGate(level, BeckGate - BeforePosts, 0, whenGlazed, GateWidth);
    PutGateHint(level, BeckGate + Vec3f{ 0.65f, 0, -0.3f }, 0, { "RAFT", AboutBeck }, BeckGateIsOpen, whenGlazed).Define(WhileGlazing);
    // Who runs straight on reads it, too, before he is taken on board.
    HideWhile(ShowWhile(PutEvent(level, BeckGate - Vec3f{ 0, 0, 1.2f }, { 2.6f, 1, 1.8f }, BeckGateIsOpen).Define(ToldOnce), whenGlazed),
              Story::Raft.IsWon());
}

/// On the wild side.
Vec3f GetIsletPlum()
{
    constexpr float middle = (BeckForksAt + BeckMeetsAt) / 2;
    return Beck.GetLine().At(middle, GetRaftWay(middle, true));
}

/// Stones with reeds on them, and flags on the banks beside its head: red ones on the wild side, as on the slide.
void PutIslet(Level& level, const BeckLine& line)
{
    constexpr float apart = 0.27f, radius = 0.17f;
    constexpr Vec3f red{ 0.85f, 0.12f, 0.08f };

    for (float along = BeckForksAt; along < BeckMeetsAt; along += apart) {
        PutBoulder(level, line.At(along), radius);
        PutReeds(level, line.At(along) + K_UpAxis * 0.1f, 0.13f);
    }
    for (const float along : { BeckForksAt - 0.5f, BeckMeetsAt })
        for (const float side : { -1.0f, 1.0f })
            PutFlag(level, line.At(along, side * (BeckLine::HalfWidth + 0.22f)) + K_UpAxis * BeckLine::BankHeight,
                    side < 0 ? red : WaypointColor);
}

/// Afloat, so long, and in that colour.
Shape MakeFloatingDuck(float length, const Vec3f& down)
{
    constexpr Vec3f bill{ 1, 0.56f, 0.08f };

    const auto at = [=](float y, float z) { return Vec3f{ 0, y, z } * length; };
    Shape      duck;
    duck.Use("PAINT").Tint(down, 1).Ball(at(0.14f, 0), at(0.24f, 0.5f) + Vec3f{ 0.3f * length, 0, 0 });
    duck.Beam(at(0.2f, -0.4f), at(0.42f, -0.62f), 0.07f * length).Beam(at(0.2f, 0.3f), at(0.6f, 0.4f), 0.11f * length);
    duck.Ball(at(0.66f, 0.44f), Vec3f{ 0.18f, 0.17f, 0.2f } * length);
    duck.Tint(bill, 1).Ball(at(0.62f, 0.68f), Vec3f{ 0.1f, 0.04f, 0.15f } * length, 8);
    duck.Tint({}, 1);
    for (const float side : { -0.14f, 0.14f })
        duck.Ball(at(0.71f, 0.54f) + Vec3f{ side * length, 0, 0 }, Vec3f{ 0.035f, 0.04f, 0.035f } * length, 6);
    return Unsolid(duck);
}

/// In the calm way, behind their mother. When the wisp has come by they make for the bank, and watch who goes past.
void PutDucklings(Spot ride, const BeckLine& line)
{
    constexpr int   count = 5, keys = 30;
    constexpr float first = 22.5f, apart = 0.3f, afloat = 0.62f, ashore = 1.3f, swims = 1.6f, climbs = 0.5f, late = 0.12f, unaware = 0.5f,
                    hop     = 0.08f;
    constexpr float bobbing = 0.9f, lean = 0.1f;

    Level& level = ride.GetLevel();
    writer::AddMesh(level.File, "FLOATING_DUCK", MakeFloatingDuck(0.18f, { 0.97f, 0.96f, 0.92f }).Mesh);
    writer::AddMesh(level.File, "FLOATING_DUCKLING", MakeFloatingDuck(0.11f, { 1, 0.82f, 0.25f }).Mesh);
    writer::AnimFrame alarm{ .AutoStart = false, .PlaysOnce = true };
    for (int duck = 0; duck < count; ++duck) {
        const float from = first - apart * static_cast<float>(duck), to = from + 2.4f,
                    wait   = unaware + late * static_cast<float>(count - 1 - duck);
        const auto placeAt = [&](float time) {
            const float swum = Smooth(0, swims, time - wait), climbed = Smooth(swims, swims + climbs, time - wait);
            const float left   = std::lerp(afloat + 0.05f * Wave(0.37f * static_cast<float>(duck)), 0.85f, swum);
            const float height = BeckLine::BankHeight * Smooth(0, 0.6f, climbed) + 4 * hop * climbed * (1 - climbed);
            return line.At(std::lerp(from, to, swum), std::lerp(left, ashore, climbed)) + K_UpAxis * height - ride->Position;
        };
        writer::AnimFrame flees{ .Duration = unaware + swims + climbs + late * count, .AutoStart = false, .PlaysOnce = true };
        for (int key = 0; key <= keys; ++key) {
            const float time = flees.Duration * static_cast<float>(key) / keys, back = K_Pi * Smooth(swims, swims + climbs, time - wait);
            flees.Position.push_back({ time, placeAt(time) });
            flees.Rotation.push_back({ time, Quat::SetAxisAngle(line.HeadingAt(from) - 0.6f * back, K_UpAxis) });
        }
        const Spot way = ride.Mark("DUCKS_WAY", placeAt(0), line.HeadingAt(from));
        alarm.Links.push_back({ .Target = way.Animate(flees) });
        writer::AnimFrame bobs{ .Duration = bobbing + 0.07f * static_cast<float>(duck) };
        for (int key = 0; key <= 8; ++key)
            bobs.Rotation.push_back({ bobs.Duration * static_cast<float>(key) / 8,
                                      Quat::SetAxisAngle(lean * Wave(static_cast<float>(key) / 8), { 0.4f, 0, 1 }) });
        way.Put(duck == 0 ? "FLOATING_DUCK" : "FLOATING_DUCKLING", {}).Animate(bobs);
    }
    ride.Mark("STARTACTION", line.At(first) - ride->Position).Animate(alarm);
}

void PutRiver(Level& level)
{
    const BeckLine line = Beck.GetLine();
    const float    end  = line.GetLength() - BeckGoal;
    writer::AddMaterial(level.File, "BANK_TURF",
                        { .Color = 0.5f * TurfColor, .CollisionWord = SurfaceOf(FloorKind::Grass), .Diffuse = "MOOR_PICTURE" });
    PutBeck(level, line, 0.45f, "BANK_TURF");
    PutJetty(level, line, JettyAt, 1);
    PutRaft(level, line.At(JettyAt), line.HeadingAt(JettyAt));
    for (const auto& [along, left] : BeckWhirlpools)
        PutWhirlpool(level, line.At(along, left), SmallWhirlpool, line.HeadingAt(along));
    PutRaftBonus(level, line.At(29.7f, 0.55f), RaftBonus::WrongWay);  // there is little left that he could lose by it
    PutBladder(level, line.At(28.3f, -0.7f));
    for (const auto& [along, left] : BeckRocks)
        PutBoulder(level, line.At(along, left), 0.18f);
    const auto onWay = [&](float along, bool isWild = false) { return line.At(along, GetRaftWay(along, isWild)); };
    for (const auto& [from, to, isWild, flow] : Rapids)
        PutWhiteWater(
            level, line, from, to, [=](float along) { return GetRaftWay(along, isWild); }, flow);
    PutIslet(level, line);
    constexpr float toRead = 3;
    for (const auto& [along, text] :
         { std::pair{ 6.0f, AboutGreenArrow }, { 11.6f, AboutLeap }, { 18.0f, AboutIslet }, { 26.9f, AboutRaftTraps } })
        PutEvent(level, line.At(along), { toRead, 1, toRead }, text).Define(ToldOnce);
    for (const float along : { 4.5f, 8.5f, 12.0f, 16.7f, 26.5f })
        PutRaftBonus(level, onWay(along), RaftBonus::Speed);
    PutRaftBonus(level, onWay(BeckForksAt, true), RaftBonus::Speed);
    for (int number = 0; const float along : BeckLeaps)
        PutRaftBonus(level, onWay(along) + K_UpAxis * BeckLeapHeight, RaftBonus::Speed)
            .Named("HIGH_ARROW" + std::to_string(++number))
            .Define("FARCOLLECT -1");
    for (float along = 5, side = 1; along < end - 1; along += 3.3f, side = -side)
        PutReeds(level, line.At(along, side * 1.25f) + K_UpAxis * Bottom, 0.28f);

    level.StartAt(BeckGate - K_ForwardAxis * 0.6f, 0, "JETTY");  // who gives up the ride
    Places way;
    for (float along = JettyAt; along < end - 1; along += 1)
        way.push_back(onWay(along));
    way.push_back(line.At(end));
    constexpr Vec3f ring{ 0, Bottom, LandingEnd - 0.42f }, besideRaft{ JettyHalf, 0.25f, 0.18f };
    const Spot      ride = PutRaftRide(level, ring, way,
                                       { .Task    = Story::Raft,
                                         .Defines = Rules{ Rule::OnlyInStoryMode,
                                                      Rule::StartEvenIfWon,
                                                      Rule::InSmell,
                                                      { Rule::AskBeforeLaunch, AskToBoard },
                                                      Rule::OnceHeLands,  // and runs on to the rail
                                                      { Rule::StartScene, "ABOARD" },
                                                      { Rule::SceneBeforeClose, "ARRIVED" },
                                                      { Rule::FailScene, "ADRIFT" },
                                                      { Rule::LostFromRaft, 4 },
                                                      { Rule::OriginLevel, "SW P_PAKO JETTY" },
                                                      { Rule::LevelIfWon, "DREAM P_PAKO RAFT" } },
                                         .Text    = Ride,
                                         .Time    = 26.5f,
                                         .AlsoAt = { { Vec3f{ 0, Bottom + besideRaft.y, JettyEnd - besideRaft.z } - ring, besideRaft } } });
    for (const float along : BeckRests)
        ride.Mark("RIDEFLAG", line.At(along) + K_UpAxis * DeckHeight - ride->Position, line.HeadingAt(along));
    PutDucklings(ride, line);
}

void PutStars(Level& level)
{
    Places stars{ { TorsX, TorTop, -8.7f },
                  { TorsX, TorTop + 0.08f, -6.95f },
                  { TorsX, TorTop, -3.2f },
                  OnTops(4.75f, -7),
                  Stack + Vec3f{ 0.2f, 0, -0.4f },
                  OnTops(-7.7f, -10.4f),
                  OnTops(-4.6f, LaneZ) + K_UpAxis * 0.27f,
                  OnTops(-8, -1.9f),
                  OnTops(0.1f, -6),
                  AtBottom(4.5f, 27.2f),
                  AtBottom(-4.7f, 31.7f),
                  Hut + Vec3f{ -1.1f, 0.9f, 0 } };
    for (const SlideStep& step : SlideSteps)
        if (step.HasStar)
            stars.push_back(GetSlideStar(step));
    for (const Vec2f& star : SlideStars)
        stars.push_back(Across(OnSlide, star.x, star.y));
    for (const Vec2f& star : LeapStars)
        stars.push_back(GetLeapStar(star));
    const Spot hunt = PutStarHunt(level, stars, { .Defines = Rules{ Rule::OnlyInStoryMode } });
    for (const Stash& stash : Stashes)
        PutStash(hunt, stash);
}

/// Whichever way he steps off with his thistledown, he is carried up first. But nobody flies as far as behind the nettles.
void LiftOffSummit(Level& level)
{
    constexpr float height = 1.9f, strength = 10;

    PutUpdraft(level, { TorsX, TorTop, -3.7f }, { 2.6f, height, 1.5f }, strength);
    for (const float side : { -1.25f, 1.15f })
        PutUpdraft(level, { TorsX + side, TorTop, -2.3f }, { 1, height, 1.3f }, strength);
}

/// The pasture, without what one has to go round.
std::optional<Vec3f> FindPasture(float x, float z)
{
    constexpr float room = 0.22f, slide = 0.95f, foot = 0.08f, sundew = 0.9f;
    constexpr float beforeWalls   = 1.42f * (DryStoneWall::HalfFoot + ViewsRoom);  // also at a corner
    constexpr float behindNettles = -6.2f, beforeNettles = -3;

    const auto isNear = [&](const Vec3f& middle, float halfX, float halfZ) {
        return std::abs(x - middle.x) < halfX + room && std::abs(z - middle.z) < halfZ + room;
    };
    const bool isOnSlide   = z > SlideFrom - room && z < SlideTo + room && GetWayToSlide(x, z) < slide + room;
    const bool isInNettles = x > behindNettles - room && x < beforeNettles + room && std::abs(z - LaneZ) < LaneHalf + room;
    const bool isTor       = isNear(OnTops(TorsX, -8.5f), 0.65f, 0.75f) || isNear(OnTops(TorsX, -5.55f), 0.6f, 0.55f)
                    || isNear(OnTops(TorsX, -2.8f), 0.65f, 0.95f) || isNear(Lookout, LookoutSize.x / 2, LookoutSize.z / 2)
                    || isNear({ MeadowRock.x, 0, MeadowRock.y }, LookoutSize.x / 2, LookoutSize.z / 2);
    // Up to the wall behind them.
    const bool isHut = (std::abs(x - Hut.x) < HutHalf + foot + room && z > Hut.z - HutHalf - foot - room)
                    || (x > PeatStack.Min.x - foot - room && x < Hut.x && z > PeatStack.Min.z - foot - room);
    const bool isWater = isNear(Pool.GetCentre(), (Pool.Max.x - Pool.Min.x) / 2, (Pool.Max.z - Pool.Min.z) / 2);
    const bool isRock =
        std::ranges::any_of(Boulders, [&](const Vec3f& boulder) { return std::hypot(x - boulder.x, z - boulder.y) < boulder.z + room; });
    const bool isSundew = std::hypot(x - Sundew.x, z - Sundew.z) < sundew;
    const bool isStep   = isNear(CragStep, CragStepSize / 2 + foot, CragStepSize / 2 + foot);
    const bool isCrag   = isStep || std::ranges::any_of(CragRocks, [&](const CragRock& rock) {
                            return isNear(rock.Landing + rock.Middle, rock.Size.x / 2 + foot, rock.Size.y / 2 + foot);
                        });
    const bool isFree   = !isCrag && !isRock && !isSundew && !isOnSlide && !isInNettles && !isTor && !isWater && !isHut
                     && !isNear(Ants, AntLane.x, AntLane.z / 2) && !isNear(Mussels, MusselBed.x / 2, MusselBed.z / 2)
                     && std::hypot(x - Stack.x, z - Stack.z) > GullyRadius + room;
    return isFree && DistanceOutside(GetPasture(), x, z) < -beforeWalls ? std::optional(GetLand().On(x, z)) : std::nullopt;
}

/// For his nose: across the pasture, and by the ways that are there for him over all that lies in it.
void LayTrails(Level& level)
{
    constexpr float bank = 1.3f;  // from the middle of the slide

    const Vec3f pool = AtBottom(Pool.GetCentre().x, Pool.GetCentre().z), toadstool = Hut + Vec3f{ -1.1f, 0, 0 };
    const auto  onTor  = [](float aside, float z) { return Vec3f{ TorsX + aside, TorTop, z }; };
    const Vec3f summit = onTor(0, -2.25f) + K_UpAxis * LedgeHeight;

    std::vector<Outline> ways = GetPaths();
    ways.insert(ways.end(), { { OnTops(TorsX, -9.7f), OnTops(TorsX, -9.4f), onTor(0, -9.1f), onTor(0, -2.9f),
                                onTor(0, -2.7f) + K_UpAxis * LedgeHeight, summit },
                              { OnTops(-2.7f, -10.4f), OnTops(-5, -10.58f), OnTops(-7.5f, -10.4f) },
                              { OnTops(-2.5f, -5.15f), OnTops(-5, -5.04f), OnTops(-7.5f, -5.1f) },
                              { OnTops(-2.6f, LaneZ), OnTops(-7.3f, LaneZ) } });
    const float rim = Pool.Min.x - 0.33f;  // between the pool and the mussels
    ways.push_back({ { rim, Bottom, Pool.Max.z + 0.3f }, { rim, Bottom, Pool.Min.z - 0.3f } });
    // Who only passes by is led round it: back from the middle there is one way, and each leap is longer than it looks from above.
    std::vector<Outline> ontoStones;
    constexpr Vec3f      leap{ 0, 0.3f, 0 };
    for (const Vec3f& step : PoolSteps)
        for (const float aside : { -0.7f, 0.0f, 0.7f }) {  // onto the first stone he also leaps at a slant
            const Vec3f rim = pool + step * 2.25f + step.Cross(K_UpAxis) * aside, stone = pool + step;
            (step.x > 0 ? ways : ontoStones)
                .push_back({ rim, Vec3f::Lerp(rim, stone, 0.5f) + leap, stone, Vec3f::Lerp(stone, pool, 0.5f) + leap, pool });
        }
    std::vector<Outline> leaps{ GetSlideWay(OnSlideWay),
                                GetSlideWay(OnLeap, LeapFrom, LeapTo),
                                { OnTops(-2.1f, Stack.z), Stack },
                                { Stack, FarDown, OnTops(-2.1f, FarDown.z) },
                                { OnTops(-7.5f, -10.4f), OnTops(-7.55f, -9.6f), OnTops(-7.7f, -8.9f), OnTops(-7.4f, -8.2f), Stack },
                                { OnTops(-7.5f, -5.1f), OnTops(-7.55f, -6), OnTops(-7.7f, -6.7f), OnTops(-7.4f, -7.4f), Stack },
                                { WayBackUp - Vec3f{ 0.45f, 0, 0 }, WayBackUp, WayBackUp + K_UpAxis * 1.1f, onTor(0, WayBackUp.z) },
                                { toadstool - Vec3f{ 0.45f, 0, 0 }, toadstool, toadstool + K_UpAxis * 1.1f, HutTop },
                                { HutTop, HutTop + Vec3f{ 0, 0, -0.9f }, Hut + Vec3f{ 0, 0, -1.1f } },
                                { HutTop, HutTop + Vec3f{ -0.9f, 0, 0.36f }, Hut + Vec3f{ -1.3f, 0, 0.4f } } };  // towards the beck's gate
    for (const Vec3f& way : GetSlideWay(OnSlideWay, SlideFrom, SlideTo - 3))  // who stands beside the slide is led into it, and down
        for (const float side : { -bank, bank }) {
            const Vec3f aside = Across(OnSlide, way.z, 2 * side / SlideWidth), beside = GetLand().On(aside.x, aside.z);
            if (GetWayToSlide(beside.x, beside.z) > 0.7f * bank && std::abs(beside.x) < HillHalf - 0.3f)
                leaps.push_back({ beside, Vec3f::Lerp(beside, way, 0.5f) + leap, way });
        }
    leaps.push_back({ summit, summit - Vec3f{ 0.85f, 0, 0 }, OnTops(TorsX - 1.15f, summit.z) });  // or he flies: the gate lies there
    for (const float z : { -8.4f, -5.55f, -2.9f })
        leaps.push_back({ onTor(0, z), onTor(-0.85f, z), OnTops(TorsX - 1.05f, z) });
    leaps.insert(leaps.end(), ontoStones.begin(), ontoStones.end());
    for (const Outline& leap : ontoStones)  // who stands on an outer one leaps back from there
        leaps.push_back({ leap[2], leap[1], leap[0] });
    Outline ride{ BeckGate - K_ForwardAxis * 0.5f, BeckGate };
    for (float along = JettyAt; along < BeckForksAt; along += 1)
        ride.push_back(Beck.GetLine().At(along, GetRaftWay(along, true)));
    ride.push_back(GetIsletPlum());
    leaps.push_back(ride);
    AddWays(level, ways, { { { -8.3f, -11.5f }, { HillHalf, LandingEnd }, FindPasture } }, leaps);
}

}  // namespace

void Furnish(Level& level)
{
    PutTops(level);
    PutHillside(level);
    PutCrag(level);
    PutWash(level);
    PutRiver(level);
    PutStars(level);
    PutDeathStage(level);
    LayTrails(level);
    // For who has climbed so high: a feast, and a flight over half the moor.
    constexpr Vec3f summit{ TorsX, TorTop + LedgeHeight, -2.35f };
    PutCarriable(level, Carriable::Thistledown, summit + Vec3f{ 0.36f, 0, 0 }).Named("HighDown");
    // Beside the flag where he stands after a fall. What is to be found comes last: old saved games know the others by their number.
    PutLife(level, Stack + Vec3f{ GullyRadius + 1.5f, 0, 0.75f });
    PutFullLife(level, summit - Vec3f{ 0.36f, 0, 0 });
    for (const float aside : { 0.25f, -0.05f, -0.35f })
        PutGoldenPlum(level, CragRocks[2].Landing + Vec3f{ aside, 0, -0.35f });
    PutLookout(level, GetLand().On(MeadowRock.x, MeadowRock.y), { -0.35f, 0, 0.6f });
    PutGoldenPlum(level, Across(OnSlide, SlidePlum.x, SlidePlum.y));
    PutGoldenPlum(level, OnTops(-5.6f, LaneZ) + K_UpAxis * 0.27f);  // for who jumps on the way back
    PutGoldenPlum(level, GetIsletPlum());
    PutCarriable(level, Carriable::Thistledown, DownBehind).Named("DownBehind");
    LiftOffSummit(level);
}

}  // namespace sheepwash
