#pragma once

#include "Writer/Bitmap.h"

/// The game's name in letters of brass, four times as wide as high. The wisp is the dot of its i.
writer::Bitmap PaintName();
/// "The End", in the same letters and of the same shape.
writer::Bitmap PaintTheEnd();
/// A view of the game, from a file, with three dots in its corner.
writer::Bitmap PaintLoadingPage(const std::string& view);
/// The moor at night, and far off the inn's beacon.
writer::Bitmap PaintThumbnail();
