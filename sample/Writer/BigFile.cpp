#include "Writer/BigFile.h"

#include "Resources/Pack_K.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <filesystem>
#include <fstream>

namespace writer {

namespace {

constexpr size_t SectorSize = 2048;
constexpr size_t MaxChunks  = 73;

/// Header, links and data of one resource.
Block StoredRecord(const Record& record, bool mayPack)
{
    std::span<const std::byte> data = record.Data.Bytes;
    Pack_K                     packer(Pack_K::FastToUnpack);
    bool                       isPacked = false;
    if (mayPack && !data.empty()) {
        const std::span<const std::byte> packed = packer.Pack(data);
        isPacked                                = packed.size() < data.size();
        if (isPacked)
            data = packed;
    }
    Block block;
    block.Add(static_cast<uint32_t>(record.Links.GetSize() + data.size()));
    block.Add(static_cast<uint32_t>(record.Links.GetSize()));
    block.Add(static_cast<uint32_t>(record.Data.GetSize()));
    block.Add(uint32_t{ isPacked });
    block.Add(record.Class).Add(record.Name);
    return block.AddBytes(record.Links.Bytes).AddBytes(data);
}

Block VersionText(const std::string& version)
{
    Block text;
    text.AddBytes(std::as_bytes(std::span(version))).PadTo(256);
    text.Bytes.resize(256);
    return text;
}

struct Chunk {
    uint32_t RecordCount = 0;
    Block    Content;
    size_t   LargestData = 0;  ///< unpacked, of the packed records
};

}  // namespace

void Record::SetObjectName(std::string_view name)
{
    const Name_K id = K_NameCrc(name);
    std::memcpy(Links.Bytes.data(), &id, sizeof(id));
}

Record& BigFile::Add(std::string_view className, std::string_view name, std::initializer_list<std::string_view> links)
{
    std::vector<Name_K> ids;
    for (const std::string_view link : links)
        ids.push_back(K_NameCrc(link));
    return Add(className, K_NameCrc(name), ids);
}

Record& BigFile::Add(std::string_view className, Name_K name, std::span<const Name_K> links)
{
    Record& record = Records.emplace_back();
    record.Class   = K_NameCrc(className);
    record.Name    = name;
    record.Links.Add(name).Add(static_cast<uint32_t>(links.size()));
    for (auto link = links.rbegin(); link != links.rend(); ++link)  // the last one first
        record.Links.Add(*link);
    return record;
}

std::vector<std::byte> BigFile::Build() const
{
    std::vector<Block> stored;
    size_t             total = 0;
    for (const Record& record : Records)
        total += stored.emplace_back(StoredRecord(record, Packed)).GetSize();
    const size_t chunkSize = std::max(ChunkSize, total / (MaxChunks - 1) + 1);

    std::vector<Chunk> chunks;
    for (size_t i = 0; i < stored.size(); ++i) {
        if (chunks.empty() || chunks.back().Content.GetSize() >= chunkSize)
            chunks.emplace_back();
        Chunk& chunk = chunks.back();
        ++chunk.RecordCount;
        chunk.Content.AddBytes(stored[i].Bytes);
        chunk.LargestData = std::max(chunk.LargestData, Records[i].Data.GetSize());
    }

    // Chunks alternate between two buffers. Packed data is unpacked into the room before the chunk.
    Block                 table;
    size_t                fileSize = SectorSize;
    std::array<size_t, 2> bufferSizes{};
    for (size_t i = 0; i < chunks.size(); ++i) {
        const size_t size   = chunks[i].Content.PadTo(SectorSize).GetSize();
        const size_t offset = Packed ? (chunks[i].LargestData + 127) / 128 * 128 : 0;
        bufferSizes[i & 1]  = std::max(bufferSizes[i & 1], offset + size);
        fileSize += size;
        table.Add(chunks[i].RecordCount).Add(static_cast<uint32_t>(size)).Add(uint32_t{ 0 });
        table.Add(static_cast<uint32_t>(offset)).Add(uint64_t{ 0 });
    }

    Block file = VersionText(Version);
    file.Add(uint32_t{ 1 }).Add(static_cast<uint32_t>(chunks.size()));
    file.Add(static_cast<uint32_t>(bufferSizes[0])).Add(static_cast<uint32_t>(bufferSizes[1]));
    file.Add(static_cast<uint32_t>(fileSize)).AddBytes(std::array<std::byte, 12>{}).AddBytes(table.Bytes);
    file.PadTo(SectorSize);
    for (const Chunk& chunk : chunks)
        file.AddBytes(chunk.Content.Bytes);
    return std::move(file.Bytes);
}

std::vector<std::byte> BigFile::BuildIndexed() const
{
    Block      data, table, companions;
    size_t     largest = 0;
    const auto placeOf = [this](Name_K name) {
        const auto record = std::ranges::find(Records, name, &Record::Name);
        return static_cast<uint32_t>(record - Records.begin());
    };
    for (const Record& record : Records) {
        Block stored = StoredRecord(record, Packed);
        stored.PadTo(SectorSize);
        const auto first = static_cast<uint32_t>(data.GetSize() / SectorSize);
        data.AddBytes(stored.Bytes);
        const auto list = Companions.find(record.Name);
        table.Add(uint32_t{ 0 }).Add(record.Name);
        table.Add(list == Companions.end() ? -1 : static_cast<int32_t>(companions.GetSize() / 4)).Add(first);
        if (list != Companions.end()) {
            companions.Add(static_cast<uint32_t>(list->second.size()));
            for (const Name_K name : list->second)
                companions.Add(placeOf(name));
        }
        table.Add(static_cast<uint32_t>(data.GetSize() / SectorSize));
        largest = std::max(largest, stored.GetSize());
    }
    table.AddBytes(companions.Bytes).PadTo(SectorSize);

    const auto tableSectors = static_cast<uint32_t>(table.GetSize() / SectorSize);
    const auto dataSectors  = static_cast<uint32_t>(data.GetSize() / SectorSize);
    Block      file         = VersionText(Version);
    file.Add(static_cast<uint32_t>(Records.size())).Add(static_cast<uint32_t>(companions.GetSize() / 4)).Add(tableSectors);
    file.Add(1 + tableSectors).Add(1 + tableSectors + dataSectors).AddBytes(std::array<std::byte, 12>{});
    file.Add(static_cast<uint32_t>(std::max(largest, table.GetSize()))).Add(static_cast<uint32_t>(largest));
    file.PadTo(SectorSize).AddBytes(table.Bytes).AddBytes(data.Bytes);
    return std::move(file.Bytes);
}

bool SaveFile(const std::string& path, std::span<const std::byte> bytes)
{
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    return file.flush().good();
}

bool BigFile::Save(const std::string& path) const
{
    return SaveFile(path, Build());
}

bool BigFile::SaveIndexed(const std::string& path) const
{
    return SaveFile(path, BuildIndexed());
}

}  // namespace writer
