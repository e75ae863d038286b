/*
 * Turns keys, mouse, joysticks and pads into the action values of each input device, and finds the
 * names by which texts call a player's controls. UpdateInput reads the hardware once a frame,
 * evaluates the pads, adds keys and joysticks on top, and lets the base class finish. Bindings
 * start from a default table, which ReadSettings may replace player by player. Along the way
 * UsesPad and SteersBySecond remember what each player last used, and the naming methods read them
 * so that texts follow the player's hands.
 */
#include "LIBPC_Common/WinInput_K.h"

#include "Base/EnumTable.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Kernel/Language_K.h"
#include "LIBPC_Common/RegistryKey_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "Rendering/Renderer_K.h"
#include "platform/Text.h"

#include <algorithm>
#include <cstdio>

namespace {

/// Keys that the code itself names, by their number on the keyboard.
enum Key : uint16_t {
    KeyEscape       = 1,
    KeyReturn       = 28,
    KeyLeftControl  = 29,
    KeyLeftShift    = 42,
    KeyRightShift   = 54,
    KeySpace        = 57,
    KeyPadMinus     = 74,
    KeyPadPlus      = 78,
    KeyRightControl = 157,
    KeyUp           = 200,
    KeyPageUp       = 201,
    KeyLeft         = 203,
    KeyRight        = 205,
    KeyDown         = 208,
    KeyPageDown     = 209,
};

// These keys are fixed: menus read them directly, apart from the bindings, so no settings can take
// them away. Three menu keys share Escape.
constexpr EnumTable<MenuKey, int> MenuKeys{
    { MenuKey::Return, KeyReturn },  { MenuKey::Space, KeySpace },   { MenuKey::Escape, KeyEscape },
    { MenuKey::Escape2, KeyEscape }, { MenuKey::None, 0 },           { MenuKey::Escape3, KeyEscape },
    { MenuKey::Up, KeyUp },          { MenuKey::Down, KeyDown },     { MenuKey::Left, KeyLeft },
    { MenuKey::Right, KeyRight },    { MenuKey::PageUp, KeyPageUp }, { MenuKey::PageDown, KeyPageDown },
    { MenuKey::Minus, KeyPadMinus }, { MenuKey::Plus, KeyPadPlus },
};

constexpr int WheelUp = 8, WheelDown = 9;  // after the mouse's eight buttons

// A joystick's control: kind * 256 + index * 16 + direction, or kind * 256 + number for a button.
enum JoystickKind { JoystickButton, JoystickHat, JoystickSlider, JoystickTurn, JoystickAxis, JoystickKindCount };

// The second axis in its positive direction is 4 * 256 + 1 * 16 + 1 = 1041. GetJoystickValue and
// GetJoystickText take the code apart again, so all three must agree.
constexpr int AxisCode(JoystickKind kind, int index, bool positive)
{
    return kind * 256 + index * 16 + positive;
}

// Buttons are kind 0, so a joystick code such as 10 is simply button 10; AxisCode makes the
// others.
struct DefaultBinding {
    uint16_t Key;
    uint16_t Joystick;  ///< control of the first one
};

/// What works without any settings: the actions are numbered like a pad's controls.
constexpr EnumTable<PadControl, DefaultBinding> DefaultBindings{
    { PadControl::A, { 81, 0 } },
    { PadControl::B, { 80, 1 } },
    { PadControl::X, { 79, 2 } },
    { PadControl::Y, { 75, 3 } },
    { PadControl::LB, { 71, 10 } },
    { PadControl::RB, { 72, 11 } },
    { PadControl::LT, { 55, 12 } },
    { PadControl::RT, { 12, 13 } },
    { PadControl::LStick, { 181, 15 } },
    { PadControl::RStick, { 73, 14 } },
    { PadControl::Back, { 156, 8 } },
    { PadControl::Start, { 78, 9 } },
    { PadControl::Left, { 82, 6 } },
    { PadControl::Right, { 83, 7 } },
    { PadControl::Up, { 76, 4 } },
    { PadControl::Down, { 77, 5 } },
    { PadControl::LAnalogLeft, { 203, AxisCode(JoystickAxis, 0, false) } },
    { PadControl::LAnalogRight, { 205, AxisCode(JoystickAxis, 0, true) } },
    { PadControl::LAnalogUp, { 200, AxisCode(JoystickAxis, 1, false) } },
    { PadControl::LAnalogDown, { 208, AxisCode(JoystickAxis, 1, true) } },
    { PadControl::RAnalogLeft, { 211, AxisCode(JoystickTurn, 2, false) } },
    { PadControl::RAnalogRight, { 209, AxisCode(JoystickTurn, 2, true) } },
    { PadControl::RAnalogUp, { 199, AxisCode(JoystickAxis, 2, false) } },
    { PadControl::RAnalogDown, { 207, AxisCode(JoystickAxis, 2, true) } },
};

/// The axis that a slider, a turn or an axis of a joystick stands for; -1: none.
int FindAxis(int kind, int index)
{
    // The axes lie in one array: 0 to 2 for axes, 3 to 5 for turns, 6 and 7 for sliders. Turn 2 is
    // therefore 5, and slider 2 doesn't exist. Buttons and hats have a count of 0 and give -1. The
    // kind must be below JoystickKindCount, which the caller checks.
    constexpr int first[] = { -1, -1, 6, 3, 0 }, count[] = { 0, 0, 2, 3, 3 };
    return index < count[kind] ? first[kind] + index : -1;
}

/// How texts name a pad's controls: by their signs.
constexpr EnumTable<PadControl, const char*> PadSigns{
    { PadControl::A, "CROSS" },         { PadControl::B, "CIRCLE" },       { PadControl::X, "SQUARE" },
    { PadControl::Y, "TRIANGLE" },      { PadControl::LB, "L1" },          { PadControl::RB, "R1" },
    { PadControl::LT, "L2" },           { PadControl::RT, "R2" },          { PadControl::LStick, "L3" },
    { PadControl::RStick, "R3" },       { PadControl::Back, "SELECT" },    { PadControl::Start, "START" },
    { PadControl::Left, "LEFT" },       { PadControl::Right, "RIGHT" },    { PadControl::Up, "UP" },
    { PadControl::Down, "DOWN" },       { PadControl::LAnalogLeft, "L3" }, { PadControl::LAnalogRight, "L3" },
    { PadControl::LAnalogUp, "L3" },    { PadControl::LAnalogDown, "L3" }, { PadControl::RAnalogLeft, "R3" },
    { PadControl::RAnalogRight, "R3" }, { PadControl::RAnalogUp, "R3" },   { PadControl::RAnalogDown, "R3" },
};

bool IsTouched(const platform::PadState& pad)
{
    // Half of each range, so that a stick which doesn't quite return to its centre isn't taken for
    // a hand on the pad.
    constexpr int triggerHalf = 128, stickHalf = 16384;

    return pad.Buttons != 0 || std::max(pad.LeftTrigger, pad.RightTrigger) >= triggerHalf
        || std::ranges::any_of(std::array{ pad.LeftX, pad.LeftY, pad.RightX, pad.RightY },
                               [](int16_t way) { return std::abs(int{ way }) >= stickHalf; });
}

bool IsHatTowards(int angle, int direction)
{
    constexpr int quarter = 9000;
    // Angles are in hundredths of a degree, and a negative one means that the hat is at rest.
    // Adding half a quarter centres each direction on its angle: 33000 gives 37500 / 9000 = 4,
    // which wraps to direction 0. A diagonal counts for one direction only, as 4500 gives 1.
    return angle >= 0 && (angle + quarter / 2) / quarter % 4 == direction;
}

// ---- Names of controls -----------------------------------------------------------------------------

enum TextId {
    TextMouse     = 15547,
    TextJoystick  = 15548,
    TextPadKey    = 15611,
    TextEnter     = 15612,
    TextDelete    = 15622,
    TextWheelUp   = 15625,
    TextWheelDown = 15626,
    TextAxis      = 15629,
    TextTurn      = 15630,
    TextHat       = 15631,
    TextSlider    = 15632,
    TextButton    = 15633,
    TextFullStop  = 15634,
    TextComma     = 15635,
    TextSlash     = 15636,
};

// The number of a key and that of its translated text. GetKeyText looks here before it tries
// anything else.
constexpr std::pair<int, int> KeyTexts[] = {
    { 14, 15601 },  { 15, 15602 },  { 28, 15603 },  { 29, 15604 },  { 157, 15605 }, { 42, 15606 },  { 54, 15607 },  { 56, 15608 },
    { 184, 15609 }, { 57, 15610 },  { 199, 15613 }, { 200, 15614 }, { 208, 15615 }, { 203, 15616 }, { 205, 15617 }, { 207, 15618 },
    { 201, 15619 }, { 209, 15620 }, { 210, 15621 }, { 211, 15622 }, { 219, 15623 }, { 220, 15624 },
};

/// Digits of the number pad, from 0.
constexpr int PadDigits[] = { 82, 79, 80, 81, 75, 76, 77, 71, 72, 73 };
constexpr int KeyPadEnter = 156, KeyPadPoint = 83;

// The arguments go to a C function, so strings must be passed as char pointers. Text beyond 255
// characters is cut off.
template <class... Arguments>
std::string Format(const char* format, Arguments... arguments)
{
    char text[256];
    std::snprintf(text, sizeof text, format, arguments...);
    return text;
}

std::string GetKeyText(int key)
{
    for (const auto& [named, text] : KeyTexts) {
        if (key == named)
            return Language_K::GetText(text);
    }
    // The place in PadDigits is the digit: key 79 stands at place 1 and is shown as 1.
    const auto digit = std::find(std::begin(PadDigits), std::end(PadDigits), key);
    if (digit != std::end(PadDigits))
        return Format("%s - %d", Language_K::GetText(TextPadKey), static_cast<int>(digit - PadDigits));
    if (key == KeyPadEnter)
        return Format("%s - %s", Language_K::GetText(TextPadKey), Language_K::GetText(TextEnter));
    if (key == KeyPadPoint)  // a point alone is hard to see
        return Format("%s - . (%s)", Language_K::GetText(TextPadKey), Language_K::GetText(TextDelete));

    constexpr std::string_view onPad = "Keypad ";
    // The system's name comes as UTF-8, while the texts it is joined with are in the western
    // encoding.
    const std::string          name  = platform::WesternFromUtf8(platform::InputDevices::GetKeyName(key));
    // Specks on a card, and in a sentence they seem to belong to it.
    for (const auto& [mark, text] : { std::pair{ ".", TextFullStop }, { ",", TextComma }, { "/", TextSlash } })
        if (name == mark && *Language_K::GetText(text))
            return Language_K::GetText(text);
    // The English prefix gives way to the translated word, and only what follows it is kept.
    return name.starts_with(onPad) ? Format("%s - %s", Language_K::GetText(TextPadKey), &name[onPad.size()]) : name;
}

/// At once, not in turns.
bool DoSeveralPlay()
{
    // Only the first game counts. Before there is a manager or a game, the answer is no.
    const Game_K* const game = gData.GameMgr && gData.GameMgr->GetGameCount() > 0 ? gData.GameMgr->GetGame(0) : nullptr;
    return game && game->GetPlayerSlotCount() > 1;
}

std::string GetMouseText(int code)
{
    const char* mouse = Language_K::GetText(TextMouse);
    if (code == WheelUp || code == WheelDown)
        return Format("%s - %s", mouse, Language_K::GetText(code == WheelUp ? TextWheelUp : TextWheelDown));
    return Format("%s - %s %d", mouse, Language_K::GetText(TextButton), code);
}

std::string GetJoystickText(int joystick, int code)
{
    const std::string name = Format("%s %d - ", Language_K::GetText(TextJoystick), joystick);
    // Code 1041 gives kind 4 and index 1, and its lowest bit is set, so the text ends in "Y+".
    const int         kind = code >> 8, index = code >> 4 & 0xF;
    switch (kind) {
    case JoystickButton:
    case JoystickHat:
        return Format("%s%s %d", name.c_str(), Language_K::GetText(kind == JoystickButton ? TextButton : TextHat), code & 0xFF);
    case JoystickSlider:
    case JoystickTurn:
    case JoystickAxis: {
        constexpr TextId texts[] = { TextSlider, TextTurn, TextAxis };
        // Indices above 2 share the letter Z, which also keeps the lookup inside the three
        // letters.
        return Format("%s%s %c%c", name.c_str(), Language_K::GetText(texts[kind - JoystickSlider]), "XYZ"[std::min(index, 2)],
                      code & 1 ? '+' : '-');
    }
    default: return {};
    }
}

}  // namespace

