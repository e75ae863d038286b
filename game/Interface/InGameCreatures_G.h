#pragma once

#include "Pages/InGameDatas_K.h"

#include <array>

class Agent_K;

/// Two bars above a creature's head, which its animations set and clear.
class InGameCreatures_G : public InGameDatas_K {
public:
    enum Gauge { First, Second };

    void Init() override;
    void Draw(Viewport_K& viewport) override;

    /// The bar is full when the value reaches the second one. They are shown once both are set.
    void SetGauge(Gauge gauge, float value, float secondValue);
    void ClearGauge(Gauge gauge);
    bool IsOn() const { return On; }

    HandleTo<Agent_K> Owner;

private:
    struct Bar {
        float Value       = 0;
        float SecondValue = 0;
        bool  IsSet       = false;
    };
    std::array<Bar, 2> Bars;
    bool               On = false;
};
