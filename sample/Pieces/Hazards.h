#pragma once

#include "Craft/Level.h"

// What hurts the hero, drops him and lifts him. Sizes are those of a box that stands on the place.

/// Has a black bottom. Who falls into it goes back to his checkpoint. The word names his death: "FALL", "DROWN", "HEALTH".
Spot PutPit(Spot in, const Vec3f& place, const Vec3f& size, const std::string& death = "FALL");
/// Sting, and throw him back.
Spot PutNettles(Spot in, const Vec3f& place, float radius = 0.2f, const std::string& rules = "");
// For nettles that stand in no bed: what stings there, unseen, and one plant, which only looks like it.
Spot   PutStings(Spot in, const Vec3f& place, float radius, const std::string& rules = "");
Shape& AddNettle(Shape& bed, float height);
/// Sets his tail alight.
Spot PutFire(Spot in, const Vec3f& place);
/// Between two corners, with its bed. He leaps out of it, and drowns when he has no energy left.
Spot PutDeepWater(Spot in, const Vec3f& min, const Vec3f& max);
/// The same, but he wades in it, and it hurts nobody.
Spot PutShallowWater(Spot in, const Vec3f& min, const Vec3f& max);

/// Rising air with seeds in it, for who flies.
Spot PutUpdraft(Spot in, const Vec3f& place, const Vec3f& size, float strength = 2);
/// Harmless: shed leaves around who runs through them.
Spot PutReeds(Spot in, const Vec3f& place, float radius = 0.4f);

// Platforms of 0.4 by 0.4, with their top at the place.
/// Gives way a second after he steps on it, and comes back.
Spot PutRottenBoard(Spot in, const Vec3f& place);
/// Goes there and back in six seconds. Its sails turn in step with those of all others.
Spot PutHoist(Spot in, const Vec3f& place, const Vec3f& way);
