#pragma once

#include "Craft/Level.h"

// What the hero takes and breaks. A pick-up floats at the height of his chest above its place.
inline constexpr float FloatHeight = 0.12f;

inline constexpr float TouchReach = 0.1f;
/// The object of one; its name must be a clone of IT_COLLECT_G. The keys are for all its nodes. He has it when he comes so near.
void AddPickup(Level& level, const std::string& name, Shape shape, const Vec3f& sparkle, const writer::Sound& sound,
               const std::string& keys = "", float reach = TouchReach);

/// Flies to him from nearby, and stays taken in a saved game.
Spot PutStar(Spot in, const Vec3f& place);

/// Worth as much, but in no hunt: for whoever climbs where it is hard.
Spot PutGoldenPlum(Spot in, const Vec3f& place);

enum class Fruit { Apple, Plum };
Shape MakeFruit(Fruit fruit);
/// For missions to count: it is back when the level is.
Spot PutFruit(Spot in, const Vec3f& place, Fruit fruit = Fruit::Apple);

/// The find that may decide a match: golden, and so large that both see it from afar.
Spot PutPrizePlum(Spot in, const Vec3f& place);

// Left lying while no life is missing.
Spot PutLife(Spot in, const Vec3f& place);      ///< a wedge of cheese: one point
Spot PutFullLife(Spot in, const Vec3f& place);  ///< the whole round

// What is put into one of these jumps out to its place when it breaks: PutStar(PutCrate(yard, at), { 0, 0, 0.3f }).
// A saved game remembers it.
Spot PutCrate(Spot in, const Vec3f& place, float heading = 0);  ///< by a blow, or by what is thrown
Spot PutPot(Spot in, const Vec3f& place);                       ///< the same, and by a landing on it
/// A pot of another shape. What a trigger volume in it animates begins when it breaks. Its name must be a clone of IT_Break.
Spot PutPot(Spot in, const Vec3f& place, const std::string& name, const Shape& shape);
/// Unseen, so high up in what stands there: it falls out of a tree, say, when that is struck at its foot.
Spot                   PutSecret(Spot in, const Vec3f& foot);
inline constexpr float SecretHeight = 0.95f;

/// Shudders and bursts when he comes near, leaves its staves, and throws the bodies around it away.
Spot PutBurstingVat(Spot in, const Vec3f& place, float nearby = 0.6f);
