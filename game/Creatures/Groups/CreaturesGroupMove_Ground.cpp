// Members that roam the floor of their zone until a player comes. Clams then face him and snap, ants run at him, and so
// do mean ones, unless he brings a light. A player on a ball crushes them all.

#include "Creatures/Groups/CreaturesGroupMove_G.h"

#include "Agents/AnimatedAgent_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Creatures/Groups/SwarmZones.h"
#include "Flow/ScriptManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/IT_BallWalkMove_G.h"
#include "Progress/GameMgr_G.h"
#include "Scene/Node_K.h"

namespace {

// Roam compares this squared (0.01) with a squared horizontal distance, so the height of the
// target doesn't count.
constexpr float TargetReach = 0.1f;

// A turn rate of 1 would never turn, so 1.05 comes round slowly and 1.5 quickly.
constexpr float ClamSpeed = 0.05f, ClamTurnRate = 1.05f, AlertClamTurnRate = 1.5f;
constexpr float ClamReach  = 0.15f;
constexpr float StaysAngry = 2;  ///< seconds: whom it has bitten sees who it was

constexpr float AntSpeed = 0.2f, LadenAntSpeed = 0.075f, AntTurnRate = 1.03f;
constexpr float AntReach = 0.25f, AntReachUp = 0.1f, AntCrushDistance = 0.2f;

constexpr float MeanSpeed = 0.2f, FleeSpeed = 0.3f, MeanTurnRate = 1.2f;
constexpr float MeanReach = 0.15f;

constexpr Name_K BreakClams = K_NameCrc("FX_BreakClams"), BreakAnts = K_NameCrc("FX_BreakAnts");
constexpr Name_K Bread = K_NameCrc("BREAD"), Bacon = K_NameCrc("BACON");

// Ants and mean ones ask this before they go over to Attack. It doesn't spare the player a hit
// when he touches them.
bool IsStealthy()
{
    return ScriptMgr().GameMgr->Bonuses.HumanMode;
}

/// Where the player touches the ground, or his ball does.
Vec3f GetFooting(const CreaturesMove_G& player)
{
    // On a ball the player's position lies one ball height above the ground, so that height is
    // taken off. Without a ridden ball his own position serves.
    const bool rides = player.IsOnBall() && player.GetRiddenBall();
    return player.GetPosition() - K_UpAxis * (rides ? IT_BallWalkMove_G::Height : 0);
}

// The cast is unchecked: call this only for members whose zone is a SwarmMeanGroupTriggerZone_G.
const SwarmMeanGroupTriggerZone_G& AsMean(const GroupTriggerZone_G& zone)
{
    return static_cast<const SwarmMeanGroupTriggerZone_G&>(zone);
}

}  // namespace

// ---- What they share -------------------------------------------------------------------------------------------------

SwarmGroupTriggerZone_G& CreaturesGroupMove_G::GetSwarm() const
{
    return static_cast<SwarmGroupTriggerZone_G&>(*Zone.Get());
}

// Needs the zone joined and its box read, for the box becomes the limit and AmbleOn picks the
// first target in it. AmbleOn also sets a random animation speed, so a nature that wants another
// must set it afterwards.
void CreaturesGroupMove_G::BeginOnGround(Step CreaturesGroupMove_G::*step, Steering CreaturesGroupMove_G::*steering, float turnRate,
                                         float speed)
{
    constexpr Spread scale{ 0.75f, 1.25f };

    TakeNature(step, steering, scale);
    GetMember()->AgentFlags.Set(AgentFlag::KeepsRunning);  // they come for him from behind, too
    Limit    = Zone->GetZoneBox();
    TurnRate = turnRate;
    Speed    = speed;
    AmbleOn();
}

// Speed and turn rate stay as the last mode left them; the steps set them again where a mode
// changes them.
void CreaturesGroupMove_G::AmbleOn()
{
    constexpr Spread animSpeed{ 0.7f, 1 };

    Mode   = GroupMode::Roam;
    Target = RandomPointOnBoxFloor();
    SetAnimSpeed(animSpeed.Pick());
}

Vec3f CreaturesGroupMove_G::SteerDirectly() const
{
    // A member right on its target has no heading; it then takes the forward axis, so that there
    // is still a direction to multiply by the speed.
    Vec3f heading = Target - GetPosition();
    return (heading.SafeNormalizeXZ() ? heading : K_ForwardAxis) * Speed;
}

