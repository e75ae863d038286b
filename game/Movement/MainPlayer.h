#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"

#include <optional>

class Camera_K;

// The first player, and the parts of the streamed world that he is shown.

// None, or null, while there is no player.
std::optional<Vec3f> GetMainPlayerPosition();
Camera_K*            GetMainPlayerCamera();
std::optional<Vec3f> GetMainCameraPosition();
float                GetDistanceToMainPlayer(const Vec3f& point);  ///< very far without one

/// An area was asked for and hasn't come yet.
bool IsSubLevelPending();
/// By the first area that holds the point; true where there is none.
bool IsPointInLoadedArea(const Vec3f& point);
/// Keeps a list of the loaded areas that hold the point, as places in the world's table. True when it changed.
bool UpdateSubLevelMembership(const Vec3f& point, DynArray_K<uint16_t>& areas);
