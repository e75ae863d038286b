// STAND-IN

#include "Movement/CreaturesMove_G.h"

// Both state handlers do nothing, and WantsSmellSearch answers false whatever the input.
void CreaturesMove_G::StateSmelloSearch(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateWaitRtc(float dt, const CreatureInput& input) {}
bool CreaturesMove_G::WantsSmellSearch(const CreatureInput& input) const
{
    return false;
}
