#pragma once

#include "Craft/Shape.h"

/// Makes one shape a part of another. It keeps its own materials, tints and solid spheres.
Shape& Attach(Shape& whole, const Shape& part, const Vec3f& place, const Quat& turn = {});
