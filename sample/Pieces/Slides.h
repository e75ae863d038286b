#pragma once

#include "Craft/Level.h"

// Ground that has its own way with the hero.

enum class Slope {
    Peat,  ///< he steers, pushes on and jumps
    Moss,  ///< he only slithers down
};
/// A trough whose bottom runs smoothly through the points, from the highest one on. He keeps going on one in five.
Spot PutSlide(Spot in, const std::vector<Vec3f>& points, float width = 1.5f, Slope kind = Slope::Peat);

// Puddles on flat ground.
Spot PutOil(Spot in, const Vec3f& place, float radius);      ///< he skids
Spot PutTreacle(Spot in, const Vec3f& place, float radius);  ///< he wades, and can't jump
