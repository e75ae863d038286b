// A body costs little while nothing happens to it: it rests when it lies still, and its agent sleeps while it isn't seen.

#include "Physics/PhysicObj_G.h"

#include "Base/Random_K.h"
#include "Movement/MainPlayer.h"
#include "Objects/Running.h"
#include "Physics/IT_DYNBASE_G.h"
#include "Physics/PhysicWorld_G.h"
#include "Scene/Cameras/Camera_K.h"

namespace {

constexpr float StillDistance = 0.05f;
constexpr float StillSpeed    = 0.1f;
constexpr float TimeToRest    = 2;
constexpr float EdgeOfWorld   = 2000;  ///< from the origin: nothing falls any farther

bool IsInPlayersView(const Vec4f& sphere)
{
    const Camera_K* const camera = GetMainPlayerCamera();
    FlagSet<ClipFlag>     clip;
    return camera && K_FrustumTestSphere(camera->GetViewVolume(), sphere, clip);
}

}  // namespace

// ---- Ground --------------------------------------------------------------------------------------------------------

/// Ground that was found stays there until a sub-level comes or goes around the body.
bool PhysicObj_G::HasGround()
{
    constexpr float above = 0.5f, depth = 100;

    if (Habits.StandsOnGround)
        return true;
    // The membership is asked first, so that GroundAreas is kept up to date in each call. A body
    // that has seen no ground casts its ray every time.
    if (UpdateSubLevelMembership(Motion.Position, GroundAreas) || !Status.HasSeenGround) {
        CollisionHit_K hit;
        // The ray starts half a metre above the centre, so a body that has sunk a little still
        // finds its ground, and it ends 99.5 metres below.
        Status.HasSeenGround = QueryRay({ Motion.Position + K_UpAxis * above, depth, -K_UpAxis }, hit,
                                        { SurfaceFlag::Solid, HitKind::Solids | HitKind::MergedPush });
    }
    return Status.HasSeenGround;
}

void PhysicObj_G::SettleLift()
{
    constexpr float highestLift = 0.05f;

    float lift = 0;
    // The largest lift counts, not the sum, since one rise helps all contacts at once. A depth of
    // 0.08 on a slope with normal y 0.5 gives 0.04. Normals that point down are ignored, so it
    // never sinks.
    for (const PhysicContact& contact : Contacts)
        lift = K_MaxFloat(lift, contact.Depth * contact.Normal.y);
    Motion.Position.y += K_MinFloat(lift, highestLift);
}

// ---- Rest ----------------------------------------------------------------------------------------------------------

bool PhysicObj_G::HasStrayed() const
{
    // Measured from the last check point and not from the last frame, so that slow creeping adds
    // up: at a millimetre a frame it has strayed after some fifty frames.
    return Vec3f::DistanceSq(Motion.Position, Status.RestCheckPosition) > StillDistance * StillDistance;
}

bool PhysicObj_G::IsStill(float dt)
{
    constexpr float watchedWithin = 5, leastForce = 1;

    // Comes before StaysAwake, so that even a body that wants to stay awake stops once it is
    // disabled or has fallen out of the world.
    if (Status.Disabled || Motion.Position.GetNorm2() >= EdgeOfWorld * EdgeOfWorld)
        return true;
    if (Habits.StaysAwake)
        return false;
    // A body that floats in view is treated as if both distances were at least 5: within that it
    // stays awake, however calm it is. Without a known player distance these tests are skipped.
    if (Status.PlayerDistance) {
        const bool  floatsInSight = !IsAboveFloor() && IsInPlayersView(GetBoundingSphere());
        const float least         = floatsInSight ? watchedWithin : 0;
        if (*Status.PlayerDistance > K_MaxFloat(Habits.FarDistance, least))
            return true;
        if ((floatsInSight || Habits.NeverRests) && *Status.PlayerDistance < K_MaxFloat(Habits.NearDistance, least))
            return false;
    }
    if (HasStrayed() || Status.SmoothedSpeed > StillSpeed)
        return false;
    // A source that pulls harder than 1 keeps the body awake, even if it hasn't moved yet.
    if (const std::optional<SourceForce> source = World->StrongestSourceAt(*this); source && source->Force.GetNorm() > leastForce)
        return false;
    // Only frames that pass all the tests above count. CanRest sets the time back when the body
    // moves.
    StillTime += dt;
    return StillTime >= TimeToRest;
}

