#pragma once

/// Console commands for options, languages, the shop and saved games.
void RegisterOptionCommands();
