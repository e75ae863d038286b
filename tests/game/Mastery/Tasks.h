#pragma once

#include "game/Pilot/Habits.h"

#include <functional>

/// One thing to do in the game, for whatever kind of player.
struct Task {
    /// Hands that know how, for the next frame.
    using Skill = std::function<void(Pilot&)>;

    std::string                 Name;     ///< of letters only
    std::string                 Mission;  ///< is won
    std::string                 Play;     ///< the line that starts its level
    std::function<void(Pilot&)> Begin;    ///< up to the moment in which the pad is the player's
    std::function<Skill()>      Learn;
    std::function<Skill()>      Dare{};         ///< on a riskier line, where that gains something
    float                       Patience = 75;  ///< seconds for which somebody presses blindly
};

/// What comes of it.
struct Outcome {
    bool  HasWon   = false;
    float Seconds  = 0;            ///< until then, or until he was tired of it
    int   Hearts   = 0;            ///< lost
    int   Setbacks = 0;            ///< how often he was put back, robbed, or lost the task
    float Unharmed = NeverHarmed;  ///< seconds until the first of those
    float Clock    = 0;            ///< the game's own time for it
    float ToBeat   = 0;            ///< what it asked for; 0: nothing

    static constexpr float NeverHarmed = 1000;
};

// With PILOT_TABLE in the environment they print what came of it.

Outcome PlayBlindly(const Task& task, const BlindHands& hands);
/// What chance does in the game goes by the seed, too.
Outcome PlayClumsily(const Task& task, int seed);
Outcome PlayWell(const Task& task);
Outcome PlayDaringly(const Task& task);

// Each is a line in the table of Mastery.cpp.

Task LapOfTheYard();
Task WickHome();
Task Vermin();
Task RamsPen();
Task OilPress();
Task FirstSlide();
Task PeatSlide();
Task Raft();
Task Dream();
Task SoupBehindTheKnotHole();
Task OrdersOfTheDrovers();
Task Potatoes();
Task Punch();
Task FeastForTheDrovers();
Task Plates();
Task Cake();
Task DishesOfTheShop();
Task CubsCake();
Task FlightFromTheGander();
Task TowerWithTheRush();
