// STAND-IN

#include "Movement/CreaturesMove_G.h"

// The carrying handlers do nothing on entering, running or leaving: they neither take up a load
// nor let one go, and they don't lead from one carrying state to the next.
void                         CreaturesMove_G::StateCarryStart(float dt, const CreatureInput& input) {}
void                         CreaturesMove_G::StateCarryPickUp(float dt, const CreatureInput& input) {}
void                         CreaturesMove_G::StateCarryEnd(float dt, const CreatureInput& input) {}
void                         CreaturesMove_G::StateCarryEndBack(float dt, const CreatureInput& input) {}
void                         CreaturesMove_G::StateCarryEndDrop(float dt, const CreatureInput& input) {}
void                         CreaturesMove_G::StateCarryWalk(float dt, const CreatureInput& input) {}
void                         CreaturesMove_G::StateCarryWait(float dt, const CreatureInput& input) {}
void                         CreaturesMove_G::StateCarryUseStick(float dt, const CreatureInput& input) {}
void                         CreaturesMove_G::StateCarryHide(float dt, const CreatureInput& input) {}
CreaturesMove_G::CarryAction CreaturesMove_G::CheckCarryAction(const CreatureInput& input)
{
    // Keep is the answer to any input, so no button or stick position makes this check end the
    // carrying.
    return CarryAction::Keep;
}
