#include "Missions/Mission_TimeCount.h"

#include "Flow/LevelAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Progress/MissionRecord.h"
#include "Vocabulary/Texts.h"

#include <algorithm>

namespace {

constexpr float SplitShownFor      = 1.5f;  // seconds
constexpr float ToKilometresAnHour = 3.6f;
constexpr float SpeedDamping       = 2;

}  // namespace

void Mission_TimeCount::Setup(bool restart)
{
    MissionTemplate_G::Setup(restart);
    CourseTime = 0;
    HasEarned  = false;
    HoldTime   = -1;
    Speed      = 0;
    if (const CreaturesMove_G* const hero = GetHeroMover())
        Place = hero->GetPosition();
    Passed.Clear();
    Passed.SetSize(CountSonVolumesOfClass(EndVolumeClass));
    if (GetVolume())
        GetVolume()->SetSonVolumesHidden(false);

    // For its opening words.
    const float best  = GetRecord() ? GetTimeToBeat(*GetRecord()) : 0;
    const auto  words = best > 0 && AwaitsFirstFastRun(*GetRecord()) ? TextId::BeatForPoints : TextId::TimeToBeat;
    ScriptMgr().LevelAgent->SetTextValue(K_NameCrc("tobeat"),
                                         best <= 0 ? std::string() : " " + std::string(GetWords(words)) + ": " + FormatBestTime(best));
}

void Mission_TimeCount::Update(float dt, bool paused)
{
    MissionTemplate_G::Update(dt, paused);
    if (IsWon())
        return;  // he reads the same time there as on the card
    CourseTime += dt;

    CreaturesMove_G* const hero = GetHeroMover();
    InGamePlayer_G* const  hud  = hero ? InGamePlayer_G::OfFirstPlayer() : nullptr;
    if (!hud)
        return;
    // By his way: on a log, or on a spoon's flight, his mover has no velocity.
    const Vec3f before = std::exchange(Place, hero->GetPosition());
    Speed              = DampFloat(Speed, DivideOr(Vec3f::Distance(before, Place), dt, 0), SpeedDamping, dt);
    hud->TimeCount.SetValues(CourseTime, Speed * ToKilometresAnHour);
    if (HoldTime >= 0)
        HoldTime -= dt;
    else
        hud->TimeCount.Split.clear();
}

void Mission_TimeCount::OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    const int stage = IndexOfSonVolume(volume, EndVolumeClass);
    if (stage < 0 || stage >= Passed.GetCount() || Passed[stage])
        return;
    const bool isEnd = volume.GetNode()->GetNameId() != StageEnd;
    if (isEnd && GetTally()->Done + 1 < Passed.GetCount())
        return;
    Passed[stage] = true;
    if (!isEnd) {
        HoldTime = SplitShownFor;
        if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer())
            hud->TimeCount.ShowSplit(CourseTime);
    } else {
        OnSuccess();
        if (IsWon() && GetRecord() && !IsReplayMode()) {  // else it is entered with the game's result
            ScriptMgr().LevelAgent->SetTextValue(K_NameCrc("runtime"), FormatBestTime(GetRecord()->CurrentTime));
            HasEarned = EarnPointsForTime(*GetRecord());
            GetRecord()->RecordResult();
        }
    }
}

bool Mission_TimeCount::IsTooSlow() const
{
    const float best = GetRecord() ? GetTimeToBeat(*GetRecord()) : 0;
    return best > 0 && GetHundredths(GetRecord()->CurrentTime) > GetHundredths(best);
}

bool Mission_TimeCount::GetSmellTarget(Vec3f& position) const
{
    const auto                 next = static_cast<int>(std::ranges::find(Passed, false) - Passed.begin());
    const VolumeAgent_K* const flag = FindSonVolumeOfClass(next, EndVolumeClass);
    if (flag)
        position = flag->GetNode()->GetWorldPosition();
    return flag != nullptr;
}

std::optional<MissionTally> Mission_TimeCount::GetTally() const
{
    return { { static_cast<int>(std::ranges::count(Passed, true)), Passed.GetCount() } };
}
