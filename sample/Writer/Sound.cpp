#include "Writer/Sound.h"

#include "Kernel/Maths_K.h"

#include <cmath>

namespace writer {

namespace {

std::vector<int16_t> ToWords(const Sound& sound)
{
    std::vector<int16_t> words;
    words.reserve(sound.Samples.size());
    for (const float sample : sound.Samples)
        words.push_back(static_cast<int16_t>(std::lround(K_Clamp(sample, -1, 1) * 32767)));
    return words;
}

} // namespace

Record& AddSound(BigFile& file, std::string_view name, const Sound& sound)
{
    enum : uint8_t { Bits16 = 1, Looping = 2, Stereo = 4 };
    const std::vector<int16_t> words = ToWords(sound);
    const int format = Bits16 | (sound.Loops ? Looping : 0) | (sound.Channels == 2 ? Stereo : 0);

    Record& record = file.Add("Sound_K", name);
    record.Data.Add(sound.Rate).Add(static_cast<uint32_t>(words.size() * sizeof(int16_t))).Add(static_cast<uint8_t>(format)).Add(uint8_t{ 0 });
    record.Data.AddBytes(std::as_bytes(std::span(words)));
    return record;
}

bool SaveMusic(const std::string& path, const Sound& music)
{
    constexpr uint16_t uncompressed = 1, bits = 16;
    const std::vector<int16_t> words = ToWords(music);
    const auto size  = static_cast<uint32_t>(words.size() * sizeof(int16_t));
    const auto frame = static_cast<uint16_t>(music.Channels * bits / 8);
    const auto text  = [](std::string_view letters) { return std::as_bytes(std::span(letters)); };

    Block file;
    file.AddBytes(text("RIFF")).Add(size + 36).AddBytes(text("WAVEfmt ")).Add(uint32_t{ 16 });
    file.Add(uncompressed).Add(static_cast<uint16_t>(music.Channels)).Add(music.Rate).Add(music.Rate * frame).Add(frame).Add(bits);
    file.AddBytes(text("data")).Add(size).AddBytes(std::as_bytes(std::span(words)));
    return SaveFile(path, file.Bytes);
}

bool SaveEmptyDialogues(const std::string& path)
{
    constexpr uint32_t version = 1003;
    Block file;
    file.Add(version).Add(uint32_t{ 0 }).Add(uint64_t{ 0 });
    return SaveFile(path, file.Bytes);
}

} // namespace writer
