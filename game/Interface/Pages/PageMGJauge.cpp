#include "Interface/Pages/PageMGJauge.h"

#include "Interface/InGamePlayer_G.h"
#include "Vocabulary/MissionType.h"

#include <algorithm>

bool PageMGJauge::IsToBeDrawn() const
{
    using enum MissionType;
    constexpr MissionType timed[] = { CookingCake, CookingSoup, CookingSoupYesNo, CuttingPotatoes, MorventiMaking, CookingPlate };
    return std::ranges::any_of(timed, IsRunning);
}

void PageMGJauge::Draw(Viewport_K& viewport)
{
    constexpr Rect2D timeBar{ 0.3f, 0.95f, 0.4f, 0.02f }, secondBar{ 0.3f, 0.92f, 0.4f, 0.02f };
    constexpr float  nearlyOver = 0.8f;

    const Canvas canvas = Owner->GetCanvas();
    Owner->DrawBar(canvas, VirtualScreen.Part(timeBar), 1 - Value, Value > nearlyOver ? Colors::Red : Colors::Gold);
    if (SecondValue > 0)
        Owner->DrawBar(canvas, VirtualScreen.Part(secondBar), SecondValue, Colors::Green);
}
