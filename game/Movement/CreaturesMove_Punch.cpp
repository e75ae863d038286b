// STAND-IN

#include "Movement/CreaturesMove_G.h"

// Both state handlers do nothing, and WantsPunch answers false whatever the input.
void CreaturesMove_G::StatePunch(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateFishingWait(float dt, const CreatureInput& input) {}
bool CreaturesMove_G::WantsPunch(const CreatureInput& input) const
{
    return false;
}
