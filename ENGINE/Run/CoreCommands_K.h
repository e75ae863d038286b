#pragma once

// The engine's console commands. A handler reads its words from the console and answers false when it did nothing.

/// The core commands (run, load, time, memory), then the lists below and the game's own.
void K_RegisterCoreCommands();
/// Games, players, cut-scenes, texts and tuning.
void K_RegisterWorldCommands();
/// Debug displays, picture settings and switches.
void K_RegisterDisplayCommands();
