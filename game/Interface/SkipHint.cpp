/*
 * Fetches the hint's words, has the buttons in them named, and draws them in white at the given
 * opacity, right-aligned in a strip near the top.
 */
#include "Interface/SkipHint.h"

#include "Flow/GameInput.h"
#include "Interface/Canvas.h"
#include "Interface/Words.h"

void DrawSkipHint(const Canvas& canvas, float opacity)
{
    constexpr Rect2D box{ 32, 12, 576, 34 };
    constexpr float  scale = 0.8f;

    canvas.DrawText({ .Text  = NameButtons(GetWords(TextId::HowToSkip)),
                      .Box   = box,
                      .Align = TextAlign::Right,
                      .Color = Faded(Colors::White, opacity),
                      .Scale = scale });
}
