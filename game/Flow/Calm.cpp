/*
 * Answers whether the game is free by combining the state of the console queue, the script, the
 * hero and the creatures, without changing any of it.
 */
#include "Flow/Calm.h"

#include "Creatures/Enemies_G.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Movement/CreaturesMove_G.h"
#include "Scene/Node_K.h"

#include <algorithm>

bool IsQueueIdle()
{
    return !gData.Cons->IsHeld() && gData.Cons->GetPendingCommandCount() == 0;
}

bool IsSceneAtWork()
{
    return ScriptMgr().IsCutSceneRunning || IsCutscenePlaying() || !IsQueueIdle();
}

bool CanHeActNow()
{
    const CreaturesMove_G* const hero = GetHeroMover();
    // Without a hero the answer is no.
    return hero && !hero->HasStateFlags(StateFlag::NoControl) && !ScriptMgr().IsGameplayBlocked() && IsQueueIdle();
}

bool IsInFight(const Vec3f& place)
{
    constexpr float near = 5;

    // Distance is measured in all three dimensions and must be below 5. An enemy with loot counts
    // even if he isn't attacking.
    return std::ranges::any_of(Creatures_G::GetCreatures(), [&](const Creatures_G* const creature) {
        const auto* const enemy = creature->IsEnemy() ? static_cast<const Enemies_G*>(creature) : nullptr;
        return enemy && (enemy->IsAttacking() || enemy->HasLoot()) && Vec3f::Distance(enemy->GetNode()->GetWorldPosition(), place) < near;
    });
}

bool HasTimeToRead()
{
    const CreaturesMove_G* const   hero = GetHeroMover();
    const MissionTemplate_G* const game = MissionManager_G::Get().GetTopMission();
    // A top mission that can be left rules out reading. Having no mission or no hero doesn't.
    return !(game && game->CanBeLeft()) && !(hero && IsInFight(hero->GetPosition()));
}
