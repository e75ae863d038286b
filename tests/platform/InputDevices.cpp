/*
 * Plays keyboard, mouse, text and game pad input to the input reader without any real hardware.
 * Keys, mouse events and text go straight into SDL's event queue, while pads are virtual joysticks
 * whose changes reach SDL only when events are pumped. Each test then reads the state back and
 * checks what one reading reports and what is left for the next. The queue belongs to the whole
 * process, so the order of pushes and readings is what the tests really check.
 */
#include "platform/InputDevices.h"

#include "platform/Window.h"

#include <gtest/gtest.h>

#include <SDL.h>

#include <cstring>

using namespace platform;

namespace {

class InputDevicesTest : public testing::Test {
protected:
    // The members are built before this runs, and a fatal assertion can stop the test here, before
    // a null pointer is used.
    void SetUp() override { ASSERT_TRUE(Screen && Devices); }

    void PushKey(Uint32 type, SDL_Scancode code)
    {
        SDL_Event event{};
        event.type                = type;
        // Only the scancode is filled in, so keys are told apart by their place on the keyboard
        // and not by the letter on them.
        event.key.keysym.scancode = code;
        SDL_PushEvent(&event);
    }

    // Members are built in this order and destroyed in reverse, so the window is there before the
    // devices open and outlives them.
    std::unique_ptr<Window>       Screen  = Window::Create("Test");
    std::unique_ptr<InputDevices> Devices = InputDevices::Open();
};

}  // namespace

TEST_F(InputDevicesTest, KeysHaveTheirOldNumbers)
{
    const std::pair<SDL_Scancode, int> cases[] = {
        { SDL_SCANCODE_0, 11 },         { SDL_SCANCODE_GRAVE, 41 }, { SDL_SCANCODE_SLASH, 53 },        { SDL_SCANCODE_F10, 68 },
        { SDL_SCANCODE_KP_PERIOD, 83 }, { SDL_SCANCODE_LEFT, 203 }, { SDL_SCANCODE_APPLICATION, 221 },
    };
    for (const auto& [code, key] : cases) {
        PushKey(SDL_KEYDOWN, code);
        EXPECT_TRUE(Devices->ReadKeys()[static_cast<size_t>(key)]) << key;
        PushKey(SDL_KEYUP, code);
        // Comparing the whole array also proves that the key set no second number.
        EXPECT_EQ(Devices->ReadKeys(), KeyStates{}) << key;
    }
    // F24 has no number here, so pressing it must leave every entry unset.
    PushKey(SDL_KEYDOWN, SDL_SCANCODE_F24);
    EXPECT_EQ(Devices->ReadKeys(), KeyStates{});
    EXPECT_EQ(InputDevices::GetKeyName(203), "Left");
    EXPECT_EQ(InputDevices::GetKeyName(0), "");
}

TEST_F(InputDevicesTest, TheMouseTellsItsWaySinceTheLastReading)
{
    SDL_Event event{};
    event.type        = SDL_MOUSEMOTION;
    event.motion.xrel = 3;
    event.motion.yrel = -2;
    SDL_PushEvent(&event);
    // The same motion is queued twice and must add up: 3 + 3 = 6 across and -2 - 2 = -4 down.
    SDL_PushEvent(&event);
    // SDL_Event is a union, so the motion's values are wiped before the same memory serves as a
    // button event.
    event               = {};
    event.type          = SDL_MOUSEBUTTONDOWN;
    event.button.button = SDL_BUTTON_RIGHT;
    SDL_PushEvent(&event);

    const MouseState state = Devices->ReadMouse();
    EXPECT_EQ(state.X, 6);
    EXPECT_EQ(state.Y, -4);
    EXPECT_TRUE(state.Buttons[1]);
    // Movement is used up by a reading, but a button stays down until its release arrives.
    EXPECT_EQ(Devices->ReadMouse().X, 0);
    EXPECT_TRUE(Devices->ReadMouse().Buttons[1]);
}

TEST_F(InputDevicesTest, WhatWasDoneInOtherWindowsIsForgotten)
{
    SDL_Event motion{}, press{}, comingBack{};
    motion.type             = SDL_MOUSEMOTION;
    motion.motion.xrel      = 300;
    press.type              = SDL_MOUSEBUTTONDOWN;  // and it is let go elsewhere
    press.button.button     = SDL_BUTTON_LEFT;
    comingBack.type         = SDL_WINDOWEVENT;
    comingBack.window.event = SDL_WINDOWEVENT_FOCUS_GAINED;
    // The order matters: gaining focus comes last and must wipe both the 300 steps and the press
    // queued before it, or the button would seem held for ever.
    for (SDL_Event* const event : { &motion, &press, &comingBack })
        SDL_PushEvent(event);

    const MouseState state = Devices->ReadMouse();
    EXPECT_EQ(state.X, 0);
    EXPECT_FALSE(state.Buttons[0]);
}

