#pragma once

#include "Missions/MissionTemplate_G.h"

/// A mark that the player has been somewhere. Its volume wins it by itself; as a mission it leaves him where he stands.
class Mission_Check : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::Check;

    void Setup(bool restart) override {}
};
