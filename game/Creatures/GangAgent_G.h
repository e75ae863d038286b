#pragma once

#include "Creatures/LightVolAnimatedAgent_K.h"
#include "Vocabulary/InstanceList.h"
#include "Vocabulary/Messages.h"

class MissionVolumeAgent_G;

/// A bystander: plays one idle animation after another, and excited ones while the mission that it hangs under runs.
/// A player's mover keeps him away from its body. Who strikes at him, or near him, is looked at.
class GangAgent_G : public AgentClassOf<GangAgent_G, LightVolAnimatedAgent_K> {
public:
    GangAgent_G() { Kind.Set(AgentKind::Repulses); }
    ~GangAgent_G() override { All.Remove(*this); }

    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;

    static const InstanceList<GangAgent_G>& GetAll() { return All; }

    /// Those whom the ball touches, or nearly, turn to who stands there, and then go on as before.
    static void StartleAround(const Vec3f& centre, float radius, const Vec3f& culprit);

    int                           RunIdling(int code, BehaviorEntry& entry);
    static constexpr BehaviorList OwnBehaviors{ &K_Behavior<&GangAgent_G::RunIdling> };

private:
    void BeginIdling();
    void PlayNextAnim();

    static inline InstanceList<GangAgent_G> All;

    HandleTo<MissionVolumeAgent_G> MissionVolume;
};
