/*
 * Connects the names of input actions with the input manager and turns actions into button names
 * for texts. InitGameInputActions runs first: it builds one template from the table of names and
 * keeps a handle for each action, and contexts and GetInputAction depend on both. On the text
 * side, NameButtons finds the marked actions, looks them up in the same table and asks the input
 * manager what the player's device calls them. TakeCommonDevice and ReplaceTextTokens work on
 * finished strings.
 */
#include "Flow/GameInput.h"

#include "Flow/PaddleChecker_G.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Kernel/Language_K.h"
#include "Progress/GameDefinitions.h"
#include "Progress/GameMgr_G.h"
#include "Services/InputPlatForm_K.h"

#include <algorithm>
#include <functional>

namespace {

enum class Feel {
    Stick,    ///< with a dead zone
    Button,   ///< as far as it is pressed
    Digital,  ///< all or nothing
};

struct ActionName {
    const char* Name;
    InputAction Action;
    // Rows of the table that name no feel are buttons.
    Feel        Kind = Feel::Button;
};

// FindInputContext searches from the top and ignores case. An action needs a row here to get a
// state and a handle, so one left out can't be read through GetInputAction.
constexpr ActionName InputActionNames[] = {
    { "LEFT_ACTION", InputAction::Left, Feel::Stick },
    { "RIGHT_ACTION", InputAction::Right, Feel::Stick },
    { "UP_ACTION", InputAction::Up, Feel::Stick },
    { "DOWN_ACTION", InputAction::Down, Feel::Stick },
    { "CAMERA_LEFT_ACTION", InputAction::CameraLeft, Feel::Stick },
    { "CAMERA_RIGHT_ACTION", InputAction::CameraRight, Feel::Stick },
    { "CAMERA_UP_ACTION", InputAction::CameraUp, Feel::Stick },
    { "CAMERA_DOWN_ACTION", InputAction::CameraDown, Feel::Stick },
    { "CAMERA_RESET", InputAction::CameraReset },
    { "PAUSE_MODE", InputAction::PauseMode },
    { "INFOS", InputAction::Infos },
    { "CONTEXT", InputAction::Context },
    { "JUMP", InputAction::Jump },
    { "FIGHT", InputAction::Fight },
    { "DASH", InputAction::Dash, Feel::Digital },
    { "SEARCH", InputAction::Search, Feel::Digital },
    { "HUD", InputAction::Hud },

    { "MINIGAME_0", InputAction::MiniGame0, Feel::Digital },
    { "MINIGAME_1", InputAction::MiniGame1, Feel::Digital },
    { "MINIGAME_2", InputAction::MiniGame2, Feel::Digital },
    { "MINIGAME_3", InputAction::MiniGame3, Feel::Digital },
    { "MINIGAME_4", InputAction::MiniGame4, Feel::Digital },
    { "MINIGAME_5", InputAction::MiniGame5, Feel::Digital },
    { "MINIGAME_6", InputAction::MiniGame6, Feel::Digital },
    { "MINIGAME_7", InputAction::MiniGame7, Feel::Digital },
    { "WII_RACC_X", InputAction::RightAccelerationX },
    { "WII_RACC_Y", InputAction::RightAccelerationY },
    { "WII_RACC_Z", InputAction::RightAccelerationZ },
    { "WII_RPOINT_X", InputAction::RightPointerX },
    { "WII_RPOINT_Y", InputAction::RightPointerY },
    { "WII_RDIST", InputAction::RightDistance },
    { "WII_LACC_X", InputAction::LeftAccelerationX },
    { "WII_LACC_Y", InputAction::LeftAccelerationY },
    { "WII_LACC_Z", InputAction::LeftAccelerationZ },

    { "MENU_UP", InputAction::MenuUp, Feel::Digital },
    { "MENU_DOWN", InputAction::MenuDown, Feel::Digital },
    { "MENU_RIGHT", InputAction::MenuRight, Feel::Digital },
    { "MENU_LEFT", InputAction::MenuLeft, Feel::Digital },
    { "MENU_VALID", InputAction::MenuValid, Feel::Digital },
    { "MENU_CANCEL", InputAction::MenuCancel },
    { "MENU_BACK", InputAction::MenuBack, Feel::Digital },
    { "MENU_VALI2", InputAction::MenuValid2 },
    { "MENU_L1", InputAction::MenuL1 },
    { "MENU_R1", InputAction::MenuR1 },
    { "MENU_START", InputAction::MenuStart },
    { "MENU_SELECT", InputAction::MenuSelect },
};

constexpr float StickDeadZone = 0.2f;
constexpr float FullyPressed  = 0.9f;
constexpr int   NoContext     = -1;

std::string GetReplacement(const TextToken& token)
{
    // A text goes before a glyph. With neither, the answer is empty and the token simply vanishes
    // from the text.
    if (token.TextId >= 1)
        return Language_K::GetText(token.TextId);
    return token.Glyph ? std::string(1, static_cast<char>(token.Glyph)) : std::string();
}

/// A line doesn't end within a name.
std::string KeepTogether(std::string_view name)
{
    // The sign takes two bytes, so a name grows with each blank in it. TakeCommonDevice gets the
    // sign from this function too, and so finds the blanks that were put in here.
    constexpr std::string_view unbrokenBlank = "\xC2\xB2";  // as fonts have it

    std::string whole;
    for (const char letter : name)
        letter == ' ' ? whole += unbrokenBlank : whole += letter;
    return whole;
}

/// "Numpad - 0" reads like a number below 0.
std::string WithoutDash(std::string name)
{
    constexpr std::string_view dash = " - ";

    // "Numpad - 0" becomes "Numpad 0". The single blank that is left is also where NameInARow
    // parts the device from the key.
    if (const size_t place = name.find(dash); place != name.npos)
        name.replace(place, dash.size(), " ");
    return name;
}

/// Several in a row, such as those of all directions. What they have in common is said once: "Numpad 8 4 2 6".
std::string NameInARow(std::string_view actions, const std::function<std::string(InputAction)>& getName)
{
    std::string names, before;
    while (!actions.empty()) {
        const std::string_view word   = actions.substr(0, actions.find(' '));
        const int              action = FindInputContext(word);
        // A word that is no action stays in the row as it is written.
        const std::string      name   = action >= 0 ? getName(static_cast<InputAction>(action)) : std::string(word);
        // All up to the last blank, and that blank: "Numpad 8" gives "Numpad ", so "Numpad 4"
        // after it adds just " 4". For a name without a blank, npos + 1 wraps round to 0 and
        // nothing is shared.
        const std::string      shared = before.substr(0, before.rfind(' ') + 1);
        if (names.empty())
            names = name;
        else if (name != before)
            names += " " + (name.starts_with(shared) ? name.substr(shared.size()) : name);
        before = name;
        // The last word has no blank behind it, and remove_prefix mustn't take more than there is.
        actions.remove_prefix(std::min(word.size() + 1, actions.size()));
    }
    return KeepTogether(names);
}

/// A "+" before them asks for the other keys too, if he plays alone and has some: "W A S D".
std::string NameButtonsOf(std::string_view actions, int player)
{
    const bool asksForAll = actions.starts_with("+ ");
    actions.remove_prefix(asksForAll ? 2 : 0);
    const std::string names = NameInARow(actions, [&](InputAction action) { return GetButtonName(action, player); });
    if (!asksForAll || ScriptMgr().GetNbPlayers() > 1)
        return names;
    const std::string others = NameInARow(
        actions, [&](InputAction action) { return WithoutDash(gData.InputMgr->GetOtherControlName(static_cast<int>(action), player)); });
    return others.empty() ? names : names + KeepTogether("  ") + others;
}

}  // namespace

