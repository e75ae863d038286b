#pragma once

#include "Writer/Skin.h"

#include <string>

/// A cut-scene of ten seconds for the yard, in a bigfile of its own: the hero sits by the pond, hears a bird, hops onto
/// the large stone and looks who is watching. The skeleton is the hero's.
bool WritePondScene(const std::string& folder, const writer::Skeleton& hero);
