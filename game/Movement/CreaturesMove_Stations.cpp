// STAND-IN

#include "Movement/CreaturesMove_G.h"

void CreaturesMove_G::StateSemaphoreInit(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateSemaphoreCore(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateShootTargetInit(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StatePushLiftStart(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StatePushLiftCurrent(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StatePushLiftEnd(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateControlPanelWait(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateControlPanelStrafLeft(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateControlPanelStrafRight(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateControlPanelActionLeft(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateControlPanelActionRight(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateStaticWait(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateStaticAction(float dt, const CreatureInput& input) {}