void InitGameInputActions()
{
    InputPlatForm_K& input = *gData.InputMgr;
    GameMgr_G&       game  = *ScriptMgr().GameMgr;

    game.InputTemplate    = input.CreateTemplate();
    InputStateSet& states = input.GetTemplate(game.InputTemplate);
    for (const ActionName& entry : InputActionNames) {
        const int action = static_cast<int>(entry.Action);
        // The input manager knows a state by its handle and the game by its action, so the handle
        // is kept at the action's number.
        const int handle = game.ActionHandles[static_cast<size_t>(action)] = states.AddState(action);

        InputState& state    = states.GetState(handle);
        // Sticks count from 0.2 on, which hides a slight drift around the centre. Buttons and
        // digital actions have no such lower limit.
        state.PressThreshold = state.LowThreshold = entry.Kind == Feel::Stick ? StickDeadZone : 0;
        state.HighThreshold                       = FullyPressed;
        if (entry.Kind == Feel::Digital)
            input.SetActionValue(action, true);
    }
}

int FindInputContext(std::string_view name)
{
    for (const ActionName& entry : InputActionNames) {
        if (K_StrICmp(entry.Name, name) == 0)
            return static_cast<int>(entry.Action);
    }
    return -1;
}

int CreateInputContext(int pad)
{
    const int context = gData.InputMgr->CreateContext(ScriptMgr().GameMgr->InputTemplate, pad);
    gData.InputMgr->SetContextPad(context, NoContext, pad);
    return context;
}

