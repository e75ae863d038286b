/*
 * Finds creatures through their spawn points and fights them with the pilot's stick and Context
 * button. A creature is looked up by name again on nearly every check, because it may not have
 * appeared yet or may be gone by the next frame. Strike repeats GoFor until the enemy reels, and
 * Beat repeats Strike until the spawn point has no creature left.
 */
#include "game/Pilot/Enemies.h"

#include "Creatures/Creatures_G.h"
#include "Creatures/EnemyGenerator_G.h"
#include "Flow/ScriptManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Scene/Node_K.h"

namespace {

constexpr float Patience = 30;

// A creature that is gone does not reel, which is how Beat's wait ends when the last hit removes
// it.
bool IsReeling(const CreaturesMove_G* enemy)
{
    return enemy && (enemy->IsInStates(State::ImpactEnemies, State::ImpactEjectEnemies) || enemy->NoWantedMove);
}

}  // namespace

EnemyDummyGen& GetSpawnPoint(const Pilot& pilot, const std::string& name)
{
    EnemyDummyGen* const spawnPoint = ScriptMgr().Enemies->FindGeneratorById(pilot.Find(name));
    if (!spawnPoint)
        pilot.GiveUp("find the spawn point " + name);
    return *spawnPoint;
}

// Null while the spawn point has no creature out; a spawn point that does not exist makes the
// pilot give up instead.
CreaturesMove_G* FindCreature(const Pilot& pilot, const std::string& name)
{
    const auto* const creature = dynamic_cast<const Creatures_G*>(GetSpawnPoint(pilot, name).GetAgent().Get());
    return creature ? creature->GetCreatureMover() : nullptr;
}

CreaturesMove_G& AwaitCreature(Pilot& pilot, const std::string& name)
{
    pilot.Until("see " + name, [&] { return FindCreature(pilot, name) != nullptr; });
    return *FindCreature(pilot, name);
}

void AwaitState(Pilot& pilot, const std::string& name, State state, const std::function<void()>& doing)
{
    pilot.Until(
        "see " + name + " in " + std::string(GetStateInfo(state).Name),
        [&] { return FindCreature(pilot, name) && FindCreature(pilot, name)->GetState() == state; }, Patience, doing);
}

// Called once per step, with isPressed kept by the caller between calls. In reach and facing, it
// flips each time, down, up, down, so that every blow is a fresh press. Without a creature he
// heads for the spawn point and does not strike.
void GoFor(Pilot& pilot, const std::string& name, bool& isPressed)
{
    constexpr float reach = 0.33f, facing = 0.85f, turningStick = 0.4f;

    const CreaturesMove_G* const enemy  = FindCreature(pilot, name);
    const Vec3f                  place  = enemy ? enemy->GetPosition() : GetSpawnPoint(pilot, name).GetPosition();
    const bool                   isNear = enemy && pilot.GetDistanceTo(place) < reach;
    const bool                   faces  = FlatDirection(place - pilot.GetPosition()).DotProduct(pilot.GetMover().GetForward()) > facing;

    // Full stick until within 0.33, then 0.4 just to turn, then none once he faces the enemy to
    // within about 32 degrees.
    pilot.SteerTo(place, !isNear ? 1 : faces ? 0 : turningStick);
    isPressed = isNear && faces && !isPressed;
    pilot.GetPad().Hold(Key::Context, isPressed);
}

void Strike(Pilot& pilot, const std::string& name)
{
    bool isPressed = false;
    pilot.Until(
        "hit " + name, [&] { return IsReeling(FindCreature(pilot, name)); }, Patience, [&] { GoFor(pilot, name, isPressed); });
    pilot.GetPad().Rest();
}

void Beat(Pilot& pilot, const std::string& name)
{
    // Strikes at least once, so a creature that has yet to appear is waited for rather than taken
    // as beaten.
    do {
        Strike(pilot, name);
        pilot.Until("see " + name + " come round or go", [&] { return !IsReeling(FindCreature(pilot, name)); });
    } while (FindCreature(pilot, name));
}

void DodgeCharge(Pilot& pilot, const std::string& name)
{
    constexpr float clearance = 0.45f;

    AwaitState(pilot, name, State::AttackCharge);
    const CreaturesMove_G& tup = *FindCreature(pilot, name);
    // The state alone is not enough: he stays put until the charge animation runs, and takes the
    // direction from that moment.
    pilot.Until("see " + name + " set off", [&] { return tup.AnimId == Anim::Charge; });
    // The cross product with up points sideways to the charge. The target is fixed 0.45 to that
    // side, and being within about 0.11 of it will do.
    pilot.WalkTo(pilot.GetPosition() + tup.GetForwardXZ().Cross(K_UpAxis) * clearance, clearance / 4);
}
