#pragma once

// Missions that are made of the kitchen's games. Those have Terms::IsPart.

#include "Pieces/MissionFrame.h"

/// Each time that the hero comes to a bell, the next of the steps opens. It has no end of its own. Who comes to the bell
/// first begins there.
Spot PutKitchenLessons(Spot in, const Vec3f& place, const Vec3f& bell, const std::vector<Spot>& steps, Terms terms = {});
/// Serve five orders in time, or as many as the terms' "GOAL" says. Up to three games are put into the answer; their icons are "ICON_SOUP",
/// "ICON_POTATOES", "ICON_CAKE" or "ICON_PLATE", in the same order.
Spot PutKitchenRush(Spot in, const Vec3f& place, const std::vector<std::string>& icons, const Terms& terms = {});
/// Win all dishes before the time is over.
Spot PutKitchenTrial(Spot in, const Vec3f& place, const std::vector<Spot>& dishes, const Terms& terms = {});
