// From forces to velocities, and how long a sub-step may be.

#include "Physics/PhysicObj_G.h"

#include "Physics/PhysicWorld_G.h"

namespace {

constexpr Vec3f Gravity{ 0, -9.81f, 0 };
constexpr float FullDragSpeed = 10;  ///< no drag grows beyond it

}  // namespace

// ---- Forces --------------------------------------------------------------------------------------------------------

void PhysicObj_G::AddForceAtPoint(const Vec3f& point, const Vec3f& force)
{
    // The arm runs from Motion.Position, which thus serves as the centre of mass: a force whose
    // line passes through it adds no torque. The point is in the world, not in the body.
    Force += force;
    Torque += (point - Motion.Position).Cross(force);
}

void PhysicObj_G::AddWeight()
{
    Force += Gravity * Mass;
}

void PhysicObj_G::ApplyDrag()
{
    constexpr float rate = 0.001f;

    // Takes its argument by value, since the clamp changes it in place and the motion must stay as
    // it is. Mass in the factor makes the slowing equal for light and heavy bodies.
    const auto dragOn = [&](Vec3f velocity) {
        velocity.ClampNormMax(FullDragSpeed);
        return velocity * (-rate * Mass);
    };
    Force += dragOn(Motion.Velocity);
    Torque += dragOn(Motion.Spin);
}

/// Never more than stops the body within a sub-step: a light one would be thrown back faster than it came.
Vec3f PhysicObj_G::GetDragOn(const Vec3f& velocity, float factor, int exponent) const
{
    // Keeps the division by speed below away from zero.
    constexpr float leastSpeed = 0.0001f;

    const float speed = velocity.GetNorm();
    if (speed <= leastSpeed)
        return {};
    const float felt = K_MinFloat(speed, FullDragSpeed);
    const float drag = factor * Radius * Settings.DragScale * (exponent == 2 ? felt * felt : felt);
    // With a factor and scale of 1, radius 0.2 and exponent 2, a speed of 5 gives a drag of 0.2 *
    // 25 = 5, or 1 per unit of speed. At mass 1 the cap is 1 / 0.02 = 50 and doesn't matter; at
    // mass 0.01 it is 0.5, so the force is 2.5, which takes off just those 5 in 0.02 seconds.
    return velocity * -K_MinFloat(drag / speed, Mass / LongestStep);
}

void PhysicObj_G::ApplyAirDrag(float factor)
{
    Force += GetDragOn(Motion.Velocity, factor, 2);
}

void PhysicObj_G::ApplySpinDrag(float factor)
{
    // GetDragOn answers for a mass. Inertia over mass turns that into a torque, so the cap that
    // stops a body in one sub-step holds for its spin as well.
    Torque += Inertia.Transform(GetDragOn(Motion.Spin, factor, 1)) * InverseMass;
}

void PhysicObj_G::ApplyQuadraticDrag(float factor, float spinFactor)
{
    ApplyAirDrag(factor);
    ApplySpinDrag(spinFactor);
}

void PhysicObj_G::ApplyLinearDrag(float factor, float spinFactor)
{
    Force += GetDragOn(Motion.Velocity, factor, 1);
    ApplySpinDrag(spinFactor);
}

void PhysicObj_G::ApplyForceSources(float mostAcceleration, FlagSet<ForceFlag> ignored)
{
    if (Settings.IgnoresMagnets)
        ignored.Set(ForceFlag::Magnet);
    // Only the strongest source counts. If that one is ignored, no weaker one takes its place.
    const std::optional<SourceForce> source = World->StrongestSourceOnBody(*this, Near.Sources);
    if (!source || source->Flags.Has(ignored))
        return;
    // Noted at full strength, before the force is limited below. UpdateLife wears the body down by
    // it and clears it once a frame.
    if (source->Flags.Has(ForceFlag::Explosion))
        Status.Exposure = source->Magnitude;

    // With a limit of 50 and mass 2, most is 100, so a source of magnitude 400 acts with a quarter
    // of its force. The arm is cut to the radius, or a distant source point would spin the body
    // wildly.
    const float most = mostAcceleration * Mass;
    Vec3f       arm  = source->Point - Motion.Position;
    arm.ClampNormMax(Radius);
    AddForceAtPoint(Motion.Position + arm, source->Magnitude > most ? source->Force * (most / source->Magnitude) : source->Force);
}

// ---- The sub-step --------------------------------------------------------------------------------------------------

void PhysicObj_G::PreparePhysicsStep()
{
    if (Habits.TracksSupport) {
        Status.SupportNormal = {};
        Vec3f points;
        for (const PhysicContact& contact : Contacts) {
            Status.SupportNormal += contact.Normal * contact.Depth;
            points += contact.Point;
        }
        Status.SupportNormal.SafeNormalize();
        // Without contacts the last support point is kept, while the normal falls back to zero.
        if (!Contacts.empty())
            Status.SupportPoint = points / static_cast<float>(Contacts.size());
    }
    PhysicsStep();
}

void PhysicObj_G::ComputeAccelerations()
{
    Motion.Acceleration     = Force * InverseMass;
    Motion.SpinAcceleration = InverseInertia.Transform(Torque + Motion.Spin.Cross(Inertia.Transform(Motion.Spin)));
}

void PhysicObj_G::IntegrateVelocity(float dt)
{
    Motion.Velocity += Motion.Acceleration * dt;
    Motion.Spin += Motion.SpinAcceleration * dt;
    ClampSpeeds();
}

void PhysicObj_G::ClampSpeeds()
{
    // A limit of 0 or less means none. The same number bounds velocity and spin.
    if (Settings.MaxSpeed > 0) {
        Motion.Velocity.ClampNormMax(Settings.MaxSpeed);
        Motion.Spin.ClampNormMax(Settings.MaxSpeed);
    }
}

/// Short enough for a fast body not to jump over what is in its way. It shortens at once, and grows back slowly.
float PhysicObj_G::SuggestStep(bool mayCollide, float dt)
{
    constexpr float wayPerRadius = 0.75f, leastWay = 0.05f, leastSpeed = 0.01f;
    constexpr float shortestStep = 0.01f, shortestFineStep = 0.0025f, recovery = 2;

    // LastStep isn't touched on this way out.
    if (Settings.ExpiresOnTouch)
        return LongestStep;
    float       step  = LongestStep;
    const float speed = Motion.Velocity.GetNorm();
    // With radius 0.2 the way is 0.15: a speed of 10 gives 0.015 seconds. A speed of 30 would give
    // 0.005, which is raised to 0.01 unless the body takes fine steps.
    if (mayCollide && speed > leastSpeed)
        step =
            K_Clamp(K_MaxFloat(wayPerRadius * Radius, leastWay) / speed, Settings.TakesFineSteps ? shortestFineStep : shortestStep, step);
    LastStep = LastStep > step ? step : DampFloatLinear(LastStep, step, recovery, dt);
    return LastStep;
}
