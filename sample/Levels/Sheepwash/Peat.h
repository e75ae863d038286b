#pragma once

#include "Levels/Sheepwash/SheepwashPlan.h"

namespace sheepwash {

/// Pale and dry below the turf, red with iron in the middle, and black and wet farther down.
Vec3f GetPeatColor(float x, float z);

/// Cut peat, stacked to dry: it stops whoever runs into it, and slants just so much that he slips on to the gap, wherever he steers.
/// Or the step that the last cutter left.
/// It lies on the slide like a ribbon, and who gets onto it slides on.
void PutSlideStep(Level& level, const SlideStep& step);

/// A pale board across it: who jumps there comes down behind what lies ahead.
void PutTakeOff(Level& level, SlideWay way, float z);

/// Moss floats on it, and water stands between. It lies on the ground of the slide, up its sides too. Whoever slides into its mud begins
/// again, and reads that text.
void PutSlideBog(Level& level, const SlideBog& bog, const Shape::Height& ground, int text);

/// Of an old oak, over all of the slide. Whoever bumps his head there begins again, and reads that text.
void PutLowBranches(Level& level, int text);

/// Heather, cotton grass and sundew by turns, and what those have left behind who cut the peat. All of it grows and lies beyond its rims.
void DressSlide(Level& level, const Shape::Height& ground);

/// Unseen, wherever turf and banks leave a gap: who comes there would hang in it, or fall through. He slips on instead.
void CloseGaps(Level& level, const Shape::Height& slides);

/// Mud runs out onto the grass at either end of the slide.
void PutSpills(Level& level);

}  // namespace sheepwash
