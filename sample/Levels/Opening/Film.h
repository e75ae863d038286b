#pragma once

#include <string>

/// INTRO, a shadow play: the fair's wagon crosses the moor at night, a gale puts the beacon out, and Pako falls off.
/// False when it can't be written.
bool WriteOpeningFilm(const std::string& folder);
