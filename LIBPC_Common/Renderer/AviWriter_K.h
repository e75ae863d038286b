#pragma once

#include "Kernel/File_K.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

/// A film of plain pictures, written a group of frames at a time.
class AviWriter_K {
public:
    ~AviWriter_K() { Close(); }

    /// Frames of 32 bits a pixel. A group waits in memory until `frameBuffers` of them are there.
    bool Open(std::string_view path, int width, int height, int frameBuffers, int framesPerSecond);
    /// Rows from below: B, G, R, A. False when the disk is full or the file as large as it can be.
    bool AddFrame(std::span<const std::byte> pixels);
    /// Writes what waits and completes the file.
    bool Close();

    int GetFramesPerSecond() const { return FramesPerSecond; }

    int Countdown = 10;  ///< frames until the first one counts

private:
    bool                   WriteFrames();
    std::vector<std::byte> MakeHeader() const;

    File_K                 File;
    std::vector<std::byte> Waiting;
    size_t                 FrameSize       = 0;
    int                    Width           = 0;
    int                    Height          = 0;
    int                    FrameBuffers    = 0;
    int                    FramesPerSecond = 0;
    uint32_t               Written         = 0;
    bool                   IsOpen          = false;
};
