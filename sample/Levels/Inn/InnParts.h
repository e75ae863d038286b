#pragma once

#include "Craft/Scene.h"

// The inn by theme.

/// FLAGSTONES, COBBLES, RUG, CANDLELIGHT, NIGHT_PANE, LAMP_GLASS and BEACON_RAY.
void AddInnMaterials(Level& inn);

/// Floors, walls, ceilings and their timbers.
void BuildRooms(Spot indoors);
/// Walls and roofs from the outside.
void BuildHouse(Spot outdoors);
/// With their fires and lamps.
void FurnishRooms(Level& inn);
/// At the long table: HUNGRY_DROVER1 and on, until they have had their supper; then SLEEPING_DROVER1 and on, and LEFTOVERS.
void SeatDrovers(Level& inn);
/// In their places, with their mouths full.
std::vector<Scene::Actor> BringDiners(Scene& scene);
/// For the long table.
Shape MakeSupper(bool isEaten = false);

/// What is seen through the hatch of the front door: a lane between the wings, and the moor.
void BuildFrontLane(Spot outdoors);
/// The walled court, and the tower with its lamp.
void BuildCourt(Spot outdoors);

/// The country around the inn at night, with the road and farms.
void  BuildMoor(Spot outdoors);
float GetMoorHeight(float x, float z);
/// Where the moon's light goes.
inline constexpr Vec3f MoonWay{ -0.55f, -0.42f, -0.72f };
/// Farms are dark until the beacon burns. Then their windows light up, from the nearest to the farthest.
inline constexpr int FarmCount = 11;
std::string          GetFarmLight(int farm);  ///< the name of its node
/// Those of the ramp. Answers the animations that light them.
std::vector<std::string> PutRampLamps(Level& inn);
/// Unseen until the game is won.
void PutBeaconFire(Spot outdoors);
/// The names of its nodes.
inline constexpr const char* BeaconFire[] = { "BEACON_FLAME", "BEACON_LIGHT", "BEACON_GLARE", "BEACON_RAYS", "BEACON_POOL" };

/// WAKE, which follows the dream; FEAST, BURNT and BEACON.
void AddInnScenes(Level& inn);

/// Missions, stars, and the ways in and out.
void PutInnPlay(Level& inn);

/// False when a file can't be written.
bool WriteInnMusic(const std::string& folder);
