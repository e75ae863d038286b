#pragma once

#include "Craft/Level.h"

/// Lets things grow by themselves near the camera, on flat ground of the kit's materials: tufts and flowers on MEADOW,
/// pebbles on SHINGLE, heather on HEATH.
void AddGroundCover(Level& level);
