#pragma once

#include "Craft/Level.h"

/// "The Knowe Inn" in gold, 1.4 wide. It stands on the origin, and is read from ahead of it (-z): by night, too, if it glows.
Shape MakeInnSign(Level& level, bool glows = true);
