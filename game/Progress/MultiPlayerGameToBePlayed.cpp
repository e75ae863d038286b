/*
 * Keeps the players' names in order, each cut to the length that a play record allows.
 */
#include "Progress/MultiPlayerGameToBePlayed.h"

#include "Progress/SaveImage.h"

void MultiPlayerGameToBePlayed::AddPlayerName(std::string_view name)
{
    Names.emplace_back(name.substr(0, PlayRecord::MaxNameLength));
}

void MultiPlayerGameToBePlayed::RemoveLastPlayer()
{
    if (!Names.empty())
        Names.pop_back();
}
