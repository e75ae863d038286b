#pragma once

#include "Scene/Particles/PlayParticles_K.h"
#include "Scene/Particles/SprayEmitter.h"

class Particles_K;

/// Runs every emitter of a node's effect once a frame. When all have ended and no particle lives, the node leaves its
/// world until the effect is started again.
class SuperSpray_K : public PlayParticles_K {
public:
    void Reset() override;
    void Update(float dt) override;

    /// The node must show particles.
    void SetNode(HandleTo<Node_K> node) override;
    void Restart() override;
    void StopEmitting() override;
    void Resume() override;

    float GetDuration(int emitter) const override { return IsEmitter(emitter) ? Emitters[emitter].Duration : 0; }
    float GetAge(int emitter) const override { return IsEmitter(emitter) ? Emitters[emitter].Age : 0; }
    void  SetColour(const Vec3f& colour, int emitter) override;

private:
    bool IsEmitter(int emitter) const { return emitter >= 0 && emitter < Emitters.GetCount(); }
    /// The effect that the node shows now, with an emitter running for each of its own; null when there is none.
    const Particles_K* Bind();

    HandleTo<ParticlesData_K> Data;  ///< for which the emitters run
    DynArray_K<SprayEmitter>  Emitters;
};