Vec3f CreaturesGroupMove_G::SteerApart() const
{
    constexpr float mostPush = 1.5f;  // times its speed

    // The bound on the push grows with the speed: a roaming clam at 0.05 passes 0.075, a waiting
    // one at 0 passes 0. The height is dropped, so that neighbours don't press each other off the
    // floor.
    const Vec3f velocity = SteerDirectly() + GetSwarm().GetPairs().GetPushOn(Index, mostPush * Speed);
    return { velocity.x, 0, velocity.z };
}

void CreaturesGroupMove_G::Roam(const Vec3f& from, const Vec3f& to, float dt)
{
    if (Vec3f::GetDist2XZ(to, Target) <= TargetReach * TargetReach)
        Target = RandomPointOnBoxFloor();
    TurnAlongMove(from, to, dt);
}

void CreaturesGroupMove_G::CalmDownIfAlone()
{
    if (Zone->HasPlayerInside())
        return;
    // Reached only when no player is left in the zone, so the chasing modes can call this every
    // frame.
    PlayAnim(Anim::Walk);
    AmbleOn();
}

/// Not again while enemies, too, let him recover: then it answers false.
bool CreaturesGroupMove_G::KnockBack(CreaturesMove_G& player, const Vec3f& position) const
{
    // A player that is no PlayerMove_G has no grace time to look at; only blocked gameplay spares
    // him.
    const PlayerMove_G* const hero = player.AsPlayerMove();
    if (ScriptMgr().IsGameplayBlocked() || (hero && hero->EnemyGraceTime > 0))
        return false;
    // With a push point the vector runs from there to the member and keeps its height. Otherwise
    // it runs from the player to the member, flattened: an offset of (3, 0.2, 4) gives (0.6, 0,
    // 0.8).
    const std::optional<Vec3f>& pushPoint = GetSwarm().GetPushPoint();
    const Vec3f                 offset    = position - player.GetPosition();
    player.MoveFlags.Set({ MoveFlag::EnemyHit, MoveFlag::PinchHit });
    player.HitDamage = 1;
    player.HitVector = (pushPoint ? position - *pushPoint : Vec3f{ offset.x, 0, offset.z }).Normalize();
    return true;
}

// Only marks the member as gone. The node is still there for the effect and the sound, and the
// next step takes it out through StayGone.
void CreaturesGroupMove_G::Break(Name_K effect)
{
    if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
        particles->PlayEffect(effect, GetNode(), true);
    GetMember()->PlaySound(Sound::Death, SoundInWorld);
    Mode = GroupMode::Gone;
}

// Runs at every step of a broken member, with the position it came from, so the steering no longer
// carries it along.
void CreaturesGroupMove_G::StayGone(const Vec3f& position)
{
    Place(position);
    GetNode()->RemoveFromWorld(true);
}

// ---- Clams -----------------------------------------------------------------------------------------------------------

void CreaturesGroupMove_G::BecomeClam()
{
    BeginOnGround(&CreaturesGroupMove_G::StepClam, &CreaturesGroupMove_G::SteerApart, ClamTurnRate, ClamSpeed);
}

void CreaturesGroupMove_G::StepClam(const Vec3f& from, const Vec3f& to, float dt)
{
    constexpr Spread snapSpeed{ 0.5f, 1 };

    // Comes before the test for Gone, so that broken members, too, ask for the update of the pairs
    // that SteerApart reads for the others.
    GetSwarm().UpdatePairs(dt);
    if (Mode == GroupMode::Gone)
        return StayGone(from);
    if (Mode == GroupMode::Attack)
        return GuardAsClam(to, dt);

    // GuardAsClam leaves a speed of 0 and the quick turn rate behind, and calming down doesn't
    // undo them. Without these two lines a clam would never roam again.
    TurnRate = ClamTurnRate;
    Speed    = ClamSpeed;
    Roam(from, to, dt);
    if (Zone->HasPlayerInside()) {
        PlayAnim(Anim::React);
        SetAnimSpeed(snapSpeed.Pick());
        Mode = GroupMode::Attack;
    }
}

