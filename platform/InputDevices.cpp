/*
 * Collects what keyboard, mouse, joysticks and pads do between two readings. An SDL event watch
 * writes into the object as events arrive: held keys and buttons stay there as states, while short
 * presses, mouse movement and text pile up until a reading takes them out. Positions of sticks,
 * hats and triggers are instead asked from SDL at the reading itself, then joined with the presses
 * noted meanwhile. As a reading empties what it returns, two readers of the same device would take
 * presses from each other. Joysticks are opened once in Open, pads by the next ReadPad after one
 * has come or gone.
 */
#include "platform/InputDevices.h"

#include "platform/Window.h"

#include <SDL.h>

#include <algorithm>
#include <utility>

namespace platform {

namespace {

struct KeyRow {
    SDL_Scancode First;
    uint8_t      Key;
    uint8_t      Count = 1;  ///< so many follow each other in both numberings
};

// Searched from the top in both directions, by KeyFrom and GetKeyName. SDL numbers letters by the
// alphabet and this numbering by their place on the keyboard, so a row spans several letters just
// where both agree, as with G and H. Two scancodes share 43: both lead to that key, but its name
// comes from the backslash, which stands first.
constexpr KeyRow KeyTable[] = {
    { SDL_SCANCODE_ESCAPE, 1 },
    { SDL_SCANCODE_1, 2, 10 },
    { SDL_SCANCODE_MINUS, 12 },
    { SDL_SCANCODE_EQUALS, 13 },
    { SDL_SCANCODE_BACKSPACE, 14 },
    { SDL_SCANCODE_TAB, 15 },
    { SDL_SCANCODE_Q, 16 },
    { SDL_SCANCODE_W, 17 },
    { SDL_SCANCODE_E, 18 },
    { SDL_SCANCODE_R, 19 },
    { SDL_SCANCODE_T, 20 },
    { SDL_SCANCODE_Y, 21 },
    { SDL_SCANCODE_U, 22 },
    { SDL_SCANCODE_I, 23 },
    { SDL_SCANCODE_O, 24 },
    { SDL_SCANCODE_P, 25 },
    { SDL_SCANCODE_LEFTBRACKET, 26 },
    { SDL_SCANCODE_RIGHTBRACKET, 27 },
    { SDL_SCANCODE_RETURN, 28 },
    { SDL_SCANCODE_LCTRL, 29 },
    { SDL_SCANCODE_A, 30 },
    { SDL_SCANCODE_S, 31 },
    { SDL_SCANCODE_D, 32 },
    { SDL_SCANCODE_F, 33 },
    { SDL_SCANCODE_G, 34, 2 },
    { SDL_SCANCODE_J, 36, 3 },
    { SDL_SCANCODE_SEMICOLON, 39, 3 },
    { SDL_SCANCODE_LSHIFT, 42 },
    { SDL_SCANCODE_BACKSLASH, 43 },
    { SDL_SCANCODE_NONUSHASH, 43 },
    { SDL_SCANCODE_Z, 44 },
    { SDL_SCANCODE_X, 45 },
    { SDL_SCANCODE_C, 46 },
    { SDL_SCANCODE_V, 47 },
    { SDL_SCANCODE_B, 48 },
    { SDL_SCANCODE_N, 49 },
    { SDL_SCANCODE_M, 50 },
    { SDL_SCANCODE_COMMA, 51, 3 },
    { SDL_SCANCODE_RSHIFT, 54 },
    { SDL_SCANCODE_KP_MULTIPLY, 55 },
    { SDL_SCANCODE_LALT, 56 },
    { SDL_SCANCODE_SPACE, 57 },
    { SDL_SCANCODE_CAPSLOCK, 58, 11 },
    { SDL_SCANCODE_NUMLOCKCLEAR, 69 },
    { SDL_SCANCODE_SCROLLLOCK, 70 },
    { SDL_SCANCODE_KP_7, 71, 3 },
    { SDL_SCANCODE_KP_MINUS, 74 },
    { SDL_SCANCODE_KP_4, 75, 3 },
    { SDL_SCANCODE_KP_PLUS, 78 },
    { SDL_SCANCODE_KP_1, 79, 3 },
    { SDL_SCANCODE_KP_0, 82, 2 },
    { SDL_SCANCODE_NONUSBACKSLASH, 86 },
    { SDL_SCANCODE_F11, 87, 2 },
    { SDL_SCANCODE_F13, 100, 3 },
    { SDL_SCANCODE_KP_EQUALS, 141 },
    { SDL_SCANCODE_KP_ENTER, 156 },
    { SDL_SCANCODE_RCTRL, 157 },
    { SDL_SCANCODE_KP_COMMA, 179 },
    { SDL_SCANCODE_KP_DIVIDE, 181 },
    { SDL_SCANCODE_PRINTSCREEN, 183 },
    { SDL_SCANCODE_RALT, 184 },
    { SDL_SCANCODE_PAUSE, 197 },
    { SDL_SCANCODE_HOME, 199 },
    { SDL_SCANCODE_UP, 200 },
    { SDL_SCANCODE_PAGEUP, 201 },
    { SDL_SCANCODE_LEFT, 203 },
    { SDL_SCANCODE_RIGHT, 205 },
    { SDL_SCANCODE_END, 207 },
    { SDL_SCANCODE_DOWN, 208 },
    { SDL_SCANCODE_PAGEDOWN, 209 },
    { SDL_SCANCODE_INSERT, 210 },
    { SDL_SCANCODE_DELETE, 211 },
    { SDL_SCANCODE_LGUI, 219 },
    { SDL_SCANCODE_RGUI, 220 },
    { SDL_SCANCODE_APPLICATION, 221 },
};

/// Number of a key; 0 for keys that no old keyboard had.
int KeyFrom(SDL_Scancode code)
{
    // The 5 lies four after SDL_SCANCODE_1, whose row starts at 2 and counts 10, so it becomes 2 +
    // 4 = 6.
    for (const KeyRow& row : KeyTable) {
        if (code >= row.First && code < row.First + row.Count)
            return row.Key + (code - row.First);
    }
    return 0;
}

// SDL's button numbers differ from the bits of PadButton, so ReadPad translates both held buttons
// and taps through these pairs. Taps themselves are kept by SDL's number.
constexpr std::pair<SDL_GameControllerButton, uint16_t> PadButtons[] = {
    { SDL_CONTROLLER_BUTTON_DPAD_UP, PadUp },
    { SDL_CONTROLLER_BUTTON_DPAD_DOWN, PadDown },
    { SDL_CONTROLLER_BUTTON_DPAD_LEFT, PadLeft },
    { SDL_CONTROLLER_BUTTON_DPAD_RIGHT, PadRight },
    { SDL_CONTROLLER_BUTTON_START, PadStart },
    { SDL_CONTROLLER_BUTTON_BACK, PadBack },
    { SDL_CONTROLLER_BUTTON_LEFTSTICK, PadLeftStick },
    { SDL_CONTROLLER_BUTTON_RIGHTSTICK, PadRightStick },
    { SDL_CONTROLLER_BUTTON_LEFTSHOULDER, PadLeftShoulder },
    { SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, PadRightShoulder },
    { SDL_CONTROLLER_BUTTON_A, PadA },
    { SDL_CONTROLLER_BUTTON_B, PadB },
    { SDL_CONTROLLER_BUTTON_X, PadX },
    { SDL_CONTROLLER_BUTTON_Y, PadY },
};

constexpr int MostTaps = 2;  // of a key between two readings: more would still be heard when he has long stopped

int HatAngle(Uint8 hat)
{
    constexpr std::pair<Uint8, int> angles[] = {
        { SDL_HAT_UP, 0 },       { SDL_HAT_RIGHTUP, 4500 },   { SDL_HAT_RIGHT, 9000 }, { SDL_HAT_RIGHTDOWN, 13500 },
        { SDL_HAT_DOWN, 18000 }, { SDL_HAT_LEFTDOWN, 22500 }, { SDL_HAT_LEFT, 27000 }, { SDL_HAT_LEFTUP, 31500 },
    };
    // Whole values are compared, not single bits: up and right together is a direction of its own,
    // 4500. The centre matches none and gives -1.
    for (const auto& [direction, angle] : angles) {
        if (hat == direction)
            return angle;
    }
    return -1;
}

// Works for Joysticks and Pads alike, as both hold an Id and Taps. Events name a device by its
// instance id, which stays the same while others come and go, unlike its index. Taps has 32 bits,
// so a higher button must not be shifted in.
template <class Devices>
void NoteTap(Devices& devices, SDL_JoystickID id, Uint8 button)
{
    for (auto& device : devices)
        if (device.Id == id && button < 32)
            device.Taps |= 1u << button;
}

}  // namespace

std::unique_ptr<InputDevices> InputDevices::Open()
{
    // Must be set before the subsystem starts. With it, joystick events keep coming while the
    // window has no focus, which is why ForgetTheMeantime has to clear their taps.
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    if (SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) != 0)
        return nullptr;
    // Made only after SDL has started, since the destructor quits the subsystem again. The watch
    // keeps the object's address, which stays the same when the unique_ptr is moved.
    std::unique_ptr<InputDevices> devices(new InputDevices);
    for (int i = 0; i < SDL_NumJoysticks(); ++i) {
        // Pads are left out here, so no device is in both lists and a pad's plain joystick events
        // find no entry in Joysticks.
        SDL_Joystick* joystick = SDL_IsGameController(i) ? nullptr : SDL_JoystickOpen(i);
        if (joystick)
            devices->Joysticks.push_back({ joystick, SDL_JoystickInstanceID(joystick) });
    }
    SDL_AddEventWatch(&Watch, devices.get());
    return devices;
}

