#pragma once

#include "Craft/Level.h"

/// Where the hero is seen when he has lost all his energy: a dark room of its own. Put it far from all else, out of sight.
Spot PutDeathStage(Level& level, const Vec3f& place = { 0, -25, 0 });

/// The scenes that are played there, one for each way to go. False when one can't be written.
bool WriteDeathScenes(const std::string& folder);
