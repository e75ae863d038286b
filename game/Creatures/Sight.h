#pragma once

#include "Base/Maths_K.h"
#include "Kernel/Handle_K.h"

#include <optional>

class Agent_K;
class Camera_K;
class Creatures_G;
class CreaturesMove_G;
class DetectVolumeAgent_G;
class Node_K;
class PlayerMove_G;
class Player_G;

// What guards and enemies can see, and whether they are seen.

/// Whom an agent looks out for: the nearest player. In a match it spares who has just been hurt, and who is behind. Null while nobody has a
/// body, when all are left in peace, and when a match has come to its end.
PlayerMove_G* GetHeroOf(const Agent_K& agent);
/// Nobody watches two players at once: all but that one are rid of the watcher. Null: all are.
void LeaveOthersAlone(const PlayerMove_G* watched, HandleTo<Agent_K> watcher);
/// The others may strike him: in a match, to its very end, unless he has just been hurt.
bool MayBeStruckByOthers(const PlayerMove_G& player);

/// He runs at another player, who has something to lose.
bool IsAfterRival(const Player_G& player);

/// Some of the ball lies within the camera's view, whatever may hide it.
bool IsBallInView(const Camera_K& camera, const Vec3f& centre, float radius);
/// That player sees the place now, in his own view.
bool IsInPictureOf(const Player_G& player, const Vec3f& place);
/// An enemy that runs at him from outside of the picture, or from behind his back, where it fades before the eye.
bool ComesUnseen(const Creatures_G& creature, const Vec3f& him, const Camera_K& camera);
bool IsHuntedUnseen(const Player_G& player);

/// Of the angle along the ground between a unit direction and the way to the target. 0 when that is behind, or out of range.
float GuardViewCosine(const Vec3f& target, const Vec3f& origin, const Vec3f& direction, float range);

/// Nothing but what he carries himself lies between the eye and the creature's head, nor its hips.
bool HasLineOfSight(const Vec3f& eye, const CreaturesMove_G& watched);

/// The ground that is watched from a node: its first son. Null when that is no such volume.
DetectVolumeAgent_G* FindDetectVolume(const Node_K* node);
/// The hero is in there, or there is none.
bool IsDetectVolumeOn(const Node_K* node);
/// One of that volume's pictures for the HUD; null for none.
Handle_K GetDetectIcon(const Node_K* node, int index = 0);

struct Gaze {
    Vec3f Eye;
    Vec3f Direction;  ///< unit, along the ground: from the nape to the eyes
};
/// In the world. None for a skeleton without the points "YEUX" and "NUQUE".
std::optional<Gaze> FindGaze(const Node_K& node);
