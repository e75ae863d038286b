#pragma once

#include "Base/Name_K.h"
#include "Kernel/BaseStream_K.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

class BaseObject_K;

// A bigfile holds the resources of a world, a character, a library or a cut-scene. Little-endian, in sectors of 2,048
// bytes: the header in sector 0, then chunks of records, each chunk from the sector after the one before.
//
//   record:  24-byte RscHeader | link block | data block, packed or not | padding

/// Begins every bigfile. Data that another version wrote is refused.
constexpr std::string_view K_BigFileVersion = "v1.06.63.02 Kuvon bigfile";

/// What a bigfile's header says of one chunk.
struct BigFileChunk {
    uint32_t RecordCount;
    uint32_t Size;  ///< bytes, whole sectors
    uint32_t Reserved;
    uint32_t BufferOffset;  ///< the room before the chunk takes the unpacked data of its records
    uint32_t Reserved2[2];
};
static_assert(sizeof(BigFileChunk) == 24);

struct BigFileHeader {
    static constexpr int MaxChunks = 73;

    uint64_t                            BufferSize[2] = {};  ///< that the chunks need: they alternate between two buffers
    uint32_t                            FileSize      = 0;
    uint32_t                            ChunkCount    = 0;
    std::array<BigFileChunk, MaxChunks> Chunks{};

    /// Reads sector 0 of a file of that size. Nothing, and a printed line, when the file can't be read as it says.
    static std::optional<BigFileHeader> Read(std::span<const std::byte, Stream_K::SectorSize> sector, int64_t fileSize,
                                             std::string_view path);
};

/// False, and printed lines, unless the text at the start of a bigfile is that of this engine.
bool K_CheckBigFileVersion(std::span<const std::byte, 256> text, std::string_view path);

/// Room for what is read from a bigfile, freed with K_Free. Null, and a printed line, when the heap hasn't that much.
std::byte* K_AllocFileBuffer(int number, uint64_t size, std::string_view path);

struct RscHeader {
    uint32_t StoredSize;  ///< of what follows, padding included
    uint32_t RscLinkSize;
    uint32_t RscDataSize;  ///< once unpacked
    uint32_t Packed;       ///< 0: the data lies as it is
    Name_K   Class;
    Name_K   Name;
};
static_assert(sizeof(RscHeader) == 24);

/// One record to be made a resource.
struct LoadRequest {
    RscHeader                  Header{};
    std::span<const std::byte> Body;                 ///< what follows the header
    std::span<std::byte>       UnpackBuffer;         ///< for packed data; when it's too small, room is made
    std::string_view           File;                 ///< for messages
    bool                       DeferData = false;    ///< leave the data of on-demand classes unread
    BaseObject_K*              Object    = nullptr;  ///< the answer
};
