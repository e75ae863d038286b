// Hanging from something that floats: CARRYWALK -> FLY -> FLYLAND, which lets go of it.

#include "Movement/CreatureStates_G.h"

#include "Base/Sixtieths_K.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_Carrying.h"
#include "Volumes/FlyUpVolumeAgent_G.h"

namespace {

// Who neither sinks nor rises that far in so many seconds has come to rest, on something or in the air close above it.
constexpr float LeastSinking = 0.02f, SinkingPeriod = 1;
constexpr float RisingBlend = 0.1f;  // from one way to rise to another

Anim::Id ChooseFlyAnim(bool rises, float sideways)
{
    constexpr float leans = 0.1f;
    if (rises)
        return sideways > leans ? Anim::FlyUpPlus : sideways < -leans ? Anim::FlyUpMinus : Anim::FlyUp;
    return sideways > leans ? Anim::FlyDownPlus : sideways < -leans ? Anim::FlyDownMinus : Anim::FlyDown;
}

}  // namespace

bool CreatureStates_G::CanFlyWithObject() const
{
    return IsPlayerCarrying(CarryKind::Fly) && (ShouldFall(false) || GetFlyUpForce(GetPosition()) > GetParam(Tuning::FlyGravity));
}

void CreatureStates_G::StateFly(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        SetFlag(MoverFlag::StepsDown);
        return StopSound(Sound::Fly);
    }
    if (StateEntered) {
        SetFlag(MoverFlag::StepsDown, false);
        PlayAnim(Anim::FlyStart);
        Flight.SincePlace = 0;
        Flight.IsLifted   = false;
        Flight.Place      = Position;
    }
    Flight.SincePlace += dt;
    if (Flight.SincePlace >= SinkingPeriod) {
        const bool hovers = GetFlyUpForce(GetPosition()) > 0 && GroundHeight > GetHeight();  // there he would fall
        if (LeaveIf(std::abs(Flight.Place.y - Position.y) < LeastSinking && !hovers, State::FlyLand))
            return;
        Flight.SincePlace = 0;
        Flight.Place      = Position;
    }
    if (AnimId == Anim::FlyStart && HasAnimPlayedOut(Anim::FlyStart))
        PlayAnim(Anim::FlyDown);
    if (LeaveIf(!CanFlyWithObject(), State::FlyLand))
        return;
    PlaySound(Sound::Fly);
    StepFlight(dt);
}

void CreatureStates_G::StepFlight(float dt)
{
    const Vec3f forward = GetForward(), side = K_UpAxis.Cross(forward);
    const float sideways = side.DotProduct(MoveVector), lift = GetFlyUpForce(GetPosition());

    Vec3f velocity = Heading, held = Velocity - Heading;
    Vec3f push = forward * (GetParam(Tuning::FlyForwardPush) * forward.DotProduct(MoveVector))
               + side * (GetParam(Tuning::FlySidePush) * sideways) - Flat(velocity) * GetParam(Tuning::FlyHorizontalDrag);
    push.y += lift - GetParam(Tuning::FlyGravity) * GetLoad()->GetFlyGravityFactor() - GetParam(Tuning::FlyVerticalDrag) * velocity.y;

    Flight.IsLifted = lift > 0 || (Flight.IsLifted && velocity.y > 0);
    if (!Flight.IsLifted && velocity.y > 0)
        velocity.y = push.y = 0;

    const bool rises = push.y > 0;
    if (AnimId == Anim::FlyStart) {
        if (rises)
            PlayAnim(Anim::FlyUp);
    } else if (rises && AnimId >= Anim::FlyUp && AnimId <= Anim::FlyUpMinus) {
        PlayAnimBlendIfNew(ChooseFlyAnim(rises, sideways), RisingBlend);
    } else {
        PlayAnimIfNew(ChooseFlyAnim(rises, sideways));
    }

    // What he touches takes his speed. He gets over it with what he gains in a sixtieth of a second, in however many frames.
    held.ClampNormMax(push.GetNorm() * K_MaxFloat(K_Sixtieth - dt, 0));
    velocity += held + push * dt;
    SetHeading(velocity);
    SetVelocity(velocity);
}

void CreatureStates_G::StateFlyLand(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return ThrowCarriedObject(false, true);
    if (StateEntered) {
        PlayAnim(Anim::FlyLand);
        SetVelocity({});
    }
    LeaveIf(HasAnimPlayedOut(Anim::FlyLand), State::Wait);
}
