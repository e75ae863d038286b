// STAND-IN

#include "Movement/CreaturesMove_G.h"

void CreaturesMove_G::StateFly(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateFlyLand(float dt, const CreatureInput& input) {}
