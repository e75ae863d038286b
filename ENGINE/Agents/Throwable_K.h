#pragma once

#include "Agents/MovingAgent_K.h"
#include "Movers/ThrowParams.h"

/// Something that can be carried and thrown.
class Throwable_K : public AgentClassOf<Throwable_K, MovingAgent_K> {
public:
    Throwable_K();

    void Init() override;
    void Reset() override;

    /// From the throw to the first rest. Children may make something else of it.
    virtual int                   RunThrown(int code, BehaviorEntry& entry);
    static constexpr BehaviorList OwnBehaviors{ &K_Behavior<&Throwable_K::RunThrown> };

    virtual void OnThrown() {}       ///< leaves the carrier's hand
    virtual void OnThrownStart() {}  ///< leaves the carrier's hand, and the agent is awake
    virtual void OnThrownEnd() {}

    /// How it flies when a carrier throws it.
    virtual ThrowParams GetThrowParams() const;

    // For the one that it hits next, and for itself when it's hit; 0: none.
    std::optional<int> GetHitMsg() const override { return HitMsg ? std::optional(HitMsg) : std::nullopt; }
    std::optional<int> GetHitByMsg() const override { return HitByMsg ? std::optional(HitByMsg) : std::nullopt; }
    void               SetHitMsg(int id) override { HitMsg = id; }
    void               SetHitByMsg(int id) override { HitByMsg = id; }
    virtual void       ClearHitMsgs();

private:
    int HitMsg   = 0;
    int HitByMsg = 0;
};
