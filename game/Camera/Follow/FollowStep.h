#pragma once

#include "Camera/CameraTargetFrame.h"

#include <vector>

class Composition;
class EyeArm;
class EyeFeelers;
class EyeOrbit;
class FollowedHero;
class SeadZone_K;
class Viewport_K;
struct CameraShot;
struct CollisionHit_K;

/// Where eye and target are to go, and how.
struct ShotGoal {
    Vec3f Eye{};
    Vec3f Target{};
    bool  Cuts    = false;  ///< to his other side
    bool  Leaps   = false;  ///< to where it sees him; he stays where he is in the picture
    bool  Hurries = false;  ///< since a wall pushes it
};

/// What all parts of the follow camera work with in one frame.
struct FollowStep {
    SeadZone_K&       Zone;
    const Viewport_K& Viewport;
    float             Dt;
    bool              Reset;  ///< damped values take their targets at once

    // To be read: each part changes only itself. Whose turn is yet to come is as the last frame has left him.
    const CameraShot&   Shot;
    const FollowedHero& Hero;
    const EyeOrbit&     Orbit;
    const EyeFeelers&   Feelers;
    const EyeArm&       Arm;
    const Composition&  Picture;

    CameraTargetFrame    Frame{};
    Vec3f                Centre{};   ///< that the eye circles: offsets count from here
    std::vector<Node_K*> Entered{};  ///< small things that the eye may be in: no query finds them

    /// Several players run for the same things.
    static bool IsMatch();
    /// Very wide for its height: one of two above each other.
    bool HasLowPicture() const;
    /// Radians from the picture's middle, up to which he is seen whole.
    float GetPictureEdge() const;

    /// True when something is between him and an offset.
    bool ProbeSightFromCentre(const Vec3f& offset) const;
    /// True when an eye there would touch something.
    bool ProbeEyeSphere(const Vec3f& offset) const;
    /// Small, and no thicker than a bale or a trunk. All else stays whole: the eye goes round it, and it bars the picture like a wall.
    bool MayFade(const Node_K& thing) const;
    /// True when something is in the way that doesn't fade.
    bool HitsWall(const Segment& way, CollisionHit_K& hit) const;
};
