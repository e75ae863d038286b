#pragma once

#include "Services/InputState.h"
#include "Vocabulary/InputActions.h"

#include <string>
#include <string_view>
#include <vector>

// Each player and each menu reads its pad through a context of its own:
//
//     context = CreateInputContext(pad);
//     if (GetInputAction(context, InputAction::Jump).Pressed) ...
//     gData.InputMgr->DeleteContext(context);

/// An active context with all of the game's actions. With pad -1 nobody drives it.
int CreateInputContext(int pad);
/// A context that isn't there reads as released. Valid until the next context is created.
InputState& GetInputAction(int context, InputAction action);

/// Builds the template of all contexts. Once, when the game starts.
void InitGameInputActions();
/// The number of the action that input scripts call so; -1: none.
int FindInputContext(std::string_view name);

/// Puts texts and button signs in the place of the tokens that "RemapTextAdd" has named.
void ReplaceTextTokens(std::string& text);

/// What a player presses for an action, on the device that is in his hands.
std::string GetButtonName(InputAction action, int player = 0);
/// Names the buttons that a text marks by their actions: "[JUMP]". Asked anew whenever the text is shown, since another
/// device may have been touched meanwhile.
std::string NameButtons(std::string_view text, int player = 0);
/// "Numpad 0" and "Numpad Enter" become "0" and "Enter", and the answer is "Numpad". Empty, and nothing changes, for buttons
/// whose names have no such beginning in common.
std::string TakeCommonDevice(std::vector<std::string>& buttons);
