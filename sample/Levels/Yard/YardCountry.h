#pragma once

#include "Craft/Level.h"

// The farms and the moor that are seen over the yard's walls.

/// FAR_HILLS, for the ground beyond the walls and all that lies behind it. A smaller picture does for a view through a door.
void AddFarHillsMaterial(Level& level, int pictureWidth = 4096);
/// Gives it to what lies far enough beyond the walls.
void  ShowFields(Shape& ground);
Shape MakeFarHills();  ///< around all of it
/// Hedges, copses and flocks.
void PutFarHedges(Level& yard);
