#pragma once

#include "Agents/CameraAgent_K.h"

/// Owns the game's camera of one player, and lets it run only while it has somebody to follow.
class CameraAgent_G : public AgentClassOf<CameraAgent_G, CameraAgent_K> {
public:
    CameraAgent_G() { AgentFlags.Clear(AgentFlag::EngineCamera); }

    void Init() override;
    void Activate() override;
};
