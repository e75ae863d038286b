#pragma once

#include "Craft/Level.h"

// Small life. A flock keeps to a level patch of ground around its place, `size` wide, high and long. Each answers its zone.

/// Grazes. It stops the hero, and gently pushes him round itself.
Spot PutSheep(Spot in, const Vec3f& place, float heading = 0);

/// Harmless: they hum around the hero, and rest on the perches, which count from the place.
Spot PutBees(Spot in, const Vec3f& place, const Vec3f& size, const std::vector<Vec3f>& perches, int count = 5);

/// Harmless: one bird on each home, a grouse or a hen. It flies to the refuge while the hero is in the patch. Both count from the place.
struct Roost {
    Vec3f Home, Refuge;
};
Spot PutGrouse(Spot in, const Vec3f& place, const Vec3f& size, const std::vector<Roost>& roosts, bool areHens = false);

// These hurt, and a ball crushes them. They stand still while the hero is more than 3 beyond their patch.

/// They stay where they are when he comes, and snap within 0.15. A jump clears them.
Spot PutMussels(Spot in, const Vec3f& place, const Vec3f& size, int count = 8);
/// They make for him, at a fifth of his pace at most, and bite within 0.25. Half of them carry food, and are slower.
Spot PutAnts(Spot in, const Vec3f& place, const Vec3f& size, int count = 8);
/// They chase him and bite within 0.15, but flee from the burning rush.
Spot PutTicks(Spot in, const Vec3f& place, const Vec3f& size, int count = 10);
