// STAND-IN

#include "Movement/CreaturesMove_G.h"

// The handlers change nothing, and the arc prediction leaves the caller's positions as they were,
// so these need values beforehand.
void CreaturesMove_G::StateJump(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateDoubleJump(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateDashJump(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateDegagJump(float dt, const CreatureInput& input) {}
void CreaturesMove_G::PredictJumpArc(std::span<Vec3f> positions, float startTime, float timeStep) const {}
