#pragma once

#include "Base/Maths_K.h"

class AnimatedAgent_K;

/// Poses a character the less often, the farther from the camera it stands, and keeps its sign small when it is near.
void ThinOutAnimation(const AnimatedAgent_K& character, const Vec3f& position);
