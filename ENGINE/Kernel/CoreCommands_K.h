#pragma once

// The engine's console commands. A handler reads its words from the console and answers false when it did nothing.

/// The core commands (run, load, time, memory), then the two lists below and the game's own.
void K_RegisterCoreCommands();
/// Free memory and its largest block. Also behind "PrintFreeMem".
void K_PrintFreeMem();
/// Games, players, cut-scenes, texts and tuning.
void K_RegisterWorldCommands();
/// Parts of worlds that are loaded and removed while a game runs.
void K_RegisterSubLevelCommands();
/// Debug displays, picture settings and switches.
void K_RegisterDisplayCommands();
