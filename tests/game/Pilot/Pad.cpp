/*
 * Drives a virtual SDL joystick. Keys and the left stick are first noted in Meant. With no habit
 * set they go to the device at once; otherwise PassOn asks the habit once a frame and sends on its
 * answer. The camera stick goes straight to the device either way. Plug has to come before the
 * first key or stick.
 */
#include "game/Pilot/Pad.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>

// Key values are passed to SDL as button numbers, so an entry added or dropped before Right must
// stop the build.
static_assert(static_cast<int>(Key::Right) == SDL_CONTROLLER_BUTTON_DPAD_RIGHT);

void Pad::Plug()
{
    if (!Device)
        Device = SDL_JoystickOpen(
            SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, SDL_CONTROLLER_BUTTON_MAX, 0));
    // A trigger's axis rests at its minimum; left at 0 it would read as half pulled.
    for (const int trigger : { SDL_CONTROLLER_AXIS_TRIGGERLEFT, SDL_CONTROLLER_AXIS_TRIGGERRIGHT })
        SDL_JoystickSetVirtualAxis(Device, trigger, SDL_JOYSTICK_AXIS_MIN);
}

void Pad::Pull()
{
    if (!Device)
        return;
    // Detaching wants the index in the device list, which can shift as devices come and go, so it
    // is looked up by the instance.
    for (int i = 0; i < SDL_NumJoysticks(); ++i)
        if (SDL_JoystickGetDeviceInstanceID(i) == SDL_JoystickInstanceID(Device))
            SDL_JoystickDetachVirtual(i);
    SDL_JoystickClose(Device);
    Device = nullptr;
}

void Pad::Hold(Key key, bool down)
{
    Meant[key] = down;
    if (!Between)
        Press(key, down);
}

void Pad::Press(Key key, bool down)
{
    SDL_JoystickSetVirtualButton(Device, static_cast<int>(key), down);
}

void Pad::PassOn()
{
    if (!Device || !Between)
        return;
    Grip felt = Between(Meant);
    for (int key = 0; key < static_cast<int>(Key::Count); ++key)
        Press(static_cast<Key>(key), felt[static_cast<Key>(key)]);
    SetAxes(SDL_CONTROLLER_AXIS_LEFTX, felt.X, felt.Y);
}

void Pad::SetAxes(int first, float x, float y)
{
    constexpr float deadZone = 0.2f, full = 0.91f;
    const auto      toAxis = [](float value) {
        // Half a stick gives lerp(0.2, 0.91, 0.5) = 0.555, sent as 18185 of 32767. Values beyond 1
        // are capped at the axis's end, and near 0 the dead zone isn't added, so a centred stick
        // stays centred.
        const float way = std::abs(value) < 0.001f ? 0 : std::min(std::lerp(deadZone, full, std::abs(value)), 1.0f);
        return static_cast<Sint16>(std::copysign(way, value) * SDL_JOYSTICK_AXIS_MAX);
    };
    SDL_JoystickSetVirtualAxis(Device, first, toAxis(x));
    // SDL's vertical axes grow downwards.
    SDL_JoystickSetVirtualAxis(Device, first + 1, toAxis(-y));
}

void Pad::SetStick(float x, float y)
{
    Meant.X = x;
    Meant.Y = y;
    if (!Between)
        SetAxes(SDL_CONTROLLER_AXIS_LEFTX, x, y);
}

void Pad::SetCameraStick(float x, float y)
{
    SetAxes(SDL_CONTROLLER_AXIS_RIGHTX, x, y);
}

void Pad::Rest()
{
    SetStick(0, 0);
    SetCameraStick(0, 0);
    for (int key = 0; key < static_cast<int>(Key::Count); ++key)
        Release(static_cast<Key>(key));
}
