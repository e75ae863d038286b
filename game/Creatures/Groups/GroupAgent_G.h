#pragma once

#include "Vocabulary/BaseAgent_G.h"

class CreaturesGroupMove_G;

/// One of a flock of small creatures. It has no states and no orders: its zone tells its mover how to behave.
class GroupAgent_G : public AgentClassOf<GroupAgent_G, BaseAgent_G> {
public:
    GroupAgent_G() { AgentFlags.Clear(AgentFlag::LodMover); }

    void Init() override;
    void Reset() override;

    CreaturesGroupMove_G* GetGroupMover() const;
};