// The clam stands still and only turns. Its steering works with the speed set here, which is 0 and
// makes the bound on the push 0 as well.
void CreaturesGroupMove_G::GuardAsClam(const Vec3f& position, float dt)
{
    CreaturesMove_G* const player = GetPlayer();
    if (!player)
        return;
    TurnRate = AlertClamTurnRate;
    Speed    = 0;
    Target   = GetFooting(*player);
    TurnToward(position, dt);
    if (const Vec3f way = Target - position; std::abs(way.y) < GetSwarm().ReachUp && way.GetNormXZ() < ClamReach) {
        // Asked before the hit: a player who crushes swarms breaks the clam and takes no damage
        // from it.
        if (CrushesSwarms(*player))
            return Break(BreakClams);
        if (KnockBack(*player, position)) {
            PlayAnim(Anim::NearAttack);
            SetAnimSpeed(1);
            // Set only when the hit counted. During the player's grace time the clam neither snaps
            // nor prolongs its anger.
            AngryTime = StaysAngry;
        }
    }
    // A clam that hasn't bitten has 0 here and calms down as soon as the player leaves. One that
    // has bitten waits 2 seconds more, even if he is gone at once.
    AngryTime = K_MaxFloat(AngryTime - dt, 0);
    if (AngryTime <= 0)
        CalmDownIfAlone();
}

// ---- Ants ------------------------------------------------------------------------------------------------------------

void CreaturesGroupMove_G::BecomeAnt(bool carriesFood)
{
    CarriesFood = carriesFood;
    // Only laden ants steer apart, and StepAnt updates the pairs only for them; the two choices
    // must agree.
    BeginOnGround(&CreaturesGroupMove_G::StepAnt, carriesFood ? &CreaturesGroupMove_G::SteerApart : &CreaturesGroupMove_G::SteerDirectly,
                  AntTurnRate, carriesFood ? LadenAntSpeed : AntSpeed);
    Skel_K* const skeleton = GetNode() ? PlayAnim_K::FindSkeleton(*GetNode()) : nullptr;
    if (!skeleton)
        return;
    // Laden ants with an even index keep the bacon and those with an odd one the bread: index 0
    // hides Bread, index 1 hides Bacon. Ants without food hide both.
    if (!carriesFood || Index % 2 == 0)
        skeleton->HidePart(Bread, true);
    if (!carriesFood || Index % 2 != 0)
        skeleton->HidePart(Bacon, true);
}

void CreaturesGroupMove_G::StepAnt(const Vec3f& from, const Vec3f& to, float dt)
{
    if (CarriesFood)
        GetSwarm().UpdatePairs(dt);
    if (Mode == GroupMode::Gone)
        return StayGone(from);
    if (Mode == GroupMode::Attack)
        return ChaseAsAnt(from, to, dt);

    CreaturesMove_G* const player = GetPlayer();
    // Done at each step for as long as that state lasts, in place of roaming. A chasing ant gets
    // here only after it has calmed down.
    if (player && player->GetState() == State::Checkpoint)  // they don't lie in wait where he was lost
        return Zone->PlaceMember(*GetNode(), Index);
    Roam(from, to, dt);
    if (player && Zone->HasPlayerInside())
        MeetAsAnt(*player, to);
}

// A crushing player breaks ants closer than 0.2 and is ignored by the rest. Otherwise the ant
// attacks, unless he is stealthy: then it roams on and hits him only on contact.
void CreaturesGroupMove_G::MeetAsAnt(CreaturesMove_G& player, const Vec3f& position)
{
    const Vec3f offset = position - player.GetPosition();
    if (CrushesSwarms(player)) {
        if (offset.GetNormXZ() < AntCrushDistance)
            Break(BreakAnts);
    } else if (!IsStealthy()) {
        // The chase begins with the next step; this one has already placed the node in Roam.
        Mode = GroupMode::Attack;
    } else if (offset.GetNormXZ() < AntReach && offset.y > -AntReachUp) {
        KnockBack(player, position);
    }
}

void CreaturesGroupMove_G::ChaseAsAnt(const Vec3f& from, const Vec3f& to, float dt)
{
    CreaturesMove_G* const player = GetPlayer();
    if (!player)
        return;
    Target = GetFooting(*player);
    TurnAlongMove(from, to, dt);
    // An ant more than 0.1 below his footing can't hit, so he can jump over it: with the ant at 0
    // and his feet at 0.2 the difference is -0.2, which fails.
    if (Vec3f::Distance(to, player->GetPosition()) < AntReach && to.y - Target.y > -AntReachUp)
        KnockBack(*player, to);
    CalmDownIfAlone();
}

