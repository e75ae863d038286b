#pragma once

#include "Craft/Scene.h"

// The inn by theme.

/// FLAGSTONES, COBBLES, RUG, CANDLELIGHT, NIGHT_PANE, LAMP_GLASS, INN_SIGN and BEACON_RAY.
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
/// The walled court, the tower with its lamp, and the moor around them.
void  BuildCourt(Spot outdoors);
float GetMoorHeight(float x, float z);
/// Unseen until the game is won.
void PutBeaconFire(Spot outdoors);
/// The names of its nodes.
inline constexpr const char* BeaconFire[] = { "BEACON_FLAME", "BEACON_LIGHT", "BEACON_GLARE", "BEACON_RAYS" };

/// WAKE, which follows the dream; FEAST, BURNT and BEACON.
void AddInnScenes(Level& inn);

/// Missions, stars, and the ways in and out.
void PutInnPlay(Level& inn);

/// False when a file can't be written.
bool WriteInnMusic(const std::string& folder);
