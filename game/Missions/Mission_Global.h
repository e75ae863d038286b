#pragma once

#include "Missions/MissionTemplate_G.h"

/// Runs beside all other missions, in every level: turns and colours the markers of the mission volumes, and makes
/// bonuses work when they are picked up.
class Mission_Global : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::Global;

    void Setup(bool restart) override {}
    void Update(float dt, bool paused) override;
    bool RemoveOnPlayLevel(const MissionRecord* cause) override { return false; }
    void OnItemCollected(IT_COLLECT_G& item, Creatures_G* collector) override;
};
