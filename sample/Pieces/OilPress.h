#pragma once

#include "Pieces/MissionFrame.h"

/// A screw press that the hero works with two levers, until he has set them four times like those on its board. The place is its ring; the
/// levers stand 0.5 ahead of it, and the press, 0.9 wide and 0.8 high, reaches from 0.65 to 1.1.
/// With more than one pair of levers, up to four, he hops from pair to pair.
Spot PutOilPress(Spot in, const Vec3f& place, float heading = 0, const Terms& terms = {}, int pairs = 1);
