#pragma once

#include "Craft/Level.h"

// What the hero picks up. Each is named like its class, and comes back to its place when it is lost.

enum class Carriable {
    Sack,         ///< IT_SACK
    Wick,         ///< IT_WICK
    Flask,        ///< IT_FLASK, of oil
    Rush,         ///< IT_RUSH: burns at its tip, and can be swung
    Pail,         ///< IT_PAIL: he hides under it, and it breaks in his place
    Cauldron,     ///< IT_CAULDRON: the same, but it holds
    Flail,        ///< IT_FLAIL: to strike with
    Puffball,     ///< IT_PUFFBALL: bursts five seconds after he lets go of it
    Thistledown,  ///< IT_THISTLEDOWN: carries him over gaps, and up in rising air
};

/// As it burns on a rush, from its foot.
Shape MakeFlame();
/// That rush, upright.
Shape MakeRush();
/// Full of oil.
Shape MakeFlask();
/// Of seed, tied up.
Shape MakeSack();

Spot PutCarriable(Spot in, Carriable thing, const Vec3f& place, float heading = 0);
