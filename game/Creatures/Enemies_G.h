// STAND-IN
#pragma once

#include "Creatures/Friends_G.h"

/// What one kind of blow does to an enemy.
struct EnemyWeakness {
    float Damage      = 0;      ///< share of its life; below 0: it doesn't feel it
    bool  Ejects      = false;  ///< it is thrown, in a jump of these measures
    float EjectHeight = 0, EjectLength = 0, EjectSpeed = 0;
};

class Enemies_G : public Friends_G {
public:
    bool IsEnemy() const override { return true; }
    void OnDeath() {}
    bool HasWrath() const { return false; }

    EnemyWeakness Stick, Punch;
    float         BombDamage       = 0;
    Name_K        EjectEffect      = 0;
    float         DazedTime        = 0;
    bool          IsHurtWhileDazed = false;  ///< "DAZED_IMPACT"
    bool          ChargeAttack     = false;
    bool          OpensAirlocks    = false;  ///< "OPEN_SAS"
    Vec3f         LastHitPosition;
};
