#pragma once

#include "Craft/Bundle.h"

enum class GanderMood {
    Asleep,    ///< sits around the origin, with his neck laid back; stirs when he is disturbed
    Furious,   ///< runs with beating wings; the tip of his bill is over the origin
    Stuck,     ///< kicks and beats his wings, with head and neck in something that opens at the origin
    Peaceful,  ///< waddles on the spot; his feet are at the origin
};

/// The inn's watchman, three times as high as the hero. He looks along z, and does what his mood says.
Figure MakeGander(GanderMood mood);
/// For a peaceful one: he looks at what is before him, and lets himself down. It takes half of that time.
writer::Animation MakeGanderSitDown(float seconds);
writer::Sound     MakeHonk();
writer::Sound     MakeGanderHiss();
/// And the slap of a foot, and the bell on his collar.
writer::Sound MakeWingbeat();
