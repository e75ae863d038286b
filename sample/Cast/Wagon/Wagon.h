#pragma once

#include "Craft/Bundle.h"

/// The fair's wagon behind its pony, in the size of badgers. It looks along z. Animation 0 stands, 1 trots.
Figure MakeWagon();

inline constexpr Vec3f WagonSeat{ 0, 0.72f, 1.02f };  ///< the middle of the driver's board
inline constexpr float WagonPace = 1.2f;              ///< units a second for which the trot is made
