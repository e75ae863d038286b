/*
 * Steers what a carriable does between one rest and the next, with the struct Life as the memory
 * shared by all steps. BeginFlight opens a flight; the callbacks for hits and water leave what
 * they learn in Life. Update lets the base class move the object first, then burns the fuse or
 * else updates the glow, steps the fade and finally watches for rest. That last step ends the
 * flight, has the agent disposed of, or deactivates the mover.
 */
#include "Objects/IT_CarryingMove.h"

#include "Creatures/Creatures_G.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_Carrying.h"
#include "Scene/ObjectDatas_K.h"
#include "Vocabulary/Grounds.h"

#include <utility>

namespace {

constexpr float FuseSeconds = 5, MissileFuse = 0.7f, BlinkSeconds = 2;
constexpr float BlinkPace = 100;
constexpr float SunkDepth = 0.5f;
constexpr float RestSpeed = 0.01f, ShortestFlight = 0.2f, SleepsAfter = 1;
constexpr float LongestFall = 6;  // seconds: there is no ground below it

bool IsSoft(FloorKind kind)
{
    return kind == FloorKind::Water || kind == FloorKind::Grass || (kind >= FloorKind{ 8 } && kind <= FloorKind::Dust);
}

}  // namespace

void IT_CarryingMove::Init()
{
    ObjectThrow_K::Init();
    SetFlag(MoverFlag::SweepsLodShapes);
    Deactivate();
    Glow.Init();
}

void IT_CarryingMove::Reset()
{
    ObjectThrow_K::Reset();
    SetAlpha(1);
    Life = {};
    Deactivate();
}

void IT_CarryingMove::BeginFlight()
{
    Life.IsInFlight = true;
    // RestAfter must come after this call, since an earlier limit is wiped here. LastPosition
    // starts at the launch point, so that the first rest test doesn't measure from where the last
    // flight ended.
    Life.FlightTime = 0;
    Life.CaughtAfter.reset();
    LastPosition = GetPosition();
}

void IT_CarryingMove::LightFuse()
{
    if (Life.FuseTime <= 0)
        Life.FuseTime = static_cast<IT_Carrying*>(GetOwner())->IsMissile() ? MissileFuse : FuseSeconds;
    Activate();
}

void IT_CarryingMove::Vanish()
{
    // Without a Fade value StepFade returns early, and the alpha of 0 stays until FadeIn or Reset.
    Life.Fade     = {};
    Life.FuseTime = 0;
    SetAlpha(0);
}

void IT_CarryingMove::FadeIn()
{
    Life.Fade     = 1;
    Life.FuseTime = Life.Depth = 0;
    Activate();
}

void IT_CarryingMove::Update(float dt)
{
    auto* const agent = static_cast<IT_Carrying*>(GetOwner());
    if (!agent || !GetNode() || !GetNode()->ObjectDatas)
        return;
    SetFlag(MoverFlag::FollowsWater);
    // Out of the water the mark goes, so the next plunge splashes again.
    Life.HasSplashed &= HasFlag(MoverFlag::InWater);
    if (HasFlag(MoverFlag::InWater) && Life.Depth > SunkDepth)
        SendToOwner(MsgDispose);
    ObjectThrow_K::Update(dt);

    const bool burns = agent->GetUses().Has(CarryKind::Light);  // a flame would change its colour with its brightness
    if (Life.FuseTime > 0)
        BurnFuse(*agent, dt);
    else
        Glow.Update(*GetNode(), dt, !GetCarrier() && !agent->IsDelivered() && !burns);
    StepFade(*agent, dt);
    if (Life.IsInFlight && !agent->IsMissile())
        agent->StrikeRivals();
    // With dt 0 no distance is below RestSpeed * dt, and a frame without time would set RestTime
    // back to 0.
    if (dt > 0)
        WatchRest(*agent, dt);
}

/// It blinks ever faster towards the end.
void IT_CarryingMove::BurnFuse(IT_Carrying& agent, float dt)
{
    // The flag keeps WatchRest from deactivating a bomb that lies still. The sine's argument grows
    // from 100 / 3 = 33 at two seconds left to 100 at none, and its pace from 11 to 100 radians
    // per second.
    agent.AgentFlags.Set(AgentFlag::KeepsRunning);
    Life.FuseTime -= dt;
    if (Life.FuseTime <= 0)
        agent.Explode();
    else if (Life.FuseTime < BlinkSeconds)
        agent.ShowFuse(std::sin(BlinkPace / (Life.FuseTime + 1)) >= 0);
}

