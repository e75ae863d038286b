#pragma once

#include "Craft/Level.h"

/// A crate or a pot with a star in it.
struct Stash {
    Vec3f Place;
    Vec3f Star;  ///< where it jumps out to, seen from there
    float Heading = 0;
    bool  IsPot   = false;
};
Spot PutStash(Spot in, const Stash& stash);
