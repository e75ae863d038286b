#pragma once

// Dame Morven's games. Whoever steps into a game's ring gives way to her, and comes back when it is over.

#include "Pieces/MissionFrame.h"

#include <optional>

/// Where a game is played. With heading 0, seen from above:
///
///              cook            z  0.5, and 0.25 free behind her
///         [    table    ]      z -0.3 to 0.25, 1 wide, 0.6 high
///              ring            z -0.7
///        camera, way back      z -1.25
struct Station {
    Vec3f                Table;  ///< on the floor
    float                Heading = 0;
    std::optional<Vec3f> Ring{};             ///< somewhere else
    std::string          Player = "P_PAKO";  ///< who goes on afterwards
    std::string          Arrival{};          ///< where he begins, as Level::StartAt named it; empty: before the ring
    bool                 Furnished = true;   ///< false: another game has brought the table. Not for cakes.
    // Conditions, for two games that share a table.
    std::string ClearedWhile{};  ///< what stands on it is gone then
    std::string LaidWhile{};     ///< what stands on it is there only then
};

// Each answers its mission.

/// Twelve fruits, or as many as the terms' "GOAL" says, in fifteen turns of two seconds, or of its "TURN_TIME", which may become
/// shorter: "TURN_TIME 3.5 2.2". Four of her cubs
/// throw them into a bowl.
Spot PutPunchGame(Spot in, const Station& station, const Terms& terms = {});
/// Ten ingredients, or as many as the terms' "GOAL" says; lost only against the terms' time. She thinks of all but the one that is
/// missing.
Spot PutSoupChoice(Spot in, const Station& station, const Terms& terms = {});
/// Five potatoes.
Spot PutPotatoGame(Spot in, const Station& station, const Terms& terms = {});
/// Fifty seconds for four plates of two things, each held up until he decides, or for the terms' "TURN_TIME".
Spot PutPlateGame(Spot in, const Station& station, const Terms& terms = {});
/// Six decorations; it takes a good player 25 seconds.
Spot PutCakeGame(Spot in, const Station& station, const Terms& terms = {});
/// The same, with her two cubs on the table.
Spot PutCubsCake(Spot in, const Station& station, const Terms& terms = {});

/// What lies on one of her four plates when it is full.
Shape MakeFullPlate(int plate);

/// The cake of her games, from the foot of its stand: before she ices it, or as a good player leaves it.
Shape MakeBareCake();
Shape MakeIcedCake();
/// On its stand: whole, or what the guests leave of it.
Shape MakeServedCake(bool isEaten);
