#pragma once

#include "Writer/BigFile.h"

#include <string>

/// The world of the sample game: a walled yard with a house. One unit is five times as high as the hero.
/// It links to the hero's library, which must be loaded before it.
writer::BigFile MakeYard();

/// Writes the yard into a data folder, with its hero, its cut-scene and its sound. False when a file can't be written.
bool WriteYard(const std::string& folder);
