#pragma once

#include "Cast/Badgers/Badger.h"

// Grown badgers at their work, with all that they do.

/// In an apron and a flat cap, with a shovel.
Figure MakeMaltster();
/// In a blue coat and a tall hat, with a lantern.
Figure MakeWatchman();
/// In green, under a straw hat, with a basket of clods.
Figure MakeClodThrower();

inline constexpr int DroverOutfits = 3;
/// With a tankard.
Figure MakeDrover(int outfit);
