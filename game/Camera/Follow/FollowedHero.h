#pragma once

#include "Camera/Follow/FollowStep.h"

#include <optional>

/// Whom the camera follows: what he does, how it wants to see him then, and the point that it looks at.
class FollowedHero {
public:
    /// False when a chase's camera must follow him.
    bool  BuildTargetFrame(FollowStep& step);
    Vec3f UpdatePivot(const FollowStep& step);
    /// Neither lower than he may be seen from, nor right above him.
    Vec3f ClampPitch(const Vec3f& offset) const;

    static constexpr float LongAgo = 100;

    float SinceSteered = LongAgo;  ///< seconds since the player last sent him anywhere
    float SinceFight   = LongAgo;  ///< likewise, since anybody near attacked him
    bool  ShowsScent   = false;    ///< he has sniffed, and neither moved since nor asked for the view ahead

private:
    void  LookOnFromPerch(FollowStep& step);
    void  ShowWhomHeFights(FollowStep& step);
    void  LookOnFromLanding(FollowStep& step);
    void  MeasureCharacter(FollowStep& step);
    void  MeasureJump(FollowStep& step);
    Vec3f UpdatePivotLift(const FollowStep& step);

    Vec3f LastFollowedPos;
    Vec3f OwnView;       ///< the player's, level: before it was turned to who charges
    float JumpRefY = 0;  ///< of the ground that he left
    Vec3f PivotLift;
    Vec3f Pivot;
    float PivotHeightAcc = 0;
    float MinPitch       = 0;  ///< radians: the eye goes no lower
    /// It turns to where the perch leads on, shows that, and then the player has turned it himself.
    enum class OnPerch { Turns, ShowsWay, IsHis } PerchView = OnPerch::Turns;

    /// A spring has thrown him, and he has done nothing since.
    struct ThrownTo {
        float                Since = 0;  ///< seconds on his feet
        std::optional<Vec3f> Ahead{};    ///< level: where his way leads on
    };
    std::optional<ThrownTo> Landing;
};
