#pragma once

#include "Services/InputState.h"
#include "Vocabulary/InputActions.h"

#include <string>
#include <string_view>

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
