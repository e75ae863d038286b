#include "Levels/Barn/BarnParts.h"

#include "Pieces/Carriables.h"
#include "Pieces/Climbing.h"
#include "Pieces/Hazards.h"
#include "Pieces/Missions.h"
#include "Pieces/Pickups.h"
#include "Pieces/Slides.h"
#include "Pieces/Trails.h"
#include "Pieces/Waypoints.h"

namespace barn {
namespace {

enum Text {
    StoppedNose = 2100,
    Vermin,
    Tup,
    SacksOfSeed,
    Flask,
    OilWon,
    ToPress,
    AboutBeam,
    AboutBoards,
    AboutBadgers,
    AboutKiln,
    AboutVat,
    ChoresDone
};

constexpr Vec3f Below{ 0, -10, 0 };  ///< for missions that nobody walks into
constexpr float QuarterTurn = K_Pi / 2;

void PutWaysInAndOut(Level& level)
{
    level.StartAt({ DoorX, 0, 0.9f }, 0.75f);
    PutExit(level, { DoorX, 0, -0.6f }, K_Pi, "YARD", "MB");
    PutSavePoint(level, { 2.7f, 0, 0.45f });
    PutCheckpoint(level, { 4.3f, LoftHeight, BeamZ }, QuarterTurn);
    PutCheckpoint(level, { 10.3f, 0, 6.6f }, K_Pi);

    constexpr float west = 2.6f, east = 9.8f, north = 5.2f, south = 2.7f;
    AddWays(level, { { { DoorX, 0, -0.6f },
                       { DoorX, 0, LaneZ },
                       { west, 0, 1.6f },
                       { west, 0, north },
                       { east, 0, north },
                       { east, 0, LaneZ },
                       { DoorX, 0, LaneZ } },
                     { { west, 0, south }, { east, 0, south } },
                     { Pen, { west, 0, Pen.z }, { east, 0, Pen.z }, Scales },
                     { { 5.4f, 0, LaneZ }, { 5.4f, 0, north } },
                     { { 7.9f, 0, LaneZ }, { 7.9f, 0, north } },
                     { { east, 0, north }, { east, 0, OilTap.z }, OilTap },
                     { { 4.8f, 0, north },
                       { 4.8f, 0, StairStep(1).z },
                       StairStep(1),
                       StairStep(2),
                       StairStep(3),
                       StairStep(4),
                       { StairStep(4).x, LoftHeight, BeamZ },
                       { Press.x - 1, LoftHeight, BeamZ } } });
}

void PutStory(Level& level)
{
    PutHarvest(level, Below, Find::Sneezewort, { std::begin(Sneezeworts), std::end(Sneezeworts) }, Basket,
               { .Number = 5, .Defines = "AUTOSTARTIFNOTWON", .Text = StoppedNose });
    PutCarriable(level, Carriable::Flask, OilTap);
    PutErrand(level, Below, Errand::CarryNamed, { DoorX, 0, 0.5f },
              { .Number = 4, .After = "MISSION_TUTORIAL5", .Defines = "AUTOSTARTIFNOTWON;LEVELSUCCESS", .Text = Flask }, "IT_FLASK");
}

void PutWayUp(Level& level)
{
    constexpr float overlap = 0.2f;

    PutHint(level, { 4.55f, 0, 5.55f }, 0, ToPress);
    PutBeam(level, { WestLoft.x - overlap, LoftHeight, BeamZ }, { EastLoft.x + overlap, LoftHeight, BeamZ }).Named("Beam");
    PutHint(level, { 4.65f, LoftHeight, BeamZ + 0.3f }, QuarterTurn, AboutBeam);
}

void PutHazards(Level& level)
{
    PutFire(level, Kiln + Vec3f{ 0, 0, -0.2f });
    PutLightVolume(level, Kiln + Vec3f{ 0, 0, -0.7f }, { 1.4f, 0.6f, 1 }, { 1.5f, 0.85f, 0.45f });
    PutHint(level, { 5.35f, 0, 7 }, 0, AboutKiln);
    PutOil(level, { 10.9f, 0, 7.35f }, 0.4f);
    PutTreacle(level, { 3.9f, 0, 7.4f }, 0.45f);
    PutBurstingVat(level, { 1.6f, 0, 7.4f });
    PutHint(level, { 0.9f, 0, 6.2f }, 0, AboutVat);

    PutHoist(level, { 11.5f, 0.15f, Shelf.z + 0.15f }, { 0, Shelf.y - 0.15f, 0 });
    for (const float x : { 10.85f, 10.25f, 9.6f })
        PutRottenBoard(level, { x, Shelf.y, Shelf.z + 0.15f });
    PutHint(level, { 11.75f, 0, 1 }, QuarterTurn, AboutBoards);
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
    PutStar(PutCrate(hunt, { 3.6f, 0, 0.3f }, 0.2f), { 0, 0, 0.35f });
    PutStar(PutCrate(hunt, { 11.6f, 0, 1.5f }, -0.3f), { -0.35f, 0, 0 });
    PutStar(PutCrate(hunt, { 0.4f, LoftHeight, 6.7f }), { 0.35f, 0, 0 });
    PutStar(PutPot(hunt, { 7.6f, 0, 0.25f }), { 0, 0, 0.3f });

    PutFullLife(level, Shelf - Vec3f{ 0.3f, 0, 0 });
    for (const Vec3f& place : { Vec3f{ 2.3f, 0, 5.3f }, { 8.9f, BaleSize.y, LaneBalesZ }, { 8.3f, LoftHeight, BeamZ }, { 9.3f, 0, 6.6f } })
        PutLife(level, place);
    PutCarriable(level, Carriable::Flail, { 3.5f, 0, 2.9f });
    PutCarriable(level, Carriable::Puffball, { 3.3f, 0, 5.2f });
    PutCarriable(level, Carriable::Pail, { 9.1f, 0, 6.1f });
}

}  // namespace

void Furnish(Level& level)
{
    PutWaysInAndOut(level);
    PutStory(level);
    PutWayUp(level);
    PutHazards(level);
    PutStarsAndStores(level);
}

}  // namespace barn
