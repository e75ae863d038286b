#pragma once

class IT_Carrying;

// Who loses what he carries looks at something else: he hears it, and reads how he gets it back as soon as nothing is more urgent.

void TellOfFallenLoad(const IT_Carrying& load);  ///< unless nobody can pick it up, or had better not
void TellOfStolenLoad();
void TellOfReturnedLoad();  ///< whoever had it has left it there
/// He has one in his hands.
void ForgetLostLoad();
