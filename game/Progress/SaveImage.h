#pragma once

#include "Base/Maths_K.h"
#include "platform/Clock.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

/// Who plays, for how long, and how far they have come.
struct PlayRecord {
    static constexpr size_t MaxNameLength = 15;
    static constexpr int    FirstLevel    = 1;  ///< of the story; the front end lies before it

    float       Hours      = 0;           ///< whole ones
    float       Seconds    = 0;           ///< of the hour that has begun
    float       Progress   = 0;           ///< 0 to 1
    int         LevelIndex = FirstLevel;  ///< where the game was saved; -1 or 0: in no level
    std::string ProfileName;
};

/// What a list of saves shows of one.
struct SaveSummary {
    platform::Date Time{};         ///< universal time
    uint8_t        TimeOrder = 0;  ///< among games that were saved in the same second
    PlayRecord     Play;
    uint32_t       Points = 0;
};

/// What a save renews. The rest stays as it was last saved or loaded.
enum class SavePart { Everything, Shop, Results, FrontEnd, Options };  ///< FrontEnd: shop, results and options

/// A saved game as the device stores it: its sections, zeros, a marker and a checksum.
class SaveImage {
public:
    static constexpr size_t Size      = 67584;
    static constexpr size_t MaxLength = 65535;  ///< of the sections

    SaveImage() : Bytes(Size) {}
    /// Sealed. The sections must fit.
    explicit SaveImage(std::span<const std::byte> sections);

    bool IsBlank() const;
    bool IsSealed() const;  ///< marker and checksum are right

    std::vector<std::byte> Bytes;
};
