#pragma once

#include "Craft/Level.h"

// What makes the yard's grass a lawn that somebody mows and others cross.

/// 0 to 1: how far feet have worn it, on the ways between the places where one plays.
float GetWear(float x, float z);
/// 0 to 1: how long it is left, in corners and around trees.
float GetLength(float x, float z);
Vec4f GetLawnTint(float x, float z);
/// Clover and daisies, flat in the grass.
void PutClover(Level& yard, const std::function<bool(float x, float z)>& isOnLawn);
/// Bare earth where they are worn most.
void TreadTrails(Level& yard);
