#pragma once

#include "Craft/Level.h"

/// A row along the path, higher than he is. Each rings when he brushes past it: who runs along them towards the gate hears how the yard's
/// tune begins.
void PutBellflowers(Level& yard);
