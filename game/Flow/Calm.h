#pragma once

#include "Base/Maths_K.h"

// Is the game free? Each question holds more than the one before it; the last one is what a player would call so. In between
// stands ScriptMgr().IsGameplayBlocked(): whether anything may happen to the players.

/// No console line waits, and nothing holds them up: a load, a menu, a film.
bool IsQueueIdle();
/// A cut-scene runs, or may still be on its way.
bool IsSceneAtWork();
/// The hero obeys, and nothing is about to interrupt him.
bool CanHeActNow();

/// Somebody near is after whoever stands there, or off with what was his.
bool IsInFight(const Vec3f& place);
/// The hero is in no fight, and plays nothing that goes on while he reads.
bool HasTimeToRead();
