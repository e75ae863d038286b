#pragma once

#include "Writer/MaterialAnim.h"
#include "Writer/Object.h"

#include <array>
#include <string>
#include <vector>

namespace writer {

// Each is an object for a node to show; what data its nodes share lies under the same name and "_DATA".

/// An effect of particles.
struct Particles {
    /// Where particles begin, and which way they go. Up is the node's y axis.
    enum class Shape { Cone, Disc, Rectangle };

    struct Emitter {
        std::string MaterialAnim{};
        uint16_t    MaxParticles = 64;
        int16_t     Rate         = 20;  ///< a second
        float       Speed        = 1;
        float       Spin         = 0;  ///< radians a second
        float       Duration     = 1;  ///< seconds
        float       Lifetime     = 1;  ///< of a particle
        float       Width        = 0.2f;
        float       Height       = 0.2f;
        float       Gravity      = 0;
        float       Bounce       = 0.5f;  ///< shares of the speed that a particle keeps when it meets a plane
        float       Friction     = 1;
        uint32_t    Flags        = 0x1;  ///< see EmitterFlag; the shape's flags are added

        Shape From = Shape::Cone;
        // Cone: angle from the axis and its spread, direction around the axis and its spread.
        // Disc: radius, height of the directions, their reach. Rectangle: half its size along z, and (third) along x.
        std::array<float, 4> Form{ 0, 0.3f, 0, 3.14f };

        float WobbleAmplitude = 0;
        float WobblePeriod    = 1;
        float WobbleVariation = 0;  ///< percent

        // Over the emitter's life, 0 to 1.
        Keys LifeFactors{};      ///< of lifetime and speed
        Keys EmissionFactors{};  ///< of size, spin, rate and gravity
        Keys Color{};            ///< 0 to 1; 0.5 leaves the picture as it is
        // Over a particle's life, 0 to 1.
        Keys Factors{};       ///< of width, spin and speed; opacity
        Keys HeightFactor{};  ///< without it the width's: particles keep their form
        Keys GravityFactor{};
        Keys ColorFactors{};
    };
    std::vector<Emitter> Emitters{};
    std::vector<Mat4x4>  Planes{};  ///< to bounce on; y is the normal
    float                FarFadeStart = 0;
    float                NearFade     = 0;
};
void AddParticles(BigFile& file, std::string_view name, const Particles& particles);

/// The glare of a lamp that shines along its node's z axis.
struct Flare {
    struct Spot {
        std::string MaterialAnim{};
        Vec4f       Color{ 1, 1, 1, 1 };
        float       HalfSize = 0.1f;  ///< 1 is half the picture's height
        float       Place    = 0;     ///< 0: at the lamp; 0.5: in the middle of the picture; 1: opposite
    };
    std::vector<Spot> Spots{};
};
void AddFlare(BigFile& file, std::string_view name, const Flare& flare);

/// Fog that gets thicker downwards: from its top, which is its height above its place, to its ground.
/// The first one under the root of a world is turned by the camera of a game: its height is then how far one sees.
struct Fog {
    Vec3f Color{ 0.7f, 0.75f, 0.8f };
    Vec3f Position{};
    Quat  Rotation{};
    float Height  = 10;
    bool  Enabled = true;
};
void AddFog(BigFile& file, std::string_view name, const Fog& fog);

/// A sector of a disc around the node's y axis, to ask whether something is in it.
struct SectorVolume {
    float Width  = 0;
    float Height = 1;
    float Radius = 1;
    float Angle  = 6.3f;
};
void AddSectorVolume(BigFile& file, std::string_view name, const SectorVolume& volume);

/// The parts that a tree uses; each level of its branches is a block of settings.
struct Tree {
    using Level = std::array<std::byte, 796>;
    std::vector<std::string> Parts{};
    std::vector<Level>       Levels{};
};
void AddTree(BigFile& file, std::string_view name, const Tree& tree);

}  // namespace writer
