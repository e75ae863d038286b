#pragma once

#include "Agents/StreamAgent_K.h"

/// The stream agent that the game names when it opens a bigfile.
class StreamGameAgent_G : public AgentClassOf<StreamGameAgent_G, StreamAgent_K> {};
