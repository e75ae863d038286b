#pragma once

#include "Writer/Object.h"

#include <string>
#include <vector>

namespace writer {

/// A thing that moves about: casts a shadow, and is lit by the ground that it stands on.
struct Lod {
    std::vector<std::string> Levels;             ///< meshes, the finest first
    std::string              Shadow;             ///< see AddShadowMesh; empty: none
    Bounds                   Room;
    float                    FarFadeStart  = 0;  ///< distances, 0: none
    float                    NearFade      = 0;
    float                    FarCut        = 0;
    float                    LevelDistance = 1;  ///< to the second level; each further one at twice the distance
};

/// The object, and its shared data under the same name with "_DATA".
Record& AddLod(BigFile& file, std::string_view name, const Lod& lod);

} // namespace writer
