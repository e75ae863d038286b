// The dash: a sprint that turns only slowly, for as long as its button is held with the stick pushed home.
//
//   Dash -> DashFall                                 up a ramp: he stumbles
//   Dash -> DashBump                                 head on into a wall
//   Dash -> DashUTurnStart -> DashUTurnEnd -> Dash   with the stick pulled back

#include "Movement/CreatureStates_G.h"

#include "Creatures/Creatures_G.h"
#include "Flow/ScriptManager_G.h"
#include "Flow/VibrationManager_C.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/SceneSearch.h"
#include "Scene/World_K.h"
#include "Vocabulary/Names.h"

#include <optional>

namespace {

constexpr float SettleTime     = 0.2f;    ///< seconds in which neither a ramp nor a wall stops him
constexpr float StumbleClimb   = 0.75f;   ///< units a second, upwards
constexpr float BumpSpeed      = 0.2f;    ///< of the dash's own
// At -1 he meets the wall squarely; -0.75 still counts up to about 41 degrees off that.
constexpr float BumpCosine     = -0.75f;  ///< between his way and the wall's normal
// The stick has to point more than about 101 degrees away from his way, so a pull straight to the
// side is no U-turn.
constexpr float UTurnCosine    = -0.2f;   ///< between his way and the stick
constexpr float UTurnAfterWait = 0.2f;    ///< seconds
constexpr float UTurnAfterTurn = 0.3f;
constexpr float LetGoTime      = 0.1f;   ///< seconds that the dash outlasts its button
constexpr float WalkingSpeed   = 0.66f;  ///< of the base speed
constexpr float LeanTime       = 0.5f;   ///< seconds before he leans into turns
constexpr float LeanStick      = 0.8f;

Sound::Id GetDashSoundOn(FloorKind floor)
{
    switch (floor) {
    case FloorKind::Grass: return Sound::DashOnGrass;
    case FloorKind::Earth: return Sound::DashOnEarth;
    case FloorKind::Wood: return Sound::DashOnWood;
    case FloorKind::Water: return Sound::DashOnWater;
    case FloorKind::Metal: return Sound::DashOnMetal;
    default: return Sound::DashOnPlain;
    }
}

/// He runs away from the eye, and the stick is pushed that way, if aside: he wants round a bend, not back.
bool IsSteeredAhead(const Vec3f& stick, const Vec3f& wanted, const Vec3f& way)
{
    constexpr float away = 0.3f;  // cosine

    // Takes the stick's own angle back out of the wanted direction, which leaves the way the eye
    // looks. Its length is not one, hence the norm in the comparison below; a stick at rest gives
    // zero on both sides and so false.
    const Vec3f ahead = wanted * stick.z - wanted.Cross(K_UpAxis) * stick.x;
    return stick.z > 0 && ahead.DotProduct(way) > away * ahead.GetNorm();
}

/// Which way on leads whom only one shoulder stops, at a post or a corner: aside. None for who runs into it with his middle.
std::optional<Vec3f> FindWayRound(const CreaturesMove_G& mover, Vec3f way)
{
    constexpr float shoulder = 0.09f, chest = 0.1f, ahead = 0.3f;

    // Way is a copy, flattened and brought to length one here. Without a node there is no world to
    // search, and without a horizontal part no way to look along.
    if (!mover.GetNode() || !way.SafeNormalizeXZ())
        return {};
    const Vec3f side     = K_UpAxis.Cross(way);
    // Looks a short way ahead from low on his body, shifted to one side by the given distance.
    const auto  isBarred = [&](float aside) {
        const Vec3f from = mover.GetPosition() + K_UpAxis * chest + side * aside;
        return IsSceneryBetween(mover.GetNode()->GetWorld(), from, from + way * ahead);
    };
    // His middle is barred, so this is a real collision: with no way round, LeaveIfDashIsStopped
    // may turn it into a bump.
    if (isBarred(0))
        return {};
    // Just one shoulder may be barred, and he is led to the other side. With both barred, or
    // neither, there is no answer.
    for (const float each : { shoulder, -shoulder })
        if (isBarred(each) && !isBarred(-each))
            return side * (each > 0 ? -1.0f : 1.0f);
    return {};
}

void ShowDashTrail(CreaturesMove_G& mover, bool show)
{
    // The manager may be missing; then there is neither a trail to show nor one to stop.
    GameParticleMgr_G* const particles = ScriptMgr().Particles.Get();
    if (particles && show)
        particles->PlayEffect(Fx::Dash, mover.GetCreatureNode(), false);
    else if (particles)
        particles->StopEffect(Fx::Dash, mover.GetCreatureNode());
}

}  // namespace

