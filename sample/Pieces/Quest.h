#pragma once

#include "Vocabulary/MissionType.h"

#include <algorithm>
#include <string>

/// A task under the one name by which the levels' code speaks of it. It spells itself in every way that data ask for.
struct Quest {
    const char*  Level;
    MissionType  Type;
    int          Number = 1;        ///< among the level's missions of the type
    const Quest* After  = nullptr;  ///< opens when that is won; null: with its level

    std::string GetNode() const { return "MISSION_" + GetKind(); }                ///< its volume's, in its own level
    std::string GetLine() const { return std::string(Level) + " " + GetNode(); }  ///< for console lines, and defines that take two words
    std::string GetWare() const { return std::string(Level) + "_" + GetKind(); }  ///< among the games of the shop and of cups

    /// For what speaks to the player only while it runs.
    std::string OnlyMeanwhile() const { return "ONLYWHENMISSION " + GetLine(); }

    // Conditions, for things of any level.
    std::string IsOpen() const { return "M_OPEN " + GetPath(); }
    std::string IsRunning() const { return "M_RUNNING " + GetPath(); }
    std::string IsWon() const { return "M_WON " + GetPath(); }
    std::string IsOver() const { return "M_WONCLOSED " + GetPath(); }  ///< won, and all that follows it has been seen

private:
    std::string GetKind() const { return GetMissionTypeEntry(Type).Name + std::to_string(Number); }
    std::string GetPath() const { return "#" + std::string(Level) + "#" + GetNode(); }
};

/// For the cards of a level's tasks: the beacon's lamp, as much of it as is found by then. Outside the story, a flag.
inline std::string GetLampIcon(std::string_view level)
{
    constexpr std::string_view levels[] = { "YARD", "MB", "SW", "KN" };

    const auto found = std::ranges::find(levels, level) - std::begin(levels);
    return found < std::ssize(levels) ? "ICON_LAMP" + std::to_string(found) : "ICON_FLAG";
}
