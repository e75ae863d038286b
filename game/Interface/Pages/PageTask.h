#pragma once

#include "Interface/Pages/PageCollect.h"
#include "Missions/MissionTemplate_G.h"

/// How much of the present task is done: things found, places reached. The level's stars are counted below it.
class PageTask : public PageCollect {
public:
    void Update(float dt) override;
    bool IsToBeDrawn() const override;

private:
    const MissionRecord* Counted = nullptr;  ///< whose tally it shows
    MissionTally         Last;
    float                ReadingTime = 0;  ///< seconds left to read that all is done
};
