#pragma once

// Every class of the game that levels, scripts or other classes create by name has a row in one of two tables.

/// Agents, with their behaviours: GameAgentClasses.cpp.
void RegisterGameClasses();
void FreeGameClassTables();

/// Movers, managers, pages and records: GameMoveClasses.cpp.
void RegisterGameMoveClasses();
