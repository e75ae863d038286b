/*
 * Checks what the start of a bigfile says before anything is loaded by it, and finds memory for
 * the reads. BigFileHeader::Read tests the version text first, as the fields behind it can only be
 * understood in the right version, then checks the chunks one after another and works out how
 * large the two alternating buffers must be. Faults are printed here, so callers only have to give
 * up.
 */
#include "Resources/BigFile_K.h"

#include "Base/Hi_MemoryManager_K.h"
#include "Base/Memory_K.h"
#include "Base/ReadCursor_K.h"
#include "Kernel/Console_K.h"

#include <algorithm>

namespace {

constexpr uint32_t SectorSize = Stream_K::SectorSize;

/// No packed data grows more than this when it is unpacked: 30 matches of 34 bytes from 64 bytes.
constexpr uint64_t MostUnpacked = 16;

}  // namespace

bool K_CheckBigFileVersion(std::span<const std::byte, 256> text, std::string_view path)
{
    const char* const begin = reinterpret_cast<const char*>(text.data());
    // Ends at the first zero byte, or after all 256 when there is none.
    const std::string version(begin, std::find(begin, begin + text.size(), '\0'));
    if (version == K_BigFileVersion)
        return true;

    if (!version.empty()) {
        Console_K::PrintError("BigFile is  = %s", version.c_str());
        Console_K::PrintError("&Engine is  = %s", std::string(K_BigFileVersion).c_str());
    }
    Console_K::PrintError("BigFileName = %s", std::string(path).c_str());
    Console_K::PrintError(version.empty() ? "BigFile not found.." : "Wrong version of BigFile.. Rebuild them");
    return false;
}

std::byte* K_AllocFileBuffer(int number, uint64_t size, std::string_view path)
{
    constexpr float megabyte = 1 << 20;
    if (Hi_MemoryManager_K* const memory = Hi_MemoryManager_K::GetCurrent())
        Console_K::Print("(*) Mem:%5.2f LMem:%5.2f -> Buf%d:%dKo", static_cast<float>(memory->GetFreeMem()) / megabyte,
                         static_cast<float>(memory->GetLargestFreeBlock()) / megabyte, number, static_cast<int>(size / 1024));
    if (K_HasRoomFor(size))
        return static_cast<std::byte*>(K_Alloc(size, 128));
    Console_K::PrintError("Not enough memory to read %s", std::string(path).c_str());
    return nullptr;
}

std::optional<BigFileHeader> BigFileHeader::Read(std::span<const std::byte, SectorSize> sector, int64_t fileSize, std::string_view path)
{
    if (!K_CheckBigFileVersion(sector.first<256>(), path))
        return {};

    ReadCursor_K  cursor(sector.subspan(256));
    BigFileHeader header;
    const bool    hasOffsets = cursor.Read<uint32_t>() & 1;  // without them, the stored sizes of the buffers mean nothing
    header.ChunkCount        = cursor.Read<uint32_t>();
    const auto storedSizes   = cursor.Read<std::array<uint32_t, 2>>();
    header.FileSize          = cursor.Read<uint32_t>();
    cursor.Skip(12);
    cursor.ReadInto(std::span(header.Chunks));

    // Tested before each round, so a count above MaxChunks never reaches past the array, and the
    // first bad chunk ends the loop.
    bool     isGood = header.ChunkCount <= MaxChunks;
    uint64_t end    = SectorSize;
    for (uint32_t i = 0; isGood && i < header.ChunkCount; ++i) {
        BigFileChunk& chunk = header.Chunks[i];
        end += chunk.Size;
        // The last sector may be cut short in the file: chunks that end at 6,144 are accepted from
        // 4,097 bytes on, as 4,097 + 2,047 = 6,144.
        isGood = chunk.Size != 0 && chunk.Size % SectorSize == 0 && end <= static_cast<uint64_t>(fileSize) + SectorSize - 1
              && (!hasOffsets || uint64_t{ chunk.BufferOffset } + chunk.Size <= storedSizes[i & 1]);

        // No more room is made than the chunk can use, however generous the file is.
        const uint64_t before    = hasOffsets ? std::min<uint64_t>(chunk.BufferOffset, MostUnpacked * chunk.Size) : 0;
        // A chunk of 4,096 bytes that asks for 200,000 before it gets 16 * 4,096 = 65,536, and its
        // buffer needs 69,632.
        chunk.BufferOffset       = static_cast<uint32_t>(before);
        // Even chunks use buffer 0 and odd ones buffer 1, so each becomes as large as its most
        // demanding chunk.
        header.BufferSize[i & 1] = std::max(header.BufferSize[i & 1], before + chunk.Size);
    }
    if (!isGood) {
        Console_K::PrintError("Damaged BigFile %s", std::string(path).c_str());
        return {};
    }
    return header;
}
