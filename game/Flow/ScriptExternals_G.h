#pragma once

#include "Base/Maths_K.h"
#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"

#include <optional>
#include <string>
#include <vector>

class AnimatedAgent_K;
class Game_K;
class Lod_K;
class Node_K;
class Spline_K;
class World_K;

// Small services through which level data and scripts reach the game's code.

// Null when it isn't loaded.
HandleTo<World_K> FindWorldByName(std::string_view name);
Game_K*           FindGameByWorldName(std::string_view name);

/// Queues the lines that load and play a cut-scene of a level; it may be attached to a node of that name. False when there is none.
bool PlayRtcByName(std::string cutScene, std::string level, std::string fatherDummy = {});
// Its steps. Slots count from 1, as in console lines.
bool CheckRtcIsListed(const std::string& cutScene, const std::string& level);  ///< prints a line when it isn't
int  FindRtcSlot(const Game_K& game, std::string_view cutScene);               ///< 0: not loaded
void QueueRtcLoad(const std::string& cutScene, const std::string& level, int slot);
void QueueRtcPlay(const std::string& level, int slot, const std::string& fatherDummy);

/// True while a cut-scene of some game has begun and not reached its end.
bool IsCutscenePlaying();

/// Whether the node's agent is of that very class, or of a clone of it.
bool IsAgentOfClass(const Node_K* node, Name_K classId);

/// The way that a spline goes at a share of its length, as a unit vector. False where it goes nowhere.
bool GetSplineDirection(const Spline_K& spline, const Node_K& node, float share, Vec3f& direction);
bool GetSplineDirectionLocal(const Spline_K& spline, float share, Vec3f& direction);

/// Seconds until the first marker on a track of an animation, at the agent's speed; -1 without one.
float GetAnimationMarkerTime(const AnimatedAgent_K& agent, Name_K animation, int track);
/// How much of the way from that marker to the animation's end is done; -1 before it, and while the agent plays another one.
float GetAnimationProgressAfterMarker(const AnimatedAgent_K& agent, Name_K animation, int track);

/// Where an object wants a page drawn on it.
struct HudCorners {
    Vec3f TopLeft, TopRight, BottomLeft;
};
std::optional<HudCorners> GetLodHudCorners(const Lod_K& lod);

/// Lights a LOD node as the ground would that is lit by the source; the change takes its time.
void UpdateNodeGroundLight(Node_K& node, Node_K* lightSource, float dt);

/// The parts of a text between its '*'; the eighth is all the rest.
std::vector<std::string_view> SplitStarList(std::string_view text);
