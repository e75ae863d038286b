/*
 * Pushes made-up key, text and quit events into SDL's queue, and runs the pilot's frames between
 * them so that the game can take them in.
 */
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

void CloseWindow()
{
    SDL_Event event{ .type = SDL_QUIT };
    SDL_PushEvent(&event);
}

void TypeText(Pilot& pilot, std::string_view text)
{
    for (const char letter : text) {
        // The text event goes between key down and key up, and each of the two gets its own frame.
        SDL_Event written{ .text = { .type = SDL_TEXTINPUT, .text = { letter } } };
        HoldKey(SDL_GetScancodeFromKey(letter), true);
        SDL_PushEvent(&written);
        pilot.RunFrame();
        HoldKey(SDL_GetScancodeFromKey(letter), false);
        pilot.RunFrame();
    }
}
