#pragma once

#include "Agents/VolumeAgent_K.h"

class Creatures_G;

/// A pit, deep water, the end of the world: sends a player back to his checkpoint and a ball to its start, and stuns an
/// enemy who charges into it. "RTC" names the death that a player without energy dies there; with "PIPE" he stops at once.
/// With "ONLYWARNS" and a text's number it costs nothing, and he reads that; on a raft he is seen to fall into it.
class FallVolumeAgent_G : public AgentClassOf<FallVolumeAgent_G, VolumeAgent_K> {
public:
    int  ActivateVolume(HandleTo<Agent_K> agent) override;
    void OnEnter(HandleTo<Agent_K> agent) override;
    void OnStay(HandleTo<Agent_K> agent) override;

private:
    void CatchPlayer(Creatures_G& player) const;
};
