#pragma once

#include "Camera/Follow/FollowStep.h"
#include "Scene/Cameras/Camera_K.h"

class LodMove_K;
class PlayerMove_G;

/// What stands between the eye and whom it follows: small things let the eye in, or fade.
class SeeThrough {
public:
    /// Takes what the eye may be in out of all queries, until he is shown.
    void EnterSmallThings(FollowStep& step);
    /// Tells the camera whom it must not lose from sight.
    void ShowSubject(const FollowStep& step, const LodMove_K* him);

private:
    void FadeWhatHides(const FollowStep& step, const PlayerMove_G* player, const Vec4f& sought);

    bool                                      IsInThings = false;  ///< it may look through bales and the like
    float                                     SoughtAt   = 0;      ///< so high he was looked for last
    float                                     Hidden     = 0;      ///< 0 to 1: by what doesn't fade
    decltype(Camera_K::WatchedSubject::Faded) Faded;               ///< small things before him
};
