#include "Missions/Mission_Colony.h"

#include "Flow/ScriptManager_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionSurroundings.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Progress/GameDefinitions.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Names.h"

/// Not while the story leads somewhere: only its last words stay for good.
bool Mission_Colony::WantsSmellTrail() const
{
    const BriefingInfo* const next = BriefingInfo::FindActive(ScriptMgr().Definitions->Briefings);
    return next && !next->IfNotWon;
}

/// To the nearest that is still lost.
bool Mission_Colony::GetSmellTarget(Vec3f& position) const
{
    const Node_K* const hero = GetHeroNode();
    float               best = std::numeric_limits<float>::infinity();
    for (const IT_COLLECT_G* const lost : FindCollectables(true)) {
        const Vec3f place    = lost->GetNode()->GetWorldPosition();
        const float distance = hero ? Vec3f::Distance(place, hero->GetWorldPosition()) : 0;
        if (lost->IsCollected() || distance >= best)
            continue;
        best     = distance;
        position = place;
    }
    return std::isfinite(best);
}

PageCollect* Mission_Colony::GetPage() const
{
    InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
    return hud ? &hud->Colony : nullptr;
}

void Mission_Colony::OnMissionItemCollected(CreaturesMove_G& player)
{
    player.TriggerIngameDialog(TalkEvent::CollectColony);
}
