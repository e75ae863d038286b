#pragma once

// What every test that plays begins with.

#include "Pieces/Ground.h"
#include "game/Pilot/Pilot.h"

#include <gmock/gmock.h>

using testing::IsEmpty;

MATCHER_P(HoldsInOrder, wanted, "passes through " + testing::PrintToString(wanted))
{
    auto next = wanted.begin();
    for (const State state : arg)
        next += next != wanted.end() && *next == state;
    return next == wanted.end();
}

/// For the pilot's states: these are among them, in this order.
inline auto PassesThrough(std::same_as<State> auto... states)
{
    return HoldsInOrder(std::vector<State>{ states... });
}
