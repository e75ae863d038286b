// STAND-IN

#include "Movement/CreaturesMove_G.h"

void       CreaturesMove_G::StateBumpersLink(float dt, const CreatureInput& input) {}
void       CreaturesMove_G::StateBumpersEject(float dt, const CreatureInput& input) {}
void       CreaturesMove_G::StateBumpersJump(float dt, const CreatureInput& input) {}
void       CreaturesMove_G::StateBumpersCancel(float dt, const CreatureInput& input) {}
IT_Bumper* CreaturesMove_G::FindBumperUnder(const CreatureInput& input) const
{
    // The input isn't looked at and no bumper is reported, so a caller has to cope with null on
    // each call.
    return nullptr;
}
