#pragma once

/// All console commands of the game, but for the cheats.
void RegisterGameCommands();
/// The script manager's own: switches for testers, and their page in the developers' menu.
void RegisterCheatCommands();

// The families of the first.
void RegisterDefinitionCommands();
void RegisterUnlockCommands();
void RegisterLevelCommands();
void RegisterMissionCommands();
void RegisterCutSceneCommands();
void RegisterScreenCommands();
void RegisterInputCommands();
void RegisterDebugCommands();
