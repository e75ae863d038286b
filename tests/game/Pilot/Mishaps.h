#pragma once

// What can come between at any moment of a mission.

#include "game/Pilot/Missions.h"

/// One press, wherever it falls.
void Pause(Pilot& pilot);
/// Reads and presses on until the pause is open.
void InsistOnPause(Pilot& pilot);
/// For the next frame, if there is a hero. Under a dialog or a fade nothing hurts him.
void DealDeadlyBlow(Pilot& pilot);
/// The blows go on until one tells.
void StrikeDead(Pilot& pilot);
/// To the title, and from there into the course again.
void QuitAndComeBack(Pilot& pilot);
