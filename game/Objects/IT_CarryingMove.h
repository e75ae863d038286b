#pragma once

#include "Movers/ObjectThrow_K.h"
#include "Objects/SoftGlow.h"

class IT_Carrying;

/// Flies a carriable and notices where it comes to rest or sinks; lets it glow while it lies, fades it in, and counts a bomb down.
class IT_CarryingMove : public ObjectThrow_K {
public:
    void Init() override;
    void Reset() override;
    void Update(float dt) override;

    bool  OnCollisionHit(const CollisionHit_K& hit, const Vec3f& position, int item = 0) override;
    float GetGroundProbeHeight() const override;
    void  SetGroundHeight(float y) override { Life.Surface = y; }
    void  OnNoGround() override { Life.Surface = {}; }
    void  SetGroundOffset(float height) override { Life.Depth = height; }

    void BeginFlight();
    /// Of this flight. Not if it hits something before.
    void RestAfter(float seconds) { Life.CaughtAfter = seconds; }
    /// One that burns already goes on burning.
    void LightFuse();
    bool IsFuseBurning() const { return Life.FuseTime > 0; }
    void Vanish();
    void FadeIn();

private:
    void BurnFuse(IT_Carrying& agent, float dt);
    void StepFade(IT_Carrying& agent, float dt);
    void WatchRest(IT_Carrying& agent, float dt);
    bool LiesOnWhatSwallowsIt() const;
    bool LiesInDeepWater() const;
    void SetAlpha(float alpha);

    struct {
        bool                 IsInFlight = false;
        float                FlightTime = 0, RestTime = 0;
        std::optional<float> CaughtAfter;          ///< seconds of its flight
        float                FuseTime = 0;         ///< seconds left; 0: it doesn't burn
        std::optional<float> Fade;                 ///< 1 to 0 while it appears
        std::optional<float> Surface;              ///< height of the water that it is over or in
        float                Depth       = 0;      ///< below that
        bool                 IsWaterDeep = false;  ///< it throws creatures out
        bool                 HasSplashed = false;  ///< since it came to this water
    } Life;

    Vec3f    LastPosition;
    SoftGlow Glow;
};
