#pragma once

#include "Agents/VolumeAgent_K.h"

/// Hands nodes to a mission through its links. The mission finds it among its sons by this class.
class NodeVolumeAgent_G : public AgentClassOf<NodeVolumeAgent_G, VolumeAgent_K> {};
