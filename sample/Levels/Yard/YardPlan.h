#pragma once

#include "Pieces/Stash.h"

#include <vector>

// Where things are in the yard. The gate is in the wall at the front (-z), the house stands at the back.
// One unit is five times as high as the hero.

constexpr float HalfYard   = 5;  ///< to the inside of the walls
constexpr float WallHeight = 0.7f;
constexpr float GateHalf   = 0.6f;
constexpr float GateLine = -HalfYard - 0.12f, GateReach = 0.55f;  ///< its z; it opens to who comes so near, and not who only runs past it
constexpr Vec3f PondPlace{ -2.6f, 0, 1.2f };
constexpr float PondRadius = 1.3f;
constexpr float WaterLevel = -0.06f;
constexpr Vec2f PondStone{ -1.24f, 1.34f };  ///< the large one on the shore, with room for somebody to sit
constexpr float PondStoneHeight = 0.085f;
constexpr Vec2f PondSeat{ -0.88f, 1.38f };  ///< behind it, in the grass
constexpr Vec3f ChimneyTop{ 2.775f, 3.1f, 4.4f };
constexpr float BarnLane = -2.6f, MoorLane = -1.4f;  ///< z of the gaps in the side walls
constexpr float LaneHalf  = 0.4f;
constexpr float HouseLeft = -1.2f, HouseRight = 3.6f, HouseFront = 3.2f;
constexpr float HouseWindows[] = { 1.41f, 2.71f };  ///< x of their middles
constexpr float WindowSill     = 1.02f;
constexpr Vec2f HouseDoor{ 0.1f, 3.16f };
constexpr float TerraceHeight = 0.32f, TerraceBeside = 0.15f;  ///< the second beyond the house's sides
constexpr float StepsEdge = HouseFront - 0.7f;
constexpr Vec2f StepsWidth{ -0.5f, 0.7f };                                          ///< from x to x
constexpr Vec2f MountingStone{ -0.99f, StepsEdge - 0.09f };                         ///< before the terrace, towards the pond
constexpr Vec2f HousePlinths[] = { { HouseLeft, -0.26f }, { 0.46f, HouseRight } };  ///< likewise, beside the door
constexpr Vec2f WoodPile{ -2.3f, -4.68f };                                          ///< against the wall
constexpr float WoodPileStep = 0.2f;                                                ///< it has two
constexpr Vec2f LampPlace{ 1.3f, 1.6f };
constexpr Vec2f LastSunflower{ 4.5f, -0.4f };  ///< of a row that comes from the barn's gate
constexpr Vec2f SwingPlace{ 3.95f, -0.66f };
constexpr float SwingHeight = 1.25f;  ///< of the bar that it hangs from
constexpr float SwingHalf   = 0.18f;  ///< half the width between its ropes
constexpr Vec2f VegetableBed{ -3.7f, -2.85f };
constexpr Vec2f Scarecrow{ VegetableBed.x - 0.25f, VegetableBed.y - 0.42f };
constexpr Vec2f HenHouse{ 4.3f, 1.6f };
constexpr Vec2f Hives{ 2.55f, -4.75f };
constexpr float HiveBench = 0.16f, HivesBenchHalf = 0.5f, HivesApart = 0.3f;
constexpr Vec2f BehindPond{ -3.95f, 4.5f };  ///< a pot with a prize
constexpr Vec2f WickPlace{ -4.3f, 2.6f };
constexpr Vec2f WickGoal{ 0.1f, 1.45f };
constexpr Vec2f RaceRing{ 0.85f, -3.75f };
constexpr Vec2f RaceSpoon{ -0.35f, 0.75f };   ///< stands on the shore while a race runs, and throws him over the pond
constexpr Vec2f DaringSpoon{ -4.3f, -1.4f };  ///< likewise, straight on behind the far shore: it throws him to the goal
constexpr Vec2f HensLawn{ 2.9f, -1.2f };      ///< between the swing and the path
/// Its burrows, where it waits for who runs after it: well away from the flag, so that there is a way to run home.
constexpr Vec2f StoatsWay[]{ { -4.45f, 1.35f }, { -4.2f, -0.6f }, { -2.4f, -1.5f }, { -0.72f, -1.6f }, { 1.3f, -2.2f }, { 2.8f, -1.3f },
                             { 3.7f, -2.5f },   { 1.6f, -3.4f },  { 0.2f, -2.6f },  { -2.1f, -3.1f },  { -3.9f, -1.7f } };
