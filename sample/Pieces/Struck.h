#pragma once

#include "Craft/Level.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"

/// How a thing takes a blow.
struct Answer {
    Synth Sound;
    Spray Loses;
    float Wobble = 0.15f;  ///< radians
};

// Their names need their class, RepulseAnimatedAgent_G.

/// Wobbles on its foot. It is as solid as its shape's boxes, or all of it.
Spot PutStruck(Spot in, const std::string& name, const Shape& shape, const Vec3f& place, float heading, const Answer& answer);
/// The same for what stands there already: only that it is heard, and what it loses. The box stands on the place.
Spot PutStruck(Spot in, const std::string& name, const Vec3f& place, const Vec3f& size, const Answer& answer);
/// Who lives in what stands there: struck at, he looks out of its top, and round. The box stands on the place.
Spot PutLodger(Spot in, const std::string& name, const Shape& who, const Vec3f& place, const Vec3f& size, const Answer& answer);
