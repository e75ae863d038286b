// STAND-IN
#pragma once

#include "Base/Maths_K.h"
#include "Games/ObjectGame_K.h"

class Node_K;

namespace ForceFlag {
inline constexpr uint32_t OfTheGame    = 0x8;
inline constexpr uint32_t SparesThrown = 0x80;
}  // namespace ForceFlag

class PhysicWorld_G : public ObjectGame_K {
public:
    void Update(float dt) override {}
    void AddForceSource(Node_K* owner, const Vec3f& position, const Vec3f& force, float power, float lifetime, float radius, uint32_t flags)
    {
    }
};
