#pragma once

#include "Craft/Level.h"

/// Of the yard, with the gate's pillars, and of the lanes that lead out.
Shape MakeWalls();
/// What is left on them of plaster and paint, on the inside.
void DressWalls(Level& yard);
