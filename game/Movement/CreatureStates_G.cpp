// The ways out that many states share.

#include "Movement/CreatureStates_G.h"

#include "Creatures/Creatures_G.h"

// Clears what the states remember and holds the exits and input checks that their handlers share.
// Each exit goes through LeaveIf, which changes the state and hands the condition back, so a chain
// of || stops at the first that applies and its order is the priority. A handler that gets true
// must return, since its state is already over.
void CreatureStates_G::ResetFields()
{
    CreaturesMove_G::ResetFields();
    Idle     = {};
    Drop     = {};
    Dash     = {};
    Hurt     = {};
    Eject    = {};
    Loss     = {};
    Flight   = {};
    Pole     = {};
    Wall     = {};
    Attack   = {};
    Hiding   = {};
    Bumper   = {};
    Jump     = {};
    Approach = {};
    Slide    = {};
    Carry    = {};
    Catcher  = {};
    Foe      = {};
}

bool CreatureStates_G::LeaveIf(bool condition, State next)
{
    if (condition)
        ChangeState(next);
    return condition;
}

bool CreatureStates_G::LeaveIfHit()
{
    return LeaveIf(IsHurtByContact(), State::Impact) || LeaveIf(MoveFlags.Has(MoveFlag::KnockedDown), State::ImpactHide)
        || LeaveIf(IsHitByPlayer(), State::ImpactEnemies);
}

bool CreatureStates_G::LeaveIfFallingOrHit()
{
    return LeaveIf(ShouldFall(false), State::Fall) || LeaveIfHit();
}

bool CreatureStates_G::LeaveIfPickingUp(const CreatureInput& input)
{
    return LeaveIf(CheckCarryAction(input) == CarryAction::PickUp, State::CarryStart);
}

bool CreatureStates_G::LeaveIfSpecialGround()
{
    // The ground touched last stays known in the air, so without Contact a jump off a slide would
    // turn into a glide.
    return LeaveIf(Contact && IsOnSlideGround(), State::GlisMove) || LeaveIf(IsOnSlideObject(), State::GlisMoveOnObject)
        || LeaveIf(CanSkid(), State::SkidWait) || LeaveIf(CanStick(), State::StickyWait);
}

bool CreatureStates_G::LeaveIfNoticing(float dt)
{
    if (LeaveIf(ShouldNotice(dt), State::Notice))
        return true;
    // Its answer is dropped: the caller's chain goes on even when the engagement ends here.
    EndEngagement();
    return false;
}

bool CreatureStates_G::LeaveIfAttacking()
{
    return LeaveIf(CanNearAttack(), State::NearAttack) || LeaveIf(CanBounceAttack(), State::AttackBounce)
        || LeaveIf(CanThrowAttack(), State::AttackThrow) || LeaveIf(CanChargeAttack(), State::AttackCharge)
        || LeaveIf(CanThiefAttack(), State::AttackThief);
}

bool CreatureStates_G::IsAsked(const CreatureInput& input, Button button) const
{
    constexpr float early = 0.25f, aboutToLand = 0.05f;  // seconds; earlier in the air he meant to catch something

    const CreatureAction& action     = input[button];
    const bool            wasInAir   = IsJumping() || GetStateInfo(GetPrevState()).Flags.Has(StateFlag::Jumping);
    // After 0.1 s of the last state, a press 0.15 s old had begun it and is ignored; one 0.05 s
    // old counts. Later on the ground this is 0, and only a fresh press counts.
    const float           unanswered = StateEntered ? LastStateTime : IsJumping() ? StateTime : 0;  // what began that state isn't
    const float           lately     = K_MinFloat(wasInAir && button == Button::Context ? aboutToLand : early, unanswered);
    return action.Pressed || (IsPlayer() && action.IsMeant() && !action.Blocked && action.TimeSincePressed < lately);
}

bool CreatureStates_G::WantsJump(const CreatureInput& input) const
{
    return IsAsked(input, Button::Jump) && Creature->CanJump();
}

bool CreatureStates_G::CanDash(const CreatureInput& input) const
{
    constexpr float fullStick = 0.9f;
    // Down, not Pressed: a button held beforehand starts the dash once the stick is far enough
    // out.
    return input[Button::Dash].Down && IsPlayer() && !GetCarried() && Creature->CanDash() && input.Stick.GetNorm() >= fullStick;
}

bool CreatureStates_G::ShouldFall(bool onlyWhenFast) const
{
    // The tuning is a positive speed: at 2, a fall at -2 counts and one at -1 doesn't yet.
    return !IsNearFloor() && (!onlyWhenFast || Velocity.y <= -GetParam(Tuning::FallingSpeed));
}
