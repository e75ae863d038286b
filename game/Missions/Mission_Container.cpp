/*
 * Wins once all sub-missions in its list are won. Setup reads them from the sons and opens all, or
 * just the first and those behind a won one; OnOtherMissionWon then opens the successor of each
 * that is won. Without an end volume Update finds the win, with one OnVolumeEntered does. What is
 * open or won stands in the records and not here.
 */
#include "Missions/Mission_Container.h"

#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Progress/MissionRecord.h"
#include "Scene/Node_K.h"

bool Mission_Container::HasWhatItNeeds() const
{
    return Needs(CountSonVolumesOfClass(K_NameCrc("MissionVolumeAgent_G")) > 0, "sub-missions");
}

void Mission_Container::Setup(bool restart)
{
    MissionTemplate_G::Setup(restart);
    SuccessiveOpen = HasDefine("SUCCESSIVEOPEN");
    DoNotOpen      = HasDefine("DONTOPENSUB");
    // Stays false with DoNotOpen, as only OpenSubMissions sets it; so OnOtherMissionWon starts
    // nothing then.
    AutoStart      = false;

    ReadSubMissions();
    if (DoNotOpen)
        BeginSubMissions(false);
    else
        OpenSubMissions();

    HasPage = GetVolume() && GetVolume()->CountIcons() > 0;
    if (InGamePlayer_G* const hud = HasPage ? InGamePlayer_G::OfFirstPlayer() : nullptr)
        ShowIconsOn(hud->Container, *GetVolume());
    UpdatePage();
}

void Mission_Container::ReadSubMissions()
{
    SubMissions = FindSonMissions(MaxSubMissions);
    for (Node_K* son = GetFirstSon(); son; son = son->NextBrother) {
        const MissionVolumeAgent_G* const volume = MissionVolumeAgent_G::FindByNode(son);
        if (volume && SubMissions.Contains(volume->GetRecord()))
            son->InsertInWorld(false);
    }

    EndsInVolume = GetEndNode() != nullptr;
    if (EndsInVolume)
        GetEndNode()->InsertInWorld(false);
}

void Mission_Container::BeginSubMissions(bool open)
{
    // Who goes on keeps what he has won: those records stay open even when the rest is closed.
    if (!GoesOn())
        return SubMissions.BeginAnew(open);
    for (MissionRecord* const record : SubMissions)
        record->SetOpen(open || record->IsWon());
}

void Mission_Container::OpenSubMissions()
{
    // Once started, the records keep their state. Before, with SUCCESSIVEOPEN and the first of
    // three won, the first two are open and the third is closed.
    if (!IsStarted()) {
        BeginSubMissions(!SuccessiveOpen);
        for (int next = 0; next < SubMissions.GetCount(); ++next)
            if (next == 0 || SubMissions[next - 1]->IsWon())
                SubMissions[next]->SetOpen(true);
    }
    MissionVolumeAgent_G::RefreshAll();

    AutoStart = HasDefine("AUTOSTARTSUBMISSIONS");
    if (AutoStart)
        StartOpenSubMissions();
}

void Mission_Container::StartOpenSubMissions()
{
    for (const MissionRecord* const record : SubMissions) {
        MissionVolumeAgent_G* const volume = MissionVolumeAgent_G::FindByMission(record);
        // Called again after each win when they open in turn, so what is won or already running
        // has to be passed over.
        if (volume && record->IsOpen() && !record->IsWon() && !MissionManager_G::Get().IsVolumeMissionStarted(volume))
            volume->StartMission(false);
    }
}

void Mission_Container::Update(float dt, bool paused)
{
    MissionTemplate_G::Update(dt, paused);
    if (paused)
        return;

    UpdatePage();
    // With an end volume the win is left to OnVolumeEntered. IsWon keeps a won mission from
    // succeeding again in each frame.
    if (!EndsInVolume && AllSubMissionsWon() && GetVolume() && !IsWon() && !SubMissions.IsAnyPushed())
        OnSuccess();
}

void Mission_Container::UpdatePage()
{
    if (InGamePlayer_G* const hud = HasPage ? InGamePlayer_G::OfFirstPlayer() : nullptr)
        ShowCountOn(hud->Container, SubMissions.CountWon(), SubMissions.GetCount());
}

void Mission_Container::OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    // Entering too early has no effect and isn't remembered: he has to enter again when all are
    // won.
    if (IsFirstEndVolume(volume) && AllSubMissionsWon())
        OnSuccess();
}

void Mission_Container::OnOtherMissionWon(MissionTemplate_G& mission)
{
    if (!SuccessiveOpen)
        return;
    for (int next = 1; next < SubMissions.GetCount(); ++next) {
        if (SubMissions[next - 1] == mission.GetRecord())
            SubMissions[next]->SetOpen(true);
    }
    if (AutoStart)
        StartOpenSubMissions();
}

MissionRecord* Mission_Container::GetAutoCompletionRecord()
{
    // Asking changes something here: with DoNotOpen each call opens the first record that is still
    // closed, before the next one to play is looked for.
    const auto closed = std::ranges::find_if(SubMissions, [](const MissionRecord* record) { return !record->IsOpen(); });
    if (DoNotOpen && closed != SubMissions.end())
        (*closed)->SetOpen(true);

    if (MissionRecord* const next = SubMissions.FindOpenNotWon())
        return next;
    // Nothing open is left to win: only the way to the end volume can remain, else there is no
    // target.
    return EndsInVolume ? GetRecord() : nullptr;
}

bool Mission_Container::RemoveOnPlayLevel(const MissionRecord* cause)
{
    // The level of one of its own parts doesn't remove it. Without a cause it goes, and the parts
    // count as not won unless the player goes on.
    if (cause)
        return !HasPart(cause);
    if (!GoesOn())
        for (MissionRecord* const record : SubMissions)
            record->SetWon(false);
    return true;
}

void Mission_Container::Abandon()
{
    MissionTemplate_G::Abandon();
    // Takes back what ReadSubMissions has put into the world.
    if (Node_K* const end = EndsInVolume ? GetEndNode() : nullptr)
        end->RemoveFromWorld(false);
    for (MissionRecord* const record : SubMissions)
        record->SetOpen(false);
    MissionVolumeAgent_G::RefreshAll();
}
