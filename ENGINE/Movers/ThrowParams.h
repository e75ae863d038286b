#pragma once

#include "Base/Maths_K.h"
#include "Kernel/Handle_K.h"

class ObjectMove_K;

/// How something is thrown, or made to fly out of a group of objects.
struct ThrowParams {
    float Gravity      = -9.8f;
    float GroundBounce = 0.8f;  ///< share of the speed that a floor leaves; 0: it stops there
    float FlightTime   = -1;    ///< seconds; below 0: until it lands
    float Yaw          = 0;     ///< radians, of an item of a group
    float Speed        = 5;
    float SecondSpeed  = 5;            ///< for games that throw in two ways
    float Pitch        = -1.3962634f;  ///< radians about the thrower's side axis; below 0: upwards
    float SecondPitch  = -1.3962634f;
    float WallBounce   = 1.1f;
    float StopSpeed    = 2;   ///< a floor stops whatever leaves it slower
    int   Bone         = -1;  ///< of the thrower, where an item appears; -1: at the position
    Vec3f Position;           ///< where an item appears without a bone
    float Scale = 1;
    Vec3f Velocity;  ///< what a mover flies with; carriers fill it from speed and pitch

    HandleTo<ObjectMove_K> Thrower;
    HandleTo<ObjectMove_K> Target;  ///< its agent hears when it's hit
};
