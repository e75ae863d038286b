// STAND-IN

#include "Movement/CreaturesMove_G.h"

// Empty handlers: being seen, caught or released changes nothing here and ends no state.
void CreaturesMove_G::StateSeenByHuman(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateCaughtByHuman(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateReleasedByDog(float dt, const CreatureInput& input) {}
