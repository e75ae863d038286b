/*
 * Keeps an index into a list of linked missions and moves it on as they are won. Entering an end
 * volume opens the mission at the index, and the updates watch for its win. Setup has to fill the
 * list first, since both paths read it.
 */
#include "Missions/Mission_PreMorventiMaking.h"

#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Progress/MissionRecord.h"

namespace {

constexpr Name_K StepList = K_NameCrc("DEF_MORVENTIMAKING");

}  // namespace

bool Mission_PreMorventiMaking::HasWhatItNeeds() const
{
    return Needs(std::ranges::any_of(FindLinkedVolumes(StepList), std::identity()), "steps") && HasEndVolume();
}

void Mission_PreMorventiMaking::Setup(bool restart)
{
    MissionTemplate_G::Setup(restart);
    Steps = FindLinkedMissions(StepList, MaxSteps);
    Steps.BeginAnew(false);
    Current = 0;
}

void Mission_PreMorventiMaking::Update(float dt, bool paused)
{
    if (paused || !ScriptMgr().GetPlayer())
        return;
    MissionTemplate_G::Update(dt, paused);
    // The update that passes the last step returns here, so removal waits for a later one. With an
    // empty list the first unpaused update that finds a player removes the mission.
    if (Current < Steps.GetCount())
        return PassWonStep();
    MissionManager_G::Get().RemoveMission(*this, false);  // the player has been told of the last one
}

void Mission_PreMorventiMaking::PassWonStep()
{
    if (Current < Steps.GetCount() && Steps[Current]->IsWon())
        ++Current;
}

void Mission_PreMorventiMaking::OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    // Otherwise a step just won would still be current, and be opened again with its win cleared
    // below.
    PassWonStep();  // he may come back from it right into the volume
    if (!IsOwnEndVolume(volume) || Current >= Steps.GetCount())
        return;
    Steps[Current]->SetOpen(true);
    // A win left standing would make PassWonStep skip the step at the next update.
    Steps[Current]->SetWon(false);
    gData.Cons->InterpretLine(Lines::CheckAutoStart());
}

/// One alone isn't counted.
std::optional<MissionTally> Mission_PreMorventiMaking::GetTally() const
{
    return Steps.GetCount() > 1 ? std::optional(MissionTally{ Current, Steps.GetCount() }) : std::nullopt;
}
