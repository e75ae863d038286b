#pragma once

#include "Missions/MissionList.h"
#include "Missions/MissionTemplate_G.h"
#include "Missions/OpeningWords.h"

/// Leads through the missions that the son DEF_MORVENTIMAKING links, one after the other: entering an end volume opens the
/// current one, winning it makes the next one current. It ends with the last one, without a result of its own.
class Mission_PreMorventiMaking : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::PreMorventiMaking;

    bool HasWhatItNeeds() const override;
    void Setup(bool restart) override;
    bool SkipsStartTutorials() const override { return OpeningWords::AreThere(GetVolumeNode()); }
    void OnStarted() override { OpeningWords().Say(GetVolumeNode()); }
    void Update(float dt, bool paused) override;
    void OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent) override;
    bool HasPart(const MissionRecord* mission) const override { return Steps.Contains(mission); }

    std::optional<MissionTally> GetTally() const override;

private:
    static constexpr int MaxSteps = 8;

    void PassWonStep();

    MissionList Steps;  ///< links that lead to no mission are passed over
    int         Current = 0;
};
