// The punch, and the fisherman's stand.
//
//   Wait, Walk, Run, RunEnd, NearFall --context button--> Punch --> Wait, Impact, Fall
//   FishingWait is set and ended from outside.

#include "Movement/CreatureStates_G.h"

#include "Creatures/Creatures_G.h"
#include "Flow/ScriptManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_Break.h"
#include "Progress/GameMgr_G.h"

namespace {

// What the fist reaches of creatures: a ball in front of the feet.
constexpr float FistAhead = 0.15f, FistRadius = 0.22f;
constexpr float LeastFistDistance = 0.01f;

// ... and of breakables.
constexpr float SwingHeight = 0.66f;  // of the body
constexpr float SwingLength = 0.2f;

void PunchCreatures(CreaturesMove_G& mover)
{
    const Vec3f forward = mover.GetForward();
    const Vec3f fist    = mover.Position + forward * FistAhead;
    for (const Creatures_G* const other : Creatures_G::GetCreatures()) {
        CreaturesMove_G* const struck   = other->IsPlayer() ? nullptr : other->GetCreatureMover();
        const float            distance = struck ? Vec3f::Distance(struck->GetPosition(), fist) : FistRadius;
        if (!(distance < FistRadius))
            continue;
        if (!std::exchange(mover.StateLatch, true))
            mover.PlaySound(Sound::Strike);
        struck->MoveFlags.Set(MoveFlag::PunchHit);
        struck->HitDamage = 1;
        struck->HitVector = forward / K_MaxFloat(distance, LeastFistDistance);
    }
}

void PunchBreakables(CreaturesMove_G& mover)
{
    const Vec3f shoulder = mover.Position + K_UpAxis * (SwingHeight * mover.GetHeight());
    const Vec3f side     = mover.GetRotation().RotateVec3(-K_SideAxis);
    const Vec3f swings[] = { mover.GetForward(), side, -side };
    IT_Break::GetAll().ForEach([&](IT_Break& breakable) {
        for (const Vec3f& direction : swings)
            if (breakable.TestBreak(ActionKind::Punch, { shoulder, SwingLength, direction }, &mover))
                break;
    });
}

}  // namespace

bool CreatureStates_G::WantsPunch(const CreatureInput& input) const
{
    return input[Button::Context].Pressed && IsPlayer() && !GetCreature()->IsHumanCook() && !ScriptMgr().IsGameplayBlocked();
}

// StateLatch: the thud of this strike was heard.
void CreatureStates_G::StatePunch(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        AnimEnd    = PlayAnimOnce(ScriptMgr().GameMgr->Bonuses.OtherPunch ? Anim::PunchBonus : Anim::Punch);
        StateLatch = false;
        PlaySound(Sound::Punch);
        IT_Break::BreakAround(ActionKind::Action, GetForward() * GetHeight(), *this);
    }
    if (LeaveIf(StateTime > AnimEnd, State::Wait) || LeaveIf(IsHurtByContact(), State::Impact) || LeaveIf(ShouldFall(true), State::Fall))
        return;

    if (IsInStrikeWindow()) {
        PunchCreatures(*this);
        PunchBreakables(*this);
    } else {
        StateLatch = false;
    }
    UpdateGroundEffects(dt);
    MoveOnGround(dt);
}

void CreatureStates_G::StateFishingWait(float dt, const CreatureInput& input)
{
    if (StateEntered && !StateLeaving && MissionManager_G::Get().IsMissionTypeRunning(MissionType::WiiFish))
        SetVelocity({});
}
