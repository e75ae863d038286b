#include "Missions/Mission_CollectTrigger.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Scene/Node_K.h"

namespace {

bool IsTaken(const IT_COLLECT_G* item)
{
    return item->GetNode()->Flags.Has(NodeFlag::OutOfWorld);
}

}  // namespace

bool Mission_CollectTrigger::HasWhatItNeeds() const
{
    return Needs(!FindCollectables(false).IsEmpty(), "collectables");
}

void Mission_CollectTrigger::Setup(bool restart)
{
    const bool keepsSaved = !MissionManager_G::Get().IsReplayMode();
    for (IT_COLLECT_G* const item : FindCollectables(false)) {
        if (!keepsSaved || !item->NeedsSave() || !item->IsSavedAsCollected())
            item->Reset();
    }
    if (MultiGameToBePlayed* const match = MultiGameToBePlayed::GetCurrent())
        std::ranges::fill(match->Scores, 0);
}

void Mission_CollectTrigger::OnItemCollected(IT_COLLECT_G& item, Creatures_G* collector)
{
    if (!IsStarted())
        return;  // they are all out of the world, too
    MultiGameToBePlayed* const match = MultiGameToBePlayed::GetMatch();
    if (match && collector && collector->IsPlayer() && std::ranges::count(FindCollectables(false), &item) > 0) {  // cheese is found, too
        match->AddPoint(static_cast<Player_G*>(collector)->GetPlayerIndex());
        if (const MissionTally tally = *GetTally(); match->IsDecided(tally.Total - tally.Done))
            TakeRestAway();
    }
    if (const MissionTally tally = *GetTally(); tally.Done == tally.Total)
        OnSuccess();
}

void Mission_CollectTrigger::TakeRestAway()
{
    for (IT_COLLECT_G* const item : FindCollectables(false))
        item->Collect(nullptr, true);
}

std::optional<MissionTally> Mission_CollectTrigger::GetTally() const
{
    const DynArray_K<IT_COLLECT_G*> items = FindCollectables(false);
    return { { static_cast<int>(std::ranges::count_if(items, IsTaken)), items.GetCount() } };
}
