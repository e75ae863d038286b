#pragma once

#include "Scene/Particles/ParticlesData_K.h"

/// Draws every particle as a small picture that is turned and coloured; those of hot air bend what lies behind them.
class ParticlesDataPC_K final : public ParticlesData_K {
public:
    void Draw(DrawContext_K& context) override;
};
