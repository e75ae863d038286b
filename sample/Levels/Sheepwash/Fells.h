#pragma once

#include "Craft/Level.h"

namespace sheepwash {

/// FELLS: the country around the moor, as it is seen over its walls. The land needs it.
void AddFells(Level& level);
/// Walls, copses and flocks, out there.
void PutFellWalls(Level& level);

}  // namespace sheepwash
