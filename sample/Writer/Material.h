#pragma once

#include "Base/Maths_K.h"
#include "Writer/BigFile.h"

namespace writer {

/// How a surface looks. A colour of 0.5 leaves the texture as it is.
struct Material {
    Vec3f    Color{ 0.5f, 0.5f, 0.5f };
    float    Opacity = 1;
    Vec3f    SecondColor{ 0.5f, 0.5f, 0.5f };  ///< what lies above 0.5 glows
    Vec3f    EffectVector;
    float    EffectScalar    = 0;  ///< 1: fades towards the rims of its shape, as a beam of light does
    float    EffectParams[4] = {};
    float    Rotation        = 0;  ///< of the texture; radians
    Vec2f    Offset;
    Vec2f    Scale{ 1, 1 };
    uint32_t CollisionWord = 7;         ///< surface flags
    uint32_t Flags         = 0x800000;  ///< see MaterialFlag
    int      Type          = 0;         ///< 0 to 31

    std::string Diffuse, EnvMap, NormalMap, SpecularMap;  ///< names of bitmaps; empty: none
};

Record& AddMaterial(BigFile& file, std::string_view name, const Material& material);

}  // namespace writer
