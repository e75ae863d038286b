#pragma once

#include "Interface/SceneOverlay.h"

/// Texts that stand in the scene. No kind of node asks for one.
class TextGameDraw_G : public SceneOverlay {};
