#pragma once

#include "platform/Image.h"

#include <cstdio>
#include <memory>
#include <span>

/// Writes down what a player sees and hears, a line for each frame, to the last bit. Two runs that play the same have the same
/// file; where they differ, the first other line tells when it began, and with what.
class Trace {
public:
    explicit Trace(const char* path);

    /// Of the frame before.
    void SeePicture(const platform::Image& picture);
    /// Heroes and cameras as they are, how many corners were drawn, and what was heard.
    void EndFrame(int frame, size_t drawn, std::span<const float> heard);

private:
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> File;
    size_t                                          Seen = 0;  ///< a checksum
};
