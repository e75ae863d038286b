// STAND-IN

#include "Movement/CreaturesMove_G.h"

// No dash handler sets a speed or counts down an end, so IsDashing() stays true until another
// state is set.
void CreaturesMove_G::StateDash(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateDashFall(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateDashBump(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateDashUTurnStart(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateDashUTurnEnd(float dt, const CreatureInput& input) {}
