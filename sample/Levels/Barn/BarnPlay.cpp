#include "Levels/Barn/BarnParts.h"

#include "Craft/Scenery.h"
#include "Craft/Synth.h"
#include "Levels/Story.h"
#include "Pieces/Bodies.h"
#include "Pieces/Carriables.h"
#include "Pieces/Climbing.h"
#include "Pieces/DeathStage.h"
#include "Pieces/Flocks.h"
#include "Pieces/Ground.h"
#include "Pieces/Guidance.h"
#include "Pieces/Hazards.h"
#include "Pieces/Mice.h"
#include "Pieces/Missions.h"
#include "Pieces/Pickups.h"
#include "Pieces/Slides.h"
#include "Pieces/Springs.h"
#include "Pieces/Struck.h"
#include "Pieces/Trails.h"
#include "Pieces/Waypoints.h"
#include "Vocabulary/Texts.h"

namespace barn {
namespace {

void PutWaysInAndOut(Level& level)
{
    level.StartAt({ DoorX + 0.5f, 0, 1.4f }, 0.6f);  // the view of the second has the gate behind it, too
    PutExit(level, WayOut, K_Pi, "YARD", "MB").Define("WITHMENU " + std::to_string(WithoutFlask)).Define(Story::LampOil.OnlyMeanwhile());
    PutSavePoint(level, { 2.7f, 0, 0.45f });
    PutCheckpoint(level, FlagByPen, -0.1f, 1.6f);
    PutCheckpoint(level, { 4.3f, LoftHeight, BeamZ }, QuarterTurn);
    PutCheckpoint(level, { 10.9f, 0, 6.2f }, K_Pi, 1.4f);
    // Who has done a chore there starts again from there; from the hay towards the next one. Later the flags count alone.
    const auto putUnseen = [&](const Vec3f& chore, float heading) {
        return level.PutVolume({ .Boxes = { { {}, { 0.3f, 0.3f, 0.3f } } }, .Id = "CheckpointVolAgent_G" }, chore, heading)
            .Named("CHECKPOINT");
    };
    HideWhile(putUnseen(Hay + K_UpAxis * HayHeight, -QuarterTurn), Story::Vermin.IsWon());
    ShowWhile(putUnseen(Scales, 0), Story::Sacks.IsRunning());

    constexpr float west = 2.85f, east = 9.8f, north = 5.2f, south = 2.7f, casks = 6.9f;
    constexpr Vec3f stairsFoot{ 4.8f, 0, StairStep(1).z };
    AddWays(level,
            { { { DoorX, 0, -0.6f }, { DoorX, 0, LaneZ }, { 2.2f, 0, 2.2f }, { west, 0, south }, { west, 0, north }, { east, 0, north } },
              { { west, 0, south }, { east, 0, south } },
              { { west, 0, south }, Spoon },
              { Pen, { west, 0, Pen.z }, { 8.9f, 0, Pen.z }, { east, 0, Pen.z }, Scales },  // past the mole
              { { 8.7f, 0, 2.6f }, { 9.3f, 0, 2.15f }, { 9.95f, 0, 2.4f }, { 10.1f, 0, 3.1f }, Scales },
              { { 9.95f, 0, 2.4f }, { 10.55f, 0, 1.5f }, { 11.15f, 0, 2.2f }, { 11.15f, 0, 3.3f }, Scales },  // round them
              { { 10.55f, 0, 1.5f }, { east, 0, LaneZ } },
              { { 5.25f, 0, LaneZ }, { 5.25f, 0, north } },
              { { 7.9f, 0, LaneZ }, { 7.9f, 0, north } },
              { { 5.25f, 0, LaneBalesZ }, LaneStep, { 6.2f, 2 * BaleSize.y, LaneBalesZ }, { 7, 3 * BaleSize.y, LaneBalesZ } },
              { { west, 0, north }, { 1.1f, 0, 5.3f }, { 0.8f, 0, casks }, { 4.7f, 0, casks }, { 4.8f, 0, north } },
              { { east, 0, north }, { east, 0, OilTap.z }, OilTap },
              { { 4.8f, 0, north }, stairsFoot },
              { StairStep(1), StairStep(2), StairStep(3), StairStep(4), { StairStep(4).x, LoftHeight, BeamZ }, Press },
              { { PlankEnd.x, LoftHeight, BeamZ }, PlankEnd } },
            {},
            // Up he is thrown, not sent.
            { { Spoon, SpoonThrowsTo },
              { FarSpoon, FarSpoonThrowsTo },
              { SpoonBack, SpoonBackThrowsTo },
              { StairStep(1), stairsFoot },
              { PlankEnd, Hay } },
            { { { east, 0, north }, { east, 0, LaneZ }, { DoorX, 0, LaneZ } } });  // past the badgers
}

void PutWayUp(Level& level)
{
    constexpr float overlap = 0.2f;

    PutCatapult(level, Spoon, SpoonThrowsTo).Named("Spoon");
    PutHint(level, Spoon + Vec3f{ 0.36f, 0, 0.2f }, K_Pi + 0.5f, { "SPOON", AboutSpoon }, State::Wait);  // who passes has just read it
    // While his nose is stopped he sees only the spoons that help him on: at first there is a single one.
    PutCatapult(level, FarSpoon, FarSpoonThrowsTo, 1, "O_HIDDEN HARVEST2;UNHIDE_" + Story::ClearNose.IsWon() + ";UNHIDE_LAUNCHED_FROM_MENU")
        .Named("FarSpoon");
    PutCatapult(level, SpoonBack, SpoonBackThrowsTo, 1, "O_HIDDEN HARVEST3").Named("SpoonBack");
    PutHint(level, FarSpoon + Vec3f{ 0.5f, 0, 0.3f }, K_Pi, { "SPOON", AboutSpoon }, State::Wait)
        .Define(Story::Sacks.OnlyMeanwhile());  // not among the vermin
    PutGateHint(level, { 4.2f, 0, WestLoft.y - BaleSize.z - 0.01f }, 0, { "FLASK", PressComesLater }, ToPress, Story::Sacks.IsWon())
        .Define(Story::OilPress.OnlyMeanwhile());  // only who asks is told of what isn't due
    // Who runs along the loft beside the beam is led onto it.
    constexpr Vec3f byBeam{ WestLoft.x + 0.03f, LoftHeight, BeamZ + 0.2f }, byWall{ WestLoft.x - 0.5f, LoftHeight, Width - 0.1f };
    constexpr Vec3f rail = byWall - byBeam;
    level.Build(MakeHurdle(rail.GetNorm()), (byBeam + byWall) / 2, std::atan2(-rail.z, rail.x));
    PutBeam(level, { WestLoft.x - overlap, LoftHeight, BeamZ }, { EastLoft.x + overlap, LoftHeight, BeamZ }).Named("Beam");
    // On the side of the rim, where nobody has it before the beam. Who runs against it slides on towards that.
    PutHint(level, { 4.8f, LoftHeight, BeamZ - 0.3f }, 1.5f * QuarterTurn, { "LOG", AboutBeam }, State::WalkBeamRun);
    PutReminder(level, { 4.4f, LoftHeight, BeamZ }, { 0.8f, 0.6f, 0.8f }, TwoSacksSwing, Story::Sacks, Story::OilPress);
    constexpr Vec3f levers = Press + Vec3f{ 0.53f, 0, 0 };
    HideWhile(PutEvent(level, levers, { 1.8f, 0.6f, 1.2f }, PressIsStill).Define(ToldOnSign), Story::Sacks.IsWon());
}

/// It seeps through the loft: a thread that never breaks, along which a bead runs down now and then.
void DripTreacle(Level& level, const Vec3f& from, const Vec3f& to)
{
    constexpr Vec3f amber{ 0.62f, 0.25f, 0.03f }, bead{ 0.011f, 0.02f, 0.011f };
    constexpr float thin = 0.004f, thick = 0.016f, seconds = 2.4f;

    const float drop = from.y - to.y;
    Shape       thread;
    thread.Use("PAINT").Tint(amber, 1);
    thread.Barrel(
        drop, [](float up) { return std::lerp(thin, thick, std::pow(std::abs(2 * up - 1), 8.0f)); }, 8);
    thread.At({ 0, drop, 0 }).Ball({}, { 0.07f, 0.012f, 0.05f }, 12);
    level.Build(Unsolid(thread), to);
    level.Build(Unsolid(Shape().Use("PAINT").Tint(amber * 1.3f, 1).Ball({}, bead, 8)), from)
        .Animate({ .Duration = seconds, .Position = { { 0, from }, { seconds, to } } });
}

void PutHazards(Level& level)
{
    PutFire(level, Kiln + Vec3f{ 0, 0, -0.2f });
    PutHint(level, { 5.35f, 0, 7 }, 0, { "FLAME", AboutKiln }, State::FireRun);
    PutOil(level, { 10.9f, 0, 7.35f }, 0.4f);
    PutTreacle(level, Treacle, 0.45f);
    DripTreacle(level, Treacle + K_UpAxis * (LoftHeight - 0.12f), Treacle);
    PutHint(level, { 4.45f, 0, 7.15f }, 0.3f, { "TREACLE", TextId::HeldFast });
    constexpr Vec3f vat{ 1.6f, 0, 7.4f };
    PutBurstingVat(level, vat, 1.2f);  // it bursts before whoever runs there, and not behind him
    PutHint(level, { 0.9f, 0, 6.2f }, 0, { "DROP", AboutVat });
    PutEvent(level, vat, { 4, 0.6f, 4 }, AboutVat).Define(ToldOnce);  // first the warning, from whichever side he comes

    HideWhile(PutAirlock(level, Pen + Vec3f{ 0, 0, PenHalf }), Story::BarnPlums.IsRunning());  // two who hunt run through the pen

    PutHoist(level, { 11.5f, 0.15f, Shelf.z + 0.15f }, { 0, Shelf.y - 0.15f, 0 });
    for (const float x : { 10.85f, 10.25f, 9.6f })
        PutRottenBoard(level, { x, Shelf.y, Shelf.z + 0.15f });
    PutHint(level, { 11.75f, 0, 1 }, QuarterTurn, { "CRATE", AboutBoards }, State::Wait);
}

/// On the bales of the west loft, around the hay, and at what has trickled from a sack. Who is thrown up there sends them onto the tie
/// beams, and who leaps down or takes the sack onto the rim of the east loft.
void PutHens(Level& level)
{
    constexpr Vec3f loft{ 3, LoftHeight, 7 };
    constexpr float tie = Eaves + 0.07f;

    std::vector<Roost> hens;
    for (const auto& [home, refuge] : { std::pair{ Vec3f{ 1.85f, LoftHeight + BaleSize.y, 7.6f }, Vec3f{ 2, tie, 6.7f } },
                                        { { 1.15f, LoftHeight + 2 * BaleSize.y, 7.55f }, { 2, tie, 7.1f } },
                                        { { 2.8f, LoftHeight, 6.9f }, { 4, tie, 6.9f } } })
        hens.push_back({ home - loft, refuge - loft });
    PutGrouse(level, loft, { 3.8f, 1, 1.6f }, hens, true);

    constexpr Vec3f rim{ 0, LoftHeight, EastLoft.y + 0.15f - Hay.z };
    PutGrouse(level, Hay, { 2.2f, 0.8f, 2 },
              { { { -0.8f, 0, -0.3f }, rim - Vec3f{ 0.9f, 0, 0 } },
                { { 0.2f, 0, -0.9f }, rim + Vec3f{ 0.7f, 0, 0 } },
                { { 0.9f, 0, 0.2f }, rim + Vec3f{ 1.1f, 0, 0 } } },
              true);

    const Vec3f sack = Sacks[0], above{ 0, LoftHeight, EastLoft.y + 0.15f - sack.z };
    PutGrouse(level, sack, { 1.3f, 0.8f, 1.2f },
              { { { -0.25f, 0, -0.1f }, above + Vec3f{ 0.5f, 0, 0 } },
                { { 0.05f, 0, -0.3f }, above + Vec3f{ 0.8f, 0, 0 } },
                { { 0.3f, 0, 0.05f }, above + Vec3f{ 1.1f, 0, 0 } } },
              true);
}

/// What stands there answers whoever strikes it. Somebody lives in the malt.
void PutAnswers(Level& level)
{
    const Answer rustles{ Synth().Hiss(0.35f, 5200, 1800, 0.4f),
                          { .Looks    = Spray::Look::Leaf,
                            .Color    = { 0.95f, 0.8f, 0.4f },
                            .Count    = 22,
                            .Size     = 0.03f,
                            .Speed    = 1.1f,
                            .Spread   = 0.7f,
                            .Lifetime = 1.2f,
                            .Gravity  = 1.8f } };
    const Answer squeaks{ Synth().Tone(0.1f, 150, 80, 0.6f).At(0.25f).Tone(0.07f, 2300, 3300, 0.2f).At(0.37f).Tone(0.09f, 3300, 2400, 0.2f),
                          { .Looks    = Spray::Look::Puff,
                            .Color    = { 0.85f, 0.72f, 0.45f },
                            .Count    = 16,
                            .Size     = 0.08f,
                            .Growth   = 2.5f,
                            .Speed    = 0.4f,
                            .Lifetime = 0.9f,
                            .Opacity  = 0.5f } };
    for (const auto& [x, count] : LaneBales)
        PutStruck(level, "LOOSE_STRAW", { x, 0, LaneBalesZ }, BaleSize, rustles);
    for (int step = 1; step <= StairSteps; ++step)
        PutStruck(level, "LOOSE_STRAW", { StairStep(step).x, 0, StairStep(step).z }, BaleSize, rustles);
    PutStruck(level, "LOOSE_STRAW", Hay, BaleSize, rustles);
    for (const Vec3f& store : Stores)
        PutLodger(level, "MALT_SACK", MakeMouse(), store + Vec3f{ 0.09f, 0, -0.03f }, { 0.3f, 0.42f, 0.3f }, squeaks);  // beside its neck
    // Out of one bale and into the next, in the picture of who has just come in.
    constexpr Vec3f front{ 4.3f, 0, LaneBalesZ - BaleSize.z / 2 }, side{ 0.35f, 0, 0 }, out{ 0, 0, -0.3f };
    PutMouse(level, { 2.5f, 0, 1.5f }, { 0.8f, 0.6f, 1.2f },
             { front - side, front - side + out, front + out * 1.6f, front + side + out, front + side });
}

/// Some around the vat for its blast, and one on a skid that rolls when he comes by. Two would come to rest inside one another.
void PutCasks(Level& level)
{
    constexpr Vec3f foot{ 2.75f, 0, 6.93f }, top{ 2.75f, 0.25f, 7.78f };

    for (const Vec3f& place : { Vec3f{ 1.2f, 0, 7.6f }, { 1.15f, 0, 7.15f }, { 2.0f, 0, 7.6f } })
        PutBarrel(level, place);
    PutPowderKeg(level, { 1.95f, 0, 7.15f });
    PutRamp(level, foot, top, 0.56f);
    PutTripwire(level, { foot.x, 0, 6.7f }, { 1.4f, 0.4f, 0.6f },
                { PutCask(level, Vec3f::Lerp(foot, top, 0.65f) + Vec3f{ 0, 0.01f, 0 }, K_Pi) });
}

void PutStarsAndStores(Level& level)
{
    const Spot hunt = PutStarHunt(level, { StairStep(1),
                                           StairStep(3),
                                           { 0.45f, LoftHeight + 3 * BaleSize.y, 7.6f },
                                           { 3.7f, LoftHeight + 0.16f, 7.45f },
                                           { 5.6f, LoftHeight, BeamZ },
                                           { 6.4f, LoftHeight, BeamZ },
                                           { 4.55f, 2 * BaleSize.y, LaneBalesZ },
                                           { 7, 3 * BaleSize.y, LaneBalesZ },
                                           { 8.2f, 0.26f, 7.1f },
                                           { 11.3f, 0.21f, 4.9f },
                                           { 3.9f, 0, 7.4f },
                                           { 0.6f, 0, 7.5f },
                                           { 10.9f, 0, 7.4f },
                                           { 0.35f, 0.6f, 2.5f },
                                           { 10.25f, Shelf.y, Shelf.z + 0.15f },
                                           Shelf });
    for (const Stash& stash : Stashes)
        PutStash(hunt, stash);

    // Whoever looks into the pen's trough and behind it, or knocks at the barrels, finds more than stars.
    constexpr char isMatch[] = "LAUNCHED_FROM_MENU";  // other plums count there
    HideWhile(PutGoldenPlum(level, { 0.42f, 0, Pen.z + 0.55f }), isMatch);
    PutGoldenPlum(HideWhile(PutSecret(level, { Barrels[0].x, 0, Barrels[0].y }), isMatch), { 0.45f, -SecretHeight, 0 });
    PutLife(PutSecret(level, { Barrels[2].x, 0, Barrels[2].y }), { -0.2f, -SecretHeight, -0.45f });
    PutGoldenPlum(HideWhile(PutSecret(level, { Barrels[3].x, 0, Barrels[3].y }), isMatch), { -0.45f, -SecretHeight, 0 });

    PutFullLife(level, Shelf - Vec3f{ 0.3f, 0, 0 });
    constexpr Vec3f beyondWatchman{ 11.2f, 0, 1.75f };  // who would walk through it
    for (const Vec3f& place : { Vec3f{ 2.3f, 0, 5.3f }, beyondWatchman, { 8.3f, LoftHeight, BeamZ }, { 9.3f, 0, 6.6f } })
        PutLife(level, place);
    PutCarriable(level, Carriable::Flail, { 5.6f, 0, 2.4f });
    HideWhile(PutCarriable(level, Carriable::Puffball, { 9.7f, 0, 1.9f }), Story::BarnPlums.IsRunning());  // hunts have their own
    PutCarriable(level, Carriable::Pail, { 9.1f, 0, 6.1f });
    HideWhile(PutGoldenPlum(level, Press + Vec3f{ 0.2f, 0, 0.75f }), isMatch);  // for who comes to the press before it turns
}

/// Who comes to the edge of a loft sees what is below it.
void ShowWhatIsBelowLofts(Level& level)
{
    constexpr float reach = 0.45f;

    for (const auto& [west, east, front] : { Vec3f{ 0, WestLoft.x, WestLoft.y }, { EastLoft.x, Length, EastLoft.y } })
        level.PutVolume("PlatformCameraAgent_G", { (west + east) / 2, LoftHeight, front }, { east - west, 0.8f, 2 * reach });
}

/// Whoever jumps a little too low catches the edge.
void PutRims(Level& level)
{
    constexpr float deep = 0.3f;

    for (int step = 1; step <= StairSteps; ++step)
        PutRim(level, StairStep(step), BaleSize.x, BaleSize.z);
    for (const auto& [x, count] : LaneBales)
        PutRim(level, { x, BaleSize.y * static_cast<float>(count), LaneBalesZ }, BaleSize.x, BaleSize.z);
    for (const auto& [x, z, height] : Barrels)
        PutRim(level, { x, height, z }, 0.48f * height, 0.48f * height);
    PutRim(level, Shelf, 1, 2 * Shelf.z);
    PutRim(level, { WestLoft.x / 2, LoftHeight, WestLoft.y + deep / 2 }, WestLoft.x, deep);
}

}  // namespace

void Furnish(Level& level)
{
    PutRims(level);
    ShowWhatIsBelowLofts(level);
    PutWaysInAndOut(level);
    PutWayUp(level);
    PutHazards(level);
    PutHens(level);
    PutAnswers(level);
    PutCasks(level);
    PutDeathStage(level);
    PutStarsAndStores(level);
}

}  // namespace barn
