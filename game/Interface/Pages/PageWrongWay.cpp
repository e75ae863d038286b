#include "Interface/Pages/PageWrongWay.h"

#include "Interface/InGamePlayer_G.h"
#include "Vocabulary/Texts.h"

void PageWrongWay::Draw(Viewport_K& viewport)
{
    constexpr Rect2D place{ 0, 0.35f, 1, 0.1f };
    constexpr float  scale = 2;

    Owner->DrawText({ .Id = TextId::WrongWay, .Box = VirtualScreen.Part(place), .Color = Colors::Red, .Scale = scale });
}
