// STAND-IN

#include "Movement/CreaturesMove_G.h"

// The grab, climb and pole handlers change nothing, and the attempt to grab a pole reports failure
// for any input or limit, so its caller carries on without one.
void CreaturesMove_G::StateGrab(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateClimb(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StatePoleGrab(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StatePoleLoop(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StatePoleJump(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StatePoleTurn(float dt, const CreatureInput& input) {}
bool CreaturesMove_G::TryGrabPole(const CreatureInput& input, float limit)
{
    return false;
}
