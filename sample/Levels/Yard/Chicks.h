#pragma once

#include "Craft/Level.h"

/// Their hen waits before the coop. Each chick that is found hops home to her, and once all are there they peck about.
void PutChicksAtHome(Level& yard);
