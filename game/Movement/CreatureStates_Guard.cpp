// Guards that are creatures have caught sight of the player. Their orders do the watching, and force the first state.
//
//   on patrol   SurprisedByAnimal <--> SurprisedByAnimalTurn
//                  |    '-he is gone-> SurprisedByAnimalEnd --> Wait
//                  '-his gauge is full-> SurprisedByAnimalCaught --> SurprisedByAnimalCaughtEnd --> Wait
//
//   at a post   SurpriseThrowingGuard --> PrepareThrowingGuard --> ShootThrowingGuard --> TauntThrowingGuard
//                                           ^   '-he is gone-> Wait                          |
//                                           '------------------------------------------------'

#include "Movement/CreatureStates_G.h"

#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"

namespace {

// Compared with a dot product of directions: 0.8 is the cosine of about 37 degrees, so a hero
// further than that to either side of the guard's forward makes him turn.
constexpr float InFrontCosine    = 0.8f;
// For so long after entry, a hero who isn't being watched doesn't yet end the surprise.
constexpr float ShortestSurprise = 0.1f;  // seconds

}  // namespace

// Every guard state calls this first and returns at once on null. Null covers two cases: the state
// is being left, where the facing is cancelled here, or there is no hero, where the change to Wait
// has already been made. The defaults are reset on entry, so a state does its own entry work after
// this call.
PlayerMove_G* CreatureStates_G::KeepHeroInMind()
{
    if (StateLeaving) {
        CancelFaceTowards();
        return nullptr;
    }
    PlayerMove_G* const hero = GetHero();
    if (!hero)
        ChangeState(State::Wait);
    else if (StateEntered)
        ResetStateDefaults();
    return hero;
}

// ---- On patrol -----------------------------------------------------------------------------------------------------

void CreatureStates_G::StandAtGuard(float dt)
{
    UpdateGroundEffects(dt);
    StopOnGround(dt);
}

void CreatureStates_G::StateSurprisedByAnimal(float dt, const CreatureInput& input)
{
    // Has to come before KeepHeroInMind, which returns null on leaving and so ends the method.
    if (StateLeaving)
        Look.Restarts = true;
    const PlayerMove_G* const hero = KeepHeroInMind();
    if (!hero || LeaveIf(ScriptMgr().IsCutSceneRunning, State::Wait))
        return;
    if (StateEntered) {
        AnimEnd       = PlayAnimOnce(Anim::GuardReact0);
        Look.Restarts = true;
        FaceHero();
    }

    Look.UpdateHeadLook(dt, *CreatureNode, false);
    Vec3f      way       = hero->GetPosition() - Position;
    // A hero straight above or below has no flat direction. SafeNormalizeXZ then fails and he
    // doesn't count as aside.
    const bool isAside   = way.SafeNormalizeXZ() && GetForward().DotProduct(way) < InFrontCosine;
    const bool hasGotOff = StateTime > ShortestSurprise && !hero->IsBeingWatched();
    // If both hold in the same frame the turn wins, and the second change isn't tried.
    if (LeaveIf(isAside, State::SurprisedByAnimalTurn) || LeaveIf(hasGotOff, State::SurprisedByAnimalEnd))
        return;
    if (AnimEnd < StateTime && GetSightGaugeShown()) {
        Console_K::Print("paintT %0.2f", GetSightGaugeLevel());
        // StateTime is added because it has been running since entry: a reaction of 1.2 seconds
        // that is replayed at 1.3 ends at 2.5.
        AnimEnd = StateTime + PlayAnimOnce(Anim::GuardReact0);
    }
    StandAtGuard(dt);
}

void CreatureStates_G::StateSurprisedByAnimalTurn(float dt, const CreatureInput& input)
{
    const PlayerMove_G* const hero = KeepHeroInMind();
    if (!hero)
        return;
    if (StateEntered) {
        PlayAnim(Anim::GuardReact0);
        FaceHero();
        Vec3f way = hero->GetPosition() - Position;
        // Without a flat direction there is no side to turn to, so he goes straight back.
        if (LeaveIf(!way.SafeNormalizeXZ(), State::SurprisedByAnimal))
            return;
        // The guard's own side axis, brought into the world, is compared with the way to the hero:
        // a positive product means that he stands on that side. SurprisedByAnimal follows, and
        // sends the guard here again if the hero is still aside.
        AnimEnd =
            PlayAnimOnce(GetRotation().RotateVec3(K_SideAxis).DotProduct(way) > 0 ? Anim::SurpriseTurnPlusX : Anim::SurpriseTurnMinusX);
    }
    Look.UpdateHeadLook(dt, *CreatureNode, false);
    if (!LeaveIf(AnimEnd < StateTime, State::SurprisedByAnimal))
        StandAtGuard(dt);
}

