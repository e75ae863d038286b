#pragma once

#include <array>

/// Which dialog a level's menu opens with.
enum class MenuMode : int {
    Pause             = 2,
    MissionSuccess    = 3,
    MiniGameSuccess   = 4,
    MissionFailed     = 5,
    TextBox           = 7,
    YesNo             = 9,
    Tutorial          = 10,
    Save              = 11,
    Infos             = 12,
    LevelSuccess      = 13,
    ChampNextPlayer   = 16,
    ChampResult       = 17,
    StartChampionship = 19,
    SplashScreen      = 20,
    GameWon           = 21,
    CollectSuccess    = 23,
};

/// What the dialog is about; each mode reads its own words. Result dialogs have a mission's reference in the first.
struct MenuParams {
    std::array<int, 4> Words{ -1, -1, -1, -1 };

    static constexpr MenuParams Of(int first, int second = -1, int third = -1) { return { { first, second, third, -1 } }; }
};
