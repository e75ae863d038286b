#include "game/Pilot/Keyboard.h"

#include "game/Pilot/Pilot.h"

#include <SDL.h>

void HoldKey(SDL_Scancode key, bool down)
{
    SDL_Event event{ .key = { .type = down ? SDL_KEYDOWN : SDL_KEYUP, .keysym = { .scancode = key } } };
    SDL_PushEvent(&event);
}

void PressKey(Pilot& pilot, SDL_Scancode key, float seconds)
{
    for (const bool down : { true, false }) {
        HoldKey(key, down);
        pilot.Wait(seconds);
    }
}
