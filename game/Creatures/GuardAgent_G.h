#pragma once

#include "Agents/AnimatedAgent_K.h"
#include "Creatures/Sight.h"
#include "Creatures/Watcher.h"
#include "Scene/Node_K.h"
#include "Vocabulary/InstanceList.h"
#include "Vocabulary/Messages.h"

class GuardMove_G;
class PlayerMove_G;

/// A human who stands at a post and watches for the hero, in a narrow cone that follows the head of its animation.
/// It only reports what it sees: the gauge and the catch are the business of the player's mover.
class GuardAgent_G : public AgentClassOf<GuardAgent_G, AnimatedAgent_K>, public Watcher {
public:
    ~GuardAgent_G() override { All.Remove(*this); }

    bool MarkUsed() override;
    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;

    GaugeTimes           GetGaugeOverrides() const override { return Duty.Gauge; }
    Handle_K             GetWatchIcon() const override { return GetDetectIcon(Node.Get()); }
    std::optional<float> GetKillTime() const override { return Duty.Kills ? std::optional(Duty.KillTime) : std::nullopt; }

    GuardMove_G* GetGuardMove() const;

    static const InstanceList<GuardAgent_G>& GetAll() { return All; }
    /// Of the bone with which any character holds things, in the world. False, and nothing written, without one.
    static bool GetLinkTransform(Vec3f& position, Quat& rotation, HandleTo<Node_K> node);

    /// What the level says about it.
    struct Settings {
        float      SeeDistance = 2;
        bool       DontCatch   = false;  ///< it sees him, and no more
        bool       Kills       = false;  ///< it needs no sight of him
        float      KillTime    = 0.5f;
        GaugeTimes Gauge;
    };

    void                          Watch();
    int                           RunSuspension(int code, BehaviorEntry& entry);
    static constexpr BehaviorList OwnBehaviors{ &K_OnMessage<MsgTick, &GuardAgent_G::Watch>, &K_Behavior<&GuardAgent_G::RunSuspension> };

private:
    struct Sighting {
        bool Sees    = false;
        bool Catches = false;
    };
    void     BeginWatch();
    float    WatchPlayer(PlayerMove_G& player);  ///< answers the seconds until the next look
    Sighting LookFor(const PlayerMove_G& player);
    void     Report(PlayerMove_G& player, Sighting sighting);

    static inline InstanceList<GuardAgent_G> All;

    Gaze                  View;
    Vec3f                 Post;
    Settings              Duty;
    bool                  Suspended = false;
    HandleTo<GuardMove_G> Move;
};
