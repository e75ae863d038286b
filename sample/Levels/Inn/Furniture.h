#pragma once

#include "Craft/Level.h"

// What stands and hangs at the inn, in the size of badgers. Each stands on the origin. What belongs to a wall has its
// back at z 0, and faces the lower z.

inline constexpr Vec3f DarkOak{ 0.16f, 0.09f, 0.05f }, Copper{ 0.85f, 0.38f, 0.16f }, Iron{ 0.07f, 0.07f, 0.08f };

/// An empty shape that goes on in old oak.
Shape Oak();
/// So that the lamps of its own room light it.
Shape InLamplight(Shape shape);

Shape MakeTable(float length, float width, float height);  ///< its length along x; a bench, when it is low
Shape MakeStool();
Shape MakeCask(float height);
Shape MakeTappedCask();  ///< lies on a trestle
Shape MakeTankard();
Shape MakeEmptyPlate();
Shape MakeNest();  ///< for a gander
Shape MakeLogs(float length);
Shape MakeRug(float length, float width);

Shape MakeDoor(float width, float height, const Vec2f& hatch = {});  ///< which is an opening at its foot, so wide and high
Shape MakeWindow(const std::string& pane);                           ///< around the origin
Shape MakePortrait(const std::string& sitter);                       ///< in a gilded frame, around the origin
Shape MakeFireplace(bool isInWall = false);                          ///< its chimney stands before the wall, or goes up within it
Shape MakeDresser();
Shape MakePanRail();  ///< hangs from the origin
Shape MakeHams();     ///< the same, with onions between them
Shape MakeStrings();  ///< the same: onions, garlic, red peppers and herbs
/// Full of jars and crocks; another seed fills it otherwise.
Shape MakeJarShelf(float length, int seed);
/// Over a hollow in a wall, so wide to each side and so high.
Shape& AddBrickArch(Shape& wall, float half, float height);
Shape  MakeNiche(bool isLit);  ///< stands on its sill; with a candle, or with a jug
Shape  MakeCoats();            ///< hang from the origin
Shape  MakeTools();            ///< the same: a cooper's hoops, a rope, a mallet and a saw
Shape  MakeCartWheel(float radius);
/// Where a wall was mended, in courses of brick.
Shape MakeBrickPatch(float width, float height, int seed);
/// A round one, plaited of rags. It lies on the floor.
Shape MakeRagRug(float radius);
Shape MakePumpkins();

/// So that the view has room behind the hero.
void KeepOffWalls(Spot in, const std::vector<Vec3f>& walls);
/// The same before a door that stays shut.
void PutDoorstep(Spot in, const Vec3f& place, float width, float heading = 0);
void PutSack(Spot in, const Vec3f& place, float heading = 0);
/// Three casks to climb, to a corner at the highest x and the lowest z. Nobody falls in behind them.
void PutCaskStairs(Spot in, const Vec3f& corner);
/// Hangs on a chain of that length above its flame, and lights what is within the range.
void PutLantern(Spot in, const Vec3f& flame, float chain, float range);
/// Flames and a light that flickers. They burn nobody.
void PutHearthFire(Spot in, const Vec3f& place, const Vec3f& lightPlace);
