#pragma once

/// Registers every class that can be created by name: the engine's, then those that gData.Program brings.
/// Once, right after the class manager exists.
void K_RegisterEngineClasses();
