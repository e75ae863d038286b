#pragma once

#include "Craft/Level.h"

// Things that roll, tumble and float. Each stands on its place, and stays there until it is disturbed.
// They need ground that stops rigid bodies: see Shape::Core and PutBodyFloor.

/// The hero dribbles it. Out of a pit it comes back to the last checkpoint that it rolled through.
Spot PutFootball(Spot in, const Vec3f& place);
/// Upright, 0.2 high. He can stand on it, and it floats.
Spot PutBarrel(Spot in, const Vec3f& place);
/// On its side, ready to roll along its heading.
Spot PutCask(Spot in, const Vec3f& place, float heading = 0);
/// A box that stands on the place. When he enters it, up to five bodies wake up, and fall or roll if they can.
Spot PutTripwire(Spot in, const Vec3f& place, const Vec3f& size, const std::vector<Spot>& bodies);

/// Goes off half a second after a blast has reached it, and throws about all that lies within a unit.
Spot PutPowderKeg(Spot in, const Vec3f& place);
/// Is moored on flowing water. Bursts when it is touched or struck, and sends a raft spinning.
Spot PutBladder(Spot in, const Vec3f& place);

/// IT_PROJECTILE01, for those who throw.
void OfferClod(Level& level);

/// A ball of fleece, 0.265 high, to jump onto and walk on. It rolls over enemies, and bursts when he jumps off.
Spot PutFleeceBall(Spot in, const Vec3f& place);
enum class BallBonus { Boost, Brake, Slide };
Spot PutBallBonus(Spot in, const Vec3f& place, BallBonus bonus);
