#pragma once

class IT_Carrying;

// Who loses what he carries looks at something else: he hears it, and reads how he gets it back as soon as nothing is more urgent.

void TellOfFallenLoad(const IT_Carrying& load);  ///< unless nobody can pick it up, or had better not
void TellOfStolenLoad();
void TellOfWonLoad();                ///< he has struck the thief who had it
void TellOfBeatenThief(bool hasIt);  ///< he gives up; the player has it already, or still has to pick it up
void TellOfBurrow();                 ///< the thief is off with it, and out of his reach
void TellOfWantedLoad();             ///< the thief bursts out of the ground before who has won it back
bool IsThiefAnnounced();             ///< he still reads that
void TellOfReturnedLoad();           ///< whoever had it has left it there
/// He has one in his hands.
void ForgetLostLoad();
