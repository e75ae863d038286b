#pragma once

#include "Agents/AnimatedAgent_K.h"

/// Something animated that stays in its place, and takes the light of the light volume that it stands in.
class LightVolAnimatedAgent_K : public AgentClassOf<LightVolAnimatedAgent_K, AnimatedAgent_K> {
public:
    void OnRegisterInGame(HandleTo<Game_K> game) override;
};