WinInput_K::WinInput_K()
{
    // Every player starts with the same bindings, and a pair's place in the list is the number of
    // its action. The joystick's control is the secondary binding, on joystick 0. Keys that two
    // players have in common are sorted out later, in LeaveSharedKeys.
    for (std::vector<BindingPair>& pairs : PlayerBindings) {
        for (const auto& [control, binding] : DefaultBindings)
            pairs.push_back({ { PcBinding::Keyboard, binding.Key }, { 0, binding.Joystick } });
    }
}

bool WinInput_K::Init()
{
    InputPlatForm_K::Init();
    Hardware = platform::InputDevices::Open();
    // Without hardware UpdateInput still resets the devices and runs the base class, but reads
    // nothing.
    if (!Hardware) {
        Console_K::PrintError("Can't init KeyboardDevice");
        return false;
    }
    Console_K::Print("KeyBoard detected...");
    Console_K::Print("Mouse detected...");
    const int joysticks = Hardware->GetJoystickCount();
    if (joysticks == 0)
        Console_K::Print("No JoyStick found....");
    else
        Console_K::Print("Found %d joystick", joysticks);
    Console_K::Print("InputMgr OK...");
    return true;
}

void WinInput_K::AddDevice()
{
    // A device's number is also its index into Pads and UsesPad, so there must be no more devices
    // than pads.
    if (Devices.GetCount() < MaxPads)
        InputPlatForm_K::AddDevice();
}

