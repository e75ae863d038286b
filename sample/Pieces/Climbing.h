#pragma once

#include "Craft/Level.h"

// What the hero balances on, hangs from and climbs. He catches ropes, beams, poles, walls and perches with the context button.

/// Slack between two pegs, which stand at these places. Let them stand 0.2 back from an edge: he steps off just before them.
Spot PutRope(Spot in, const Vec3f& from, const Vec3f& to);
/// A timber whose top runs from one place to the other. Let it reach 0.2 over what it lies on.
Spot PutBeam(Spot in, const Vec3f& from, const Vec3f& to);
/// A trunk likewise, so broad that whoever jumps at it lands on it; it must lie along x. Its lower half may float.
Spot PutTrunk(Spot in, const Vec3f& from, const Vec3f& to, float radius);
/// A bar to swing around, across the heading, on two legs of that length. From the ground he reaches one 0.45 up; the next
/// may be 0.7 on.
Spot PutPole(Spot in, const Vec3f& bar, float legs, float heading = 0);

// Blocks of that width, height and depth. `foot` is the middle of the face that is met along the heading; the node is on top.

Shape OfMasonry();
/// He catches its edges: up to 0.48 in one jump, 0.7 in two.
Spot PutLedge(Spot in, const Vec3f& foot, const Vec3f& size, float heading = 0, Shape finish = OfMasonry());
/// The same for the edges of any top, here of that width and depth about its middle.
Spot PutRim(Spot in, const Vec3f& top, float width, float depth);
Spot PutIvyWall(Spot in, const Vec3f& foot, const Vec3f& size, float heading = 0);

// Perches, up to 0.8 apart. These answer the node at their foot.

/// While the condition holds, nobody is caught by it; nor while something solid sits on one that may be taken.
Spot PutPerchPost(Spot in, const Vec3f& foot, float height, const std::string& restsWhile = "", bool mayBeTaken = false);
/// It bows under him.
Spot                   PutSunflower(Spot in, const Vec3f& foot, const std::string& goneWhile = "");
inline constexpr float SunflowerHeight = 0.35f;
