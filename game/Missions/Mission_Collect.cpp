/*
 * Keeps a running count of the collectables found below a volume and wins once all are taken.
 * Setup fixes the total; after that, events lead to Recount, which reads the state of each item
 * afresh instead of adding one, so repeated calls can't count an item twice. The result goes to
 * the mission record and to the HUD page. Cutscenes hide the items while actors are handed over,
 * and the smell trail leads to the nearest one left.
 */
#include "Missions/Mission_Collect.h"

#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/Defines.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Progress/GameDefinitions.h"
#include "Progress/MissionRecord.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Names.h"

bool Mission_Collect::HasWhatItNeeds() const
{
    return Needs(!FindCollectables(true).IsEmpty(), "collectables");
}

void Mission_Collect::Setup(bool restart)
{
    // Must come before Recount, which writes Total to the record.
    Total = FindCollectables(true).GetCount();
    Recount(nullptr);
    UpdatePage(nullptr);
}

void Mission_Collect::Update(float dt, bool paused)
{
    MissionTemplate_G::Update(dt, paused);
    if (!paused)
        UpdateIcons();
}

void Mission_Collect::OnGameLogicStarted()
{
    Recount(nullptr);
    UpdatePage(nullptr);
}

void Mission_Collect::OnCutsceneStarted(Name_K cutScene)
{
    MissionTemplate_G::OnCutsceneStarted(cutScene);
    ShowStars(!IsAnyRtcActorsHandedOver());
}

void Mission_Collect::OnCutsceneEnded(Name_K cutScene)
{
    MissionTemplate_G::OnCutsceneEnded(cutScene);
    // Asks again rather than just showing them: they stay hidden if actors are still handed over.
    ShowStars(!IsAnyRtcActorsHandedOver());
}

/// They float where they are to be found, and have no part in what is only watched.
void Mission_Collect::ShowStars(bool shown) const
{
    // Missions derived from this one with a type of their own leave their items' visibility alone.
    if (GetType() != OwnType)
        return;
    for (const IT_COLLECT_G* const own : FindCollectables(true))
        own->GetNode()->SetVisibleInViewport(0, shown, true);
}

void Mission_Collect::OnItemCollected(IT_COLLECT_G& item, Creatures_G* collector)
{
    if (!IsStarted())
        return;  // its things aren't counted yet
    if (Recount(&item)) {
        UpdatePage(item.GetNode().Get());
        TellAboutFirst(GetVolumeNode(), item);
    }
    // The mission stays after its win, so the record keeps a later pickup from winning it again.
    if (Collected == Total && !GetRecord()->IsWon())
        OnSuccess();
}

bool Mission_Collect::Recount(const IT_COLLECT_G* item)
{
    bool isOwn = false;
    Collected  = 0;
    for (const IT_COLLECT_G* const own : FindCollectables(true)) {
        // With a null item nothing matches, so a mere refresh sets off no dialog.
        isOwn |= own == item;
        Collected += own->IsCollected();
    }
    if (MissionRecord* const record = GetRecord(); record && !IsReplayMode()) {
        // The record holds bytes: 300 found is stored as 255, while the win test uses the full
        // numbers.
        record->Found  = static_cast<uint8_t>(std::min(Collected, 255));
        record->Hidden = static_cast<uint8_t>(std::min(Total, 255));
    }
    if (CreaturesMove_G* const hero = isOwn ? GetHeroMover() : nullptr)
        OnMissionItemCollected(*hero);
    return isOwn;
}

/// Not while the story leads somewhere, unless he has come back for them: only its last words stay for good.
bool Mission_Collect::WantsSmellTrail() const
{
    const BriefingInfo* const next = BriefingInfo::FindActive(ScriptMgr().Definitions->Briefings);
    // No active briefing means no trail; one with IfNotWon set allows it only when he is back to
    // search.
    return next && (!next->IfNotWon || MissionManager_G::Get().IsBackToSearch());
}

/// To the nearest that is still lost.
bool Mission_Collect::GetSmellTarget(Vec3f& position) const
{
    const Node_K* const hero = GetHeroNode();
    float               best = std::numeric_limits<float>::infinity();
    for (const IT_COLLECT_G* const lost : FindCollectables(true)) {
        const Vec3f place    = lost->GetNode()->GetWorldPosition();
        // Without a hero each distance is 0, so the first one not collected is kept.
        const float distance = hero ? Vec3f::Distance(place, hero->GetWorldPosition()) : 0;
        if (lost->IsCollected() || distance >= best)
            continue;
        best     = distance;
        position = place;
    }
    // Still infinite when none is left; position is then untouched.
    return std::isfinite(best);
}

PageCollect* Mission_Collect::GetPage() const
{
    InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
    return hud ? &hud->Collect : nullptr;
}

void Mission_Collect::OnMissionItemCollected(CreaturesMove_G& player)
{
    player.TriggerIngameDialog(TalkEvent::CollectStar);
}

void Mission_Collect::UpdatePage(const Node_K* target)
{
    if (PageCollect* const page = GetPage())
        ShowCountOn(*page, Collected, Total, target);
    UpdateIcons();
}

void Mission_Collect::UpdateIcons()
{
    if (PageCollect* const page = GetVolume() ? GetPage() : nullptr)
        ShowIconsOn(*page, *GetVolume());
}
