/*
 * Reads the open dialog and works it with pad, keyboard or mouse. Choosing and shifting both go
 * through the selection, which looks at the dialog again after each press, since a press may
 * change what is shown. The longer ways, such as a new game or quitting, are chains of these
 * steps, and each has to find the dialog that the one before has left. Dialogs are waited for
 * until they listen, as a press before that would be lost on them.
 */
#include "game/Pilot/Menus.h"

#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Menus/MenuManager_G.h"
#include "Rendering/Renderer_K.h"
#include "game/Pilot/Keyboard.h"
#include "game/Pilot/Missions.h"

#include <SDL.h>

#include <map>

namespace {

constexpr float HandTime = 0.05f;  // seconds

// Shares of a setting's width, at which its arrows are.
constexpr float LeftArrow = 0.58f, RightArrow = 0.93f;

void Press(Pilot& pilot, Key key, Device device)
{
    // Other keys than these make at() throw.
    const std::map<Key, SDL_Scancode> keyboard = { { Key::Up, SDL_SCANCODE_UP },
                                                   { Key::Down, SDL_SCANCODE_DOWN },
                                                   { Key::Left, SDL_SCANCODE_LEFT },
                                                   { Key::Right, SDL_SCANCODE_RIGHT },
                                                   { Key::A, SDL_SCANCODE_RETURN } };
    device == Device::Pad ? pilot.Press(key) : PressKey(pilot, keyboard.at(key));
}

const Button_G& GetSelectedButton()
{
    return GetDialog()->GetButtons()[static_cast<size_t>(GetDialog()->GetSelected())];
}

void PointAt(Pilot& pilot, const Button_G& button, float across = 0.5f)
{
    // Turns canvas units into window pixels, by one scale for both axes. On a screen 640 units and
    // 1920 pixels wide the scale is 3, so the middle of a button at 100 that is 200 wide comes to
    // pixel 600, if the screen starts at 0.
    const Rect2D screen = Canvas::Upright(gData.MainRdr->GetViewport(Renderer_K::ScreenLayer)).GetViewportBox();
    const float  pixels = static_cast<float>(gData.MainRdr->GetScreenWidth()) / screen.Width;
    const auto   x      = static_cast<int>((button.Box.X + button.Box.Width * across - screen.X) * pixels);
    const auto   y      = static_cast<int>((button.Box.GetCentre().y - screen.Y) * pixels);

    for (const int tremor : { 1, 0 }) {  // a pointer that rests selects nothing
        SDL_WarpMouseInWindow(SDL_GL_GetCurrentWindow(), x + tremor, y);
        pilot.Wait(HandTime);
    }
}

void WaitUntilHeard(Pilot& pilot)
{
    // No dialog at all counts as heard too, so callers have to look for one themselves.
    pilot.Until("be heard", [] { return !GetDialog() || IsDialogListening(); });
}

void TurnWheel(Pilot& pilot, bool up)
{
    SDL_Event event{ .wheel = { .type = SDL_MOUSEWHEEL, .y = up ? 1 : -1 } };
    SDL_PushEvent(&event);
    pilot.Wait(HandTime);
}

void Click(Pilot& pilot)
{
    // The events are given no position, so the pointer has to be moved to its target first.
    for (const SDL_EventType type : { SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP }) {
        SDL_Event event{ .button = { .type = type, .button = SDL_BUTTON_LEFT } };
        SDL_PushEvent(&event);
        pilot.Wait(HandTime);
    }
}

}  // namespace

const Dialog_G* GetDialog()
{
    // Null in two cases: no menu is open, or the open one has no active dialog.
    const MenuManager_G* const menus = MenuManager_G::FindOpen();
    return menus ? menus->GetActiveDialog() : nullptr;
}

std::string GetDialogName()
{
    return GetDialog() ? GetDialog()->GetName() : "";
}

bool IsDialogListening()
{
    return MenuManager_G::FindOpen() && MenuManager_G::FindOpen()->IsListening();
}

std::string ReadDialog()
{
    const Dialog_G* const dialog = GetDialog();
    if (!dialog)
        return {};
    std::string text = dialog->GetTitle() + "\n";
    for (const Frame_G& frame : dialog->GetFrames())
        text += frame.Text + " " + frame.Value + "\n";
    for (const Button_G& button : dialog->GetButtons())
        text += button.Text + " " + button.Value + " " + button.Detail + "\n";
    for (const KeySheet_G& sheet : dialog->GetKeySheets())
        for (const Frame_G& row : sheet.Rows)
            text += row.Text + " " + row.Value + "\n";
    return text;
}

