#pragma once

#include "Creatures/EnemySettings.h"
#include "Creatures/Friends_G.h"

class EnemyDummyGen;

/// A hostile creature. Its whole character is data, which the states and orders of its mover read.
/// It is made and placed by a spawn point, and goes back there when it dies or nobody sees it.
class Enemies_G : public AgentClassOf<Enemies_G, Friends_G>, public EnemySettings, public Watcher {
public:
    Enemies_G() { Kind.Set(AgentKind::Enemy); }

    void Init() override;
    void Reset() override;

    /// Its settings: those of its LOD object, then those of its node. Again each time that it is placed.
    void ReadTextOrders() override;
    void OnTextOrdersRead() override;
    /// The last step of its dying: it goes back to its spawn point.
    void OnDeath();
    void PlayDeathEffect();  ///< when it begins to vanish

    EnemyDummyGen* GetSpawnPoint() const;  ///< null while it waits in its pool

    /// It is after the hero, and can be struck.
    bool        IsAttacking() const;
    static bool IsAnyAttacking(const Vec3f& place, float within);
    bool        HasLoot() const;         ///< a thief who is off with it
    bool        LeavesHimAlone() const;  ///< a thief who lets a race pass, or gives up

    bool  IsEnemy() const override { return true; }
    bool  IsHostile() const override { return IsHurtByBalls; }
    bool  HasWrath() const { return FallsToWrath; }
    float GetRunSpeedScale() const override { return RunAnimSpeed; }
    float GetWalkSpeedScale() const override { return WalkAnimSpeed; }
    float GetMotionScale() const override { return MotionSpeed; }
    float GetTuningValue() const override { return Gravity; }
    float GetJumpHeight() const override { return Height; }

    void SetGravity(float gravity) { Gravity = gravity; }
    void UpdateGravity();  ///< the usual one, unless it ignores the scenery

    GaugeTimes GetGaugeOverrides() const override { return Gauge; }
    Handle_K   GetWatchIcon() const override { return GetGeneratorMarker(0); }
    /// One of the pictures of its spawn point's volume; null for none.
    Handle_K GetGeneratorMarker(int index) const;

    /// What it throws next flies to where the player is now.
    void TakeAim();
    /// Requested by the states that throw or grab: acts at the key of their animation.
    int EnemyBehavior(int code, BehaviorEntry& entry);

    Vec3f LastHitPosition;  ///< where its reward will lie; its spawn point's place until it is hit

private:
    void ResetSettings() { static_cast<EnemySettings&>(*this) = {}; }
    void ThrowAtPlayer(const Vec3f& from);

    std::optional<Vec3f> Aim;  ///< where he was when it last took aim; none: it throws at where he is
};

/// Of a throw that covers the ground at that speed, against a drag in proportion to the velocity.
/// None when the target lies straight above or below, or out of reach.
std::optional<Vec3f> ComputeBallisticVelocity(const Vec3f& from, const Vec3f& to, float gravity, float drag, float speed);
