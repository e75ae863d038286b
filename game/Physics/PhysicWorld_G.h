// STAND-IN
#pragma once

#include "Base/Maths_K.h"
#include "Games/ObjectGame_K.h"

class Node_K;

class PhysicWorld_G : public ObjectGame_K {
public:
    void Update(float dt) override {}
    void AddForceSource(Node_K* owner, const Vec3f& position, const Vec3f& force, float power, float lifetime, float radius, uint32_t flags)
    {
    }
};
