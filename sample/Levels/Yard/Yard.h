#pragma once

#include "Craft/Level.h"

/// The walled yard with its house, its pond and its weather, and nobody in it.
void BuildYardScenery(Level& yard);

/// The first level, with its hill and its sound. False when a file can't be written.
bool WriteYard(const std::string& folder);
