#pragma once

#include "Missions/MissionTemplate_G.h"

/// Reach each of the volume's end volumes, in any order.
class Mission_Goto : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::Goto;

    void Setup(bool restart) override;
    void OnStarted() override;
    void OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent) override;

    std::optional<MissionTally> GetTally() const override;

private:
    static Name_K GetSaveKey(const VolumeAgent_K& goal);
    bool          IsAnyLeft() const { return std::ranges::count(Reached, false) > 0; }

    DynArray_K<bool, 8> Reached;  ///< for each end volume
};
