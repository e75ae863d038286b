#pragma once

// Keys that the platform takes for real ones.

#include <SDL_scancode.h>

#include <string_view>

class Pilot;

void HoldKey(SDL_Scancode key, bool down);
/// Down for so long, and up for as long again.
void PressKey(Pilot& pilot, SDL_Scancode key, float seconds = 0.05f);
/// A key after the other, as a keyboard writes them: each also does whatever else it stands for.
void TypeText(Pilot& pilot, std::string_view text);
/// By its cross, or Alt+F4.
void CloseWindow();
