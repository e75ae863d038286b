/*
 * Works out the optics of a camera's picture and writes them to the engine's camera and its node.
 * While it follows somebody, the Update methods carry their values from frame to frame, and a step
 * with Reset starts them afresh. ApplyToCamera takes the shot and the clear distance, regulates
 * the far plane, and places the eye. Shake only starts a timer: StepShake has to count it down,
 * and ApplyToCamera reads it.
 */
#include "Camera/CameraLens.h"

#include "Base/Sixtieths_K.h"
#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Camera/CameraShot.h"
#include "Camera/Follow/FollowStep.h"
#include "Collision/ContactList_K.h"
#include "Collision/HitKind.h"
#include "Collision/SurfaceFlag.h"
#include "Kernel/Globals_K.h"
#include "Movers/LodMove_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Cameras/CameraEngine_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"

namespace {

constexpr float OpticsDamping = 1.2f;  ///< of the field of view and the speed effect
constexpr float ShakeDuration = 1;

/// Swells and dies away within the shake's second.
Vec3f GetShake(float timeLeft, float strength)
{
    constexpr float perStrength = 0.05f;
    constexpr Vec3f pace{ 30, 40, 50 };  // radians a second

    if (timeLeft <= 0)
        return {};
    // The product is 0 at both ends and greatest halfway: strength 1 gives 0.5 * 0.05 * 0.5 =
    // 0.0125 units there.
    const float amplitude = timeLeft * (strength * perStrength) * (ShakeDuration - timeLeft);
    const Vec3f phase     = pace * timeLeft;
    return Vec3f{ std::cos(phase.x), std::cos(phase.y), std::cos(phase.z) } * amplitude;
}

}  // namespace

// The field of view and the speed effect aren't touched here; they start afresh with a step's
// Reset.
void CameraLens::Reset()
{
    ClearDistanceSmooth = -1;
    Far                 = FirstFar;
    ShakeTime           = -1;
    ShakeStrength       = 1;
}

void CameraLens::Clear() const
{
    if (Camera_K* const camera = Camera.GetViewport() ? Camera.GetViewport()->GetCamera() : nullptr) {
        camera->Blur    = 0;
        camera->Subject = {};
    }
}

void CameraLens::Shake(float strength)
{
    ShakeTime     = ShakeDuration;
    ShakeStrength = strength;
}

void CameraLens::StepShake(float dt)
{
    // A timer that lands on exactly 0 stays there, which GetShake takes for no shake as well.
    if (ShakeTime > 0 && (ShakeTime -= dt) < 0)
        ShakeTime = -1;
}

// ---- While it follows somebody -------------------------------------------------------------------------------------

float CameraLens::UpdateClearDistance(float wanted, float dt, bool snap)
{
    constexpr float damping = 1.1f, maxSpeed = 10;

    // Below 0 there is nothing to glide from. Otherwise a way from 20 to 60 takes at least 4
    // seconds at the greatest speed.
    return ClearDistanceSmooth =
               snap || ClearDistanceSmooth < 0 ? wanted : DampFloatCapped(ClearDistanceSmooth, wanted, damping, dt, maxSpeed);
}

float CameraLens::UpdateFov(const FollowStep& step, float wantedDegrees)
{
    FovDeg = step.Reset ? wantedDegrees : DampFloat(FovDeg, wantedDegrees, OpticsDamping, step.Dt);
    return K_DegToRad(FovDeg);
}

float CameraLens::UpdateNearPlane(const FollowStep& step)
{
    constexpr float         narrowest = 0.01f, widest = 0.5f, growth = 0.25f;  // of the clearance; the last in a second
    constexpr float         margin = 0.025f, farthest = 0.1f;                  // a creature that is nearer is cut open
    constexpr CollisionMask small{ SurfaceFlag::Solid, HitKind::Scenery };     // things that let the eye in

    if (step.Reset) {
        Clearance      = narrowest;
        ClearanceTimer = 2 * ProbePeriod;
    }
    // The clearance and its timer stand still meanwhile, and go on from there afterwards.
    if (step.Frame.OnRope || step.Frame.OnBeam)
        return UsualNear;

    // Taken before IsDue gets the timer, because the growth counts the whole time since the last
    // probe.
    const float elapsed = ClearanceTimer + step.Dt;
    if (IsDue(ClearanceTimer, step.Dt)) {
        // Room is regained slowly, from 0.1 to 0.5 in 1.6 seconds, but lost at once when something
        // touches the sphere.
        Clearance         = K_MinFloat(Clearance + elapsed * growth, widest);
        const Vec3f&  eye = step.Shot.Eye;
        ContactList_K contacts;
        TestSphere(step.Zone, eye, Clearance, contacts);
        step.Zone.GetWorld().QuerySphereInZone(step.Zone, { eye.x, eye.y, eye.z, Clearance }, contacts, small, {});
        for (const Contact_K& contact : contacts)
            Clearance = K_Clamp(contact.Distance, 0, Clearance);
    }
    // A distance of 0.09 gives 0.065; from 0.125 on the result stays at 0.1, and up to 0.075 at
    // 0.05.
    return K_Clamp(NearFromClearance(step.Viewport, Clearance) - margin, UsualNear, farthest);
}

