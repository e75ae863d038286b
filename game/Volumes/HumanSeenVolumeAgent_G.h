#pragma once

#include "Volumes/DetectVolumeAgent_G.h"

/// A detection volume that the creatures tell from the others by its class.
class HumanSeenVolumeAgent_G : public AgentClassOf<HumanSeenVolumeAgent_G, DetectVolumeAgent_G> {};