InputDevices::~InputDevices()
{
    // The watch goes first, so that no event reaches an object that is being taken apart; the
    // handles must be closed while the subsystem still runs.
    SDL_DelEventWatch(&Watch, this);
    for (const auto& joystick : Joysticks)
        SDL_JoystickClose(joystick.Handle);
    ClosePads();
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

// SDL calls this as an event is put in its queue, whether or not somebody polls it later. It must
// be static to fit SDL's callback, hence the object in `self`.
int InputDevices::Watch(void* self, SDL_Event* event)
{
    auto&       devices = *static_cast<InputDevices*>(self);
    MouseState& mouse   = devices.Mouse;
    switch (event->type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP: devices.WatchKey(*event); break;
    case SDL_TEXTINPUT: devices.Text += event->text.text; break;
    case SDL_MOUSEMOTION:
        mouse.X += event->motion.xrel;
        mouse.Y += event->motion.yrel;
        break;
    // With a flipped wheel SDL reports the opposite sign; turning it back keeps positive values
    // away from the user.
    case SDL_MOUSEWHEEL: mouse.Wheel += event->wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -event->wheel.y : event->wheel.y; break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: devices.WatchMouseButton(*event); break;
    case SDL_JOYBUTTONDOWN: NoteTap(devices.Joysticks, event->jbutton.which, event->jbutton.button); break;
    case SDL_CONTROLLERBUTTONDOWN: NoteTap(devices.Pads, event->cbutton.which, event->cbutton.button); break;
    case SDL_WINDOWEVENT:
        if (event->window.event == SDL_WINDOWEVENT_FOCUS_GAINED)
            devices.ForgetTheMeantime();
        break;
    case SDL_CONTROLLERDEVICEADDED:
    // Just a mark: handles are closed and opened in ReadPad, not in the middle of an event.
    case SDL_CONTROLLERDEVICEREMOVED: devices.PadsChanged = true; break;
    default: break;
    }
    // SDL ignores what an event watch returns; the event stays in the queue.
    return 0;
}

// Held mouse buttons are cleared along with the movement. Keys and LastKeys stay, so a key goes up
// by its own event.
void InputDevices::ForgetTheMeantime()
{
    Mouse              = {};
    TappedMouseButtons = {};
    KeyTaps            = {};
    Text.clear();
    for (auto& joystick : Joysticks)
        joystick.Taps = 0;
    for (auto& pad : Pads)
        pad.Taps = 0;
}

void InputDevices::WatchKey(const SDL_Event& event)
{
    const bool isDown = event.type == SDL_KEYDOWN;
    const auto key    = static_cast<size_t>(KeyFrom(event.key.keysym.scancode));
    // A press that belongs to the window is dropped, but a release never is: otherwise a key
    // pressed before would stay down for good.
    if (key == 0 || (isDown && Window::IsForWindow(event)))
        return;
    // A held key repeats its down event; as Keys is already set then, repeats count as no new tap.
    // The old state must be tested before it is overwritten below.
    if (isDown && !Keys[key])
        KeyTaps[key] = std::min(KeyTaps[key] + 1, MostTaps);
    Keys[key] = isDown;
    // SDL sends no text for this key. Repeats do count here, so holding it rubs out one character
    // after another.
    if (isDown && event.key.keysym.scancode == SDL_SCANCODE_BACKSPACE)
        Text += '\b';
}

void InputDevices::WatchMouseButton(const SDL_Event& event)
{
    constexpr size_t order[] = { 0, 2, 1 };  // the system counts the middle button second
    // SDL counts from 1. A 0 would wrap to a huge number and be turned away by the next test.
    const size_t     button  = event.button.button - 1u;
    if (button >= Mouse.Buttons.size())
        return;
    const size_t place   = button < std::size(order) ? order[button] : button;
    Mouse.Buttons[place] = event.type == SDL_MOUSEBUTTONDOWN;
    // Set by a press and kept through the release, so that a click between two readings is seen.
    TappedMouseButtons[place] |= Mouse.Buttons[place];
}

KeyStates InputDevices::ReadKeys()
{
    for (size_t key = 0; key < Keys.size(); ++key) {
        // Two quick taps with the key up again give down, up, down, up over four readings: the
        // second reading finds the key still down in LastKeys, reports it up and keeps the tap for
        // the third. A held key uses up its one tap in the first reading and then stays down
        // through Keys.
        const bool isTapped = KeyTaps[key] > 0, isPressedAnew = isTapped && LastKeys[key];
        LastKeys[key] = !isPressedAnew && (isTapped || Keys[key]);
        if (isTapped && !isPressedAnew)
            --KeyTaps[key];
    }
    return LastKeys;
}

MouseState InputDevices::ReadMouse()
{
    MouseState state = Mouse;
    // Held or clicked since the last reading counts as down; the click is used up, the held state
    // stays in Mouse.
    for (size_t button = 0; button < state.Buttons.size(); ++button)
        state.Buttons[button] |= std::exchange(TappedMouseButtons[button], false);
    Mouse.X = Mouse.Y = Mouse.Wheel = 0;
    return state;
}

JoystickState InputDevices::ReadJoystick(int index)
{
    JoystickState state;
    // An index outside the opened joysticks, also a negative one, throws std::out_of_range.
    auto&         opened   = Joysticks.at(static_cast<size_t>(index));
    SDL_Joystick* joystick = opened.Handle;
    const int     axes     = std::min<int>(SDL_JoystickNumAxes(joystick), state.Axes.size());
    // 32767 gives 256 and 16384 gives 128; -32768 gives -256, as the division cuts towards 0. Axes
    // that the device lacks stay 0.
    for (int i = 0; i < axes; ++i)
        state.Axes[static_cast<size_t>(i)] = SDL_JoystickGetAxis(joystick, i) * 256 / 32767;
    const int hats = std::min<int>(SDL_JoystickNumHats(joystick), state.Hats.size());
    for (int i = 0; i < hats; ++i)
        state.Hats[static_cast<size_t>(i)] = HatAngle(SDL_JoystickGetHat(joystick, i));
    // Taps come first and held buttons are added, so one released before this reading still shows
    // once.
    state.Buttons = std::exchange(opened.Taps, 0);
    for (int i = 0; i < std::min(SDL_JoystickNumButtons(joystick), 32); ++i)
        state.Buttons |= static_cast<uint32_t>(SDL_JoystickGetButton(joystick, i)) << i;
    return state;
}

void InputDevices::ClosePads()
{
    for (const auto& pad : Pads)
        SDL_GameControllerClose(pad.Handle);
    Pads.clear();
}

// Opens all pads afresh, so an index may mean another pad afterwards, and taps not yet read are
// gone.
void InputDevices::FindPads()
{
    ClosePads();
    for (int i = 0; i < SDL_NumJoysticks(); ++i) {
        SDL_GameController* pad = SDL_IsGameController(i) ? SDL_GameControllerOpen(i) : nullptr;
        if (pad)
            Pads.push_back({ pad, SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(pad)) });
    }
}

