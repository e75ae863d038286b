// STAND-IN
#pragma once

#include "Missions/MissionTemplate_G.h"

class Mission_CookingCake : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::CookingCake;
};
