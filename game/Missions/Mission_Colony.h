#pragma once

#include "Missions/Mission_Collect.h"

/// Find the lost ones of a family: a collect mission with a page and words of its own.
class Mission_Colony : public Mission_Collect {
public:
    static constexpr MissionType OwnType = MissionType::Colony;

    bool IsColonyMission() const override { return true; }

protected:
    PageCollect* GetPage() const override;
    void         OnMissionItemCollected(CreaturesMove_G& player) override;
};
