#pragma once

#include "Craft/Level.h"

/// The inn and the beacon beside it, as far away as they are seen from all over the moor: dark, until the game is won.
/// It is that high, and as hazy as the land around it. Who looks along the heading sees its length, with the beacon at its left end.
Spot PutFarInn(Spot in, const Vec3f& place, float heading, float height, const Vec3f& haze);
