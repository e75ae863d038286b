#pragma once

#include "Interface/Drawing2D.h"

#include <array>

/// Of the players' heroes, light enough to be read.
inline constexpr std::array<Color4f, 2> ScarfColors{ { { 1, 0.45f, 0.4f, 1 }, { 0.45f, 0.7f, 1, 1 } } };
