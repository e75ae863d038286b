#pragma once

#include "Craft/Level.h"

// What the hero works with his weight. Each is low enough to jump onto.

enum class Toadstool {
    Red,    ///< sinks in, and throws him 0.9 up
    Amber,  ///< throws him at the first touch
    Blue,   ///< gathers strength while he holds the context button, and throws him when he lets go
};
Spot PutToadstool(Spot in, const Vec3f& place, Toadstool kind = Toadstool::Red);
/// A large leaf that floats there, and throws him like the red one. The water splashes around, and what has one of those names begins.
Spot            PutLilyPad(Spot in, const Vec3f& onWater, float heading = 0, std::vector<std::string> stirs = {});
constexpr float LilyPadRadius = 0.22f;

/// The context button on its spoon throws him to the target, that high above the straight way. The arc is kept flat enough
/// for him to follow it: nobody falls faster than 4 units a second.
/// With a condition it is there only while that holds.
Spot PutCatapult(Spot in, const Vec3f& place, const Vec3f& target, float height = 1, const std::string& condition = "");

/// A landing on it tips it to the next of two or three positions.
Spot PutLever(Spot in, const Vec3f& place, float heading = 0, int positions = 2);
