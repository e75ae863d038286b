#include "Resources/BigFile_K.h"

#include "Kernel/Console_K.h"
#include "Kernel/Hi_MemoryManager_K.h"
#include "Kernel/Memory_K.h"
#include "Kernel/ReadCursor_K.h"

#include <algorithm>

namespace {

constexpr uint32_t SectorSize = Stream_K::SectorSize;

/// No packed data grows more than this when it is unpacked: 30 matches of 34 bytes from 64 bytes.
constexpr uint64_t MostUnpacked = 16;

} // namespace

bool K_CheckBigFileVersion(std::span<const std::byte, 256> text, std::string_view path)
{
    const char* const  begin = reinterpret_cast<const char*>(text.data());
    const std::string  version(begin, std::find(begin, begin + text.size(), '\0'));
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

std::byte* K_AllocFileBuffer(int number, uint32_t size)
{
    constexpr float megabyte = 1 << 20;
    if (Hi_MemoryManager_K* const memory = Hi_MemoryManager_K::GetCurrent())
        Console_K::Print("(*) Mem:%5.2f LMem:%5.2f -> Buf%d:%uKo", static_cast<float>(memory->GetFreeMem()) / megabyte,
                         static_cast<float>(memory->GetLargestFreeBlock()) / megabyte, number, size / 1024);
    return static_cast<std::byte*>(K_Alloc(size, 128));
}

std::optional<BigFileHeader> BigFileHeader::Read(std::span<const std::byte, SectorSize> sector, int64_t fileSize,
                                                 std::string_view path)
{
    if (!K_CheckBigFileVersion(sector.first<256>(), path))
        return {};

    ReadCursor_K cursor(sector.subspan(256));
    BigFileHeader header;
    header.HasFixedBuffers = cursor.Read<uint32_t>() & 1;
    header.ChunkCount      = cursor.Read<uint32_t>();
    cursor.ReadInto(std::span(header.BufferSize));
    header.FileSize        = cursor.Read<uint32_t>();
    cursor.Skip(12);
    cursor.ReadInto(std::span(header.Chunks));

    bool     isGood = header.ChunkCount <= MaxChunks;
    uint64_t end    = SectorSize;
    for (uint32_t i = 0; isGood && i < header.ChunkCount; ++i) {
        const BigFileChunk& chunk = header.Chunks[i];
        const uint64_t last = uint64_t{ chunk.BufferOffset } + chunk.Size;
        end += chunk.Size;
        isGood = chunk.Size != 0 && chunk.Size % SectorSize == 0 && end <= static_cast<uint64_t>(fileSize) + SectorSize - 1
              && (!header.HasFixedBuffers || (last <= header.BufferSize[i & 1] && chunk.BufferOffset <= MostUnpacked * chunk.Size));
    }
    if (!isGood) {
        Console_K::PrintError("Damaged BigFile %s", std::string(path).c_str());
        return {};
    }

    // A buffer never needs more than its largest chunk.
    uint32_t needed[2] = {};
    for (uint32_t i = 0; i < header.ChunkCount; ++i)
        needed[i & 1] = std::max(needed[i & 1], header.Chunks[i].BufferOffset + header.Chunks[i].Size);
    std::copy(std::begin(needed), std::end(needed), header.BufferSize);
    return header;
}
