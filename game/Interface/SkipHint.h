#pragma once

class Canvas;

/// How a film is left, in a corner of the picture, with the button of the device that is in use.
void DrawSkipHint(const Canvas& canvas, float opacity = 1);
