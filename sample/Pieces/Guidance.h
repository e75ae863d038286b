#pragma once

// What tells the player where the story goes on.

#include "Craft/Scene.h"

// A node is there, or gone, while a condition holds: "M_RUNNING MISSION_CHASE2", "M_WON #YARD#MISSION_TUTORIAL1".
Spot ShowWhile(Spot thing, const std::string& condition);
Spot HideWhile(Spot thing, const std::string& condition);

/// A scene of one travelling shot and one line. Answers its name, for a mission's "RTCAFTERCLOSE".
std::string AddGlimpse(Level& level, const std::string& name, const Scene::View& from, const Scene::View& to, int text);
