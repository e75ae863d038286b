// STAND-IN

#include "Movement/CreaturesMove_G.h"

// Each of these guard and surprise states has an empty body, so a frame spent in one reads neither
// dt nor input and changes nothing: position, velocity and current state stay as they were when
// the handler was called.
void CreaturesMove_G::StateSurprisedByAnimal(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateSurprisedByAnimalTurn(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateSurprisedByAnimalEnd(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateSurprisedByAnimalCaught(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateSurprisedByAnimalCaughtEnd(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateSurpriseThrowingGuard(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StatePrepareThrowingGuard(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateShootThrowingGuard(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateTauntThrowingGuard(float dt, const CreatureInput& input) {}
