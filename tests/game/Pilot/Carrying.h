#pragma once

#include "game/Pilot/Pilot.h"

/// Walks up to the thing and lifts it; reads what the game has to say of it.
void PickUp(Pilot& pilot, const Goal& thing);
void PutDown(Pilot& pilot);
/// Walks until what he holds is over the place, and puts it down.
void CarryTo(Pilot& pilot, const Goal& place);
/// With something that floats: off the edge, and on until he stands.
void FlyTo(Pilot& pilot, const Goal& goal);
