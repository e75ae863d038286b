#pragma once

#include "Camera/Follow/FollowStep.h"

#include <optional>

/// Turns the eye around whom it follows: by the player's hand, to what a state wants to show, and behind him as he runs. What turns
/// it by itself waits while the player does, and a second longer.
class EyeOrbit {
public:
    /// From that side of him.
    void Begin(const CameraTargetFrame& frame, const Vec3f& direction);
    /// Where the eye wants to be, from its centre. Each step slides it on from where the last one left it.
    Vec3f Turn(const FollowStep& step);
    /// Where it may be: the next frame begins there.
    void Keep(const CameraTargetFrame& frame, const Vec3f& toEye);

    /// Goes round him, to the nearest side from which no small thing stands before him, and the light falls on his face, who looks
    /// back. Answers where the eye will be. What he has made is seen beside him, if it can be.
    Vec3f GoWhereHeIsSeenWhole(const CameraSubject& subject, const Vec3f& eye, const std::optional<Vec3f>& work);

    /// By the camera's stick or the mouse, and a little after.
    bool IsTurnedByHand() const;
    /// By the player's hand, or by what he asked for.
    bool IsSteered(const CameraTargetFrame& frame) const;
    bool IsSentBehindHim() const { return RecentreTime > 0; }
    /// Where it will look then, if he has asked for that.
    std::optional<Vec3f> GetComingView() const { return IsSentBehindHim() && IsAsked ? std::optional(RecentreFwd) : std::nullopt; }

    /// While it turns by itself, in a match, to what he is to run for next: where it will look.
    std::optional<Vec3f> GetViewOfFind() const { return ShowsFind ? std::optional(RecentreFwd) : std::nullopt; }

    static Vec3f InitialOffset(const CameraTargetFrame& frame, const Vec3f& direction);
    static Vec3f KeepMinimumLift(const CameraTargetFrame& frame, Vec3f toEye);

    Vec3f ToEye;  ///< from the centre
    float YawSpeed    = 0;
    float RestPitch   = 0;  ///< radians: that of the eye, as the player left it
    float PerchedTime = 0;  ///< seconds for which it has looked down on him, over a roof or the like, and couldn't come down

    bool ShowsWay   = false;  ///< it was pulled to a look direction, and neither has he gone since, nor has the player turned it
    bool LooksAhead = false;  ///< likewise, but sent to where he looked

    bool WhiskersPushAside    = true;  ///< what they feel pushes the eye aside; else it draws the eye in
    bool WhiskersHaveStrength = true;  ///< for that

private:
    Vec3f ApplyStickOrbit(const FollowStep& step, Vec3f toEye);
    void  ReadStick(const FollowStep& step);
    void  AddMouseAndSensitivity(const FollowStep& step);
    void  UpdateStickHold(const FollowStep& step);
    Vec3f ApplyLookDirPull(const FollowStep& step, const Vec3f& toEye);
    Vec3f ApplySwing(const FollowStep& step, const Vec3f& toEye);
    Vec3f GetOwnMotion(const FollowStep& step, const Vec3f& toEye);
    float FollowBend(const FollowStep& step, const Vec3f& toEye);
    bool  RunsBlindly(const FollowStep& step, const Vec3f& toEye);
    float GetRecentrePace(const FollowStep& step, const Vec3f& toEye) const;
    void  FollowArrow(const FollowStep& step, const Vec3f& toEye);
    /// While the eye is being sent behind him: the motion that drags it there, in place of his own.
    std::optional<Vec3f> Recentre(const FollowStep& step, const Vec3f& toEye, const Quat& tilt);
    Vec3f                LevelOut(const FollowStep& step, const Vec3f& toEye);
    Vec3f                KeepDistance(const FollowStep& step, Vec3f toEye);

    float PitchSpeed = 0;
    float SwingWaits = 0;  ///< seconds
    float HandWaits  = 0;  ///< likewise, but a jump doesn't touch it

    bool  SwingEnable   = true;  ///< also the pull of the look direction
    float SwingFactor   = 1;
    float LookDirWeight = 1;
    float Cornered      = 0;      ///< 0 to 1: how near the wall is that bars the view ahead, damped
    float Slides        = 0;      ///< seconds for which a wall has led him aside from where he steers
    float Bend          = 0;      ///< radians that his way turns over the eye's distance, damped
    bool  WasShown      = false;  ///< it was pulled to a look direction, and he hasn't gone since
    bool  PitchSwingOn  = true;
    bool  IsLevelled    = false;  ///< it goes to its rest also while he stands

    float RecentreTime = 0;  ///< seconds left
    Vec3f RecentreFwd;
    Vec3f Faced;                 ///< where he looked in the last step
    float FacesAnew    = 0;      ///< seconds for which he may still turn on, after it was sent behind him
    float RecentreSide = 1;      ///< by which it goes round him: 1 or -1, to the left or to the right
    bool  IsAsked      = false;  ///< he has asked to be seen from behind
    float RunsAtEye    = 0;      ///< seconds

    std::optional<Vec3f> Find;               ///< where his arrow led in the last step, in a match
    float                FindWaits = 0;      ///< seconds for which he may still be turned to it
    bool                 ShowsFind = false;  ///< it is being sent behind him for that

    Vec3f Wish;                 ///< where the stick led in the last step
    bool  GoesBackOut = false;  ///< an eye that came nearer does
    bool  TooFar      = false;
};
