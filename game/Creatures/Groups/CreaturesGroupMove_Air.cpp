// Members that fly.
//
//   hoverers   Wander --> SeekPerch --> Perched --> Wander
//                '-somebody is in the zone, as a rule-> Visit --> Wander
//
//   pigeons    AtHome -a player comes-> FlyingAway --> Away -he has gone-> FlyingHome --> AtHome

#include "Creatures/Groups/CreaturesGroupMove_G.h"

#include "Agents/AnimatedAgent_K.h"
#include "Base/Random_K.h"
#include "Creatures/Groups/SwarmZones.h"
#include "Movement/CreaturesMove_G.h"
#include "Scene/Node_K.h"

namespace {

constexpr float HoverSpeed = 1, SettleSpeed = 0.1f, SettleDamping = 1.5f;
constexpr float SettleDistance = 0.15f, PerchDistance = 0.03f;
constexpr float WanderReach = 0.5f, VisitReach = 0.2f;  // of a target
constexpr float LongestTargetTime = 1;
constexpr float VisitChance = 0.7f, VisitTimeFactor = 3;
constexpr float VisitRadius = 0.4f, LowestVisit = 0.1f, HighestVisit = 0.3f;

constexpr float TakeOffSpeed = 0.7f, TakeOffTime = 0.5f, FlightSpeed = 2.66f;
constexpr float AlightDistance = 0.05f;

// Neither the class nor the handle is checked: call it only for a member that has joined a zone of
// this class.
const HoveringGroupTriggerZone_G& AsHovering(HandleTo<GroupTriggerZone_G> zone)
{
    return static_cast<const HoveringGroupTriggerZone_G&>(*zone.Get());
}

const PigeonGroupTriggerZone_G& AsRoost(HandleTo<GroupTriggerZone_G> zone)
{
    return static_cast<const PigeonGroupTriggerZone_G&>(*zone.Get());
}

}  // namespace

// ---- Hoverers ------------------------------------------------------------------------------------------------------

void CreaturesGroupMove_G::BecomeHoverer()
{
    // Comes first because it sets the mode to Gone and clears the target; StartWander then fills
    // in both. The zone must have been joined before.
    TakeNature(&CreaturesGroupMove_G::StepHoverer, &CreaturesGroupMove_G::SteerHovering, UsualScale);
    Speed      = HoverSpeed;
    RandomTurn = true;
    PlayAnim(Anim::Walk);
    StartWander();
}

/// It flies where it looks; only up and down go straight for the target.
Vec3f CreaturesGroupMove_G::SteerHovering() const
{
    // The climb is the sine of the slope, and the root below is its cosine, so the speed keeps its
    // full length. For a way of (3, 4, 0) it climbs with 0.8 of its speed and moves level with
    // 0.6. At the target itself the climb is 0.
    const Vec3f way     = Target - GetPosition();
    const float climb   = K_Clamp(way.y * K_InverseOrZero(way.GetNorm()), -1, 1);
    Vec3f       heading = GetForward();
    if (!heading.SafeNormalizeXZ())
        heading = K_ForwardAxis;
    return (heading * std::sqrt(1 - climb * climb) + K_UpAxis * climb) * Speed;
}

// The three flying modes return from the switch with their own step. Only a perched member, or one
// in a mode that hoverers don't use, is simply placed and gets to the test below.
void CreaturesGroupMove_G::StepHoverer(const Vec3f& from, const Vec3f& to, float dt)
{
    switch (Mode) {
    case GroupMode::Wander: return Wander(to, dt);
    case GroupMode::SeekPerch: return SeekPerch(to, dt);
    case GroupMode::Visit: return Visit(to, dt);
    default: Place(to);
    }
    // The clock is advanced inside the condition, behind the test of the mode, so it counts only
    // while the member is perched.
    if (Mode == GroupMode::Perched && (ModeTime += dt) > ModeDuration) {
        Steers = true;
        Speed  = HoverSpeed;  // it had braked to settle
        PlayAnim(Anim::Walk);
        StartWander();
    }
}

void CreaturesGroupMove_G::StartWander()
{
    SetMode(GroupMode::Wander);
    Target       = RandomPointInBox();
    ModeDuration = AsHovering(Zone).Hover.Pick();
}

void CreaturesGroupMove_G::Wander(const Vec3f& position, float dt)
{
    TurnToward(position, dt);
    SetAnimSpeedFromClimb();
    ModeTime += dt;
    TargetTime += dt;
    // When the time is up this ends the mode before a new target is considered. With nobody in the
    // zone it always heads for a perch; otherwise it does so in about 3 cases of 10.
    if (ModeTime > ModeDuration)
        return Zone->IsAnybodyInside() && K_Rand() < VisitChance ? StartVisit() : StartSeekingPerch();
    // It flies where it looks and turns only gradually, so it could circle a target without
    // reaching it. The time limit gives it a new one after a second.
    if (Vec3f::Distance(position, Target) < WanderReach || TargetTime > LongestTargetTime || HasFlag(MoverFlag::HitWall)) {
        Target     = RandomPointInBox();
        TargetTime = 0;
    }
}

void CreaturesGroupMove_G::StartSeekingPerch()
{
    const Node_K* const perch = AsHovering(Zone).PickPerch();
    // With no perch to be had it wanders for another spell, of a newly drawn length.
    if (!perch)
        return StartWander();
    SetMode(GroupMode::SeekPerch);
    Target = perch->GetWorldPosition();
}

