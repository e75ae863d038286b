#pragma once

#include "Missions/MissionTemplate_G.h"

/// Has no goal of its own: it places the players and starts the missions that its volume names.
class Mission_MiniGame : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::MiniGame;
};
