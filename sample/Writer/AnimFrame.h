#pragma once

#include "Writer/Animation.h"

namespace writer {

/// Moves a node of a world, or changes the light, fog or lamp that it shows. See AnimFrame_K.
struct AnimFrame {
    /// What happens to another animation; an empty name is this one.
    struct Link {
        enum Action : uint32_t { Stop = 0, Start = 1, Pause = 2 };
        float       Time = 0;
        std::string Target{};
        Action      Does = Start;
    };

    std::string          Node{};
    float                Duration = 1;  ///< seconds
    Curve<Vec3f>         Position{};
    Curve<Quat>          Rotation{};
    Curve<Vec3f>         Scale{};        ///< a node takes the first number only
    std::string          Path{};         ///< a node that shows a spline
    Curve<float>         PathShare{};    ///< how far along it, from 0 to 1
    float                LookAhead = 0;  ///< seconds; with it the node turns along the path
    Curve<Vec3f>         Color{}, Ambient{};
    std::vector<Message> Messages{};
    std::vector<Link>    Links{};
    bool                 AutoStart  = true;  ///< runs from the start of the level on
    bool                 PlaysOnce  = false;
    bool                 NeverAgain = false;
};
Record& AddAnimFrame(BigFile& file, std::string_view name, const AnimFrame& animation);

}  // namespace writer
