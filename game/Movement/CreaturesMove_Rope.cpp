// STAND-IN

#include "Movement/CreaturesMove_G.h"

// The ten rope state handlers have empty bodies: they set no velocity, play no animation and ask
// for no next state, so a creature in one of these states stays there until something else changes
// it.
void CreaturesMove_G::StateLandRope(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateLandRopeJumpEnd(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateLandRopeJump(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateAggripRope(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateUpAggripRope(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateWaitRope(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateUTurnRope(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateWalkRope(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateJumpRope(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateFallAggripRope(float dt, const CreatureInput& input) {}
