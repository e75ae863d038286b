/*
 * Gives the collect mission the Colony page of the first player's HUD, and has whoever collects an
 * item speak.
 */
#include "Missions/Mission_Colony.h"

#include "Interface/InGamePlayer_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Vocabulary/Names.h"

PageCollect* Mission_Colony::GetPage() const
{
    InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
    return hud ? &hud->Colony : nullptr;
}

void Mission_Colony::OnMissionItemCollected(CreaturesMove_G& player)
{
    player.TriggerIngameDialog(TalkEvent::CollectColony);
}
