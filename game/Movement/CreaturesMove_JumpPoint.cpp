// STAND-IN

#include "Movement/CreaturesMove_G.h"

// Each handler returns at once and touches neither velocity nor state, so leaving such a state is
// up to other code.
void CreaturesMove_G::StateLandPointJump(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateLandPointJumpJump(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateLandPointJumpJumpEnd(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateWaitPointJump(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateJumpPointJump(float dt, const CreatureInput& input) {}
