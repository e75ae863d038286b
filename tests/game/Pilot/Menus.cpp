#include "game/Pilot/Menus.h"

#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Menus/MenuManager_G.h"
#include "game/Pilot/Missions.h"

const Dialog_G* GetDialog()
{
    const MenuManager_G* const menus = MenuManager_G::FindOpen();
    return menus ? menus->GetActiveDialog() : nullptr;
}

std::string GetDialogName()
{
    return GetDialog() ? GetDialog()->GetName() : "";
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
    return text;
}

void WaitForDialog(Pilot& pilot, const std::string& name, float patience)
{
    constexpr float glance = 0.1f;

    pilot.GetPad().Rest();
    pilot.Until(
        "see the dialog " + name, [&] { return GetDialogName() == name; }, patience);
    pilot.Wait(glance);
}

void Select(Pilot& pilot, const std::string& button)
{
    constexpr int mostPresses = 60;

    for (int presses = 0; presses < mostPresses && GetDialog(); ++presses) {
        const std::vector<Button_G>& buttons = GetDialog()->GetButtons();

        const auto wanted = std::ranges::find_if(buttons, [&](const Button_G& one) { return one.Text.starts_with(button); });
        if (wanted == buttons.end() || !wanted->Selectable)
            break;
        const auto selected = buttons.begin() + GetDialog()->GetSelected();
        if (wanted == selected)
            return;
        pilot.Press(wanted->Row == selected->Row ? Key::Right : wanted < selected ? Key::Up : Key::Down);
    }
    pilot.GiveUp("select \"" + button + "\" in\n" + ReadDialog());
}

void Choose(Pilot& pilot, const std::string& button)
{
    Select(pilot, button);
    pilot.Press(Key::A);
}

void Shift(Pilot& pilot, const std::string& setting, int steps)
{
    Select(pilot, setting);
    for (int step = 0; step < std::abs(steps); ++step)
        pilot.Press(steps > 0 ? Key::Right : Key::Left);
}

void BeginNewGame(Pilot& pilot, int slot)
{
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "New game");
    Choose(pilot, std::to_string(slot));
    if (ReadDialog().find("Yes") != std::string::npos)  // the slot is taken
        Choose(pilot, "Yes");
    Choose(pilot, "Done");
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
    pilot.Until("be able to pause", [] { return !ScriptMgr().IsGameplayBlocked() && gData.Cons->GetPendingCommandCount() == 0; });
    pilot.Press(Key::Pause, pressTime);
    WaitForDialog(pilot, "PAUSEMAIN");
}

void QuitToTitle(Pilot& pilot)
{
    PauseGame(pilot);
    Choose(pilot, "Quit");
    WaitForDialog(pilot, "MAIN");
}
