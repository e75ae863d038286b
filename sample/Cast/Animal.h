#pragma once

#include "Writer/BigFile.h"
#include "Writer/Skin.h"

/// The hero of the sample game: a small desert jumper with big ears, a tufted tail and a red neckerchief.
/// It is 0.2 units high, looks along +Z and stands on the ground at the origin.
///
/// Adds the node "HERO" with all that belongs to it, as an entry of the object library "HERO_LIBRARY".
/// Answers its skeleton, for movements that lie elsewhere.
writer::Skeleton AddHero(writer::BigFile& file);