void WaitForDialog(Pilot& pilot, const std::string& name, float patience)
{
    constexpr float glance = 0.1f;

    pilot.GetPad().Rest();
    pilot.Until(
        "see the dialog " + name, [&] { return GetDialogName() == name; }, patience);
    // A moment after it has appeared, and then until it listens.
    pilot.Wait(glance);
    WaitUntilHeard(pilot);
}

void Select(Pilot& pilot, const std::string& button, Device device)
{
    constexpr int mostPresses = 60;

    WaitUntilHeard(pilot);
    // One press or turn a round, then everything is read anew. It gives up when the dialog closes,
    // the button is missing or can't be selected, or 60 rounds weren't enough; the message holds
    // the dialog's text.
    for (int presses = 0; presses < mostPresses && GetDialog(); ++presses) {
        const std::vector<Button_G>& buttons = GetDialog()->GetButtons();

        // The first that begins so is taken: "1" would also fit a "10" that comes earlier.
        const auto wanted = std::ranges::find_if(buttons, [&](const Button_G& one) { return one.Text.starts_with(button); });
        if (wanted == buttons.end() || !wanted->Selectable)
            break;
        const auto selected = buttons.begin() + GetDialog()->GetSelected();
        if (wanted == selected)
            return;
        // Within a row it goes Right, whichever side the button is on; between rows the order in
        // the list decides. The mouse has to turn the wheel first while the button is out of view.
        if (device != Device::Mouse)
            Press(pilot, wanted->Row == selected->Row ? Key::Right : wanted < selected ? Key::Up : Key::Down, device);
        else if (wanted->InView)
            PointAt(pilot, *wanted);
        else
            TurnWheel(pilot, wanted < selected);
    }
    pilot.GiveUp("select \"" + button + "\" in\n" + ReadDialog());
}

void Choose(Pilot& pilot, const std::string& button, Device device)
{
    Select(pilot, button, device);
    if (device != Device::Mouse)
        return Press(pilot, Key::A, device);
    for ([[maybe_unused]] const int look : { 1, 2 })  // the page names other keys now, and may have moved the button
        PointAt(pilot, GetSelectedButton());
    Click(pilot);
}

void Shift(Pilot& pilot, const std::string& setting, int steps, Device device)
{
    Select(pilot, setting, device);
    // The pointer is put on the arrow once, and then each step is a click: -2 is two clicks at
    // 0.58 of the width. Keys press Left or Right instead.
    if (device == Device::Mouse)
        PointAt(pilot, GetSelectedButton(), steps > 0 ? RightArrow : LeftArrow);
    for (int step = 0; step < std::abs(steps); ++step)
        device == Device::Mouse ? Click(pilot) : Press(pilot, steps > 0 ? Key::Right : Key::Left, device);
}

void BeginNewGame(Pilot& pilot, int slot)
{
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "New game");
    Choose(pilot, std::to_string(slot));
    if (ReadDialog().find("Yes") != std::string::npos)  // the slot is taken
        Choose(pilot, "Yes");
    Choose(pilot, "Done");
    // The hero is there before the player may act, so control is waited for separately, and
    // longer.
    pilot.Until(
        "see the first level", [&] { return pilot.HasHero(); }, 30);
    WaitForControl(pilot, 40);  // film, scene and first words
}

void LoadGame(Pilot& pilot, int slot)
{
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "Load game");
    Choose(pilot, std::to_string(slot));
    pilot.Until(
        "see the saved level", [&] { return pilot.HasHero(); }, 30);
}

void PauseGame(Pilot& pilot, float pressTime)
{
    // Pause is pressed just once, so the press has to fall when nothing blocks the game and no
    // console command is pending.
    pilot.Until("be able to pause", [] { return !ScriptMgr().IsGameplayBlocked() && gData.Cons->GetPendingCommandCount() == 0; });
    pilot.Press(Key::Pause, pressTime);
    WaitForDialog(pilot, "PAUSEMAIN");
}

void QuitToTitle(Pilot& pilot)
{
    PauseGame(pilot);
    Choose(pilot, "Quit");
    LoseUnsaved(pilot);
    WaitForDialog(pilot, "MAIN");
}

void LoseUnsaved(Pilot& pilot)
{
    // Looks once and doesn't wait: without the question it does nothing.
    if (GetDialogName() == "QUESTION")
        Choose(pilot, "Yes");
}