void CreatureStates_G::StateDash(float dt, const CreatureInput& input)
{
    // Everything the dash keeps running ends here, whichever of the many ways out was taken.
    if (StateLeaving) {
        StopDashGroundSound();
        StopSound(Sound::DashWhoosh);
        AlignAlways = false;
        return ShowDashTrail(*this, false);
    }
    if (StateEntered) {
        ResetStateDefaults();
        const float takeOff = PlayAnimOnce(Anim::DashStart);
        // Out of a U-turn he is already on the run, so the running animation and the check for too
        // little speed start at once instead of after the take-off.
        Dash.TakeOffEnd     = GetPrevState() == State::DashUTurnEnd ? 0 : takeOff;
        AlignAlways         = true;
        Dash.GroundSound    = {};
        Dash.SinceAsked     = 0;
        JumpApexY           = Position.y;
    }
    const PlayerMove_G* const player = AsPlayerMove();
    const State               jump   = player && player->IsToldToJump() ? State::Jump : State::DashJump;  // that would fly past it
    // Each of these tests and changes the state in one go, and the first that succeeds keeps the
    // others from being asked. Their order is thus their priority.
    if (LeaveIfPickingUp(input) || LeaveIf(WantsJump(input), jump) || LeaveIfProbingSpecialGround() || LeaveIfFallingOrHit()
        || LeaveIf(TryWallClimb(input), State::WallClimbLand) || LeaveIf(WantsPunch(input), State::Punch)
        || LeaveIf(StartsSmellSearch(input), State::SmelloSearch))
        return;
    EndEngagement();
    if (LeaveIfAttacking() || LeaveIfDashIsStopped()
        || LeaveIf(WantsDashUTurn() && !IsSteeredAhead(input.Stick, RawStick, GetForwardXZ()), State::DashUTurnStart))
        return;
    // The take-off animation counts as asking, so a short press still gives a whole start. After
    // that the time adds up: at 0.04 seconds a frame, the third frame without the button reaches
    // 0.12 and ends the dash.
    Dash.SinceAsked = CanDash(input) || AnimId == Anim::DashStart ? 0 : Dash.SinceAsked + dt;
    if (Dash.SinceAsked > LetGoTime)
        return ChangeState(State::Wait);

    AlignAxis = GroundNormal;
    DashOnGround(dt);
    // At a post or corner he gets a push of his running speed towards the free side, on top of
    // what DashOnGround has set, so he slides past instead of sticking.
    if (const std::optional<Vec3f> aside = WallHit ? FindWayRound(*this, Heading) : std::nullopt)
        SetVelocity(GetVelocity() + *aside * GetRunSpeed());
    if (StateTime > Dash.TakeOffEnd) {
        PlayDashRunAnim(input);
        // Checked only after the take-off, since he starts slower than this and would drop into a
        // walk at once.
        if (GetVelocity().GetNormXZ() < WalkingSpeed * GetBaseSpeed())
            return ChangeState(State::Walk);
    }
    PlayDashSounds();
    SetDashAnimSpeed();
    UpdateGroundEffects(dt, GroundEffect::Run);
    JumpApexY = Position.y;
}

bool CreatureStates_G::LeaveIfDashIsStopped()
{
    if (StateTime <= SettleTime)
        return false;
    // Both need more than a touch: the stumble a quick climb on ground that isn't smooth, the bump
    // enough speed, a steep enough angle and no free shoulder to slip past with.
    return LeaveIf(GetGroundBehaviour() != GroundBehaviour::Smooth && Heading.y > StumbleClimb, State::DashFall)
        || LeaveIf(WallHit && Heading.GetNormXZ() > BumpSpeed * GetRunSpeed() && RunsIntoWall(BumpCosine) && !FindWayRound(*this, Heading),
                   State::DashBump);
}

bool CreatureStates_G::RunsIntoWall(float cosine) const
{
    // Copies, because normalizing changes them in place. If either has no horizontal part there is
    // no angle to compare, and the answer is no.
    Vec3f way = Heading, normal = WallNormal;
    return way.SafeNormalizeXZ() && normal.SafeNormalizeXZ() && way.DotProduct(normal) < cosine;
}

bool CreatureStates_G::WantsDashUTurn() const
{
    // A negative time means that the state has never been entered. Without this test the first
    // U-turn would be refused, as a negative time is never above UTurnAfterTurn.
    const bool neverTurned = GetTimeSinceState(State::DashUTurnStart) < 0;
    Vec3f      wanted      = RawStick;
    return GetTimeSinceState(State::Wait) > UTurnAfterWait && (neverTurned || GetTimeSinceState(State::DashUTurnEnd) > UTurnAfterTurn)
        && wanted.SafeNormalizeXZ() && wanted.DotProduct(GetForwardXZ()) < UTurnCosine;
}

