/*
 * Follows the mission that is being counted and passes its tally and icons on when the tally or
 * the mission's record changes. ReadingTime keeps the page up for a while after the last step,
 * even if the mission is gone by then.
 */
#include "Interface/Pages/PageTask.h"

#include "Creatures/Player_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"

bool PageTask::IsToBeDrawn() const
{
    return IsOnePlayerGame() && (MissionManager_G::Get().FindCountedMission() || ReadingTime > 0);
}

void PageTask::Update(float dt)
{
    constexpr float untilRead = 3;

    PageCollect::Update(dt);
    ReadingTime -= dt;
    const MissionTemplate_G* const mission = MissionManager_G::Get().FindCountedMission();
    const Node_K* const            player  = Owner->Owner ? Owner->Owner->GetNode().Get() : nullptr;
    if (!mission || !player)
        return;

    const MissionTally tally  = *mission->GetTally();
    const bool         isSame = mission->GetRecord() == Counted;
    if (isSame && tally == Last)
        return;
    // A new record never counts as progress, whereas 2 of 5 to 4 of 5 does.
    const bool isOneMore = isSame && tally.Total == Last.Total && tally.Done > Last.Done;
    ShowCountOn(*this, tally.Done, tally.Total, isOneMore ? player : nullptr);
    ShowIconsOn(*this, *mission->GetVolume());
    if (isOneMore && tally.Done == tally.Total)
        ReadingTime = untilRead;
    Counted = mission->GetRecord();
    Last    = tally;
}
