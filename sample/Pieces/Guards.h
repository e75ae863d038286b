#pragma once

#include "Craft/Level.h"

// Those who mustn't see the hero. While one does, his gauge fills in one to three seconds; then he is grabbed and has to
// shake himself free. Walls hide him, and so does a pail under which he keeps still. None of them can be beaten.

/// The ground that one of them minds, between two corners of the same spot as its place. Elsewhere the hero is safe.
struct Ward {
    Vec3f Min, Max;
};

/// E_MALTSTER shovels for four seconds, turned to his right; then for five his gaze sweeps all that lies before him, 3 far.
/// His eyes are 1 high: what hides the hero must be 0.5 high and close.
Spot PutMaltster(Spot in, const Vec3f& place, float heading, const Ward& ward);

/// E_WATCHMAN and E_COLLIE go to and fro along a way of two points or more, and look around at its ends. They see 2 far,
/// 37 degrees to each side, and anything as high as the hero hides him. The collie flings him 1.5 far.
/// Both answer the spawn point.
Spot PutWatchman(Spot in, const std::vector<Vec3f>& way, const Ward& ward);
Spot PutCollie(Spot in, const std::vector<Vec3f>& way, const Ward& ward);
/// The same on whatever splines of the level are defined "WANDERING", beginning with the nearest.
Spot PutRovingCollie(Spot in, const Vec3f& place, float heading, const Ward& ward);

/// E_THROWER doesn't grab: he throws clods at whoever stays in his sight. The ward should end within 4 of him.
Spot PutClodThrower(Spot in, const Vec3f& place, float heading, const Ward& ward);

/// Stands in the way with his tankard, in one of three outfits. Put into a mission's spot, he cheers while that runs.
Spot PutDrover(Spot in, const Vec3f& place, float heading = 0, int outfit = 0);
