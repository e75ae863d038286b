// STAND-IN

#include "Movement/CreaturesMove_G.h"

// None of these five states touches the velocity, the state or the input, and TryWallClimb below
// answers false whatever it is given.
void CreaturesMove_G::StateWallClimbWait(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateWallClimbMove(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateWallClimbGetUp(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateWallClimbGetDown(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateWallClimbLand(float dt, const CreatureInput& input) {}
bool CreaturesMove_G::TryWallClimb(const CreatureInput& input)
{
    return false;
}