/// The distance at which the corners of the near plane touch a sphere around the eye.
float CameraLens::NearFromClearance(const Viewport_K& viewport, float radius)
{
    if (viewport.HRatio <= 0)
        return 0;  // nothing was drawn in it yet
    // The vector leads from the eye to a corner of the picture at depth 1. If it is { 2, 2, 1 },
    // its length is 3, and a radius of 0.3 gives a plane at 0.1.
    return radius / Vec3f{ viewport.HRatio * viewport.Ratio, viewport.VRatio, 1 }.GetNorm();
}

void CameraLens::UpdateSpeedEffect(const FollowStep& step)
{
    constexpr float faintest = 0.01f, strength = 0.75f, blurParam = 64;

    SpeedEffect = step.Reset ? step.Frame.SpeedEffect : DampFloat(SpeedEffect, step.Frame.SpeedEffect, OpticsDamping, step.Dt);
    if (Camera_K* const camera = step.Viewport.GetCamera())
        camera->Blur = SpeedEffect >= faintest ? SpeedEffect * strength : 0;

    if (Material_K* const blur = gData.SystemDatas->RadialMBlurMaterial.Get()) {
        // The alpha is kept as it was found.
        blur->Color       = { 1, 1, 1, blur->Color.w };
        blur->SecondColor = { 1, 1, 1 };
        blur->EffectParams.fill(blurParam);
    }
}

// ---- To the screen -------------------------------------------------------------------------------------------------

/// On a split screen the view is shortened while the frames come too slowly.
void CameraLens::RegulateFar(float clearDistance)
{
    const float     time = K_Sixtieths(gData.FrameStep), shrink = 3 * time, grow = 0.8f * time;
    constexpr float leastShare = 0.4f;
    constexpr float palRate = 25, usualRate = 29.97f, toSpare = 1.1f;

    if (gData.MainRdr->GetSplitCount() <= 1) {
        Far = clearDistance;
        return;
    }
    const float wantedRate = gData.GameFlag.Has(GameFlagBit::Pal) ? palRate : usualRate;
    const float rate       = gData.MainRdr->GetFrameRate();
    // Between the wanted rate and 1.1 times it nothing changes, so the view doesn't flicker
    // between shrinking and growing. It shrinks nearly four times as fast as it grows.
    if (rate < wantedRate)
        Far -= shrink;
    if (rate > toSpare * wantedRate && Far < clearDistance)
        Far += grow;
    // This also pulls it in when the clear distance itself has dropped. Of 100 units at least 40
    // stay visible.
    Far = K_Clamp(Far, leastShare * clearDistance, clearDistance);
}

void CameraLens::ApplyToCamera(const CameraShot& shot, float clearDistance, float near)
{
    constexpr float leastDepth = 0.1f;

    RegulateFar(clearDistance);
    Node_K* const   node   = Camera.GetViewportCamera();
    Camera_K* const camera = node ? Camera.GetViewport()->GetCamera() : nullptr;
    if (!camera)
        return;

    // Only the eye shakes; the target stays, so the picture swings around what it looks at.
    const Vec3f eye = shot.Eye + GetShake(ShakeTime, ShakeStrength);
    camera->SetNear(K_MaxFloat(near, LeastNear));
    // The near plane has to be set first, as the far one is measured from it: a near of 0.05
    // becomes 0.06, and far is then at least 0.16.
    camera->SetFar(K_MaxFloat(Far, camera->GetNear() + leastDepth));
    camera->SetTarget(shot.Target);
    camera->SetFov(Camera_K::LimitFov(shot.Fov));
    node->SetPosition(eye);
    // Whoever follows is told the shaken eye, not the shot's.
    if (Camera.Follow)
        Camera.Follow->OnCameraPlaced(eye, shot.Target);
    node->InvalidateTransform();
    node->UpdateTransform();
}
