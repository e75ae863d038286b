#pragma once

#include "Writer/Object.h"

#include <string>
#include <vector>

namespace writer {

/// Flat pictures that always turn to the camera.
struct RotShape {
    struct Shape {
        Vec3f       Place;  ///< in the middle of its lower edge
        float       Width = 1, Height = 1;
        std::string Material{};  ///< material animation
        float       Spot = 0;    ///< half the side of the dark spot below it; 0: none
    };
    std::vector<Shape> Shapes;
    float              FarFadeStart = 0;  ///< distances, 0: none
    float              NearFade     = 0;
    bool               IsOriented   = false;  ///< they tilt with the camera; else they stay upright
};

/// The shapes, and their shared data under the same name with "_DATA".
Record& AddRotShape(BigFile& file, std::string_view name, const RotShape& shapes);

}  // namespace writer
