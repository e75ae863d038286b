#pragma once

#include "Writer/Bitmap.h"
#include "Writer/Sound.h"

#include <functional>

namespace writer {

struct Movie {
    static constexpr int Rate = 25;  ///< pictures a second

    int                                              Width = 640, Height = 360;  ///< even
    float                                            Duration = 1;
    std::function<void(float time, Bitmap& picture)> Paint{};
    std::vector<Sound>                               Tracks{};  ///< one for each language
};

/// To a real path. False when it can't be written.
bool SaveMovie(const std::string& path, const Movie& movie);

}  // namespace writer
