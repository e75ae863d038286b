#pragma once

#include "Camera/Follow/FollowStep.h"

class ContactList_K;

/// What is in the way of the eye. Rays keep him in sight; a sphere keeps the eye out of walls.
class EyeFeelers {
public:
    /// Keeps him in sight: goes round what hides him, or leaps to where he is seen.
    Vec3f ResolveOcclusion(const FollowStep& step, Vec3f toEye, ShotGoal& goal);
    Vec3f PushEyeOutOfWalls(const FollowStep& step, const Vec3f& toEye, ShotGoal& goal);

    /// What they felt is past.
    void Forget();
    /// It was taken there.
    void PutEye(const Vec3f& eye);
    /// The eye must be placed anew.
    void AskCut() { Cut = true; }

    /// Seconds for which the stick can't turn the eye that way, since something is there.
    struct Blocks {
        float Raise = 0, Lower = 0, YawMinus = 0, YawPlus = 0;

        bool IsAny() const { return Raise > 0 || Lower > 0 || YawMinus > 0 || YawPlus > 0; }
    };
    Blocks Block;

    Vec3f ResolvedEye;  ///< where the walls left it
    Vec3f PushNormal;   ///< in which they pushed it, damped
    bool  EyePushed = false;
    bool  Touched   = false;  ///< something, in the last frame
    bool  Cut       = false;  ///< the eye must be placed anew

private:
    /// Feels along one side of the line of sight.
    struct Whisker {
        float Clear   = 0;  ///< how far out the eye may be, damped
        bool  Blocked = false;
    };

    Vec3f ResetOcclusion(const FollowStep& step, const Vec3f& toEye);
    /// True when the eye is on its way over an obstacle.
    bool  ProbeSight(const FollowStep& step, Vec3f& toEye, float elapsed);
    void  ProbeWhiskers(const FollowStep& step, Vec3f& toEye);
    void  ProbeSide(const FollowStep& step, Vec3f& toEye, const Vec3f& side, Whisker& whisker, float& yawBlock);
    Vec3f PushAside(const FollowStep& step, const Vec3f& toEye);
    Vec3f DuckUnderCeiling(const FollowStep& step, Vec3f toEye);
    Vec3f ReplaceEye(const FollowStep& step, const Vec3f& toEye, ShotGoal& goal);
    /// False when the walls leave it no rest.
    bool SettleEye(const FollowStep& step, ContactList_K& contacts);
    void FeelForWalls(const FollowStep& step, ContactList_K& contacts);

    // Seconds since each probe ran.
    float SideProbeTimer = 0;
    float LowProbeTimer  = 0;
    float WideProbeTimer = 0;

    float   OccludedTime = 0;  ///< seconds for which he wasn't seen
    Whisker SidePlus;
    Whisker SideMinus;
    float   SidePush         = 0;  ///< units a second
    float   SideFactorSmooth = 1;
    bool    KeepsSide        = false;  ///< he has come, and the player hasn't turned the view since
    Vec3f   PushDir;                   ///< in which the walls pushed the eye
};
