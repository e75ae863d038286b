// STAND-IN

#include "Movement/CreaturesMove_G.h"

// The state handlers here change nothing, and the three questions at the end answer no for every
// creature: none is hurt by contact, none is hit by a player and no landing counts as hard,
// whatever its speed or state, so callers take their other branch.
void CreaturesMove_G::StateImpact(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateImpactFall(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateFireRun(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateImpactHide(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateImpactWater(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateTeleportFall(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateImpactEnemies(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateImpactEjectEnemies(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateDazed(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateDeathEnemies(float dt, const CreatureInput& input) {}
bool CreaturesMove_G::IsHurtByContact() const
{
    return false;
}
bool CreaturesMove_G::IsHitByPlayer() const
{
    return false;
}
bool CreaturesMove_G::IsHardLanding() const
{
    return false;
}
