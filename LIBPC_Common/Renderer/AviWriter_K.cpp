/*
 * Writes uncompressed 32-bit frames into an AVI file. Open writes a header for no frames to hold
 * its place, AddFrame gathers frames in Waiting, and WriteFrames appends them a group at a time.
 * Close writes the rest and puts the final header over the first one, which works because its
 * length doesn't change.
 */
#include "LIBPC_Common/Renderer/AviWriter_K.h"

#include "Kernel/Console_K.h"

#include <cstring>

namespace {

// Lowest byte first, the order that RIFF files use.
void Put(std::vector<std::byte>& out, uint32_t value)
{
    for (int shift = 0; shift < 32; shift += 8)
        out.push_back(static_cast<std::byte>(value >> shift));
}

// The array's fifth character is the closing zero, which isn't written.
void Put(std::vector<std::byte>& out, const char (&tag)[5])
{
    for (int i = 0; i < 4; ++i)
        out.push_back(static_cast<std::byte>(tag[i]));
}

/// The size field of a chunk, filled in by its destructor.
class Chunk {
public:
    Chunk(std::vector<std::byte>& out, const char (&tag)[5], const char (*kind)[5] = nullptr) : Out(out)
    {
        Put(Out, tag);
        // An index and not a pointer, since the vector may move its bytes as it grows.
        Start = Out.size();
        Put(Out, 0);
        if (kind)
            Put(Out, *kind);
    }
    ~Chunk()
    {
        // The size leaves out the tag and the size field itself, but counts the kind. Nested
        // chunks end before the outer one, so its size includes them.
        const auto size = static_cast<uint32_t>(Out.size() - Start - 4);
        std::memcpy(&Out[Start], &size, sizeof size);
    }

private:
    std::vector<std::byte>& Out;
    size_t                  Start;
};

constexpr uint64_t LargestFile = 0xFFFFFFFF;  // sizes have 32 bits

}  // namespace

bool AviWriter_K::Open(std::string_view path, int width, int height, int frameBuffers, int framesPerSecond)
{
    if (frameBuffers < 1 || framesPerSecond < 1 || width < 1 || height < 1)
        return false;
    Width           = width;
    Height          = height;
    FrameBuffers    = frameBuffers;
    FramesPerSecond = framesPerSecond;
    FrameSize       = static_cast<size_t>(width) * height * 4;
    if (!File.Open(path, FileWriteNew))
        return false;
    const std::vector<std::byte> header = MakeHeader();
    IsOpen                              = File.Write(header.data(), header.size()) == header.size();
    return IsOpen;
}

/// For the frames written so far; always of the same length.
std::vector<std::byte> AviWriter_K::MakeHeader() const
{
    const auto             frameSize = static_cast<uint32_t>(FrameSize);
    // Each frame has 8 bytes of tag and size before its pixels.
    const uint32_t         data      = Written * (frameSize + 8);
    std::vector<std::byte> out;
    Put(out, "RIFF");
    Put(out, 0);
    Put(out, "AVI ");
    {
        const Chunk headers(out, "LIST", &"hdrl");
        {
            const Chunk main(out, "avih");
            // Starts with the microseconds per frame: 40000 at 25 frames per second.
            for (const uint32_t value : { 1000000u / FramesPerSecond, frameSize * FramesPerSecond, 0u, 0u, Written, 0u, 1u, frameSize,
                                          static_cast<uint32_t>(Width), static_cast<uint32_t>(Height), 0u, 0u, 0u, 0u })
                Put(out, value);
        }
        const Chunk stream(out, "LIST", &"strl");
        {
            const Chunk kind(out, "strh");
            Put(out, "vids");
            // The last value holds the right and bottom edges in 16 bits each: 640 by 480 gives
            // 0x01E00280.
            for (const uint32_t value : { 0u, 0u, 0u, 0u, 1u, static_cast<uint32_t>(FramesPerSecond), 0u, Written, frameSize, 0u, 0u, 0u,
                                          static_cast<uint32_t>(Width) | static_cast<uint32_t>(Height) << 16 })
                Put(out, value);
        }
        const Chunk format(out, "strf");
        for (const uint32_t value :
             { 40u, static_cast<uint32_t>(Width), static_cast<uint32_t>(Height), 1u | 32u << 16, 0u, frameSize, 0u, 0u, 0u, 0u })
            Put(out, value);
    }
    Put(out, "LIST");
    // The 4 bytes are the "movi" tag, which belongs to the list. The frames follow in the file,
    // not in this buffer.
    Put(out, data + 4);
    Put(out, "movi");
    const auto whole = static_cast<uint32_t>(out.size() - 8 + data);
    std::memcpy(&out[4], &whole, sizeof whole);
    return out;
}

bool AviWriter_K::AddFrame(std::span<const std::byte> pixels)
{
    if (!IsOpen || pixels.size() != FrameSize)
        return false;
    Put(Waiting, "00db");
    Put(Waiting, static_cast<uint32_t>(FrameSize));
    Waiting.insert(Waiting.end(), pixels.begin(), pixels.end());
    // A group that isn't full yet counts as success; with 3 frame buffers, the third call writes.
    return Waiting.size() < (FrameSize + 8) * FrameBuffers || WriteFrames();
}

bool AviWriter_K::WriteFrames()
{
    const auto count = static_cast<uint32_t>(Waiting.size() / (FrameSize + 8));
    if (count == 0)
        return true;
    // Reckoned in 64 bits, as the product could wrap in 32. The 1024 bytes leave room for the
    // header, which takes 224.
    if ((uint64_t{ Written } + count) * (FrameSize + 8) + 1024 > LargestFile)
        return false;
    Console_K::Print(">Avi %u Frames Saved [%u-%u]", count, Written, Written + count);
    const bool isWritten = File.Write(Waiting.data(), Waiting.size()) == Waiting.size();
    // Only groups written whole are counted, because the header's sizes come from Written.
    if (isWritten)
        Written += count;
    Waiting.clear();
    return isWritten;
}

bool AviWriter_K::Close()
{
    if (!IsOpen)
        return false;
    // Cleared first, so that a second call, such as the destructor's, does nothing.
    IsOpen         = false;
    // Must come before MakeHeader, which needs the final count of frames.
    bool isWritten = WriteFrames();
    File.SetPosition(0);
    const std::vector<std::byte> header = MakeHeader();
    isWritten &= File.Write(header.data(), header.size()) == header.size();
    // File.Close stands first so that it runs even after a failed write.
    return File.Close() && isWritten;
}
