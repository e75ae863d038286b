#pragma once

#include "Base/Name_K.h"

class Agent_K;
class Game_K;
class ParticlesAgent_K;

// A game wakes the agents that are seen, and puts the others to sleep. These take that into their own hands.

/// It runs, or sleeps, from now on.
void SetRunning(Agent_K& agent, bool runs);

/// A copy of an effect of the libraries that is attached to nothing and emits nothing yet. Null when there is none.
ParticlesAgent_K* MakeIdleEffect(Game_K& game, Name_K effect);
/// Before it is placed and restarted.
void WakeEffect(ParticlesAgent_K& effect);
