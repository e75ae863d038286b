/*
 * Drives the input manager with SDL events and a virtual game controller, then looks at action
 * values and the names shown for controls. Events are only queued by the tests; UpdateInput takes
 * them in, so each step is an event followed by a frame. Bindings come from a settings text, or
 * from the defaults when that text is empty. Which name an action shows depends on the bindings
 * and on the control touched last.
 */
#include "LIBPC_Common/WinInput_K.h"

#include "Kernel/Globals_K.h"
#include "LIBPC_Common/RegistryKey_K.h"
#include "platform/Paths.h"
#include "platform/Window.h"

#include <gtest/gtest.h>

#include <SDL.h>

#include <filesystem>
#include <fstream>

namespace {

/// A player at a keyboard: one pad record, one context that reads a few actions.
class WinInput : public testing::Test {
protected:
    // The product path must be set before ReadSettings, which opens its key there. One device is
    // added, so index 0 is the one that the tests read.
    WinInput()
    {
        gData.ProductKeyPath = "Kelvo Studio\\Brindlemoor";
        Input.Init();
        Input.AddDevice();
    }

    // Writes the text as the whole settings file and lets the input read it. With no text the
    // built-in bindings apply.
    void ReadSettings(const char* text = "")
    {
        std::filesystem::create_directories(platform::ConfigFolder());
        std::ofstream(platform::ConfigFolder() + "/Settings.txt") << text;
        RegistryKey_K key;
        ASSERT_TRUE(key.Open(gData.ProductKeyPath));
        Input.ReadSettings(key);
    }

    // Queues a key event without running a frame, so several presses and releases can land in the
    // same update.
    static void Press(SDL_Scancode code, bool down = true)
    {
        SDL_Event event{};
        event.type                = down ? SDL_KEYDOWN : SDL_KEYUP;
        event.key.keysym.scancode = code;
        SDL_PushEvent(&event);
    }

    // Runs one frame before it reads the value, so two calls are two frames and events queued in
    // between show in the second.
    float GetAction(int action)
    {
        Input.UpdateInput(0.1f);
        return Input.GetDevice(0).Actions[static_cast<size_t>(action)].Value;
    }

    std::unique_ptr<platform::Window> Screen = platform::Window::Create("Test");
    WinInput_K                        Input;
};

}  // namespace

TEST_F(WinInput, AFreshMachineHasItsKeys)
{
    ReadSettings();
    const std::pair<SDL_Scancode, int> cases[] = {
        { SDL_SCANCODE_LEFT, 0 }, { SDL_SCANCODE_D, 1 }, { SDL_SCANCODE_SPACE, 12 }, { SDL_SCANCODE_UP, 64 }, { SDL_SCANCODE_RETURN, 68 },
    };
    for (const auto& [code, action] : cases) {
        EXPECT_EQ(GetAction(action), 0) << action;
        Press(code);
        EXPECT_EQ(GetAction(action), 1) << action;
        EXPECT_TRUE(Input.FindDevice(1));
        // This release is only queued; the next GetAction takes it in, together with the check
        // that the next action is still at rest.
        Press(code, false);
    }
    // Runs the frame that takes in the last release. Without it FindDevice would still see the key
    // held.
    EXPECT_EQ(GetAction(0), 0);
    EXPECT_FALSE(Input.FindDevice(1));

    Press(SDL_SCANCODE_ESCAPE);
    Input.UpdateInput(0.1f);
    EXPECT_TRUE(Input.GetDevice(0).IsDown(MenuKey::Escape));
    EXPECT_FALSE(Input.GetDevice(0).IsDown(MenuKey::None));
}

// A binding holds the device in its low 16 bits and the control in its high 16 bits. 0xFFFF0007 is
// therefore control 0xFFFF of joystick 7. The huge context count and these out-of-range numbers
// must be harmless and give 0.
TEST_F(WinInput, BindingsThatNameNothingReadAsReleased)
{
    ReadSettings("[Brindlemoor\\Controls00]\n"
                 "NbContext = 4000000000\n"
                 "Control.00.00.Primary = 0x0FFFFFFF\n"    // no such key
                 "Control.00.01.Primary = 0x00FFFFFE\n"    // no such mouse button
                 "Control.00.02.Primary = 0xFFFF0007\n"    // no such joystick
                 "Control.00.03.Primary = 0x0000FFF0\n");  // no such device
    for (int action = 0; action < 4; ++action)
        EXPECT_EQ(GetAction(action), 0) << action;
}

