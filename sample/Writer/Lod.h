#pragma once

#include "Writer/Mesh.h"

#include <map>
#include <string>
#include <vector>

namespace writer {

/// A thing that moves about: casts a shadow, and is lit by the ground that it stands on.
struct Lod {
    /// Answers queries instead of the levels. The game looks for some by name.
    struct Sphere {
        std::string Name;
        Vec4f       Place;      ///< radius in w
        uint32_t    Flags = 7;  ///< surface flags
    };
    using Box = Mesh::Box;

    std::vector<std::string>        Levels;  ///< meshes or skins, the finest first
    std::string                     Shadow;  ///< see AddShadowMesh and AddShadowSkin; empty: none
    Bounds                          Room;
    float                           FarFadeStart  = 0;  ///< distances, 0: none
    float                           NearFade      = 0;
    float                           FarCut        = 0;
    float                           LevelDistance = 1;  ///< to the second level; each further one at twice the distance
    std::string                     Skeleton{};         ///< that moves all levels, which are skins; empty: they are meshes
    std::vector<Sphere>             Spheres{};
    std::map<uint32_t, std::string> Animations{};  ///< of a skin, by the game's numbers; 0 is what it does by itself
    std::map<uint32_t, std::string> Sounds{};
    std::vector<Box>                Boxes{};
    std::string                     UserDefine{};  ///< keys and values for the game
};

/// The object, and its shared data under the same name with "_DATA".
Record& AddLod(BigFile& file, std::string_view name, const Lod& lod);

}  // namespace writer
