#include "Missions/Mission_CollectTrigger.h"

#include "Base/Random_K.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Scene/Node_K.h"
#include "Vocabulary/HudSounds.h"

namespace {

/// Where the finds of the last round lay: the next one has them elsewhere, as far as there are other places.
std::vector<Vec3f> gPlacesBefore;

bool IsTaken(const IT_COLLECT_G* item)
{
    return item->GetNode()->Flags.Has(NodeFlag::OutOfWorld);
}

/// Up to 1, when all players have the same way there. For who stand together, the farther it is.
float MeasureFairness(const Vec3f& place)
{
    float nearest = std::numeric_limits<float>::max(), farthest = K_Epsilon;
    for (const Player_G* const player : Friends_G::GetPlayers()) {
        const float way = Vec3f::Distance(player->GetNode()->GetWorldPosition(), place);
        nearest         = std::min(nearest, way);
        farthest        = std::max(farthest, way);
    }
    return nearest / farthest;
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
    Scatter();
    if (MultiGameToBePlayed* const match = MultiGameToBePlayed::GetCurrent())
        std::ranges::fill(match->Scores, 0);
}

std::vector<Vec3f> Mission_CollectTrigger::ListPlaces() const
{
    constexpr Name_K name = K_NameCrc("PLACE");

    std::vector<Vec3f> places;
    for (int i = 0; i < CountSonsNamed(name); ++i)
        places.push_back(FindSonNamed(name, i)->GetWorldPosition());
    return places;
}

void Mission_CollectTrigger::Scatter()
{
    std::vector<Vec3f> places = ListPlaces();
    if (places.empty())
        return;
    for (int last = static_cast<int>(places.size()) - 1; last > 0; --last)
        std::swap(places[static_cast<size_t>(last)], places[static_cast<size_t>(K_RandRange(0, last))]);
    std::ranges::stable_partition(places, [](const Vec3f& place) {
        return std::ranges::none_of(gPlacesBefore, [&](const Vec3f& before) { return before.IsEqual(place); });
    });

    gPlacesBefore.clear();
    for (IT_COLLECT_G* const item : FindCollectables(false))
        if (gPlacesBefore.size() < places.size())
            item->SetHomePosition(gPlacesBefore.emplace_back(places[gPlacesBefore.size()]));
}

void Mission_CollectTrigger::OnItemCollected(IT_COLLECT_G& item, Creatures_G* collector)
{
    if (!IsStarted())
        return;  // they are all out of the world, too
    MultiGameToBePlayed* const match = MultiGameToBePlayed::GetMatch();
    if (match && collector && collector->IsPlayer() && std::ranges::count(FindCollectables(false), &item) > 0)  // cheese is found, too
        Score(*match, static_cast<Player_G*>(collector)->GetPlayerIndex(), item);
    if (CountLeft() == 0)
        OnSuccess();
}

void Mission_CollectTrigger::Score(MultiGameToBePlayed& match, int player, const IT_COLLECT_G& item)
{
    match.AddPoint(player);
    if (CountLeft() == 0 && match.FindWinner() < 0)
        BringBackOne(item);
    if (match.IsDecided(CountLeft()))
        TakeRestAway();
    else if (match.WinsNext(player, CountLeft()))
        ScriptMgr().PlayHudSound(HudSound::Ring);
}

void Mission_CollectTrigger::BringBackOne(const IT_COLLECT_G& last)
{
    const DynArray_K<IT_COLLECT_G*> items  = FindCollectables(false);
    const std::vector<Vec3f>        places = ListPlaces();
    const auto                      other  = std::ranges::find_if(items, [&](const IT_COLLECT_G* item) { return item != &last; });
    if (other == items.end() || places.empty())
        return;
    (*other)->Reset();
    (*other)->SetHomePosition(*std::ranges::max_element(places, {}, MeasureFairness));
}

void Mission_CollectTrigger::TakeRestAway()
{
    for (IT_COLLECT_G* const item : FindCollectables(false))
        item->Collect(nullptr, true);
}

int Mission_CollectTrigger::CountLeft() const
{
    const MissionTally tally = *GetTally();
    return tally.Total - tally.Done;
}

std::optional<MissionTally> Mission_CollectTrigger::GetTally() const
{
    const DynArray_K<IT_COLLECT_G*> items = FindCollectables(false);
    return { { static_cast<int>(std::ranges::count_if(items, IsTaken)), items.GetCount() } };
}
