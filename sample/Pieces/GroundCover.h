#pragma once

#include "Craft/Level.h"

#include <functional>

/// Lets things grow by themselves near the camera, on flat ground of the kit's materials: tufts and flowers on MEADOW,
/// pebbles on SHINGLE, heather on HEATH.
void AddGroundCover(Level& level);

/// How far it is from there to the nearest thing that is to stay bare: a slab, a step.
using Clearance = std::function<float(float x, float z)>;
/// Around such things MEADOW becomes LAWN, which looks alike, so that no patch reaches them.
void Mow(Shape& ground, const Clearance& clearance);
