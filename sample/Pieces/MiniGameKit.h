#pragma once

// The sounds and the pictures of the mini-games. Each list of icons is in the order in which its game reads them.

#include "Craft/Bundle.h"

/// SOUND_SOUP, which all of them ask for.
void OfferMiniGameSounds(Bundle& level);

using Icons = std::vector<std::string>;
Icons AddSoupIcons(Bundle& level, int ingredients);
Icons AddPunchIcons(Bundle& level);
Icons AddSoupChoiceIcons(Bundle& level);
Icons AddPotatoIcons(Bundle& level);
Icons AddPlateIcons(Bundle& level);
Icons AddCakeIcons(Bundle& level);

/// Numbers of the words that explain them.
namespace MiniGameText {
enum : int { OilPress = 1350, LongPanel, Soup, SoupChoice, Potatoes, Plates, Cake, CubsCake, Punch };
constexpr int InShort = 10;  ///< so much further is a sentence that says the same
}  // namespace MiniGameText
