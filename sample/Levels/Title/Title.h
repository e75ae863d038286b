#pragma once

#include <string>

/// MENU02, the front end: the yard at dusk under the game's name. With it the page that is shown while a level loads, and the
/// thumbnail of saved games. False when a file can't be written.
bool WriteTitle(const std::string& folder);
