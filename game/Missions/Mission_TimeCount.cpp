#include "Missions/Mission_TimeCount.h"

#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"

namespace {

constexpr float SplitShownFor      = 1.5f;  // seconds
constexpr float ToKilometresAnHour = 3.6f;

}  // namespace

void Mission_TimeCount::Setup(bool restart)
{
    MissionTemplate_G::Setup(restart);
    CourseTime = 0;
    HoldTime   = -1;
    if (GetVolume())
        GetVolume()->SetSonVolumesHidden(false);
}

void Mission_TimeCount::Update(float dt, bool paused)
{
    MissionTemplate_G::Update(dt, paused);
    CourseTime += dt;
    if (HoldTime >= 0) {
        HoldTime -= dt;
        return;
    }

    CreaturesMove_G* const hero = GetHeroMover();
    if (InGamePlayer_G* const hud = hero ? InGamePlayer_G::OfFirstPlayer() : nullptr)
        hud->TimeCount.SetValues(CourseTime, hero->GetVelocity().GetNorm() * ToKilometresAnHour);
}

void Mission_TimeCount::OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    if (!IsOwnEndVolume(volume))
        return;
    if (volume.GetNode()->GetNameId() == StageEnd)
        HoldTime = SplitShownFor;
    else
        OnSuccess();
}
