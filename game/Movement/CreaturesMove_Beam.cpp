// STAND-IN

#include "Movement/CreaturesMove_G.h"

// None of the beam handlers here acts on dt or the input: they set no velocity and ask for no
// other state, so leaving the beam takes a SetState from outside.
void CreaturesMove_G::StateLandBeamRun(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateLandBeamRunJumpEnd(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateLandBeamRunJump(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateWaitBeamRun(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateWalkBeamRun(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateJumpBeamRun(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateUTurnBeamRun(float dt, const CreatureInput& input) {}
