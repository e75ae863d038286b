#pragma once

#include "Writer/Animation.h"
#include "Writer/Skin.h"

/// Turns the bone LINK against all the bones above it, so that a hero who is held there hangs upright and looks away from
/// his catcher. All turns of the animation must have their keys at the same times.
void SteadyGrip(writer::Animation& animation, const writer::Skeleton& skeleton);
