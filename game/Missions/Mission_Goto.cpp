#include "Missions/Mission_Goto.h"

#include "Agents/VolumeAgent_K.h"
#include "Creatures/Player_G.h"
#include "Vocabulary/Texts.h"

void Mission_Goto::Setup(bool restart)
{
    Reached.Clear();
    Reached.SetSize(CountSonVolumesOfClass(EndVolumeClass));
    HasEndVolume();  // without one, anybody's will do
}

void Mission_Goto::OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    if (!IsStarted())
        return;  // its goals aren't counted yet

    const int goal = IndexOfSonVolume(volume, EndVolumeClass);
    if (goal >= 0 && goal < Reached.GetCount() && !Reached[goal]) {
        ShowTextBox(-1, TextId::GoalReached);
        Reached[goal] = true;
    }
    if (std::ranges::all_of(Reached, std::identity()))
        OnSuccess();
}

std::optional<MissionTally> Mission_Goto::GetTally() const
{
    return { { static_cast<int>(std::ranges::count(Reached, true)), Reached.GetCount() } };
}
