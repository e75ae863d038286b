#pragma once

#include "Menus/Dialog_G.h"
#include "game/Pilot/Pilot.h"

// Dialogs, read and answered. Buttons go by the beginning of their words.

enum class Device { Pad, Keyboard, Mouse };

/// The one that is shown; null when none is.
const Dialog_G* GetDialog();
std::string     GetDialogName();
/// One is shown, and answers: whoever is surprised by it has seen it by now.
bool IsDialogListening();
/// Its title, texts and buttons, and what each player presses: a line each.
std::string ReadDialog();

void WaitForDialog(Pilot& pilot, const std::string& name, float patience = 15);
void Select(Pilot& pilot, const std::string& button, Device device = Device::Pad);
void Choose(Pilot& pilot, const std::string& button, Device device = Device::Pad);
/// Moves a setting so many steps to the right; below 0, to the left.
void Shift(Pilot& pilot, const std::string& setting, int steps, Device device = Device::Pad);

/// The program starts at its title.
inline const Setup AtTheTitle{ .Play = "PlayLevel MENU02", .AwaitsHero = false };
/// From the title into the first level, with the name that is suggested.
void BeginNewGame(Pilot& pilot, int slot = 1);
void LoadGame(Pilot& pilot, int slot = 1);
void PauseGame(Pilot& pilot, float pressTime = 0.05f);
/// Through the pause.
void QuitToTitle(Pilot& pilot);
/// Says yes, if a question comes before what isn't saved gets lost.
void LoseUnsaved(Pilot& pilot);
