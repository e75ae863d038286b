#pragma once

#include "Kernel/Manipulator_K.h"
#include "Vocabulary/SceneManager_G.h"

/// Texts that stand in the scene. No kind of node asks for one.
class TextGameDraw_G : public ManipulatorSceneDraw_K, public SceneManager_G {};