void CreatureStates_G::StateSurprisedByAnimalEnd(float dt, const CreatureInput& input)
{
    if (!KeepHeroInMind())
        return;
    if (StateEntered)
        AnimEnd = PlayAnimOnce(Anim::GuardLook0);
    Look.UpdateHeadLook(dt, *CreatureNode, false);
    if (!LeaveIf(AnimEnd < StateTime, State::Wait))
        StandAtGuard(dt);
}

/// Until he can reach him. False when he is there.
bool CreatureStates_G::RunUpToHero(float dt, const PlayerMove_G& hero)
{
    constexpr float reach = 0.55f, haste = 1.5f;

    const Vec3f way = hero.GetPosition() - Position;
    // Any other state of the hero also gives false, however far away he is, so the caller has to
    // look at that state itself. The distance is flat: a difference in height doesn't keep the
    // guard running.
    if (hero.GetState() != State::SeenByHuman || way.GetNormXZ() < reach)
        return false;
    PlayAnimIfNew(Anim::Run);
    MoveVector = FlatDirection(way);
    MoveOnGround(dt, haste);
    UpdateGroundEffects(dt);
    return true;
}

void CreatureStates_G::StateSurprisedByAnimalCaught(float dt, const CreatureInput& input)
{
    const PlayerMove_G* const hero = KeepHeroInMind();
    if (!hero)
        return;
    if (StateEntered)
        TurnToHero();
    if (RunUpToHero(dt, *hero))
        return;
    const State his = hero->GetState();
    PlayAnimCutIfNew(his == State::SeenByHuman ? Anim::GuardCatch : Anim::Hold);
    // He holds on while the hero is caught or his death is shown. Any state but these three means
    // that the hero has got away from him.
    if (LeaveIf(his != State::SeenByHuman && his != State::CaughtByHuman && his != State::DeathBlur, State::SurprisedByAnimalCaughtEnd))
        return;
    StandAtGuard(dt);
}

void CreatureStates_G::StateSurprisedByAnimalCaughtEnd(float dt, const CreatureInput& input)
{
    if (!KeepHeroInMind())
        return;
    if (StateEntered)
        AnimEnd = PlayAnimOnce(Anim::GuardRelease);
    if (!LeaveIf(AnimEnd < StateTime, State::Wait))
        StandAtGuard(dt);
}

// ---- At a post -----------------------------------------------------------------------------------------------------

void CreatureStates_G::PlayAtPost(float dt, Anim::Id anim, State next)
{
    if (StateEntered) {
        AnimEnd = PlayAnimOnce(anim);
        FaceHero();
    }
    // The callers work out the next state anew in each frame, so what counts is whether he sees
    // the player when the animation ends, not when it began.
    if (LeaveIf(AnimEnd < StateTime, next))
        return;
    UpdateGroundEffects(dt);
    Halt();
}

void CreatureStates_G::StateSurpriseThrowingGuard(float dt, const CreatureInput& input)
{
    if (KeepHeroInMind())
        PlayAtPost(dt, Anim::Notice, MoveFlags.Has(MoveFlag::SeesPlayer) ? State::PrepareThrowingGuard : State::Wait);
}

void CreatureStates_G::StatePrepareThrowingGuard(float dt, const CreatureInput& input)
{
    const PlayerMove_G* const hero = KeepHeroInMind();
    if (!hero)
        return;
    if (StateEntered) {
        AnimEnd = PlayAnimOnce(Anim::Alarm);
        FaceHero();
    }
    // Lost sight is tested first, so a full sight level can't start a throw at a player who is out
    // of view. Otherwise he waits here, without a time limit, until the level reaches 1 and the
    // grace time has run out.
    if (LeaveIf(!MoveFlags.Has(MoveFlag::SeesPlayer), State::Wait)
        || LeaveIf(hero->SightLevel >= 1 && hero->EnemyGraceTime <= 0, State::ShootThrowingGuard))
        return;
    UpdateGroundEffects(dt);
    Halt();
}

void CreatureStates_G::StateShootThrowingGuard(float dt, const CreatureInput& input)
{
    // Withdrawn before KeepHeroInMind, which returns null on leaving: after it, the request would
    // stay in force beyond this state.
    if (StateLeaving)
        RequestAttackBehavior(false);
    if (!KeepHeroInMind())
        return;
    if (StateEntered)
        RequestAttackBehavior(true);
    PlayAtPost(dt, Anim::AttackThrow, State::TauntThrowingGuard);
}

void CreatureStates_G::StateTauntThrowingGuard(float dt, const CreatureInput& input)
{
    // If he still sees the player the round begins again with the preparation, where the sight
    // level and the grace time are tested anew before the next throw.
    if (KeepHeroInMind())
        PlayAtPost(dt, Anim::Taunt, MoveFlags.Has(MoveFlag::SeesPlayer) ? State::PrepareThrowingGuard : State::Wait);
}
