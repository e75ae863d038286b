#pragma once

#include "Camera/Follow/FollowStep.h"

class EyeFeelers;

/// Where something solid is in the way, the eye goes on an arm. It steps aside until it has room, and goes on looking where it is
/// wanted to; where it would lose him from the picture it comes nearer instead.
class EyeArm {
public:
    /// Takes the eye from the feelers, or gives it back.
    void     UpdateArm(const FollowStep& step, EyeFeelers& feelers);
    ShotGoal StretchArm(const FollowStep& step);
    /// Whoever runs on goes by what he sees: from then on that is where he has turned the eye.
    Vec3f KeepView(const FollowStep& step, const Vec3f& toEye);
    /// The view looks past him, since the eye is so near.
    Vec3f GetArmTarget(const FollowStep& step, const Vec3f& pivot, const Vec3f& eye) const;
    /// 0 to 1: how much shorter it is than it wants to be.
    float GetBend(const CameraTargetFrame& frame) const;

    bool  IsOn  = false;
    float Aside = 0;  ///< radians from where the view wants it
    float Shows = 0;  ///< 0 to 1: it shows him a way, and him nearer to the middle

private:
    /// How far it must turn to each side until it has room there.
    struct Sides {
        float Left, Right;
    };

    void  ShowWay(const FollowStep& step);
    Vec3f StepAside(const FollowStep& step, const Vec3f& root, const Vec3f& way, bool isLow, bool& cuts);
    Vec3f StepWithinPicture(const FollowStep& step, const Vec3f& way, float goal, const Sides& sides, float turned);
    void  TurnOffWall(const Sides& sides, float turned);
    float ChooseSide(float left, float right) const;
    Sides FindRoom(const FollowStep& step, const Vec3f& root, const Vec3f& way, bool isLow);

    float Length     = 0;
    float View       = 0;  ///< like Aside, to where it looks
    float Slides     = 0;  ///< 0 to 1: it may come near instead of going far aside
    float HiddenTime = 0;  ///< seconds
    Vec3f Turned;          ///< where the eye was wanted in the last step
};
