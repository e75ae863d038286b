/*
 * Finds out the format of streamed sound files and where their samples lie, without loading the
 * samples. ReadRawSoundHeader takes all from a fixed header, while ReadWavFile walks through the
 * chunks in whatever order they come. Labels and cue points are gathered on the way, and
 * PlaceMarkers joins them at the end, when format and data position are known.
 */
#include "Resources/SoundFile_K.h"

#include "Base/ReadCursor_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/File_K.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

namespace {

constexpr size_t FormatSize = 16;

constexpr uint32_t ChunkId(const char (&text)[5])
{
    // The first letter goes into the lowest byte, as a little-endian read of the file gives it:
    // "RIFF" becomes 0x46464952.
    return static_cast<uint32_t>(text[0]) | static_cast<uint32_t>(text[1]) << 8 | static_cast<uint32_t>(text[2]) << 16
         | static_cast<uint32_t>(text[3]) << 24;
}

struct ChunkHeader {
    uint32_t Id, Size;
};

struct CuePoint {
    int32_t  Id;
    uint32_t SampleOffset;
};

void ReadFormat(ReadCursor_K& cursor, SoundFileInfo& info)
{
    // The reads follow the stored order and take 2 + 2 + 4 + 4 + 2 + 2 = 16 bytes, which is
    // FormatSize.
    info.FormatTag      = cursor.Read<uint16_t>();
    info.Channels       = cursor.Read<uint16_t>();
    info.Rate           = cursor.Read<uint32_t>();
    info.BytesPerSecond = cursor.Read<uint32_t>();
    info.BlockSize      = cursor.Read<uint16_t>();
    info.BitsPerSample  = cursor.Read<uint16_t>();
}

std::vector<CuePoint> ReadCuePoints(ReadCursor_K cursor)
{
    constexpr size_t      pointSize = 24;
    std::vector<CuePoint> points(cursor.ReadCount(pointSize));
    for (CuePoint& point : points) {
        point.Id = cursor.Read<int32_t>();
        // Of the 24 bytes, 4 are the id, 16 are passed over and the last 4 are the offset.
        cursor.Skip(pointSize - 8);
        point.SampleOffset = cursor.Read<uint32_t>();
    }
    return points;
}

/// The markers' names, and in step with them the cue point of each.
void ReadLabels(ReadCursor_K cursor, DynArray_K<SoundMarker>& markers, std::vector<int32_t>& cueIds)
{
    if (cursor.Read<uint32_t>() != ChunkId("adtl"))
        return;
    while (cursor.Left() > 0) {
        const auto   header = cursor.Read<ChunkHeader>();
        ReadCursor_K label(cursor.Take(header.Size));
        // A chunk of odd size is followed by a filler byte; the last one may lack it, which must
        // not count as a failure.
        cursor.Skip(std::min<size_t>(header.Size & 1, cursor.Left()));
        const auto cue = label.Read<int32_t>();
        if (cursor.Failed() || label.Failed())
            return;
        const std::span<const std::byte> text = label.Take(label.Left());
        const std::string_view           name(reinterpret_cast<const char*>(text.data()), text.size());
        markers.Add({ K_NameCrc(name.substr(0, name.find('\0'))), SoundMarker::Nowhere });
        cueIds.push_back(cue);
    }
}

/// Labels and cue points are compared side by side: a label whose number comes too late stays without a place.
void PlaceMarkers(SoundFileInfo& info, const std::vector<int32_t>& cueIds, std::vector<CuePoint> points)
{
    std::stable_sort(points.begin(), points.end(), [](const CuePoint& a, const CuePoint& b) { return a.Id < b.Id; });
    auto point = points.begin();
    // With cue points 1, 2 and 3, labels 1 and 3 both find their place, but labels in the order 3,
    // 1 use up the points on the 3 and leave 1 at Nowhere. A match keeps its point, so several
    // labels can share it.
    for (size_t i = 0; i < cueIds.size() && point != points.end();) {
        if (cueIds[i] != point->Id) {
            ++point;
            continue;
        }
        // Reckoned in 64 bits, since the product can exceed 32. Stereo with 16 bits and offset
        // 1000 gives 32000 bits, so 4000 bytes past the start of the data.
        const uint64_t bits                          = uint64_t{ info.Channels } * info.BitsPerSample * point->SampleOffset;
        info.Markers[static_cast<int>(i++)].Position = static_cast<uint32_t>(info.DataPosition + bits / 8);
    }
    // Nowhere is the highest value, so markers without a place go last. From here on cueIds is no
    // longer in step with them.
    std::stable_sort(info.Markers.begin(), info.Markers.end(),
                     [](const SoundMarker& a, const SoundMarker& b) { return a.Position < b.Position; });
}

}  // namespace

bool ReadRawSoundHeader(std::string_view path, SoundFileInfo& info)
{
    constexpr uint32_t headerSize = 20;
    info                          = {};
    File_K                            file;
    std::array<std::byte, headerSize> header;
    if (!file.Open(path, FileRead | FileStream) || !file.Read(header.data(), header.size()))
        return false;
    ReadCursor_K cursor(header);
    ReadFormat(cursor, info);
    info.DataPosition = headerSize;
    info.DataSize     = static_cast<uint32_t>(file.GetSize() - headerSize);
    return info.FormatTag == SoundFileInfo::Adpcm;
}

bool ReadWavFile(std::string_view path, SoundFileInfo& info)
{
    info = {};
    File_K file;
    if (!file.Open(path, FileRead | FileStream))
        return false;
    const std::string name(path);
    ChunkHeader       header{};
    uint32_t          form = 0;
    if (!file.Read(&header, sizeof header) || header.Id != ChunkId("RIFF") || !file.Read(&form, sizeof form) || form != ChunkId("WAVE")) {
        Console_K::Print("File %s is not a Wav file", name.c_str());
        return false;
    }

    std::vector<CuePoint> points;
    std::vector<int32_t>  cueIds;
    bool                  hasFormat = false, hasData = false;
    while (file.Read(&header, sizeof header)) {
        const int64_t start = file.Tell();
        // Clipped to the rest of the file, so that a false size can't ask for a huge buffer.
        const auto    size  = static_cast<uint32_t>(std::min<int64_t>(header.Size, file.GetSize() - start));
        if (header.Id == ChunkId("data")) {
            info.DataSize     = size;
            info.DataPosition = static_cast<uint32_t>(start);
            hasData           = size > 0;
        } else if (header.Id == ChunkId("fmt ") || header.Id == ChunkId("cue ") || header.Id == ChunkId("LIST")) {
            std::vector<std::byte> body(size);
            file.Read(body.data(), size);
            ReadCursor_K cursor(body);
            if (header.Id == ChunkId("cue ")) {
                points = ReadCuePoints(cursor);
            } else if (header.Id == ChunkId("LIST")) {
                ReadLabels(cursor, info.Markers, cueIds);
            } else {
                ReadFormat(cursor, info);
                hasFormat = size >= FormatSize;
                // More than two channels are reported but not refused.
                if (info.Channels > 2)
                    Console_K::PrintError("File %s not a Mono/Stereo  Wav file", name.c_str());
            }
        }
        // Goes by the stored size, whatever was read of the chunk, and steps over the filler byte:
        // a size of 5 moves on by 6.
        file.SetPosition(start + header.Size + (header.Size & 1));
    }
    PlaceMarkers(info, cueIds, std::move(points));
    return hasFormat && hasData;
}
