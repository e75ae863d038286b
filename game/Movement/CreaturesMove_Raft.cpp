// STAND-IN

#include "Movement/CreaturesMove_G.h"

// The four raft state handlers leave the creature as it is, and BoardNearestRaft answers false
// whether or not bringRaft is set.
void CreaturesMove_G::StateRaft(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateRaftFrappe(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateRaftExitJump(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateRaftExitDoubleJump(float dt, const CreatureInput& input) {}
bool CreaturesMove_G::BoardNearestRaft(bool bringRaft)
{
    return false;
}