void WinInput_K::ReadSettings(const RegistryKey_K& key)
{
    uint32_t value = 0;
    // NbPlayer serves only as a sign that settings were saved. Without it all defaults stay.
    if (!key.ReadDword("NbPlayer", value))
        return;
    if (key.ReadDword("InvertYAxis", value))
        InvertY = value != 0;
    if (key.ReadDword("MouseSensitivity", value))
        MouseSensitivity = std::min(value, 100u);

    for (int player = 0; player < MaxPlayers; ++player) {
        RegistryKey_K controls;
        uint32_t      contexts = 0;
        // The players' keys end in Controls00, Controls01 and so on. A player without one, or
        // without a count of contexts, keeps his present bindings.
        if (!controls.Open(Format("%s\\Controls%02d\\", gData.ProductKeyPath.c_str(), player))
            || !controls.ReadDword("NbContext", contexts))
            continue;
        std::vector<BindingPair>& pairs = PlayerBindings[static_cast<size_t>(player)];
        // The count is capped, so an oversized number in the registry can't blow up the list. A
        // count of 0 leaves the player without bindings of his own.
        pairs.resize(std::min<size_t>(contexts, ContextCount) * ActionsPerContext);
        for (size_t i = 0; i < pairs.size(); ++i) {
            const auto context = static_cast<int>(i / ActionsPerContext), action = static_cast<int>(i % ActionsPerContext);
            // The action's place in the list is split into context and action to form the name of
            // the value. A value that is missing leaves the binding at that place as it was.
            if (controls.ReadDword(Format("Control.%02d.%02d.Primary", context, action), value))
                pairs[i].Primary = PcBinding::FromWord(value);
            if (controls.ReadDword(Format("Control.%02d.%02d.Secondary", context, action), value))
                pairs[i].Secondary = PcBinding::FromWord(value);
        }
    }
}

