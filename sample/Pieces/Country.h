#pragma once

#include "Craft/Level.h"

/// The country around a level, which is only seen: fields between hedges or walls, with copses and sheep, and heath above them.
/// One picture is painted for all of it, and what stands on it is as flat as scenery.
struct Country {
    Shape::Height Height;
    Shape::Height Wildness;  ///< below 0.5: fields; above: heath
    Vec3f         ToSun;     ///< it lights the folds of the land
    Vec3f         Haze;
    Vec2f         Middle{};             ///< it is seen from around here
    Vec2f         HazeReach{ 20, 90 };  ///< so far away haze begins, and nothing else would be left
    float         FlocksFrom = 0;       ///< away from there; nearer ones would need legs
    float         FieldSize  = 6;
    bool          HasWalls   = false;  ///< instead of hedges
    uint32_t      Seed       = 0;      ///< another one has its fields elsewhere
    Vec3f         Light{ 1, 1, 1 };    ///< what is left of colours: less at night
};

/// Its place for each point of the picture, from 0 to 1.
writer::Bitmap PaintCountry(const Country& country, int width, int height, const std::function<Vec2f(float u, float v)>& place);

/// All that stands on it, where the land is the country's. It needs HEDGEROW and FIELD_WALL.
void PutOnCountry(Spot in, const Country& country, float reach, const std::function<bool(float x, float z)>& isThere);
void AddCountryMaterials(Level& level);
