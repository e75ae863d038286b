#pragma once

#include "Movers/LodMove_K.h"

/// Moves what drives: its course comes from elsewhere, so it neither sweeps through the world nor turns to where it goes.
class VehiculeMove_K : public LodMove_K {
public:
    void Init() override;
    void Reset() override;
    void MoveTo(const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item = 0) override;
};
