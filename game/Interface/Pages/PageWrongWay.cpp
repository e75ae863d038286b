/*
 * Puts a red call at half the virtual screen's width and 0.4 of its height.
 */
#include "Interface/Pages/PageWrongWay.h"

#include "Vocabulary/Texts.h"

void PageWrongWay::Draw(Viewport_K& viewport)
{
    constexpr Vec2f place{ VirtualScreen.Width / 2, 0.4f * VirtualScreen.Height };
    constexpr float scale = 1.6f;

    DrawCall(place, TextId::WrongWay, Colors::Red, scale);
}
