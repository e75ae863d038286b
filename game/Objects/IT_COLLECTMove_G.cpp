/*
 * Moves a collectable's node frame by frame. UpdateMotion is the hub: the pull of an attractor
 * comes first, since it may change whether the item is far, and then blink, pop and idle animation
 * follow for a near one. The idle step runs last because it builds its transform from the position
 * and Scale that the pop has just written. Time drives both turn and pulse and advances only near
 * a camera, so the animation resumes where it stopped. The end of a pop is reported back to the
 * collectable, which can't be taken until then.
 */
#include "Objects/IT_COLLECTMove_G.h"

#include "Creatures/Player_G.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Kernel/Parameters_K.h"
#include "Objects/IT_COLLECT_G.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Node_K.h"
#include "Scene/ObjectDatas_K.h"

namespace {

constexpr int   AttractionParameter = 120;  // the pull, for each unit of distance
constexpr float FarDistance         = 3;

constexpr float TurnSpeed = 2, PulseSpeed = 5;  // radians a second
constexpr float PulseSize  = 0.1f;
constexpr float FadeInTime = 0.3f, NearlyFadedIn = 0.299f;

constexpr float BlinkFadeTime = 0.3f;  // each way
constexpr float BlinkAlpha    = 0.2f;

constexpr float PopHeight     = 0.3f;
constexpr float PopFirstScale = 0.01f;

}  // namespace

void IT_COLLECTMove_G::Init()
{
    ObjectMove_K::Init();
    SetFlag(MoverFlag::AnyCollision, false);
    SetGroup(UpdateGroup::Collectables);
}

void IT_COLLECTMove_G::Reset()
{
    ObjectMove_K::Reset();
    SetAttractor(nullptr);
    SetFlag(MoverFlag::AnyCollision, false);
    // It counts as far until UpdateMotion has measured it, so IT_COLLECT_G::AttractNear passes it
    // over until then.
    Far    = true;
    Time   = 0;
    Blinks = false;
}

IT_COLLECT_G* IT_COLLECTMove_G::GetCollectable() const
{
    return Owner && Owner->Kind.Has(AgentKind::Collectable) ? static_cast<IT_COLLECT_G*>(Owner.Get()) : nullptr;
}

void IT_COLLECTMove_G::UpdateMotion(float dt)
{
    IT_COLLECT_G* const item       = GetCollectable();
    const bool          isAnimated = !item || item->HasIdleAnim();
    if (!GetNode())
        return;
    if (Attractor)
        StepAttraction(dt);

    // A pop is never far: it has to run to its end, or the collectable would stay unready.
    Far = PopTimeLeft <= 0 && IsFarFromCamera();
    if (Far) {
        // A fade-in still finishes far away, though Time stands still and with it the turn and the
        // pulse.
        if (isAnimated && FadeIn < FadeInTime)
            IdleStep(dt);
        return;
    }
    if (Blinks)
        StepBlink(dt);
    if (item && PopTimeLeft > 0)
        StepPop(*item, dt);
    if (isAnimated)
        IdleStep(dt);
    Time += dt;
}

bool IT_COLLECTMove_G::IsFarFromCamera() const
{
    bool isSeen = false;
    // One near view is enough on a split screen, and a view without a camera counts as near. At
    // least one view is looked at, even when the count is 0.
    for (int view = 0; view < std::max(gData.MainRdr->GetSplitCount(), 1); ++view) {
        const Node_K* const camera = gData.MainRdr->GetViewport(view).Camera.Get();
        isSeen |= !camera || Vec3f::DistanceSq(camera->GetWorldPosition(), GetPosition()) <= FarDistance * FarDistance;
    }
    return !isSeen;
}

void IT_COLLECTMove_G::PutAt(const Vec3f& position)
{
    if (Node_K* const node = GetNode()) {
        node->SetWorldPosition(position);
        node->UpdateTransform();
    }
}

void IT_COLLECTMove_G::SetAlpha(float alpha)
{
    if (ObjectDatas_K* const datas = GetNode()->ObjectDatas)
        datas->SetAlpha(alpha);
}

// ---- At rest ---------------------------------------------------------------------------------------------

/// It would hide what the scene shows, and nobody can look past it.
bool IT_COLLECTMove_G::IsRightBeforeLensOfScene() const
{
    constexpr float near = 0.8f;

    const Node_K* const camera = gData.MainRdr->GetViewport(0).Camera.Get();
    return camera && IsAnyRtcActorsHandedOver() && Vec3f::DistanceSq(camera->GetWorldPosition(), GetPosition()) < near * near;
}

