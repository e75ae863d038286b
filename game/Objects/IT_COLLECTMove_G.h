#pragma once

#include "Movers/ObjectMove_K.h"

class Creatures_G;
class IT_COLLECT_G;

/// Turns, pulses, blinks, pops and draws a collectable. It meets nothing on its way, and stands still far from the camera.
class IT_COLLECTMove_G : public ObjectMove_K {
public:
    void Init() override;
    void Reset() override;
    void Update(float dt) override { UpdateMotion(dt); }

    void UpdateMotion(float dt);
    /// Turn, pulse and fade-in.
    void IdleStep(float dt);
    /// The idle animation from its start.
    void Restart(bool noFade);

    /// Null: one that was on its way is back home at once.
    void         SetAttractor(Creatures_G* creature);
    Creatures_G* GetAttractor() const;
    void         StartPop(float duration, const Vec3f& start);
    /// Fades and comes back: "not now".
    void Blink();

    bool IsFar() const { return Far; }

private:
    IT_COLLECT_G* GetCollectable() const;
    bool          IsFarFromCamera() const;
    bool          IsRightBeforeLensOfScene() const;
    void          StepAttraction(float dt);
    void          StepBlink(float dt);
    void          StepPop(IT_COLLECT_G& owner, float dt);
    void          PutAt(const Vec3f& position);
    void          SetAlpha(float alpha);

    bool  Far    = true;
    float Time   = 0;  ///< of the idle animation
    float FadeIn = 0;  ///< seconds of it so far
    float Scale  = 1;  ///< without the pulse

    HandleTo<Creatures_G> Attractor;
    Vec3f                 AttractionVelocity;

    Vec3f PopStart;
    float PopDuration = 0;
    float PopTimeLeft = -1;  ///< 0 or less: no pop

    bool  Blinks    = false;
    float BlinkTime = 0;
};

/// Of a source of energy, which moves like any plain object.
class IT_SOURCEENERGYMove_G : public ObjectMove_K {};
