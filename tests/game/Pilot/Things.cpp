/*
 * Small acts and questions that tests put together: whether a node or an effect is there, and how
 * the hero runs into something, strikes, or leaves a level. The acts steer by the pilot's waits,
 * which run the frames, and let go of the stick afterwards.
 */
#include "game/Pilot/Things.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "game/Pilot/Missions.h"

bool IsThere(const Pilot& pilot, const std::string& name)
{
    return pilot.Find(name) && !pilot.Find(name)->Flags.Has(NodeFlag::OutOfWorld);
}

bool IsEffectOn(Node_K* node, const std::string& effect)
{
    EffectKey key;
    key.Effect = K_NameCrc(effect);
    key.Node   = node;
    return ScriptMgr().Particles->IsPlaying(key);
}

bool IsOnDeathStage(const Pilot& pilot)
{
    constexpr float room = 5;

    Node_K* const stage  = pilot.Find("RTC_DEATH");
    const auto    isNear = [&](const Vec3f& place) { return Vec3f::Distance(place, stage->GetWorldPosition()) < room; };
    // The stage is tested first, as isNear reads its position without asking whether there is one.
    return stage && (isNear(pilot.GetPosition()) || isNear(pilot.GetEye()));
}

void WaitForPlay(Pilot& pilot)
{
    pilot.Until("see the game go on", [] { return !ScriptMgr().IsGameplayBlocked(); });
}

void RunInto(Pilot& pilot, const Vec3f& direction, State state)
{
    pilot.Until(
        "run into " + std::string(GetStateInfo(state).Name), [&] { return pilot.GetState() == state; }, 10,
        [&] { pilot.Steer(direction); });
    pilot.Steer({});
}

void Punch(Pilot& pilot, const Goal& goal)
{
    constexpr float armsLength = 0.25f;

    pilot.WalkTo(goal, armsLength);
    pilot.Press(Key::Context);
    pilot.WaitFor(State::Wait);
}

void TakeExit(Pilot& pilot, const std::string& exit)
{
    // The place is read once, before he goes, because the exit's node belongs to the level that he
    // leaves.
    const Vec3f             place = pilot.Locate(exit);
    // A handle and not a bare pointer, as the agent may be gone with its level. First he must
    // vanish or be another, then another must be there; the old hero alone doesn't count as
    // arrived.
    const HandleTo<Agent_K> hero  = &pilot.GetHero();
    pilot.Until(
        "leave by " + exit, [&] { return !pilot.HasHero() || &pilot.GetHero() != hero.Get(); }, 15, [&] { pilot.SteerTo(place); });
    pilot.Steer({});
    pilot.Until(
        "arrive", [&] { return pilot.HasHero() && &pilot.GetHero() != hero.Get(); }, 30);
    WaitForControl(pilot, 40);
}
