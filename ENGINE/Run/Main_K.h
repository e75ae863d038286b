#pragma once

// The spine of the program: every manager is created once, called once a frame and deleted once,
// each time in one fixed order that the rest of the engine relies on. Input is read before agents run,
// agents run before things move, everything moves before it is drawn.

/// Starts the engine, runs "User.tsc", then frame after frame until the program must quit; ends the engine.
/// gData.Program must be set and the engine heap started. It may run again in the same process.
bool K_EngineRun();

// Its stages, for tests that step by themselves.
void K_EngineStart();  ///< K_EngineInit, then "User.tsc"
void K_EngineInit();   ///< ends the program when a manager can't start
void CoreMainLoop();   ///< one frame
void K_EngineShutdown();

/// The step that the frame is in, for whoever reads a crash.
extern const char* gStepMarker;
