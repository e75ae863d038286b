#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

struct _SDL_GameController;
struct _SDL_Joystick;
union SDL_Event;

namespace platform {

/// Keys are numbered as the first PC keyboards did, those that came later from 128 on: 1 is Escape, 200 the arrow up.
using KeyStates = std::array<bool, 256>;

struct MouseState {
    int                 X = 0, Y = 0;  ///< way since the last reading, in pixels to the right and down
    int                 Wheel = 0;     ///< turns since the last reading, away from the user
    std::array<bool, 8> Buttons{};     ///< left, right, middle, others
};

/// A joystick that is no standard pad.
struct JoystickState {
    std::array<int, 8> Axes{};                  ///< X, Y, Z, turns around them, two sliders: -256 to 256
    std::array<int, 4> Hats{ -1, -1, -1, -1 };  ///< hundredths of a degree, clockwise from the top; -1: centred
    uint32_t           Buttons = 0;             ///< a bit for each
};

enum PadButton : uint16_t {
    PadUp            = 0x1,
    PadDown          = 0x2,
    PadLeft          = 0x4,
    PadRight         = 0x8,
    PadStart         = 0x10,
    PadBack          = 0x20,
    PadLeftStick     = 0x40,
    PadRightStick    = 0x80,
    PadLeftShoulder  = 0x100,
    PadRightShoulder = 0x200,
    PadA             = 0x1000,
    PadB             = 0x2000,
    PadX             = 0x4000,
    PadY             = 0x8000,
};

struct PadState {
    uint16_t Buttons     = 0;  ///< PadButton
    uint8_t  LeftTrigger = 0, RightTrigger = 0;
    int16_t  LeftX = 0, LeftY = 0, RightX = 0, RightY = 0;  ///< to the right and up
};

/// Everything that the player holds in their hands. Needs the window, whose events move keys and mouse.
class InputDevices {
public:
    static std::unique_ptr<InputDevices> Open();
    ~InputDevices();
    InputDevices(const InputDevices&)            = delete;
    InputDevices& operator=(const InputDevices&) = delete;

    // What was pressed since the last reading is down in this one, even if it is up again.
    /// Pressed anew since then, a key is up in this reading, and down in the next: of quick taps none is lost in slow pictures.
    KeyStates  ReadKeys();
    MouseState ReadMouse();
    /// What was written since the last reading, in UTF-8; '\b' for each character that was rubbed out.
    std::string ReadText() { return std::exchange(Text, {}); }

    int           GetJoystickCount() const { return static_cast<int>(Joysticks.size()); }  ///< those of the start
    JoystickState ReadJoystick(int index);

    std::optional<PadState> ReadPad(int index);  ///< nothing while no such pad is plugged in

    static std::string GetKeyName(int key);  ///< on the user's keyboard, in UTF-8; empty for no key

private:
    InputDevices() = default;
    static int Watch(void* self, SDL_Event* event);
    void       WatchKey(const SDL_Event& event);
    void       WatchMouseButton(const SDL_Event& event);
    /// What moved and was pressed while another window was in front wasn't meant for this one.
    void ForgetTheMeantime();
    void FindPads();
    void ClosePads();

    template <class System>
    struct Opened {
        System*  Handle;
        int32_t  Id;        ///< by which events name it
        uint32_t Taps = 0;  ///< a bit for each button that was pressed since the last reading
    };

    KeyStates                                Keys{}, LastKeys{};
    std::array<int, 256>                     KeyTaps{};  ///< not yet read
    MouseState                               Mouse;
    std::array<bool, 8>                      TappedMouseButtons{};
    std::string                              Text;
    std::vector<Opened<_SDL_Joystick>>       Joysticks;
    std::vector<Opened<_SDL_GameController>> Pads;
    bool                                     PadsChanged = true;
};

}  // namespace platform
