#pragma once

#include "game/Pilot/Pilot.h"

/// From the title, and back to it.
void PlayStory(Pilot& pilot);

// The story, piece by piece. Each begins where the one before it ends.

void PlayYard(Pilot& pilot);  ///< ends in the barn
void PlayBarn(Pilot& pilot);  ///< ends in the yard
void SaveInYard(Pilot& pilot);
void LeaveYardForMoor(Pilot& pilot);
void PlayMoor(Pilot& pilot);  ///< ends with the four panes, by the wash pool
void SaveOnMoor(Pilot& pilot);
void RideToInn(Pilot& pilot);  ///< ends in its cellar, with a save
// Each job in the kitchen ends before the next one, with a save.
void CookSoup(Pilot& pilot);
void ServeOrders(Pilot& pilot);
void CookFeast(Pilot& pilot);
void FleeFromGander(Pilot& pilot);  ///< ends at the foot of the tower
void SaveInCourt(Pilot& pilot);
void LightBeacon(Pilot& pilot);  ///< the story ends, and the game goes on

// What hands that know how do in the next frame of a task.

/// Lures the tup into its pen: keeps between the two, and out of its way when it comes.
void LureTup(Pilot& pilot);
/// With the burning rush up the tower: stands still before a gust, as long as its leaves fly.
void CarryRushUp(Pilot& pilot);
/// Before the gander: at a run, over the benches and himself, and with a dash where none is near.
void FleeTowards(Pilot& pilot, const Goal& goal);
bool IsChargedByGander(const Pilot& pilot);  ///< from ahead: it is time to leap
