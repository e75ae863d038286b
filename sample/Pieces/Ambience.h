#pragma once

#include "Craft/Level.h"

// What is heard all the time, whatever the music does.

enum class Air { Wind, Birdsong, Water, Spout, Bees, Count };

/// All over the level, so loud.
void PutAir(Level& level, Air what, float loudness);
/// From its place.
void PutAir(Spot in, const Vec3f& place, Air what, float loudness);
