#pragma once

#include "Base/Maths_K.h"

class CreaturesMove_G;
class DetectVolumeAgent_G;
class Node_K;

// What guards and enemies can see.

/// Of the angle along the ground between a unit direction and the way to the target. 0 when that is behind, or out of range.
float GuardViewCosine(const Vec3f& target, const Vec3f& origin, const Vec3f& direction, float range);

/// Nothing but what he carries himself lies between the eye and the creature's head, nor its hips.
bool HasLineOfSight(const Vec3f& eye, const CreaturesMove_G& watched);

/// The ground that is watched from a node: its first son. Null when that is no such volume.
DetectVolumeAgent_G* FindDetectVolume(const Node_K* node);
/// The hero is in there, or there is none.
bool IsDetectVolumeOn(const Node_K* node);
