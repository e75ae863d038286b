#pragma once

#include "Camera/CameraPad.h"

class Creatures_G;
class Node_K;
class ObjectMove_K;
class Player_G;

/// Whom a camera follows. Only a player's own camera knows the creature.
struct CameraSubject {
    ObjectMove_K* Mover = nullptr;
    Node_K*       Node  = nullptr;
    Creatures_G*  Agent = nullptr;
};

/// What the follow camera knows of its character in one frame, and how it wants to see him in what he does.
/// Factors of length count in sizes of the character; dampings are factors of DampFloat.
struct CameraTargetFrame : CameraSubject {
    static constexpr float Airborne  = 0.01f;  ///< a jump height above it counts
    static constexpr float WideFov   = 110;    ///< degrees
    static constexpr float WidestFov = 125;    ///< of an eye that is near, in a low picture

    // ---- Where he is -----------------------------------------------------------------------------------------------

    Vec3f         Position;
    Vec3f         Forward;
    Vec3f         Velocity;
    float         Size         = 1;
    float         HalfSize     = 0.5f;
    float         GroundHeight = 0;  ///< above the ground below him
    float         JumpHeight   = 0;  ///< above the ground that he left: the camera doesn't go up with it, nor down into water
    float         FallHeight   = 0;  ///< above what he will come down on, when a spring has thrown him straight up
    CameraPadLook Stick;
    bool          WasPutElsewhere = false;

    // ---- What he does ----------------------------------------------------------------------------------------------

    bool Tall             = false;
    bool OnWall           = false;
    bool OnRope           = false;
    bool RopeTurn         = false;
    bool OnRaft           = false;
    bool OnBall           = false;
    bool OnPole           = false;
    bool OnBeam           = false;
    bool OnPointJump      = false;
    bool OnBumpers        = false;
    bool IsThrown         = false;  ///< to a place: he can't steer
    bool Gliding          = false;
    bool Grabbing         = false;  ///< hangs at a ledge or climbs onto it
    bool Dashing          = false;
    bool Landing          = false;
    bool InFight          = false;
    bool InPlatformVolume = false;
    bool InBehindVolume   = false;
    bool HasGoal          = false;  ///< he runs to something that moves on: it stays in the picture, whichever way he goes

    // ---- The point looked at ---------------------------------------------------------------------------------------

    bool  UseHeadBone        = false;
    float LiftUp             = 1;
    float LiftForward        = 0.33f;
    float LiftDamping        = 1.05f;
    float PivotHeightDamping = 1.5f;
    float PivotRiseSpeed     = 5;     ///< units a second
    float CentreHeightFactor = 0.5f;  ///< the eye circles a point that much above it

    // ---- The eye ---------------------------------------------------------------------------------------------------

    float DistanceFactor    = 2.5f;
    float RadiusFactor      = 0.6f;  ///< of the room that it keeps free around itself
    float MinDistanceFactor = 0.1f;  ///< of the wanted distance
    float FloorHeightFactor = 0.5f;  ///< of the wanted distance: how high it must be when it is right above him
    float PitchAngle        = 0;     ///< radians; below 0 it looks down on him
    float EyeDamping        = 10;
    float FovDeg            = 95;
    float SpeedEffect       = 0;  ///< 0 to 1

    // ---- What turns it around him ----------------------------------------------------------------------------------

    float OrbitSpeed    = 15;
    float OrbitDamping  = 2;
    float SwingFactor   = 1;  ///< his motion drags it behind him
    float SideFactor    = 1;  ///< walls push it aside
    float LookDirFactor = 1;
    Vec3f LookDir;           ///< from him to where it should be; zero: anywhere
    float LookDirSpeed = 0;  ///< units a second

    /// Not in a state with a view of its own, or with nothing solid near; nor a cook.
    bool  IsOnFoot() const { return !Tall && !OnRope && !OnBeam && !OnPole && !OnWall; }
    float GetDistance() const { return DistanceFactor * Size; }
    float GetMinDistance() const { return GetDistance() * MinDistanceFactor; }
    float GetRadius() const { return RadiusFactor * Size; }
    Vec3f GetBasePoint() const { return Position + K_UpAxis * (Size / 2); }
    /// None, when he is nobody's.
    const Player_G* GetPlayer() const;
    /// Where he is sent: level, of length 1, or 0.
    Vec3f GetWish() const;
    /// Beside him: then it fades, rather than that the eye goes round it.
    bool IsSmall(const Node_K& thing) const;
    /// The root of his skeleton, or his hips while an animation lifts him over a ledge.
    Vec3f GetAnchorPosition() const;
};
