// STAND-IN

#include "Movement/CreaturesMove_G.h"

void CreaturesMove_G::StateLandBall(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateLandBallEnd(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateBallWalking(float dt, const CreatureInput& input) {}
bool CreaturesMove_G::FindBallToLand()
{
    return false;
}
IT_BallWalkMove_G* CreaturesMove_G::GetRiddenBall() const
{
    // Null even while IsOnBall() holds, so the state alone doesn't promise a ball: test the
    // pointer before using it.
    return nullptr;
}
