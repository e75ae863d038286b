#pragma once

#include "Base/Maths_K.h"

class Level;

/// The path behind the yard's gate: up a hill, between trees, to a bench.
void AddHill(Level& yard);
/// Its foot. Who sits there looks down on the yard.
Vec3f GetHillBench();
