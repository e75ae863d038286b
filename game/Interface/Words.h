#pragma once

#include "Vocabulary/Texts.h"

#include <string>

class LevelData_G;
struct MissionRecord;

/// A text in the current language. Those that no menu can do without are English where the language has none.
std::string_view GetWords(int textId);
std::string      GetVoiceName(int textId);  ///< of the dialogue that speaks it

std::string GetPlayerLabel(int player);  ///< "Player 1"
std::string GetPlayerName(int player);   ///< as typed for games of several, or the label

// As the player knows them; without a text, as the scripts do.
std::string GetLevelTitle(const LevelData_G* level);
std::string GetMissionTitle(const MissionRecord& mission);
