#pragma once

#include "Services/InputPlatForm_K.h"
#include "platform/InputDevices.h"

#include <algorithm>
#include <array>
#include <memory>
#include <optional>
#include <vector>

class RegistryKey_K;

/// What a player presses: a key, a mouse button, a control of a joystick. Stored in the settings as one word.
struct PcBinding {
    static constexpr int None = -3, Mouse = -2, Keyboard = -1;  ///< 0 and above: the joystick of that number

    int16_t  Device = None;
    uint16_t Code   = 0;

    static PcBinding FromWord(uint32_t word) { return { static_cast<int16_t>(word), static_cast<uint16_t>(word >> 16) }; }
};

/// Input on a PC. Standard pads go through the bindings of the game's scripts; keyboard, mouse and joysticks through
/// those of the settings. Each player may use all of it at any time.
class WinInput_K : public InputPlatForm_K {
public:
    static constexpr int MaxPads = 2;

    WinInput_K();

    bool        Init() override;
    void        Close() override { Hardware = nullptr; }
    void        AddDevice() override;  ///< a third one is ignored
    void        UpdateInput(float dt) override;
    int         GetPadStatus(int pad) const override { return 0; }
    std::string GetControlName(int action, int pad = 0, bool severalPlay = false) const override;
    std::string GetOtherControlName(int action, int pad = 0) const override;

    /// Bindings, mouse sensitivity and the like. The key is that of the product.
    void ReadSettings(const RegistryKey_K& key);

protected:
    float GetControlValue(int pad, PadControl control, bool digital) const override;

private:
    static constexpr int MaxPlayers = 8, ContextCount = 3, ActionsPerContext = 32;

    struct BindingPair {
        PcBinding Primary, Secondary;
    };

    /// Each group of actions begins with the four directions.
    static constexpr bool IsDirection(size_t action) { return action % ActionsPerContext < 4; }

    /// Whose keys a pad's player has: whose turn it is changes places with the first one.
    size_t      GetPlace(int pad) const { return static_cast<size_t>(pad + std::max(Turn, 0)) % MaxPads; }
    BindingPair GetBindings(int pad, size_t action) const;
    BindingPair LeaveSharedKeys(BindingPair pair, size_t place, size_t action) const;
    BindingPair GetKnownBindings(int pad, int action) const;
    bool        PrefersSecond(int pad, int action) const;

    void  ReadHardware();
    void  ReadPad(int pad);
    void  AddKeysAndJoysticks(int pad);
    void  ReadMouse();
    void  WatchDebugKeys();
    bool  IsKeyDown(int key) const { return Keys[static_cast<size_t>(key)]; }
    bool  TellsHisKeys(int pad, size_t action) const;
    float GetBindingValue(PcBinding binding, bool digital) const;
    float GetJoystickValue(const platform::JoystickState& joystick, int code, bool digital) const;

    std::unique_ptr<platform::InputDevices>                Hardware;
    std::array<std::optional<platform::PadState>, MaxPads> Pads;
    std::array<bool, MaxPads>                              UsesPad{};         ///< of all that the player has, touched last
    std::array<bool, MaxPads>                              SteersBySecond{};  ///< his directions were last pressed by their second keys
    platform::KeyStates                                    Keys{};
    std::vector<platform::JoystickState>                   Joysticks;
    platform::MouseState                                   Mouse;
    std::array<std::vector<BindingPair>, MaxPlayers>       PlayerBindings;  ///< by action number
    bool                                                   InvertY          = false;
    uint32_t                                               MouseSensitivity = 50;  ///< 0 to 100
    bool                                                   DebugKeysDown    = false;
};
