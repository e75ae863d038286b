/*
 * Ticks off the volume's end volumes as they are entered and wins when none is left; goals reached
 * before are read back from the saved progress in Setup, so a new start goes on from there.
 */
#include "Missions/Mission_Goto.h"

#include "Agents/VolumeAgent_K.h"
#include "Creatures/Player_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Texts.h"

void Mission_Goto::Setup(bool restart)
{
    Reached.Clear();
    for (int goal = 0; goal < CountSonVolumesOfClass(EndVolumeClass); ++goal)
        Reached.Add(WasDone(GetSaveKey(*FindSonVolumeOfClass(goal, EndVolumeClass))));
    HasEndVolume();  // without one, anybody's will do
}

void Mission_Goto::OnStarted()
{
    // An empty list has none left either, so it is excluded, or a mission without goals would be
    // won as it starts.
    if (!Reached.IsEmpty() && !IsAnyLeft())
        OnSuccess();
}

Name_K Mission_Goto::GetSaveKey(const VolumeAgent_K& goal)
{
    // The key is made from the place: a goal moved in the level counts as new.
    return LevelAdvancement_G::GetKey("REACHED", goal.GetNode()->GetWorldPosition());
}

void Mission_Goto::OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    if (!IsStarted())
        return;  // its goals aren't counted yet

    const int goal = IndexOfSonVolume(volume, EndVolumeClass);
    if (goal >= 0 && goal < Reached.GetCount() && !Reached[goal]) {
        ShowTextBox(-1, TextId::GoalReached);
        Reached[goal] = true;
        LevelAdvancement_G::NoteDone(GetSaveKey(volume), LevelAdvancement_G::Deed::Step);
    }
    if (!IsAnyLeft())
        OnSuccess();
}

std::optional<MissionTally> Mission_Goto::GetTally() const
{
    return { { static_cast<int>(std::ranges::count(Reached, true)), Reached.GetCount() } };
}
