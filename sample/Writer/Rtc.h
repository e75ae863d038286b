#pragma once

#include "Writer/Animation.h"

namespace writer {

/// A cut-scene: a cast, and what each of them does when. See Rtc_K.
struct Rtc {
    struct Actor {
        std::string Name{};
        std::string Node{};      ///< that the cut-scene brings along; empty: a node of the world ...
        std::string MapName{};   ///< ... of this name
        std::string Parent{};    ///< one of the cast before it, or a node of the world
        std::string Geometry{};  ///< what it looks like, instead of its own
        std::string Anim{};      ///< that its skeleton plays

        // Where the cut-scene moves it. Times are rounded to sixtieths of a second.
        Curve<Vec3f>         Position{};
        Curve<Quat>          Rotation{};
        Curve<Vec3f>         Scale{};
        std::vector<Message> Messages{};

        // Of a camera.
        bool         IsCamera = false;
        Curve<float> Roll{}, FieldOfView{}, Near{};
        float        Far = 0;  ///< 0: its own

        // Of a lamp.
        Curve<Vec3f> Color{};
        Curve<float> Range{};
    };

    float                    Duration = 1;  ///< seconds
    std::vector<Actor>       Cast{};
    std::vector<Message>     Messages{};
    std::vector<std::string> ScriptAnims{}, ScriptResources{};
};
Record& AddRtc(BigFile& file, std::string_view name, const Rtc& rtc);

}  // namespace writer
