#pragma once

#include "Base/Maths_K.h"
#include "Writer/BigFile.h"

namespace writer {

/// The sun or the moon: lights the nodes below the one that carries it.
struct Light {
    Quat  Orientation{};  ///< its rays go the way that this turns (0, 0, 1)
    Vec3f Color{ 1, 1, 1 };
    float Intensity = 1;
    Vec3f Ambient{};
};
Record& AddLight(BigFile& file, std::string_view name, const Light& light);

/// A lamp.
struct Omni {
    Vec3f Color{ 1, 1, 1 };
    float Intensity    = 1;
    float FadeStart    = 1;  ///< distances
    float Range        = 4;
    bool  CastsShadows = false;
    bool  IsRoomLamp   = false;  ///< lights only the meshes that take such lamps: walls don't hold light back
    bool  OutshinesAll = false;  ///< where too many lamps reach a thing, this one lights it
};
Record& AddOmni(BigFile& file, std::string_view name, const Omni& omni);

}  // namespace writer