void CreatureStates_G::PlayDashRunAnim(const CreatureInput& input)
{
    // For creatures other than the player the lean stays zero, so they keep to the straight
    // animation.
    const float lean = IsPlayer() && StateTime > LeanTime ? input.Stick.x : 0;
    PlayAnimIfNew(lean > LeanStick ? Anim::DashRight : lean < -LeanStick ? Anim::DashLeft : Anim::Dash);
}

void CreatureStates_G::SetDashAnimSpeed()
{
    const float speed   = GetVelocity().GetNormXZ() * (IsPlayer() ? Creature->GetDashSpeedScale() : 1);
    // The animation fits twice the usual speed: a player with a MoveSpeed of 2 who dashes at 6,
    // with a scale of 1, plays it at 1.5. If this is zero, the speed stays 1.
    const float madeFor = 2 * (IsPlayer() ? GetParam(Tuning::MoveSpeed) : Creature->GetRunSpeedScale());
    SetAnimSpeed(DivideOr(speed, madeFor, 1));
}

void CreatureStates_G::PlayDashSounds()
{
    // Trail and whoosh belong to the leaning animations. Straight on, the whoosh stops, but the
    // trail stays until the dash is left.
    if (AnimId == Anim::Dash || AnimId == Anim::DashStart) {
        StopSound(Sound::DashWhoosh);
    } else {
        ShowDashTrail(*this, true);
        PlaySound(Sound::DashWhoosh);
    }

    const Sound::Id ground = GetDashSoundOn(GetFloorKind());
    // Nothing to do while the right sound is still playing. Otherwise the floor has changed or the
    // sound has run out, and the old one must be stopped before GroundSound is overwritten.
    if (Creature->IsSoundPlaying(ground))
        return;
    StopDashGroundSound();
    Dash.GroundSound = ground;
    PlaySound(ground);
}

void CreatureStates_G::StopDashGroundSound()
{
    if (Dash.GroundSound)
        StopSound(*Dash.GroundSound);
}

void CreatureStates_G::FeelImpact(Vibration pattern)
{
    Creature->PlayImpactSounds();
    ScriptMgr().Vibrate(Creature, pattern, VibrationManager_C::TopPriority);
}

void CreatureStates_G::StateDashFall(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        StopBurning();
        AnimEnd      = PlayAnimOnce(Anim::DashFall);
        // Taken on entry, while Heading still holds the speed of the dash for SkidToHalt to work
        // with.
        SkidVelocity = Heading;
        FeelImpact(Vibration::Tap);
    }
    if (LeaveIfFallingOrHit() || LeaveIf(StateTime > AnimEnd, State::Wait))
        return;

    SkidToHalt(dt);
    UpdateGroundEffects(dt, GroundEffect::Run);
}

void CreatureStates_G::StateDashBump(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        StopBurning();
        AnimEnd = PlayAnimOnce(Anim::DashBump);
        FeelImpact(Vibration::Tap);
    }
    // Unlike the stumble, a bump can be cut short by a jump.
    if (LeaveIfFallingOrHit() || LeaveIf(WantsJump(input), State::Jump))
        return;

    StopOnGround(dt);
    if (StateTime > AnimEnd)
        return ChangeState(State::Wait);
    UpdateGroundEffects(dt, GroundEffect::Run);
}

void CreatureStates_G::StateDashUTurnStart(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        // The side chosen here also settles the second half of the turn, which reads it from
        // AnimId. A stick with no sideways part turns him left.
        AnimEnd      = PlayAnimOnce(input.Stick.x > 0 ? Anim::DashUTurnStartRight : Anim::DashUTurnStartLeft);
        SkidVelocity = Heading;
        PlaySound(Sound::DashUTurn);
    }
    if (LeaveIfFallingOrHit() || LeaveIf(StateTime > AnimEnd, State::DashUTurnEnd))
        return;

    ShowDashTrail(*this, true);
    SkidToHalt(dt);
    UpdateGroundEffects(dt, GroundEffect::Run);
}

void CreatureStates_G::StateDashUTurnEnd(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        // AnimId still names the first half's animation when the choice is made, and only then is
        // it replaced. Another animation played before this line would always make it a left turn.
        AnimEnd = PlayAnimOnce(AnimId == Anim::DashUTurnStartRight ? Anim::DashUTurnEndRight : Anim::DashUTurnEndLeft);
        // The point to face lies one step behind him, which turns him round.
        TurnToward(Position - GetForwardXZ());
    }
    if (LeaveIfFallingOrHit())
        return;

    StopOnGround(dt);
    // StateDash recognises this state as the previous one and skips its take-off.
    if (StateTime > AnimEnd)
        return ChangeState(State::Dash);
    UpdateGroundEffects(dt, GroundEffect::Run);
}
