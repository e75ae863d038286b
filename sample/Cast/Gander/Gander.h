#pragma once

#include "Craft/Bundle.h"

enum class GanderMood {
    Asleep,   ///< sits around the origin, with his neck laid back
    Furious,  ///< runs with beating wings; the tip of his bill is over the origin
};

/// The inn's watchman, three times as high as the hero. He looks along z, and has the one animation of his mood.
Figure        MakeGander(GanderMood mood);
writer::Sound MakeHonk();
