#pragma once

#include "Progress/IsToBePlayed.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

/// A row of games for several players, who have names.
class MultiPlayerGameToBePlayed : public IsToBePlayed {
public:
    MultiPlayerGameToBePlayed(int playerCount, int optionValue) : OptionValue(optionValue), PlayerCount(playerCount) {}

    virtual void SetOptionValue(int value) { OptionValue = value; }
    virtual void AddComputerPlayers() {}
    virtual void RemoveLastPlayer();
    virtual void AddPlayerName(std::string_view name);  ///< cut to 15 characters

    const std::vector<std::string>& GetNames() const { return Names; }  ///< in the order of their turns

protected:
    static constexpr std::array<const char*, 2> Heroes{ "P_PAKO", "P_VESK_M" };  ///< whom the first players are seen as

    int                      OptionValue;
    int                      PlayerCount;
    std::vector<std::string> Names;
};
