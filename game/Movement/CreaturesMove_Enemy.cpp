// An enemy, and whom it is after.

#include "Movement/CreaturesMove_G.h"

#include "Creatures/Enemies_G.h"
#include "Creatures/EnemyDummyGen.h"
#include "Creatures/Player_G.h"
#include "Creatures/Sight.h"
#include "Movement/PlayerMove_G.h"
#include "Volumes/DetectVolumeAgent_G.h"

bool CreaturesMove_G::CanBeStruck() const
{
    const Node_K* const node = GetCreatureNode();
    // SetOrdersOff(true) also rules a creature out, even while its node is in the world and open
    // to queries.
    return node && !node->Flags.Has(NodeFlag::OutOfWorld) && node->Flags.Has(NodeFlag::InQueries) && !NoWantedMove;
}

Enemies_G* CreaturesMove_G::GetEnemy() const
{
    Creatures_G* const creature = GetCreature();
    // The cast is unchecked and holds only because IsEnemy() is asked first.
    return creature && creature->IsEnemy() ? static_cast<Enemies_G*>(creature) : nullptr;
}

PlayerMove_G* CreaturesMove_G::GetHero() const
{
    const Agent_K* const owner = GetOwner();
    return owner ? GetHeroOf(*owner) : nullptr;
}

EnemyDummyGen* CreaturesMove_G::GetSpawnPoint() const
{
    const Enemies_G* const enemy = GetEnemy();
    return enemy ? enemy->GetSpawnPoint() : nullptr;
}

// The way leads from the enemy by its spawn point to the volume, and a missing link anywhere gives
// null.
DetectVolumeAgent_G* CreaturesMove_G::GetWatchedVolume() const
{
    const EnemyDummyGen* const spawnPoint = GetSpawnPoint();
    return spawnPoint ? FindDetectVolume(spawnPoint->GetNode().Get()) : nullptr;
}

void CreaturesMove_G::FaceHero()
{
    // Without a hero the old target of the turn stays as it was.
    if (const PlayerMove_G* const hero = GetHero())
        FaceTowards(hero->GetPosition());
}

void CreaturesMove_G::LoseSightOfHero(bool staysAlert)
{
    if (!MoveFlags.Has({ MoveFlag::SeesPlayer, MoveFlag::AlmostSeesPlayer }))
        return;
    MoveFlags.Clear(MoveFlag::SeesPlayer);
    if (!staysAlert)
        MoveFlags.Clear(MoveFlag::AlmostSeesPlayer);
    // Each player is told, whichever was seen. With staysAlert the chase alone ends:
    // AlmostSeesPlayer stays set, and SetSeenBy isn't called.
    for (const Player_G* const player : Friends_G::GetPlayers()) {  // of several it may have been another one than now
        PlayerMove_G* const hero = player->GetPlayerMover();
        if (hero)
            hero->SetChasedBy(false, GetCreature());
        if (hero && !staysAlert)
            hero->SetSeenBy(false, GetCreature());
    }
}
