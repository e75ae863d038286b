#pragma once

#include "Craft/Level.h"

/// A wooden spout on a post of that height. Its water comes down on level ground `reach` ahead. The answer is what turns
/// on the post; its son "LIQUID_FLOW" is the jet.
Spot PutSpout(Spot in, const Vec3f& foot, float height, float reach, float heading = 0);
/// A lever that turns the spout to another heading, once, when the hero stands before it and presses the action button.
Spot PutSpoutLever(Spot in, const Vec3f& place, Spot spout, float heading);

/// A heap of mud, large enough to bury a find. Two seconds under a spout wash it away.
Spot PutMudHeap(Spot in, const Vec3f& place);
