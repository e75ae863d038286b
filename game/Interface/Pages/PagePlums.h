#pragma once

#include "Interface/Pages/PageCollect.h"
#include "Missions/MissionTemplate_G.h"

/// How many of the level's golden plums he has, from the first one on.
class PagePlums : public PageCollect {
public:
    static MissionTally Count();

    void Update(float dt) override;
    bool IsToBeDrawn() const override { return Last.Done > 0 && PageCollect::IsToBeDrawn(); }

private:
    MissionTally Last;
};
