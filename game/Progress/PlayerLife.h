#pragma once

#include <algorithm>

/// How much the hero can take. It goes with him from level to level, and into the save.
struct PlayerLife {
    static constexpr int MostLife = 8;

    bool IsDead() const { return Life < 1; }
    void SetMaxLife(int points) { MaxLife = std::min(points, MostLife); }
    void AddLife(int points) { Life = std::min(Life + points, MaxLife); }
    /// Full life again, for so many tries; the missions hear of it. Answers IsDead.
    bool Respawn(int tries);

    int Life    = 3;
    int MaxLife = 3;
    int Tries   = 5;
};
