#pragma once

#include "Base/Maths_K.h"

class CameraEngine_K;
class Viewport_K;
struct CameraShot;
struct FollowStep;

/// What pictures are taken with: how near, far and wide it sees, its shake, and its blur. It hands each of them to the viewport.
class CameraLens {
public:
    static constexpr float UsualNear = 0.05f;
    static constexpr float LeastNear = UsualNear + 0.01f;
    static constexpr float FirstFar  = 10;

    explicit CameraLens(const CameraEngine_K& camera) : Camera(camera) {}

    void Reset();
    /// Forgets the speed's blur, and whom it sees through things.
    void Clear() const;
    void Shake(float strength);
    void StepShake(float dt);

    // Of whom it follows it changes its view softly.

    /// The distance up to which the camera zone lets it see.
    float UpdateClearDistance(float wanted, float dt, bool snap);
    /// Answers radians.
    float UpdateFov(const FollowStep& step, float wantedDegrees);
    /// As far out as the free room allows, for the depth buffer's sake.
    float UpdateNearPlane(const FollowStep& step);
    void  UpdateSpeedEffect(const FollowStep& step);

    void ApplyToCamera(const CameraShot& shot, float clearDistance, float near = UsualNear);

private:
    void         RegulateFar(float clearDistance);
    static float NearFromClearance(const Viewport_K& viewport, float radius);

    const CameraEngine_K& Camera;

    float FovDeg              = 95;
    float Far                 = FirstFar;
    float ClearDistanceSmooth = -1;  ///< -1: not known yet
    float Clearance           = 0;   ///< free room around the eye
    float ClearanceTimer      = 0;   ///< seconds since that was felt
    float ShakeTime           = -1;  ///< seconds left; -1: none
    float ShakeStrength       = 1;
    float SpeedEffect         = 0;
};
