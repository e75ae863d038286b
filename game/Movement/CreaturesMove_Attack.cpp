// STAND-IN

#include "Movement/CreaturesMove_G.h"

// These handlers have empty bodies: a creature in one of their states gets no velocity, heading or
// next state from them, and stays there until something else sets another state.
void CreaturesMove_G::StateNotice(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateNearAttack(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateAttackSuccess(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateAttackThrow(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateAttackBounce(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateAttackCharge(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateAttackThief(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateAttackChargeImpact(float dt, const CreatureInput& input) {}
void CreaturesMove_G::StateAttackChargeSlide(float dt, const CreatureInput& input) {}
bool CreaturesMove_G::ShouldNotice(float dt)
{
    // The answer depends on neither dt nor the creature, so a caller's branch for noticing
    // somebody isn't taken.
    return false;
}
bool CreaturesMove_G::EndEngagement()
{
    return false;
}
bool CreaturesMove_G::CanNearAttack() const
{
    // This and the four checks after it refuse in every situation.
    return false;
}
bool CreaturesMove_G::CanBounceAttack() const
{
    return false;
}
bool CreaturesMove_G::CanThrowAttack() const
{
    return false;
}
bool CreaturesMove_G::CanChargeAttack() const
{
    return false;
}
bool CreaturesMove_G::CanThiefAttack() const
{
    return false;
}
