// STAND-IN
#pragma once

#include "Physics/PhysicObj_G.h"

class V_RaftMove : public PhysicObj_G {
public:
    // Told by volumes.
    void SetHold(bool on, const Vec3f& point) {}
    void SetWhirlpool(bool on, const Vec3f& centre) {}
};
