#pragma once

#include "Scene/Cameras/CameraCapture.h"
#include "Scene/Cameras/CameraEngine_K.h"

/// Follows a mover through the camera zones of its world, softly.
class CameraEngineZone_K : public CameraEngine_K {
public:
    void Init() override;
    void Reset() override;
    void Update(float dt) override;
    void OnMessage(int message, float value) override;

private:
    void FollowNobody(World_K& world, Node_K& node, Camera_K& camera);
    bool FollowMover(World_K& world, Node_K& node, Camera_K& camera, LodMove_K& mover, float dt);
    void TakeKeyWishes(World_K& world, LodMove_K& mover);

    Vec3f         SmoothTarget;           ///< the point looked at; zero: the next one is taken at once
    Vec3f         SmoothLook{ 0, 1, 1 };  ///< of that point from whom it follows
    Vec3f         SmoothExtra;            ///< of the camera, as its mover wishes
    bool          BlendsIn    = false;    ///< softly to another place, after the mover asked for other keys
    float         BlendTime   = 0;        ///< seconds
    float         BlendSpeed  = 8;
    bool          FirstUpdate = true;
    CameraCapture Capture;
};
