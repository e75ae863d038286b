#pragma once

#include "Missions/MissionList.h"
#include "Missions/MissionTemplate_G.h"

/// Win the missions whose volumes are direct sons of this one; when there is an end volume, go there afterwards. It
/// opens them all at once or one after the other (SUCCESSIVEOPEN), and may start them (AUTOSTARTSUBMISSIONS).
class Mission_Container : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::Container;

    bool HasWhatItNeeds() const override;
    void Setup(bool restart) override;
    void Update(float dt, bool paused) override;
    void Abandon() override;
    bool HasPart(const MissionRecord* mission) const override { return SubMissions.Contains(mission); }
    bool RemoveOnPlayLevel(const MissionRecord* cause) override;

    void OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent) override;
    void OnOtherMissionWon(MissionTemplate_G& mission) override;

    bool           HasAutoCompletionRecord() const override { return true; }
    MissionRecord* GetAutoCompletionRecord() override;

private:
    static constexpr int MaxSubMissions = 8;

    void ReadSubMissions();
    void BeginSubMissions(bool open);
    void OpenSubMissions();
    void StartOpenSubMissions();
    bool AllSubMissionsWon() const { return SubMissions.CountWon() == SubMissions.GetCount(); }
    void UpdatePage();

    MissionList SubMissions;
    bool        HasPage        = false;
    bool        EndsInVolume   = false;
    bool        SuccessiveOpen = false;
    bool        AutoStart      = false;
    bool        DoNotOpen      = false;  ///< only the question for the mission to lead the player to opens them, one each time
};
