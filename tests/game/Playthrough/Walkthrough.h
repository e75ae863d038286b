#pragma once

#include "game/Pilot/Pilot.h"

/// From the title, and back to it.
void PlayStory(Pilot& pilot);

// Between the barn and the moor he crosses the yard, past its lantern.

void SaveInYard(Pilot& pilot);
void LeaveYardForMoor(Pilot& pilot);

// The story, level by level. Each begins where the hero stands at the level's start, and ends in the next place.

void PlayYard(Pilot& pilot);       ///< ends in the barn
void PlayBarn(Pilot& pilot);       ///< ends in the yard
void PlaySheepwash(Pilot& pilot);  ///< ends in the cellar of the inn
void PlayInn(Pilot& pilot);        ///< begins in the cellar, and ends on the way to the title
