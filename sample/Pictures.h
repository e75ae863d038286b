#pragma once

#include "Writer/Bitmap.h"

// The pictures of the sample game, painted by code. Each one continues at its edges.

writer::Bitmap PaintGrass();
writer::Bitmap PaintBricks();
writer::Bitmap PaintPlanks();
writer::Bitmap PaintStone();
writer::Bitmap PaintLeaves();
writer::Bitmap PaintTiles();   ///< of a roof
writer::Bitmap PaintWater();
writer::Bitmap PaintPlaster();

/// One face of the box around the world: below, above, then the sides -x, -z, +z, +x.
writer::Bitmap PaintSky(int face, const Vec3f& towardsSun);

/// A normal map from how bright a picture is.
writer::Bitmap RaiseRelief(const writer::Bitmap& picture, float depth);