void WinInput_K::UpdateInput(float dt)
{
    // This has to come first, because AddKeysAndJoysticks adds to the values it finds.
    ResetDevices();
    if (Hardware) {
        ReadHardware();
        for (int pad = 0; pad < Devices.GetCount(); ++pad)
            ReadPad(pad);
        // Turn is negative when nobody takes turns. At this point the values come from the pads
        // alone; keys are added afterwards, and GetBindings finds the right player for them.
        if (Turn >= 0)
            ShareActions();
        // Coming after ReadPad, a pressed key has the last word on UsesPad when both are used in
        // the same frame.
        for (int pad = 0; pad < Devices.GetCount(); ++pad)
            AddKeysAndJoysticks(pad);
        ReadMouse();
        WatchDebugKeys();
    }
    InputPlatForm_K::UpdateInput(dt);
}

void WinInput_K::ReadHardware()
{
    Keys      = Hardware->ReadKeys();
    Mouse     = Hardware->ReadMouse();
    TypedText = Hardware->ReadText();
    Joysticks.clear();
    for (int i = 0; i < Hardware->GetJoystickCount(); ++i)
        Joysticks.push_back(Hardware->ReadJoystick(i));
    // Any key counts as activity of the first device, whoever pressed it.
    if (Devices.GetCount() > 0 && std::ranges::count(Keys, true) > 0)
        Devices[0].Activity = ~0u;
}