bool PhysicObj_G::CanRest(float dt)
{
    // Without ground the body rests as well, or it would fall for ever where a sub-level isn't
    // there. The ground is looked for only when the body isn't still.
    if (IsStill(dt) || !HasGround())
        return true;
    // The check point moves to where the body is now, and the two seconds begin again.
    if (HasStrayed()) {
        Status.RestCheckPosition = Motion.Position;
        StillTime                = 0;
    }
    if (Status.SmoothedSpeed > StillSpeed)
        StillTime = 0;
    return false;
}

void PhysicObj_G::EnterRest()
{
    // Does its work only on the way into rest, so repeated calls are harmless.
    if (std::exchange(Status.Resting, true))
        return;
    SetRollingSound(0);
    DeactivateAgent();
    // UpdateBody doesn't run while the island rests, so the last motion has to reach the node
    // here.
    WriteNode();
}

void PhysicObj_G::LeaveRest()
{
    // The island wakes even if this body wasn't resting itself.
    if (Island)
        Island->IsAtRest = false;
    if (Status.Resting)
        WakeUp();
}

void PhysicObj_G::WakeUp()
{
    // StillTime is left as it is: a woken body that nothing moves can rest again at its next
    // check.
    Status.Resting = false;
    ActivateAgent();
}

// ---- The agent -----------------------------------------------------------------------------------------------------

void PhysicObj_G::UpdateActivity(float dt)
{
    const Node_K* const node = Body.Node.Get();
    if (!node || node->Flags.Has(NodeFlag::OutOfWorld))
        return;
    if (Status.IsAgentActive) {
        if (IT_DYNBASE_G* const item = GetItem())
            item->SyncReplacement();
        if (Habits.KeepsAgentActive)
            SetFlag(MoverFlag::MeetsVolumes);
    }

    const bool looksForWater = Habits.Activity.Has(MoverFlag::FollowsWater);
    // Taken once after a reset, and then in each frame by a body that looks for water until its
    // floor is known: the engine's step can only tell it while it is switched on.
    if (!Status.WasEverActive || (looksForWater && !Status.IsFloorKnown)) {
        MeasurePlayerDistance();
        SwitchOn(Habits.Activity);
        Status.WasEverActive = true;
        // With neither water nor ground found, the search ends here, or the body would stay
        // switched on for good.
        if (!Habits.StaysAwake && looksForWater && !HasGround())
            Status.IsFloorKnown = true;
    } else if (node->Flags.Has(NodeFlag::Drawn)) {
        MeasurePlayerDistance();
        if (!Status.IsAgentActive)
            SwitchOn(Habits.Activity);
    } else {
        UpdateUnseen(dt);
    }
}

/// It is switched on for one frame every second or two.
void PhysicObj_G::UpdateUnseen(float dt)
{
    constexpr float shortestPause = 1, pauseStep = 0.1f, shadowRange = 15;
    constexpr int   pauseSteps = 10;

    Status.ActivityTimer -= dt;
    if (Status.ActivityTimer > 0) {
        // The first call after its turn finds the agent active and switches it off; the later ones
        // return at once.
        if (!std::exchange(Status.IsAgentActive, false))
            return;
        SetFlag(MoverFlag::BodyActivity, false);
        if (!Habits.KeepsAgentActive)
            DeactivateAgent();
        return;
    }
    // The random part spreads the bodies over time, so that they don't all get their frame
    // together.
    Status.ActivityTimer = shortestPause + pauseStep * static_cast<float>(K_RandRange(0, pauseSteps));
    MeasurePlayerDistance();
    // Beyond 15 metres from the player the floor isn't probed. An unknown distance counts as 0,
    // and so as near.
    if (!Status.IsAgentActive)
        SwitchOn(Status.PlayerDistance.value_or(0) < shadowRange ? Habits.Activity : Habits.Activity & ~FlagSet(MoverFlag::ProbesFloor));
}

void PhysicObj_G::MeasurePlayerDistance()
{
    // Before the node has been read, the position means nothing, and the old distance is kept.
    if (!Status.IsValid)
        return;
    const std::optional<Vec3f>& player = World->GetPlayerPosition();
    Status.PlayerDistance              = player ? std::optional(Vec3f::Distance(*player, Motion.Position)) : std::nullopt;
}

void PhysicObj_G::SwitchOn(FlagSet<MoverFlag> activity)
{
    SetFlag(activity);
    ActivateAgent();
    // Set here and not in ActivateAgent, so after a mere WakeUp, UpdateActivity still sees that
    // the mover's flags have to be set.
    Status.IsAgentActive = true;
}

void PhysicObj_G::ActivateAgent()
{
    if (Owner)
        SetRunning(*Owner.Get(), true);
}

void PhysicObj_G::DeactivateAgent()
{
    if (Owner)
        SetRunning(*Owner.Get(), false);
    Status.IsAgentActive = false;
}
