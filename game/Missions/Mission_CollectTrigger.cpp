#include "Missions/Mission_CollectTrigger.h"

#include "Objects/IT_COLLECT_G.h"
#include "Scene/Node_K.h"

bool Mission_CollectTrigger::HasWhatItNeeds() const
{
    return Needs(!FindCollectables(false).IsEmpty(), "collectables");
}

void Mission_CollectTrigger::Setup(bool restart)
{
    for (IT_COLLECT_G* const item : FindCollectables(false))
        item->Reset();
}

void Mission_CollectTrigger::OnItemCollected(IT_COLLECT_G& item, Creatures_G* collector)
{
    const auto isGone = [](const IT_COLLECT_G* own) { return own->GetNode()->Flags.Has(NodeFlag::OutOfWorld); };
    // Before the start they are all out of the world, too.
    if (IsStarted() && std::ranges::all_of(FindCollectables(false), isGone))
        OnSuccess();
}
