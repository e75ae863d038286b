#pragma once

#include "Missions/MissionTemplate_G.h"

#include <array>

/// A game of several players against each other, which ends with a ranking.
class Mission_MultiTemplate_G : public MissionTemplate_G {
public:
    using Ranking = std::array<int, 4>;

    virtual Ranking GetRanking() const { return {}; }  ///< player indices, the best first
    virtual Ranking GetSecondRanking() const { return {}; }
    virtual bool    HasSecondRanking() const { return false; }

    MenuMode       GetResultMenu() const override { return MenuMode::MiniGameSuccess; }
    MissionRecord* GetScoredRecord() const override { return GetRecord(); }
    bool           SkipsStartTutorials() const override { return true; }
    bool           UsesMultiplayerResult() const override { return true; }
};
