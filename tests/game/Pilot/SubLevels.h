#pragma once

#include "game/Pilot/Pilot.h"

// For the set-up of a test: the parts that Level::AddSubLevel has made come and go as in a streamed world. Each ends when it is done.

void LoadSubLevel(Pilot& pilot, int id);
/// Its agents and nodes leave the game, but are still in memory until the next "CheckHandles".
void RemoveSubLevel(Pilot& pilot, int id);