void IT_CarryingMove::StepFade(IT_Carrying& agent, float dt)
{
    if (!Life.Fade)
        return;
    // Alpha is set before time is taken off, so it begins at 0. With steps of 0.4 s, Fade goes 1,
    // 0.6, 0.2, -0.2 and alpha 0, 0.4, 0.8, 1; the min catches the overshoot.
    SetAlpha(std::min(1 - *Life.Fade, 1.0f));
    if (*Life.Fade > 0) {
        *Life.Fade -= dt;
    } else {
        Life.Fade = {};
        agent.AgentFlags.Clear(AgentFlag::KeepsRunning);
    }
}

void IT_CarryingMove::WatchRest(IT_Carrying& agent, float dt)
{
    // The exchange hands back the previous position and stores the new one. The limit scales with
    // dt: 0.0002 for a frame of 0.02 s.
    const bool rests = Vec3f::Distance(std::exchange(LastPosition, GetPosition()), GetPosition()) < RestSpeed * dt;
    if (!Life.IsInFlight) {
        Life.RestTime = rests ? Life.RestTime + dt : 0;
        if (Life.RestTime <= SleepsAfter || agent.AgentFlags.Has(AgentFlag::KeepsRunning))
            return;
        if (LiesInDeepWater())
            return agent.Dispose(true, true);
        return Deactivate();
    }
    Life.FlightTime += dt;
    if (IsThrown() && Life.FlightTime > LongestFall) {
        Life.IsInFlight = false;
        return agent.Dispose(true, true);
    }
    // A flight ends in one of two ways: at the time set by RestAfter, even in motion, or by lying
    // still, which doesn't count in the first 0.2 s.
    const bool isCaught = Life.CaughtAfter && Life.FlightTime >= *Life.CaughtAfter;
    if (!isCaught && (Life.FlightTime <= ShortestFlight || !rests))
        return;
    // The mission hears of it before a disposal below can take the object away.
    MissionManager_G::Get().NotifyObjectSettled(agent);
    Life.IsInFlight = false;
    Life.RestTime += dt;
    if (LiesOnWhatSwallowsIt() || LiesInDeepWater())  // at once: it doesn't run on behind who turns his back on the pond
        agent.Dispose(true, true);
}

/// A trap or a bumper.
bool IT_CarryingMove::LiesOnWhatSwallowsIt() const
{
    const Node_K&        node  = *GetNode();
    const Agent_K* const below = node.Father && !node.Flags.Has(NodeFlag::OutOfWorld) ? node.Father->AgentHdl.Get() : nullptr;
    if (const auto* const creature = dynamic_cast<const Creatures_G*>(below))
        return creature->GetCreatureMover() && creature->GetCreatureMover()->GetCurrentOrderType() == OrderType::Tapette;
    return below && below->Kind.Has(AgentKind::Bumper);
}

/// Nobody wades there, however near the bottom is.
bool IT_CarryingMove::LiesInDeepWater() const
{
    // IsWaterDeep keeps its value from the last water hit, so the InWater flag has to confirm it.
    return !GetCarrier() && HasFlag(MoverFlag::InWater) && Life.IsWaterDeep && Life.Depth > 0;
}

/// Water is looked for from just above it. Once it is under, from above the surface: else it would never get deep enough to be lost.
float IT_CarryingMove::GetGroundProbeHeight() const
{
    constexpr float above = 0.1f;
    // With the surface at 2 and the object at 1.6 the probe starts 0.5 above it, at 2.1.
    return above + (Life.Surface ? K_MaxFloat(*Life.Surface - GetPosition().y, 0) : 0);
}

bool IT_CarryingMove::OnCollisionHit(const CollisionHit_K& hit, const Vec3f& position, int item)
{
    const bool answer = ObjectThrow_K::OnCollisionHit(hit, position, item);
    auto*      agent  = static_cast<IT_Carrying*>(GetOwner());
    // Not 0, which means that no fuse burns: a tiny rest makes the next BurnFuse explode it.
    if (agent && agent->IsMissile() && Life.FuseTime > 0)
        Life.FuseTime = K_Epsilon;  // or it would fly aside off whomever it hits
    if (hit.Flags & SurfaceFlag::Water) {
        Life.IsWaterDeep = BehaviourOf(hit.Flags) == GroundBehaviour::DeepWater;
        if (std::exchange(Life.HasSplashed, true))
            return answer;  // as long as it is under, it meets the surface in every frame
        if (agent)
            agent->PlaySound(Sound::Splash, SoundInWorld);
    }
    if (agent)
        agent->PlaySound(IsSoft(FloorKindOf(hit.Flags)) ? Sound::DropOnSoft : Sound::DropOnHard, SoundInWorld);
    return answer;
}

void IT_CarryingMove::SetAlpha(float alpha)
{
    if (Node_K* const node = GetNode(); node && node->ObjectDatas)
        node->ObjectDatas->SetAlpha(alpha);
}
