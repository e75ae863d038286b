// STAND-IN

#include "Movement/CreaturesMove_G.h"

// Every handler here leaves creature, time step and input alone, so a creature that is in one of
// these states stays there until some other code sets a new one.
void CreaturesMove_G::StateHideWait(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateHideRattle(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateHideAttack(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateHideAttackEnd(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateHideDeath(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateHideDeathAnim(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateTapetteAttack(float dt, const CreatureInput& input) {}
