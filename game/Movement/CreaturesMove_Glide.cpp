// STAND-IN

#include "Movement/CreaturesMove_G.h"

// The slide and glide states do nothing in a frame, and both ground queries answer false, so
// callers take the creature as not sliding.
void CreaturesMove_G::StateGlisMove(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateGlisMoveImpact(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateGlisMoveOnObject(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateGlisJump(float dt, const CreatureInput& input) {}
bool CreaturesMove_G::IsOnSlideGround()
{
    return false;
}
bool CreaturesMove_G::IsOnSlideObject() const
{
    return false;
}
