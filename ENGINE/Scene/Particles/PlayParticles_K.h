#pragma once

#include "Kernel/Manipulator_K.h"
#include "Scene/Node_K.h"

/// Plays the particle effect of one node.
class PlayParticles_K : public Manipulator_K {
public:
    void Init() override;
    bool MarkUsed() override;
    void Reset() override;

    virtual void SetNode(HandleTo<Node_K> node) { Node = node; }
    /// Kept only when the node shows a spline.
    void SetSpline(HandleTo<Node_K> node);

    virtual void Restart() { Resume(); }
    /// No new particles; the others live on.
    virtual void StopEmitting() { Emitting = false; }
    /// Goes on, and the node is in its world again.
    virtual void Resume();
    bool         IsEmitting() const { return Emitting; }

    // Of one emitter.
    virtual float GetDuration(int emitter) const { return 0; }
    virtual float GetAge(int emitter) const { return 0; }
    /// From now on its particles have this colour, 0 to 255.
    virtual void SetColour(const Vec3f& colour, int emitter) {}

protected:
    HandleTo<Node_K> Node;
    HandleTo<Node_K> Spline;
    bool             Emitting = false;
};
