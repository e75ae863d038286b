#pragma once

#include "Movement/CreatureStates_G.h"

/// Moves allies, enemies and players. Of these, players pick up what they touch.
class FriendsMove_G : public CreatureStates_G {
public:
    void OnCollectShape(SeadZone_K& zone, const Vec4f& sphere) override;
};