/// Holes out of which it bursts before who brings the wick home, up to his last steps.
constexpr Vec2f StoatsHoles[]{ { -0.3f, -0.55f }, { 0.75f, 0.8f }, { -0.35f, 0.8f } };
/// Where its family looks out, on both sides of the path to the steps.
constexpr Vec2f StoatsFamily[]{ { 0.45f, -1.15f }, { -0.95f, -0.1f }, { 0.3f, 0.45f }, { -0.8f, 0.95f } };
/// Clear of the wick's goal, where it would hide who cheers, and of who races round the pond.
constexpr Vec2f AppleBasket{ 1.1f, 1.75f };
constexpr Vec2f Trampoline{ 0.6f, -0.35f };                                 ///< a toadstool beside the path, ahead of him when he gets up
constexpr Vec2f SecondTrampoline{ 0.78f, -0.56f };                          ///< right behind it: whoever flies over the first lands there
constexpr Vec2f TreeToadstool{ 2.9f, -3.2f }, HensToadstool{ 4.3f, 0.4f };  ///< the other two
constexpr Vec3f LogFrom{ -1.55f, 0.13f, 2.15f }, LogTo{ -3.65f, 0.13f, 2.15f };  ///< its top, across the pond's far end
constexpr float LogRadius = 0.1f;                                                ///< it lies in the water
/// Along the log, and beside those.
constexpr Vec2f LilyPads[]{ { -1.88f, 1.81f }, { -2.36f, 1.81f }, { -2.84f, 1.81f }, { -3.32f, 1.81f }, { -1.66f, 1.36f },
                            { -2.13f, 1.36f }, { -2.6f, 1.36f },  { -3.07f, 1.36f }, { -3.54f, 1.36f } };
constexpr Vec2f PondSpoon{ -0.45f, -3.4f };   ///< by the gate: throws him through an apple, over the yard, onto a lily pad
constexpr Vec2f BeetlePlace{ 0.3f, -3.85f };  ///< it guards that spoon, well away from the lantern: there a key offers to save
constexpr Vec2f FirstPost{ 1.75f, 0.42f };    ///< the lowest of the perches in a row, which leads away from who comes from the steps
constexpr Vec2f Spoon{ 3.1f, 0.55f }, BeyondPond{ -3.95f, 2.35f };  ///< a catapult, a jump from the highest post, and where it throws him
constexpr Vec2f Lantern{ -1.2f, -2.2f };                            ///< where games are saved

float DistanceToPond(float x, float z);
float GroundHeight(float x, float z);
Vec3f OnGround(float x, float z);
/// So far from the yard's middle along a heading; they begin at FarHillsFrom.
Vec3f           OnFarHills(float heading, float away);
constexpr float FarHillsFrom = 15, FarHillsTo = 70;

/// Across the trodden path from the gate to the steps: its middle.
float PathMiddle(float z);
/// Each wants another of his moves: before him when he gets up, over the trampoline, in the flight from a spoon that a beetle guards, over
/// the log beside which that ends, and up on the terrace.
std::vector<Vec3f> GetApplePlaces();
/// Up the path and aslant to the spoon, over the pond, along the far shore, and back to the gate: all bends turn the same way.
std::vector<Vec3f> GetRaceFlags();
/// By the bees, behind the pond, in the corner of the house, on the terrace, and by the vegetables.
std::vector<Vec3f> GetChickPlaces();
/// Two in front of the terrace, one by the bees, and the pot behind the pond.
std::vector<Stash> GetStashes();
/// Where several players may find what they gather: all over the yard.
std::vector<Vec3f> GetPlumPlaces();
/// And where it takes more than running: over the toadstools, on the wood pile, and up on the terrace.
std::vector<Vec3f> GetPlumPerches();
