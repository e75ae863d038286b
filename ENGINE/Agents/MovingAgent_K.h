#pragma once

#include "Agents/AnimatedAgent_K.h"

class ObjectMove_K;

/// An animated agent with a mover. Its class says which one: Init makes it by the agent flags.
class MovingAgent_K : public AgentClassOf<MovingAgent_K, AnimatedAgent_K> {
public:
    MovingAgent_K() { AgentFlags.Set(AgentFlag::ObjectMover); }

    void Init() override;
    bool MarkUsed() override;
    void SetNode(HandleTo<Node_K> node) override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;
    void Activate() override;
    void Deactivate() override;  ///< not in flight

    void                   SetMover(HandleTo<ObjectMove_K> mover);
    HandleTo<ObjectMove_K> GetMover() const { return Mover; }

private:
    HandleTo<ObjectMove_K> Mover;
};
