#pragma once

#include "Scene/Particles/ParticlesData_K.h"

#include <optional>

class ParticleBlock_K;
class Node_K;
struct ParticleElement_K;
struct ParticleEmitterDef;

/// Runs one emitter of an effect: gives birth to particles, moves them, and sorts them into groups for drawing.
class SprayEmitter {
public:
    /// From the beginning. With the burst, when it has one, or with nothing owed.
    void Start(const ParticleEmitterDef& def, bool withBurst);
    /// One step. True while particles live.
    bool Update(float dt, const ParticleEmitterDef& def, ParticleEmitterState& state, const Node_K& node,
                std::span<const ParticlesData_K::Plane> planes);

    float                Credit    = 0;  ///< particles owed
    float                Age       = 0;  ///< seconds
    float                Duration  = 0;
    bool                 Stopped   = false;
    int                  LiveCount = 0;
    std::optional<Vec3f> Colour;  ///< instead of the effect's own

private:
    void Emit(float dt, const ParticleEmitterDef& def, const ParticleEmitterState& state, const Node_K& node);
    void MoveParticles(float dt, const ParticleEmitterDef& def, ParticleEmitterState& state, ParticleBlock_K& block, const Node_K& node,
                       std::span<const ParticlesData_K::Plane> planes);
};