// ---- Mean ones -------------------------------------------------------------------------------------------------------

void CreaturesGroupMove_G::BecomeMean()
{
    BeginOnGround(&CreaturesGroupMove_G::StepMean, &CreaturesGroupMove_G::SteerApart, MeanTurnRate, MeanSpeed);
    // These follow BeginOnGround, whose AmbleOn has just picked a slower animation at random.
    LightPending     = true;
    AnimFollowsSpeed = true;
    PlayAnim(Anim::React);
    SetAnimSpeed(1);
}

void CreaturesGroupMove_G::StepMean(const Vec3f& from, const Vec3f& to, float dt)
{
    GetSwarm().UpdatePairs(dt);
    if (Mode == GroupMode::Gone)
        return StayGone(from);
    if (Mode == GroupMode::Flee)
        return Flee(from, to, dt);

    // Flee raises the speed to 0.3 and doesn't lower it when it ends.
    Speed = MeanSpeed;
    if (Mode == GroupMode::Attack) {
        ChaseAsMean(from, to, dt);
    } else {
        if (CreaturesMove_G* const player = Zone->HasPlayerInside() ? GetPlayer() : nullptr)
            MeetAsMean(*player, to);
        // Runs even if the meeting has just changed the mode, because the node must still be
        // placed in this frame.
        Roam(from, to, dt);
    }
    // Comes last, so that a danger overrides an attack begun or continued in this same step.
    if (GetSwarm().FindFleeTrigger())
        StartFleeing();
}

// Unlike ants they don't break here under a crushing player but run, and can be crushed only in
// Flee.
void CreaturesGroupMove_G::MeetAsMean(CreaturesMove_G& player, const Vec3f& position)
{
    if (CrushesSwarms(player))
        return StartFleeing();
    if (ScriptMgr().IsGameplayBlocked())
        return;
    if (!IsStealthy())
        Mode = GroupMode::Attack;
    if (Vec3f::Distance(position, player.GetPosition()) < MeanReach)
        KnockBack(player, position);
}

void CreaturesGroupMove_G::ChaseAsMean(const Vec3f& from, const Vec3f& to, float dt)
{
    CreaturesMove_G* const player = GetPlayer();
    if (!player)
        return;
    Target = GetFooting(*player);
    TurnAlongMove(from, to, dt);
    if (Vec3f::Distance(to, Target) < MeanReach)
        KnockBack(*player, to);
    CalmDownIfAlone();
}

void CreaturesGroupMove_G::StartFleeing()
{
    // The zone's box would hold it back at its edge, so the limit changes together with the mode.
    Limit = AsMean(*Zone.Get()).GetFleeBox();
    Mode  = GroupMode::Flee;
}

void CreaturesGroupMove_G::Flee(const Vec3f& from, const Vec3f& to, float dt)
{
    Speed = FleeSpeed;
    if (const Agent_K* const danger = AsMean(*Zone.Get()).FindFleeTriggerInVolume(); danger && danger->GetNode()) {
        Vec3f away = to - danger->GetNode()->GetWorldPosition();
        away.y     = 0;
        // As far again as the danger is now: at x = 2 with the danger at 1.5, the target is 2.5.
        // It is chosen anew each frame, so it stays out of reach while the danger follows.
        Target     = to + away;
        if (const CreaturesMove_G* const player = GetPlayer(); player && CrushesSwarms(*player) && away.GetNorm() < MeanReach)
            Break(BreakAnts);
    } else {
        Target = RandomPointOnBoxFloor();
        // The limit lets a member in but not out, so one that has fled beyond the zone's box can
        // still walk back.
        Limit  = Zone->GetZoneBox();
        Mode   = GroupMode::Roam;
    }
    TurnAlongMove(from, to, dt);
}

// True only on the way in: a member already inside a box may move on and leave it. Both points are
// lifted by 0.05, off the floor the boxes stand on.
bool CreaturesGroupMove_G::RunsIntoObstacle(const Vec3f& from, const Vec3f& to) const
{
    constexpr Vec3f lift{ 0, 0.05f, 0 };
    return Zone && std::ranges::any_of(AsMean(*Zone.Get()).GetObstacles(), [&](const ColBox_K& box) {
               return box.ContainsPoint(to + lift) && !box.ContainsPoint(from + lift);
           });
}
