#pragma once

#include "Craft/Level.h"

// Ground that has its own way with the hero.

enum class Slope {
    Peat,  ///< he steers, pushes on and jumps
    Moss,  ///< he only slithers down
};
/// Of the land around it, which its banks go on with.
struct Turf {
    std::string                        Material = "GRASS";
    float                              Repeat   = 1;
    std::function<Vec3f(float, float)> Color{};  ///< at an x and z; none: as its picture is
    std::function<float(float, float)> Other{};  ///< the height of another slide, to which its side opens where that is lower
    std::function<float(float, float)> Side{};   ///< how much of its height is left to a side, at a z: -1 is the right one, 1 the left one
};
/// So much of the length of a slide one picture of its floor covers. It lies across it from rim to rim.
inline constexpr float SlidePicture = 3;
/// One that isn't built yet.
struct Slide {
    Shape  Looks;
    Vec3f  Middle;         ///< there it is to be built
    size_t FloorSize = 0;  ///< so many of its vertices come first, and are its floor
};
Slide MakeSlide(Level& level, const std::vector<Vec3f>& points, float width, Slope kind, const Turf& turf);
/// As the triangles of several lie, where they are built, for what is to lie on them; beside them far below.
Shape::Height GetHeightOfSlides(const std::vector<Slide>& slides);
/// A trough whose bottom runs smoothly through the points, from the highest one on. He keeps going on one in five.
Spot PutSlide(Spot in, const std::vector<Vec3f>& points, float width = 1.5f, Slope kind = Slope::Peat, const Turf& turf = {});
/// How high it is there, in widths: from -1 at its right rim to 1 at its left one. It is wide enough to be steered on, and its sides
/// are steep enough to hold who does.
float GetTroughRise(float across);
/// Along its ground, from the middle of its bottom, in widths.
float GetWayAcross(float across);

// Puddles on flat ground.
Spot PutOil(Spot in, const Vec3f& place, float radius);  ///< he skids
/// He wades, and can't jump. It may have run out farther along that heading.
Spot PutTreacle(Spot in, const Vec3f& place, float radius, float heading = 0, float stretch = 1);
