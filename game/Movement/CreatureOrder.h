#pragma once

#include "Base/Maths_K.h"
#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"

#include <cstdint>

class Node_K;

enum class OrderType : int32_t {
    None = -1,
    GotoAbsPos,
    GotoRelDir,
    GotoNode,
    WaitFor,
    Say,
    Restart,
    AvoidNode,
    FollowSpline,
    FolloSplineConstraint,
    GoRound,
    GoLine,
    GoSquare,
    DontMove,
    DoNothing,
    StayAttack,
    Chase,
    ChaseOnSpline,
    Hide,
    Thief,
    RaceRaft,
    WanderingSpline,
    ThrowingGuard,
    RespawnOnSpline,
    Tapette,
    Count
};

/// One entry of a creature's queue of orders. Its handler may write into it while it runs.
struct CreatureOrder {
    OrderType        Type = OrderType::None;
    Name_K           Name = 0;    ///< of a node or spline
    Vec3f            Position{};  ///< to go to; the direction of GotoRelDir
    float            Speed  = 0;  ///< share of full speed; the seconds of WaitFor
    float            Radius = 0;  ///< within it the creature has arrived; how far it strays from a spline
    float            Size   = 0;  ///< of its round, line or square; of the group that flees together
    HandleTo<Node_K> Node{};      ///< instead of the name

    static constexpr float NeverArrives = -10;  ///< as a radius

    float GetPace() const { return K_MaxFloat(Speed, 0.1f); }  ///< nobody is told to go slower
    /// At the end of a spline, for one who steers for a point so far ahead.
    static float GetEndRadius(float lookAhead) { return K_Clamp(lookAhead / 2, 0.1f, 1); }
};