void IT_COLLECTMove_G::IdleStep(float dt)
{
    const auto* const owner = static_cast<const ObjectAgent_G*>(GetOwner());
    if (!owner || !GetNode())
        return;
    // At 2 radians a second a full turn takes about 3.1 seconds; the pulse swings between 0.9 and
    // 1.1 of Scale.
    const Quat  turn  = owner->Spins ? Quat::SetAxisAngle(TurnSpeed * Time, K_UpAxis) : Quat();
    const float pulse = owner->Pulses ? 1 + PulseSize * std::sin(PulseSpeed * Time) : 1;
    SetTransform(GetPosition(), turn, Scale * pulse);
    // Set to 0 in each step, the fade never gets beyond one dt: at 1/60 second alpha stays near
    // 0.06. Once the lens is clear it fades in from there.
    if (IsRightBeforeLensOfScene())
        FadeIn = 0;
    if (FadeIn < FadeInTime) {
        FadeIn += dt;
        SetAlpha(K_MinFloat(FadeIn / FadeInTime, 1));
    }
    GetNode()->UpdateTransform();
}

void IT_COLLECTMove_G::Restart(bool noFade)
{
    Time   = 0;
    // Just below FadeInTime, so that IdleStep still writes the alpha. At 0.3 it would skip that
    // and leave whatever alpha was there before.
    FadeIn = noFade ? NearlyFadedIn : 0;
}

void IT_COLLECTMove_G::Blink()
{
    if (Blinks)
        return;
    Blinks    = true;
    BlinkTime = 0;
}

void IT_COLLECTMove_G::StepBlink(float dt)
{
    BlinkTime += dt;
    // Falls from 1 to 0 and rises again: at 0.15 seconds it is 0.5 and alpha 0.6, at 0.3 alpha is
    // 0.2. The last step lies beyond 0.6 seconds, where the clamp leaves alpha at exactly 1.
    const float visibility = std::abs(BlinkTime - BlinkFadeTime) / BlinkFadeTime;
    SetAlpha(BlinkAlpha + (1 - BlinkAlpha) * K_MinFloat(visibility, 1));
    Blinks = BlinkTime <= 2 * BlinkFadeTime;
}

// ---- In flight ---------------------------------------------------------------------------------------------

Creatures_G* IT_COLLECTMove_G::GetAttractor() const
{
    return Attractor.Get();
}

void IT_COLLECTMove_G::SetAttractor(Creatures_G* creature)
{
    // A new flight starts from rest. Null sends home only what had an attractor; one at rest or in
    // a pop isn't moved.
    if (creature)
        AttractionVelocity = {};
    else if (const IT_COLLECT_G* const item = GetCollectable(); item && !Attractor.IsNull())
        PutAt(item->GetHomePosition());
    Attractor = creature;
}

void IT_COLLECTMove_G::StepAttraction(float dt)
{
    if (!Attractor->GetNode())
        return;
    const Vec3f way       = Attractor->GetNode()->GetWorldPosition() - GetPosition();
    const Vec3f direction = Vec3f(way).Normalize();
    // Without what goes sideways it can't circle him.
    AttractionVelocity = direction * AttractionVelocity.DotProduct(direction) + way * (K_GetParameter(AttractionParameter) * dt);
    PutAt(GetPosition() + AttractionVelocity * dt);
}

void IT_COLLECTMove_G::StartPop(float duration, const Vec3f& start)
{
    // Never 0: StepPop divides by it, and UpdateMotion would not run a pop without time left, so
    // OnPopEnded would never come.
    PopDuration = PopTimeLeft = K_MaxFloat(duration, K_Epsilon);
    PopStart                  = start;
    SetScale(PopFirstScale);
    PutAt(start);
    Activate();
}

void IT_COLLECTMove_G::StepPop(IT_COLLECT_G& owner, float dt)
{
    PopTimeLeft = K_MaxFloat(PopTimeLeft - dt, 0);
    if (PopTimeLeft == 0)
        owner.OnPopEnded();

    // With 0.35 of 0.7 seconds left, progress is 0.5 and arc 1: it is 0.3 above the middle of the
    // way, at half its size. At the end the arc is 0 and it sits exactly at its home, which is
    // read anew in each step.
    const float progress = 1 - PopTimeLeft / PopDuration;
    const float arc      = 4 * progress * (1 - progress);  // 1 at mid-way
    Scale                = K_MaxFloat(progress, PopFirstScale);
    SetPositionScale(Vec3f::Lerp(PopStart, owner.GetHomePosition(), progress) + K_UpAxis * (PopHeight * arc), Scale);
    GetNode()->UpdateTransform();
}