TEST_F(InputDevicesTest, AKeyThatIsPressedAnewBetweenTwoReadingsIsSeenToComeUp)
{
    PushKey(SDL_KEYDOWN, SDL_SCANCODE_SPACE);
    EXPECT_TRUE(Devices->ReadKeys()[57]);
    PushKey(SDL_KEYUP, SDL_SCANCODE_SPACE);
    PushKey(SDL_KEYDOWN, SDL_SCANCODE_SPACE);
    // The key is down at the end of the queue, yet the first reading must show it up; otherwise
    // the second press would look like one long hold.
    for (const bool isSeen : { false, true, true })
        EXPECT_EQ(Devices->ReadKeys()[57], isSeen);
}

TEST_F(InputDevicesTest, TwoTapsOfAKeyBetweenTwoReadingsAreBothSeen)
{
    for (int tap = 0; tap < 2; ++tap) {
        PushKey(SDL_KEYDOWN, SDL_SCANCODE_SPACE);
        PushKey(SDL_KEYUP, SDL_SCANCODE_SPACE);
    }
    // Four changes are queued and each reading hands out one: down, up, down, up. The fifth finds
    // nothing new and stays up.
    for (const bool isSeen : { true, false, true, false, false })
        EXPECT_EQ(Devices->ReadKeys()[57], isSeen);
}

TEST_F(InputDevicesTest, ATapBetweenTwoReadingsIsSeenOnce)
{
    const int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, SDL_CONTROLLER_BUTTON_MAX, 0);
    SDL_PumpEvents();
    ASSERT_TRUE(Devices->ReadPad(0));
    SDL_Joystick* hand = SDL_JoystickOpen(index);
    for (const bool down : { true, false }) {
        PushKey(down ? SDL_KEYDOWN : SDL_KEYUP, SDL_SCANCODE_SPACE);
        SDL_Event click{};
        click.type          = down ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP;
        click.button.button = SDL_BUTTON_LEFT;
        SDL_PushEvent(&click);
        SDL_JoystickSetVirtualButton(hand, SDL_CONTROLLER_BUTTON_A, down);
        // A virtual joystick hands its state on only when pumped. Without a pump in each pass the
        // release would overwrite the press, and SDL would never notice the tap.
        SDL_PumpEvents();
    }
    // Everything is already released here, yet the first reading must still show the press.
    for (const bool isSeen : { true, false }) {
        EXPECT_EQ(Devices->ReadKeys()[57], isSeen);
        EXPECT_EQ(Devices->ReadMouse().Buttons[0], isSeen);
        EXPECT_EQ(Devices->ReadPad(0).value().Buttons, isSeen ? PadA : 0);
    }
    SDL_JoystickClose(hand);
    // The pad is taken away again because another test begins by expecting none.
    SDL_JoystickDetachVirtual(index);
    SDL_PumpEvents();
}

TEST_F(InputDevicesTest, WritingIsHeardAsText)
{
    SDL_Event letter{};
    letter.type = SDL_TEXTINPUT;
    std::strcpy(letter.text.text, "é");
    SDL_PushEvent(&letter);
    // SDL sends no text event for backspace, so the key press itself must become "\b", in its
    // place after the letter.
    PushKey(SDL_KEYDOWN, SDL_SCANCODE_BACKSPACE);
    EXPECT_EQ(Devices->ReadText(), "é\b");
    EXPECT_EQ(Devices->ReadText(), "");
}

TEST_F(InputDevicesTest, APadMayComeAndGo)
{
    EXPECT_FALSE(Devices->ReadPad(0));
    const int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, SDL_CONTROLLER_BUTTON_MAX, 0);
    ASSERT_GE(index, 0) << SDL_GetError();
    SDL_PumpEvents();
    ASSERT_TRUE(Devices->ReadPad(0));

    SDL_Joystick* hand = SDL_JoystickOpen(index);
    SDL_JoystickSetVirtualButton(hand, SDL_CONTROLLER_BUTTON_B, 1);
    // SDL counts downwards as positive, while the state read back counts upwards. Negating -32768
    // gives 32768, which does not fit 16 bits, so 32767 is expected.
    SDL_JoystickSetVirtualAxis(hand, SDL_CONTROLLER_AXIS_LEFTY, -32768);
    // A trigger pulled fully, 32767 in SDL, comes back as 255.
    SDL_JoystickSetVirtualAxis(hand, SDL_CONTROLLER_AXIS_TRIGGERLEFT, 32767);
    SDL_PumpEvents();
    const PadState state = Devices->ReadPad(0).value();
    EXPECT_EQ(state.Buttons, PadB);
    EXPECT_EQ(state.LeftY, 32767);
    EXPECT_EQ(state.LeftTrigger, 255);

    SDL_JoystickClose(hand);
    SDL_JoystickDetachVirtual(index);
    SDL_PumpEvents();
    EXPECT_FALSE(Devices->ReadPad(0));
}
