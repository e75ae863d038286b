#pragma once

#include "Creatures/Watcher.h"
#include "Movement/CreatureOrder.h"

#include <optional>

/// What one kind of blow does to an enemy.
struct EnemyWeakness {
    float Damage      = 0;      ///< share of its life; below 0: it doesn't feel it
    bool  Ejects      = false;  ///< it is thrown, in a jump of these measures
    float EjectHeight = 0, EjectLength = 0, EjectSpeed = 0;
};

/// The character of an enemy, as its define texts give it. A reset brings back these values.
struct EnemySettings {
    static constexpr float UsualGravity = 9.81f;

    // ---- What it does: left alone, once it has noticed the player, and first of all --------------------------------

    CreatureOrder MoveOrder, AttackOrder, RespawnOrder;

    // ---- Its body --------------------------------------------------------------------------------------------------

    float RunAnimSpeed  = 1;  ///< at which that animation plays as it was made
    float WalkAnimSpeed = 1;
    float MotionSpeed   = 1.4f;
    float Gravity       = UsualGravity;
    float Height        = 0.2f;
    bool  OpensAirlocks = false;

    // ---- How it finds the player -----------------------------------------------------------------------------------

    float      SeeDistance        = 3;
    bool       SeesByVolume       = false;  ///< instead: he is in the volume of its spawn point
    bool       SeesByVolumeObject = false;  ///< something that he has brought is in the volume of its spawn point
    bool       SeesInFrontOnly    = false;
    bool       SeesAsGuard        = false;  ///< its gaze fills his gauge while it wanders
    bool       RaisesAlarm        = false;
    GaugeTimes Gauge;

    // ---- Its attacks. None: it has no such attack. -----------------------------------------------------------------

    std::optional<float> NearAttackDistance, BounceAttackDistance, ThiefAttackDistance;
    std::optional<float> ThrowTime;  ///< seconds from one throw to the next
    bool                 ChargeAttack   = false;
    float                SlideDistance  = 1.3f;  ///< after a charge that missed
    float                AttackDistance = 2;     ///< squared: how far it reaches out of its hiding place

    // ---- What hurts it ---------------------------------------------------------------------------------------------

    EnemyWeakness Stick{ .Damage = 1 };
    EnemyWeakness Punch{ .Damage = 0.5f };
    float         BombDamage       = 0;
    bool          IsHurtByBalls    = false;
    bool          IsSafeFromTraps  = false;
    bool          FallsToWrath     = false;  ///< to the touch of a player who has bought that bonus
    bool          FallsAtOnce      = false;  ///< only kept
    Name_K        EjectEffect      = 0;
    float         DazedTime        = 0;  ///< seconds after a hit
    bool          IsHurtWhileDazed = false;
};