TEST_F(WinInput, APadAndTheKeysWorkSideBySideAndWhatIsTouchedLastIsNamed)
{
    ReadSettings();
    const int index    = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, SDL_CONTROLLER_BUTTON_MAX, 0);
    SDL_Joystick* hand = SDL_JoystickOpen(index);
    // Adds pad controls to actions that have keys from the default settings, so both kinds of
    // binding are alive together.
    Input.BindAction(13, K_NameCrc("B"), 0);
    Input.BindAction(2, K_NameCrc("LANALOG_UP"), 0);
    SDL_JoystickSetVirtualButton(hand, SDL_CONTROLLER_BUTTON_B, 1);
    // Up is the negative direction of an SDL stick axis, and half of the 16-bit range, 16384 of
    // 32768, gives about 0.5.
    SDL_JoystickSetVirtualAxis(hand, SDL_CONTROLLER_AXIS_LEFTY, -16384);
    // SDL hands on the state of a virtual joystick only when it updates its joysticks, which
    // pumping events does.
    SDL_PumpEvents();

    EXPECT_EQ(GetAction(13), 1);
    EXPECT_NEAR(GetAction(2), 0.5f, 0.001f);
    EXPECT_EQ(Input.GetControlName(13), "\2");
    SDL_JoystickSetVirtualButton(hand, SDL_CONTROLLER_BUTTON_B, 0);
    SDL_JoystickSetVirtualAxis(hand, SDL_CONTROLLER_AXIS_LEFTY, 0);
    SDL_PumpEvents();

    Press(SDL_SCANCODE_D);
    EXPECT_EQ(GetAction(1), 1);
    // A key was touched last, so even an action that wasn't pressed is named by its key. Letting
    // go of that key must not switch the names back.
    EXPECT_EQ(Input.GetControlName(11), "E");
    Press(SDL_SCANCODE_D, false);
    EXPECT_EQ(GetAction(1), 0);
    EXPECT_EQ(Input.GetControlName(11), "E") << "nothing else was touched";

    SDL_JoystickSetVirtualButton(hand, SDL_CONTROLLER_BUTTON_B, 1);
    SDL_PumpEvents();
    EXPECT_EQ(GetAction(13), 1);
    EXPECT_EQ(Input.GetControlName(13), "\2");
    // The button is still held when the pad disappears. Its action must drop to 0 all the same,
    // and the name must no longer be the pad's.
    SDL_JoystickClose(hand);
    SDL_JoystickDetachVirtual(index);
    SDL_PumpEvents();
    EXPECT_EQ(GetAction(13), 0);
    EXPECT_NE(Input.GetControlName(13), "\2");
}

TEST_F(WinInput, DirectionsAreNamedByTheKeysThatHeSteersWith)
{
    constexpr int up = 2, right = 1, menuUp = 64;

    ReadSettings();
    // Kept for the comparison at the end: this is the name of the direction before a steering key
    // was pressed.
    const std::string arrow = Input.GetControlName(up);
    EXPECT_NE(arrow, "W");
    Press(SDL_SCANCODE_D);
    EXPECT_EQ(GetAction(right), 1);
    Press(SDL_SCANCODE_D, false);
    Press(SDL_SCANCODE_SPACE);
    // One frame takes in the release of D and the press of Space. Space isn't a steering key, so
    // the directions keep the names of the letter keys, in the menu too.
    EXPECT_EQ(GetAction(right), 0);
    EXPECT_EQ(Input.GetControlName(up) + Input.GetControlName(menuUp), "WW");
    Press(SDL_SCANCODE_SPACE, false);

    Press(SDL_SCANCODE_LEFT);
    EXPECT_EQ(GetAction(0), 1);
    // Steering with an arrow key brings the first name back.
    EXPECT_EQ(Input.GetControlName(up), arrow);
    Press(SDL_SCANCODE_LEFT, false);
}

TEST_F(WinInput, WhoeverWritesDoesNothingElse)
{
    ReadSettings();
    Press(SDL_SCANCODE_D);
    Press(SDL_SCANCODE_RETURN);
    // While text is taken, actions read 0 although D is held, but the menu keys of the device
    // still work.
    Input.TakesText = true;
    EXPECT_EQ(GetAction(1), 0);
    EXPECT_TRUE(Input.GetDevice(0).IsDown(MenuKey::Return));
    Input.TakesText = false;
    // D was never released, so its action returns without a new key event.
    EXPECT_EQ(GetAction(1), 1);
}

TEST_F(WinInput, TheMouseMovesByItsSensitivity)
{
    SDL_Event event{};
    event.type        = SDL_MOUSEMOTION;
    event.motion.xrel = 4;
    event.motion.yrel = 4;
    SDL_PushEvent(&event);
    Input.UpdateInput(0.1f);
    // Before any settings are read, 4 counts become 5, and the vertical axis is flipped, hence -5.
    EXPECT_EQ(Input.MouseX, 5);
    EXPECT_EQ(Input.MouseY, -5);

    ReadSettings("[Brindlemoor]\nInvertYAxis = 1\nMouseSensitivity = 100\n");
    SDL_PushEvent(&event);
    Input.UpdateInput(0.1f);
    // With a sensitivity of 100 the same 4 counts become 8, and the inverted axis makes them
    // positive.
    EXPECT_EQ(Input.MouseY, 8);
    Input.UpdateInput(0.1f);
    // Movement belongs to one frame; an update without a motion event sets it back to 0.
    EXPECT_EQ(Input.MouseX, 0);
}

TEST_F(WinInput, ControlsHaveNames)
{
    ReadSettings("[Brindlemoor\\Controls00]\nNbContext = 1\n"
                 "Control.00.12.Primary = 0x0000FFFD\nControl.00.12.Secondary = 0x001EFFFF\n"
                 "Control.00.13.Primary = 0x0000FFFD\nControl.00.13.Secondary = 0x00080000\n");
    // The primary binding gives no name, so the secondary one does: device 0xFFFF is the keyboard
    // and its key 0x1E is A.
    EXPECT_EQ(Input.GetControlName(12), "A");
    EXPECT_EQ(Input.GetControlName(13), "") << "that joystick isn't there";
    // Action numbers outside the table, below 0 or from 96 on, give an empty name.
    EXPECT_EQ(Input.GetControlName(-1), "");
    EXPECT_EQ(Input.GetControlName(96), "");
}
