/*
 * Turns sounds made of float samples into the forms in which they are stored. All of them go
 * through 16-bit words first: AddSound puts these into a record, SaveMusic into a WAV file, and
 * SaveDialogues packs them to 4 bits a sample. For dialogues it also measures how loud the voice
 * is over time, and gathers all lines in one file behind a header of fixed size.
 */
#include "Writer/Sound.h"

#include "Base/Maths_K.h"
#include "LIBPC_Common/Adpcm.h"

#include <algorithm>
#include <cmath>

namespace writer {

namespace {

// Samples beyond -1..1 are cut off rather than wrapped. The scale is the same both ways: 1 gives
// 32767, -1 gives -32767.
std::vector<int16_t> ToWords(const Sound& sound)
{
    std::vector<int16_t> words;
    words.reserve(sound.Samples.size());
    for (const float sample : sound.Samples)
        words.push_back(static_cast<int16_t>(std::lround(K_Clamp(sample, -1, 1) * 32767)));
    return words;
}

/// In 4 bits a sample, each the one that comes nearest.
std::vector<std::byte> Pack(const std::vector<int16_t>& samples)
{
    constexpr size_t       headerSize = 4;
    std::vector<std::byte> packed;
    // Lives across blocks: the value is set anew at the start of each, but the step carries over
    // from the one before.
    Adpcm::Channel         channel;
    for (size_t first = 0; first < samples.size(); first += Adpcm::SamplesPerBlock) {
        // Past the end there is silence, which fills up the last block.
        const auto at = [&](size_t i) { return first + i < samples.size() ? samples[first + i] : 0; };
        Block      block;
        // The block's head stores its first sample exactly, so coding starts from that value and
        // the loop below from sample 1.
        channel.Value = at(0);
        block.Add(static_cast<int16_t>(at(0))).Add(static_cast<uint8_t>(channel.Step)).Add(uint8_t{ 0 });
        // The new bytes are zero, which the |= below relies on.
        block.Bytes.resize(Adpcm::BlockSize(1));
        for (size_t i = 1; i < Adpcm::SamplesPerBlock; ++i) {
            // Tries a code on a copy, so that the real channel moves only once, with the best
            // code.
            const auto miss = [&](int code) { return std::abs(Adpcm::Channel(channel).Next(code) - at(i)); };
            int        best = 0;
            for (int code = 1; code < 16; ++code)
                best = miss(code) < miss(best) ? code : best;
            channel.Next(best);
            // Two codes share a byte, the earlier in the low half: samples 1 and 2 go into byte 4,
            // sample 3 begins byte 5.
            block.Bytes[headerSize + (i - 1) / 2] |= static_cast<std::byte>(i % 2 ? best : best << 4);
        }
        packed.insert(packed.end(), block.Bytes.begin(), block.Bytes.end());
    }
    return packed;
}

/// How far the mouth opens: a number for each 1/30 s.
std::vector<std::byte> MeasureLevels(const Sound& voice)
{
    std::vector<std::byte> levels;
    // At a rate of 22050 a step is 735 samples. The last one may be shorter.
    for (size_t first = 0, step = voice.Rate / 30; first < voice.Samples.size(); first += step) {
        float loudest = 0;
        for (size_t i = first; i < std::min(first + step, voice.Samples.size()); ++i)
            loudest = std::max(loudest, std::abs(voice.Samples[i]));
        levels.push_back(static_cast<std::byte>(std::lround(K_Clamp(loudest, 0, 1) * 255)));
    }
    return levels;
}

}  // namespace

Record& AddSound(BigFile& file, std::string_view name, const Sound& sound)
{
    enum : uint8_t { Bits16 = 1, Looping = 2, Stereo = 4 };
    const std::vector<int16_t> words  = ToWords(sound);
    // A looping stereo sound gets 1 + 2 + 4 = 7.
    const int                  format = Bits16 | (sound.Loops ? Looping : 0) | (sound.Channels == 2 ? Stereo : 0);

    Record& record = file.Add("Sound_K", name);
    record.Data.Add(sound.Rate)
        .Add(static_cast<uint32_t>(words.size() * sizeof(int16_t)))
        .Add(static_cast<uint8_t>(format))
        .Add(uint8_t{ 0 });
    record.Data.AddBytes(std::as_bytes(std::span(words)));
    return record;
}

bool SaveMusic(const std::string& path, const Sound& music)
{
    constexpr uint16_t         uncompressed = 1, bits = 16;
    const std::vector<int16_t> words = ToWords(music);
    const auto                 size  = static_cast<uint32_t>(words.size() * sizeof(int16_t));
    const auto                 frame = static_cast<uint16_t>(music.Channels * bits / 8);
    const auto                 text  = [](std::string_view letters) { return std::as_bytes(std::span(letters)); };

    Block file;
    // The RIFF size leaves out its own 8 bytes: 4 for "WAVE", 24 for the format chunk and 8 for
    // the head of the data chunk make 36.
    file.AddBytes(text("RIFF")).Add(size + 36).AddBytes(text("WAVEfmt ")).Add(uint32_t{ 16 });
    file.Add(uncompressed).Add(static_cast<uint16_t>(music.Channels)).Add(music.Rate).Add(music.Rate * frame).Add(frame).Add(bits);
    file.AddBytes(text("data")).Add(size).AddBytes(std::as_bytes(std::span(words)));
    return SaveFile(path, file.Bytes);
}

bool SaveDialogues(const std::string& path, const std::vector<Dialogue>& lines)
{
    constexpr uint32_t version    = 1003;
    // Being fixed, it lets each voice's place in the file be known while the header is still
    // growing.
    constexpr size_t   headerSize = 16'384;
    Block              header, voices;
    header.Add(version).Add(static_cast<uint32_t>(lines.size())).Add(uint64_t{ 0 });
    for (const Dialogue& line : lines) {
        const std::vector<std::byte> levels = MeasureLevels(line.Voice), packed = Pack(ToWords(line.Voice));
        header.AddName("TT " + std::to_string(line.Id) + ".WAV");
        header.Add(static_cast<uint16_t>(line.Voice.Rate)).Add(static_cast<uint16_t>(levels.size()));
        // The first line begins at 16384, each later one where the line before it ends. The size
        // covers levels and packed sound together, and the levels come first.
        header.Add(static_cast<uint32_t>(headerSize + voices.Bytes.size())).Add(static_cast<uint32_t>(levels.size() + packed.size()));
        voices.AddBytes(levels).AddBytes(packed);
    }
    // Too many lines for the header: nothing is written.
    if (header.Bytes.size() > headerSize)
        return false;
    header.Bytes.resize(headerSize);
    return SaveFile(path, header.AddBytes(voices.Bytes).Bytes);
}

}  // namespace writer
