#pragma once

#include "Levels/Sheepwash/Valley.h"

inline constexpr Valley DreamBeck{ .From = -16, .To = 26, .Z = 0, .Swing = 2.8f };
inline constexpr float  DreamStart = 2.5f;  ///< from the upper bridge to the book, and from the goal to the lower one
