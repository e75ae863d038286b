#pragma once

#include "Missions/MissionTemplate_G.h"

/// The collectables that are direct sons of the volume appear when it starts; take them all.
class Mission_CollectTrigger : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::CollectTrigger;

    bool HasWhatItNeeds() const override;
    void Setup(bool restart) override;
    void OnItemCollected(IT_COLLECT_G& item, Creatures_G* collector) override;

    std::optional<MissionTally> GetTally() const override;

private:
    void TakeRestAway();
};