void WinInput_K::ReadPad(int pad)
{
    const auto                         player = static_cast<size_t>(pad);
    std::optional<platform::PadState>& state  = Pads[player];
    const bool                         wasIn  = state.has_value();

    state = Hardware->ReadPad(pad);
    // An unplugged pad no longer counts as the one in the player's hands, so texts go back to
    // naming keys. Leaving here also keeps the lines below from reading an empty state.
    if (!state) {
        UsesPad[player] = false;
        return;
    }
    // A pad that has just been plugged in counts as used before anyone touches it. The mark then
    // stays through idle frames until a key clears it or the pad goes. In turns, every pad marks
    // entry 0.
    UsesPad[Turn < 0 ? player : 0] |= !wasIn || IsTouched(*state);
    EvaluateActions(pad);
    if (state->Buttons != 0)
        Devices[pad].Activity = ~0u;
}

float WinInput_K::GetControlValue(int pad, PadControl control, bool digital) const
{
    constexpr uint16_t buttons[] = {
        platform::PadA,
        platform::PadB,
        platform::PadX,
        platform::PadY,
        platform::PadLeftShoulder,
        platform::PadRightShoulder,
        0,
        0,
        platform::PadLeftStick,
        platform::PadRightStick,
        platform::PadBack,
        platform::PadStart,
        platform::PadLeft,
        platform::PadRight,
        platform::PadUp,
        platform::PadDown,
    };
    // The pad must be connected, since its state is read without a check.
    const platform::PadState& state = *Pads[static_cast<size_t>(pad)];
    // Each direction gets its own half of the stick and 0 for the other: LeftX of -16384 gives
    // about 0.5 to the left and nothing to the right. The negation happens in int, so -32768
    // becomes 32768 and is clamped to a full 1.
    const auto                half  = [](int thumb) { return static_cast<float>(std::clamp(thumb, 0, 32767)) / 32767; };
    switch (control) {
    case PadControl::LT: return static_cast<float>(state.LeftTrigger) / 255;
    case PadControl::RT: return static_cast<float>(state.RightTrigger) / 255;
    case PadControl::LAnalogLeft: return half(-state.LeftX);
    case PadControl::LAnalogRight: return half(state.LeftX);
    case PadControl::LAnalogUp: return half(state.LeftY);
    case PadControl::LAnalogDown: return half(-state.LeftY);
    case PadControl::RAnalogLeft: return half(-state.RightX);
    case PadControl::RAnalogRight: return half(state.RightX);
    case PadControl::RAnalogUp: return half(state.RightY);
    case PadControl::RAnalogDown: return half(-state.RightY);
    // The table has an entry for each control before LAnalogLeft, and the comparison keeps the
    // index inside it. The triggers have zeros there because they are handled above.
    default: return control < PadControl::LAnalogLeft && (state.Buttons & buttons[static_cast<size_t>(control)]) ? 1 : 0;
    }
}

