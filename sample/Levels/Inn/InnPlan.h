#pragma once

#include "Levels/Story.h"
#include "Pieces/Rides.h"
#include "Pieces/Stash.h"
#include "Writer/Object.h"

// Where things are at the Knowe Inn. Walls and doorways keep to a grid of 0.2.
//
//   z 10                              +---------------+
//     +---------------+               |  goal  _      |
//     |    kitchen    ++--------------+      /   \    |
//     |               ||    hearth    |     |tower|   |
//     +----+----------++   taproom    |      \ _ /    |
//   z 0  yard  passage    chase ->      ->   court    |
//          +-------- --+--------------+------ gate ---+
//          | cellar   |        ===== road ===========
//          +----------+
//        x -6        -1               6             13

namespace Inn {

inline constexpr float Grid = 0.2f, Ceiling = 2.2f, CellarFloor = -0.6f;

// Rooms, from the inside.
inline constexpr writer::Bounds Cellar{ { -6, CellarFloor, -3.8f }, { -2, 1.4f, -0.2f } };
inline constexpr writer::Bounds Beck{ { -6, CellarFloor - 0.1f, -3.8f }, { -5.2f, CellarFloor - 0.015f, -0.2f } };  ///< up to its surface
inline constexpr writer::Bounds Passage{ { -6, 0, 0 }, { -1, Ceiling, 2.2f } };
inline constexpr writer::Bounds Kitchen{ { -8.6f, 0, 2.4f }, { -1.4f, 2.8f, 8 } };
inline constexpr writer::Bounds Taproom{ { -0.8f, 0, 0 }, { 6, Ceiling, 4.4f } };
inline constexpr writer::Bounds Court{ { 6.2f, 0, -0.6f }, { 13.4f, 0.8f, 10 } };

// Holes in the walls between them.
inline constexpr writer::Bounds CellarDoor{ { -3.2f, 0, -0.2f }, { -2.4f, 1.2f, 0 } };
inline constexpr writer::Bounds TaproomDoor{ { -1, 0, 0.4f }, { -0.8f, 1.4f, 1.6f } };
inline constexpr writer::Bounds BackDoor{ { 6, 0, 0.6f }, { 6.2f, 1.4f, 1.8f } };
inline constexpr writer::Bounds FrontHatch{ { -6.2f, 0, 0.8f }, { -6, 0.6f, 1.4f } };  ///< at the foot of the front door
inline constexpr writer::Bounds KitchenHearth{ { -8.8f, 0, 4.6f }, { -8.6f, 0.8f, 5.8f } };

// The cellar: the beck runs along its wall, in a bed below the floor.
inline constexpr Vec3f Landing{ -4.8f, CellarFloor, -2.3f };
inline constexpr Vec3f ChuteFoot{ -2.8f, CellarFloor, -2.5f }, ChuteHead{ -2.8f, 0, -0.8f };
inline constexpr float ChuteWidth = 0.8f;
inline constexpr Vec3f CellarCasks{ -2.17f, CellarFloor, -3.63f };                                ///< where the stairs of casks end
inline constexpr Vec3f CellarChests[] = { { -2.19f, 0.16f, -2.35f }, { -2.19f, 0.16f, -1.5f } };  ///< their tops, from there to the landing
inline constexpr Vec3f GreatCheese{ -3.72f, CellarFloor, Cellar.Max.z };                          ///< with its back to the wall
inline constexpr float GreatCheeseDepth = 0.28f;

// The passage. The kitchen's missions begin along its wall.
inline constexpr Vec3f FrontDoor{ -5.85f, 0, 1.1f }, Bell{ -4.3f, 0, 1.25f };
inline constexpr Vec3f ByTheTaproom{ -1.4f, 0, 1.1f };
inline constexpr Vec3f KnotHole{ -5.1f, 0, 1.92f };
inline constexpr Vec3f Hatch{ -2.6f, 0, 1.92f }, KitchenDoor{ -1.6f, 0, 1.78f };        ///< the last clear of its doorstep
inline constexpr Vec3f BeforeHatch{ -3.2f, 0, 1.1f }, BeforeKitchen{ -2.3f, 0, 1.1f };  ///< with the mark ahead, and the bell behind

// The kitchen. The cook stays between its two rows of tables: behind them is room for the eye that follows her.
inline constexpr Vec3f Range{ -5, 0, 4.95f };                                                                   ///< where the cook begins
inline constexpr Vec3f PotatoTable{ -3.65f, 0, 6.4f }, SoupTable{ -5, 0, 6.4f }, CakeTable{ -6.35f, 0, 6.4f };  ///< from her left
/// Their marks lie on either side of her, where she hides neither from the eye behind her.
inline constexpr Vec3f BetweenOrders{ (PotatoTable.x + SoupTable.x) / 2, 0, 5.4f };
inline constexpr Vec3f PlateTable{ -5.7f, 0, 4 }, CubsTable{ -4.3f, 0, 4 };  ///< face the others

// The taproom.
inline constexpr Vec3f LongTable{ 1.9f, 0, 2.95f }, Hearth{ 4.8f, 0, 4.4f }, GanderBed{ -0.3f, 0, 2.3f };
inline constexpr Vec3f ChaseRing{ 0.17f, 0, 2.95f };  ///< past its nest: whoever goes there sees the room, and who sleeps in it
inline constexpr Vec3f Roused{ 1.9f, 0, 0.95f };      ///< there he runs past the drovers as soon as it wakes
inline constexpr float TableHeight = 0.52f, NestRadius = 0.33f;
inline constexpr int   DroverCount = 3;
/// When the drovers sleep. Who flees once more from the title may have won nothing else.
inline const std::string AfterTheFeast[] = { Story::Feast.IsWon(), Story::Gander.IsOpen() };

// The court. Nobody jumps with a rush in his paws, so a ramp winds up around the tower, by rising headings from its middle.
inline constexpr Vec3f Tower{ 9.4f, 0, 5.8f }, TowerFoot{ 7.5f, 0, 7.9f },
    RushPlace{ 7.55f, 0, 5.85f };  ///< the last before the ramp: straight on leads up it
inline constexpr Vec3f Bonfire{ 6.95f, 0, 6.65f };
inline constexpr float RampStart = -0.9f, RampTurn = 4.8f;
inline constexpr float TowerRadius = 1, RampRadius = 1.7f, TowerHeight = 2.4f;
inline constexpr Vec3f Lamp     = Tower + Vec3f{ 0, TowerHeight, 0 };
inline constexpr float LampBowl = 0.15f, LampRim = 0.22f;        ///< how high one stands on its rim, and how far from the wick
inline constexpr float OpenPane   = -5 * K_Pi / 6;               ///< the side on which the lamp has no glass
inline constexpr float WickHeight = 0.27f, FlameHeight = 0.36f;  ///< above the lamp's foot: before the eyes of who stands there

/// On the moor: from there beasts look up at it.
inline constexpr Vec3f Lookouts[] = { { 9.2f, 0, 12.6f }, { 16.2f, 0, 7 }, { 15.6f, 0, 11.6f } };
/// There the gander sleeps when it burns.
inline constexpr Vec3f WarmPlace   = Lamp + Vec3f{ 0.57f, 0, 0.08f };
inline constexpr float WarmHeading = -1.9f;

inline constexpr Vec3f CourtLantern{ 6.7f, 0, 9.5f };  ///< where games are saved, there
inline constexpr Vec3f StrayCask{ 9.45f, 0, 9.35f };   ///< lies behind the end of the flight, open towards it
/// In the cellar, by the hearth and in the court.
inline constexpr Stash Stashes[] = { { { -3.9f, CellarFloor, -1.45f }, { 0, 0, -0.35f }, 0.4f },
                                     { .Place = { 5.5f, 0, 3.3f }, .Star = { -0.3f, 0, 0 }, .IsPot = true },
                                     { { 12.9f, 0, 8.6f }, { -0.4f, 0, 0 }, 0.3f } };

inline constexpr Vec3f CourtCasks{ 13.23f, 0, -0.43f };  ///< like those in the cellar
inline constexpr float GateX = 9.8f, RoadZ = -2.4f;

/// The share runs from 0 at its foot to 1 at its head; it is level before and beyond.
inline Vec3f OnRamp(float share, float radius = (TowerRadius + RampRadius) / 2)
{
    const float heading = RampStart + share * RampTurn;
    return Tower + Vec3f{ radius * std::sin(heading), TowerHeight * K_Clamp(share, 0, 1), radius * std::cos(heading) };
}

/// So far up the ramp the wind from the moor blows across it as soon as fire comes near: out goes what burns there.
inline constexpr float RampGusts[] = { 0.58f, 1 };
/// There the gander sees who carries it, and dives at him a little farther up: before each gust, where every other place is for him whose
/// view comes round late, or who has just been attacked.
inline constexpr float RampDives[] = { 0.22f, 0.3f, 0.73f, 0.8f };
/// And so often at the lamp, before anybody lights it.
inline constexpr int Bouts = 2;
/// Lamps along it, the last one on the tower: dark until fire is carried past them.
inline constexpr float RampLamps[] = { 0.1f, 0.28f, 0.46f, 0.65f, 0.82f, 0.96f, 1.25f };

/// From the rush to the lamp.
inline std::vector<Vec3f> GetWayUp()
{
    constexpr int corners = 16;

    std::vector<Vec3f> way{ RushPlace };
    for (int corner = -1; corner <= corners + 1; ++corner)
        way.push_back(OnRamp(static_cast<float>(corner) / corners));
    way.push_back(OnRamp(1.06f, 0.45f));
    return way;
}

/// The flight from the gander: across the taproom, and out into the court for a lap and a half around the tower.
inline const std::vector<Vec3f> Flight[] = {
    { { 1.7f, 0, 1.2f }, { 6.45f, 0, 1.2f } },
    { { 6.45f, 0, 1.2f },
      { 8.2f, 0, 1.3f },
      { 9.9f, 0, 1.4f },
      { 10.9f, 0, 2.3f },
      { 12.3f, 0, 5.1f },
      { 12.05f, 0, 6.9f },
      { 10.5f, 0, 8.75f },
      { 9, 0, 8.4f },
      { 7.85f, 0, 8.15f },
      { 7.6f, 0, 6.3f },  // past the fire
      { 7, 0, 5.2f },
      { 7.2f, 0, 3.7f },
      { 7.3f, 0, 2.4f },  // round the treacle
      { 8.2f, 0, 1.15f },
      { 9.9f, 0, 1.4f },  // the same way once more
      { 10.9f, 0, 2.3f },
      { 12.3f, 0, 5.1f },
      { 12.05f, 0, 6.9f },
      { 10.5f, 0, 8.75f } },  // straight ahead of who comes round the last corner
};
/// Corners in the court: the one after its first benches, and where the second lap comes to it.
inline constexpr int FlightTurn = 3, SecondLap = 14;

/// Stars beside its way, for who steers.
inline const Vec3f FlightStars[] = { { 8.2f, 0, 0.6f }, { 12.8f, 0, 5.5f }, { 10.2f, 0, 8.05f } };

/// From one checkpoint to the next. Whoever sets off there has a run-up to the bench that follows.
inline std::vector<std::vector<Vec3f>> GetFlightStages()
{
    constexpr int corners[] = { 0, FlightTurn, 5, 8, 11, SecondLap + 1, SecondLap + 3, SecondLap + 4 };

    std::vector<std::vector<Vec3f>> stages{ Flight[0] };
    for (size_t i = 1; i < std::size(corners); ++i)
        stages.emplace_back(Flight[1].begin() + corners[i - 1], Flight[1].begin() + corners[i] + 1);
    return stages;
}

/// Whoever flees along the walls, which lie to the left of these lines, slides past what stands or burns there, and round the corners.
inline const std::vector<Vec2f> FlightSides[] = {
    // The taproom: past the bench, and out at the door.
    { { 1.3f, 0.17f }, { 2, 0.53f }, { 3.45f, 0.63f }, { 4.4f, 0.45f }, { 5.2f, 0.48f }, { 6.1f, 0.72f } },
    // All round the court: past its bushes, lamps and casks, the gate, the logs, the sacks and the fire, up to the bench.
    { { 6.37f, 0.5f },   { 6.45f, 0.15f },   { 6.62f, -0.08f }, { 6.85f, -0.2f }, { 7.1f, -0.24f },  { 8.45f, -0.33f }, { 8.8f, -0.43f },
      { 10.2f, -0.43f }, { 10.66f, -0.22f }, { 11.5f, -0.24f }, { 11.8f, 0.02f }, { 12.2f, 0.12f },  { 12.5f, 0.16f },  { 12.8f, 0.32f },
      { 12.97f, 0.62f }, { 13, 1 },          { 13, 1.95f },     { 13.23f, 2.4f }, { 13.23f, 3.95f }, { 13.13f, 4.35f }, { 13, 5.4f },
      { 13, 6.1f },      { 12.95f, 6.8f },   { 12.95f, 7.95f }, { 12.72f, 8.4f }, { 12.7f, 8.85f },  { 12.6f, 9.2f },   { 12.35f, 9.47f },
      { 12, 9.59f },     { 11.2f, 9.62f },   { 9.45f, 9.1f },   { 9.25f, 9.12f }, { 8.8f, 9.4f },    { 8.1f, 9.8f },    { 7.9f, 9.8f },
      { 7.4f, 9.62f },   { 7.02f, 9.32f },   { 6.78f, 8.98f },  { 6.62f, 8.6f },  { 6.6f, 7.9f },    { 7.18f, 7.05f },  { 7.26f, 6.65f },
      { 7.18f, 6.25f },  { 6.58f, 5.3f },    { 6.76f, 3.8f } },
    { { 6.76f, 2.6f }, { 6.37f, 1.9f } },
};

/// From wall to tower: nobody runs round them.
inline const std::vector<Hurdle> Hurdles = {
    { { 4.9f, 0, 1.2f }, 0.75f, 0.75f },
    { { 9.05f, 0, 1.45f }, 0.95f, 2 },
    { { 11.85f, 0, 4.05f }, 1.33f, 1.65f },
    { { 11.29f, 0, 7.92f }, 1, 1.25f },
    { { 8.5f, 0, 8.35f }, 0.95f, 1, Hurdle::Kind::Topples },
    { { 7.1f, 0, 4.5f }, 1.2f, 0.9f },
    // Through the door.
    { { 5.2f, 0, 2 }, 1.2f, 0.9f, Hurdle::Kind::Boards, 0, 0.35f },
    // From the tower on, inside the bend: there it would lead nowhere.
    { { 8.68f, 0, 3.45f }, 0.9f, 0.87f, Hurdle::Kind::Boards, 0, 0.26f },
    { { 9.32f, 0, 2.24f }, 0.59f, 0.59f, Hurdle::Kind::Boards, 0, 0.435f },
    { { 10.15f, 0, 2.22f }, 0.5f, 0.55f, Hurdle::Kind::Boards },
    { { 11.08f, 0, 3.66f }, 1.25f, 1.2f, Hurdle::Kind::Boards },
    // Where he would run on, to the well and into the corner by the logs. The first one begins at the wall: behind it he would be stuck.
    { { 11.85f, 0, 1.3f }, 2.85f, 1.7f, Hurdle::Kind::Arrows, 0, 0.12f },
    { { 12.2f, 0, 8.6f }, 1.1f, 1.1f, Hurdle::Kind::Arrows, 0, 0.05f },
    // On the second lap the way is narrower.
    { { 11.47f, 0, 6.1f }, 0.3f, 0.3f, Hurdle::Kind::Crates, 4, -1.1f },  // who runs into them slides past, away from the tower
    { { 12.2f, 0, 6.5f }, 0, 0, Hurdle::Kind::Gander, 5 },
    // Out of the stray cask, and on the second lap where he would cut the corner.
    { { 10.15f, 0, 9.35f }, 0.42f, 0.5f, Hurdle::Kind::Treacle, 2 },
    { { 8.35f, 0, 2.45f }, 0.4f, 0.95f, Hurdle::Kind::Treacle, 4, 0.64f },  // up to the bench
};

}  // namespace Inn
