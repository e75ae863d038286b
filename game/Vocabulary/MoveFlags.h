#pragma once

#include "Base/FlagSet.h"

#include <cstdint>

/// What happened to a creature, told to its mover by orders, states, volumes and other creatures. Not the flags of
/// the engine's mover (MoverFlag), which say how a node moves through its world.
///
/// Most last until the end of the creature's next update; Lasting names those that stay.
enum class MoveFlag : uint64_t {
    KnockedDown     = 0x4,  ///< while hiding
    BombHit         = 0x8,
    OwnBombExploded = 0x10,  ///< the one that it carries
    FirstCue        = 0x40,  ///< of its animation, for its orders
    SecondCue       = 0x80,
    ActionTouches   = 0x100,  ///< the moment at which an animation reaches its target
    DangerSide      = 0x10000,
    Engaged         = 0x20000,  ///< an enemy that has the player in reach
    Noticed         = 0x40000,  ///< an enemy that has shown that the player is in its reach
    StickHit        = 0x80000,
    ThrownHit       = 0x100000,
    ThrownToPoint   = 0x200000,  ///< the hit vector is a point to be thrown to
    PunchHit        = 0x400000,
    CaughtByChaser  = 0x800000,
    ChargeHit       = 0x1000000,
    BounceHit       = 0x2000000,
    EnemyHit        = 0x4000000,  ///< a bite or a push
    VolumeHit       = 0x8000000,
    BurningHit      = 0x10000000,
    GroundHit       = 0x20000000,  ///< hurts even those whom enemies ignore
    BallHit         = 0x40000000,
    TrapHit         = 0x80000000,  ///< hurts even a protected player

    TouchedByPlayer  = 0x1ull << 32,  ///< a wandering guard sees him at once
    IgnoresScenery   = 0x2ull << 32,  ///< meets only characters and props, and doesn't fall
    SeesPlayer       = 0x4ull << 32,  ///< fills his sight gauge
    AlmostSeesPlayer = 0x8ull << 32,  ///< is on his list of dangers
    WatchesFromPost  = 0x10ull << 32,
    BlastHit         = 0x20ull << 32,  ///< hurts like a bomb
    NoticeDelayRuns  = 0x40ull << 32,
    InFallVolume     = 0x80ull << 32,   ///< a guard doesn't watch there
    HardLandingAhead = 0x100ull << 32,  ///< the drop hurts already
    PinchHit         = 0x200ull << 32,  ///< an enemy's, of those that nobody can strike

    // Groups of them.
    AnyHit    = 0x20FFF80008,
    AnyAttack = ThrownHit | ChargeHit | BounceHit | EnemyHit,
    Lasting   = 0xFFFFFD5F00059E21,
};