/// What only the first player has keys for, such as the pause, he presses for whose turn it is.
WinInput_K::BindingPair WinInput_K::GetBindings(int pad, size_t action) const
{
    const auto isThere = [](const BindingPair& pair) {
        return pair.Primary.Device != PcBinding::None || pair.Secondary.Device != PcBinding::None;
    };
    // The place whose turn it is comes first, then the pad's own. An action beyond the end of a
    // list counts as unbound, and a pair with just one binding is enough to end the search.
    for (const size_t place : { GetPlace(pad), static_cast<size_t>(pad) }) {
        const std::vector<BindingPair>& pairs = PlayerBindings[place];
        // A player who is alone keeps every key. With several, a pair that loses both its keys is
        // still returned, and the other place isn't tried.
        if (action < pairs.size() && isThere(pairs[action]))
            return Turn >= 0 || DoSeveralPlay() ? LeaveSharedKeys(pairs[action], place, action) : pairs[action];
    }
    return {};
}

/// Where several play, a key that both have is the second player's, unless he has a pad in his hands. Also in turns: he may still press it.
WinInput_K::BindingPair WinInput_K::LeaveSharedKeys(BindingPair pair, size_t place, size_t action) const
{
    // The owner keeps all his keys, and the other one loses those that clash. Place 0 owns them
    // only when no turns are taken and the second player holds a pad.
    const size_t owner = Turn < 0 && UsesPad[1] ? 0 : 1;
    if (place == owner)
        return pair;
    const std::vector<BindingPair>& others = PlayerBindings[owner];
    // Only actions of the same context can clash. If a context had 24 actions, action 30 would be
    // compared with 24 to 47. Mouse and joystick bindings are never taken away.
    const size_t                    first  = action - action % ActionsPerContext;
    for (size_t other = first; other < std::min(first + ActionsPerContext, others.size()); ++other)
        for (const PcBinding& taken : { others[other].Primary, others[other].Secondary })
            for (PcBinding* const own : { &pair.Primary, &pair.Secondary })
                if (taken.Device == PcBinding::Keyboard && own->Device == PcBinding::Keyboard && own->Code == taken.Code)
                    *own = {};
    return pair;
}

void WinInput_K::AddKeysAndJoysticks(int pad)
{
    constexpr float half = 0.5f;

    InputDevice& device = Devices[pad];
    for (size_t action = 0; action < device.Actions.size(); ++action) {
        const auto [firstKey, secondKey] = GetBindings(pad, action);
        const bool  digital              = Bindings[static_cast<int>(action)].Digital;
        const float first = GetBindingValue(firstKey, digital), second = GetBindingValue(secondKey, digital);
        float&      value = device.Actions[action].Value;
        // Added to the pad's value and capped: a stick at 0.7 and a pressed key make 1, not 1.7.
        value             = std::min(value + first + second, 1.0f);
        // A joystick that is barely moved still acts, but doesn't change what the texts call the
        // player's controls.
        if (first + second < half)
            continue;
        UsesPad[static_cast<size_t>(pad)] = false;
        // Notes which of his two sets of directions the player steers with, for PrefersSecond.
        // When both are equally strong the first wins.
        if (IsDirection(action) && TellsHisKeys(pad, action))
            SteersBySecond[GetPlace(pad)] = second > first;
    }
    // Every device gets the same menu keys from the one keyboard.
    for (const auto& [menuKey, key] : MenuKeys)
        device.MenuKeys[static_cast<size_t>(menuKey)] = IsKeyDown(key);
}

/// A direction of his own, in play or on a card, unless it chooses there. Everybody may choose in a menu with the arrows.
bool WinInput_K::TellsHisKeys(int pad, size_t action) const
{
    constexpr size_t right = 1;  // in play; left comes before it

    // Where up and down choose a row, left and right still tell which keys he uses.
    const bool choosesRow = ChoosesRows && action > right;
    return !ChoosesInMenu && !choosesRow && (pad == 0 || (Turn < 0 && DoSeveralPlay()));
}