InputState& GetInputAction(int context, InputAction action)
{
    return gData.InputMgr->GetContextAction(context, ScriptMgr().GameMgr->ActionHandles[static_cast<size_t>(action)]);
}

std::string GetButtonName(InputAction action, int player)
{
    const PaddleChecker_G* const pads = ScriptMgr().PadChecker.Get();
    // A negative pad means that the player has none, and he is then told the names for pad 0.
    // Before there is a checker, the player's number serves as the pad.
    const int                    pad  = pads ? std::max(pads->GetPad(player), 0) : player;
    return WithoutDash(gData.InputMgr->GetControlName(static_cast<int>(action), pad, ScriptMgr().GetNbPlayers() > 1));
}

std::string NameButtons(std::string_view text, int player)
{
    std::string named;
    for (size_t open = text.find('['); open != text.npos; open = text.find('[')) {
        const size_t close = text.find(']', open);
        // A bracket that is never closed is ordinary text, and the rest is added unchanged at the
        // end.
        if (close == text.npos)
            break;
        named += text.substr(0, open);
        named += NameButtonsOf(text.substr(open + 1, close - open - 1), player);
        // For "Press [JUMP] now" the brackets are at 6 and 11, the name is the 4 letters from 7
        // on, and " now" remains. The search goes on in that rest, so a bracket within a button's
        // name isn't taken for an action.
        text.remove_prefix(close + 1);
    }
    return named.append(text);
}

std::string TakeCommonDevice(std::vector<std::string>& buttons)
{
    const std::string blank = KeepTogether(" ");
    std::string       device;  // and the blank behind it
    // Starts with the first name and cuts it down to what each further one begins with too.
    for (const std::string& button : buttons)
        device = &button == &buttons.front() ? button : device.substr(0, std::ranges::mismatch(device, button).in1 - device.begin());
    // Cutting at the last blank keeps keys whole: "Numpad 1" and "Numpad 10" share "Numpad 1", yet
    // lose just "Numpad " and become "1" and "10". A single button has nothing to share its device
    // with and keeps its full name.
    const size_t end = buttons.size() > 1 ? device.rfind(blank) : device.npos;
    if (end == device.npos)
        return {};
    for (std::string& button : buttons)
        button.erase(0, end + blank.size());
    return device.substr(0, end);
}

void ReplaceTextTokens(std::string& text)
{
    for (const TextToken& token : ScriptMgr().Definitions->TextTokens) {
        size_t place = text.find(token.Token);
        // An empty token would be found at every place, and the loop below would never end.
        if (place == std::string::npos || token.Token.empty())
            continue;
        const std::string replacement = GetReplacement(token);
        // Goes on behind the replacement, so a text that contains its own token isn't replaced
        // again and again. Tokens later in the list do see what earlier ones have put in.
        for (; place != std::string::npos; place = text.find(token.Token, place + replacement.size()))
            text.replace(place, token.Token.size(), replacement);
    }
}
