#pragma once

#include "Movers/ObjectsMove_K.h"

/// Small things that bounce, and come to rest on floors.
class ObjectsBounce_K : public ObjectsMove_K {
public:
    void Init() override;
    bool RespondToHit(const CollisionHit_K& hit, BodySweep& sweep, float dt, int item) override;
};