float WinInput_K::GetBindingValue(PcBinding binding, bool digital) const
{
    const size_t code = binding.Code;
    // While text is being typed, keys trigger no actions. The yes or no becomes 1 or 0.
    if (binding.Device == PcBinding::Keyboard)
        return !TakesText && code < Keys.size() && Keys[code];
    if (binding.Device == PcBinding::Mouse) {
        // The wheel has to be tested before the buttons, as its codes aren't indices into them.
        // Its sign gives the direction, and its speed is ignored.
        if (code == WheelUp || code == WheelDown)
            return code == WheelUp ? Mouse.Wheel > 0 : Mouse.Wheel < 0;
        return code < Mouse.Buttons.size() && Mouse.Buttons[code];
    }
    // Devices from 0 upwards are joysticks. A binding to one that isn't connected gives 0, so it
    // may stay in the settings.
    const bool exists = binding.Device >= 0 && static_cast<size_t>(binding.Device) < Joysticks.size();
    return exists ? GetJoystickValue(Joysticks[static_cast<size_t>(binding.Device)], binding.Code, digital) : 0;
}

float WinInput_K::GetJoystickValue(const platform::JoystickState& joystick, int code, bool digital) const
{
    constexpr float full = 255;
    const int       kind = code >> 8, number = code & 0xFF, index = number >> 4, direction = number & 0xF;
    // Codes can come straight from the registry, so kind, button, hat and axis are each checked
    // before they are used as an index or a shift.
    if (kind >= JoystickKindCount)
        return 0;
    // The buttons are the bits of one word, so numbers from 32 on can't exist.
    if (kind == JoystickButton)
        return number < 32 && (joystick.Buttons >> number & 1);
    if (kind == JoystickHat)
        return static_cast<size_t>(index) < joystick.Hats.size() && IsHatTowards(joystick.Hats[static_cast<size_t>(index)], direction);

    const int axis = FindAxis(kind, index);
    if (axis < 0 || direction > 1)
        return 0;
    // The sign is turned so that the wanted direction is positive. At -51 the negative direction
    // gives 51 / 255 = 0.2 and the positive one 0; a digital action answers only above 128, about
    // halfway.
    const int way = joystick.Axes[static_cast<size_t>(axis)] * (direction ? 1 : -1);
    return digital ? way > 128 : std::min(static_cast<float>(std::max(way, 0)) / full, 1.0f);
}

void WinInput_K::ReadMouse()
{
    // With the camera mouse off the movement stays 0, while buttons and wheel are still read
    // below.
    MouseX = MouseY = 0;
    if (!gData.EngineFlags.Has(EngineFlag::CameraMouseOff)) {
        // A sensitivity of 0 gives a factor of 0.5, 50 gives 1.25 and 100 gives 2, so the mouse
        // never stops entirely.
        const float factor = static_cast<float>(MouseSensitivity) / 100 * 1.5f + 0.5f;
        MouseX             = static_cast<float>(Mouse.X) * factor;
        MouseY             = static_cast<float>(InvertY ? Mouse.Y : -Mouse.Y) * factor;
    }
    MouseButtons = Mouse.Buttons;
    MouseWheel   = static_cast<float>(Mouse.Wheel);
    if (Devices.GetCount() > 0 && std::find(MouseButtons.begin(), MouseButtons.end(), true) != MouseButtons.end())
        Devices[0].Activity = ~0u;

    // Without a window there is no pointer to follow, and the cursor keeps its last place.
    if (!gWin.MainWindow)
        return;
    gWin.MainWindow->ConfinePointer(gData.EngineFlags.Has(EngineFlag::FullScreen));
    gWin.MainWindow->HoldMouse(HoldsMouse);
    const platform::Size  size    = gWin.MainWindow->GetSize();
    const platform::Point pointer = gWin.MainWindow->GetPointer();
    // A window without a surface would mean dividing by zero. The cursor is a fraction of the
    // window, and its height is then stretched around the middle: with a pixel aspect of 1.25 the
    // top edge becomes -0.125, which lies in the bar outside the picture.
    if (size.Width > 0 && size.Height > 0) {
        CursorX = static_cast<float>(pointer.X) / static_cast<float>(size.Width);
        CursorY = static_cast<float>(pointer.Y) / static_cast<float>(size.Height);
        // A picture that is wider than the window stands between two bars.
        CursorY = (CursorY - 0.5f) * gData.MainRdr->GetPixelAspect() + 0.5f;
    }
}

