#pragma once

#include "Craft/Level.h"

/// A golden one turns on the roof, in sight of whoever comes through the gate. The spoon that the racing frog leaves to who has run with
/// him throws that far; and then there is only one way down.
void PutWeathercock(Level& yard);
