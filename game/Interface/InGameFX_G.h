#pragma once

#include "Kernel/Manipulator_K.h"
#include "Vocabulary/SceneManager_G.h"

/// Effects of the interface that stand in the scene. No kind of node asks for one.
class InGameFX_G : public ManipulatorSceneDraw_K, public SceneManager_G {};
