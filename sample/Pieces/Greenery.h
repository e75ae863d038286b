#pragma once

#include "Craft/Shape.h"

// What grows around houses. Each stands on the origin; only trees and bushes stop anybody. The seed makes one differ from the next.

Shape MakeTree();        ///< 2.5 high
Shape MakeTreeShadow();  ///< what casts it
/// Sawn off; it lies along z from the origin. Its bark is paler or darker, from 0 to 1.
Shape MakeLog(float radius, float length, float shade);
/// Neither he nor the eye gets into its leaves, and who comes down on it slips off.
Shape MakeBush(float radius, uint32_t seed);
/// Leaves on a wall that lies in the plane z = 0, and faces the lower z. They thin out towards the top and the sides, unless they cover
/// all of it.
Shape MakeIvy(float width, float height, uint32_t seed, bool coversAll = false);
/// A stalk with flowers all the way up: hollyhock, foxglove or lupin.
Shape MakeSpire(const Vec3f& color, float height, uint32_t seed);
/// A few on their stalks, with heads that look up and are seen from all sides.
Shape& AddFlowers(Shape& bed, float height);
/// Puts flowers on the leaves of a bush or a creeper.
Shape InBloom(Shape plant, const Vec3f& color, int flowers);
