#pragma once

#include "Agents/AnimatedAgent_K.h"

/// Moving platforms that keep step with all others of this class: their animation follows one clock, also after they
/// were out of sight. The first of them gives the clock its period.
class PLTF02_GROUP : public AgentClassOf<PLTF02_GROUP, AnimatedAgent_K> {
public:
    void Activate() override;
    void Deactivate() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;

    void Resync();
};
