#pragma once

#include "Camera/Follow/FollowStep.h"

/// Where he is in the picture: beside a wall or before the eye, near or high up, he is seen whole, and so is the way before him.
class Composition {
public:
    /// Goes aside, and turns, until less of the picture shows a wall.
    void ShowMoreThanWalls(const FollowStep& step, ShotGoal& goal);
    /// How far the eye is wanted farther back and up.
    Vec3f GiveWay(const FollowStep& step, const Vec3f& target, const Vec3f& eye);

    // What is wrong with a shot, after its eye and target were damped.

    static void KeepOutOfHim(const FollowStep& step, CameraShot& shot);
    void        Rise(const FollowStep& step, CameraShot& shot);
    static void KeepAboveWater(const FollowStep& step, CameraShot& shot);
    void        KeepInPicture(const FollowStep& step, CameraShot& shot);
    static void KeepLensOut(const FollowStep& step, CameraShot& shot, bool ofSmall);  ///< things that fade before the eye; else of walls

private:
    void  StandOffWall(const FollowStep& step, ShotGoal& goal, float wall);
    void  LookAwayFromWall(const FollowStep& step, ShotGoal& goal, float wall);
    float StepTilt(const FollowStep& step, float wanted) const;

    float GivesWay   = 0;  ///< 0 to 1: for how long he has been running towards the eye
    float StandOff   = 0;  ///< units to the right, away from a wall beside him
    float LooksAway  = 0;  ///< radians to the left
    float RoomToGive = 1;  ///< 0 to 1: how far it can
    float Risen      = 0;  ///< units, above the eye's usual height
    float Tilt       = 0;  ///< radians, that it is turned up to keep him in the picture
};
