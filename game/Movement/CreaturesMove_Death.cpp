// STAND-IN

#include "Movement/CreaturesMove_G.h"

// Nothing here moves on from drowning to the checkpoint: each of these states lasts until it is
// replaced.
void CreaturesMove_G::StateDrown(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateDeathBlur(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateDeathEnd(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateCheckpoint(float dt, const CreatureInput& input) {}
