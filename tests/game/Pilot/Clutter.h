#pragma once

#include "Craft/Level.h"

class Pilot;

/// A narrow closed room around the start, full of what a camera dislikes: pillars, a shelf, crates, a slot, a low roof.
class Clutter {
public:
    explicit Clutter(Spot in);

    /// In one of its solids, or outside the room.
    bool Contains(const Vec3f& point) const;
};

/// Nothing solid stands between the eye and the hero's head.
bool IsInSight(const Pilot& pilot);