std::optional<PadState> InputDevices::ReadPad(int index)
{
    // Set from the start, so the first reading opens the pads. The mark is cleared before the
    // search: a change during it leads to another search.
    if (std::exchange(PadsChanged, false))
        FindPads();
    if (index < 0 || static_cast<size_t>(index) >= Pads.size())
        return std::nullopt;

    auto&               opened  = Pads[static_cast<size_t>(index)];
    SDL_GameController* pad     = opened.Handle;
    const auto          axis    = [pad](SDL_GameControllerAxis which) { return SDL_GameControllerGetAxis(pad, which); };
    // SDL counts Y downwards. Turning -32768 round gives 32768, one more than int16_t holds, hence
    // the limit of 32767.
    const auto          upwards = [axis](SDL_GameControllerAxis which) { return static_cast<int16_t>(std::min(-axis(which), 32767)); };
    const uint32_t      taps    = std::exchange(opened.Taps, 0);
    PadState            state;
    for (const auto& [button, bit] : PadButtons) {
        if (SDL_GameControllerGetButton(pad, button) || (taps >> button & 1))
            state.Buttons |= bit;
    }
    // SDL's triggers run from 0 to 32767; dropping 7 bits gives 0 to 255, so a half pull of 16384
    // becomes 128.
    state.LeftTrigger  = static_cast<uint8_t>(axis(SDL_CONTROLLER_AXIS_TRIGGERLEFT) >> 7);
    state.RightTrigger = static_cast<uint8_t>(axis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT) >> 7);
    state.LeftX        = axis(SDL_CONTROLLER_AXIS_LEFTX);
    state.LeftY        = upwards(SDL_CONTROLLER_AXIS_LEFTY);
    state.RightX       = axis(SDL_CONTROLLER_AXIS_RIGHTX);
    state.RightY       = upwards(SDL_CONTROLLER_AXIS_RIGHTY);
    return state;
}

std::string InputDevices::GetKeyName(int key)
{
    for (const KeyRow& row : KeyTable) {
        // KeyFrom turned round: 6 is four after 2, so it asks for the scancode four after
        // SDL_SCANCODE_1. The detour over SDL's key code brings in the user's layout.
        if (key >= row.Key && key < row.Key + row.Count)
            return SDL_GetKeyName(SDL_GetKeyFromScancode(static_cast<SDL_Scancode>(row.First + (key - row.Key))));
    }
    return {};
}

}  // namespace platform
