#pragma once

#include <string>

/// Writes the world of the sample game, a walled yard with a house, into a data folder.
/// One unit is five times as high as the hero. False when a file can't be written.
bool WriteYard(const std::string& folder);
