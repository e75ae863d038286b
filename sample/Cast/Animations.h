#pragma once

#include "Writer/Skin.h"

#include <cstdint>
#include <map>
#include <string>

/// How the hero moves. Adds its animations, and answers their names by the numbers that the game knows them by.
std::map<uint32_t, std::string> AddHeroAnimations(writer::BigFile& file, const writer::Skeleton& skeleton);
