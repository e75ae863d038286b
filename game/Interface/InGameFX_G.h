#pragma once

#include "Interface/SceneOverlay.h"

/// Effects of the interface that stand in the scene. No kind of node asks for one.
class InGameFX_G : public SceneOverlay {};
