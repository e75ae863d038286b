#pragma once

#include "Craft/Level.h"

#include <optional>

// Spawn points of enemies and allies, named BEETLE, FROG and so on. An enemy that is beaten stays away. Define on the
// answer what is to be otherwise: "NB 3" lives (255: endless), "RESPAWNTIME 8", "DONTSAVE", "SEE_DIST 2" (whole units),
// "FORCED" (it is there while nobody looks). A pick-up that is put into the answer is what it leaves behind.
//
// They need level ground as far as they roam, and follow the hero over edges. Two punches beat one, or a blow of a
// stick, a bomb or the ball, unless it says otherwise.

/// Goes round the place. Within 1 it chases him, and bites.
Spot PutBeetle(Spot in, const Vec3f& place, float radius = 0.5f);
/// Hops so far to and fro along the heading. Within 1 it chases him, and leaps at him.
Spot PutFrog(Spot in, const Vec3f& place, float heading = 0, float reach = 0.7f);
/// Sits, and spits at him within 2. Who runs aside is missed, and who is behind something.
Spot PutToad(Spot in, const Vec3f& place, float heading = 0);
/// Walks a square. Within 2 it charges, 2.4 far, and opens airlocks. It shrugs off punches: two blows of a stick beat it.
Spot PutTup(Spot in, const Vec3f& place, float heading = 0, float halfSide = 0.5f);
/// Steals what he carries into its ground, a box that stands on the place. A punch makes it let go.
/// With its loot it keeps away from him, or runs to its den, which counts from the place; so do other boxes in which it steals.
Spot PutStoat(Spot in, const Vec3f& place, const Vec3f& ground = { 2.5f, 0.6f, 2.5f }, const std::optional<Vec3f>& den = {},
              const std::vector<writer::CollisionVolume::Box>& huntingGrounds = {});
/// Takes the thing of that name as soon as it is there, and runs with it from den to den: in each it waits, and gloats, until he comes
/// near. Who has won it back meets it again at those, and at the other holes.
Spot PutRunawayStoat(Spot in, const Vec3f& place, const std::string& prey, const std::vector<Vec3f>& dens, const std::vector<Vec3f>& holes);
/// Keeps what he carries past within 0.4, until a bomb ends it: one that it takes from him, or a blast.
Spot PutMole(Spot in, const Vec3f& place);
/// Deadly within 0.2. A stick beats it, or an enemy that is led into it.
Spot PutSundew(Spot in, const Vec3f& place);

/// It notices him only in that box, which stands on a middle that counts from its place.
Spot LimitSight(Spot enemy, const Vec3f& middle, const Vec3f& size);

// Ducks, hens and sheep get out of the way of whoever runs into them or strikes them. The paths are level, and close by themselves.

/// Hops along it, as fast as the hero while he is ahead, and hurts nobody.
Spot PutPacingFrog(Spot in, const std::vector<Vec3f>& path);
/// Waddle along it, well apart: in a small loop they would close in on who stands there. Answers the first.
Spot PutDucks(Spot in, std::vector<Vec3f> path, int count = 3);
/// Runs ahead of him when he comes within 3.5, and keeps with others of its sort.
Spot PutShyDuck(Spot in, const Vec3f& place, float heading = 0);
/// With orders of its own: "WAITFOR 2;GOTONODE TROUGH".
Spot PutDuck(Spot in, const Vec3f& place, float heading, const std::string& orders);
/// Grazes around the place, and comes back there.
Spot PutGrazingSheep(Spot in, const Vec3f& place, float heading = 0);
// Poultry goes to and fro there along the heading, and pecks.
Spot PutHen(Spot in, const Vec3f& place, float heading = 0);
/// Whoever comes into her ground, a box that stands on the place, is chased out, and pecked if he is slow. Nothing beats her.
Spot PutAngryHen(Spot in, const Vec3f& place, const Vec3f& ground);
Spot PutChick(Spot in, const Vec3f& place, float heading = 0);
