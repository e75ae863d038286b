#pragma once

/// The sounds of menus and pages, which come from nowhere in the world.
enum class HudSound : int {
    Move,
    Choose,
    Refuse,
    Back,
    Shift,  ///< a value changes
    TurnPage,
    Three,
    Two,
    One,
    Go,
    Ring,
    Tick,  ///< time runs out
    Count
};
