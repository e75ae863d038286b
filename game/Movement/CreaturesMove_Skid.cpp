// STAND-IN

#include "Movement/CreaturesMove_G.h"

// The seven skid and sticky state handlers do nothing with the time step or the input. CanSkid and
// CanStick both answer false, so a caller that asks them first is always refused.
void CreaturesMove_G::StateSkidWait(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateSkidRun(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateSkidJump(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateSkidDoubleJump(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateStickyWait(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateStickyRun(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateStickyJumpTry(float dt, const CreatureInput& input) {}
bool CreaturesMove_G::CanSkid() const
{
    return false;
}
bool CreaturesMove_G::CanStick() const
{
    return false;
}
