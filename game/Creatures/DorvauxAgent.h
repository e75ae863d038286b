#pragma once

#include "Agents/MovingAgent_K.h"

/// The ghost that keeps the first player company while something is explained to him. Its mover shows and hides it.
class DorvauxAgent : public AgentClassOf<DorvauxAgent, MovingAgent_K> {
public:
    DorvauxAgent() { AgentFlags.Clear(AgentFlag::ObjectMover); }

    void Init() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
};
