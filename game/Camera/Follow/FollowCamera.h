#pragma once

#include "Camera/CameraShot.h"
#include "Camera/ChaseCamera.h"
#include "Camera/Follow/Composition.h"
#include "Camera/Follow/EyeArm.h"
#include "Camera/Follow/EyeFeelers.h"
#include "Camera/Follow/EyeOrbit.h"
#include "Camera/Follow/FollowedHero.h"
#include "Camera/Follow/SeeThrough.h"

class CameraLens;
class LodMove_K;

/// The third-person camera. Its parts take their turns, and each writes only itself; others it reads through the step, as the
/// last frame has left whoever has his turn later:
///
///     Hero.BuildTargetFrame      what he does, and how he is to be seen; or else the chase's camera follows him
///     See.EnterSmallThings       what the eye may be in is out of all queries, until he is shown
///     Hero.UpdatePivot           the point that it looks at
///
///     Arm.UpdateArm              where is the eye? On an arm, since something solid is near, or free
///     Orbit.Turn                 where does it want to be? The player turns it, and what is to be shown; he drags it behind him
///     Arm.StretchArm             and where can it be? So far as there is room;
///     Feelers.ResolveOcclusion   or free: where he is in sight,
///     Feelers.PushEyeOutOfWalls  and where it touches nothing
///
///     Picture.ShowMoreThanWalls  where would he be seen better? Beside a wall from farther aside, and with more of what is open,
///     Picture.GiveWay            and running at the eye from farther away
///     DampEyeAndTarget           the shot follows: from here on its eye and target are this frame's
///     Picture.Keep...            and he is whole, and in it
///     Lens...                    takes it
///     See.ShowSubject            and what hides him fades
class FollowCamera {
public:
    FollowCamera(CameraShot& shot, CameraLens& lens) : Shot(shot), Lens(lens), Chase(shot) {}

    void Reset() { Chase.Reset(); }
    /// His own mover is `him`, also when somebody else is followed.
    void UpdateFollow(const CameraSubject& subject, const Viewport_K& viewport, const LodMove_K* him, float dt);

    /// See EyeOrbit.
    Vec3f                GoWhereHeIsSeenWhole(const CameraSubject& subject, const std::optional<Vec3f>& work);
    bool                 IsTurnedByHand() const { return Orbit.IsTurnedByHand(); }
    std::optional<Vec3f> GetComingView() const { return IsChase ? Chase.GetComingView() : Orbit.GetComingView(); }
    std::optional<Vec3f> GetViewOfFind() const { return IsChase ? std::nullopt : Orbit.GetViewOfFind(); }

private:
    void     TakeShot(FollowStep& step);
    ShotGoal FindGoal(FollowStep& step);
    ShotGoal SolveEye(const FollowStep& step);
    void     UpdateTrail(const CameraTargetFrame& frame);
    void     DampEyeAndTarget(const FollowStep& step, const ShotGoal& goal);

    CameraShot& Shot;
    CameraLens& Lens;

    ChaseCamera  Chase;
    FollowedHero Hero;
    EyeOrbit     Orbit;
    EyeFeelers   Feelers;
    EyeArm       Arm;
    Composition  Picture;
    SeeThrough   See;

    bool                 IsChase       = false;
    bool                 HadLowPicture = false;  ///< in the last frame
    std::optional<Vec3f> Trail;                  ///< where he was, a little way back
    Vec3f                EyeTargetOffset;
    float                OffsetHaste  = 0;  ///< 0 to 1: for how long a wall has pushed the eye, which is damped less then
    float                Damping      = 10;
    float                DampingTimer = 0;  ///< seconds for which a quicker one was wanted
};