void WinInput_K::WatchDebugKeys()
{
    const bool down = gData.EngineFlags.Has(EngineFlag::L2R2) && IsKeyDown(KeyRightShift) && IsKeyDown(KeyLeftShift)
                   && IsKeyDown(KeyRightControl) && IsKeyDown(KeyLeftControl);
    // Runs once for each press: the keys must be released before the script can be started again.
    if (down && !DebugKeysDown)
        gData.Cons->Execute("Source PS2User.tsc");
    DebugKeysDown = down;
}

bool WinInput_K::PrefersSecond(int pad, int action) const
{
    // For the first place the second binding is preferred for directions only; for the others it
    // is preferred for every action.
    return SteersBySecond[GetPlace(pad)] && (GetPlace(pad) > 0 || IsDirection(static_cast<size_t>(action)));
}

/// What texts call his, the preferred one first.
WinInput_K::BindingPair WinInput_K::GetKnownBindings(int pad, int action) const
{
    // The default bindings name a joystick even when none is connected, so such bindings are
    // dropped before anything is shown. Keyboard and mouse pass the comparison because it is
    // signed.
    BindingPair pair = GetBindings(pad, static_cast<size_t>(action));
    for (PcBinding* const binding : { &pair.Primary, &pair.Secondary })
        if (binding->Device >= std::ssize(Joysticks))
            *binding = {};
    // After the swap the primary binding is empty only if both are, so callers can show it without
    // looking at the other.
    if (pair.Primary.Device == PcBinding::None || (PrefersSecond(pad, action) && pair.Secondary.Device != PcBinding::None))
        std::swap(pair.Primary, pair.Secondary);
    return pair;
}

std::string WinInput_K::GetOtherControlName(int action, int pad) const
{
    // Someone with a pad in his hands has no second key to be told about.
    if (action < 0 || action >= InputDevice::ActionCount || pad < 0 || pad >= MaxPads || UsesPad[static_cast<size_t>(pad)])
        return {};
    const PcBinding other = GetKnownBindings(pad, action).Secondary;
    // Only a key is worth naming here; a mouse button or a joystick's control gives an empty text.
    return other.Device == PcBinding::Keyboard ? GetKeyText(other.Code) : std::string();
}

std::string WinInput_K::GetControlName(int action, int pad, bool severalPlay) const
{
    if (action < 0 || action >= InputDevice::ActionCount || pad < 0 || pad >= MaxPads)
        return {};
    if (UsesPad[static_cast<size_t>(pad)]) {
        const Binding& bound   = Bindings[action];
        // A negative number means unbound. The secondary control stands in for the primary, and
        // with neither the name is empty.
        const int      control = bound.Primary >= 0 ? bound.Primary : bound.Secondary;
        return control >= 0 ? std::string(1, static_cast<char>(Language_K::FindButtonName(PadSigns[static_cast<PadControl>(control)])))
                            : std::string();
    }

    // The arrows and the mouse lie at both sides of the second player's number pad.
    const bool sharesKeyboard = severalPlay && std::ranges::count(UsesPad, true) == 0;

    // There are keys for it too, but the first player has the mouse at hand.
    constexpr int firstTurnOfView = 4, lastTurnOfView = 7;
    // The mouse is named without a look at the bindings. When the camera mouse is off ReadMouse
    // reports no movement, so the keys are named instead.
    if (GetPlace(pad) == 0 && !sharesKeyboard && action >= firstTurnOfView && action <= lastTurnOfView
        && !gData.EngineFlags.Has(EngineFlag::CameraMouseOff))
        return Language_K::GetText(TextMouse);

    const PcBinding binding = GetKnownBindings(pad, action).Primary;
    // An action without any binding gives an empty text.
    switch (binding.Device) {
    case PcBinding::Keyboard: return GetKeyText(binding.Code);
    case PcBinding::Mouse: return GetMouseText(binding.Code);
    default: return binding.Device >= 0 ? GetJoystickText(binding.Device, binding.Code) : std::string();
    }
}
