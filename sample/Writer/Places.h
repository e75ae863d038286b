#pragma once

#include "Writer/World.h"

#include <array>

namespace writer {

// What stands in a world without being seen, and the sky.

struct Camera {
    float       FieldOfView = 1;  ///< radians
    float       Roll        = 0;
    std::string Target{};  ///< node that it looks at
};
Record& AddCamera(BigFile& file, std::string_view name, const Camera& camera);

/// Boxes that notice who enters and leaves them.
struct CollisionVolume {
    struct Box {
        Vec3f Centre{};
        Vec3f HalfSize{};
        Quat  Rotation{};
    };
    std::vector<Box>            Boxes{};
    int                         EnterMessage = 0, LeaveMessage = 0;  ///< to who enters and leaves; 0: the usual ones
    std::array<std::string, 12> Links{};                             ///< to what its agent switches, each with a parameter
    std::array<float, 12>       Parameters{};
    std::vector<std::string>    Anims{};
    std::vector<std::string>    MaterialAnims{};
    std::string                 Id{};
    float                       StartDelay = 0;  ///< seconds
};
Record& AddCollisionVolume(BigFile& file, std::string_view name, const CollisionVolume& volume);

/// A smooth path through two points or more, for things that follow it.
Record& AddSpline(BigFile& file, std::string_view name, const std::vector<Vec3f>& points);
/// One curve from end to end, whose middle hangs lower by the sag.
Record& AddHangingSpline(BigFile& file, std::string_view name, const Vec3f& from, const Vec3f& to, float sag);

/// A box around everything, with a material animation on each face, and things that stand in it.
struct Warp {
    float                      HalfSize = 100;  ///< the sky is drawn up to a distance of 300
    std::array<std::string, 6> Faces{};         ///< below, above, then the sides -x, -z, +z, +x
    Node                       Root{};          ///< without a name: none
    std::vector<std::string>   Anims{};
};
Record& AddWarp(BigFile& file, std::string_view name, const Warp& warp);

/// A text, under the name of its file ("DB:>STORY.TXT").
Record& AddText(BigFile& file, std::string_view path, std::string_view text);

}  // namespace writer
