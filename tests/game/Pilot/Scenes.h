#pragma once

#include "game/Pilot/Pilot.h"

class RtcScriptAgent_G;

/// The one that plays; null when none does.
RtcScriptAgent_G* GetScene();

void WaitForScene(Pilot& pilot, const std::string& name, float patience = 15);
/// Hands off until the scene that plays is over.
void WatchScene(Pilot& pilot, float patience = 60);
/// Presses the button until it is.
void SkipScene(Pilot& pilot);
