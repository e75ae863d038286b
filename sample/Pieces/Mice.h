#pragma once

#include "Craft/Level.h"

/// With a piece of cheese before its nose. Looks along z.
Shape MakeMouse();

/// Each time that the hero comes into a box that stands on the place, a mouse darts out of its hole with a crumb, stops so many times for a
/// look at him, and is gone through the other hole. Both are in walls; the way leads from one to the other. Answers the mouse: what is put
/// there is on its back. At rest it is so deep in its hole.
Spot PutMouse(Spot in, const Vec3f& place, const Vec3f& size, std::vector<Vec3f> way, int stops = 1, float deep = 0.15f);
