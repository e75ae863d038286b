/*
 * Counts the golden plums among all collectables on each update, and refreshes icons and figures
 * only when the tally differs from Last.
 */
#include "Interface/Pages/PagePlums.h"

#include "Creatures/Player_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Kernel/Globals_K.h"
#include "Missions/MissionSurroundings.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/SceneSearch.h"
#include "Rendering/SystemDatas_K.h"

MissionTally PagePlums::Count()
{
    MissionTally tally;
    for (const IT_COLLECT_G* const item : IT_COLLECT_G::GetAll())
        if (GetObjectName(item->GetNode().Get()) == K_NameCrc("IT_GOLDENPLUM")) {
            ++tally.Total;
            tally.Done += item->IsCollected();
        }
    return tally;
}

void PagePlums::Update(float dt)
{
    PageCollect::Update(dt);
    const MissionTally tally = Count();
    if (tally == Last)
        return;
    // Going from 3 of 10 to 4 of 10 passes the player's node on; a changed total or a jump by two
    // passes null.
    const bool isOneMore = tally.Total == Last.Total && tally.Done == Last.Done + 1;
    SetAllIcons(gData.SystemDatas->FindMaterial(K_NameCrc("ICON_GOLDENPLUM")));
    ShowCountOn(*this, tally.Done, tally.Total, isOneMore && Owner->Owner ? Owner->Owner->GetNode().Get() : nullptr);
    Last = tally;
}
