#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

/// Packs blocks in the engine's LZ format (see UnPack_K). Used by the programs that write bigfiles.
class Pack_K {
public:
    /// What lies nearer was written a moment ago, and reading it again slows the unpacker down.
    static constexpr uint32_t FastToUnpack = 128;

    /// Of equally long repetitions the nearest that is `farEnough` is taken, or else the farthest.
    explicit Pack_K(uint32_t farEnough = 0) : FarEnough(farEnough) {}

    /// The packed block, header included. Valid until the next call.
    std::span<const std::byte> Pack(std::span<const std::byte> input);

    /// What the last block saved, in percent; below 0 when it grew.
    int GetGain() const { return Gain; }

private:
    /// One group's tokens, if the matches were split in one of the four ways.
    struct Parse {
        int      Variant    = 0;
        int      TokenCount = 0;
        uint32_t Covered    = 0;  ///< bytes of input
        bool     AtEnd      = false;
        struct Token {
            uint32_t Length;  ///< 0: a byte as it is
            uint32_t Distance;
        } Tokens[30];
    };

    void  Index(std::span<const std::byte> input);
    Parse ParseGroup(std::span<const std::byte> input, uint32_t start, int variant) const;
    Parse ChooseParse(std::span<const std::byte> input, uint32_t start) const;
    void  Write(std::span<const std::byte> input, uint32_t start, const Parse& parse);

    uint32_t               FarEnough;
    std::vector<uint32_t>  Older;  ///< for each position the one before that may begin alike, plus 1; 0: none
    std::vector<std::byte> Output;
    int                    Gain = 0;
};
