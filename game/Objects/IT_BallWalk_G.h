#pragma once

#include "Agents/MovingAgent_K.h"
#include "Vocabulary/InstanceList.h"

class IT_BallWalkMove_G;

/// A large ball that a player jumps onto and rolls by walking. When the only player gets off it bursts, and comes back
/// where it began.
class IT_BallWalk_G : public AgentClassOf<IT_BallWalk_G, MovingAgent_K> {
public:
    IT_BallWalk_G();
    ~IT_BallWalk_G() override { All.Remove(*this); }

    void Init() override;
    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    IT_BallWalkMove_G* GetBallMove() const;

    /// For feet at that place, if they are no farther than that from above its middle.
    bool CanMount(const Vec3f& position, float reach) const;
    void Explode();
    void ShowHint(bool shown);

    static const InstanceList<IT_BallWalk_G>& GetAll() { return All; }

    int                           RunRespawn(int code, BehaviorEntry& entry);
    static constexpr BehaviorList OwnBehaviors{ &K_Behavior<&IT_BallWalk_G::RunRespawn> };

private:
    void SetPresent(bool present);
    void TryRespawn();
    bool IsPlaceFree() const;

    static inline InstanceList<IT_BallWalk_G> All;

    bool HasExploded = false;
};
