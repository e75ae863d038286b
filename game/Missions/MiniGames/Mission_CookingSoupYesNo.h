// STAND-IN
#pragma once

#include "Missions/MissionTemplate_G.h"

class Mission_CookingSoupYesNo : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::CookingSoupYesNo;
};