void CreaturesGroupMove_G::SeekPerch(const Vec3f& position, float dt)
{
    TurnToward(position, dt);
    SetAnimSpeedFromClimb();
    const float distance = Vec3f::Distance(position, Target);
    // At full speed a frame of 0.05 s covers 0.05, more than PerchDistance, and could carry it
    // past the perch. Slowed to 0.1 it covers 0.005. No clock runs in this step: the member seeks
    // until it is near enough.
    if (distance < SettleDistance)
        Speed = DampFloatLinear(Speed, SettleSpeed, SettleDamping, dt);
    if (distance >= PerchDistance)
        return;
    SetMode(GroupMode::Perched);
    PlayAnim(Anim::React);
    // Update then leaves the velocity at zero, so it sits still until StepHoverer sets this again.
    Steers       = false;
    ModeDuration = AsHovering(Zone).Perch.Pick();
}

void CreaturesGroupMove_G::StartVisit()
{
    SetMode(GroupMode::Visit);
    ModeDuration = AsHovering(Zone).Hover.Pick(VisitTimeFactor);
    Target       = RandomPointNearPlayer();
}

void CreaturesGroupMove_G::Visit(const Vec3f& position, float dt)
{
    TurnToward(position, dt);
    ModeTime += dt;
    SetAnimSpeedFromClimb();
    // The visit also ends as soon as the zone is empty, however much of its time is left.
    if (ModeTime > ModeDuration || !Zone->IsAnybodyInside())
        return StartWander();
    if (Vec3f::Distance(position, Target) < VisitReach || HasFlag(MoverFlag::HitWall))
        Target = RandomPointNearPlayer();
}

Vec3f CreaturesGroupMove_G::RandomPointNearPlayer() const
{
    const CreaturesMove_G* const player = GetPlayer();
    if (!player)
        return {};
    const float angle = Spread{ -K_Pi, K_Pi }.Pick();
    return player->GetPosition()
         + Vec3f{ VisitRadius * std::cos(angle), Spread{ LowestVisit, HighestVisit }.Pick(), VisitRadius * std::sin(angle) };
}

// ---- Pigeons -------------------------------------------------------------------------------------------------------

void CreaturesGroupMove_G::BecomePigeon()
{
    constexpr Spread scale{ 1, 1.5f };

    TakeNature(&CreaturesGroupMove_G::StepPigeon, &CreaturesGroupMove_G::SteerFlying, scale);
    Speed      = FlightSpeed;
    RandomTurn = true;
    // Must follow TakeNature, which switches steering on and sets the mode to Gone.
    Alight(GroupMode::AtHome);
    // Index, given by Join, chooses the perch, so it must be set by now. Without a perch the
    // pigeon starts where it is.
    if (const Node_K* const home = AsRoost(Zone).GetHomePerch(Index); home && GetNode())
        PlaceAt(home->GetWorldPosition(), GetRotation());
}

Vec3f CreaturesGroupMove_G::SteerFlying() const
{
    // Unlike a hoverer it heads straight for the target, whichever way it faces; Fly turns the
    // body after the move.
    return (Target - GetPosition()).Normalize() * Speed;
}

void CreaturesGroupMove_G::StepPigeon(const Vec3f& from, const Vec3f& to, float dt)
{
    const bool isDisturbed = Zone->HasPlayerInside();
    switch (Mode) {
    // Returns at once, so a player who is still inside doesn't start the take-off anew in each
    // frame.
    case GroupMode::FlyingAway: return Fly(from, to, dt, GroupMode::Away);
    case GroupMode::Away:
        Place(to);
        if (!isDisturbed)
            TakeOff(GroupMode::FlyingHome);
        return;
    // Breaks instead of returning: a player who comes in while it flies home, or as it lands,
    // sends it away again through the test at the end.
    case GroupMode::FlyingHome: Fly(from, to, dt, GroupMode::AtHome); break;
    default: Place(to);
    }
    if (isDisturbed)
        TakeOff(GroupMode::FlyingAway);
}

void CreaturesGroupMove_G::TakeOff(GroupMode mode)
{
    const Node_K* const goal = mode == GroupMode::FlyingHome ? AsRoost(Zone).GetHomePerch(Index) : AsRoost(Zone).GetEscapeSpot(Index);
    // Nothing has changed yet, so it stays in its mode, and StepPigeon tries again in the next
    // frame if the cause persists.
    if (!goal)
        return;
    PlayAnim(Anim::TakeOff);
    GetMember()->AppendAnim(Anim::Walk);
    // Also sets TargetTime to zero, from which Fly counts the slow start.
    SetMode(mode);
    Target = goal->GetWorldPosition();
    Steers = true;
}

void CreaturesGroupMove_G::Fly(const Vec3f& from, const Vec3f& to, float dt, GroupMode landed)
{
    // In long frames it would go to and fro over its goal for ever.
    const bool  overshoots = Vec3f::DistanceSq(from, to) > Vec3f::DistanceSq(from, Target);
    // From 0 to a goal at 2, a step that would end at 3 ends at 2 instead. The distance left is
    // then 0, so it alights in this same frame.
    const Vec3f position   = overshoots ? Target : to;
    TurnAlongMove(from, position, dt);
    SetAnimSpeedFromClimb();
    TargetTime += dt;
    // The end of this step is already worked out, so the new speed counts from the next steering
    // on.
    Speed = TargetTime < TakeOffTime ? TakeOffSpeed : FlightSpeed;
    if (Vec3f::Distance(position, Target) < AlightDistance)
        Alight(landed);
}

void CreaturesGroupMove_G::Alight(GroupMode mode)
{
    constexpr Spread animSpeed{ 0.75f, 1.25f };

    SetMode(mode);
    Target = {};
    PlayAnim(Anim::Alight);
    GetMember()->AppendAnim(Anim::Wait);
    // Each landing draws its own speed, so pigeons that wait side by side don't move in step.
    SetAnimSpeed(animSpeed.Pick());
    Steers = false;
}
